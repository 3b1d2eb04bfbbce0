#include "match3/scene/display/bars/GoalAssets.h"

#include "platform/Drawing.h"

namespace ORVO::Match3 {

const Sprite* GetGoalIcon(GoalType type, LevelDifficulty difficulty) {
    bool spicy = type == GoalType::Red && difficulty != LevelDifficulty::Normal;
    return Sprites::Get(spicy ? "goal/spicy" : KindOf(type).Picture);
}

}
