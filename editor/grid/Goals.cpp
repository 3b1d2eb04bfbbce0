/*
 * Works out how many of each goal a level needs. GetGoals takes a copy of the goals from the
 * settings, replaces the number wherever CountOnBoard gives one, and throws a Refusal with a
 * message for the designer at the first goal that doesn't work out.
 */
#include "editor/grid/Goals.h"

#include "base/Text.h"
#include "editor/grid/CookieSizes.h"
#include "editor/grid/Validation.h"

namespace ORVO::LevelEditor {

using Match3::GoalType;

// What one cell adds. Honey together with a honey jar still counts 1, but a jar of fireflies
// counts its layers: 3 layers add 3.
static int CountOn(const LevelEditorTile& tile, GoalType type) {
    switch (type) {
    case GoalType::Honey: return tile.Find(BlockerType::Honey) || tile.Is(BlockType::HoneyJar);
    case GoalType::FireFlyJar: return tile.Is(BlockType::FireFlyJar) ? tile.Block->Layers : 0;
    case GoalType::Ivy: return tile.Ivy.has_value();
    case GoalType::Ice: return tile.Ice > 0;
    case GoalType::Bubble: return tile.Bubble;
    default:
        return (tile.Block && KindOf(tile.Block->BlockType).Goal == type) ||
               std::any_of(tile.Blockers.begin(), tile.Blockers.end(),
                           [type](const auto& blocker) { return KindOf(blocker.BlockerType).Goal == type; });
    }
}

std::optional<int> CountOnBoard(const LevelDesign& design, GoalType type) {
    // No value means that the number the designer entered stands; 0 means that the board has none.
    if (!KindOf(type).Has(Match3::AllOnBoard))
        return {};
    // The first layout can speak for all, as GetGoals has compared them before it asks.
    if (type == GoalType::Hidden)
        return design.Layouts.empty() ? 0 : int(design.Layouts[0].HiddenObjects.size());
    // Counted from the list, since one hose puts a block on each of its cells.
    if (type == GoalType::GardenHose)
        return int(design.GardenHoses.size());
    int count = 0;
    for (const LevelEditorTile& tile : design.Tiles())
        count += CountOn(tile, type);
    return count;
}

std::vector<Match3::Goal> GetGoals(const LevelDesign& design) {
    const char* title = "Level tab - Goals";
    std::vector<Match3::Goal> goals = design.Settings.Goals;
    if (goals.empty())
        throw Refusal(title, "Please enter a goal.");
    for (Match3::Goal& goal : goals) {
        if (goal.GoalType == GoalType::Hidden && design.Layouts.empty())
            throw Refusal(title,
                          "The level has gnomes as a goal and therefore needs at least one layout of them");
        if (goal.GoalType == GoalType::Hidden && !HaveSameCookies(design.Layouts))
            throw Refusal(
                title,
                "Different amounts of gnomes for some layouts. The page \"Ground\" shows them in red.");
        std::optional<int> onBoard = CountOnBoard(design, goal.GoalType);
        // With 4 on the board an entered 10 becomes 4.
        goal.Needed = onBoard.value_or(goal.Needed);
        if (goal.Needed <= 0)
            throw Refusal(title, Format(onBoard ? "Nothing on the board counts for the goal \"{0}\"."
                                                : "Please enter how many the goal \"{0}\" needs.",
                                        KindOf(goal.GoalType).Name));
    }
    return goals;
}

}
