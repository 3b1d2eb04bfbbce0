#pragma once

#include "platform/SceneObject.h"
#include "platform/Tween.h"
#include "player/events/LiveOpsEvents.h"

namespace ORVO {

class Image;
class ProgressBar;

// In a level that counts for the first-try event: how full the chest is. It comes out of its medal and goes
// after a while, or with the next tap.
class FirstTryEventProgressPanel : public Component {
public:
    static FirstTryEventProgressPanel& Build(SceneObject& bar);

    Ref<Image> Chest;
    Ref<ORVO::ProgressBar> ProgressBar;

    void UpdateProgress(const PlayerEvent& event);
    void OnLevelStart(); // nobody has seen it yet: it shows itself
    void Show();
    void Hide();
    void OnMedalClick();

private:
    void OnUpdate() override;
    bool isNew = false;
    bool isAnimating = false;
    Tween hiding; // by itself
};

}
