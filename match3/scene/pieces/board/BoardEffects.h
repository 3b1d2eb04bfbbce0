#pragma once

#include "platform/SceneObject.h"

#include <array>

namespace ORVO {

class ParticleSystem;

}

namespace ORVO::Match3 {

// The short bursts of particles on the board. Each kind has its particle systems, which go to wherever they
// are needed: what is out stays behind. How they look is in assets/effects/particles.txt.
class BoardEffects : public Component {
public:
    enum Kind {
        Pop,       // a piece bursts into crumbs of its colour
        Splinters, // these come off what is hit
        Shards,
        Pebbles,
        Grass,
        Threads,
        Honey,
        Sparkle, // something good appears
        Blast,   // a booster goes off
        Wave,    // its ring, as large as what it hits
        Warp,    // something passes a wormhole
        Kinds
    };

    void Play(Kind kind, Vec3 place, Color color = {}, float size = 1);

    static BoardEffects& Build(SceneObject& parent);

private:
    std::array<Ref<ParticleSystem>, Kinds> systems;
};

}
