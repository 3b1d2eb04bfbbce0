/*
 * Links an Apple identity to the player's account and settles the case where it already opens
 * another one. Connect signs in, keeps the token and tries a plain link. If the backend refuses
 * because of another account, AskWhichAccount logs in there to learn its id, goes back to the
 * device's session, and Compare raises OnAccountConflict. The listener then picks one of the two
 * Move functions, which reuse the kept token, so Connect has to come first.
 */
#include "session/services/SignInWithAppleManager.h"

#include "platform/Routine.h"
#include "platform/services/Device.h"
#include "platform/services/GameBackend.h"
#include "platform/services/SocialNetwork.h"
#include "player/calls/FriendCalls.h"
#include "session/BackendQueue.h"
#include "session/BackendSession.h"
#include "session/GameRoot.h"
#include "session/Player.h"
#include "session/services/AccountMove.h"
#include "session/services/GameAnalytics.h"
#include "session/services/SocialLogin.h"
#include "session/services/Support.h"

#include <algorithm>

namespace ORVO::SignInWithAppleManager {

Signal<const Json&, Done> OnAccountConflict;

namespace {

constexpr int CancelledByPlayer = 1001;
constexpr int BelongsToAnother = 1184; // the identity is linked to another account
constexpr const char* Apple = PlayerProfile::LinkedAccount::Apple;

std::string identityToken; // of the last sign-in
std::string otherAccount;  // that the identity has opened so far; "" for none

Tracked& Root() { return *GameRoot::Instance; }

void KeepUser(const std::string& id) {
    Player::GetLocalSaveData().SignInWithAppleId = id;
    Player::SaveLocalData();
}

void NoteError(const char* location, const std::string& message) {
    GameAnalytics::TrackCustomEvent("account_signinwithapple_error",
                                    {{"location", location}, {"error_message", message}}, true);
    Support::StoreErrorMessage(message);
}

void ShowError() {
    SocialLogin::OnError.Raise("DIALOGS/GENERIC_ERROR/CONTENT", "DIALOGS/GENERIC_ERROR/BUTTON");
}

// Whose session it is now, only a new login can tell.
void StartOver(const Done& done) {
    BackendSession::ForceNewLogin = true;
    BackendSession::ReSync();
    done();
}

Routine Compare(Done done) {
    // AskWhichAccount sets ForceNewLogin just before it starts this routine, so while the session
    // stays synced the wait lasts until the flag is cleared again. Comparing earlier could ask
    // under the other account's session.
    co_await Until([] { return !BackendSession::ForceNewLogin || !BackendSession::Synced; });
    if (!BackendSession::Synced) { // the connection has failed, and the game starts over
        done();
        co_return;
    }
    BackendQueue::Ask(Calls::CompareAccounts{otherAccount}, Root(), [done](const Json& comparison) {
        // The session may be lost while the backend compares; then no dialog opens, and `done`
        // runs here instead of on its closing.
        if (BackendSession::Synced)
            OnAccountConflict.Raise(comparison, done);
        else
            done();
    });
}

// Which account it is, a login there tells. The device's own session comes back at once; nothing of this
// account is reported in between.
Routine AskWhichAccount(Done done) {
    // Reports still queued belong to this account and have to go out before the login below
    // changes the session. After that the queue is held, and the login calls the backend directly.
    co_await Until([] { return BackendQueue::IsQueueEmpty() || !BackendSession::Synced; });
    if (!BackendSession::Synced || OnAccountConflict.Empty()) {
        done();
        co_return;
    }
    BackendQueue::Hold();
    Calls::LoginWithApple login{identityToken};
    GameBackend::Get().Call(Root(), login.Name, ToJson(login), [done](const CallReply& reply) {
        if (reply.Error)
            return StartOver(done);
        otherAccount = FromJson<Calls::LoginAnswer>(reply.Result).PlayerId;
        BackendSession::ForceNewLogin = true;
        BackendSession::Login(2);
        GameRoot::Instance->Start(Compare(done));
    });
}

void Link(bool force, Done done) {
    Calls::LinkApple link{identityToken, force};
    GameBackend::Get().Call(Root(), link.Name, ToJson(link), [done](const CallReply& reply) {
        if (reply.Error && reply.Error->Code == BelongsToAnother) {
            GameRoot::Instance->Start(AskWhichAccount(done));
            return;
        }
        if (reply.Error) {
            NoteError("LinkApple", reply.Error->Message);
            ShowError();
        } else {
            GameAnalytics::TrackCustomEvent("account_appleid_connect",
                                            {{"version", Device::Get().Version()},
                                             {"old_playfab_id", otherAccount},
                                             {"current_playfab_id", BackendSession::PlayerId}},
                                            true);
            // Entered by hand, so that IsConnected is true at once, without waiting for new login
            // data.
            BackendSession::PlayerProfile.LinkedAccounts.push_back({Apple});
        }
        done();
    });
}

}

bool IsAvailable() { return AppleSignIn::Get().IsSupported(); }

bool IsConnected() {
    const auto& linked = BackendSession::PlayerProfile.LinkedAccounts;
    return std::any_of(linked.begin(), linked.end(), [](const auto& one) { return one.Platform == Apple; });
}

void Connect(Done done) {
    AppleSignIn::Get().SignIn(Root(), [done](const AppleSignIn::Result& result) {
        if (result.ErrorCode != 0) {
            NoteError("LoginWithAppleId", result.ErrorText.empty() ? "Unknown" : result.ErrorText);
            // A cancelled sign-in is still tracked and kept for support, but the player sees no
            // message.
            if (result.ErrorCode != CancelledByPlayer)
                ShowError();
            return done();
        }
        KeepUser(result.UserId);
        identityToken = result.Token;
        // An id left from an earlier conflict would otherwise be tracked as the old account of
        // this link. After a plain link the event carries "", after a forced one the id that
        // AskWhichAccount found.
        otherAccount.clear();
        Link(false, done);
    });
}

void Unlink(Done done) {
    GameBackend::Get().Call(
        Root(), Calls::UnlinkApple::Name, Json::EmptyObject(), [done](const CallReply& reply) {
            // On failure the list and the saved id stay, so IsConnected goes on saying true, and
            // no message is shown.
            if (reply.Error) {
                NoteError("UnlinkApple", reply.Error->Message);
                return done();
            }
            std::erase_if(BackendSession::PlayerProfile.LinkedAccounts,
                          [](const auto& one) { return one.Platform == Apple; });
            KeepUser("");
            GameAnalytics::TrackCustomEvent(
                "account_appleid_disconnect",
                {{"version", Device::Get().Version()}, {"current_playfab_id", BackendSession::PlayerId}},
                true);
            done();
        });
}

void MoveIdentityToCurrentAccount(Done done) { Link(true, std::move(done)); }

void MoveToOtherAccount(Done done) {
    // Both ways out run `done`: a failed login through StartOver, as the session is uncertain
    // then, the rest directly.
    Calls::LoginWithApple login{identityToken};
    MoveAccount({login.Name,
                 ToJson(login),
                 "account_appleid_move_account",
                 {},
                 [done](const CallError&) { StartOver(done); },
                 [done](const CallError*) { done(); }});
}

}
