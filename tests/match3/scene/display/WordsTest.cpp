#include "game/Startup.h"
#include "tests/match3/scene/play/BoardTest.h"

#include "match3/scene/display/bars/BoosterWordFloaters.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "platform/Label.h"

#include <map>

using namespace ORVO;
using namespace ORVO::Match3;

class WordsTest : public BoardTest {
protected:
    WordsTest() {
        if (OpenForPictures("WORD_PICTURES"))
            Startup::Initialize(true);
    }
};

TEST_F(WordsTest, EachSizeSpeaksOnceInAChain) {
    struct Case {
        const char* name;
        const char* board; // the booster in the middle is set off
        std::map<std::string, int> words;
    };
    for (const Case& c : {
             Case{"alone",
                  "R G B G P / G B R P B / B R Booster_3 R P / R G B P G / P B G R B",
                  {{"Splendid!", 1}}},
             Case{"one sets off the others",
                  "R G B G P / G Booster_2 R P B / B R Booster_2 Booster_1 P / R G B P G / P B G R B",
                  {{"Lovely!", 1}, {"Nice!", 1}, {"Mmmm X 3", 1}}},
             Case{"one after the other",
                  "R G B G P G R / G B R P B R G / B R G Booster_1 Booster_1 Booster_4 P / R G B P G B R",
                  {{"Nice!", 1}, {"Marvellous!", 1}, {"Mmmm X 3", 1}}},
         }) {
        LevelView level = View(c.board);
        level.Goals = {{GoalType::Red, 100}};
        Play(level);
        TileInternal& middle =
            *Game().Board().Grid.At(level.LevelDimensions.X / 2, level.LevelDimensions.Y - 3);
        Engine::RunFor(0.6);
        Game().SelectTile(middle);
        Game().SelectTile(middle);
        std::map<std::string, int> words;
        std::map<const Label*, bool> shown;
        std::map<float, int> heights;
        for (int frame = 0; frame < 240; ++frame) {
            Engine::Frame();
            if (frame % 20 == 10 && frame < 140)
                Engine::Shoot(c.name);
            for (Label* label : Match3UI::Instance->WordFloaters->Object().GetAllInChildren<Label>()) {
                bool isNew = label->Object().IsActiveInScene() && !shown[label];
                shown[label] = label->Object().IsActiveInScene();
                words[label->Text()] += isNew;
                heights[label->Object().Parent()->Position().Y] += isNew;
            }
        }
        EXPECT_EQ(words, c.words) << c.name;
        for (auto [height, count] : heights)
            EXPECT_LE(count, 1) << c.name << ": words at height " << height;
    }
}
