#pragma once

#include "platform/SceneObject.h"

namespace ORVO::Match3 {

enum class LevelDifficulty;

// The player's tools beside the board: shears, rake and glove.
class PowerUpsGUI : public Component {
public:
    static constexpr int All = -1;

    void SetSkin(LevelDifficulty /*difficulty*/) {}
    void UpdatePowerUpCounts(int /*powerup*/) {}
    void StopPowerUpButtonPulse() {}
    void ShowShearsHint(bool /*show*/) {}
};

// Sells a shuffle of the board.
class ShuffleSkillButton : public Component {
public:
    void SetActive(int /*price*/) {} // 0: the next one is free
    void SetInActive() {}
};

}
