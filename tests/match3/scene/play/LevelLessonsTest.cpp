#include "match3/scene/play/LevelLessons.h"

#include "base/Json.h"
#include "base/ReadFile.h"
#include "match3/model/Kinds.h"
#include "tests/Content.h"

#include <gtest/gtest.h>

#include <set>

using namespace ORVO;
using namespace ORVO::Match3;

namespace {

const LevelLessons& ShippedLessons() {
    static const LevelLessons lessons(ReadFile("assets/data/lessons.txt"));
    return lessons;
}

// Plays through boards, each with the keys of its own lesson, and gives back what was explained where.
std::string Teach(const std::vector<std::pair<std::string, std::string>>& boards,
                  std::set<std::string> knows = {}) {
    std::string said;
    for (const auto& [words, lesson] : boards) {
        LevelView level;
        level.Layout = {{{3, 2}, Split(words, ' ')}};
        if (!lesson.empty())
            level.Tutorial = Match3TutorialView{{{"Own", lesson}}};
        ShippedLessons().Fit(level, [&](const std::string& key) { return knows.count(key) > 0; });
        said += "|";
        if (level.Tutorial)
            for (const Match3TutorialStepView& step : level.Tutorial->Steps) {
                said += step.TextKey.substr(step.TextKey.find("LEVEL") + 5) + " ";
                knows.insert(step.TextKey);
            }
    }
    return said;
}

}

TEST(LevelLessons, EachThingIsExplainedOnceAndWhereItIsMet) {
    const std::string stone = "TUTORIALS/TUTORIAL_LEVEL53_1", rock = "TUTORIALS/TUTORIAL_LEVEL44_1";
    EXPECT_EQ(Teach({{"Color Stone_1", stone}, {"Color Stone_1", ""}}), "|53_1 |");
    EXPECT_EQ(Teach({{"Color Stone_1", ""}, {"Color Stone_1", stone}}), "|53_1 |") << "the order has changed";
    EXPECT_EQ(Teach({{"Color Stone_1", stone}, {"Rock_1", rock}}, {stone}), "||44_1 ");
    EXPECT_EQ(Teach({{"Box_Red_1", ""}, {"Box_2", ""}}), "|22_1 |6_1 ");
}

TEST(LevelLessons, WhereGnomesHideIsNotTold) {
    LevelView level;
    level.Layout = {{{0, 0}, {"Color", "Grass_1"}},
                    {{1, 0}, {"Color", "Grass_2", "Hidden_Object_0"}},
                    {{2, 0}, {"Color", "Stone_1"}},
                    {{3, 0}, {"Color"}}};
    const LevelLessons lessons("GNOMES = Hidden_Object");
    lessons.Fit(level, [](const std::string&) { return false; });
    ASSERT_TRUE(level.Tutorial);
    EXPECT_EQ(level.Tutorial->Steps[0].Tiles, (std::vector<Point>{{0, 0}, {1, 0}, {2, 0}}));
}

TEST(LevelLessons, AWayIsShownFromEndToEnd) {
    LevelView level;
    level.Layout = {{{0, 0}, {"Color"}}};
    level.Streams = {{{{0, 0}, {1, 0}}}};
    level.GardenHoses = {{{{0, 1}, {1, 1}}}};
    level.WormHoles = {{{0, 2}, {1, 2}}};
    const LevelLessons lessons("RIVERS = Stream\nHOSES = GardenHose\nHOLES = WormHole");
    lessons.Fit(level, [](const std::string&) { return false; });
    ASSERT_TRUE(level.Tutorial && level.Tutorial->Steps.size() == 3);
    for (int row = 0; row < 3; ++row)
        EXPECT_EQ(level.Tutorial->Steps[std::size_t(row)].Tiles, (std::vector<Point>{{0, row}, {1, row}}));
}

TEST(LevelLessons, TheWordsKeepOffTheThingThatTheyExplain) {
    constexpr int above = -200, below = -800;
    for (const auto& [rows, place] : {std::pair{std::vector{3}, above},
                                      {std::vector{4}, below},
                                      {std::vector{1, 5}, above},
                                      {std::vector{2, 7}, below}}) {
        LevelView level;
        for (int row : rows)
            level.Layout.push_back({{3, row}, {"Color", "Stone_1"}});
        ShippedLessons().Fit(level, [](const std::string&) { return false; });
        ASSERT_TRUE(level.Tutorial);
        EXPECT_EQ(level.Tutorial->Steps[0].Location.Y, place) << rows.front();
    }
}

// Whoever stood at a level of the first order, where the keys of the lessons had their numbers from, goes on
// in the order of today.
TEST(LevelLessons, SavedGamesMeetNoneTwiceAndLackNone) {
    std::vector<LevelView> game;
    for (const std::string& id : Split(ReadFile("assets/levels/order.txt"), '\n'))
        if (!id.empty() && id != "Empty" && id.find(' ') == id.npos)
            FromJson(Json::ParseOrThrow(ReadFile("assets/levels/" + id + ".json")), game.emplace_back());
    for (std::size_t start = 1; start <= game.size(); start += 3) {
        std::set<std::string> known;
        for (std::size_t past = 1; past < start; ++past)
            for (const char* step : {"_1", "_2"})
                known.insert("TUTORIALS/TUTORIAL_LEVEL" + std::to_string(past) + step);
        for (std::size_t place = start; place <= game.size(); ++place) {
            LevelView level = game[place - 1];
            auto knows = [&](const std::string& key) { return known.count(key) > 0; };
            ShippedLessons().Fit(level, knows);
            if (level.Tutorial) {
                for (const Match3TutorialStepView& step : level.Tutorial->Steps)
                    EXPECT_TRUE(known.insert(step.TextKey).second) << start << ", " << place;
            }
            ShippedLessons().Fit(level, knows);
            EXPECT_FALSE(level.Tutorial) << "from " << start << " on, something isn't told on " << place;
        }
    }
}

TEST(LevelLessons, TheShippedOnesAreAboutThingsAndHaveWords) {
    const std::string texts = ReadFile("assets/texts/en/levels.txt"),
                      file = ReadFile("assets/data/lessons.txt");
    EXPECT_FALSE(ShippedLessons().Things.empty());
    for (const auto& [textKey, thing] : ShippedLessons().Things) {
        const std::string line = Format("lessons.txt:{0}: ", LineOf(file, textKey + " "));
        if (texts.find("\n" + textKey + " = ") == texts.npos)
            ExpectSound("data", {Format("{0}there are no words \"{1}\"", line, textKey)});
        bool isPiece = BlockNamed(thing) || BlockNamed(thing + "_1") || BlockerNamed(thing + "_1");
        const std::set<std::string> others = {
            "Hidden_Object", "ColorBox",   "Ice",      "Stream",     "Bubble",   "Wall",
            "Ivy",           "Growing",    "Bunny",    "Rope",       "WormHole", "Tunnel",
            "Stone",         "TableCloth", "Boom_Box", "GardenHose", "Falling"};
        if (!isPiece && !others.count(thing))
            ExpectSound("data", {Format("{0}\"{1}\" means nothing on a board", line, thing)});
    }
}
