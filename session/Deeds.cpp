/*
 * Each deed pairs a change of the local records in `Me()` with a report to the backend, though a
 * few do one without the other. Most changes go through `Rules` or `Story`, fed with
 * `CurrentTitle()` and the server's `Now()`, so that both sides reach the same result. `Report`
 * sends and goes on at once, while `AskNow` takes a callback for the answer. A try at a level runs
 * through `LoadLevel`, `StartLevel`, `RememberWin` and `FinishLevel`, with `livesWereUnlimited`
 * carried from the first to the last.
 */
#include "session/Deeds.h"

#include "player/Losses.h"
#include "player/calls/AccountCalls.h"
#include "player/calls/LevelCalls.h"
#include "player/calls/PlayerCalls.h"
#include "player/calls/StoryCalls.h"
#include "session/BackendQueue.h"
#include "session/BackendSession.h"
#include "session/CurrentTitle.h"
#include "session/GameRoot.h"
#include "session/LessonTags.h"
#include "session/Losses.h"
#include "session/Player.h"
#include "session/services/GameAnalytics.h"

namespace ORVO::Deeds {

using BackendQueue::AskNow;
using BackendQueue::Report;

namespace {

// Set by `LoadLevel` and read by `LossCostsLife` and `FinishLevel`, so that unlimited lives which
// run out during play still cover this try.
bool livesWereUnlimited = false; // when the level was loaded

// Returns a reference to the one instance, so changes through it reach the records themselves.
Player& Me() { return Player::Instance; }

// Reads the records at the time of the call, so take it before anything moves the player to
// another level.
Calls::LevelAttempt Attempt(int levelVersion) {
    return {Me().CurrentLevel, Me().CurrentLevelName, levelVersion, Me().boosterStates};
}

}

// --- The shop ---

bool Buy(const std::string& itemId, const std::string& source) {
    const ItemCatalog& catalog = CurrentTitle().ItemCatalog;
    const CatalogItem* item = catalog.Find(itemId);
    // Stays null when the catalogue lacks the item or has no price in coins for it. Then nothing
    // is charged or reported.
    const int* price = item ? item->VirtualCurrencyPrices.Find(Currency::Coins) : nullptr;
    if (!price || !Me().TryCoinPurchase(*price, source))
        return false;
    // First the purchase: what is in it may report an effect of its own.
    Report(Calls::PurchaseItem{itemId, *price, Currency::Coins, Me().CurrentLevel, Me().CurrentLevelName,
                               Me().CurrentLevelVersion});
    Me().AddCatalogItem(*item, catalog, true);
    // A free shuffle also uses up one step of a running shuffle event: a progress of 3 becomes 2.
    if (itemId == Calls::PurchaseItem::FreeShuffle)
        if (PlayerEvent* event = Me().Match3Events.Find(LiveOpsEventType::Shuffle))
            --event->Progress;
    return true;
}

// --- A level ---

void LoadLevel(Tracked& owner, std::function<void(const Json& level)> loaded) {
    // Asks the rule with the flag as false, so that the last try's value has no say in the new
    // one.
    livesWereUnlimited = !NextLossCostsLife();
    AskNow(Calls::LoadLevel{Me().CurrentLevel}, owner,
           [loaded](const Calls::LoadLevel::Answer& answer) { loaded(answer.LoadedLevel); });
}

bool LossCostsLife() { return Rules::LossCostsLife(Me(), livesWereUnlimited, Now()); }
bool NextLossCostsLife() { return Rules::LossCostsLife(Me(), false, Now()); }

void StartLevel(int levelVersion) {
    ReportStarPassRewards(); // a booster among them may be used now
    Me().GetCurrentSeason(); // the backend sees to it before each call: tries count from a season's start
    Rules::StartLevel(Me(), Me().boosterStates, Now());
    // `Report` hands back the fields it sent, and the analytics get those same fields.
    Json::Object sent = Report(Calls::LevelStarted{Attempt(levelVersion)});
    GameAnalytics::TrackCustomEvent("level_started", std::move(sent), false);
}

void QuitLevel(int levelVersion) { Report(Calls::LevelQuit{Attempt(levelVersion)}); }

// Slots count from 0, but their names in the call from 1: slot 0 is "power_1".
void UsePower(int slot) {
    Report(Calls::UsePower{"power_" + ToText(slot + 1), Me().CurrentLevel, Me().CurrentLevelName,
                           Me().CurrentLevelVersion});
    --Me().PowerAmount[slot];
}

// Overwrites what the caller put into these fields. `RememberWin` and `FinishLevel` both use it,
// so the win told early and the final report describe the level alike.
static void Complete(Calls::LevelPlayed& level) {
    level.Level = Me().CurrentLevel;
    level.LevelName = Me().CurrentLevelName;
    level.BoosterDoubleTapLastLevel = Me().BoosterDoubleTapLastLevel;
    level.TimesPlayed = Me().CurrentLevelTries;
    level.UsedBoosters = Me().boosterStates;
}

// Changes no records: that is left to `FinishLevel`, which must still be called with the finished
// report.
void RememberWin(Calls::LevelPlayed level) {
    Complete(level);
    BackendQueue::Gather(level);
}

// The report is completed and sent before the rule runs, because the rule may move the player on
// to the next level. The order of the steps matters here.
OrderedMap<int, EventRewardTier> FinishLevel(Calls::LevelPlayed level) {
    Me().GetCurrentSeason();
    Complete(level);
    Json sent = Report(level);
    // A win was told before the board paid for what is left: an event that has begun since comes with the
    // next one.
    const std::int64_t told = FromJson<Calls::ExecuteFunction::Mark>(sent).Id;
    // Moves the fields out of `sent`, so the mark has to be read from it before.
    GameAnalytics::TrackCustomEvent("level_played", std::move(sent.Members()), false);
    // Looked up before the rule books the level: once the gate has points, a progress of 0 can't
    // tell a new one any more.
    const PlayerEvent* gate = Me().Match3Events.Find(LiveOpsEventType::Leaderboard);
    if (gate && gate->Progress == 0) // a new one
        Player::GetLocalSaveData().LastSeenLeaderboardGateScore = 0;
    // With a mark of 0 the rule goes by the present time, otherwise by the moment of the mark,
    // however long the board took to pay.
    auto reached =
        Rules::FinishLevel(Me(), CurrentTitle(), level.Result(), livesWereUnlimited, told ? told : Now());
    for (const auto& [event, tier] : reached) // the badges at the level's end show it
        Me().AddRewardItems(tier.Rewards, false);
    return reached;
}

// --- Events ---

void ShowEvent(int id) {
    // An event may be gone by now, which gives null. The exchange clears the flag in the same
    // step, so opening the dialog a second time reports nothing.
    PlayerEvent* event = Me().Match3Events.FindById(id);
    if (event && std::exchange(event->ShowDialog, false))
        Report(Calls::ShownEventDialog{ToText(id)});
}

void ShowPiggyBank() {
    std::optional<PiggyBankProgress>& bank = Me().PiggyBank;
    if (!bank || !bank->ShouldShowDialog(Me().CurrentLevel))
        return;
    // The dialog's name is taken before it is marked as shown, so that the call names the one
    // which is opening now.
    Report(Calls::ShownPiggyBank{bank->GetDialogToShow()});
    bank->HasShownDialog();
}

Resources TakePiggyBankReward() {
    std::optional<PiggyBankProgress>& bank = Me().PiggyBank;
    if (!bank || !bank->HasIntroReward(Me().CurrentLevel))
        return {};
    Resources reward = bank->TakeIntroReward();
    Report(Calls::ShownPiggyBank{"Reward"});
    // With false the reward belongs to the player at once, but the counters don't show it until
    // the floaters arrive.
    Me().AddRewardItems(reward, false);
    return reward;
}

// --- The leaderboard ---

void PassLeaderboardGate() {
    // The rule yields what the gate brings. The call is the same as in `AskForLeaderBoard`, but
    // nobody waits for it here.
    Me().AddRewardItems(Rules::PassLeaderboardGate(Me()), false);
    Report(Calls::LeaderBoardStatus());
    Player::GetLocalSaveData().LastSeenLeaderboardGateScore = 0;
    Player::GetLocalSaveData().LastSeenLeaderboardPosition = 100; // nobody's yet
}

// The answer's content isn't handed on: `there` just tells the owner that it has come.
void AskForLeaderBoard(Tracked& owner, std::function<void()> there) {
    AskNow(Calls::LeaderBoardStatus(), owner,
           [there = std::move(there)](const Calls::LeaderBoardStatus::Answer&) { there(); });
}

Resources TakeLeaderBoardPrize() {
    std::optional<LeaderBoard>& board = Me().LeaderBoard;
    if (!board || !board->IsPrizeDue(Now()))
        return {};
    // Taking the prize changes the board itself, so a later call finds it no longer due and
    // returns nothing.
    Resources prize = board->TakePrize(CurrentTitle().LeaderBoardRewards, BackendSession::PlayerId, Now());
    Report(Calls::LeaderBoardEnded());
    Me().AddRewardItems(prize, false);
    return prize;
}

// --- The story ---

bool PayTask(int diamonds) {
    // Compares the real value, as the displayed one may lag behind while floaters are under way.
    if (Me().Diamonds.GetRealValue() < diamonds)
        return false;
    Rules::LowerCostItems(Me(), CurrentTitle(), {{ResourceType::Currency, Currency::Diamonds, diamonds}});
    // Kept for `RefundTask`. After paying 3 diamonds this is 3, and a refund gives back 3 and
    // leaves 0, so a second refund adds nothing.
    Me().PaidForTask = diamonds;
    return true;
}

void RefundTask() { Me().Diamonds.AddRealAndDisplay(std::exchange(Me().PaidForTask, 0)); }

Story::Finish FinishTask(const StoryBookSettings& book, const std::string& chapter, int task) {
    // The payment is final from here on: a later `RefundTask` finds 0.
    Me().PaidForTask = 0;
    Report(Calls::FinishTask{{task, chapter}});
    return Story::FinishTask(book, Me().Story, task, Now());
}

bool SpeedUpTask(const std::string& chapter, int task) {
    // Tasks are numbered within their chapter, so a number is looked up only while its chapter is
    // the current one.
    StoryTaskProgress* progress =
        Me().Story.CurrentChapter == chapter ? Me().Story.StoryTaskProgress.Find(task) : nullptr;
    if (!progress || progress->State != StoryTaskState::Waiting)
        return false;
    // The price comes from the progress, so it must be worked out before `CompleteTime` is changed
    // below.
    int price = Story::SpeedUpPrice(*progress, Now());
    if (!Me().TryCoinPurchase(price, "speedup_task"))
        return false;
    Report(Calls::SpeedUpTask{{task, chapter}, price});
    progress->CompleteTime = 1; // long ago, also after the clock has been put back
    return true;
}

Story::Close CloseTask(const StoryBookSettings& book, const std::string& chapter, int task) {
    // The rule decides first, and the call goes out only if the task was really closed by it.
    Story::Close close = Story::CloseTask(book, Me().Story, task);
    if (close.Closed)
        Report(Calls::CloseTask{{task, chapter}});
    if (close.Rewards) { // the story book still has to show them
        Me().AddRewardItems(*close.Rewards, false);
        // Arms `TakeChapterPresent`, which hands out the rewards for showing while this is false.
        Me().Story.CurrentChapterRewarded = false;
    }
    if (close.CharacterDone) // a heart brings it to the display
        Me().AddVirtualCurrency(Currency::Lives, 1, false);
    return close;
}

// Nothing is reported yet: `ReportChapter` does that after the intro.
void StartChapter(const StoryBookSettings& book, const std::string& chapter) {
    Story::StartChapter(book, Me().Story, chapter, Now());
}

void ReportChapter(const std::string& chapter) {
    if (Me().CurrentChapter() > 0) // a new player's is there already
        Report(Calls::StartChapter{chapter});
}

Resources TakeChapterPresent(const StoryBookSettings& book) {
    const StoryChapterSettings* chapter = book.Chapters.Find(Me().Story.CurrentChapter);
    // The flag is set only when the chapter was found, because the second test is skipped
    // otherwise. A second call finds it true and returns nothing.
    if (!chapter || std::exchange(Me().Story.CurrentChapterRewarded, true))
        return {};
    Me().AddSeenTutorial(LessonTags::ChapterPresent + Me().Story.CurrentChapter);
    // Returned for showing, without adding them: `CloseTask` has already given them to the player.
    return chapter->Rewards;
}

// --- Presents, questions and messages ---

Resources ClaimDailyBonus() {
    DailyBonus& bonus = Me().DailyBonus;
    // Without rewards the second test is skipped and `Claimed` stays as it is.
    if (bonus.Rewards.empty() || std::exchange(bonus.Claimed, true))
        return {};
    Report(Calls::ClaimDailyBonus());
    // Today's present is the last in the list: with three rewards there, the third is given.
    Me().AddRewardItems(bonus.Rewards.back(), false);
    return bonus.Rewards.back();
}

// When coins fly, their display waits for them, so `Add` gets false for it.
void TakeAdvertCoins(int coins, bool coinsFly) { Me().Coins.Add(coins, !coinsFly); }

void ReadNews(const TitleNewsItem& news) {
    Me().AddRewardItems(news.SerializedBody.Rewards, true);
    Report(Calls::ReadNews{news.NewsId});
}

void SeeRatingPrompt() {
    Me().SeeRatingPrompt(Me().CurrentLevel, Now());
    Report(Calls::SeenRatingPrompt{Me().CurrentLevel});
}

void RateGame() {
    Me().RatingPromptRated = true;
    Report(Calls::RatedRatingPrompt());
}

bool TakeSocialReward(bool coinsFly) {
    if (!Me().TakeSocialReward())
        return false;
    for (const Resource& reward : CurrentTitle().Globals.SocialRewards) {
        // Only coins can be held back from the display. With `coinsFly` they are added with false,
        // and any other reward in the list with true.
        bool isCoins = reward.ResourceType == ResourceType::Currency && reward.ID == Currency::Coins;
        Me().AddRewardItem(reward, !(isCoins && coinsFly));
    }
    Report(Calls::GiveSocialReward());
    return true;
}

void PostponeSocialConnect() {
    Me().PostponeSocialConnect(Now());
    Report(Calls::PostponeSocialConnect());
}

void DeclineSocialConnect() {
    Me().DeclineSocialConnect();
    Report(Calls::DeclineSocialConnect());
}

void SubscribeEmail(const Calls::UpdateEmail& call, Tracked& owner,
                    std::function<void(bool valid, const Resources& present)> answered) {
    // The call belongs to the game root and not to the owner, so the answer is booked even if the
    // dialog has been closed meanwhile.
    AskNow(
        call, *GameRoot::Instance,
        [owner = Ref<Tracked>(owner), answered](const Calls::UpdateEmail::Answer& answer) {
            auto& addresses = BackendSession::PlayerProfile.ContactEmailAddresses;
            if (answer.Valid) {
                Me().HasOrHadEmailRegistered = true;
                // Without an owner no floaters will bring the present to the counters, so it is
                // displayed at once.
                Me().AddRewardItems(answer.Rewards, !owner);
            } else if (!addresses.empty()) // or the next try would find it there, and take it for subscribed
                addresses.erase(addresses.begin());
            if (owner)
                answered(answer.Valid, answer.Rewards);
        });
}

void UnsubscribeEmail(Tracked& owner, std::function<void()> done) {
    BackendSession::RemoveEmailAdress();
    AskNow(Calls::RemoveEmail(), owner, [done](const Calls::RemoveEmail::Answer&) {
        // True although the address is gone: the flag covers past addresses as well.
        Me().HasOrHadEmailRegistered = true;
        done();
    });
}

}
