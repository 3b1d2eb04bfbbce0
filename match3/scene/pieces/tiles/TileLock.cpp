/*
 * Copies of a lock share one Hold. Clearing its level marks the locks as given back, so a second
 * release, or the destructor after it, does nothing.
 */
#include "match3/scene/pieces/tiles/TileLock.h"

#include "match3/model/LevelInternal.h"

namespace ORVO::Match3 {

TileLock::TileLock(LevelInternal& level, TileList tiles) : hold(std::make_shared<Hold>()) {
    hold->Level = level.shared_from_this();
    hold->Tiles = std::move(tiles);
    for (TileInternal* tile : hold->Tiles)
        tile->AddLock();
}

void TileLock::Release() {
    if (hold)
        hold->Release();
}

void TileLock::Hold::Release() {
    if (!Level)
        return;
    for (TileInternal* tile : Tiles)
        tile->RemoveLock();
    // Comes last, as it may free the level together with the tiles.
    Level = nullptr;
}

}
