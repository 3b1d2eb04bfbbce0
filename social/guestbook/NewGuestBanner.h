#pragma once

#include "platform/SceneObject.h"

namespace ORVO {

// Tells at the end of a level that a guest waits for a room.
class NewGuestBanner : public Component {
public:
    void Show() {}
    void Hide() {}
};

}
