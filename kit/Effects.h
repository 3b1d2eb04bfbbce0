#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace ORVO {

class ParticleSystem;
class SceneObject;

// Dust, sparks, crumbs: small pictures that fly, by their names in assets/effects/particles.txt.
namespace Effects {

bool Has(std::string_view name);
// Below an object. It plays when it is told to, or at once when it goes on for as long as it is there.
ParticleSystem& Add(SceneObject& parent, std::string_view name);
std::vector<std::string> Problems(std::string_view text); // of such a file, by its lines

}

}
