#pragma once

#include <string>

namespace ORVO {

class SceneObject;
class SpriteRenderer;

// The sun stands to the left behind the house, so every shadow falls to the lower right, from the feet of its
// thing.
namespace Shadows {

constexpr int Order = -500; // above the ground, below everything that stands on it

// Lays the picture's outline on the ground, if the atlas has one of it ("world/shade/tree").
void Cast(SpriteRenderer& picture);
bool IsShadow(const SceneObject& object); // it comes and goes with its thing, never by itself
// Below somebody who moves, as "world/shade/NAME" has them. It grows smaller while they are in the air, and
// shorter when they lie down.
void Follow(SceneObject& mover, const std::string& name = "somebody");

}

}
