#include "editor/grid/Goals.h"

#include "editor/grid/CookieSizes.h"
#include "editor/grid/LevelSettings.h"
#include "editor/grid/Validation.h"

namespace ORVO::LevelEditor {

using Match3::GoalType;

std::optional<int> CountOnBoard(const LevelDesign& design, GoalType type) {
    auto count = [&](auto holds) {
        return int(std::count_if(design.Tiles().begin(), design.Tiles().end(), holds));
    };
    auto blocks = [&](BlockType block) {
        return count([block](const LevelEditorTile& tile) { return tile.Is(block); });
    };
    auto blockers = [&](BlockerType blocker) {
        return count([blocker](const LevelEditorTile& tile) { return tile.Find(blocker) != nullptr; });
    };
    switch (type) {
    case GoalType::Hidden: return design.Layouts.empty() ? 0 : int(design.Layouts[0].HiddenObjects.size());
    case GoalType::Gem: return blocks(BlockType::Gem);
    case GoalType::Honey:
        return count([](const LevelEditorTile& tile) {
            return tile.Find(BlockerType::Honey) || tile.Is(BlockType::HoneyJar);
        });
    case GoalType::HoneyJar: return blocks(BlockType::HoneyJar);
    case GoalType::Statue: return blocks(BlockType::Statue);
    case GoalType::FireFlyJar: {
        int flies = 0;
        for (const LevelEditorTile& tile : design.Tiles())
            flies += tile.Is(BlockType::FireFlyJar) ? tile.Block->Layers : 0;
        return flies;
    }
    case GoalType::Ivy: return count([](const LevelEditorTile& tile) { return tile.Ivy.has_value(); });
    case GoalType::ColorBox: return blockers(BlockerType::ColorBox);
    case GoalType::Ice: return count([](const LevelEditorTile& tile) { return tile.Ice > 0; });
    case GoalType::GardenHose: return int(design.GardenHoses.size());
    case GoalType::FlyTrap: return blockers(BlockerType::FlyTrap);
    case GoalType::Bubble: return count([](const LevelEditorTile& tile) { return tile.Bubble; });
    case GoalType::TallGrass: return blockers(BlockerType::TallGrass);
    default: return {};
    }
}

std::vector<Match3::Goal> GetGoals(const LevelDesign& design) {
    const char* title = "Level tab - Goals";
    std::vector<Match3::Goal> goals = design.Settings.Goals;
    if (goals.empty())
        throw Refusal(title, "Please enter a goal.");
    for (Match3::Goal& goal : goals) {
        if (goal.GoalType == GoalType::Hidden && design.Layouts.empty())
            throw Refusal(title,
                          "The level has cookies as a goal and therefore needs at least one cookie layout");
        if (goal.GoalType == GoalType::Hidden && !HaveSameCookies(design.Layouts))
            throw Refusal(title, "Different amounts of cookies for some cookie layouts");
        std::optional<int> onBoard = CountOnBoard(design, goal.GoalType);
        goal.Needed = onBoard.value_or(goal.Needed);
        if (goal.Needed <= 0)
            throw Refusal(
                title, onBoard
                           ? "Nothing on the board counts for the goal \"" + GoalName(goal.GoalType) + "\"."
                           : "Please enter how many the goal \"" + GoalName(goal.GoalType) + "\" needs.");
    }
    return goals;
}

}
