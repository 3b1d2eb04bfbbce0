#pragma once

#include "match3/scene/pieces/blocks/Block.h"
#include "platform/Busy.h"

namespace ORVO::Match3 {

// Sends up to three rockets when it is matched; the rules say where to.
class Firework : public Block {
public:
    void PlayDestroyAnimation() override;
    void PlayDestroyAnimation(const VisualTile&) override { PlayDestroyAnimation(); }
};

// Steers towards its tile ever more surely, and hits it.
class FireworkRocket : public Component {
public:
    void Fire(Tile& target);

protected:
    void OnUpdate() override;

private:
    void Explode();
    Ref<Tile> target;
    float velocity = 3, angularVelocity = 0.01f;
    BusyCounter::Guard spawning;
};

}
