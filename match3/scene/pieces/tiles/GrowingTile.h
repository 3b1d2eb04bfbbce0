#pragma once

#include "match3/scene/pieces/tiles/Tile.h"
#include "platform/Busy.h"

namespace ORVO::Match3 {

// A plant that no piece can stand on. Matches beside it make it grow; when it is full it throws fruit onto
// other tiles, which become pieces of its colour.
class GrowingTile : public Tile {
public:
    void Setup(Match3::TileInternal& tile) override;
    void IncreaseStage() override;
    void SpawnBlocks(const std::vector<VisualTile*>& targets) override;

    bool TryToThrow(); // true when there was room
    void ReleaseInput() { input.Release(); }

protected:
    void ListClipEvents(ClipEvents& events) override;

private:
    void ShowStage(int stage);
    int currentStage = 0;
    BusyCounter::Guard triggered, input;
};

}
