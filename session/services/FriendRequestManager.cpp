/*
 * Sends out links that carry the player's id, and turns links reported by the attribution service
 * into friendships. OnStart registers for the service's answers; HandleFriendRequest reads one,
 * lets TakeInviterFromLink settle the inviter, and hands the id to AcceptFriendRequestFromLink.
 * That writes the id to a file and starts AddFriend, which waits for the login. The file carries
 * the invitation over to the next start if the game ends during the wait.
 */
#include "session/services/FriendRequestManager.h"

#include "platform/Engine.h"
#include "platform/Files.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "platform/services/Attribution.h"
#include "platform/services/Device.h"
#include "platform/services/GameBackend.h"
#include "player/calls/FriendCalls.h"
#include "session/BackendQueue.h"
#include "session/BackendSession.h"
#include "session/CurrentTitle.h"
#include "session/GameRoot.h"
#include "session/services/GameAnalytics.h"

namespace ORVO {

namespace {

constexpr const char* InviterKey = "frpid";
constexpr const char* Waiting = "invited-by"; // the inviter's id, while there is no connection

struct InvitationLink {
    std::string frpid; // the inviter's id at the backend
    std::string link;
    std::string http_referrer;
    std::string is_first_launch;

    template<class Archive> void Fields(Archive& a) {
        a("frpid", frpid)("link", link)("http_referrer", http_referrer)("is_first_launch", is_first_launch);
    }
};

// The link has the last word on who invited: without it in there, nobody did.
void TakeInviterFromLink(InvitationLink& attribution) {
    // The referrer counts only when there is no link. When both are empty, an id that came in its
    // own field stands.
    const std::string& link = attribution.link.empty() ? attribution.http_referrer : attribution.link;
    if (link.empty())
        return;
    if (link.find("://") == std::string::npos) {
        Log::Write("Unable to parse attribution link to map: it is no address");
        return;
    }
    attribution.frpid.clear();
    // The fragment is cut off first, or it would stick to the last value. From "?x=1&frpid=42#top"
    // the entries "x=1" and "frpid=42" remain, and the id is "42". If the key occurs twice, the
    // later one wins.
    std::string address = link.substr(0, link.find('#'));
    std::size_t query = address.find('?');
    if (query == std::string::npos)
        return;
    for (const std::string& entry : Split(address.substr(query + 1), '&'))
        if (entry.starts_with(std::string(InviterKey) + "="))
            attribution.frpid = entry.substr(entry.find('=') + 1);
}

// The id is taken by value: the routine goes on after its caller has returned, when a reference
// could be dangling.
Routine AddFriend(std::string id) {
    co_await Until([] { return GameBackend::Get().IsLoggedIn(); });
    BackendQueue::Report(Calls::AddFriend{id});
    // Only once the report has been handed to the queue; until then the file is the invitation's
    // only record on disk.
    Files::Delete(Waiting);
}

}

void FriendRequestManager::NativeShareFriendRequest() {
    std::string link = CurrentTitle().Globals.FriendRequestLink;
    // The configured link may already have a query, and then the id joins it as a further entry.
    link += link.find('?') == std::string::npos ? '?' : '&';
    // The brackets make "=" and the id a string first, since two plain character pointers can't be
    // added.
    link += InviterKey + ("=" + BackendSession::PlayerId);
    Device::Get().Share(Localisation::Translate("DIALOGS/GUESTBOOK/INVITE_MORE_FRIENDS"),
                        Localisation::Translate("DIALOGS/NATIVE_INVITE_MESSAGE_SUBJECT"),
                        Localisation::Translate("DIALOGS/NATIVE_INVITE_TEXT_VISIT_ZOR") + " " + link);
    GameAnalytics::TrackCustomEvent("social_friend_share_request_link",
                                    {{"game_version", Device::Get().Version()}}, true);
}

void FriendRequestManager::AcceptFriendRequestFromLink(const std::string& friendId) {
    // Written before the wait starts, so that there is no moment at which only the memory knows of
    // the invitation.
    Guarded("invitation", [&] { Files::Write(Waiting, friendId); });
    GameRoot::Instance->Start(AddFriend(friendId));
}

Signal<const std::string&> InvitationLinks::StoreLinkMade;

void InvitationLinks::OpenStore() {
    const std::string page = Device::Get().StoreAddress();
    // The made link comes back through the receiver that OnStart sets. Without such a component
    // the plain page is announced instead, so listeners use the same signal in both cases.
    if (Scenes::First<InvitationLinks>())
        Attribution::Get().MakeStoreLink(page);
    else
        StoreLinkMade(page);
}

void InvitationLinks::OnStart() {
    if (Files::Exists(Waiting)) // the game ended before anybody could hear of it
        FriendRequestManager::AcceptFriendRequestFromLink(Files::Read(Waiting));
    Attribution::Receiver receiver;
    receiver.Conversion = [this](const std::string& data) { HandleFriendRequest(data, true); };
    receiver.AppOpen = [this](const std::string& data) { HandleFriendRequest(data, false); };
    receiver.ConversionFailed =
        receiver.AppOpenFailed = [](const std::string& error) { Log::Write("Attribution failed: " + error); };
    receiver.StoreLink = [](const std::string& link) { StoreLinkMade(link); };
    Attribution::Get().Start(this, std::move(receiver));
}

void InvitationLinks::HandleFriendRequest(const std::string& rawResponse, bool deferredDeepLinking) {
    InvitationLink attribution;
    try {
        FromJson(Json::ParseOrThrow(rawResponse), attribution);
    } catch (const Error&) {
        // Reading may have filled some fields before it failed. Emptied, the record names no
        // inviter, and the checks below end the call.
        attribution = {};
        Log::Write("Unable to parse attribution data to map.");
    }
    TakeInviterFromLink(attribution);
    // What the service knows of the install comes at every start, and counts at the first.
    std::string first = LowerCase(attribution.is_first_launch);
    // "TRUE" and "1" pass; "false" or a missing value ends here. An app opened through a link
    // skips this check, so each opening counts.
    if (deferredDeepLinking && first != "true" && first != "1") {
        Log::Write("Ignoring already processed install attribution, is_first_launch: " + first);
        return;
    }
    if (attribution.frpid.empty())
        return;
    Log::Write("FRIEND_REQUEST friendPlayFabId: " + attribution.frpid);
    FriendRequestManager::AcceptFriendRequestFromLink(attribution.frpid);
}

}
