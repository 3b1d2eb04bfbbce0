#pragma once

#include "match3/model/ScoreMove.h"
#include "match3/scene/pieces/blocks/Block.h"
#include "match3/scene/pieces/tiles/TileLock.h"
#include "platform/Busy.h"

#include <memory>
#include <vector>

namespace ORVO {

class ParticleSystem;

}

namespace ORVO::Match3 {

// A firefly. Swapped with a piece it sends a spark to every piece of that colour, and when all have arrived
// it takes them all at once.
class ColorBooster : public Block {
public:
    Ref<SceneObject> BodyGlow; // in the colour that it was set off with

    // From the colour bar to its tile.
    void SpawnFromUI(Tile& tile);
    bool Triggering() const { return triggering; }
    // Leaves the tiles alone that have just got a booster; `boostersToCome` are put on theirs after its hits.
    void Trigger(std::shared_ptr<ScoreMove> move, const ScoreMatch& match, const TileList& newBlockTiles,
                 OrderedMap<TileInternal*, int> boostersToCome);
    // Two that are swapped fly together, and clear the board.
    void TriggerDouble(ColorBooster& other, const ScoreMatch& match);

    void TriggerColorBooster(std::shared_ptr<ScoreMove> move, const ScoreMatch& match) override {
        Trigger(std::move(move), match, {}, {});
    }
    bool IsAt(const VisualTile& tile) const override;

protected:
    void OnUpdate() override;
    void OnDestroy() override;
    void ListClipEvents(ClipEvents& events) override;

private:
    struct Trail {
        Ref<SceneObject> Object;
        Ref<Tile> Target;
        Vec3 From, Bend; // its way is a bow
        float Flown = 0; // from 0 to 1

        bool FlyToTarget();
        void Arrive();
    };
    void Land();
    void SpawnTrail();
    bool FlyTrails(); // true when all are there
    Routine HitMatchedTiles();
    void SetLook(BlockColor color);

    enum class State { Idle, Spawning, Tagging, Exploding } state = State::Idle;
    bool triggering = false;
    Ref<Tile> targetTile; // while it flies there
    Ref<ParticleSystem> flyParticles;
    std::shared_ptr<ScoreMove> move;
    ScoreMatch match; // with its own tile first
    TileList newBlockTiles;
    OrderedMap<TileInternal*, int> boostersToCome;
    std::vector<Trail> trails;
    std::size_t spawnIterator = 1; // of the next target
    float spawnTimer = 0;
    TileLock lock;
    BusyCounter::Guard input, busy;
};

}
