#pragma once

#include "platform/Animator.h"

namespace ORVO {

// A controller with its names worked out: which values its clips drive, and where the ways lead.
struct AnimatorPlan {
    // One value of one object that some clip drives.
    struct Field {
        std::string Path;
        Clip::Target Drives;
        std::string Value;
        bool operator==(const Field&) const = default;
    };
    struct State {
        std::shared_ptr<const Clip> Plays;
        std::vector<int> Fields;  // of its tracks
        std::vector<bool> Driven; // by field
    };
    struct Condition {
        int Parameter;
        bool IsTrigger;
        AnimatorController::Test Comparison;
        float Value;
    };
    struct Way {
        int From; // −1: any state
        int To;
        std::vector<Condition> Conditions;
        float Fade;
        bool AfterClip;
        bool ByTrigger;
    };

    std::vector<Field> Fields;
    std::vector<State> States;
    std::vector<Way> Ways;

    // A clip can stand in for another one, by the name of that one. Unknown names are an `Error`.
    using Replacements = std::vector<std::pair<std::string, std::shared_ptr<const Clip>>>;
    AnimatorPlan(const AnimatorController& controller, const Replacements& replaced);
};

// Goes to the nearest object, from this one upward, of which a component has the method.
void CallClipEvent(SceneObject& from, const Clip::Event& event);

// The animators that are on.
class AnimatorStage {
public:
    static AnimatorStage& Get();
    void Step(double seconds);
    void Step(Animator& held, double seconds); // one whose own speed is 0
    void ShowFirstPoses();                     // of those that came on after `Step`
    void Join(Animator& animator);
    void Leave(Animator& animator);

private:
    std::vector<Animator*> animators; // some have left
    std::size_t shown = 0;            // how many have had their turn in this frame
};

}
