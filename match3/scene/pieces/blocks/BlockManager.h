#pragma once

#include "match3/model/BlockInternal.h"

#include <map>
#include <vector>

namespace ORVO {

class Template;

}

namespace ORVO::Match3 {

class Block;
class BoardHost;

// Makes the view of every block. Pieces and boosters come and go all the time: it takes theirs back and
// hands them out again, the last one first.
class BlockManager {
public:
    explicit BlockManager(BoardHost& host) : host(host) {}

    // Hidden until it enters the board, or to be seen at once. None when no template shows it.
    Block* Create(const BlockInternal& block, bool instantSpawn = false);
    // False when it is of a kind that isn't kept.
    bool Store(Block& block);

    // Puts a new block on a tile, in place of the one that lies there, inside the bubble if there is one.
    // `flewIn`: it has been seen on its way there, and just lies down.
    Block* Place(TileInternal& tile, const BlockInternal& made, bool flewIn = false);
    void PlaceBooster(TileInternal& tile, int radius);
    // On a tile where they do no harm. False when there is none.
    bool CreateBoosterOnRandomTile(int radius);
    bool CreateColorBooster();
    bool SendColorBooster(); // it flies in from the colour bar, and is on the board when it gets there

private:
    TileInternal* FindColorBoosterTile();
    BoardHost& host;
    std::map<const Template*, std::vector<Block*>> pools; // inactive ones below the board
};

}
