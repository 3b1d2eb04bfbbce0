#pragma once

#include "platform/SceneObject.h"

namespace ORVO {

// Holds what stands at the edges of the screen and has to be seen and reached. It keeps clear of a phone's
// notch, and leaves as much at the other side.
class SafeArea : public Component {
public:
    static SceneObject& Build(SceneObject& canvas);

protected:
    void OnCreate() override;

private:
    void Fit();
};

}
