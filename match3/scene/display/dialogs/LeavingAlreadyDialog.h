#pragma once

#include "kit/dialogs/Dialog.h"
#include "match3/scene/display/bars/Match3UIGoal.h"

namespace ORVO {

class Localiser;

}

namespace ORVO::Match3 {

// Asks whether the player really wants to leave a level that has begun.
class LeavingAlreadyDialog : public Dialog {
public:
    static LeavingAlreadyDialog& Build(SceneObject& canvas);

    GoalWidgets MatchGoals;
    Ref<SceneObject> LoseLifeText; // or what else it costs
    Ref<Localiser> StartOverText;
    Ref<Label> LivesText;

    bool OpenDialog() override;
    void OnDialogClosed() override; // who stays without moves is offered some once more
    void OnExitClick();

protected:
    void OnUpdate() override;

private:
    void ShowCost();
};

}
