#pragma once

#include "events/LiveOpsEventDialog.h"
#include "platform/Busy.h"

namespace ORVO {

class Localiser;
class ParameterHolder;
class ProgressBar;
class ResourceItemUI;

// The gate to the leaderboard. Fireflies fill its bar, and then it opens: there is a prize behind it, and the
// board.
class LeaderboardEventDialog : public LiveOpsEventDialog {
public:
    static LeaderboardEventDialog& Build(SceneObject& parent);

    Ref<ORVO::ProgressBar> ProgressBar;
    Ref<ResourceItemUI> RewardIcon;
    Ref<ParameterHolder> GatePointsParamManager;
    Ref<SceneObject> Gate, LeftWing, RightWing, Light;

    void Show(const PlayerEvent& event, bool openPlayDialogOnClose) override;
    void OnDialogOpened() override;
    void OnDialogClosed() override;

private:
    void OpenGate();
    void ShowReward();

    int progress = 0;
    bool passes = false, rewards = false;
    BusyCounter::Guard opening;
};

// What the leaderboard is about. From the gate it is the first thing that the player sees of it.
class LeaderboardEnteredDialog : public Dialog {
public:
    static LeaderboardEnteredDialog& Build(SceneObject& canvas);

    Ref<EventTimer> Timer;
    Ref<Localiser> DescriptionLocalizer;

    bool OpenDialog() override;
    bool OpenFromGate();
    void Leave(); // to the board
    void GoBack() override { Leave(); }

protected:
    void OnUpdate() override;

private:
    void ShowTime();
};

// Between the end and the results.
class LeaderboardCalculatingResultsDialog : public Dialog {
public:
    static LeaderboardCalculatingResultsDialog& Build(SceneObject& canvas);

    Ref<EventTimer> Timer;
    bool OpenDialog() override;

protected:
    void OnUpdate() override;
};

}
