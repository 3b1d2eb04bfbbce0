#include "events/MedalBalloon.h"

#include "kit/audio/AudioManager.h"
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
    hiding.Kill();
    ScaleTo(Object(), 0, 0.2).Then(*this, [this] {
        isAnimating = false;
        Object().SetActive(false);
    });
}

void MedalBalloon::OnMedalClick() { Object().IsActive() ? Hide() : Show(); }

void MedalBalloon::OnUpdate() {
    if (!isAnimating && Input::PressedNow())
        Hide();
}

}
