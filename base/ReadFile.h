#pragma once

#include <string>

namespace ORVO {

// A whole file, by whatever path it is given. An `Error` names one that can't be read. For what lies in
// the game's own folders there are `Files` and `Assets` (platform/Files.h).
std::string ReadFile(const std::string& path);

// A free name beside it, for what can't be read: somebody may still make sense of it.
std::string NameAside(const std::string& path, const char* why = ".damaged");

}
