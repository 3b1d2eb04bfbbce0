#include "backend/Booking.h"
#include "backend/Title.h"
#include "base/Contains.h"
#include "player/Email.h"
#include "player/calls/AccountCalls.h"
#include "player/calls/Login.h"
#include "player/calls/PlayerCalls.h"
#include "player/calls/ShopCalls.h"

#include <algorithm>

namespace ORVO {

namespace {

void AddTutorialTag(Booking& booking, const Calls::AddTutorialTag& call) {
    const std::string& tag = call.Tag;
    if (!booking.Player.AddTutorialTag(tag))
        return;
    // A new power-up comes with some to try.
    for (const char* power : {"power_2", "power_3"})
        if (tag == std::string(power) + "_unlocked")
            if (int* amount = booking.Player.ItemAmount(power); *amount == 0)
                *amount = 3;
}

void PurchasedStarPass(Booking& booking, const Calls::PurchasedStarPass&) {
    if (booking.Claim("seasonpass"))
        Rules::UnlockStarPass(booking.Player, booking.Title.LivesWithStarPass);
    else
        booking.Drift("no star pass was bought");
}

void ShownStarPassScreen(Booking& booking, const Calls::ShownStarPassScreen& call) {
    if (bool* pending = booking.Player.StarPassState.Pending(call.Screen))
        *pending = false;
}

void ClaimStarPassRewards(Booking& booking, const Calls::ClaimStarPassRewards& call) {
    const Season* season = booking.Title.StarPass.Find(call.Season);
    for (const auto& claim : call.Claimed) {
        Resources rewards = season
                                ? booking.Player.StarPassState.Claim(*season, claim.Progress, claim.FreeTier)
                                : Resources();
        if (rewards.empty())
            booking.Drift("nothing to collect at " + ToText(claim.Progress) + " stars");
        booking.Grant(rewards);
    }
}

void ClaimPreviousSeasonRewards(Booking& booking, const Calls::ClaimPreviousSeasonRewards& call) {
    Resources& waiting = booking.Player.StarPassState.LastSeasonUnclaimedRewards;
    const auto end = waiting.begin() + std::clamp(call.Amount, 0, int(waiting.size()));
    const Resources claimed(waiting.begin(), end);
    waiting.erase(waiting.begin(), end);
    booking.Grant(claimed);
}

void PurchasedStarPassLastChance(Booking& booking, const Calls::PurchasedStarPassLastChance&) {
    if (booking.Player.StarPassState.LastChanceBought)
        booking.Player.StarPassState.EndLastChance();
    else
        booking.Drift("no last chance was bought");
}

void ShownEventDialog(Booking& booking, const Calls::ShownEventDialog& call) {
    if (PlayerEvent* event = booking.Player.Match3Events.FindById(ParseInt(call.Event)))
        event->ShowDialog = false;
}

void LeaderBoardStatus(Booking& booking, const Calls::LeaderBoardStatus&) {
    booking.Grant(Rules::PassLeaderboardGate(booking.Player));
    if (Rules::AwaitsLeaderBoard(booking.Player))
        booking.Title.LeaderBoard.Open(booking.Account, booking.Now);
    booking.Title.LeaderBoard.Update(booking.Account, booking.Now);
    booking.Result[RecordNames::LeaderBoard] = ToJson(booking.Player.LeaderBoard); // changed or not
}

void LeaderBoardEnded(Booking& booking, const Calls::LeaderBoardEnded&) {
    std::optional<LeaderBoard>& board = booking.Player.LeaderBoard;
    if (!board || !board->IsPrizeDue(booking.Now)) {
        booking.Drift("the leaderboard has no prize to give");
        return;
    }
    booking.Title.LeaderBoard.Update(booking.Account, booking.Now);
    booking.Grant(board->TakePrize(booking.Title.LeaderBoardRewards, booking.Account.Id, booking.Now));
}

void ShownPiggyBank(Booking& booking, const Calls::ShownPiggyBank& call) {
    std::optional<PiggyBankProgress>& bank = booking.Player.PiggyBank;
    if (!bank)
        booking.Drift("there is no piggy bank");
    else if (call.Screen != "Reward")
        bank->HasShownDialog();
    else if (bank->HasIntroReward(booking.Player.CurrentLevel))
        booking.Grant(bank->TakeIntroReward());
    else
        booking.Drift("the first present has been taken");
}

void PurchasedPiggyBank(Booking& booking, const Calls::PurchasedPiggyBank&) {
    std::optional<PiggyBankProgress>& bank = booking.Player.PiggyBank;
    if (bank && bank->Progress >= bank->Milestone1 && booking.Claim("piggybank")) {
        booking.Player.Coins.AddReal(bank->PayOut());
        bank->CoolDownEndTime = booking.Now + booking.Title.PiggyBank.RestTime();
    } else
        booking.Drift("no piggy bank was bought");
}

void SetContactEmail(Booking& booking, const Calls::SetContactEmail& call) {
    if (!IsEmailAddress(call.EmailAddress))
        throw Error("That is no e-mail address");
    booking.Account.Profile.ContactEmailAddresses = {{call.EmailAddress}};
}

void RemoveContactEmail(Booking& booking, const Calls::RemoveContactEmail&) {
    booking.Account.Profile.ContactEmailAddresses.clear();
}

void SetDisplayName(Booking& booking, const Calls::SetDisplayName& call) {
    booking.Account.Profile.DisplayName = call.DisplayName;
}

void SetAvatarUrl(Booking& booking, const Calls::SetAvatarUrl& call) {
    booking.Account.Profile.AvatarUrl = call.ImageUrl;
}

void UpdateUserData(Booking& booking, const Calls::UpdateUserData& call) {
    for (const auto& [key, text] : call.Data)
        booking.Account.UserData.Set(key, text);
}

void SetLanguage(Booking& booking, const Calls::SetLanguage& call) {
    booking.Account.Language = call.Language;
}

void GetTitleNews(Booking& booking, const Calls::GetTitleNews&) {
    Calls::GetTitleNews::Answer answer;
    if (!booking.Title.News.empty() && !booking.Title.News.front().Texts.Empty() &&
        !Contains(booking.Account.News.Before, booking.Title.News.front().NewsId)) {
        const Title::NewsItem& newest = booking.Title.News.front();
        const auto* words = newest.Texts.Find(booking.Account.Language);
        if (!words)
            words = &newest.Texts.begin()->second;
        TitleNewsItem::Content content{words->Message, newest.Rewards};
        answer.News = {{newest.NewsId, words->Title, ToJson(content).Dump(), newest.Timestamp, {}}};
    }
    booking.Result = ToJson(answer);
}

// After a won level an advert pays its coins once more.
AdPlacementDetails LevelWonPlacement() {
    Resources twice = {{ResourceType::Multiplier, Currency::Coins, 2}};
    return {.PlacementId = "level_won",
            .PlacementName = "LevelWon",
            .RewardId = "coins_x2",
            .RewardName = "Double coins",
            .RewardDescription = ToJson(twice).Dump()};
}

void GetAdPlacements(Booking& booking, const Calls::GetAdPlacements&) {
    booking.Result = ToJson(Calls::GetAdPlacements::Answer{{LevelWonPlacement()}});
}

void RewardAdActivity(Booking& booking, const Calls::RewardAdActivity& call) {
    AdPlacementDetails placement = LevelWonPlacement();
    if (call.PlacementId != placement.PlacementId)
        throw Error("There is no such advert");
    // The report may come again, when its answer got lost: it counts once for each level.
    Account::Attempt& level = booking.Account.Level;
    int coins = level.CoinsGained;
    if (coins == 0)
        booking.Drift("an advert without a level that it could double");
    if (!std::exchange(level.Doubled, true))
        booking.Player.Coins.AddReal(coins);
    booking.Result = ToJson(placement);
    booking.Result["RewardResults"]["GrantedVirtualCurrencies"][Currency::Coins] = coins;
}

}

const Functions& PlayerFunctions() {
    static const Functions functions = {
        {Calls::ServiceCheck::Name, {Accept}},
        {Calls::PurchasedLimitedOffer::Name, {Accept}}, // counted when the store told of it
        {Calls::DialogImpression::Name, {Accept}},
        Books(AddTutorialTag),
        Books(PurchasedStarPass),
        Books(PurchasedStarPassLastChance),
        Books(ShownStarPassScreen),
        Books(ClaimStarPassRewards),
        Books(ClaimPreviousSeasonRewards),
        Books(ShownEventDialog),
        Books(LeaderBoardStatus),
        Books(LeaderBoardEnded),
        Books(ShownPiggyBank),
        Books(PurchasedPiggyBank),
    };
    return functions;
}

const Functions& PlayerEndpoints() {
    static const Functions endpoints = {
        {Calls::WriteEvent::Name, {Accept}},
        Books(UpdateUserData),
        Books(SetDisplayName),
        Books(SetAvatarUrl),
        Books(SetLanguage),
        Books(SetContactEmail),
        Books(RemoveContactEmail),
        Books(GetTitleNews),
        {Calls::RegisterPush::Name, {Accept}},
        Books(GetAdPlacements),
        {Calls::ReportAdActivity::Name, {Accept}},
        Books(RewardAdActivity),
    };
    return endpoints;
}

}
