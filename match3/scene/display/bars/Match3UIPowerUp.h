#pragma once

#include "platform/SceneObject.h"

namespace ORVO {

class Animator;
class Image;
class Label;
class ParticleSystem;

namespace UI {
class KitButton;
struct Place;
}

}

namespace ORVO::Match3 {

enum class LevelDifficulty;

// In a few levels. What opens later is paler, and says no number.
bool OpensSoon(int unlockLevel);

// One of the tools in the bar. A click selects it for the next tap on the board, where it is spent; without
// any left it offers to buy some.
class Match3UIPowerUp : public Component {
public:
    static Match3UIPowerUp& Build(SceneObject& bar, UI::Place place, int id);

    int PowerId = 0; // 0 shears, 1 rake, 2 glove
    Ref<UI::KitButton> Button;
    Ref<Image> Frame, PowerIcon;
    Ref<SceneObject> CountBadge, PlusIcon;
    Ref<SceneObject> OpensAt;    // from which level on it can be used
    Ref<SceneObject> FreeBanner; // the level lends it
    Ref<SceneObject> SelectedFrame;
    Ref<Label> PowerCountText;
    Ref<Animator> ButtonAnimator;
    Ref<ParticleSystem> LandParticle; // one more of them has come

    void SetSkin(LevelDifficulty difficulty);
    void OnPowerClick();
    void UpdateCountText();
    void AnimateCount(); // there are more of them, and one is taken up at once
    // More are on their way: each that lands is counted.
    void SetCounterToZero();
    void BumpAndIncreaseCounter();
    void ShowHint(bool show);
    void HideFreeBanner();

protected:
    void OnUpdate() override;

private:
    bool IsSelected() const;
    bool IsFree() const;
    int Owned() const;
    Routine CountUp();

    bool locked = false;
    bool wasSelected = false;
    int counted = 0; // as of the last look at what the player owns
};

}
