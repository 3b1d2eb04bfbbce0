#pragma once

#include "story/people/Character.h"

#include <string>
#include <string_view>
#include <vector>

namespace ORVO {

class AnimatorController;
class Clip;

// What people can do with their bodies and faces, by the words with which the scenes ask for it: "Nora waves,
// happy". Every figure has the same joints, so that everybody can do everything; some do it in their own way.
namespace Gestures {

std::vector<std::string> Names();                                    // of what they do with their bodies
ClipPointer Body(std::string_view name);                             // none when unknown
ClipPointer Own(const std::string& figure, const ClipPointer& body); // as that one does it
bool IsWork(const Clip& body); // done once it counts as done, and yet it goes on until something else comes
ClipPointer Face(std::string_view name);
// The same face while its owner speaks.
ClipPointer Speaking(std::string_view face);
// What a clip leaves behind when it has ended; none: whatever its owner does by default.
ClipPointer Afterwards(const Clip& clip);
// What is wrong in a text like assets/story/gestures.txt, by its lines.
std::vector<std::string> Problems(const std::string& text);

// Two states that take turns, so that each clip can blend into the next, and one for the time between them.
const std::shared_ptr<const AnimatorController>& Controller();

}

}
