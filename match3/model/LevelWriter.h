#pragma once

#include "match3/model/LevelInternal.h"

namespace ORVO::Match3 {

// Writes a board back as a level, which then begins where the board stands: with the moves left and
// what the goals have got. Bunnies, the difficulty and what a table cloth has collected are left out.
LevelView WriteLevel(const LevelInternal& level);

// The words for a block and for a blocker; "" for blocks without one. A lawn mower and a lock are
// written with their number in the level.
std::string WriteBlock(const BlockInternal& block, int lawnMowerNumber = 0);
std::string WriteBlocker(const BlockerInternal& blocker, int lockNumber = 0);

// Writes one cell after the other, of a board or of what is still a design.
class CellWriter {
protected:
    void Add(std::string word) {
        if (!word.empty())
            words->push_back(std::move(word));
    }
    void AddLayers(const char* word, int layers) {
        if (layers > 0)
            Add(word + std::to_string(layers));
    }
    template<class Tile> void AddEdgesAndGround(const Tile& tile) {
        if (tile.LeftWall)
            Add("Wall_Left");
        if (tile.TopWall)
            Add("Wall_Top");
        AddLayers("Rope_Left_", tile.LeftRope);
        AddLayers("Rope_Top_", tile.TopRope);
        AddLayers("Grass_", tile.Grass);
        AddLayers("Stone_", tile.Stone);
    }

    std::vector<std::string>* words = nullptr; // of the present cell
};

}
