#pragma once

#include "platform/SceneObject.h"

namespace ORVO {

// Plays the story by itself, so that testers get through a chapter quickly: does one task after the other,
// with money from nowhere, and skips what is said. It stops when the world is left.
class AutoPlayStory : public Component {
public:
    static Ref<AutoPlayStory> Instance;
    static void Toggle();

protected:
    void OnCreate() override { Instance = this; }
    void OnUpdate() override;

private:
    void FindNewTask();
    void SkipStuff();
    float timeOutTimer = 0;
};

}
