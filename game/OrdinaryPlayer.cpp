/*
 * Lets the self-playing game behave like a person with limited skill, time and coins, and keeps a
 * diary of how that went. Watch has to be called again and again: it compares the player's level
 * and tries with those noted last, and so recognises a new try or a win. The time it notes is what
 * Rests later counts from, and the wins are what Report averages. With 100 best moves or more the
 * diary stays empty, and the questions here are answered with false.
 */
#include "game/OrdinaryPlayer.h"

#include "base/Clock.h"
#include "base/Contains.h"
#include "base/Text.h"
#include "game/AutoPlayer.h"
#include "kit/dialogs/Dialog.h"
#include "match3/model/LevelInternal.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/dialogs/OutOfMovesDialog.h"
#include "match3/scene/play/ExtraMoves.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/MoveAdvice.h"
#include "platform/Engine.h"
#include "platform/Scenes.h"
#include "player/title/Catalog.h"
#include "session/Player.h"

#include <algorithm>
#include <limits>

namespace ORVO {

namespace {

constexpr double LevelSeconds = 180;

struct Diary {
    // LevelBegun lies a whole level in the past, so nobody waits before the first one: -180 + 180
    // less the time since the start is never above zero.
    double Began = 0, LevelBegun = -LevelSeconds, LastWin = 0;
    int Level = 0, Tries = 0; // the present one
    int Levels = 0, AllTries = 0, MostTries = 0, HardestLevel = 0;
    std::vector<std::string> LivesGone, Moves; // at which level
    // The largest int, so that the first balance noted becomes the fewest.
    int LeastCoins = std::numeric_limits<int>::max(), LeastAt = 0;
    std::vector<std::string> Open, Since; // dialogs, and those since the last level
    int Dialogs = 0, MostDialogs = 0, MostDialogsAt = 0;
};
Diary diary;
bool plays = false;

// What the person opens, or closes for good with the level.
const std::vector<std::string> OwnWish = {"StartLevelUI", "StoryBookUI", "GuestBookDialog", "LevelEndDialog",
                                          "OutOfMovesDialog"};

// Seconds are cut off, and the 100 pads the minutes to two digits: 3900 seconds are 65 minutes,
// 100 + 5 gives "105", without its first digit "05", and the result is "1:05".
std::string Hours(double seconds) {
    int minutes = int(seconds / 60);
    return Format("{0}:{1}", minutes / 60, ToText(100 + minutes % 60).substr(1));
}

// Notes a dialog when it is open now and wasn't at the last look, so one that stays open counts
// once, and one that is opened again later counts again.
void WatchDialogs() {
    std::vector<std::string> open;
    for (const Dialog* dialog : Scenes::All<Dialog>(true))
        if (dialog->Opened)
            open.push_back(dialog->Object().Name);
    for (const std::string& name : open)
        if (!Contains(diary.Open, name) && !Contains(OwnWish, name))
            diary.Since.push_back(name);
    diary.Open = std::move(open);
}

void NoteCoins(int coins) {
    if (coins < diary.LeastCoins) {
        diary.LeastCoins = coins;
        diary.LeastAt = diary.Level;
    }
}

// Expects the diary still to hold the level and the tries of the win, so Watch must call this
// before it overwrites them. On equal numbers the earlier level keeps the record.
void NoteWin(const Player& player) {
    int coins = player.Coins.GetRealValue();
    diary.LastWin = Clock::SinceStart();
    Log::Write(Format("Level {0}: won at {1}, try {2}, {3} coins, {4} lives. Dialogs before: {5}",
                      diary.Level, Hours(diary.LastWin - diary.Began), diary.Tries, coins,
                      player.Lives.GetRealValue(), diary.Since.empty() ? "none" : Join(diary.Since, ", ")));
    ++diary.Levels;
    diary.AllTries += diary.Tries;
    if (diary.Tries > diary.MostTries) {
        diary.MostTries = diary.Tries;
        diary.HardestLevel = diary.Level;
    }
    NoteCoins(coins);
    diary.Dialogs += int(diary.Since.size());
    if (int(diary.Since.size()) > diary.MostDialogs) {
        diary.MostDialogs = int(diary.Since.size());
        diary.MostDialogsAt = diary.Level;
    }
    diary.Since.clear();
}

// Without a window nobody has to wait for the clock.
bool Wait(double seconds) {
    if (seconds <= 0)
        return false;
    // Moves a virtual clock on by the whole wait, yet the answer is still true: the caller asks
    // again and then finds nothing left to wait for.
    if (Clock::IsVirtual())
        Clock::Advance(seconds);
    return true;
}

std::string Places(const std::vector<std::string>& levels) {
    return levels.empty() ? "never" : Format("{0} times (level {1})", int(levels.size()), Join(levels, ", "));
}

}

void OrdinaryPlayer::Begin(int bestMoves) {
    Match3::MoveAdvice::BestMoves = bestMoves;
    plays = bestMoves < 100;
    diary = {.Began = Clock::SinceStart()};
}

bool OrdinaryPlayer::Plays() { return plays; }

bool OrdinaryPlayer::Rests() {
    if (!plays)
        return false;
    // What is left of the level's time since the try began: 50 seconds after that, 130 remain.
    if (Wait(diary.LevelBegun + LevelSeconds - Clock::SinceStart()))
        return true;
    // Kept between calls, because whoever has run out of lives waits until all are back, not just
    // for the next one. The exchange also writes each such wait down once, however often this is
    // asked.
    static bool awaitsLives = false;
    Player& player = Player::Instance;
    if (player.GetRealLives() == 0 && !std::exchange(awaitsLives, true))
        diary.LivesGone.push_back(ToText(player.CurrentLevel));
    const std::int64_t left = player.TimeTillFullLives();
    // Milliseconds become seconds, with one more on top: 90000 left makes a wait of 91. Without
    // awaitsLives the rest is skipped, so a player who still has some lives goes on.
    awaitsLives = awaitsLives && left > 0 && Wait(double(left) / 1000 + 1);
    return awaitsLives;
}

bool OrdinaryPlayer::BuyMoves() {
    using namespace Match3;
    constexpr int aLittle = 3;
    const OutOfMovesDialog& dialog = *Match3UI::Instance->OutOfMovesDialog;
    // True although nothing was bought: it keeps the caller from its next choice, which is to give
    // up.
    if (plays && dialog.Opened && !dialog.HasSettled())
        return true; // reads first
    const CatalogItem* bundle = dialog.Opened ? ExtraMoves::GetBundle() : nullptr;
    const int price = bundle ? bundle->VirtualCurrencyPrices.Get(Currency::Coins) : 0;
    if (!plays || !bundle || price > Player::Instance.Coins.GetRealValue())
        return false;
    // Each goal counts for itself, and a surplus doesn't make up for another's lack: 2 short here
    // and 5 over there are 2 missing.
    int missing = 0;
    for (const Goal& goal : Match3Game::Instance->Board().Goals)
        missing += std::max(0, goal.Needed - goal.Collected);
    // The tap stands last, so the button isn't touched when too much is missing.
    if (missing > aLittle || !AutoPlayer::Tap(dialog.PlayOnButton.Get()))
        return false;
    diary.Moves.push_back(ToText(Player::Instance.CurrentLevel));
    // The balance less the price, so that a low point counts even if the level is then lost.
    NoteCoins(Player::Instance.Coins.GetRealValue() - price);
    return true;
}

void OrdinaryPlayer::Watch() {
    const Player& player = Player::Instance;
    if (!plays || !player.Synced)
        return;
    WatchDialogs();
    // Level 0 means that nothing has been seen yet: the first look takes down where the player
    // stands and isn't a win.
    if (diary.Level != 0 && player.CurrentLevel > diary.Level)
        NoteWin(player);
    // At a new level the tries are compared with 0: after level 7 with 2 tries, level 8 with 1 is
    // a new try, though 1 is less than 2.
    if (player.CurrentLevelTries > (diary.Level == player.CurrentLevel ? diary.Tries : 0))
        diary.LevelBegun = Clock::SinceStart(); // with the first move
    diary.Level = player.CurrentLevel;
    diary.Tries = player.CurrentLevelTries;
}

std::string OrdinaryPlayer::Report() {
    // Without a win there is nothing to report, and the averages below would divide by zero.
    if (!plays || diary.Levels == 0)
        return "";
    const Player& player = Player::Instance;
    return Format("\nThe last was won after {0} hours. Tries for a level: {1} on average, at most {2} (level "
                  "{3}).\n"
                  "Lives ran out: {4}.\nCoins: {5} now, the fewest {6} (level {7}). Moves bought: {8}.\n"
                  "Dialogs that opened by themselves between two wins: {9} on average, ",
                  Hours(diary.LastWin - diary.Began), Fixed(double(diary.AllTries) / diary.Levels, 1),
                  diary.MostTries, diary.HardestLevel, Places(diary.LivesGone), player.Coins.GetRealValue(),
                  diary.LeastCoins, diary.LeastAt, Places(diary.Moves),
                  Fixed(double(diary.Dialogs) / diary.Levels, 1)) +
           Format("at most {0} (before level {1} was won).", diary.MostDialogs, diary.MostDialogsAt);
}

}
