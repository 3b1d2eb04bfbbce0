/*
 * Paints the floor by matching the surroundings of each cell against a list of rules. The size has
 * to be set first, then the kinds of the cells, and Fill comes last: it lays one shared asset on
 * the whole map, and that asset reads the kinds back from the grid beside the map when it chooses
 * a picture. Whatever lies outside of the board reads as empty, so the border is matched like the
 * rest.
 */
#include "match3/scene/pieces/board/Match3TileGrid.h"

#include "base/Text.h"
#include "match3/scene/pieces/board/AssetTemplates.h"

namespace ORVO::Match3 {

namespace {

using Kind = Match3TileType;

// Clockwise from above; the corners follow the sides from the upper right on.
constexpr int SidePlaces[] = {1, 5, 7, 3}, CornerPlaces[] = {2, 8, 6, 0};

// Pictures that are named by the sum of the sides (1 to 8) and corners (16 to 128) where `set` lies. A
// corner counts only when both sides beside it are set, or neither is: `besideCorner`.
void AddOutline(Match3Tile& floor, const char* name, Kind centre, Kind set, Kind unset, bool besideCorner) {
    // Bit i is a side, bit 4 + i the corner between it and the next side. For water, mask 3 (above
    // and right) wants something else in the upper right corner, and mask 19 wants water there
    // too.
    for (int mask = 0; mask < 256; ++mask) {
        Match3Tile::Rule rule;
        rule.Neighbors.fill(Kind::Any);
        rule.Neighbors[4] = centre;
        bool possible = true;
        for (int i = 0; i < 4; ++i) {
            bool side = mask & 1 << i, next = mask & 1 << (i + 1) % 4, corner = mask & 16 << i;
            rule.Neighbors[SidePlaces[i]] = side ? set : unset;
            if (side == besideCorner && next == besideCorner)
                rule.Neighbors[CornerPlaces[i]] = corner ? set : unset;
            else
                possible &= !corner;
        }
        // A corner that does not count stays Any, so its mask would only repeat another rule. The
        // empty cell with nothing around it is the first rule of BoardFloor already.
        if (!possible || (centre == Kind::Empty && mask == 0))
            continue;
        rule.Shows.Picture = Sprites::Get(Format("{0}-{1}", name, mask));
        floor.TilingRules.push_back(rule);
    }
}

const Match3Tile& BoardFloor() {
    static const Match3Tile floor = [] {
        Match3Tile floor;
        // Its kinds start as Empty, so it asks for nine empty cells. Choose also falls back on it.
        floor.TilingRules.emplace_back(); // nothing far and wide
        // The reference holds only until the list grows, so this rule is finished before the
        // outlines are added.
        Match3Tile::Rule& tile = floor.TilingRules.emplace_back();
        tile.Neighbors.fill(Kind::Any);
        tile.Neighbors[4] = Kind::Tile;
        tile.Shows.Picture = Sprites::Get("floor/tile-1");
        tile.Odd = Sprites::Get("floor/tile-2");
        AddOutline(floor, "floor/water", Kind::Water, Kind::Water, Kind::NotSame, true);
        AddOutline(floor, "floor/rim", Kind::Empty, Kind::NotSame, Kind::Empty, false);
        return floor;
    }();
    return floor;
}

}

Match3TileGrid& Match3TileGrid::Build(SceneObject& parent) {
    auto& grid = parent.AddChild<Match3TileGrid>("TileGrid");
    grid.TileTilemap = grid.Object().Add<Tilemap>();
    grid.TileTilemap->Order = FloorOrder;
    grid.Match3TileAsset = &BoardFloor();
    return grid;
}

void Match3TileGrid::ResizeTypeGrid(Point size) {
    gridSize = size;
    types.assign(size.X * size.Y, Kind::Empty);
}

// Column by column: on a board 7 high, (2, 3) is entry 17. The cell has to lie on the board, as
// (2, 7) would be entry 21, which is (3, 0).
void Match3TileGrid::PaintTileType(Point cell, Kind type) { types.at(cell.X * gridSize.Y + cell.Y) = type; }

Kind Match3TileGrid::GetTileType(Point cell) const {
    bool inside = cell.X >= 0 && cell.Y >= 0 && cell.X < gridSize.X && cell.Y < gridSize.Y;
    return inside ? types[cell.X * gridSize.Y + cell.Y] : Kind::Empty;
}

void Match3TileGrid::Fill() {
    TileTilemap->ClearAll();
    // One cell further on each side: a board of 9 by 7 gets 11 by 9 cells.
    for (int x = -1; x <= gridSize.X; ++x)
        for (int y = -1; y <= gridSize.Y; ++y)
            TileTilemap->SetTile(x, y, Match3TileAsset);
    TileTilemap->RefreshAll();
}

Tilemap::TileAsset::Look Match3Tile::Choose(const Tilemap& map, int x, int y) const {
    const Match3TileGrid& grid = *map.Get<Match3TileGrid>();
    std::array<Kind, 9> around;
    // Y grows upwards, so entry 0 is (x - 1, y + 1) and entry 4 the cell itself.
    for (int i = 0; i < 9; ++i)
        around[i] = grid.GetTileType({x + i % 3 - 1, y + 1 - i / 3});
    auto fits = [&](const Rule& rule) {
        for (int i = 0; i < 9; ++i) {
            Kind wanted = rule.Neighbors[i];
            if (wanted == Kind::NotSame ? around[i] == around[4] : wanted != Kind::Any && around[i] != wanted)
                return false;
        }
        return true;
    };
    for (const Rule& rule : TilingRules)
        if (fits(rule)) {
            Look look = rule.Shows;
            if (rule.Odd && (x + y) % 2)
                look.Picture = rule.Odd;
            return look;
        }
    return TilingRules.at(0).Shows;
}

const Sprite* Match3Tile::GetSpriteDirectNeighbours(const std::array<Kind, 4>& neighbours) const {
    for (const Rule& rule : TilingRules) {
        bool fits = true;
        for (int i = 0; i < 4; ++i) {
            // Entries 1, 3, 5 and 7, in the order of the argument. The corners and the middle are
            // not asked about.
            Kind wanted = rule.Neighbors[2 * i + 1];
            fits &= wanted == Kind::Any || wanted == neighbours[i];
        }
        if (fits)
            return rule.Shows.Picture;
    }
    return DefaultSprite;
}

}
