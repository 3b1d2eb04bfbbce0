#include "match3/model/BoardQueries.h"
#include "match3/model/Creatures.h"
#include "match3/model/MysteryBags.h"
#include "tests/match3/model/Board.h"

#include <gtest/gtest.h>

using namespace ORVO::Match3;

// What is drawn by chance, drawn often.

TEST(Chances, BagsHoldWhatTheLevelPutsIntoThem) {
    LevelView view = View(".");
    view.MysteryBagSettings = {{MysteryBagType::Booster_1, 10}, {MysteryBagType::Color_Booster, 90}};
    TestBoard board(view);
    int fireflies = 0;
    for (int i = 0; i < 1000; ++i) {
        SpawnNewBlock(board, board.At(0, 0));
        fireflies += board.At(0, 0).GetBlock()->IsColorBooster();
    }
    EXPECT_NEAR(fireflies, 890, 50);
}

TEST(Chances, NoLineIsReadyBesideFixedPieces) {
    LevelView view = View("Color R R Color / Color B G Color / R Color Color R / R G B R / Color B G Color");
    for (view.RandomSeed = 1; view.RandomSeed < 100; ++view.RandomSeed) {
        TestBoard board(view);
        auto color = [&](int x, int y) { return *board.At(x, y).GetBlock()->Color; };
        const int top = 4;
        for (int x : {0, 3}) {
            EXPECT_NE(color(x, top), BlockColor::Red) << view.RandomSeed;
            EXPECT_NE(color(x, 0), BlockColor::Red) << view.RandomSeed;
        }
    }
}

TEST(Chances, ButterfliesKeepToColumnsOfTheirOwn) {
    for (int seed = 1; seed < 30; ++seed) {
        LevelView view = View("R B / Butterfly_Red G / P B / Butterfly_Entry+R Butterfly_Entry+G");
        view.MaxConcurrentButterflies = 2;
        view.Goals = {{.GoalType = GoalType::Butterfly, .Needed = 5, .Collected = 0}};
        view.RandomSeed = seed;
        TestBoard board(view);
        MoveButterflies(board);
        EXPECT_TRUE(board.At(1, 0).GetBlock()->IsButterfly()) << seed << ": " << Show(*board.Level);
    }
}
