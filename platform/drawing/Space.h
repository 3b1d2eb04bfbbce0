#pragma once

#include "platform/Interface.h"

namespace ORVO {

// What something leaves behind stays where it was in the world; in a canvas it moves along with that.
inline SceneObject* SpaceOf(const Component& component) {
    const Canvas* canvas = component.Object().GetInParents<Canvas>();
    return canvas ? &canvas->Object() : nullptr;
}

}
