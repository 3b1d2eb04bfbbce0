#include "tests/match3/model/AnyLevel.h"
#include "tests/match3/scene/play/BoardTest.h"

#include "base/Text.h"
#include "match3/scene/play/EndGameSequenceService.h"
#include "match3/scene/play/Turn.h"
#include "session/GameValues.h"

using namespace ORVO;
using namespace ORVO::Match3;

// Nobody likes to wait. What was measured is printed.
class PaceTest : public BoardTest {
protected:
    static double SecondsUntil(const std::function<bool()>& done) {
        double begin = Time::Game();
        EXPECT_TRUE(Engine::RunUntil(done, 60));
        return Time::Game() - begin;
    }
    static void Expect(const char* what, double seconds, double atMost) {
        std::printf("%5.2f s  %s\n", seconds, what);
        EXPECT_LE(seconds, atMost + 0.04) << what;
    }
};

TEST_F(PaceTest, TheStrongestPiecesAreQuick) {
    for (auto [name, board] : {
             std::pair{"a firefly that calls two", "Entry+G Entry+B Entry+G / R Color_Booster B / G B R"},
             std::pair{"a firefly that calls forty",
                       "Entry+R Entry+R Entry+B Entry+R Entry+R Entry+B Entry+R Entry+R Entry+B / "
                       "R R B R R B R R B / R R B R R B R R B / R R B R Color_Booster R R R B / "
                       "R R B R R B R R B / R R B R R B R R B / R R B R R B R R B"},
         }) {
        Play(View(board));
        Engine::RunFor(0.6);
        TileInternal* place = nullptr;
        for (TileInternal& tile : Game().Board().Grid)
            if (tile.HasBlock() && tile.GetBlock()->IsColorBooster())
                place = &tile;
        const BlockInternal* firefly = place->GetBlock();
        Game().TryMoveTileInDirection(*place, {-1, 0});
        TileInternal* now = Game().Board().Grid.At(place->Location + Point{-1, 0});
        Expect(name, SecondsUntil([&] { return now->GetBlock() != firefly; }), 1.5);
        Expect("  until the board fills", SecondsUntil([] { return Game().DroppingItems.Count() > 0; }), 0.4);
    }
    Play(View("Entry+G Entry+B Entry+G Entry+R / R Color_Booster Color_Booster B / G B R G"));
    Engine::RunFor(0.6);
    bool met = false;
    Game().ColorBoostersMet.Add(Game(), [&](Vec3) { met = true; });
    Game().TryMoveTileInDirection(*Game().Board().Grid.At(1, 1), {1, 0});
    Expect("two fireflies", SecondsUntil([&] { return met; }), 1.4);
    Expect("  until the board fills", SecondsUntil([] { return Game().DroppingItems.Count() > 0; }), 0.4);
}

// With as much left as anybody has ever had.
TEST_F(PaceTest, AFinaleIsOverInTime) {
    for (int seed : Seeds(4)) {
        LevelView level = AnyLevel(2 * seed + 1, {"boosters", "fireflies"});
        level.AmountOfMoves = 10 + 10 * (seed % 4);
        level.Goals = {{GoalType::Red, 3}};
        MoveAdvice::AutoPlay = true;
        Load(level, seed);
        ASSERT_TRUE(Engine::RunUntil([] { return Match3Game::Instance && Game().LevelStarted; }, 30));
        Game().Visit->CurrentLevel = GameValues::Instance().FirstFinaleLevel;
        ASSERT_TRUE(Engine::RunUntil([] { return Game().Finished; }, 60));
        int moves = Game().MovesLeft();
        bool ended = false, canSkip = false;
        Game().Visit->EndGameSequence->CanBeSkipped.Add(Game(), [&] { canSkip = true; });
        Game().Visit->EndGameSequence->Ended.Add(Game(), [&] { ended = true; });
        double won = Time::Game();
        Expect("can be skipped", SecondsUntil([&] { return canSkip; }), 5.5); // the last cascade comes first
        Expect("  until it goes on",
               SecondsUntil([&] { return !Game().Turn->IsOver() || Game().MovesLeft() < moves; }),
               2); // for the words
        std::string what = Format("a finale with {0} moves left", moves);
        Engine::RunUntil([&] { return ended; }, 60);
        Expect(what.c_str(), Time::Game() - won, 20);
    }
}
