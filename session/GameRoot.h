#pragma once

#include "platform/SceneObject.h"

namespace ORVO {

// The game beyond its scenes. Whatever waits for an answer from outside, and must not end with the scene,
// belongs to it.
class GameRoot : public Component {
public:
    static Ref<GameRoot> Instance;

    // Back to a profile as on the first day, which the next login fills.
    static void ResetPlayer(bool wipeData);

    bool FinishedLoadStartLevel = false; // the next level has come; the world opens the doors then

protected:
    void OnLateUpdate() override;
    void OnPause(bool paused) override;
    void OnQuit() override;
    void OnDestroy() override;
};

}
