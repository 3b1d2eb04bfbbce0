#pragma once

#include "kit/dialogs/Dialog.h"
#include "match3/scene/display/bars/Match3UIGoal.h"

namespace ORVO {

class LiveOpsEventsBadgesPanel;
class Localiser;

}

namespace ORVO::Match3 {

class Comfort;
class StartLevelBoosterButton;

// What the next level asks for, and the boosters to begin it with. The world has one behind its play button,
// and the level another one to try again.
class StartLevelUI : public Dialog {
public:
    static StartLevelUI& Build(SceneObject& canvas);

    Ref<SceneObject> Panel;
    GoalWidgets MatchGoals;
    std::array<Ref<StartLevelBoosterButton>, 3> BoosterButtons;
    Ref<Localiser> PlayText;
    Ref<SceneObject> LifeLostBaloon;
    Ref<Label> LivesText;
    Ref<Match3::Comfort> Comfort; // after a lost try
    Ref<ORVO::LiveOpsEventsBadgesPanel> LiveOpsEventsBadgesPanel;

    bool OpenDialog() override;
    // Also while it still closes: whoever only had a glance at an event is back by then.
    static Routine OpenAgain(Ref<StartLevelUI> dialog);
    void OnDialogOpened() override;
    bool CloseDialog() override;
    void GoBack() override; // in a level there is nothing to go back to but the world

    // Its goals have just been read: once, for the level that begins now.
    static bool HasToldGoals() { return std::exchange(toldGoals, false); }

    void UpdateBoosterCounts();
    void UpdateAndActivateBooster(int index); // some have been bought
    void GoToMatch3();

protected:
    void OnUpdate() override;

private:
    void ShowLevel();
    void ShowCost();
    void FindPlaceForCost();
    static bool toldGoals;
};

}
