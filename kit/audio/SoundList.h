#pragma once

#include "kit/audio/AudioAsset.h"

#include <map>
#include <memory>

namespace ORVO {

using SoundList = std::map<std::string, std::unique_ptr<AudioAsset>, std::less<>>;

// A text as in assets/sounds/effects.txt. What can't be read is named in the log, and left out.
SoundList ReadSounds(const std::string& text);

}
