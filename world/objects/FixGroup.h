#pragma once

#include "platform/SceneObject.h"
#include "platform/Tween.h"

#include <memory>
#include <vector>

namespace ORVO {

class Drawable;
class ParticleSystem;
struct Material;
struct Sprite;

// How something comes into the world, and how it goes.
enum class FixAppearAnimation { Jump, Punch, None, FallJelly, FallSolid };
enum class FixRemoveAnimation { None, Shrink, JumpShrink, UpShrink };

struct MaterialSwapFixStep {
    float Delay = 0;
    std::vector<Ref<Drawable>> TargetRenderers;
    std::shared_ptr<const Material> NewMaterial;
    Ref<ParticleSystem> ParticleEffect;

    void Apply() const;
};

// One step of a repair: what comes, what goes, what gets another colour. Delays count from its start.
struct FixStep {
    struct Activate {
        float Delay = 0;
        FixAppearAnimation AppearAnimaton = FixAppearAnimation::Jump;
        Ref<SceneObject> ActivateObject;
        bool AnimateChildren = false; // one by one
        Ref<ParticleSystem> ParticleEffect;
    };
    struct Deactivate {
        float Delay = 0;
        FixRemoveAnimation RemoveAnimation = FixRemoveAnimation::Shrink;
        Ref<SceneObject> DeactivateObject;
        bool AnimateChildren = false;
        Ref<ParticleSystem> ParticleEffect;
    };

    const Sprite* SeasonRewardUnlockIcon = nullptr; // of the step as a reward
    std::vector<Activate> ActivateObjects;
    std::vector<Deactivate> DeactivateObjects;
    std::vector<MaterialSwapFixStep> MaterialSwaps;
    std::vector<Ref<ParticleSystem>> ParticleEffects;
};

// A part of the house that is repaired, in one step or several. The player's world knows it by the name of
// its object; what is done already stands there from the start of the next visit on.
class FixGroup : public Component {
public:
    std::vector<ORVO::FixStep> FixSteps;

    // Shows what has been repaired before. Whoever needs the group earlier than it wakes up may call it.
    void Setup();
    // Plays a step, and enters it into the player's world. None when it is shown at once, or unknown.
    Sequence FixStep(int step, bool instant, bool report);

    bool DoesFixContainUpgrades(int step) const;
    Vec3 GetFocusPointForFix(int step) const;

    static Sequence PlayAppearAnimation(SceneObject& target, FixAppearAnimation animation);
    static Sequence PlayRemoveAnimation(SceneObject& target, FixRemoveAnimation animation);
    // The same for what lies below an object, one after the other.
    static Sequence PlayChildrenAppear(SceneObject& parent, FixAppearAnimation animation);
    static Sequence PlayChildrenRemove(SceneObject& parent, FixRemoveAnimation animation);

protected:
    void OnCreate() override;

private:
    const ORVO::FixStep* Find(int step) const;
    static void Show(const ORVO::FixStep& step);
    Sequence Animate(const ORVO::FixStep& step);
    bool isSetup = false;
};

}
