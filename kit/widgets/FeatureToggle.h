#pragma once

#include "platform/SceneObject.h"

namespace ORVO {

// Shows an object only while a feature is switched on at the backend.
class FeatureToggle : public Component {
public:
    std::string ToggleKey;
    Ref<SceneObject> TargetObject;

    void ApplyToggle();

protected:
    void OnCreate() override;
};

}
