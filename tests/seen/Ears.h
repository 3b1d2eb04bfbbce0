#pragma once

#include "platform/Audio.h"
#include "platform/Ref.h"

#include <string>
#include <vector>

namespace ORVO {

// Hears what begins to sound, from their making on. All kept texts hear with them. Left out is the air, and
// what only those hear who are near it: birds and brooks, by chance.
class Ears : public Tracked {
public:
    Ears();

    struct Sound {
        std::string Name;      // as designers call it: "board/match"
        const AudioClip* Clip; // which of its clips
        Ref<const AudioSource> From;
    };
    std::vector<Sound> Listen(); // since the last time

private:
    std::vector<Sound> heard;
};

}
