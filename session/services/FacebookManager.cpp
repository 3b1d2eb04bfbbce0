#include "session/services/FacebookManager.h"

#include "platform/services/Device.h"
#include "platform/services/GameBackend.h"
#include "platform/services/SocialNetwork.h"
#include "player/calls/FriendCalls.h"
#include "session/PlayFabManager.h"
#include "session/PlayFabRequestQueue.h"
#include "session/YumbrelLife.h"
#include "session/services/GameAnalytics.h"
#include "session/services/HelpShiftManager.h"

namespace ORVO::FacebookManager {

Signal<const Json&, Done> OnAccountConflict;
Signal<const std::string&, const std::string&> OnError;

namespace {

constexpr int BackendHasAnother = 1011; // the account is linked to another social login
constexpr int BelongsToAnother = 1012;  // the social login is linked to another account

Tracked& Root() { return *YumbrelLife::Instance; }

template<class Record> void Call(const Record& call, GameBackend::Callback answer) {
    GameBackend::Get().Call(Root(), call.Name, ToJson(call), std::move(answer));
}

// `idKey`: the name under which the event carries the player.
Json::Object Facts(Json::Object more = {}, const char* idKey = "current_playfab_id") {
    Json::Object parameters = {{"version", Device::Get().Version()}};
    parameters.insert(parameters.end(), more.begin(), more.end());
    parameters.push_back({idKey, PlayFabManager::PlayFabID});
    parameters.push_back({"facebook_id", SocialNetwork::Get().CurrentToken().UserId});
    return parameters;
}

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
    HelpShiftManager::StoreErrorMessage(message);
    ShowError("CONTENT", "BUTTON");
    Logout(false, std::move(done));
}

bool asking = false; // the player which account is to stay; until the next login

void AskWhichAccount(Done asked) {
    if (OnAccountConflict.Empty())
        return Logout(false, std::move(asked));
    if (std::exchange(asking, true)) // whoever presses twice is asked once
        return asked();
    Done done = [asked = std::move(asked)] {
        asking = false;
        asked();
    };
    PlayFabRequestQueue::Ask(Calls::CompareFacebookAccounts{SocialNetwork::Get().CurrentToken().UserId},
                             Root(), [done](const Json& comparison) {
                                 if (PlayFabManager::Synced)
                                     OnAccountConflict.Raise(comparison, done);
                                 else // the game has started over meanwhile, and with it the question
                                     Logout(false, done);
                             });
}

// A refresh keeps quiet: the player hasn't asked for anything.
void LinkFacebook(Done done, bool isRefresh) {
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

void UnlinkFacebook(Done done) {
    Call(Calls::UnlinkSocial(), [done](const CallReply& reply) {
        if (reply.Error) {
            TrackError("UnlinkFacebookAccount", reply.Error->Message);
            HelpShiftManager::StoreErrorMessage(reply.Error->Message);
        } else {
            Track("account_facebook_disconnect");
            PlayFabManager::AccountInfo.FacebookInfo.reset();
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
                                   if (IsLoggedIn())
                                       LinkFacebook(done, false);
                                   else
                                       done();
                               });
}

void Logout(bool unlink, Done done) {
    auto logOut = [done] {
        SocialNetwork::Get().LogOut();
        done();
    };
    if (unlink)
        UnlinkFacebook(logOut);
    else
        logOut();
}

void ProcessPlayFabLogin(Done done) {
    asking = false;
    const auto& linked = PlayFabManager::AccountInfo.FacebookInfo;
    if (!IsLoggedIn())
        done();
    else if (linked && !linked->FacebookId.empty() && !SocialNetwork::Get().CurrentToken().Text.empty())
        LinkFacebook(std::move(done), true);
    else
        Logout(false, std::move(done));
}

void MoveFacebookToCurrentAccount(Done done) {
    Call(Calls::LinkSocial{SocialNetwork::Get().CurrentToken().Text, true}, [done](const CallReply& reply) {
        if (reply.Error)
            return Fail("LinkFacebookAccount", reply.Error->Message, done);
        Track("account_facebook_connect", Facts({}, "playfab_id"));
        done();
    });
}

namespace {

// The session belongs to the other account now; the device has to follow, or the next start would be back
// in the old one.
void MoveDevice(const std::string& oldId, const std::string& newId, Done done) {
    PlayFabManager::ForceNewLogin = true;
    PlayFabManager::LinkDeviceId(true, Root(), [oldId, newId, done](const CallReply& reply) {
        if (reply.Error) {
            SocialNetwork::Get().LogOut();
            TrackError("LinkDeviceId", reply.Error->Message);
            HelpShiftManager::StoreErrorMessage(reply.Error->Message);
        } else {
            PlayFabManager::PlayFabID = newId;
            // Past the line of reports, which is held, and still the old account's.
            const char* event = "account_facebook_move_account";
            Json::Object facts = Facts({{"old_playfab_id", oldId}});
            GameAnalytics::TrackCustomEvent(event, facts, false);
            GameAnalytics::SendPlayfabEventWithoutCallbacks(event, std::move(facts));
        }
        PlayFabManager::ReSync();
        done();
        if (reply.Error)
            ShowError("CONTENT", "BUTTON");
    });
}

}

namespace {

// What the player did in this account is told first: after the login it would go to the other one.
Routine MoveAccount(Done done) {
    co_await Until([] { return PlayFabRequestQueue::IsQueueEmpty() || !PlayFabManager::Synced; });
    if (!PlayFabManager::Synced) { // the connection has failed, and the game starts over
        done();
        co_return;
    }
    PlayFabRequestQueue::Hold();
    Call(Calls::LoginWithSocial{SocialNetwork::Get().CurrentToken().Text}, [done](const CallReply& reply) {
        if (reply.Error) {
            PlayFabRequestQueue::Restart();
            Fail("LoginWithFacebook", reply.Error->Message, done);
        } else
            MoveDevice(PlayFabManager::PlayFabID, FromJson<Calls::LoginAnswer>(reply.Result).PlayerId, done);
    });
}

}

void MoveAccountToOtherAccountWithFacebook(Done done) { YumbrelLife::Instance->Start(MoveAccount(done)); }

void SendGameRequest(const std::string& message, const std::string& title, Tracked& owner,
                     std::function<void(bool cancelled, const std::vector<std::string>& to)> answer) {
    SocialNetwork::Get().RequestFriends(&owner, title, message, std::move(answer));
}

}
