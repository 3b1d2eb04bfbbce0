#include "base/Json.h"
#include "base/ReadFile.h"
#include "base/Text.h"
#include "match3/model/BotGame.h"
#include "match3/model/Contradictions.h"
#include "match3/model/MoveFinding.h"
#include "match3/model/Shuffling.h"
#include "tests/match3/model/Board.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <set>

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
        SCOPED_TRACE(name);
        LevelView view;
        try {
            view = Read(entry.path());
            TestBoard{view};
        } catch (const Error& error) {
            ADD_FAILURE() << name << ": " << error.what();
            continue;
        }
        for (std::size_t i = 0; i <= view.Layouts.size(); ++i) { // what is played, and what the editor opens
            LevelView board = view;
            if (i > 0)
                board.Layout = view.Layouts[i - 1].Grid;
            EXPECT_EQ(Join(UnreadWords(board), "; "), "") << name << ": these words mean nothing there";
        }
        EXPECT_EQ(int(view.Layout.size()), view.LevelDimensions.X * view.LevelDimensions.Y) << name;
        EXPECT_FALSE(view.Goals.empty() || view.Goals.size() > 2) << name << ": two goals fit on the screen";

        TestBoard board(view);
        for (const Goal& goal : view.Goals)
            EXPECT_EQ(goal.Needed, GetAmountOnBoard(*board.Level, goal.GoalType).value_or(goal.Needed))
                << name << ": there are not so many of goal " << int(goal.GoalType);
        for (const TileList& hidden : board.Level->HiddenObjects)
            EXPECT_TRUE(
                std::any_of(hidden.begin(), hidden.end(),
                            [](const TileInternal* tile) { return tile->HasHiddenObjectBlockingLayers(); }))
                << name << ": nothing hides what lies at " << Show(hidden);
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
    EXPECT_GE(levels, 100);
}

// Whoever adds a piece builds one, and the tests of the scene play it.
TEST(LevelFiles, HaveASmallBoardForEachPiece) {
    std::set<const void*> shown;
    for (const auto& entry : std::filesystem::directory_iterator("assets/levels/elements"))
        for (const TileLayout& cell : Read(entry.path()).Layout)
            for (const std::string& word : cell.Layouts) {
                shown.insert(BlockNamed(word));
                shown.insert(BlockerNamed(word));
            }
    for (const BlockKind& kind : BlockKinds)
        EXPECT_TRUE(kind.Form == WordForm::Apart || shown.count(&kind)) << "none in elements/: " << kind.Name;
    for (const BlockerKind& kind : BlockerKinds)
        EXPECT_TRUE(kind.Type == BlockerType::Ice || shown.count(&kind))
            << "none in elements/: " << kind.Name;
}

TEST(LevelFiles, AreOpenedInTheEditorAsTheyArePlayed) {
    for (const auto& entry : std::filesystem::directory_iterator("assets/levels")) {
        if (entry.path().extension() != ".json")
            continue;
        LevelView view = Read(entry.path());
        if (view.Layouts.empty())
            continue;
        LevelView opened = view;
        opened.Layout = view.Layouts[0].Grid;
        EXPECT_EQ(Show(*TestBoard(opened).Level), Show(*TestBoard(view).Level)) << entry.path();
    }
}
