/*
 * Staggers one animation trigger over several animators. LetPopUp gives each child of a group its
 * own animator, which knows the trigger, and lists it with a delay that grows with its index.
 * Enabling the controller then schedules one delayed trigger for each entry.
 */
#include "kit/widgets/AnimationOffsetController.h"

#include "platform/Animator.h"
#include "platform/Interface.h"
#include "platform/Tween.h"

namespace ORVO {

void AnimationOffsetController::OnEnable() {
    for (const AnimationOffsetParameters& each : AnimatedObjects)
        After(*this, each.Offset, [animator = each.Animator, trigger = each.TriggerName] {
            // The piece may have gone or been hidden during the delay, so both are asked when the
            // trigger is due.
            if (animator && animator->Object().IsActiveInScene())
                animator->SetTrigger(trigger);
        });
}

void UI::LetPopUp(SceneObject& group) {
    auto& controller = group.Add<AnimationOffsetController>();
    for (int i = 0; i < group.ChildCount(); ++i) {
        SceneObject& piece = group.Child(i);
        piece.Add<CanvasGroup>();
        auto& animator = piece.Add<Animator>();
        animator.Use(
            AnimatorController("pops up")
                .Trigger("Activate")
                .State("Waits", Clip("pops up/waits", 0.1f).Fade("", {{0, 0}}).Scale("", {{0, 0.5f}}))
                .State("Up", Clip("pops up/up", 0.4f)
                                 .Fade("", {{0, 0}, {0.1f, 1}})
                                 .Scale("", {{0, 0.5f}, {0.22f, 1.1f}, {0.4f, 1}}))
                .OnAny("Activate", "Up"));
        // Child 0 has no delay and child 3 has 0.36 seconds; as Up lasts 0.4, neighbours overlap.
        controller.AnimatedObjects.push_back({animator, float(i) * 0.12f});
    }
}

}
