#include "game/Startup.h"
#include "tests/match3/scene/play/BoardTest.h"
#include "tests/seen/Look.h"

#include "base/Text.h"
#include "events/leaderboard/LeaderboardScoreEffect.h"
#include "match3/model/Hits.h"
#include "match3/scene/display/BoardCamera.h"
#include "match3/scene/display/bars/BoosterWordFloaters.h"
#include "match3/scene/display/bars/Match3GUIBar.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/pieces/boosters/Booster.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "platform/Drawing.h"
#include "platform/Label.h"
#include "platform/Localisation.h"
#include "session/Match3GameData.h"

#include <map>

using namespace ORVO;
using namespace ORVO::Match3;

class WordsTest : public BoardTest {
protected:
    WordsTest() {
        if (OpenForPictures("WORD_PICTURES"))
            Startup::Initialize(true);
    }

    static void Begin(const char* board) {
        LevelView level = View(board);
        level.Goals = {{GoalType::Red, 100}};
        Play(level);
        Engine::RunFor(0.6);
    }
    static void SetOff(Point place) {
        TileInternal& tile = *Game().Board().Grid.At(place);
        Game().SelectTile(tile);
        Game().SelectTile(tile);
    }
    // What is said in the next four seconds, by the end of its term, and how often; each word at a height of
    // its own.
    static std::map<std::string, int> Listen(const char* name) {
        std::map<std::string, std::string> terms;
        for (const char* term : {"1", "2", "3", "4", "DOUBLE"})
            terms[Localisation::Translate(std::string("LEVEL/WORDS/") + term)] = term;
        std::map<std::string, int> words;
        std::map<const Label*, bool> shown;
        std::map<float, int> heights;
        for (int frame = 0; frame < 240; ++frame) {
            Engine::Frame();
            if (frame % 20 == 10 && frame < 140)
                Engine::Shoot(name);
            for (Label* label : Match3UI::Instance->WordFloaters->Object().GetAllInChildren<Label>()) {
                bool isNew = label->Object().IsActiveInScene() && !shown[label];
                shown[label] = label->Object().IsActiveInScene();
                if (!isNew)
                    continue;
                ++words[terms.emplace(label->Text(), label->Text()).first->second];
                ++heights[label->Object().Parent()->Position().Y];
            }
        }
        for (auto [height, count] : heights)
            EXPECT_EQ(count, 1) << name << ": words at height " << height;
        return words;
    }
};

TEST_F(WordsTest, EachSizeSpeaksOnceInAChain) {
    struct Case {
        const char* name;
        const char* board; // the booster in the middle is set off
        std::map<std::string, int> words;
    };
    for (const Case& c : {
             Case{"alone", "R G B G P / G B R P B / B R Booster_3 R P / R G B P G / P B G R B", {{"3", 1}}},
             Case{"one sets off the others",
                  "R G B G P / G Booster_2 R P B / B R Booster_2 Booster_1 P / R G B P G / P B G R B",
                  {{"2", 1}, {"1", 1}, {"Mmmm X 3", 1}}},
             Case{"one after the other",
                  "R G B G P G R / G B R P B R G / B R G Booster_1 Booster_1 Booster_4 P / R G B P G B R",
                  {{"1", 1}, {"4", 1}, {"Mmmm X 3", 1}}},
         }) {
        Begin(c.board);
        const Grid& grid = Game().Board().Grid;
        SetOff({grid.Width() / 2, grid.Height() - 3});
        EXPECT_EQ(Listen(c.name), c.words) << c.name;
    }
}

TEST_F(WordsTest, NoneCoversTheOneBefore) {
    Begin("R G B G P / G B R P B / B Booster_1 R Booster_2 P / R G B P G / P B G R B");
    SetOff({1, 2});
    Engine::RunFor(0.6);
    SetOff({3, 2});
    EXPECT_EQ(Listen("one after the other alone"), (std::map<std::string, int>{{"1", 1}, {"2", 1}}));
}

// That of a chain stands alone, and no bar lies over it.
TEST_F(WordsTest, TheLastWordIsReadInPeace) {
    Begin("R G B G P / G B R P B / B Booster_1 Booster_2 R P");
    SetOff({1, 0});
    auto words = [] {
        std::string all;
        for (const Thing& thing : LookAt(Match3UI::Instance->WordFloaters->Object()))
            all += thing.Name + " ";
        return all;
    };
    ASSERT_TRUE(Engine::RunUntil([&] { return words().find("Mmm") != std::string::npos; }, 4));
    EXPECT_NE(words(), "'Mmm X 2' ") << "the others are just leaving";
    Engine::RunFor(0.2);
    EXPECT_EQ(words(), "'Mmm X 2' ");
    const Thing word = LookAt(Match3UI::Instance->WordFloaters->Object()).front();
    for (const Thing& thing : LookAt(Match3UI::Instance->GUIBar->Object()))
        EXPECT_TRUE(word.LiesOver(thing)) << thing.Name;
    EXPECT_GT(word.Drawn.front().Layer, int(Layer::Interface)) << "shock waves bend all that lies below";
}

// As it does when a lesson has just closed.
TEST_F(WordsTest, TheyGoWithTheBoardWhenItMoves) {
    Begin("R G B G P / G B R P B / B R Booster_3 R P / R G B P G / P B G R B");
    SetOff({2, 2});
    Engine::RunFor(0.1);
    const SceneObject& word = Match3UI::Instance->WordFloaters->Object().GetInChildren<Label>()->Object();
    const Vec3 place = word.Parent()->Position(), camera = Camera::Main()->Object().Position();
    Camera::Main()->Get<BoardCamera>()->StepAside(true);
    Engine::RunFor(0.5);
    EXPECT_GT(Distance(Camera::Main()->Object().Position(), camera), 0.5f);
    EXPECT_LT(Distance(word.Parent()->Position(), place), 0.01f);
}

// As after two fireflies.
TEST_F(WordsTest, WhatGoesOffTogetherSpeaksOnce) {
    Begin("Booster_1 G B G Booster_1 / G B R P B / B P G R B / R G B P G / Booster_1 B G R Booster_1");
    for (Point place : {Point{0, 0}, {4, 0}, {0, 4}, {4, 4}}) {
        Match3UI::Instance->WordFloaters->ShowBoosterFloater(
            static_cast<Booster&>(*ViewOf(*Game().Board().Grid.At(place)).Block));
        Engine::RunFor(0.15);
    }
    EXPECT_EQ(Listen("nearly at once"), (std::map<std::string, int>{{"1", 1}}));

    Begin("Booster_2 G Booster_1 G Booster_2 / G B R P B / B P G R B");
    for (int x : {0, 4}) // both reach the one between them
        TakeHit(*Game().Board().Grid.At(x, 2), Game().Board());
    EXPECT_EQ(Listen("from both sides"), (std::map<std::string, int>{{"2", 1}, {"1", 1}, {"Mmm X 2", 1}}));

    Begin("Booster_1 G B G P / G B R P B / B P G R B / R G Booster_1 Booster_1 G / P B G R B");
    Match3UI::Instance->WordFloaters->ShowBoosterFloater(
        static_cast<Booster&>(*ViewOf(*Game().Board().Grid.At(0, 4)).Block));
    SetOff({2, 1});
    EXPECT_EQ(Listen("then a chain"), (std::map<std::string, int>{{"1", 1}, {"Mmm X 2", 1}}));
}

// As one that has only just appeared.
TEST_F(WordsTest, WhoIsSparedByABlastSpeaksLater) {
    Begin("R G B G P / G B R P B / B Booster_1 Booster_1 Booster_2 P");
    TileInternal& spared = *Game().Board().Grid.At(2, 0);
    spared.AddLock();
    SetOff({1, 0});
    EXPECT_EQ(Listen("spares one"), (std::map<std::string, int>{{"1", 1}}));
    spared.RemoveLock();
    SetOff({3, 0});
    EXPECT_EQ(Listen("speaks later"), (std::map<std::string, int>{{"2", 1}, {"1", 1}, {"Mmm X 2", 1}}));
}

// Of three in a chain the last one is taken away before its turn, though it can still be seen.
TEST_F(WordsTest, NobodyWaitsForWhoIsGone) {
    double waited[2];
    for (bool gone : {false, true}) {
        Begin("R G B G P / G B R P B / B Booster_1 Booster_1 Booster_1 P");
        TileInternal& last = *Game().Board().Grid.At(3, 0);
        SetOff({1, 0});
        Frames(2);
        last.AddLock();
        if (gone)
            last.RemoveBlock();
        const double begun = Time::Game();
        EXPECT_TRUE(Engine::RunUntil(
            [] {
                for (const Label* word : Match3UI::Instance->WordFloaters->Object().GetAllInChildren<Label>())
                    if (word->Object().IsActiveInScene() && word->Text() == "Mmm X 2")
                        return true;
                return false;
            },
            4));
        waited[gone] = Time::Game() - begun;
    }
    EXPECT_LT(waited[true], waited[false] - 0.4);
}

// Where points are counted for the leaderboard, they stand above the fireflies that bring them.
TEST_F(WordsTest, FirefliesShowTheirPointsOrSpeak) {
    for (bool two : {false, true})
        for (bool counts : {false, true}) {
            SCOPED_TRACE(Format("{0} {1}", two, counts));
            Begin(two ? "R G B G P / G Color_Booster Color_Booster P B / B R G R P"
                      : "R G B G P / G Color_Booster R P B / B R G R P");
            Match3GameData::Stats->CanCollectLeaderboardPoints = counts;
            Game().TryMoveTileInDirection(*Game().Board().Grid.At(1, 1), {1, 0});
            std::map<std::string, int> words;
            if (two && !counts)
                words["DOUBLE"] = 1;
            EXPECT_EQ(Listen("fireflies"), words);
            int hit = Match3GameData::Stats->ColorBoosterTilesHit;
            EXPECT_EQ(hit, two ? 15 : 4);
            EXPECT_EQ(Match3UI::Instance->LeaderboardScore->Score(), counts ? hit : 0);
        }
}
