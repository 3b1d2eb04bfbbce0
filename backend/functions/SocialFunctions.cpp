#include "app/profile/records/Email.h"
#include "backend/Booking.h"
#include "backend/Title.h"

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

// --- Friends: nobody has any here yet ---

void GetFriends(Booking& booking, const Arguments&) { booking.Result["Friends"] = Json::EmptyList(); }

void PullInbox(Booking& booking, const Arguments&) {
    booking.Result["LifeSharing"]["HasSentLives"] = false;
    booking.Result["LifeSharing"]["HasLiveRequests"] = false;
    booking.Result["GuestBookNotifications"]["HasPendingInvites"] = false;
    booking.Result["GuestBookNotifications"]["CanCheckInFriend"] = false;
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
        {"GuestBook-GuestBookFriendsGetFriends", {GetFriends}},
        {"Friends-AddFriend", {Accept, {}}}, // by an invitation's link
        {"Friends-PullInboxNotifications", {PullInbox}},
    };
    return functions;
}

}
