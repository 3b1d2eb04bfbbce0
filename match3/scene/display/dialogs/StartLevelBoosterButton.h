#pragma once

#include "platform/SceneObject.h"

namespace ORVO {

class Label;

namespace UI {
class KitButton;
}

}

namespace ORVO::Match3 {

// One of the three boosters with which a level can begin. Choosing takes nothing: that happens with the
// first move.
class StartLevelBoosterButton : public Component {
public:
    static StartLevelBoosterButton& Build(SceneObject& parent, int index);

    int BoosterIndex = 0;
    Ref<UI::KitButton> Button;
    Ref<SceneObject> ActiveObject;     // it is chosen
    Ref<SceneObject> CountBadge, Plus; // how many there are, or that there are some to buy
    Ref<Label> BoosterCountText;
    Ref<SceneObject> LockedParent;
    Ref<SceneObject> UnlimitedObject; // costs nothing for a while, and is always chosen
    Ref<Label> UnlimitedBoosterTimeLeft;

    void UpdateBoosterState();
    void UpdateBoosterCount();
    void AnimateCountAndActivate(); // after more have been bought
    void OnBoosterClick();
    void ShowTutorial(); // the first time that it can be used

protected:
    void OnUpdate() override;

private:
    bool& Chosen() const;    // for the next level
    int UnlockLevel() const; // it can be used in the levels after this one
    bool IsUnlocked() const;
    bool IsUnlimited() const;
    Routine CountUp();
    int counted = 0; // as of the last look at what the player owns
};

}
