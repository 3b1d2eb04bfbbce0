#pragma once

#include "player/GuestBook.h"
#include "player/Story.h"
#include "player/events/LiveOpsEvents.h"

#include <functional>

// What a player does that counts: buys, wins, repairs, claims. The game's copy of the records changes at
// once, the backend's when it hears of it, and the next login brings the backend's. So a deed is one function
// here that changes the records by a rule which both sides follow, and reports it:
//
//     if (Deeds::Buy("refill_lives", "out_of_lives"))
//         ShowThanks();
//
// A new one, say a tree that is watered, takes three steps:
//
// 1. The call, a record in `player/calls/` with its name and fields. Both sides read it, so no name
//    is written a second time.
//
//        struct WaterTree {
//            static constexpr const char* Name = "Garden-WaterTree";
//            int Tree = 0;
//            template<class Archive> void Fields(Archive& a) { a("tree", Tree); }
//        };
//
// 2. What it changes, in `player/`, as a function on the records that knows neither screen nor network:
//    `Rules::WaterTree(player, title, tree, now)`. One line may stand in both places instead.
//
// 3. Who calls the rule: the deed here, and `backend/functions/`, where its table takes `Books(WaterTree)`.
//
//        void WaterTree(int tree) {
//            Report(Calls::WaterTree{tree});
//            Rules::WaterTree(Me(), CurrentTitle(), tree, Now());
//        }
//
// What only the backend can know (a draw, what friends have done) comes with its answer: `Ask` in place of
// `Report`. A test plays the deed and ends with `ExpectInStep()`, which compares both sides; see
// `tests/session/PlayerTest.cpp`. Changes of the house are in `HouseDeeds.h`, because a cutscene holds
// their reports back.
namespace ORVO {

class Tracked;
struct Season;
struct TitleNewsItem;

namespace Calls {
struct LevelPlayed;
struct UpdateEmail;
}

namespace Deeds {

// --- The shop ---

// An item of the catalogue for coins. Without enough of them the shop opens, and is told who asked.
bool Buy(const std::string& itemId, const std::string& source);

// --- A level ---

// Fetches the player's level, a `LevelView`, and hands it to the owner; null when there is none. Whether
// lives are unlimited now counts for the whole try.
void LoadLevel(Tracked& owner, std::function<void(const Json& level)> loaded);
// At the first move: counts the try and takes the chosen boosters.
void StartLevel(int levelVersion);
void QuitLevel(int levelVersion); // before it
void UsePower(int slot);
// A level counts as soon as it is won, though `FinishLevel` books it only when everything on the board has
// paid its coins: when the game ends before, the next start does.
void RememberWin(Calls::LevelPlayed level);
// At the end, won or lost: events, piggy bank, coins and the next level, or a life. Star points come with the
// answer. The report says what happened on the board; what the profile knows is added here. Returns the event
// tiers that the level has reached.
OrderedMap<int, EventRewardTier> FinishLevel(Calls::LevelPlayed level);

// --- Events ---

void ShowEvent(int id); // its dialog opens: it needn't by itself any more
void ShowPiggyBank();   // the same
// What the first piggy bank brings along; floaters take it to the counters.
Resources TakePiggyBankReward();

// --- The leaderboard ---

// Through the full gate. What it brings is the player's at once, the board comes with the answer.
void PassLeaderboardGate();
void AskForLeaderBoard(Tracked& owner, std::function<void()> there); // as it stands now
Resources TakeLeaderBoardPrize();                                    // for the place in the end; once

// --- The star pass ---

void ShowStarPassScreen(const char* screen); // the same for its screens, by `StarPassState::Pending`
// What a tier brings is the player's at once, and told with `ReportStarPassRewards`. Nothing comes when it
// isn't there to be collected.
Resources ClaimStarPassReward(const Season& season, int tier, bool isFree);
void ReportStarPassRewards();
Resources ClaimPreviousSeasonRewards(); // what is left of the last season
void EndLastChance();                   // the player has seen what was bought

// --- The story. Tasks are named by their chapter and number ---

// The diamonds of a task go when its button is pressed, before its scene. If it doesn't come about after all,
// they are given back; without a payment that does nothing.
bool PayTask(int diamonds); // false: there aren't enough
void RefundTask();
Story::Finish FinishTask(const StoryBookSettings& book, const std::string& chapter, int task);
bool SpeedUpTask(const std::string& chapter, int task); // for coins; false when there is nothing to speed up
Story::Close CloseTask(const StoryBookSettings& book, const std::string& chapter, int task);
void StartChapter(const StoryBookSettings& book, const std::string& chapter);
// When its intro has been seen: who leaves before sees it again.
void ReportChapter(const std::string& chapter);
// What the story book has to show of a finished chapter: the player's since its last task was closed. Once.
Resources TakeChapterPresent(const StoryBookSettings& book);

// --- The guest book. What is done at its desk counts at once, and is told by the next `ReportGuests` ---

bool CheckInGuest(int room);
// What the guest has paid, or nothing before the stay is over. Coins fly to their counter.
std::optional<Resources> CheckOutGuest(int room);
void ReportGuests();
// These are told at once. They change the book, in which the id may stand: so they take their own.
bool CheckInFriend(std::string id); // who has arrived
std::optional<Resources> CheckOutFriend(std::string id);
// Does to a book that has just come what the backend hadn't heard of when it sent it.
void RepeatAtDesk(GuestBookData& book);

// --- Friends, by their ids ---

using Friends = std::vector<std::string>;
// `message`: a term, that they read in their own language.
void SendLives(const Friends& friends, const char* message, std::optional<int> totalFriends = {});
void AskForLives(const Friends& friends, int totalFriends);
// A life that came in a letter is the player's at once, and told with `ReportSentLives`. False: there is no
// room for it.
bool TakeSentLife(const std::string& friendId, Friends& taken);
void ReportSentLives(const Friends& taken);
void InviteFriends(const Friends& friends); // to the guest house
void AcceptInvitations(const Friends& friends);

// --- Presents, questions and messages ---

Resources ClaimDailyBonus(); // today's present; nothing when it has been opened
// For an advert that was watched to its end: the backend has paid the same. `coinsFly`: see below.
void TakeAdvertCoins(int coins, bool coinsFly);
void ReadNews(const TitleNewsItem& news);
void SeeRatingPrompt();
void RateGame();
// For the first connection with the social network; false when it has been given before. `coinsFly`: what
// flies to their counter brings them there.
bool TakeSocialReward(bool coinsFly);
void PostponeSocialConnect();
void DeclineSocialConnect();
// For news by e-mail. The first address brings a present, which floaters take to the counters. The owner
// hears whether the address is good, and what is in the present.
void SubscribeEmail(const Calls::UpdateEmail& call, Tracked& owner,
                    std::function<void(bool valid, const Resources& present)> answered);
void UnsubscribeEmail(Tracked& owner, std::function<void()> done);

}

}
