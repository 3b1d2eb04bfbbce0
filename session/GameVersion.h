#pragma once

#include <string>

namespace ORVO {

// Whether a build of this version still may play: compared number by number. What isn't three numbers
// passes.
bool IsNewEnoughVersion(const std::string& version, const std::string& minimum);

}
