#pragma once

#include "platform/SceneObject.h"

#include <string>

namespace ORVO {

// Shows an object only while its switch in `assets/data/title/Globals.json` is on. It may lie on another one,
// which stays.
class FeatureToggle : public Component {
public:
    std::string ToggleKey;
    Ref<SceneObject> TargetObject;

    void ApplyToggle();
    static void ForceApply(); // to all: the login has brought the switches

protected:
    void OnCreate() override { ApplyToggle(); }
};

}
