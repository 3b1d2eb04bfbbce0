#pragma once

#include "session/BackendSession.h"
#include "session/CurrentTitle.h"
#include "session/Player.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace ORVO {

inline std::string Describe(PlayerRecords player) {
    for (auto& [id, task] : player.Story.StoryTaskProgress) { // both clocks differ a little
        task.AddedTimestamp = 0;
        task.CompleteTime = task.CompleteTime > 0;
    }
    player.Story.CurrentChapterRewarded = false; // the game says whether its present has been opened
    player.Match3Events.OnboardingEvent = {};
    for (PlayerEvent& event :
         player.Match3Events.Events) // that a vase is full is shown once more in the house
        event.ShowDialog = event.ShowDialog && !event.Completed;
    for (std::int64_t* time : {&player.SocialConnectPromptTime, &player.RatingPromptTime})
        *time = std::min<std::int64_t>(*time, 1);
    Json json = ToJson(static_cast<const Progress&>(player));
    json["Coins"] = player.Coins.GetRealValue();
    json["Diamonds"] = player.Diamonds.GetRealValue();
    json["Lives"] = std::max(player.Lives.GetRealValue(), player.Lives.GetMaxValue()); // missing ones: below
    json["Boosters"] = ToJson(player.BoosterAmount);
    json["Powers"] = ToJson(player.PowerAmount);
    json["Story"] = ToJson(player.Story);
    json["WorldState"] = ToJson(player.WorldState);
    // In whatever order they came.
    std::sort(player.UnlockedUpgrades.begin(), player.UnlockedUpgrades.end());
    auto sort = [](auto& claimed) { std::sort(claimed.begin(), claimed.end()); };
    sort(player.StarPassState.RewardClaimedStates);
    for (PastSeason& season : player.StarPassState.Past)
        sort(season.RewardClaimedStates);
    json["Upgrades"] = ToJson(player.UnlockedUpgrades);
    player.StarPassState.LastChanceEndTime = player.StarPassState.LastChanceEndTime > 0;
    json["StarPass"] = ToJson(player.StarPassState);
    json["Events"] = ToJson(player.Match3Events);
    if (player.PiggyBank)
        player.PiggyBank->CoolDownEndTime = 0; // only the backend needs to know
    json["PiggyBank"] = ToJson(player.PiggyBank);
    json["LeaderBoard"] = ToJson(player.LeaderBoard);
    for (GuestBookRoomData& room : player.GuestBook.Rooms)
        room.IsNewGuest = false;                    // as long as the game hasn't announced them
    player.GuestBook.FriendsPendingInvites.clear(); // friends make up their minds while nobody asks
    player.GuestBook.FriendsReservations.clear();
    json["GuestBook"] = ToJson(player.GuestBook);
    return json.Dump(true);
}

// The game's own player against the backend's, whose clock is up to `clockLag` ms ahead.
inline void ExpectSamePlayer(PlayerRecords theirs, double clockLag) {
    Player& mine = Player::Instance;
    std::int64_t now = BackendSession::GetServerTimeMilliseconds();
    mine.GetCurrentSeason(); // either side joins the next one when it comes to ask for it
    Rules::CurrentSeason(theirs, CurrentTitle(), now);
    // The lives of a new pass come with the next login: until then the backend may have some to spare.
    const bool isPassNew = theirs.Lives.GetMaxValue() > mine.Lives.GetMaxValue();
    theirs.Lives.SetMaxValue(mine.Lives.GetMaxValue());
    // The game begins the story and its chapters by itself, the backend when it first hears of them.
    const StoryBookSettings& book = CurrentTitle().StoryBook;
    if (theirs.Story.CurrentChapter.empty())
        Story::StartChapter(book, theirs.Story, book.ChapterOrder.front(), now);
    const std::string* next = book.NextChapter(theirs.Story.CurrentChapter);
    if (theirs.Story.CurrentChapterFinished && next && mine.Story.CurrentChapter == *next)
        Story::StartChapter(book, theirs.Story, *next, now);
    EXPECT_EQ(Describe(mine), Describe(theirs));
    const double myLives = double(mine.Lives.TimeTillFull(now)),
                 theirLives = double(theirs.Lives.TimeTillFull(now));
    EXPECT_NEAR(myLives, isPassNew ? std::max(myLives, theirLives) : theirLives, clockLag);
    EXPECT_NEAR(double(mine.Buffs.UnlimitedLives), double(theirs.Buffs.UnlimitedLives), clockLag);
}

}
