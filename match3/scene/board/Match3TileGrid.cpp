/*
 * Stores a type for each cell of the board and picks a cell's picture by comparing its
 * surroundings with a list of rules. ResizeTypeGrid comes before painting, as it sets the size
 * that every index depends on and empties all cells.
 */
#include "match3/scene/board/Match3TileGrid.h"

namespace ORVO::Match3 {

void Match3TileGrid::ResizeTypeGrid(Point size) {
    gridSize = size;
    types.assign(size.X * size.Y, Match3TileType::Empty);
}

void Match3TileGrid::PaintTileType(Point cell, Match3TileType type) {
    // Cells lie column by column: in a grid 9 high, cell (2, 3) has index 2 * 9 + 3 = 21.
    types.at(cell.X * gridSize.Y + cell.Y) = type;
}

Match3TileType Match3TileGrid::GetTileType(Point cell) const {
    bool inside = cell.X >= 0 && cell.Y >= 0 && cell.X < gridSize.X && cell.Y < gridSize.Y;
    return inside ? types[cell.X * gridSize.Y + cell.Y] : Match3TileType::Empty;
}

void Match3TileGrid::Fill() {
    TileTilemap->ClearAll();
    // Goes one cell beyond the board on all sides; GetTileType answers Empty out there.
    for (int x = -1; x <= gridSize.X; ++x)
        for (int y = -1; y <= gridSize.Y; ++y)
            TileTilemap->SetTile(x, y, Match3TileAsset);
    TileTilemap->RefreshAll();
}

Tilemap::TileAsset::Look Match3Tile::Choose(const Tilemap& map, int x, int y) const {
    const Match3TileGrid& grid = *map.Get<Match3TileGrid>();
    std::array<Match3TileType, 9> around;
    // Row by row from the upper left: 0 is (x - 1, y + 1), 4 the cell itself, 5 is (x + 1, y).
    for (int i = 0; i < 9; ++i)
        around[i] = grid.GetTileType({x + i % 3 - 1, y + 1 - i / 3});
    auto fits = [&](const Rule& rule) {
        for (int i = 0; i < 9; ++i) {
            Match3TileType wanted = rule.Neighbors[i];
            if (wanted == Match3TileType::NotSame ? around[i] == around[4]
                                                  : wanted != Match3TileType::Any && around[i] != wanted)
                return false;
        }
        return true;
    };
    for (const Rule& rule : TilingRules)
        if (fits(rule))
            return rule.Shows;
    return TilingRules.at(0).Shows;
}

const Sprite* Match3Tile::GetSpriteDirectNeighbours(const std::array<Match3TileType, 4>& neighbours) const {
    for (const Rule& rule : TilingRules) {
        bool fits = true;
        for (int i = 0; i < 4; ++i) {
            // Entries 1, 3, 5 and 7 are the cells above, left, right and below, so neighbours must
            // come in that order.
            Match3TileType wanted = rule.Neighbors[2 * i + 1];
            fits &= wanted == Match3TileType::Any || wanted == neighbours[i];
        }
        if (fits)
            return rule.Shows.Picture;
    }
    return DefaultSprite;
}

}
