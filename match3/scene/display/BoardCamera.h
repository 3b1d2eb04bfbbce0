#pragma once

#include "platform/SceneObject.h"

namespace ORVO::Match3 {

// Sits on the level's camera. Board and bars always fit, also into a window that has just been made narrow.
class BoardCamera : public Component {
protected:
    void OnLateUpdate() override;
};

}
