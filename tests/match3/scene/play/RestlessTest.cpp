/*
 * Lets a seeded random player loose on whole levels and expects each to end back in the "Editor"
 * scene without new errors in the log. PlayToTheEnd loads a level and then, after short random
 * waits, lets the player act wildly, make a sensible move, follow a lesson or rest. It gives up
 * when the number of moves left has not changed for too long. What is checked is that the game
 * goes on, not what the board looks like at the end.
 */
#include "tests/Dice.h"
#include "tests/match3/model/AnyLevel.h"
#include "tests/match3/scene/play/BoardTest.h"

#include "base/Text.h"
#include "kit/dialogs/NavigationManager.h"
#include "match3/model/LevelWriter.h"
#include "match3/scene/display/lessons/Match3Tutorials.h"
#include "match3/scene/play/BoardCheck.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/MoveAdvice.h"
#include "match3/scene/play/StartBoosters.h"
#include "match3/scene/play/Tools.h"
#include "match3/scene/play/Turn.h"
#include "match3/scene/play/moves/ShuffleService.h"
#include "platform/Input.h"
#include "session/Match3GameData.h"

#include <cstdlib>

using namespace ORVO;
using namespace ORVO::Match3;

namespace {

// Taps, swipes and takes tools at any moment, also while everything is still in motion. Takes moves back now
// and then, shuffles, gets boosters, and presses the back key.
class RestlessPlayer : public Dice {
public:
    explicit RestlessPlayer(int seed) : Dice(unsigned(seed)) {}

    // One throw from 0 to 99 picks the action, but a branch whose condition fails hands the throw
    // on to the next that fits. A 3 while the game takes no input becomes an undo if a state is
    // kept, and otherwise falls further, at the latest to the tap on "Close".
    void Act(Match3Game& game) {
        Grid& grid = game.Board().Grid;
        // The grid may have no tile there; throws from 13 on then do nothing.
        TileInternal* tile = grid.At({Below(grid.Width()), Below(grid.Height())});
        int what = Below(100);
        if (what < 3)
            game.Tools->SelectPowerUp(Below(4) - 1);
        else if (what < 5 && game.CanHaveInput() && game.Turn->IsPlayers()) // as for each move
            earlier = std::make_shared<PreviousGridState>(PreviousGridState{
                std::make_shared<Match3GameStats>(*Match3GameData::Stats), WriteLevel(game.Board())});
        else if (what < 6 && earlier)
            game.Tools->UndoMovePowerUp(earlier);
        else if (what < 7 && game.CanHaveInput() && game.Turn->IsPlayers())
            game.Boosters->SpawnBoosters({{1 + Below(4)}, Below(2)});
        else if (what < 8 && game.Tools->CanShuffle())
            ShuffleService::ShuffleForPlayer(game);
        else if (what < 9 && (game.Tools->CanBePutBack() || NavigationManager::Count() > 0))
            Input::PressKey(Key::Escape); // else it would lead out
        else if (what < 13)
            AutoPlayer::TapButton("Close");
        else if (tile && what < 40)
            game.SelectTile(*tile);
        else if (tile) {
            constexpr Point directions[] = {{0, 1}, {1, 0}, {0, -1}, {-1, 0}};
            game.TryMoveTileInDirection(*tile, directions[Below(4)]);
        }
    }
    // Like somebody who sees what is there.
    void MakeMove(Match3Game& game) {
        // Without a possible move there is nothing to pick an index from.
        if (game.Advice->PossibleMatches.empty())
            return;
        const ScoreMove& move = game.Advice->PossibleMatches[Below(int(game.Advice->PossibleMatches.size()))];
        if (move.TileFrom == move.TileTo) {
            game.SelectTile(*move.TileTo);
            game.SelectTile(*move.TileTo);
        } else
            game.TryMoveTileInDirection(*move.TileFrom, move.TileTo->Location - move.TileFrom->Location);
    }

private:
    // Empty until a state is first kept. An undo doesn't clear it, so the same state can be
    // brought back more than once.
    std::shared_ptr<PreviousGridState> earlier;
};

}

class RestlessTest : public BoardTest {
protected:
    static void PlayToTheEnd(const std::string& name, const LevelView& level, int seed) {
        // Only errors that are added from here on count against this level.
        int errors = Log::Errors();
        RestlessPlayer player(seed);
        Load(level, seed);
        double changed = Time::Game();
        // No real count, so the first look at the moves left is taken as a change and starts the
        // clock.
        int moves = -1;
        while (Scenes::ActiveName() != "Editor" && Time::Game() - changed < 60) {
            // Waits from 0.02 to 0.41, so that actions also fall into the middle of animations.
            Engine::RunFor(0.02 + 0.01 * player.Below(40));
            // Between scenes there may be no game, or one without a level yet.
            if (!Match3Game::Instance || !Match3Game::Instance->Level)
                continue;
            Match3Game& game = *Match3Game::Instance;
            if (game.Visit->Leaving || game.Finished) { // reads the dialogs, too
                if (!AutoPlayer::TapButton("LEVEL/WON/CONTINUE"))
                    AutoPlayer::TapButton("Close");
                continue;
            }
            // The exchange returns the old count, so any change, also upwards after an undo, gives
            // the game another 60.
            if (std::exchange(moves, game.MovesLeft()) != game.MovesLeft())
                changed = Time::Game();
            if (player.Below(12) == 0) { // and rests for a while
                Engine::RunFor(2);
                // The game may have gone during the pause, so Instance is asked first. Boards are
                // only compared at rest.
                if (Match3Game::Instance && game.Turn->IsPlayers() && !game.InputLocks.Busy() &&
                    !game.IsAtWork() && !game.Finished) // once won, the pieces hop for joy
                    ReportBoardDifferences();
                continue;
            }
            // During a lesson one round in four plays along. All other rounds are wild two times
            // out of three, and a sensible move otherwise.
            if (game.Lessons.Busy() && player.Below(4) == 0)
                Match3Tutorials::Instance->PlayAlong();
            else if (player.Below(3))
                player.Act(game);
            else
                player.MakeMove(game);
        }
        // The loop also ends when time runs out; the scene tells which it was.
        EXPECT_EQ(Scenes::ActiveName(), "Editor") << name;
        EXPECT_EQ(Log::Errors(), errors) << name;
    }
};

TEST_F(RestlessTest, WhateverThePlayerDoesTheLevelGoesOn) {
    for (int seed : Seeds(10))
        PlayToTheEnd("seed " + ToText(seed), AnyLevel(seed), seed);
}

// One in ten; SEEDS=1 plays them all.
TEST_F(RestlessTest, TheGamesOwnLevelsGoOn) {
    int number = 0;
    for (const auto& [name, level] : OwnLevels())
        if (number++ % 10 == 0 || std::getenv("SEEDS"))
            for (int seed : Seeds(1))
                PlayToTheEnd(Format("{0} seed {1}", name, seed), level, seed);
}
