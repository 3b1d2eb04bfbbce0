/*
 * Pops a balloon up and shrinks it away after five seconds or at the next press. Show and Hide
 * share isAnimating, so neither starts while a tween of the other still runs.
 */
#include "events/MedalBalloon.h"

#include "kit/audio/AudioManager.h"
#include "platform/Engine.h"
#include "platform/Input.h"

namespace ORVO {

void MedalBalloon::Show() {
    if (std::exchange(isAnimating, true))
        return;
    Object().SetActive(true);
    Object().SetLocalScale(0.0f);
    AudioManager::Play("ui/pop");
    ScaleTo(Object(), 1, 0.3).With(Ease::OutBack).Then(*this, [this] {
        isAnimating = false;
        hiding = After(*this, 5, [this] { Hide(); });
    });
}

void MedalBalloon::Hide() {
    if (!Object().IsActive() || std::exchange(isAnimating, true))
        return;
    // Otherwise the old timer could close a balloon that has been shown anew.
    hiding.Kill();
    ScaleTo(Object(), 0, 0.2).Then(*this, [this] {
        isAnimating = false;
        Object().SetActive(false);
    });
}

// The tap that has closed it doesn't open it again.
void MedalBalloon::OnMedalClick() {
    // Closed by a press at 10.0, it ignores a click at 10.2 and opens for one at 10.6.
    if (Time::Game() > closedAt + 0.5)
        Show();
}

void MedalBalloon::OnUpdate() {
    if (!isAnimating && Input::PressedNow()) {
        closedAt = Time::Game();
        Hide();
    }
}

}
