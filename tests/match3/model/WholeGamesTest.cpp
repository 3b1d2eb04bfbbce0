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

TEST(WholeGames, EndWithTheLastMove) {
    LevelView view = View("G R R G / R G B B / B B G P / G P P G");
    view.Goals = {{GoalType::Red, 99}};
    view.AmountOfMoves = 1;
    SharedRandom random(1);
    BotGame game(view, random);
    for (bool isLeft : {true, false}) {
        const std::vector<ScoreMove> moves = GetAllPossibleMatchesInGrid(game.Level());
        ASSERT_FALSE(moves.empty());
        EXPECT_EQ(game.MakeMove(moves[0].TileFrom->Location, moves[0].TileTo->Location), isLeft);
    }
}

// Else the games above would prove nothing.
TEST(WholeGames, WhatIsWrongIsNamed) {
    struct Case {
        const char* Named;
        void (*Break)(LevelInternal&);
    };
    for (const Case& c : {
             Case{"", [](LevelInternal&) {}},
             Case{
                 "(0, 1): its block believes to be elsewhere",
                 [](LevelInternal& level) { level.Grid.At(0, 1)->Block->CurrentTile = level.Grid.At(0, 0); }},
             Case{"(0, 1): its block isn't anything yet",
                  [](LevelInternal& level) { level.Grid.At(0, 1)->Block->BlockType = BlockType::Spawning; }},
             Case{"(1, 0): its block has no layers left",
                  [](LevelInternal& level) { level.Grid.At(1, 0)->Block->Layers = 0; }},
             Case{"(2, 0): a blocker has gone",
                  [](LevelInternal& level) {
                      level.Grid.At(2, 0)->GetBlocker(BlockerType::Chain)->Layers = 0;
                  }},
             Case{"(0, 2): a hidden object is only half there",
                  [](LevelInternal& level) { level.Grid.At(0, 2)->RemoveHiddenObject(); }},
             Case{"(1, 1): keys don't know the lock", [](LevelInternal& level) { level.Locks.clear(); }},
             Case{"(2, 1): the lawn mower gets nothing",
                  [](LevelInternal& level) { level.LawnMowers.clear(); }},
             Case{"(2, 1): a lawn mower that has gone still collects",
                  [](LevelInternal& level) { level.Grid.At(2, 1)->RemoveBlock(); }},
             Case{"(0, 0): the table cloth gets nothing",
                  [](LevelInternal& level) { level.TableCloths.clear(); }},
             Case{"Ice: 1 of 3, and only 1 are left",
                  [](LevelInternal& level) { level.Goals[0].Needed = 3; }},
             Case{"(0, 2): a line still stands",
                  [](LevelInternal& level) {
                      for (int x = 0; x < 3; ++x)
                          level.Grid.At(x, 2)->Block->Color = BlockColor::Red;
                  }},
             Case{"(0, 1): something can still fall here",
                  [](LevelInternal& level) {
                      level.Goals.clear();
                      level.Grid.At(0, 1)->RemoveBlock();
                  }},
         }) {
        LevelView view = View(
            "G+Hidden_Object_0+Grass_1 B+Hidden_Object_0 W / P+Ice_1 Lock_1_0 Lawn_Mower_Red_0_5_0_Top / "
            "TableCloth_0_1_5+R Statue_1 G+Chain_1");
        view.Goals = {{GoalType::Ice, 2, 1}};
        TestBoard board(view);
        c.Break(board);
        const std::vector<std::string> found = FindContradictions(board);
        EXPECT_EQ(found.empty() ? "" : found.front(), c.Named);
    }
}
