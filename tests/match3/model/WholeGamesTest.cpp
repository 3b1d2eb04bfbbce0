#include "base/Text.h"
#include "match3/model/BotGame.h"
#include "match3/model/Contradictions.h"
#include "match3/model/MoveFinding.h"
#include "tests/match3/model/AnyLevel.h"
#include "tests/match3/model/Board.h"

#include <gtest/gtest.h>

using namespace ORVO;
using namespace ORVO::Match3;

namespace {

// Moves as they come, to the end of the level.
void PlayThrough(const std::string& name, const LevelView& view, int seed) {
    SharedRandom random(seed), choice(seed);
    BotGame game(view, random);
    while (!game.IsWon() && game.MovesLeft() > 0) {
        std::vector<ScoreMove> moves = GetAllPossibleMatchesInGrid(game.Level());
        if (moves.empty())
            return;
        const ScoreMove& move = moves[choice.Draw(0, int(moves.size()))];
        Point from = move.TileFrom->Location, to = move.TileTo->Location;
        std::string before = Show(game.Level());
        ASSERT_TRUE(game.MakeMove(from, to)) << name;
        std::vector<std::string> wrong = FindContradictions(game.Level());
        ASSERT_EQ(Join(wrong, "; "), "")
            << Format("{0}, move {1} {2} {3} {4} on\n", name, from.X, from.Y, to.X, to.Y) << before << "\n"
            << Show(game.Level());
    }
}

}

TEST(WholeGames, EachMoveLeavesASoundBoard) {
    for (const auto& [name, level] : OwnLevels())
        for (int seed : Seeds(1))
            PlayThrough(Format("{0} seed {1}", name, seed), level, seed);
    for (int seed : Seeds(60))
        PlayThrough("seed " + ToText(seed), AnyLevel(seed), seed);
}
