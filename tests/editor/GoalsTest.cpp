#include "editor/grid/Goals.h"
#include "editor/grid/DesignMapping.h"
#include "tests/match3/scene/play/AnyLevel.h"

#include <gtest/gtest.h>

using namespace ORVO;
using namespace ORVO::LevelEditor;

TEST(Goals, AreWhatTheLevelsOfTheGameHave) {
    for (const auto& [name, level] : Match3::OwnLevels())
        for (const Match3::Goal& goal : level.Goals)
            if (auto count = CountOnBoard(ReadDesign(level), goal.GoalType))
                EXPECT_EQ(*count, goal.Needed) << name << " goal " << int(goal.GoalType);
}
