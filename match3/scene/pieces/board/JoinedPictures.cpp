/*
 * Builds the sixteen rules that choose a picture by which of the four sides are joined, once for
 * each name, and hands out the same set from then on.
 */
#include "match3/scene/pieces/board/JoinedPictures.h"

#include "base/Text.h"
#include "match3/scene/pieces/board/Match3TileGrid.h"

#include <map>

namespace ORVO::Match3 {

const Match3Tile& JoinedPictures(const std::string& name) {
    static std::map<std::string, Match3Tile> known;
    // Entries of a map stay where they are when others are added, so references given out earlier
    // remain valid.
    auto [place, isNew] = known.try_emplace(name);
    Match3Tile& tile = place->second;
    if (!isNew)
        return tile;
    for (int mask = 0; mask < 16; ++mask) {
        auto side = [&](int bit) { return mask & bit ? Match3TileType::Tile : Match3TileType::Empty; };
        Match3Tile::Rule& rule = tile.TilingRules.emplace_back();
        // Corners don't matter. Mask 6 is 2 + 4: right and below must be joined, above and left
        // must be empty.
        rule.Neighbors.fill(Match3TileType::Any);
        rule.Neighbors[1] = side(1);
        rule.Neighbors[5] = side(2);
        rule.Neighbors[7] = side(4);
        rule.Neighbors[3] = side(8);
        rule.Shows.Picture = Sprites::Get(Format("{0}-{1}", name, mask));
    }
    // The first rule is mask 0, the picture with no side joined.
    tile.DefaultSprite = tile.TilingRules.front().Shows.Picture;
    return tile;
}

}
