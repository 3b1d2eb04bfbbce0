#pragma once

#include "platform/SceneObject.h"

namespace ORVO {

// Its object is the picture of a pool of light on the ground. What stands there, in the look World, is seen
// in that light, whatever the ambient colour is.
class Lamp : public Component {
protected:
    void OnEnable() override;
    void OnDisable() override;
};

}
