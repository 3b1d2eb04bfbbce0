#pragma once

#include <string>

namespace ORVO {

// "Match3": the scene in which levels are played.
void RegisterMatch3Scene();
namespace Match3 {
void BuildMatch3Scene();
}

// Plays the level of that file as the editor tests one. The game ends with it.
void PlayLevelFile(const std::string& path);

}
