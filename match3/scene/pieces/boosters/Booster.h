#pragma once

#include "match3/scene/pieces/blocks/Block.h"
#include "match3/scene/pieces/tiles/TileLock.h"

namespace ORVO::Match3 {

// A sweet that blows up what lies around it: lollipop, ice cream, doughnut and cupcake, by the radius of
// their blast from 1 to 4.
class Booster : public Block {
public:
    int Radius = 1;
    float BlastSpeed = 10; // cells a second: its wave has to be over when its place fills
    float ShockWaveStrength = 0.5f, ShockWaveRadius = 0.5f; // of the ripple on the screen

    bool IsPooled() const override { return true; }
    void Appear() override;
    void Recycle() override;
    void Explode(LevelInternal& level, TileInternal* newBoosterTile) override;
    void PlayDestroyAnimation() override;
    void OnBlockOnTile(Tile& tile) override;

protected:
    void ListClipEvents(ClipEvents& events) override;

private:
    void OnBoosterSpawnAnimationEnd();
    bool spawning = false;
    TileLock spawnLock; // nothing moves or fires it until it has appeared
};

}
