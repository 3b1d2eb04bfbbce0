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

// How much more there is of something than its goal waits for. Whatever grows is added to the goal, so that
// this stays the same until the goal is met; only bags may hold more.
std::optional<int> Surplus(const LevelInternal& level, const Goal& goal) {
    std::optional<int> left = GetAmountOnBoard(level, goal.GoalType);
    if (!left || goal.IsMet() || !level.Settings->MysteryBagSettings.empty())
        return {};
    return *left - goal.Needed + goal.Collected;
}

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
        std::vector<std::optional<int>> surplus;
        for (const Goal& goal : game.Level().Goals)
            surplus.push_back(Surplus(game.Level(), goal));
        ASSERT_TRUE(game.MakeMove(from, to)) << name;
        std::vector<std::string> wrong = FindContradictions(game.Level());
        for (std::size_t i = 0; i < surplus.size(); ++i)
            if (const Goal& goal = game.Level().Goals[i];
                Surplus(game.Level(), goal).value_or(surplus[i].value_or(0)) != surplus[i].value_or(0))
                wrong.push_back(Format("{0}: what is on the board and what is asked for have parted",
                                       KindOf(goal.GoalType).Name));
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
