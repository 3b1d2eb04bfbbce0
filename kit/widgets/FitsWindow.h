#pragma once

#include "platform/SceneObject.h"
#include "platform/Tween.h"

namespace ORVO {

// An upright window has fewer units across than others, so that all can be read there. What needs more of
// them is smaller in it.
class FitsWindow : public Component {
public:
    float Width = 0;    // that it needs
    bool Fills = false; // all of the window, also when it is smaller: it then has more room inside

    // As wide as that, or as the window.
    static SceneObject& Fill(SceneObject& canvas, std::string name, float width);
    void Need(float width, double within = 0); // from now on

protected:
    void OnCreate() override;

private:
    void Fit();
    float fitting = 1;
    Tween growing;
};

}
