#pragma once

#include "match3/model/ScoreMove.h"

namespace ORVO::Match3 {

// When nothing can be matched any more, the plain blocks change places until something can.

struct ShuffleableTiles {
    TileList ShuffleableBlocks;
    TileList ShuffleableBubbles; // with a bubble, which moves with its block
    TileList ShuffleableItems;   // all of them
};
ShuffleableTiles GetShuffleableTiles(LevelInternal& level);

// For each tile that got something, the tile from which it came.
struct ShuffledTiles {
    OrderedMap<TileInternal*, TileInternal*> ShuffledBlocks;
    OrderedMap<TileInternal*, TileInternal*> ShuffledBubbles;

    bool Empty() const { return ShuffledBlocks.Empty() && ShuffledBubbles.Empty(); }
};

// When a level begins. Leaves a board as it is that can't be helped.
void ShuffleStartingGridIfNeeded(LevelInternal& level);

// While it is played. Empty when there is nothing to do yet; none when no shuffle can help.
std::optional<ShuffledTiles> ShuffleGridIfNeeded(LevelInternal& level);

// Whether there are enough blocks of a colour and a straight run of tiles for them.
bool CanShuffleToNewLayout(const LevelInternal& level, const ShuffleableTiles& tiles);

// A shuffle that the player has bought: at least one, and until there is a move.
ShuffledTiles GetShuffledGrid(LevelInternal& level, const ShuffleableTiles& tiles);

}
