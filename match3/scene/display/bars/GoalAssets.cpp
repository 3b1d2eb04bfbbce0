/*
 * Finds the pictures that stand for a goal, from the table of block kinds and the difficulty of
 * the level.
 */
#include "match3/scene/display/bars/GoalAssets.h"

#include "base/Text.h"
#include "match3/scene/pieces/board/PieceColors.h"
#include "platform/Drawing.h"

namespace ORVO::Match3 {

const Sprite* GetGoalIcon(GoalType type, LevelDifficulty difficulty) {
    bool spicy = type == GoalType::Red && IsRedAChilli(difficulty);
    return Sprites::Get(spicy ? "goal/spicy" : KindOf(type).Picture);
}

std::array<const Sprite*, 2> GetOtherColors(GoalType type) {
    for (const BlockKind& kind : BlockKinds)
        if (kind.Goal == type && kind.Form == WordForm::Colored)
            return {Sprites::Get(Format("{0}blue", kind.Picture)),
                    Sprites::Get(Format("{0}green", kind.Picture))};
    // Both pointers are null here, so a caller can test the first one.
    return {};
}

}
