#pragma once

#include "platform/SceneObject.h"

namespace ORVO {

// What lies behind or over everything grows until windows of every shape are full of it. A picture keeps its
// own shape.
class CoversWindow : public Component {
protected:
    void OnUpdate() override;
};

}
