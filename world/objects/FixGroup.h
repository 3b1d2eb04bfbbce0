#pragma once

#include "platform/SceneObject.h"
#include "platform/Tween.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace ORVO {

class Drawable;
class ParticleSystem;
class Sightlines;
class WorldCharacter;
struct Material;
struct Sprite;

// How something comes into the world, and how it goes.
enum class FixAppearAnimation { Jump, Punch, None, FallJelly, FallSolid, Lower, Wipe, Spread };
enum class FixRemoveAnimation { None, Shrink, JumpShrink, UpShrink, Drop };

struct MaterialSwapFixStep {
    float Delay = 0;
    std::vector<Ref<Drawable>> TargetRenderers;
    std::shared_ptr<const Material> NewMaterial;
    Ref<ParticleSystem> ParticleEffect;

    void Paints(const SceneObject& object); // all of it
    void Apply() const;
};

// One step of a repair: what comes, what goes, what gets another colour. Delays count from its start.
struct FixStep {
    struct Activate {
        float Delay = 0;
        FixAppearAnimation AppearAnimaton = FixAppearAnimation::Jump;
        Ref<SceneObject> ActivateObject;
        bool AnimateChildren = false; // one by one
        float Between = 0;            // seconds from one to the next; 0: as many as there are
        int Parts = 0;                // in which it is wiped in, with a sound each; 0: evenly
        Ref<ParticleSystem> ParticleEffect;
    };
    struct Deactivate {
        float Delay = 0;
        FixRemoveAnimation RemoveAnimation = FixRemoveAnimation::Shrink;
        Ref<SceneObject> DeactivateObject;
        bool AnimateChildren = false;
        float Between = 0;
        Ref<ParticleSystem> ParticleEffect;
    };

    const Sprite* SeasonRewardUnlockIcon = nullptr; // of the step as a reward
    std::string Sound = "wood";                     // what is worked with, as in "world/pick-wood"
    std::vector<Activate> ActivateObjects;
    std::vector<Deactivate> DeactivateObjects;
    std::vector<MaterialSwapFixStep> MaterialSwaps;
    struct Effect {
        float Delay = 0;
        Ref<ParticleSystem> ParticleEffect;
    };
    std::vector<Effect> ParticleEffects;
};

// A part of the house that is repaired, in one step or several. The player's world knows it by the name of
// its object; what is done already stands there from the start of the next visit on.
class FixGroup : public Component {
public:
    FixGroup();
    ~FixGroup() override;

    std::vector<ORVO::FixStep> FixSteps;
    // So far to each side, and to the back and front, nobody stands while it lasts; nor where they would hide
    // anything that comes or goes, or be hidden by it.
    Vec2 Room;
    Ref<ParticleSystem> Finished; // over what is done

    // Shows what has been repaired before. Whoever needs the group earlier than it wakes up may call it.
    void Setup();
    // Plays a step, and enters it into the player's world. None when it is shown at once, or unknown.
    Sequence FixStep(int step, bool instant, bool report);

    bool IsUnderWay() const { return underWay; } // something is still to come

    Vec3 GetFocusPointForFix(int step) const;
    void ClearTheWay() const; // at once: whoever stands where it will stand is elsewhere
    // Who is in the way or behind somebody walks aside, and who is cut off by the picture's edge comes in.
    void MakeRoom() const;

    static Sequence PlayAppearAnimation(SceneObject& target, FixAppearAnimation animation);
    static Sequence PlayRemoveAnimation(SceneObject& target, FixRemoveAnimation animation);
    // The same for what lies below an object, one after the other.
    static Sequence PlayChildrenAppear(SceneObject& parent, FixAppearAnimation animation, float between = 0);
    // In so many pieces each, from the left, with a sparkle: light after light of a chain.
    static Sequence PlayChildrenInPieces(SceneObject& parent, int pieces, float between);
    static Sequence PlayChildrenRemove(SceneObject& parent, FixRemoveAnimation animation, float between = 0);

protected:
    void OnCreate() override;

private:
    const ORVO::FixStep* Find(int step) const;
    static void Show(const ORVO::FixStep& step);
    Sequence Animate(const ORVO::FixStep& step);
    Sequence Wipe(const FixStep::Activate& comes, const std::string& sound);
    bool IsInTheWay(Vec3 place) const;
    std::optional<Vec3> PlaceNear(Vec3 here, const WorldCharacter& person,
                                  const std::function<bool(Vec3)>& isWanted) const;
    std::optional<Vec3> PlaceInView(Vec3 here, const WorldCharacter& person, const Sightlines& picture) const;
    void AddWork(Sightlines& sight) const;
    const Sightlines& GetWork() const;
    void Celebrate() const;

    mutable std::unique_ptr<Sightlines> work; // all that comes or goes in any step
    bool isSetup = false, atOnce = false, underWay = false;
    Sequence repair;
};

}
