/*
 * Makes the views of a level from its model, and takes them away again. Building goes over the
 * grid several times: first a view for each tile with its ground, walls and ropes, then blocks,
 * blockers, bubbles and bunnies, then the objects that span tiles. The model's link to its view,
 * set in Setup, is what the later passes go by. Clearing goes the other way and needs the board to
 * be still the old one, with a view on each tile.
 */
#include "match3/scene/play/BoardBuilder.h"

#include "base/Contains.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/blocks/BlockManager.h"
#include "match3/scene/pieces/board/Match3AssetsList.h"
#include "match3/scene/pieces/board/Match3TileGrid.h"
#include "match3/scene/pieces/boosters/BoomBox.h"
#include "match3/scene/pieces/collectables/Bunny.h"
#include "match3/scene/pieces/collectables/GardenHose.h"
#include "match3/scene/pieces/overlays/Bubble.h"
#include "match3/scene/pieces/overlays/HiddenObject.h"
#include "match3/scene/pieces/overlays/LilyPad.h"
#include "match3/scene/pieces/overlays/Rope.h"
#include "match3/scene/pieces/overlays/TableCloth.h"
#include "match3/scene/pieces/overlays/TileOverlay.h"
#include "match3/scene/pieces/tiles/Tile.h"

#include <algorithm>

namespace ORVO::Match3 {

namespace {

class BoardBuilder {
public:
    BoardBuilder(BoardHost& game, Match3TileGrid& floor) : game(game), floor(floor), level(game.Board()) {}

    // Later steps look at what the earlier ones have put there: a fly trap takes the block of its tile, a
    // bubble attaches to it, ropes and hoses join their neighbours.
    void Build() {
        // The floor needs its size before CreateTile paints on it, and is filled at the end, when
        // every tile has been painted.
        floor.ResizeTypeGrid(level.Settings->LevelDimensions);
        for (TileInternal& tile : level.Grid)
            CreateTile(tile);
        // A pass of its own, so that all tiles have their views before the first piece is put on
        // one.
        for (TileInternal& tile : level.Grid)
            AddContents(tile);
        // Both ends have to lie on the grid, as they are used without a check.
        for (const auto& [entry, exit] : level.Settings->WormHolesByEntry) {
            ViewOf(*level.Grid.At(entry)).AddTeleport(false);
            ViewOf(*level.Grid.At(exit)).AddTeleport(true);
        }
        AddObjects();
        floor.Fill();
    }

private:
    // Gives null when there is no such template, and callers then leave that part out.
    template<class View> View* Create(const char* id, SceneObject& parent) {
        const Template* asset = assets.GetAsset(id);
        return asset ? &asset->Copy<View>(&parent) : nullptr;
    }

    void CreateTile(TileInternal& tile) {
        // The first match wins, so a water tile is never looked at as a tunnel or a growing tile.
        const char* id = tile.IsWaterTile()     ? "water"
                         : tile.IsTunnelTile()  ? "tunnel_water"
                         : tile.IsGrowingTile() ? "growing"
                                                : "tile";
        // Unlike other templates this one is not checked, so all four ids have to stay registered.
        // The copy is taken as a Tile, whichever kind it is.
        Tile& view = assets.GetTileAsset(id)->Copy<Tile>(game.TileObjectParent.Get());
        // Has to come before the rest of this method, since ropes and ivy are given to a tile that
        // knows its model.
        view.Setup(tile);
        bool wet = tile.IsWaterTile() || tile.IsTunnelTile();
        // A tunnel is painted as water, because its bridge is a picture of the tile itself.
        floor.PaintTileType(tile.Location, wet ? Match3TileType::Water : Match3TileType::Tile);
        SceneObject& object = view.Object();
        if (tile.IsExit())
            if (const Template* exit = assets.GetAsset("Exit"))
                exit->Copy(&object);
        if (tile.LilyPad)
            if (LilyPad* pad = Create<LilyPad>("LilyPad", object))
                view.LilyPad = *pad;
        auto addWall = [&](const char* id) {
            if (const Template* wall = assets.GetWallAsset(id))
                wall->Copy(&object);
        };
        if (tile.TopWall)
            addWall("Wall_Top");
        if (tile.LeftWall)
            addWall("Wall_Left");
        // Tiles later in the grid have no view yet when a rope is set up here.
        AddRope(view, WallType::Left, tile.LeftRope);
        AddRope(view, WallType::Top, tile.TopRope);
        view.Stone = AddGround("Stone", object, tile.GetStone());
        view.Grass = AddGround("Grass", object, tile.GetGrass());
        if (tile.HasIvy())
            view.SetIvy(tile.GetIvy());
    }

    // With no layers or no template the reference stays empty, which LowerGrass and LowerStone
    // take as nothing to do.
    Ref<TileOverlay> AddGround(const char* id, SceneObject& tile, int layers) {
        TileOverlay* overlay = layers > 0 ? Create<TileOverlay>(id, tile) : nullptr;
        if (overlay)
            overlay->SetLayersAndImage(layers);
        return overlay;
    }

    void AddRope(Tile& tile, WallType side, int layers) {
        const Template* asset = assets.GetRopeAsset(side == WallType::Top ? "Rope_Top" : "Rope_Left");
        if (layers < 1 || !asset)
            return;
        Rope& rope = asset->Copy<Rope>(&tile.Object());
        (side == WallType::Top ? tile.TopRope : tile.LeftRope) = rope;
        // The tile already refers to the rope when its setup runs.
        rope.Setup(tile, side, layers);
    }

    void AddContents(TileInternal& tile) {
        Tile& view = ViewOf(tile);
        BlockInternal* block = tile.GetBlock();
        if (Block* made = block ? game.BlockManager->Create(*block, true) : nullptr) {
            // Model and view are linked both ways before the block goes onto its tile, so that it
            // knows what it is by then.
            block->Block = made;
            made->SetBlockInternal(block);
            made->SetBlockOnTile(view);
        }
        // Spawned in the order of the model, which the tile's own list then keeps.
        for (BlockerInternal* blocker : tile.GetBlockers())
            view.SpawnBlocker(*blocker);
        if (BubbleInternal* bubble = tile.GetBubble())
            if (const Template* asset = assets.GetBlockerAsset("Bubble")) {
                Bubble& made = asset->Copy<Bubble>(game.BlockObjectParent.Get());
                // Linked to its model before it is put on the tile, as with the block.
                made.Link(*bubble);
                made.SetBubbleOnTile(view);
            }
        if (BunnyInternal* bunny = tile.GetBunny())
            if (const Template* asset = assets.GetBlockAsset("Bunny"))
                asset->Copy<Bunny>(game.BlockObjectParent.Get()).Setup(view, *bunny);
    }

    // Cells outside the grid are left out, so the result can be shorter than the list of cells.
    std::vector<Ref<Tile>> ViewsOf(const std::vector<Point>& cells) const {
        std::vector<Ref<Tile>> tiles;
        for (Point cell : cells)
            if (const TileInternal* tile = level.Grid.At(cell))
                tiles.push_back(ViewOf(*tile));
        return tiles;
    }

    void AddObjects() {
        SceneObject& parent = *game.BlockObjectParent;
        for (const TileList& hidden : level.HiddenObjects) {
            std::vector<Ref<Tile>> tiles;
            for (const TileInternal* tile : hidden)
                tiles.push_back(ViewOf(*tile));
            if (HiddenObject* object = Create<HiddenObject>("HiddenObject", parent))
                object->SetOnTiles(tiles);
        }
        // The model has no list of boxes to go through here, so they are gathered from the tiles.
        // A box over four tiles turns up four times, but is remembered at the first and gets one
        // view.
        std::vector<const BoomBoxInternal*> boxes;
        for (const TileInternal& tile : level.Grid)
            if (const BoomBoxInternal* box = tile.GetBoomBox(); box && !Contains(boxes, box)) {
                boxes.push_back(box);
                if (BoomBox* view = Create<BoomBox>("BoomBox", parent))
                    view->SetOnTiles(ViewsOf(box->Tiles), level.Settings->BoomBoxColors, box->Colors);
            }
        // Each cloth is listed once already, so nothing has to be sorted out.
        for (TableClothInternal* cloth : level.TableCloths)
            if (TableCloth* view = Create<TableCloth>("TableCloth", parent))
                view->SetOnTiles(ViewsOf(cloth->Tiles), *cloth);
        // Runs last, when all blocks are in place, because the picture of a hose depends on what
        // lies beside it. The cast relies on the model: a block that says it is a garden hose must
        // have been made as one.
        for (const TileInternal& tile : level.Grid)
            if (Block* block = ViewOf(tile).Block.Get(); block && block->BlockInternal->IsGardenHose())
                static_cast<GardenHose*>(block)->SetImage();
    }

    BoardHost& game;
    Match3TileGrid& floor;
    LevelInternal& level;
    const Match3AssetsList& assets = Match3AssetsList::Instance();
};

}

void BuildBoard(BoardHost& game, Match3TileGrid& floor) { BoardBuilder(game, floor).Build(); }

// Empties the board in an order that matters: first the lists of running work, then what stands on
// the tiles, then the objects shared by several tiles, and the tiles themselves at the end, since
// the loop over the grid still needs them.
void ClearBoard(BoardHost& game) {
    // These still refer to items and tiles of the old board, and must not be worked on once the
    // views go.
    game.DroppingItems = {};
    game.DroppedTiles.clear();
    game.ActivatedGrowers.clear();
    auto remove = [](SceneObject* object) {
        object->SetActive(false); // it still knows the old board, and has one frame left
        object->Destroy();
    };
    std::vector<SceneObject*> shared; // each covers several tiles
    for (const TileInternal& tile : game.Board().Grid)
        ViewOf(tile).DestroyAllContents(shared);
    // Only now, after the whole grid, so that no tile is asked about a covering that is already
    // destroyed.
    std::for_each(shared.begin(), shared.end(), remove);
    // The parent of the blocks is not in this list: what lies there was removed tile by tile or as
    // a shared object.
    for (const Ref<SceneObject>& parent : {game.FishObjectParent, game.TileObjectParent}) {
        // Goes through a copy of the list, so that removing a child cannot disturb the loop.
        std::vector<SceneObject*> children = parent->Children();
        std::for_each(children.begin(), children.end(), remove);
    }
}

}
