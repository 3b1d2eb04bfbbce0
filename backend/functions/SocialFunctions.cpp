#include "backend/Booking.h"
#include "backend/Title.h"
#include "player/Email.h"

#include <algorithm>
#include <functional>

namespace ORVO {

namespace {

// --- Presents and messages ---

void ClaimDailyBonus(Booking& booking, const Arguments&) {
    DailyBonus& bonus = booking.Player.DailyBonus;
    if (bonus.Claimed || bonus.Rewards.empty())
        return booking.Drift("today's present has been opened before");
    bonus.Claimed = true;
    booking.Grant(bonus.Rewards.back());
}

void ReadNews(Booking& booking, const Arguments& arguments) {
    const std::string& id = arguments.Text("newsId");
    for (const Title::NewsItem& item : booking.Title.News)
        if (item.NewsId == id && std::exchange(booking.Account.News.LastReadTitleNewsItemId, id) != id)
            booking.Grant(item.Rewards);
}

// --- Questions ---

void SeenRatingPrompt(Booking& booking, const Arguments& arguments) {
    booking.Player.SeeRatingPrompt(arguments.Int("level"), booking.Now);
}

void RatedRatingPrompt(Booking& booking, const Arguments&) { booking.Player.RatingPromptRated = true; }

void GiveFacebookReward(Booking& booking, const Arguments&) {
    if (booking.Player.TakeFacebookReward())
        booking.Grant(booking.Title.Globals.FacebookRewards);
}

void PostponeFacebookConnect(Booking& booking, const Arguments&) {
    booking.Player.PostponeFacebookConnect(booking.Now);
}

void DeclineFacebookConnect(Booking& booking, const Arguments&) { booking.Player.DeclineFacebookConnect(); }

void UpdateEmail(Booking& booking, const Arguments& arguments) {
    bool valid = IsEmailAddress(arguments.Text("email"));
    booking.Result["valid"] = valid;
    if (!valid)
        return;
    bool isFirst = !booking.Account.Email;
    booking.Account.Email = Account::EmailSubscription{arguments.Text("subscription")};
    Resources rewards = isFirst ? booking.Title.EmailRewards : Resources();
    booking.Grant(rewards);
    booking.Result["Rewards"] = ToJson(rewards);
}

void RemoveEmail(Booking& booking, const Arguments&) {
    if (booking.Account.Email)
        booking.Account.Email->Subscription.clear();
}

// --- Friends and lives ---

using Friendship = Account::Friendship;

// The friends who are there, with what goes on between them and the player.
void ForEachFriend(Booking& booking, const std::function<void(const FriendInfo&, Friendship&)>& call) {
    bool isFirstTime = booking.Account.Friends.Empty();
    for (const FriendInfo& info : booking.Title.Friends) {
        Friendship& friendship = booking.Account.Friends[info.FriendPlayFabId];
        if (isFirstTime) { // there is something in the letterbox from the start
            friendship.FreeLife = &info == &booking.Title.Friends.front();
            friendship.Request = &info == &booking.Title.Friends.back();
        }
        if (friendship.AnswerTime != 0 && friendship.AnswerTime <= booking.Now) {
            friendship.AnswerTime = 0;
            friendship.FreeLife = true;
        }
        call(info, friendship);
    }
}

// Those named by the call.
void ForEachNamed(Booking& booking, const Arguments& arguments,
                  const std::function<void(Friendship&)>& call) {
    auto named = FromJson<std::vector<std::string>>(arguments.Get("friends"));
    ForEachFriend(booking, [&](const FriendInfo& info, Friendship& friendship) {
        if (std::find(named.begin(), named.end(), info.FriendPlayFabId) != named.end())
            call(friendship);
    });
}

Json List(Booking& booking, const std::function<bool(const Friendship&)>& belongs) {
    Json list = Json::EmptyList();
    ForEachFriend(booking, [&](const FriendInfo& info, Friendship& friendship) {
        if (belongs(friendship))
            list.Add(ToJson(info));
    });
    return list;
}

void GetSendLivesFriends(Booking& booking, const Arguments&) {
    int today = DayOf(booking.Now);
    Json& sharing = booking.Result["LifeSharing"];
    sharing["Friends"] = List(booking, [&](const Friendship& one) { return one.SentDay < today; });
    sharing["TotalFriends"] = int(booking.Title.Friends.size());
}

void GetRequestLivesFriends(Booking& booking, const Arguments&) {
    int today = DayOf(booking.Now);
    Json& sharing = booking.Result["LifeSharing"];
    sharing["Friends"] = List(booking, [&](const Friendship& one) { return one.AskedDay < today; });
    sharing["TotalFriends"] = int(booking.Title.Friends.size());
}

void SendLives(Booking& booking, const Arguments& arguments) {
    ForEachNamed(booking, arguments, [&](Friendship& friendship) {
        friendship.SentDay = DayOf(booking.Now);
        friendship.Request = false;
    });
}

void RequestLives(Booking& booking, const Arguments& arguments) {
    constexpr std::int64_t minute = 60000;
    std::int64_t answer = booking.Now + 2 * minute;
    ForEachNamed(booking, arguments, [&](Friendship& friendship) {
        if (std::exchange(friendship.AskedDay, DayOf(booking.Now)) < DayOf(booking.Now))
            friendship.AnswerTime = answer;
        answer += minute;
    });
}

void GetInboxLivesFriends(Booking& booking, const Arguments&) {
    Json& sharing = booking.Result["LifeSharing"];
    sharing["FreeLives"] = List(booking, [](const Friendship& one) { return one.FreeLife; });
    sharing["Requests"] = List(booking, [](const Friendship& one) { return one.Request; });
}

void AcceptLives(Booking& booking, const Arguments& arguments) {
    ForEachNamed(booking, arguments, [&](Friendship& friendship) {
        if (std::exchange(friendship.FreeLife, false))
            Rules::AddVirtualCurrency(booking.Player, Currency::Lives, 1, true);
    });
}

void PullInbox(Booking& booking, const Arguments&) {
    bool lives = false, requests = false;
    ForEachFriend(booking, [&](const FriendInfo&, Friendship& friendship) {
        lives |= friendship.FreeLife;
        requests |= friendship.Request;
    });
    booking.Result["LifeSharing"]["HasSentLives"] = lives;
    booking.Result["LifeSharing"]["HasLiveRequests"] = requests;
    booking.Result["GuestBookNotifications"]["HasPendingInvites"] = false;
    booking.Result["GuestBookNotifications"]["CanCheckInFriend"] = false;
}

// The guest book has no place for friends yet.
void GetGuestBookFriends(Booking& booking, const Arguments&) {
    booking.Result["Friends"] = Json::EmptyList();
}

}

const Functions& SocialFunctions() {
    static const Functions functions = {
        {"DailyBonus-ClaimDailyBonus", {ClaimDailyBonus}},
        {"News-Read", {ReadNews}},
        {"Player-PlayerSeenRatingPrompt", {SeenRatingPrompt}},
        {"Player-PlayerRatedRatingPrompt", {RatedRatingPrompt}},
        {"Facebook-GiveFacebookReward", {GiveFacebookReward}},
        {"Facebook-PostponeFacebookConnect", {PostponeFacebookConnect}},
        {"Facebook-DeclineFacebookConnect", {DeclineFacebookConnect}},
        {"Contact-UpdateEmail", {UpdateEmail}},
        {"Contact-RemoveEmail", {RemoveEmail}},
        {"GuestBook-GuestBookFriendsGetFriends", {GetGuestBookFriends}},
        {"Friends-AddFriend", {Accept, {}}}, // by an invitation's link
        {"Friends-PullInboxNotifications", {PullInbox}},
        {"Friends-GetSendLivesFriends", {GetSendLivesFriends}},
        {"Friends-GetRequestLivesFriends", {GetRequestLivesFriends}},
        {"Friends-SendLives", {SendLives}},
        {"Friends-RequestLives", {RequestLives}},
        {"Friends-GetInboxLivesFriends", {GetInboxLivesFriends}},
        {"Friends-AcceptLives", {AcceptLives}},
    };
    return functions;
}

}
