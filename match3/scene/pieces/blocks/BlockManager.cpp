/*
 * Gives the blocks of the rules their views on the board and keeps removed views for later use.
 * Create turns a block into an id, finds the template for it, and takes a view from that
 * template's pool or copies a new one. Store returns a view to the pool it was made for, which
 * closes the circle. Place links a new block, its view and the tile, while the booster methods
 * first let the rules choose a tile and then use Place, or Create alone when the booster flies in.
 */
#include "match3/scene/pieces/blocks/BlockManager.h"

#include "base/Choice.h"
#include "match3/model/Spawning.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/board/Match3AssetsList.h"
#include "match3/scene/pieces/board/PieceColors.h"
#include "match3/scene/pieces/boosters/ColorBooster.h"
#include "match3/scene/pieces/overlays/Blocker.h"
#include "match3/scene/pieces/overlays/Bubble.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "platform/Animator.h"
#include "session/Match3GameData.h"

namespace ORVO::Match3 {

Block* BlockManager::Create(const BlockInternal& block, bool instantSpawn) {
    std::string id = GetBlockId(block);
    // Only the id changes, not the block: it stays red for the rules and merely gets another
    // template, and so another pool.
    if (id == "Red" && IsRedAChilli(host.Board().Settings->Difficulty))
        id = "Red_Spicy";
    const Template* asset = Match3AssetsList::Instance().GetBlockAsset(id);
    if (!asset)
        return nullptr;

    Block* view;
    if (auto& pool = pools[asset]; !pool.empty()) {
        view = pool.back();
        pool.pop_back();
        view->OnReUse(instantSpawn);
    } else {
        view = &asset->Copy<Block>(host.BlockObjectParent.Get());
        // Store uses this as the key of the pool and turns away a view without it.
        view->MadeFrom = asset;
        view->VisualsChild->SetActive(instantSpawn);
    }
    // Pooled views pass through here too, so that nothing of their former block stays on show.
    view->Show(block);
    if (block.Ice > 0)
        if (Blocker* ice = Blocker::Create("Ice", block.Ice))
            view->SetIce(*ice);
    return view;
}

bool BlockManager::Store(Block& block) {
    if (!block.IsPooled() || !block.MadeFrom)
        return false;
    block.ReturnToBoard();
    block.VisualsChild->SetActive(false);
    block.Object().SetActive(false);
    pools[block.MadeFrom].push_back(&block);
    return true;
}

Block* BlockManager::Place(TileInternal& tile, const BlockInternal& made, bool flewIn) {
    Tile& place = ViewOf(tile);
    if (place.Bubble)
        place.Bubble->ResetLinkedBlock();
    // The old view has to go before the new block takes over the tile.
    if (place.Block)
        place.Block->SafeDestroy(0);
    BlockInternal* block = host.Board().Blocks.New(made);
    tile.SetBlock(block);
    Block* view = Create(made, true);
    if (!view)
        return nullptr;
    // Block and view point at each other before the view is set on the tile, so whatever runs
    // there can go from one to the other.
    block->Block = view;
    view->SetBlockInternal(block);
    if (!flewIn)
        view->Appear();
    view->SetBlockOnTile(place);
    if (place.Bubble)
        place.Bubble->AssignBlockToBubble(*view);
    return view;
}

void BlockManager::PlaceBooster(TileInternal& tile, int radius) {
    Place(tile, {BlockType::Booster, false, 0, radius});
}

bool BlockManager::CreateBoosterOnRandomTile(int radius) {
    TileList tiles = GetPossibleBoosterSpawnTiles(host.Board());
    if (tiles.empty())
        return false;
    PlaceBooster(*DrawFrom(host.Board().Attempt->Random, tiles), radius);
    return true;
}

// The rules have it there at once.
TileInternal* BlockManager::FindColorBoosterTile() {
    TileInternal* tile = SpawnColorBooster(host.Board());
    if (tile)
        Match3GameData::Stats->CountSpawned(*tile->GetBlock());
    return tile;
}

bool BlockManager::CreateColorBooster() {
    TileInternal* tile = FindColorBoosterTile();
    if (tile)
        Place(*tile, *tile->GetBlock());
    return tile;
}

bool BlockManager::SendColorBooster() {
    TileInternal* tile = FindColorBoosterTile();
    if (!tile)
        return false;
    // The piece that it replaces is to be seen until it lands.
    BlockInternal* block = tile->GetBlock();
    // Unlike Place, this makes no second block: the view is linked to the one that the rules have
    // put on the tile. The cast holds as long as the template for this block builds a
    // ColorBooster.
    auto* view = static_cast<ColorBooster*>(Create(*block, true));
    block->Block = view;
    view->SetBlockInternal(block);
    view->SpawnFromUI(ViewOf(*tile));
    return true;
}

}
