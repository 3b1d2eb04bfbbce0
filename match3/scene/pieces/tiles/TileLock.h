#pragma once

#include "match3/model/TileInternal.h"

#include <memory>

namespace ORVO::Match3 {

class LevelInternal;

// Keeps tiles out of moves and drops while something is shown on them, and gives back exactly the locks
// that it took, at the latest when its last copy goes. So it can go into a routine or a callback.
class TileLock {
public:
    TileLock() = default;
    TileLock(LevelInternal& level, TileList tiles); // a tile that is listed twice is locked twice
    TileLock(LevelInternal& level, TileInternal& tile) : TileLock(level, TileList{&tile}) {}

    void Release();
    bool Held() const { return hold && hold->Level; }

private:
    struct Hold {
        ~Hold() { Release(); }
        void Release();
        std::shared_ptr<LevelInternal> Level; // its tiles stay as long as somebody locks them
        TileList Tiles;
    };
    std::shared_ptr<Hold> hold;
};

}
