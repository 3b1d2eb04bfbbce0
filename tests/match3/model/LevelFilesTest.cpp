#include "base/Json.h"
#include "base/ReadFile.h"
#include "match3/model/BotGame.h"
#include "match3/model/MoveFinding.h"
#include "match3/model/Shuffling.h"
#include "tests/match3/model/Board.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>

using namespace ORVO;
using namespace ORVO::Match3;

namespace {

LevelView Read(const std::filesystem::path& path) {
    return FromJson<LevelView>(Json::ParseOrThrow(ReadFile(path)));
}

std::string AllTexts() {
    std::string texts;
    for (const auto& entry : std::filesystem::directory_iterator("assets/texts/en"))
        if (entry.is_regular_file())
            texts += ReadFile(entry.path());
    return texts;
}

// Follows a tutorial as the player has to. Its moves are shown as the hand makes them: the block at
// `To` goes to `From`, where the others wait for it.
void FollowTutorial(const LevelView& view, const std::string& name) {
    SharedRandom random;
    BotGame game(view, random);
    for (const Match3TutorialStepView& step : view.Tutorial->Steps) {
        if (!step.Match)
            continue;
        auto shows = [&](Point cell) { return std::count(step.Tiles.begin(), step.Tiles.end(), cell) == 1; };
        EXPECT_TRUE(shows(step.Match->From) && shows(step.Match->To)) << name << ", " << step.Name;
        EXPECT_TRUE(game.MakeMove(step.Match->To, step.Match->From)) << name << ", " << step.Name;
    }
}

}

TEST(LevelFiles, CanBePlayed) {
    std::string texts = AllTexts();
    int levels = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator("assets/levels")) {
        if (entry.path().extension() != ".json")
            continue;
        ++levels;
        std::string name = entry.path().filename().string();
        LevelView view = Read(entry.path());
        EXPECT_EQ(int(view.Layout.size()), view.LevelDimensions.X * view.LevelDimensions.Y) << name;
        EXPECT_FALSE(view.Goals.empty() || view.Goals.size() > 2) << name << ": two goals fit on the screen";

        TestBoard board(view);
        EXPECT_TRUE(GetAllMatchesInGrid(board).empty()) << name;
        ShuffleStartingGridIfNeeded(board);
        EXPECT_TRUE(IsAnyMovePossible(board)) << name;
        for (const BlockInternal* mower : board.Level->LawnMowers)
            EXPECT_GT(mower->Needed, 0) << name;

        if (view.Tutorial) {
            FollowTutorial(view, name);
            for (const Match3TutorialStepView& step : view.Tutorial->Steps)
                EXPECT_NE(texts.find("\n" + step.TextKey + " = "), std::string::npos)
                    << name << ": " << step.TextKey;
        }
    }
    EXPECT_GE(levels, 20);
}

// What the game says or gives at certain levels relies on these boards.
TEST(LevelFiles, SuitTheGameAroundThem) {
    auto level = [](int number) { return Read("assets/levels/Level_" + std::to_string(number) + ".json"); };
    EXPECT_EQ(level(1).Tutorial->Steps.size(), 1u) << "the goals are explained after it";
    EXPECT_FALSE(level(4).Tutorial) << "the moves are explained there";
    EXPECT_FALSE(level(7).Tutorial) << "the shears are tried out there";
    EXPECT_TRUE(TestBoard(level(7)).At(5, 4).GetBlock()->IsColorBlock());
    for (int number = 1; number <= 20; ++number)
        EXPECT_EQ(level(number).ColorBoosterNeeded > 0, number >= 4) << number;
}
