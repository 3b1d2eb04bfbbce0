/*
 * Joins animators and code in both directions. Buttons and offset controllers set triggers on an
 * animator, while clips call back through the events that a component lists by name, or write into
 * fields that AnimatedField hands out. What a clip writes there reaches the picture's material in
 * the next OnUpdate.
 */
#include "kit/widgets/AnimationWidgets.h"

#include "base/Text.h"
#include "platform/Animator.h"
#include "platform/Engine.h"

namespace ORVO {

// The press only starts the animation. Clicked() runs when the clip reaches its OnAnimationTrigger
// event.
void AnimatedButton::Press() { Get<Animator>()->SetTrigger("Click"); }

void AnimatedButton::ListClipEvents(ClipEvents& events) {
    events.Needs("OnAnimationTrigger", [this] { Clicked(); });
}

void AnimationOffsetController::OnEnable() {
    for (AnimationOffsetParameters& parameters : AnimatedObjects) {
        if (!parameters.Animator)
            continue;
        // A blank name is replaced in the entry itself, so the next enabling finds it filled in.
        if (Trim(parameters.TriggerName).empty())
            parameters.TriggerName = "Activate";
        After(*this, parameters.Offset, [animator = parameters.Animator, trigger = parameters.TriggerName] {
            if (animator && animator->Object().IsActiveInScene())
                animator->SetTrigger(trigger);
        });
    }
}

void AnimationTrigger::FireTrigger(int index) {
    if (index < int(TriggerEvents.size()) && TriggerEvents[index].TriggerHandler)
        TriggerEvents[index].TriggerHandler();
}

void AnimationTrigger::FireTriggerByName(const std::string& label) {
    // The first entry with this name ends the search, even when it has no handler.
    for (const AnimationTriggerDefinition& trigger : TriggerEvents)
        if (trigger.TriggerName == label) {
            if (trigger.TriggerHandler)
                trigger.TriggerHandler();
            return;
        }
}

void AnimationTrigger::ListClipEvents(ClipEvents& events) {
    events.KnowsNumber("FireTrigger", [this](int index) { FireTrigger(index); });
    events.KnowsText("FireTriggerByName", [this](const std::string& label) { FireTriggerByName(label); });
}

void MaterialAnimator::OnUpdate() {
    Drawable* picture = Get<Drawable>();
    if (!picture)
        return;
    // An unnamed value is skipped, so a clip may drive one, both or neither.
    if (!Float1Name.empty())
        picture->SetMaterialValue(Float1Name, Float1Value);
    if (!Float2Name.empty())
        picture->SetMaterialValue(Float2Name, Float2Value);
}

float* MaterialAnimator::AnimatedField(std::string_view name) {
    return name == "Float1Value" ? &Float1Value : name == "Float2Value" ? &Float2Value : nullptr;
}

void Rotator::OnUpdate() {
    // Multiplied from the right, the step turns about the object's own axes. Frame time makes a
    // speed of 90 a quarter turn a second at any frame rate.
    Object().SetLocalRotation(Object().LocalRotation() * Quat::Euler(Speed * Time::Frame()));
}

}
