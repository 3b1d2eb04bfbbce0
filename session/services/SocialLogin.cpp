/*
 * Keeps the social network's login and the backend's link in step. Connect logs in and links;
 * ProcessGameLogin repeats the link at each game login, or logs out when the network is logged in
 * without one. If the social login belongs to another account, AskWhichAccount gets a comparison
 * and raises OnAccountConflict, whose listener answers with one of the two Move functions. These
 * take the network's current token, so it has to stay logged in until the choice is made.
 */
#include "session/services/SocialLogin.h"

#include "platform/services/Device.h"
#include "platform/services/GameBackend.h"
#include "platform/services/SocialNetwork.h"
#include "player/calls/FriendCalls.h"
#include "session/BackendQueue.h"
#include "session/BackendSession.h"
#include "session/GameRoot.h"
#include "session/services/AccountMove.h"
#include "session/services/GameAnalytics.h"
#include "session/services/Support.h"

namespace ORVO::SocialLogin {

Signal<const Json&, Done> OnAccountConflict;
Signal<const std::string&, const std::string&> OnError;

namespace {

constexpr int BackendHasAnother = 1011; // the account is linked to another social login
constexpr int BelongsToAnother = 1012;  // the social login is linked to another account

Tracked& Root() { return *GameRoot::Instance; }

template<class Record> void Call(const Record& call, GameBackend::Callback answer) {
    GameBackend::Get().Call(Root(), call.Name, ToJson(call), std::move(answer));
}

// `idKey`: the name under which the event carries the player.
Json::Object Facts(const char* idKey = "current_playfab_id") {
    return {{"version", Device::Get().Version()},
            {idKey, BackendSession::PlayerId},
            {"facebook_id", SocialNetwork::Get().CurrentToken().UserId}};
}

// A default argument is evaluated at each call, so the facts show the player and token of that
// moment.
void Track(const char* event, Json::Object facts = Facts()) {
    GameAnalytics::TrackCustomEvent(event, std::move(facts), true);
}

void TrackError(const std::string& location, const std::string& message) {
    GameAnalytics::TrackCustomEvent("account_facebook_error",
                                    {{"location", location}, {"error_message", message}}, true);
}

// The player sees a message from this part of the texts.
void ShowError(const std::string& contentTerm, const std::string& buttonTerm) {
    OnError.Raise("DIALOGS/GENERIC_ERROR/" + contentTerm, "DIALOGS/GENERIC_ERROR/" + buttonTerm);
}

// Of a login or link that the player has asked for.
void Fail(const char* location, const std::string& message, Done done) {
    TrackError(location, message);
    Support::StoreErrorMessage(message);
    ShowError("CONTENT", "BUTTON");
    // Only the network's login is dropped; `false` leaves the backend's link alone.
    Logout(false, std::move(done));
}

bool asking = false; // the player which account is to stay; until the next login

void AskWhichAccount(Done asked) {
    if (OnAccountConflict.Empty())
        return Logout(false, std::move(asked));
    if (std::exchange(asking, true)) // whoever presses twice is asked once
        return asked();
    // `asking` falls before `asked` runs, so whatever follows from that may raise a new question.
    Done done = [asked = std::move(asked)] {
        asking = false;
        asked();
    };
    BackendQueue::Ask(Calls::CompareSocialAccounts{SocialNetwork::Get().CurrentToken().UserId}, Root(),
                      [done](const Json& comparison) {
                          if (BackendSession::Synced)
                              OnAccountConflict.Raise(comparison, done);
                          else // the game has started over meanwhile, and with it the question
                              Logout(false, done);
                      });
}

// A refresh keeps quiet: the player hasn't asked for anything.
void LinkSocialAccount(Done done, bool isRefresh) {
    // The two codes for a mismatch of accounts are handled alike for a refresh and for the player;
    // `isRefresh` only decides about the success event and how other errors end.
    Call(Calls::LinkSocial{SocialNetwork::Get().CurrentToken().Text},
         [done, isRefresh](const CallReply& reply) {
             if (!reply.Error) {
                 if (!isRefresh)
                     Track("account_facebook_connect");
                 done();
             } else if (reply.Error->Code == BackendHasAnother) {
                 ShowError("FACEBOOK_ERROR/DESC", "FACEBOOK_ERROR/BUTTON");
                 Logout(false, done);
             } else if (reply.Error->Code == BelongsToAnother)
                 AskWhichAccount(done);
             else if (isRefresh) {
                 TrackError("LinkFacebookAccount", "IsRefresh:True, " + reply.Error->Message);
                 Logout(false, done);
             } else
                 Fail("LinkFacebookAccount", "IsRefresh:False, " + reply.Error->Message, done);
         });
}

void UnlinkSocialAccount(Done done) {
    Call(Calls::UnlinkSocial(), [done](const CallReply& reply) {
        // A failed unlink still runs `done`, so Logout goes on to leave the network; the local
        // link data stay.
        if (reply.Error) {
            TrackError("UnlinkFacebookAccount", reply.Error->Message);
            Support::StoreErrorMessage(reply.Error->Message);
        } else {
            Track("account_facebook_disconnect");
            BackendSession::AccountInfo.SocialInfo.reset();
        }
        done();
    });
}

}

void Initialize(Done initialized) {
    if (!SocialNetwork::Get().IsInitialised())
        SocialNetwork::Get().Initialise(Root(), std::move(initialized));
}

bool IsLoggedIn() { return SocialNetwork::Get().IsLoggedIn(); }

void Connect(Done done) {
    SocialNetwork::Get().LogIn(Root(), {"public_profile", "email", "user_friends"},
                               [done](SocialNetwork::Outcome, const std::string&) {
                                   // This decides, not the reported outcome. Whoever isn't logged
                                   // in afterwards gets `done` and no message.
                                   if (IsLoggedIn())
                                       LinkSocialAccount(done, false);
                                   else
                                       done();
                               });
}

void Logout(bool unlink, Done done) {
    // Runs after the unlinking, since the disconnect event reads the user id from the network's
    // current token, which may be gone after the logout.
    auto logOut = [done] {
        SocialNetwork::Get().LogOut();
        done();
    };
    if (unlink)
        UnlinkSocialAccount(logOut);
    else
        logOut();
}

void ProcessGameLogin(Done done) {
    // A dialog lost when the game started over may never have run its callback. With `asking` left
    // true, AskWhichAccount would drop each later conflict.
    asking = false;
    // Logged in, with a SocialId and a token: the link is renewed. Logged in, but one of them is
    // missing: the network is logged out. Not logged in: nothing is done, even if the backend has
    // a link.
    const auto& linked = BackendSession::AccountInfo.SocialInfo;
    if (!IsLoggedIn())
        done();
    else if (linked && !linked->SocialId.empty() && !SocialNetwork::Get().CurrentToken().Text.empty())
        LinkSocialAccount(std::move(done), true);
    else
        Logout(false, std::move(done));
}

void MoveSocialLoginToCurrentAccount(Done done) {
    Call(Calls::LinkSocial{SocialNetwork::Get().CurrentToken().Text, true}, [done](const CallReply& reply) {
        // Every error ends in Fail here, BelongsToAnother too, so the question isn't asked a
        // second time.
        if (reply.Error)
            return Fail("LinkFacebookAccount", reply.Error->Message, done);
        Track("account_facebook_connect", Facts("playfab_id"));
        done();
    });
}

void MoveAccountToOtherAccountWithSocialLogin(Done done) {
    SocialNetwork::Token token = SocialNetwork::Get().CurrentToken();
    Calls::LoginWithSocial login{token.Text};
    MoveAccount({login.Name,
                 ToJson(login),
                 "account_facebook_move_account",
                 {{"facebook_id", token.UserId}},
                 [done](const CallError& error) { Fail("LoginWithFacebook", error.Message, done); },
                 [done](const CallError* deviceStays) {
                     // Null means that nothing went wrong. Otherwise the network is logged out and
                     // the error kept; `done` runs before the message, so the caller's callback
                     // has returned when that is raised.
                     if (!deviceStays)
                         return done();
                     SocialNetwork::Get().LogOut();
                     TrackError("LinkDeviceId", deviceStays->Message);
                     Support::StoreErrorMessage(deviceStays->Message);
                     done();
                     ShowError("CONTENT", "BUTTON");
                 }});
}

void SendGameRequest(const std::string& message, const std::string& title, Tracked& owner,
                     std::function<void(bool cancelled, const std::vector<std::string>& to)> answer) {
    // The network takes the title before the message, the other way round from this function;
    // swapped strings would still compile.
    SocialNetwork::Get().RequestFriends(&owner, title, message, std::move(answer));
}

}
