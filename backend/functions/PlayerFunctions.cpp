#include "backend/Booking.h"
#include "backend/Title.h"
#include "base/Exchange.h"
#include "player/Email.h"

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

void SetContactEmail(Booking& booking, const Arguments& arguments) {
    const std::string& email = arguments.Text("EmailAddress");
    if (!IsEmailAddress(email))
        throw Error("That is no e-mail address");
    booking.Account.Profile.ContactEmailAddresses = {{email}};
}

void RemoveContactEmail(Booking& booking, const Arguments&) {
    booking.Account.Profile.ContactEmailAddresses.clear();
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

void GetTitleNews(Booking& booking, const Arguments&) {
    booking.Result["News"] = Json::EmptyList();
    if (booking.Title.News.empty())
        return;
    const Title::NewsItem& newest = booking.Title.News.front();
    Json item, body;
    body["Message"] = newest.Message;
    body["Rewards"] = ToJson(newest.Rewards);
    item["NewsId"] = newest.NewsId;
    item["Title"] = newest.Title;
    item["Body"] = body.Dump();
    item["Timestamp"] = newest.Timestamp;
    booking.Result["News"].Add(std::move(item));
}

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

}

const Functions& PlayerFunctions() {
    static const Functions functions = {
        {"service_check", {Accept}},
        {"Player-PlayerAddTutorialTag", {AddTutorialTag}},
        {"StarPass-PurchasedStarPass", {PurchasedStarPass}},
        {"StarPass-ShownStarPassScreen", {ShownStarPassScreen}},
        {"PiggyBank-Purchased", {PurchasedPiggyBank}},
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
