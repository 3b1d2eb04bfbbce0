#include "match3/model/MoveRanking.h"

#include "base/Text.h"
#include "match3/model/BotGame.h"
#include "match3/model/GridCopy.h"
#include "match3/model/Hits.h"
#include "match3/model/MoveFinding.h"
#include "match3/model/MoveScores.h"
#include "match3/model/Shuffling.h"
#include "tests/match3/model/Board.h"

#include <gtest/gtest.h>

using namespace ORVO;
using namespace ORVO::Match3;

namespace {

const std::atomic<bool> toTheEnd = false;

ScoreMove MoveWith(const TestBoard& board, std::vector<ScoreHit> hits) {
    ScoreMove move(&board.At(0, 0), &board.At(0, 0), {}, board.Level);
    move.HitObjects = std::move(hits);
    return move;
}

ScoreHit Hit(const TestBoard& board, HitType type, int layers, int score = 0,
             std::optional<GoalType> contained = {}) {
    return {type, &board.At(0, 0), layers, score, contained, BlockColor::Purple};
}

}

TEST(Ranking, WhatHitsAreWorth) {
    struct Case {
        HitType Type;
        int Layers, Score;
        double Worth;
        std::optional<GoalType> Open = {}; // then its own score counts it
    };
    for (const Case& c : {
             Case{BlockerType::Rock, 2, 3, 15}, Case{BlockerType::Rock, 1, 3, 3},
             Case{BlockerType::Ice, 1, 25, 25}, Case{BlockerType::Ice, 1, 1, 0, GoalType::Ice},
             Case{BlockType::HoneyJar, 0, 0, -2}, Case{BlockType::HoneyJar, 0, 0, 2, GoalType::Honey},
             Case{BlockType::MoveBonus, 2, 0, 12}, Case{BlockType::Booster, 3, 0, 1.5},
             Case{BlockType::Booster, 3, 0, 0, GoalType::Booster_3}, Case{BlockType::ColorBlock, 0, 0, 0},
             Case{HitElement::Ivy, 1, 0, 0.5}, Case{HitElement::Grower, 3, 0, 40, GoalType::Orange},
             Case{HitElement::BoomBox, 0, 0, 20}, Case{HitElement::Bubble, 0, 25, 25},
             Case{HitElement::Bubble, 0, 25, 0, GoalType::Bubble},
             Case{BlockerType::FlyTrap, 1, 0, 1}, // none of them was closed
         }) {
        LevelView view = View("O O O");
        view.AmountOfMoves = 3;
        if (c.Open)
            view.Goals = {{*c.Open, 20, 4}};
        TestBoard board(view);
        ScoreMove move = MoveWith(board, {Hit(board, c.Type, c.Layers, c.Score)});
        AddTileScore(move);
        EXPECT_EQ(move.Score, c.Worth) << c.Layers << " " << c.Score;
    }
    TestBoard board("R");
    for (auto [sweets, bonus] : {std::pair(2, 1), {3, 3}, {9, 12}}) {
        ScoreMove several =
            MoveWith(board, std::vector(std::size_t(sweets), Hit(board, BlockType::Booster, 1)));
        AddTileScore(several);
        EXPECT_EQ(several.ScoreLocations.At("MultipleBoosterBonus"), bonus) << sweets;
    }
    for (auto [movesLeft, worth] : {std::pair(1, 50), {4, 6}, {5, 2}}) { // the last ones want more
        board.Level->AmountOfMoves = movesLeft;
        ScoreMove move = MoveWith(board, {Hit(board, BlockType::MoveBonus, 1)});
        AddTileScore(move);
        EXPECT_EQ(move.Score, worth) << movesLeft;
    }
}

// It throws oranges: some goals, and whatever collects colours, wait for them.
TEST(Ranking, WhatAHitOnAGrowerIsWorth) {
    struct Case {
        const char* Board;
        std::vector<Goal> Goals;
        double Worth;
    };
    for (const Case& c : {
             Case{"O O O", {}, 0},
             Case{"O O O", {{GoalType::Orange, 20, 9}}, 20},
             Case{"O O O", {{GoalType::Orange, 20, 10}}, 100},
             Case{"O O O", {{GoalType::Orange, 20, 16}}, 100},
             Case{"O O O", {{GoalType::Orange, 20, 17}}, 5},
             Case{"O O O O O O O O", {{GoalType::Orange, 20, 17}}, 5},
             Case{"O O O O O O O O O", {{GoalType::Orange, 20, 17}}, 2},
             Case{"O O O", {{GoalType::Orange, 20, 20}}, 0},
             Case{"Lawn_Mower_Orange_0_5_0_Top", {}, 5},
             Case{"Lawn_Mower_Red_0_5_0_Top", {}, 0},
             Case{"Lawn_Mower_Orange_0_5_0_Top", {{GoalType::Orange, 20}}, 25},
             Case{"Lawn_Mower_Red_0_5_0_Top Lawn_Mower_Orange_1_5_0_Top Lawn_Mower_Red_2_5_0_Top", {}, 5},
             Case{"Boom_Box_0", {}, 5},
             Case{"Box_Orange_1", {}, 1},
             Case{"Box_Red_1", {}, 0},
             Case{"Box_Red_1 Box_Orange_1 Box_Red_1", {}, 1},
             Case{"Box_Orange_1", {{GoalType::ColorBox, 1}}, 5},
         }) {
        LevelView view = View(c.Board);
        view.Goals = c.Goals;
        view.BoomBoxColors = {BlockColor::Red, BlockColor::Orange};
        TestBoard board(view);
        for (int stage : {1, 3}) {
            ScoreMove move = MoveWith(board, {Hit(board, HitElement::Grower, stage)});
            AddTileScore(move);
            EXPECT_EQ(move.Score, stage == 3 ? 2 * c.Worth : c.Worth) << c.Board << " stage " << stage;
        }
    }
}

// A chain over something useful is worth more than one over a plain piece.
TEST(Ranking, WhatLiesUnderACoverCounts) {
    for (const auto& [held, worth] : {std::pair{"Red", 1},
                                      {"Key_Red", 2},
                                      {"MysteryBag_Red", 2},
                                      {"Firework_Red", 5},
                                      {"Booster_1", 25}}) {
        TestBoard board(std::string("Chain_1+") + held);
        std::vector<ScoreHit> hits;
        TileList fireworks;
        TakeHit(board.At(0, 0), HitCause{board, hits, fireworks});
        ScoreMove move = MoveWith(board, hits);
        AddTileScore(move);
        EXPECT_EQ(move.Score, worth) << held;
    }
}

TEST(Ranking, HowFarAMoveBringsAGoal) {
    struct Case {
        GoalType Goal;
        int Needed, Collected;
        std::vector<ScoreHit> Hits;
        double Score;
    };
    TestBoard board("R");
    for (const Case& c : {
             Case{GoalType::Gem, 30, 25, std::vector(2, Hit(board, BlockType::Gem, 1)), 2.0 / 30 * 100 * 5},
             Case{GoalType::Gem, 30, 0, std::vector(3, Hit(board, BlockType::Gem, 1)), 10},
             Case{GoalType::Gem, 30, 25, std::vector(5, Hit(board, BlockType::Gem, 1)), 100},
             Case{GoalType::Purple,
                  20,
                  0,
                  {Hit(board, BlockerType::Ice, 1, 1, GoalType::Purple)},
                  0.2 / 20 * 100},
             Case{
                 GoalType::Booster_1, 20, 0, {Hit(board, BlockerType::Rock, 2, 1, GoalType::Booster_1)}, 2.5},
             Case{GoalType::Gem, 20, 0, {Hit(board, BlockerType::Rock, 2, 1, GoalType::Gem)}, 10},
             Case{GoalType::Bunny, 20, 0, {Hit(board, BlockerType::TallGrass, 2, 0, GoalType::Bunny)}, 5},
         }) {
        ScoreMove move = MoveWith(board, c.Hits);
        EXPECT_DOUBLE_EQ(GetMissionScore(move, {c.Goal, c.Needed, c.Collected}), c.Score) << int(c.Goal);
        EXPECT_TRUE(move.GoalOriented);
    }
}

// However rare a colour is, there will be more of it, unless the level has none.
TEST(Ranking, WhatComesByItselfIsWorthLessUnderACover) {
    for (auto [weight, score] : {std::pair(20, 1), {5, 1}, {0, 5}}) {
        LevelView view = View("R");
        view.Probabilities = {{BlockColor::Red, 20}, {BlockColor::Purple, weight}};
        TestBoard board(view);
        ScoreMove move = MoveWith(board, {Hit(board, BlockerType::Ice, 1, 1, GoalType::Purple)});
        EXPECT_DOUBLE_EQ(GetMissionScore(move, {GoalType::Purple, 20}), score) << weight;
    }
}

TEST(Ranking, AShortGardenHoseIsWorthMore) {
    for (auto [pieces, worth] : {std::pair(7, 100.0 / 6), {6, 100.0}}) {
        LevelView view = View(". . . . . . . R");
        Stream& hose = view.GardenHoses.emplace_back();
        for (int x = 0; x < pieces; ++x)
            hose.Locations.push_back({x, 0});
        TestBoard board(view);
        ScoreMove move = MoveWith(board, {Hit(board, BlockType::GardenHose, 1)});
        EXPECT_DOUBLE_EQ(GetMissionScore(move, {GoalType::GardenHose, 1}), worth) << pieces;
        EXPECT_TRUE(move.GoalOriented);
    }
}

TEST(Ranking, AHintShowsTheBestOfAMovesMatches) {
    struct Match {
        MatchType Type;
        int Tiles = 3;
    };
    using enum MatchType;
    struct Case {
        Match First, Second;
        int Shown;
    };
    TestBoard board("R");
    for (const Case& c : {
             Case{{Swap, 3}, {Swap, 4}, 1},
             Case{{Swap, 4}, {Swap, 3}, 0},
             Case{{ColorBooster, 9}, {Swap}, 1},
             Case{{Swap}, {ColorBooster, 9}, 0},
             Case{{MatchType::Booster}, {ColorBooster}, 1},
             Case{{ColorBooster}, {MatchType::Booster}, 0},
             Case{{Swap, 5}, {DoubleColorBooster}, 1},
         }) {
        std::vector<ScoreMatch> matches;
        for (const Match& match : {c.First, c.Second})
            matches.push_back({match.Type, TileList(std::size_t(match.Tiles), &board.At(0, 0))});
        ScoreMove move(&board.At(0, 0), &board.At(0, 0), matches, board.Level);
        EXPECT_EQ(&move.GetHintMatch() - move.Matches.data(), c.Shown)
            << int(c.First.Type) << int(c.Second.Type);
    }
}

TEST(Ranking, OnlyBareFallingObjectsLeave) {
    LevelView view = View("Exit+Falling Exit+Falling+Ice_1 Exit+Falling+Bubble Exit+Falling+Chain_1 Falling");
    view.Goals = {{GoalType::Falling, 2}};
    TestBoard board(view);
    EXPECT_EQ(RemoveFallingObjectsOnExitTiles(board), 1);
    EXPECT_EQ(board.Level->Goals[0].Collected, 1);
    EXPECT_FALSE(board.At(0, 0).HasBlock());
}

TEST(Ranking, FallingObjectsWantToLeave) {
    LevelView view = View("Entry G G / Falling G G / R B G / G R R / Exit+B Exit+G Exit+B");
    view.Goals = {{GoalType::Falling, 5}};
    TestBoard board(view);
    std::vector<ScoreMove> moves = GetPossibleMovesAndCalculateScore(*GetGridCopy(board), toTheEnd);
    ASSERT_FALSE(moves.empty());
    EXPECT_EQ(Show({moves[0].TileFrom, moves[0].TileTo}), "0,1 0,2") << "the line that lets it down";
    EXPECT_GT(moves[0].ScoreLocations.At("GoalScore"), 0);

    for (auto [below, worth] : {std::pair<HitType, int>{BlockType::ColorBlock, 0},
                                {BlockType::Dirt, 2},
                                {BlockerType::Box, 2},
                                {BlockerType::Lock, 10}}) {
        TestBoard held("Falling / G");
        ScoreMove move = MoveWith(held, {Hit(held, below, 1)});
        EXPECT_EQ(GetMissionScore(move, {GoalType::Falling, 9}), worth) << "what keeps it from falling";
    }

    TestBoard fallen("_ . _ / _ . _ / Falling R R");
    fallen.At(0, 0).GetBlock()->FallingItemPath = {&fallen.At(1, 2), &fallen.At(1, 1), &fallen.At(0, 0)};
    ScoreMove move = MoveWith(fallen, {});
    EXPECT_EQ(GetMissionScore(move, {GoalType::Falling, 9}), 2) << "only its first step was the only way";
}

// A board with a move for each thing that is looked at.
TEST(Ranking, TheBestMoveComesFirstAndTheBoardStays) {
    TestBoard board("G R R B / R G B Honey_1 / B B G R / Booster_2 G G W");
    std::string before = Show(*board.Level);
    std::shared_ptr<LevelInternal> copy = GetGridCopy(board);
    std::vector<ScoreMove> moves = GetPossibleMovesAndCalculateScore(*copy, toTheEnd);
    EXPECT_GT(moves.size(), 3u);
    for (std::size_t i = 1; i < moves.size(); ++i)
        EXPECT_GE(moves[i - 1].Score, moves[i].Score);
    EXPECT_EQ(Show(*board.Level), before);
    EXPECT_EQ(Show(*copy), before);

    // The statistics find the player's move again, whichever way it was made.
    Point from = moves[1].TileFrom->Location, to = moves[1].TileTo->Location;
    std::optional<PlayerMoveRank> rank = CalculateMoveScoreAndRank(*copy, to, from, &moves, toTheEnd);
    ASSERT_TRUE(rank);
    EXPECT_EQ(rank->Index, 1);
    MoveRankStatistics statistics;
    statistics.Add(*rank);
    statistics.Add({1, 4, 10, 10, "3x5-3x4"}); // as good as the first
    EXPECT_EQ(statistics.BestMovesMade, 1 + (rank->Score == rank->BestScore));
    EXPECT_EQ(statistics.AverageMoveRanks[1], 25);
    EXPECT_DOUBLE_EQ(statistics.AverageMoveRank, 1.0 / double(moves.size()) + 0.25) << "their sum";
    EXPECT_EQ(statistics.BestMoveScores, (std::vector<double>{rank->BestScore, 10}));
    EXPECT_EQ(statistics.MoveScores, (std::vector<double>{rank->Score, 10}));
    EXPECT_EQ(statistics.MoveLocations, (std::vector<std::string>{rank->Location, "3x5-3x4"}));
    EXPECT_EQ(statistics.AverageMoveRanksIndex, (std::vector{1, 1}));
    EXPECT_EQ(statistics.PossibleMoves, (std::vector{int(moves.size()), 4}));
    EXPECT_EQ(rank->Location, Format("{0}x{1}-{2}x{3}", to.X, to.Y, from.X, from.Y));
    EXPECT_EQ(statistics.MoveScoreDifference, rank->BestScore - rank->Score);
    EXPECT_FALSE(CalculateMoveScoreAndRank(*copy, {3, 0}, {3, 3}, &moves, toTheEnd));

    std::atomic<bool> stop = true;
    EXPECT_TRUE(GetPossibleMovesAndCalculateScore(*copy, stop).empty());
}

TEST(Shuffling, OnlyWhereItCanHelp) {
    struct Case {
        const char *Name, *Board;
        bool Can;
    };
    for (const Case& c : {
             Case{"three of a colour and a row for them", "R _ R / G B R / _ _ _", true},
             Case{"or a column", "R / R / R", true},
             Case{"two of each", "R R G / G B B", false},
             Case{"no three in a row", "R R _ / _ R R", false},
             Case{"bubbles among themselves", "R+Bubble R+Bubble R+Bubble", true},
             Case{"two bubbles and a plain one", "R+Bubble G R+Bubble _ R", true},
             Case{"two plain ones and a bubble", "R R+Bubble R", true},
             Case{"a swap brings the third one past a bubble", "R R G+Bubble R", true},
             Case{"the third one can't leave its bubble", "R G R / R+Bubble _ _", false},
             Case{"too few of the colour outside", "R+Bubble G R+Bubble _ R+Bubble", false},
         }) {
        TestBoard board(c.Board);
        EXPECT_EQ(CanShuffleToNewLayout(board, GetShuffleableTiles(board)), c.Can) << c.Name;
    }
}

TEST(Shuffling, LeavesWhatIsHeld) {
    TestBoard board("R+Chain_1 G+Ice_1 B+Ivy_2 Booster_1 W");
    EXPECT_EQ(Show(GetShuffleableTiles(board).ShuffleableItems), "4,0");
}

TEST(Shuffling, KeepsEveryBlockAndEndsWithAMove) {
    TestBoard board("R G B W / B W R G / R G B W / B W R G");
    std::string before = Show(*board.Level);
    std::optional<ShuffledTiles> shuffled = ShuffleGridIfNeeded(board);
    ASSERT_TRUE(shuffled);
    EXPECT_EQ(shuffled->ShuffledBlocks.Count(), 16);
    std::string after = Show(*board.Level);
    EXPECT_NE(after, before);
    std::sort(before.begin(), before.end());
    std::string sorted = after;
    std::sort(sorted.begin(), sorted.end());
    EXPECT_EQ(sorted, before);
    EXPECT_TRUE(ShuffleGridIfNeeded(board)->Empty()) << "now there is a move";

    TestBoard moving("R G B W / B W R G / R G B W / B W R G");
    moving.At(0, 0).GetBlock()->BlockState = BlockState::Falling;
    EXPECT_TRUE(ShuffleGridIfNeeded(moving)->Empty()) << "not before all have landed";
    EXPECT_EQ(Show(*board.Level), after);
}

TEST(Shuffling, ALevelBeginsWithAMoveAndWithoutLines) {
    LevelView view = View("R");
    view.LevelDimensions = {9, 9};
    view.Layout.clear();
    const char* const colors[] = {"Red", "Blue", "Green", "White"};
    for (int x = 0; x < 9; ++x)
        for (int y = 0; y < 9; ++y)
            view.Layout.push_back({{x, y}, {colors[(x + 2 * y) % 4]}});
    for (int seed = 1; seed <= 20; ++seed) {
        SharedRandom random(seed);
        BotGame game(view, random);
        EXPECT_TRUE(IsAnyMovePossible(game.Level())) << seed;
        EXPECT_TRUE(GetAllMatchesInGrid(game.Level()).empty()) << seed;
    }
}

// Walls between all tiles: no shuffle helps, and none of them may go on for ever.
TEST(Shuffling, GivesUp) {
    const char* text = "R+Wall_Left+Wall_Top R+Wall_Left+Wall_Top G+Wall_Left+Wall_Top / "
                       "G+Wall_Left+Wall_Top G+Wall_Left+Wall_Top R+Wall_Left+Wall_Top";
    TestBoard board(text);
    ShuffleStartingGridIfNeeded(board);
    EXPECT_FALSE(ShuffleGridIfNeeded(board));
    ShuffledTiles bought = GetShuffledGrid(board, GetShuffleableTiles(board));
    for (const auto& [to, from] : bought.ShuffledBlocks)
        EXPECT_EQ(to, from);
    EXPECT_EQ(Show(*board.Level), Same(text));
}
