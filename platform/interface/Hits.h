#pragma once

#include "platform/SceneObject.h"

#include <vector>

namespace ORVO {

// Everything under a screen point that takes hits, nearest first: the interface from front to back,
// then colliders along the main camera's ray. What is being dragged comes last. Good until the next call.
const std::vector<SceneObject*>& FindHits(Vec2 screenPoint, const SceneObject* dragged);

}
