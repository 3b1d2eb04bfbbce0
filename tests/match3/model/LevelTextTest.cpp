#include "match3/model/LevelText.h"

#include "base/Json.h"
#include "base/ReadFile.h"
#include "base/Text.h"

#include <filesystem>
#include <gtest/gtest.h>

using namespace ORVO;
using namespace ORVO::Match3;

namespace {

// "Red+Ice_1 Blue"
std::string Cells(const std::vector<TileLayout>& board) {
    std::string cells;
    for (const TileLayout& cell : board)
        cells += (cells.empty() ? "" : " ") + Join(cell.Layouts, "+");
    return cells;
}
std::vector<TileLayout> Board(const std::string& cells) {
    std::vector<TileLayout> board;
    for (const std::string& words : Split(cells, ' '))
        board.push_back({{int(board.size()), 0}, Split(words, '+')});
    return board;
}

}

// A saved level shows in the next commit as what was changed, and nothing else.
TEST(LevelText, StaysAsItIsWhenNothingWasChanged) {
    for (const auto& file : std::filesystem::directory_iterator("assets/levels"))
        if (file.path().extension() == ".json") {
            const std::string text = ReadFile(file.path());
            const LevelView level = ReadLevelText(text);
            EXPECT_EQ(LevelText(level, text), text) << file.path();
            EXPECT_EQ(ToJson(ReadLevelText(LevelText(level))), ToJson(level)) << file.path();
        }
}

TEST(LevelText, SaysEverythingOnce) {
    LevelView level;
    const std::vector<Probability> colors = {{BlockColor::Red, 20}, {BlockColor::Blue, 10}};
    level.Difficulties = {{DifficultyLevel::Easy, colors, 30, 50},
                          {DifficultyLevel::Medium, colors, 30, 15},
                          {DifficultyLevel::Hard, {{BlockColor::Red, 5}}, 40, 5}}; // with its own colours
    level.Layouts = {{Board("Red+Hidden_Object_0 Blue Red")}, {Board("Red Blue Red+Hidden_Object_0")}};
    MakePlayable(level);
    EXPECT_EQ(level.AutoMatchChance, 15) << "most play it as it is meant";
    Complete(level);
    const std::string text = LevelText(level);
    EXPECT_EQ(text.find(R"("AutoMatchChanceLow": 15)"), std::string::npos);
    EXPECT_NE(text.find("{\"Grid\": [\n"), std::string::npos) << "a row of the board is a line";
    EXPECT_EQ(ToJson(ReadLevelText(text)), ToJson(level));
    EXPECT_EQ(level.Version, 1) << "the first one";

    // What somebody changes there by hand is in all boards and difficulties.
    LevelView changed = ReadLevelText(Replace(Replace(text, R"(["Blue"])", R"(["Green", "Ice_1"])"),
                                              R"("ProbabilityAmount": 10)", R"("ProbabilityAmount": 44)"));
    EXPECT_EQ(Cells(changed.Layouts[0].Grid), "Red+Hidden_Object_0 Green+Ice_1 Red");
    EXPECT_EQ(Cells(changed.Layouts[1].Grid), "Red Green+Ice_1 Red+Hidden_Object_0");
    for (int shared : {0, 1})
        EXPECT_EQ(changed.Difficulties[std::size_t(shared)].Probabilities[1].ProbabilityAmount, 44);
    EXPECT_EQ(changed.Difficulties[2].Probabilities[0].ProbabilityAmount, 5);
    EXPECT_EQ(changed.Difficulties[0].AutoMatchChanceLow, 50);
    changed = ReadLevelText(Replace(text, R"("ColorBoosterNeeded": 30)", R"("ColorBoosterNeeded": 70)"));
    EXPECT_EQ(changed.Difficulties[0].ColorBoosterNeeded, 70);
    EXPECT_EQ(changed.Difficulties[2].ColorBoosterNeeded, 40);
    level.Layouts.pop_back();
    EXPECT_EQ(LevelText(level).find("Grid"), std::string::npos) << "a single board is its Layout";
}

// Files had it all twice once, and some were changed by hand.
TEST(LevelText, WhatIsPlayedCounts) {
    LevelView level;
    level.Layouts = {{Board("Red Blue Red")}, {Board("Red Blue Red+Hidden_Object_0")}};
    const std::vector<Probability> colors = {{BlockColor::Red, 20}};
    level.Difficulties = {{DifficultyLevel::Medium, colors, 30, 15}, {DifficultyLevel::Hard, colors, 30, 5}};
    MakePlayable(level);
    level.Layout[1].Layouts = {"Green"};
    level.Probabilities[0].ProbabilityAmount = 7;
    level.AutoMatchChance = 99;
    const LevelView opened = ReadLevelText(ToJson(level).Dump());
    EXPECT_EQ(Cells(opened.Layouts[0].Grid), "Red Green Red");
    EXPECT_EQ(Cells(opened.Layouts[1].Grid), "Red Green Red+Hidden_Object_0");
    EXPECT_EQ(opened.Difficulties[0].AutoMatchChanceLow, 99);
    EXPECT_EQ(opened.Difficulties[1].Probabilities[0].ProbabilityAmount, 7);
    EXPECT_EQ(opened.Difficulties[1].AutoMatchChanceLow, 5);
}

TEST(LevelText, ShowsAChangeInItsLineOnly) {
    for (const char* name : {"1", "30", "45"}) {
        const std::string text = ReadFile(std::string("assets/levels/Level_") + name + ".json");
        LevelView level = ReadLevelText(text);
        const std::string line = Format(R"("AmountOfMoves": {0},)", level.AmountOfMoves++);
        EXPECT_EQ(LevelText(level, text),
                  Replace(text, line, Format(R"("AmountOfMoves": {0},)", level.AmountOfMoves)));
    }
}

// The same cells in another order are another way.
TEST(LevelText, KeepsWhatWasTurnedRoundOrAdded) {
    std::string text = R"({"Streams": [{"Locations": [{"X": 0, "Y": 0}, {"X": 1, "Y": 0}]}]})";
    LevelView level = ReadLevelText(text);
    std::swap(level.Streams[0].Locations[0], level.Streams[0].Locations[1]);
    level.AmountOfMoves = 20;
    for (int goals = 0; goals < 3; ++goals) {
        text = LevelText(level, text);
        EXPECT_EQ(ToJson(ReadLevelText(text)), ToJson(level)) << goals;
        level.Goals.push_back({GoalType(goals), 5});
    }
}

TEST(LevelText, KeepsTheFormOfWhatWasNotChanged) {
    // By hand, with its words and fields in an order of their own.
    const std::string before = R"({"AmountOfMoves": 20, "Id": "a", "Layout": [
        {"Layouts": ["Red", "Entry", "Ice_1"], "Location": {"Y": 0, "X": 0}}, {"Location": {"X": 1, "Y": 0}, "Layouts": ["Blue", "Entry"]}]})";
    LevelView level = ReadLevelText(before);
    level.Layout = {{{1, 0}, {"Entry", "Blue"}}, {{0, 0}, {"Entry", "Ice_1", "Red"}}};
    level.Layouts = {{level.Layout}};
    EXPECT_EQ(LevelText(level, before), before);
    level.Layout[0].Layouts = {"Entry", "Green"};
    level.Layouts = {{level.Layout}};
    const std::string after = LevelText(level, before);
    EXPECT_NE(after.find(R"(["Red", "Entry", "Ice_1"])"), std::string::npos) << after;
    EXPECT_NE(after.find(R"(["Entry", "Green"])"), std::string::npos) << after;
    EXPECT_EQ(after.find("null"), std::string::npos);
}

// Whoever writes a level by hand can slip, and lists are looked up by these numbers.
TEST(LevelText, NamesWhatThereIsnt) {
    struct Case {
        const char *Field, *Value;
        bool IsPlayed = true; // or only the editor reads it
    };
    for (const auto& [field, value, isPlayed] :
         {Case{"Goals", R"([{"GoalType": 33}])"},
          {"Goals", R"([{"GoalType": -1}])"},
          {"MysteryBagSettings", R"([{"Type": 41}])"},
          {"BoomBoxColors", "[7]"},
          {"Probabilities", R"([{"Color": 7}])"},
          {"Difficulties", R"([{"DifficultyLevel": 5}])", false},
          {"Difficulties", R"([{"Probabilities": [{"Color": -2}]}])", false},
          {"Difficulty", "3"},
          {"LevelType", "4", false}}) {
        const std::string text = Format("{\"{0}\": {1}}", field, value);
        const std::string wrong = std::string(field) + ": there is no kind";
        auto said = [&](auto check) -> std::string {
            try {
                check();
            } catch (const Error& error) {
                return error.what();
            }
            return "";
        };
        EXPECT_TRUE(
            said([&] { CheckKinds(FromJson<LevelView>(Json::ParseOrThrow(text))); }).starts_with(wrong))
            << text;
        EXPECT_EQ(said([&] { ReadLevelText(text); }).starts_with(wrong), isPlayed) << text;
    }
}
