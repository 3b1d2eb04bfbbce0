#pragma once

#include "base/Point.h"
#include "platform/Drawing.h"

#include <array>
#include <vector>

namespace ORVO::Match3 {

// What a cell is for the floor. The last two are only conditions of rules.
enum class Match3TileType { Empty, Tile, Water, Any, NotSame };

// The floor of the board, below everything that stands on it. It is painted by rules from the kinds of the
// cells, with a border of one cell around the board, where its rim lies.
class Match3TileGrid : public Component {
public:
    Ref<Tilemap> TileTilemap;
    const Tilemap::TileAsset* Match3TileAsset = nullptr;

    void ResizeTypeGrid(Point size); // all cells become empty
    void PaintTileType(Point cell, Match3TileType type);
    Match3TileType GetTileType(Point cell) const; // empty outside of the board
    void Fill();                                  // with the asset, and chooses every picture

    static Match3TileGrid& Build(SceneObject& parent);

private:
    Point gridSize;
    std::vector<Match3TileType> types;
};

// Chooses the picture of a cell by what lies around it: the first of its rules that fits.
class Match3Tile : public Tilemap::TileAsset {
public:
    struct Rule {
        // Row by row from the upper left to the lower right, the cell itself in the middle.
        std::array<Match3TileType, 9> Neighbors{};
        Look Shows;
        const Sprite* Odd = nullptr; // on every second cell, where two shades take turns
    };
    std::vector<Rule> TilingRules;
    const Sprite* DefaultSprite = nullptr; // of the second question

    Look Choose(const Tilemap& map, int x, int y) const override;
    // By the four direct neighbours alone – above, left, right, below – for what joins up with its like.
    const Sprite* GetSpriteDirectNeighbours(const std::array<Match3TileType, 4>& neighbours) const;
};

}
