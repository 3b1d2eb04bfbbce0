#include "match3/scene/display/bars/GoalAssets.h"

#include "platform/Drawing.h"

namespace ORVO::Match3 {

// In the order of the types.
static constexpr const char* Icons[] = {
    "goal/purple",      "goal/blue",      "goal/orange",      "goal/red",           "goal/white",
    "goal/green",       "goal/chestnut",  "goal/hidden",      "goal/falling",       "goal/gem",
    "goal/honey",       "goal/honey-jar", "goal/statue",      "goal/butterfly",     "goal/firefly-jar",
    "goal/ivy",         "goal/firework",  "goal/mystery-bag", "goal/booster-1",     "goal/booster-2",
    "goal/booster-3",   "goal/booster-4", "goal/color-box",   "goal/color-booster", "goal/ice",
    "goal/garden-hose", "goal/flytrap",   "goal/bubble",      "goal/tall-grass",    "goal/bunny"};
static_assert(std::size(Icons) == std::size_t(GoalType::Bunny) + 1);

const Sprite* GetGoalIcon(GoalType type, LevelDifficulty difficulty) {
    bool spicy = type == GoalType::Red && difficulty != LevelDifficulty::Normal;
    return Sprites::Get(spicy ? "goal/spicy" : Icons[int(type)]);
}

bool IsNonFloaterGoal(GoalType type) {
    switch (type) {
    case GoalType::Honey:
    case GoalType::HoneyJar:
    case GoalType::Ivy:
    case GoalType::Firework:
    case GoalType::MysteryBag:
    case GoalType::Booster_1:
    case GoalType::Booster_2:
    case GoalType::Booster_3:
    case GoalType::Booster_4:
    case GoalType::ColorBox:
    case GoalType::ColorBooster:
    case GoalType::Ice:
    case GoalType::FlyTrap:
    case GoalType::Bubble:
    case GoalType::TallGrass: return true;
    default: return false;
    }
}

bool FliesToGoal(GoalType type) {
    bool isBooster = type >= GoalType::Booster_1 && type <= GoalType::Booster_4;
    return !isBooster && type != GoalType::HoneyJar && type != GoalType::Firework &&
           type != GoalType::MysteryBag && type != GoalType::ColorBooster;
}

}
