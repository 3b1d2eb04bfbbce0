#include "match3/model/BoardQueries.h"
#include "match3/model/Creatures.h"
#include "match3/model/GridUpdate.h"
#include "match3/model/MysteryBags.h"
#include "tests/KeptText.h"
#include "tests/match3/model/Board.h"

#include <gtest/gtest.h>

using namespace ORVO;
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

// Of 60 pieces, for each choice that a level leaves, with and without a lock.
TEST(Chances, WhatComesInWhereOnlySpecialThingsDo) {
    std::string text;
    for (const char* lock : {"G", "Lock_2_0"})
        for (int most = 0; most < 8; ++most) {
            LevelView view = View(std::string("Special_Only_Entry ") + lock);
            view.MaxConcurrentFireworks = most & 1;
            view.MaxConcurrentMysteryBags = most >> 1 & 1;
            view.MaxConcurrentKeys = most >> 2;
            TestBoard board(view);
            std::map<std::string_view, int> came;
            for (int i = 0; i < 60; ++i) {
                board.At(0, 0).RemoveBlock();
                GetDroppingItems(board);
                ++came[KindOf(board.At(0, 0).GetBlock()->BlockType).Word];
            }
            text += Format("{0}, {1} rockets, {2} bags, {3} keys:", lock, view.MaxConcurrentFireworks,
                           view.MaxConcurrentMysteryBags, view.MaxConcurrentKeys);
            for (const auto& [kind, count] : came)
                text += Format(" {0} {1}", count, kind);
            text += "\n";
        }
    CompareWithKept("games", text);
}
