#include "backend/Booking.h"
#include "backend/Title.h"
#include "base/Exchange.h"

namespace ORVO {

namespace {

void AddTutorialTag(Booking& booking, const Arguments& arguments) {
    const std::string& tag = arguments.Text("tag");
    if (!booking.Player.AddTutorialTag(tag))
        return;
    // A new power-up comes with some to try.
    for (const char* power : {"power_2", "power_3"})
        if (tag == std::string(power) + "_unlocked")
            if (int* amount = booking.Player.ItemAmount(power); *amount == 0)
                *amount = 3;
}

void PurchasedStarPass(Booking& booking, const Arguments&) {
    if (booking.Claim("seasonpass"))
        Rules::UnlockStarPass(booking.Player, booking.Title.LivesWithStarPass);
    else
        booking.Drift("no star pass was bought");
}

void ShownStarPassScreen(Booking& booking, const Arguments& arguments) {
    StarPassState& state = booking.Player.StarPassState;
    const std::string& screen = arguments.Text("screen");
    if (screen == "OpenDialog")
        state.ShowDialog = false;
    else if (screen == "SeasonStart")
        state.ShowSeasonStartDialog = false;
    else if (screen == "LastChance")
        state.ShowLastChanceDialog = false;
    else if (screen == "FirstAttempt")
        state.ShowFirstAttemptDialog = false;
}

void PurchasedPiggyBank(Booking& booking, const Arguments&) {
    std::optional<PiggyBankProgress>& bank = booking.Player.PiggyBank;
    if (bank && bank->Progress >= bank->Milestone1 && booking.Claim("piggybank"))
        booking.Player.Coins.AddReal(bank->PayOut());
    else
        booking.Drift("no piggy bank was bought");
}

// Good enough to write to: something@some.where, without blanks.
bool IsEmail(const std::string& text) {
    std::size_t at = text.find('@');
    std::size_t dot = text.rfind('.');
    return at != std::string::npos && at > 0 && text.rfind('@') == at && dot != std::string::npos &&
           dot > at + 1 && dot + 1 < text.size() && text.size() <= 254 &&
           text.find_first_of(" \t\r\n") == std::string::npos;
}

void SetContactEmail(Booking& booking, const Arguments& arguments) {
    const std::string& email = arguments.Text("EmailAddress");
    if (!IsEmail(email))
        throw Error("That is no e-mail address");
    booking.Account.Profile.ContactEmailAddresses = {{email}};
}

void RemoveContactEmail(Booking& booking, const Arguments&) {
    booking.Account.Profile.ContactEmailAddresses.clear();
}

void UpdateEmail(Booking& booking, const Arguments& arguments) {
    bool valid = IsEmail(arguments.Text("email"));
    if (valid)
        booking.Account.Email = Account::EmailSubscription{arguments.Text("subscription")};
    booking.Result["valid"] = valid;
}

void RemoveEmail(Booking& booking, const Arguments&) {
    if (booking.Account.Email)
        booking.Account.Email->Subscription.clear();
}

void SetDisplayName(Booking& booking, const Arguments& arguments) {
    booking.Account.Profile.DisplayName = arguments.Text("DisplayName");
}

void SetAvatarUrl(Booking& booking, const Arguments& arguments) {
    booking.Account.Profile.AvatarUrl = arguments.Text("ImageUrl");
}

void UpdateUserData(Booking& booking, const Arguments& arguments) {
    for (const Json::Member& member : arguments.Get("Data").Members())
        booking.Account.UserData.Set(member.Name, member.Value.AsText());
}

void GetTitleNews(Booking& booking, const Arguments&) { booking.Result["News"] = Json::EmptyList(); }

// After a won level an advert pays its coins once more.
Json LevelWonPlacement() {
    Json placement;
    placement["PlacementId"] = "level_won";
    placement["PlacementName"] = "LevelWon";
    placement["RewardId"] = "coins_x2";
    placement["RewardName"] = "Double coins";
    placement["RewardDescription"] = ToJson(Resources{{ResourceType::Multiplier, Currency::Coins, 2}}).Dump();
    placement["RewardAssetUrl"] = "";
    return placement;
}

void GetAdPlacements(Booking& booking, const Arguments&) {
    booking.Result["AdPlacements"].Add(LevelWonPlacement());
}

void RewardAdActivity(Booking& booking, const Arguments& arguments) {
    Json placement = LevelWonPlacement();
    if (arguments.Text("PlacementId") != placement["PlacementId"].AsText())
        throw Error("There is no such advert");
    int coins = std::exchange(booking.Account.Level.CoinsGained, 0);
    if (coins == 0)
        booking.Drift("an advert without a level that it could double");
    booking.Player.Coins.AddReal(coins);
    placement["RewardResults"]["GrantedVirtualCurrencies"][Currency::Coins] = coins;
    booking.Result = std::move(placement);
}

// Nobody has friends here yet.
void GetFriends(Booking& booking, const Arguments&) { booking.Result["Friends"] = Json::EmptyList(); }

void PullInbox(Booking& booking, const Arguments&) {
    booking.Result["LifeSharing"]["HasSentLives"] = false;
    booking.Result["LifeSharing"]["HasLiveRequests"] = false;
    booking.Result["GuestBookNotifications"]["HasPendingInvites"] = false;
    booking.Result["GuestBookNotifications"]["CanCheckInFriend"] = false;
}

}

const Functions& PlayerFunctions() {
    static const Functions functions = {
        {"service_check", {Accept}},
        {"Player-PlayerAddTutorialTag", {AddTutorialTag}},
        {"StarPass-PurchasedStarPass", {PurchasedStarPass}},
        {"StarPass-ShownStarPassScreen", {ShownStarPassScreen}},
        {"PiggyBank-Purchased", {PurchasedPiggyBank}},
        {"Contact-UpdateEmail", {UpdateEmail}},
        {"Contact-RemoveEmail", {RemoveEmail}},
        {"GuestBook-GuestBookFriendsGetFriends", {GetFriends}},
        {"Friends-AddFriend", {Accept, {}}}, // by an invitation's link
        {"Friends-PullInboxNotifications", {PullInbox}},
    };
    return functions;
}

const Functions& PlayerEndpoints() {
    static const Functions endpoints = {
        {Endpoint::WriteEvent, {Accept}},
        {Endpoint::UpdateUserData, {UpdateUserData}},
        {Endpoint::SetDisplayName, {SetDisplayName}},
        {Endpoint::SetAvatarUrl, {SetAvatarUrl}},
        {Endpoint::SetLanguage, {Accept}},
        {Endpoint::SetContactEmail, {SetContactEmail}},
        {Endpoint::RemoveContactEmail, {RemoveContactEmail}},
        {Endpoint::GetTitleNews, {GetTitleNews}},
        {Endpoint::RegisterPush, {Accept}},
        {Endpoint::GetAdPlacements, {GetAdPlacements}},
        {Endpoint::ReportAdActivity, {Accept}},
        {Endpoint::RewardAdActivity, {RewardAdActivity}},
    };
    return endpoints;
}

}
