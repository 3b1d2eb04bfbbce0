#pragma once

#include "platform/SceneObject.h"

namespace ORVO {

class Label;

// The end of a level without the level: logs in, lets the first-try event go on by one step, and shows what
// the player would get for it. What it changes lasts until the next login.
class RewardsTestSceneController : public Component {
public:
    static Ref<RewardsTestSceneController> Instance;

    int EventProgress = 0; // before the step; kept when the scene is loaded again

    static RewardsTestSceneController& Build(SceneObject& canvas);

protected:
    void OnStart() override;
    void HideLevel(); // there is none
    void Connect();
    virtual void UpdateUI();
    virtual void ReloadScene();
    void AddButtons(); // they appear with the dialog

    Ref<Label> StatusText;
    Ref<SceneObject> Buttons;

private:
    void OnDataSynced();
    void ResetEvents(); // only the first-try event runs
    void UpdateProgress();
    void GoOn(); // by one more step, without another level
    void EndGameSequenceComplete();
};

// The same for a step of its own: it begins late in the event, each time anew, and not before somebody
// connects.
class RewardsTestSceneControllerSolo : public RewardsTestSceneController {
public:
    static RewardsTestSceneControllerSolo& Build(SceneObject& canvas);

protected:
    void OnStart() override;
    void UpdateUI() override;
    void ReloadScene() override;

private:
    Ref<SceneObject> connectButton;
};

}
