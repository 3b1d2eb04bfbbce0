#pragma once

#include "platform/SceneObject.h"

#include <functional>

namespace ORVO {

// The badges of the running events, at the side of the dialogs before and after a level.
class LiveOpsEventsBadgesPanel : public Component {
public:
    void ActivateIfNeeded() {}
    void Close() {}
    void SetInteractive(bool /*interactive*/) {}
    void PlayProgressAnimation() {}
    // What the level has reached is handed out; then the level's end goes on.
    void PlayRewardAnimation(const std::function<void()>& completed) { completed(); }
};

}
