#pragma once

#include "platform/SceneObject.h"

namespace ORVO {

// Takes the colours out of a piece of the interface that can't be had yet. There is no way back: whoever
// wants the colours again builds the piece anew.
class GrayScaleUI : public Component {
public:
    bool Pictures = true, Texts = true;
    bool DisableParticleSystems = false;

    void SetGrayScale();
};

}
