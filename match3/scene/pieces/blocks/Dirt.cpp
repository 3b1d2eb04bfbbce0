/*
 * Picks the ground picture of a dirt block by which of its four neighbours are dirt lying exactly
 * one cell away. A change on the board redraws this block and its neighbours, while a falling
 * block redraws only itself on each update. A block that is being destroyed counts as gone for the
 * others.
 */
#include "match3/scene/pieces/blocks/Dirt.h"

#include "match3/model/BoardQueries.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/board/AssetTemplates.h"
#include "match3/scene/pieces/board/Match3TileGrid.h"
#include "match3/scene/pieces/tiles/Tile.h"

namespace ORVO::Match3 {

void Dirt::UpdateDirt(bool updateNeighbours) {
    if (!CurrentTile || !Host().HasBoard() || !DirtTileRules)
        return;
    std::array<Match3TileType, 4> joined{};
    auto neighbours = GetDirectNeighbourBlocks(Host().Board().Grid, *CurrentTile->TileInternal);
    for (int i = 0; i < 4; ++i) {
        auto* other = neighbours[i] ? dynamic_cast<Dirt*>(neighbours[i]->Block) : nullptr;
        if (!other || other->destroying)
            continue;
        // Only when it has come all the way.
        Vec3 way = other->Object().Position() - Object().Position();
        // Entries 0 and 3 lie above and below, 1 and 2 to the sides, so the distance is measured
        // along the matching axis.
        bool vertical = i == 0 || i == 3;
        // A neighbour at 1 or -1 joins; one that is still 1.4 away is 0.4 off and leaves the edge
        // open.
        if (std::abs(std::abs(vertical ? way.Y : way.X) - 1) < 0.001f)
            joined[i] = Match3TileType::Tile;
        // False ends it there: two neighbours would otherwise call each other without end.
        if (updateNeighbours)
            other->UpdateDirt(false);
    }
    ShowPicture(*DirtSpriteRenderer,
                destroying ? DirtTileRules->DefaultSprite : DirtTileRules->GetSpriteDirectNeighbours(joined));
}

void Dirt::OnUpdate() {
    if (BlockInternal && (BlockInternal->BlockState == BlockState::Falling ||
                          BlockInternal->BlockState == BlockState::AlmostThere))
        UpdateDirt(false);
}

void Dirt::PlayDestroyAnimation() {
    // Set before the update, so that the neighbours already close their edges towards this block.
    destroying = true;
    UpdateDirt(true);
    LayeredBlock::PlayDestroyAnimation();
}

}
