#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace ORVO {

class ParticleSystem;
class SceneObject;

// Dust, sparks, smoke: what can rise somewhere in the world, by the names that assets/world uses.
namespace WorldEffects {

std::vector<std::string> Names();
ParticleSystem* Add(SceneObject& parent, std::string_view name); // none when unknown

}

}
