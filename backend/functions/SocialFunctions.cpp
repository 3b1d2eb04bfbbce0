#include "backend/Guests.h"
#include "backend/Title.h"
#include "base/Contains.h"
#include "player/Email.h"
#include "player/calls/FriendCalls.h"
#include "player/calls/PlayerCalls.h"

#include <algorithm>
#include <functional>

namespace ORVO {

namespace {

// --- Presents and messages ---

void ClaimDailyBonus(Booking& booking, const Calls::ClaimDailyBonus&) {
    DailyBonus& bonus = booking.Player.DailyBonus;
    if (bonus.Claimed || bonus.Rewards.empty())
        return booking.Drift("today's present has been opened before");
    bonus.Claimed = true;
    booking.Grant(bonus.Rewards.back());
}

void ReadNews(Booking& booking, const Calls::ReadNews& call) {
    const std::string& id = call.News;
    ReadNewsRecord& read = booking.Account.News;
    for (const Title::NewsItem& item : booking.Title.News)
        if (item.NewsId == id && read.LastReadTitleNewsItemId != id && !Contains(read.Before, id)) {
            if (std::string before = std::exchange(read.LastReadTitleNewsItemId, id); !before.empty())
                read.Before.push_back(std::move(before));
            booking.Grant(item.Rewards);
        }
}

// --- Questions ---

void SeenRatingPrompt(Booking& booking, const Calls::SeenRatingPrompt& call) {
    booking.Player.SeeRatingPrompt(call.Level, booking.Now);
}

void RatedRatingPrompt(Booking& booking, const Calls::RatedRatingPrompt&) {
    booking.Player.RatingPromptRated = true;
}

void GiveSocialReward(Booking& booking, const Calls::GiveSocialReward&) {
    if (booking.Player.TakeSocialReward())
        booking.Grant(booking.Title.Globals.SocialRewards);
}

void PostponeSocialConnect(Booking& booking, const Calls::PostponeSocialConnect&) {
    booking.Player.PostponeSocialConnect(booking.Now);
}

void DeclineSocialConnect(Booking& booking, const Calls::DeclineSocialConnect&) {
    booking.Player.DeclineSocialConnect();
}

void UpdateEmail(Booking& booking, const Calls::UpdateEmail& call) {
    Calls::UpdateEmail::Answer answer;
    answer.Valid = IsEmailAddress(call.Email);
    if (answer.Valid) {
        if (!booking.Account.Email) // the first one
            answer.Rewards = booking.Title.EmailRewards;
        booking.Account.Email = Account::EmailSubscription{call.Subscription};
        booking.Grant(answer.Rewards);
    }
    booking.Result = ToJson(answer);
}

void RemoveEmail(Booking& booking, const Calls::RemoveEmail&) {
    if (booking.Account.Email)
        booking.Account.Email->Subscription.clear();
}

// --- Friends and lives ---

using Friendship = Account::Friendship;

// The friends who are there, with what goes on between them and the player.
void ForEachFriend(Booking& booking, const std::function<void(const FriendInfo&, Friendship&)>& call) {
    const std::vector<FriendInfo>& always = booking.Title.Friends;
    bool isFirstTime = std::none_of(always.begin(), always.end(), [&](const FriendInfo& info) {
        return booking.Account.Friends.Contains(info.PlayerId);
    });
    for (const FriendInfo& info : booking.Friends) {
        Friendship& friendship = booking.Account.Friends[info.PlayerId];
        if (isFirstTime && !always.empty()) { // there is something in the letterbox from the start
            friendship.FreeLife |= info.PlayerId == always.front().PlayerId;
            friendship.Request |= info.PlayerId == always.back().PlayerId;
        }
        if (friendship.AnswerTime != 0 && friendship.AnswerTime <= booking.Now) {
            friendship.AnswerTime = 0;
            friendship.FreeLife = true;
        }
        call(info, friendship);
    }
}

// Those named by a call.
void ForEachNamed(Booking& booking, const std::vector<std::string>& named,
                  const std::function<void(const std::string& id, Friendship&)>& call) {
    ForEachFriend(booking, [&](const FriendInfo& info, Friendship& friendship) {
        if (Contains(named, info.PlayerId))
            call(info.PlayerId, friendship);
    });
}

std::vector<FriendInfo> List(Booking& booking, const std::function<bool(const Friendship&)>& belongs) {
    std::vector<FriendInfo> list;
    ForEachFriend(booking, [&](const FriendInfo& info, Friendship& friendship) {
        if (belongs(friendship))
            list.push_back(info);
    });
    return list;
}

// Each friend once a day.
void ShareLives(Booking& booking, int Friendship::*lastDay) {
    int today = DayOf(booking.Now);
    auto friends = List(booking, [&](const Friendship& one) { return one.*lastDay < today; });
    booking.Result =
        ToJson(Calls::GetSendLivesFriends::Answer{{{std::move(friends), int(booking.Friends.size())}}});
}

void GetSendLivesFriends(Booking& booking, const Calls::GetSendLivesFriends&) {
    ShareLives(booking, &Friendship::SentDay);
}

void GetRequestLivesFriends(Booking& booking, const Calls::GetRequestLivesFriends&) {
    ShareLives(booking, &Friendship::AskedDay);
}

void SendLives(Booking& booking, const Calls::SendLives& call) {
    ForEachNamed(booking, call.Friends, [&](const std::string& id, Friendship& friendship) {
        friendship.SentDay = DayOf(booking.Now);
        friendship.Request = false;
        booking.ForFriends.emplace_back(
            id, [me = booking.Account.Id](Account& other) { other.Friends[me].FreeLife = true; });
    });
}

void RequestLives(Booking& booking, const Calls::RequestLives& call) {
    constexpr std::int64_t minute = 60000;
    std::int64_t answer = booking.Now + 2 * minute;
    ForEachNamed(booking, call.Friends, [&](const std::string& id, Friendship& friendship) {
        if (std::exchange(friendship.AskedDay, DayOf(booking.Now)) >= DayOf(booking.Now))
            return;
        if (booking.IsMadeUp(id)) {
            friendship.AnswerTime = answer;
            answer += minute;
        } else
            booking.ForFriends.emplace_back(
                id, [me = booking.Account.Id](Account& other) { other.Friends[me].Request = true; });
    });
}

void GetInboxLivesFriends(Booking& booking, const Calls::GetInboxLivesFriends&) {
    Calls::GetInboxLivesFriends::Answer::Sharing letters;
    letters.FreeLives = List(booking, [](const Friendship& one) { return one.FreeLife; });
    letters.Requests = List(booking, [](const Friendship& one) { return one.Request; });
    booking.Result = ToJson(Calls::GetInboxLivesFriends::Answer{letters});
}

void AcceptLives(Booking& booking, const Calls::AcceptLives& call) {
    ForEachNamed(booking, call.Friends, [&](const std::string&, Friendship& friendship) {
        if (std::exchange(friendship.FreeLife, false))
            Rules::AddVirtualCurrency(booking.Player, Currency::Lives, 1, true);
    });
}

void PullInboxNotifications(Booking& booking, const Calls::PullInboxNotifications&) {
    Calls::InboxLives lives;
    bool isInvited = false;
    ForEachFriend(booking, [&](const FriendInfo& info, Friendship& friendship) {
        lives.HasSentLives |= friendship.FreeLife;
        lives.HasLiveRequests |= friendship.Request;
        isInvited |= Guests::Invites(booking.Account, booking.Title, info.PlayerId);
    });
    const GuestBookData& book = booking.Player.GuestBook;
    booking.Result = ToJson(Calls::PullInboxNotifications::Answer{
        lives, {{isInvited, book.FriendsRooms.empty() && book.ArrivedFriend()}}});
    if (book.ExpectsFriend())
        Guests::Answer(booking); // they come while nobody asks
}

}

const Functions& SocialFunctions() {
    static const Functions functions = {
        Books(ClaimDailyBonus),
        Books(ReadNews),
        Books(SeenRatingPrompt),
        Books(RatedRatingPrompt),
        Books(GiveSocialReward),
        Books(PostponeSocialConnect),
        Books(DeclineSocialConnect),
        Books(UpdateEmail),
        Books(RemoveEmail),
        Books(PullInboxNotifications),
        Books(GetSendLivesFriends),
        Books(GetRequestLivesFriends),
        Books(SendLives),
        Books(RequestLives),
        Books(GetInboxLivesFriends),
        Books(AcceptLives),
    };
    return functions;
}

}
