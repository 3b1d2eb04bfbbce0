#pragma once

#include "match3/model/TileInternal.h"
#include "match3/scene/pieces/board/Match3AssetsList.h"
#include "match3/scene/pieces/tiles/TileLock.h"
#include "platform/Busy.h"
#include "platform/Ref.h"
#include "platform/SceneObject.h"

namespace ORVO::Match3 {

class Match3Game;
class Tile;

// A tool that the player uses on the board without spending a move. It is made for one use, shows itself at
// work, and goes.
class Powerup : public Component {
public:
    // `tileFrom` is the glove's other tile. False when it can't be used there: it has gone already.
    virtual bool Activate(TileInternal& tile, TileInternal* tileFrom) = 0;
    Ref<Match3Game> Game;

protected:
    void Finish(); // lets the board settle
};

// 0 shears, 1 rake, 2 glove.
const std::vector<Match3Asset>& PowerupTemplates();
bool ActivatePowerup(Match3Game& game, int index, TileInternal& tile, TileInternal* tileFrom);

// The shears take one hit at whatever lies on a tile.
class PowerupSingleTile : public Powerup {
public:
    static bool CanHit(const TileInternal& tile);
    bool Activate(TileInternal& tile, TileInternal* tileFrom) override;

private:
    Routine Cut(Ref<Tile> tile, TileLock lock);
};

// The rake sweeps the whole row of a tile, and then its whole column.
class PowerupRake : public Powerup {
public:
    bool Activate(TileInternal& tile, TileInternal* tileFrom) override;

private:
    Routine Sweep(TileList row, TileList column);
    Routine Sweep(TileList path);
};

// The glove swaps two neighbours, whether or not that makes a match.
class PowerupGlove : public Powerup {
public:
    bool Activate(TileInternal& tile, TileInternal* tileFrom) override;

private:
    Routine Swap(Ref<Tile> from, Ref<Tile> to, TileLock lock);
};

}
