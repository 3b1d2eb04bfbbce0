#pragma once

#include "match3/scene/display/bars/Match3UIGoal.h"
#include "platform/Busy.h"

namespace ORVO {

class AnimatedCurvedText;
class ParticleSystem;

}

namespace ORVO::Match3 {

// The banner that shows the goals before the player gets the board.
class LevelStartDialog : public Component {
public:
    static LevelStartDialog& Build(SceneObject& canvas);
    GoalWidgets MatchGoals;

protected:
    void OnEnable() override;
    void OnUpdate() override;
    void ListClipEvents(ClipEvents& events) override;

private:
    BusyCounter::Guard reading;
};

// "No lives left!" There is no next try: it comes in when it is switched on, and stays until the doors close.
SceneObject& BuildNoLivesBanner(SceneObject& canvas);

// What has to be said while the board should be seen hangs where the goals are.
SceneObject& BuildSign(SceneObject& bars, const char* term);

// "All goals complete!", where the player looks: across the board, whose pieces cheer. Plays when it is
// switched on, flies to the goals' place and leaves nothing to be seen.
class GoalsCompleteDialog : public Component {
public:
    static GoalsCompleteDialog& Build(SceneObject& display);
    Ref<AnimatedCurvedText> Words;
    Ref<ParticleSystem> Confetti;

protected:
    void OnEnable() override;
    void ListClipEvents(ClipEvents& events) override;

private:
    void Cheer();
    void Leave();
};

}
