#pragma once

#include "platform/SceneObject.h"
#include "platform/Tween.h"

namespace ORVO {

class Image;

// Dims what lies behind a dialog.
class Overlay : public Component {
public:
    float VisibleAlphaStrength = 0.5f;
    float FadeTime = 0.5f;

    void Show();
    void Hide();

protected:
    void OnCreate() override;

private:
    Image& Dim() const;
    Sequence fade;
};

}
