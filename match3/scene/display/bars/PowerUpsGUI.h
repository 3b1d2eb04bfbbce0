#pragma once

#include "platform/SceneObject.h"

#include <array>

namespace ORVO {

class Label;

namespace UI {
class KitButton;
}

}

namespace ORVO::Match3 {

class Match3UIPowerUp;
enum class LevelDifficulty;

// The player's tools beside the board: shears, rake and glove.
class PowerUpsGUI : public Component {
public:
    static constexpr int All = -1;
    static PowerUpsGUI& Build(SceneObject& bar);

    std::array<Ref<Match3UIPowerUp>, 3> Buttons;

    void SetSkin(LevelDifficulty difficulty);
    void UpdatePowerUpCounts(int powerup); // a single one counts up
    void ShowShearsHint(bool show);
    void HideFreeBanner(int powerup);
};

// Sells a shuffle of the board.
class ShuffleSkillButton : public Component {
public:
    static ShuffleSkillButton& Build(SceneObject& bar);

    int Price = 0; // the next one is free
    Ref<UI::KitButton> Button;
    Ref<SceneObject> PaidObject, FreeObject;
    Ref<Label> PriceText;

    void SetActive(int price);
    void SetInActive();

protected:
    void OnUpdate() override;
};

}
