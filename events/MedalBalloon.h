#pragma once

#include "platform/SceneObject.h"
#include "platform/Tween.h"

namespace ORVO {

// Tells in a level what its medal stands for. It comes out of the medal, and goes after a while or with the
// next tap.
class MedalBalloon : public Component {
public:
    void Show();
    void Hide();
    void OnMedalClick();

private:
    void OnUpdate() override;
    bool isAnimating = false;
    Tween hiding; // by itself
    double closedAt = -1;
};

}
