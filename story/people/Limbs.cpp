#include "story/people/Limbs.h"

#include "platform/Engine.h"
#include "platform/Math.h"

#include <algorithm>
#include <cmath>

namespace ORVO {

static constexpr float Fastest = 600; // degrees a second
static constexpr float Soft = 10;     // whoever lags behind catches up by so much of it a second…
static constexpr float Slowest = 40;  // …and no slower than that

// From one side to the other an arm goes in front of the body, not over the shoulder.
static float TurnOf(const SceneObject& joint) {
    return std::remainder(joint.LocalRotation().Euler().Z, 360.0f);
}

void Limbs::OnUpdate() {
    for (Joint& joint : joints) {
        joint.ShownBefore = joint.Shown;
        joint.WantedBefore = joint.Wanted;
    }
}

void Limbs::OnLateUpdate() {
    if (joints.empty())
        for (const char* name : {"Torso", "Head", "ArmLeft", "ForearmLeft", "ArmRight", "ForearmRight",
                                 "LegLeft", "ShinLeft", "LegRight", "ShinRight"})
            if (SceneObject* joint = Object().FindBelow(name))
                joints.push_back({*joint});
    for (Joint& joint : joints)
        Turn(joint, TurnOf(*joint.Object));
    appears = false;
}

void Limbs::Reach(SceneObject& joint, float degrees) {
    joint.SetLocalRotation(Quat::AboutZ(degrees));
    for (Joint& known : joints)
        if (known.Object.Get() == &joint)
            Turn(known, degrees);
}

void Limbs::Turn(Joint& joint, float wanted) const {
    joint.Shown = joint.Wanted = wanted;
    if (appears)
        return;
    const float seconds = Time::Frame(), most = Fastest * seconds;
    const float late = joint.WantedBefore - joint.ShownBefore;
    const float step = std::min(std::max(std::abs(late) * Soft, Slowest) * seconds, std::abs(late));
    joint.Shown =
        joint.ShownBefore + Clamp(wanted - joint.WantedBefore + std::copysign(step, late), -most, most);
    joint.Object->SetLocalRotation(Quat::AboutZ(joint.Shown));
}

}
