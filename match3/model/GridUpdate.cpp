#include "match3/model/GridUpdate.h"

#include "base/Choice.h"
#include "match3/model/BoardQueries.h"
#include "match3/model/Goals.h"
#include "match3/model/RefillColors.h"
#include "match3/model/Visuals.h"

#include <algorithm>

namespace ORVO::Match3 {

namespace {

// Plans where everything goes. The reserved block and bubble of a tile are what it will hold at the
// end of the drop, as far as the plan has come.
class DropPlan {
public:
    explicit DropPlan(LevelInternal& level) : level(level), grid(level.Grid) {}

    DroppedItems Make() {
        Reset();
        FreeBridges();
        if (hasBubbles)
            while (RaiseBubbles())
                ;
        while (DropBlocks())
            ;
        for (TileInternal& tile : grid) { // what stays needs no reservation
            if (tile.ReservedBlock == tile.Block)
                tile.RemoveReservedBlock();
            if (tile.ReservedBubble == tile.Bubble)
                tile.RemoveReservedBubble();
        }
        return std::move(items);
    }

private:
    void Reset() {
        for (TileInternal& tile : grid) {
            if (BlockInternal* block = tile.ReservedBlock) {
                tile.RemoveReservedBlock();
                if (!block->CurrentTile && block->Block) // it never came as far as the board
                    block->Block->SafeDestroy();
                else
                    ResetBlock(*block);
            }
            if (tile.HasBlock())
                ResetBlock(*tile.Block);
            if (BubbleInternal* bubble = tile.ReservedBubble) {
                tile.RemoveReservedBubble();
                ResetBubble(*bubble);
            }
            if (tile.Bubble)
                ResetBubble(*tile.Bubble);
        }
        for (TileInternal& tile : grid) {
            tile.ReservedBlock = tile.Block;
            tile.ReservedBubble = tile.Bubble;
            hasBubbles |= tile.HasBubble();
        }
    }
    void ResetBlock(BlockInternal& block) {
        block.ResetFallingStatus();
        if (block.Block)
            block.Block->ClearWaiting();
    }
    void ResetBubble(BubbleInternal& bubble) {
        bubble.ResetFallingStatus();
        if (bubble.Bubble)
            bubble.Bubble->ClearWaiting();
    }

    // --- Blocks ---

    // What a level has put onto a bridge gets off it before anything else moves.
    void FreeBridges() {
        bool moved;
        do {
            moved = false;
            for (TileInternal& tile : grid)
                if (tile.CanBlocksFallThrough() && tile.IsDroppable(true) && tile.IsDroppable(false))
                    moved |= MoveBlock(tile);
        } while (moved);
    }

    bool DropBlocks() {
        bool changed = false;
        for (TileInternal& tile : grid) {
            if (!tile.ReservedBlock && tile.IsEntry() && IsFree(tile)) {
                CreateBlock(tile);
                changed = true;
            }
            if (tile.IsDroppable(true))
                changed |= MoveBlock(tile);
        }
        return changed;
    }

    void CreateBlock(TileInternal& entry) {
        BlockInternal* block = level.Blocks.New(BlockType::Spawning, false, 0);
        block->Spawned = true;
        block->Path.push_back(&entry);
        entry.SetReservedBlock(block);
        items.DroppedBlocks.push_back(block);
    }

    static bool IsFree(const TileInternal& tile) {
        return !tile.ReservedBlock && tile.CanHoldBlock() && !tile.HasBlockers() && !tile.IsLocked();
    }
    static bool TakesBlock(const TileInternal* tile, bool reserved) {
        return tile && !tile->ReservedBlock && tile->CanHoldBlock() &&
               !tile->BlocksLoweringFromAboveTilesNotEntry(reserved);
    }

    // One step, through a wormhole, straight down, to the left or to the right.
    bool MoveBlock(TileInternal& tile) {
        if (const Point* exit = level.Settings->WormHolesByEntry.Find(tile.Location);
            exit && TakesBlock(grid.At(*exit), true) &&
            int(tile.ReservedBlock->Path.size()) < grid.IndexCount()) // or it would go round for ever
            return Step(tile, *grid.At(*exit));

        if (TileInternal* below = grid.Below(tile)) {
            if (below->CanBlocksFallThrough()) {
                TileList run = GetRunBelow(*below);
                TileInternal* at = &tile;
                for (TileInternal* next : run) {
                    Step(*at, *next);
                    at = next;
                }
                if (!run.empty())
                    return true;
            }
            if (TakesBlock(below, false))
                return Step(tile, *below);
        }
        for (int side : {-1, 1})
            if (CanLowerDiagonally(tile, side))
                return Step(tile, *grid.Neighbour(tile, side, -1));
        return false;
    }

    bool Step(TileInternal& from, TileInternal& to) {
        BlockInternal* block = from.ReservedBlock;
        if (block->Path.empty()) {
            block->Path.push_back(&from);
            items.DroppedBlocks.push_back(block);
        }
        block->Path.push_back(&to);
        to.ReservedBlock = block;
        from.ReservedBlock = nullptr;
        return true;
    }

    // Over a bridge to the first tile behind it. Empty when there is no way down.
    TileList GetRunBelow(TileInternal& bridge) {
        TileList run;
        TileInternal* landing = &bridge;
        while (landing && landing->CanBlocksFallThrough()) {
            run.push_back(landing);
            landing = grid.Below(*landing);
        }
        TileInternal& last = *run.back();
        if (TakesBlock(landing, true))
            run.push_back(landing);
        else if (CanLowerDiagonally(last, -1))
            run.push_back(grid.Neighbour(last, -1, -1));
        else if (CanLowerDiagonally(last, 1))
            run.push_back(grid.Neighbour(last, 1, -1));
        else
            run.clear();
        return run;
    }

    bool CanLowerDiagonally(const TileInternal& from, int side) {
        const TileInternal* to = grid.Neighbour(from, side, -1);
        return to && IsFree(*to) && WallsLetPass(from, *to, side) && !CanBeFedFromAbove(*to);
    }

    bool WallsLetPass(const TileInternal& from, const TileInternal& to, int side) {
        const TileInternal* below = grid.Below(from);
        if (side < 0)
            return (!from.HasLeftWall() && !to.HasTopWall()) || !below ||
                   (!below->HasLeftWall() && !below->HasTopWall());
        const TileInternal* right = grid.RightOf(from);
        if (!to.HasTopWall() && (!right || !right->HasLeftWall()))
            return true;
        return !to.HasLeftWall() && (!below || !below->HasTopWall());
    }

    // A tile that something will reach from straight above is left to it.
    bool CanBeFedFromAbove(const TileInternal& tile) {
        if (tile.IsEntry() || tile.HasTopWall())
            return tile.IsEntry();
        Point previous = tile.Location;
        for (int index : level.Settings->AboveTileLocations[grid.IndexOf(tile)]) {
            const TileInternal& above = grid[index];
            if (above.IsGrowingTile() || above.HasTableCloth() ||
                (!above.CanHoldBlock() && !above.ReservedBlock && !above.CanBlocksFallThrough()) ||
                above.HasBlockers() ||
                (above.Location.X == previous.X && above.Location.Y > previous.Y + 1) || above.GetIvy() ||
                above.ReservedBubble)
                return false;
            if (above.ReservedBlock)
                return above.ReservedBlock->IsMoveable();
            if (above.IsEntry())
                return true;
            if (above.HasTopWall())
                return false;
            previous = above.Location;
        }
        return false;
    }

    // --- Bubbles ---

    bool RaiseBubbles() {
        bool changed = false;
        for (int index = grid.IndexCount() - 1; index >= 0; --index) {
            TileInternal& tile = grid[index];
            if (tile.ReservedBubble && !tile.HasTopWall() && !tile.HasBlockers() && !tile.IsLocked() &&
                !tile.GetIvy())
                changed |= MoveBubble(tile);
        }
        return changed;
    }

    static bool TakesBubble(const TileInternal* tile, bool reserved) {
        return tile && !tile->ReservedBubble && !tile->ReservedBlock && tile->CanHoldBlock() &&
               !tile->BlocksRaisingFromBelowTiles(reserved);
    }

    bool MoveBubble(TileInternal& tile) {
        if (const Point* entry = level.Settings->WormHolesByExit.Find(tile.Location);
            entry && TakesBubble(grid.At(*entry), true) &&
            int(tile.ReservedBubble->Path.size()) < grid.IndexCount())
            return Rise(tile, *grid.At(*entry));
        TileInternal* above = grid.Above(tile);
        if (!above)
            return false;
        if (above->CanBlocksFallThrough()) {
            TileInternal* top = above;
            while (top && top->CanBlocksFallThrough())
                top = grid.Above(*top);
            if (TakesBubble(top, true)) {
                for (TileInternal* at = &tile; at != top; at = grid.Above(*at))
                    Rise(*at, *grid.Above(*at));
                return true;
            }
        }
        return TakesBubble(above, false) && Rise(tile, *above);
    }

    // A bubble takes the block of its tile along.
    bool Rise(TileInternal& from, TileInternal& to) {
        BubbleInternal* bubble = from.ReservedBubble;
        BlockInternal* block = from.ReservedBlock;
        if (bubble->Path.empty()) {
            bubble->Path.push_back(&from);
            if (block)
                block->Path.push_back(&from);
            items.RaisedBubbles.push_back({bubble, block});
        }
        bubble->Path.push_back(&to);
        to.ReservedBubble = bubble;
        from.ReservedBubble = nullptr;
        if (block) {
            block->Path.push_back(&to);
            to.ReservedBlock = block;
            from.ReservedBlock = nullptr;
        }
        return true;
    }

    LevelInternal& level;
    Grid& grid;
    DroppedItems items;
    bool hasBubbles = false;
};

// Decides what the blocks become that have entered the board.
class NewBlocks {
public:
    NewBlocks(LevelInternal& level, const std::vector<BlockInternal*>& dropped)
        : level(level), dropped(dropped) {}

    void SetKindAndColor(BlockInternal& block, const TileInternal& entry, const TileInternal& goal) {
        if (entry.IsChestnutEntry())
            return BecomeChestnut(block);
        if (ShouldSpawnNewFallingItem(goal)) {
            Count(BlockType::FallingObject);
            block.BlockType = BlockType::FallingObject;
            return;
        }
        if (entry.IsSpecialOnlyEntry())
            return SetSpecialOnlyEntryBlock(block, goal);
        if (ShouldSpawn(BlockType::Firework, goal, level.Settings->MaxConcurrentFireworks)) {
            BecomeColored(block, BlockType::Firework, goal);
            if (level.PlayType != PlayType::Visual)
                --level.SpawnableObjectsInTurn[BlockType::Firework];
        } else if (ShouldSpawn(BlockType::MysteryBag, goal, level.Settings->MaxConcurrentMysteryBags))
            BecomeColored(block, BlockType::MysteryBag, goal);
        else if (ShouldSpawn(BlockType::Key, goal,
                             std::min(level.Settings->MaxConcurrentKeys, GetNumberOfKeysNeeded())))
            BecomeColored(block, BlockType::Key, goal);
        else {
            BlockColor color = GetRandomColor(goal, false);
            if (color == BlockColor::Brown)
                return BecomeChestnut(block);
            Become(block, BlockType::ColorBlock, color);
        }
    }

private:
    void Become(BlockInternal& block, BlockType type, BlockColor color) {
        block.BlockType = type;
        block.Color = color;
        block.Matchable = true;
    }
    void BecomeChestnut(BlockInternal& block) {
        block.BlockType = BlockType::Chestnut;
        block.Layers = level.GetChestnutLayers();
    }
    void BecomeColored(BlockInternal& block, BlockType type, const TileInternal& goal) {
        Become(block, type, GetRandomColor(goal, true));
        Count(type);
    }
    void Count(BlockType type) { --level.PotentialSpawnableObjectsInTurn[type]; }
    bool MayStillSpawn(BlockType type) const { return level.PotentialSpawnableObjectsInTurn.Get(type) > 0; }

    BlockColor GetRandomColor(const TileInternal& tile, bool noChestnuts) {
        return GetRandomBlockColor(level, tile, level.Attempt->AllGoalsCompleted, noChestnuts);
    }
    int CountOnBoard(BlockType type) const { return int(GetTilesWith(level.Grid, type).size()); }

    bool ShouldSpawn(BlockType type, const TileInternal& goal, int most) const {
        return goal.IsSpecialEntry() && MayStillSpawn(type) && CountOnBoard(type) < most;
    }

    bool ShouldSpawnNewFallingItem(const TileInternal& goal) const {
        if (!goal.IsFallingObjectEntry() || !MayStillSpawn(BlockType::FallingObject))
            return false;
        int onBoard = CountOnBoard(BlockType::FallingObject);
        return onBoard < level.Settings->MaxConcurrentFallingItems &&
               onBoard < GetStillNeededFromGoal(level, GoalType::Falling) &&
               ShouldFallingItemBeSpawnedInThisColumn(goal);
    }

    // They keep their distance, and an empty column goes first.
    bool ShouldFallingItemBeSpawnedInThisColumn(const TileInternal& goal) const {
        auto isFallingObject = [](const TileInternal* tile) {
            return tile->HasBlock() && tile->GetBlock()->IsFallingObject();
        };
        TileList below = GetTilesBelow(level, goal);
        auto nearest = std::find_if(below.begin(), below.end(), isFallingObject);
        if (nearest == below.end())
            return true;
        TileList ends;
        for (const BlockInternal* block : dropped)
            if (!block->Path.empty() && block->Path.back()->IsFallingObjectEntry())
                ends.push_back(block->Path.back());
        if (ends.size() > 1)
            for (const TileInternal* end : ends) {
                TileList belowEnd = GetTilesBelow(level, *end);
                if (std::none_of(belowEnd.begin(), belowEnd.end(), isFallingObject))
                    return false;
            }
        return nearest - below.begin() >= int(below.size() + 1) / level.Settings->MaxConcurrentFallingItems;
    }

    int GetNumberOfKeysNeeded() const {
        int layers = 0;
        for (Point location : level.Locks)
            if (const TileInternal* tile = level.Grid.At(location))
                if (const BlockerInternal* lock = tile->GetBlocker(BlockerType::Lock))
                    layers += lock->Layers;
        return layers - (level.Game ? level.Game->KeysBeingDestroyed() : 0);
    }

    void SetSpecialOnlyEntryBlock(BlockInternal& block, const TileInternal& goal) {
        const LevelSettings& settings = *level.Settings;
        bool needsKey = CountOnBoard(BlockType::Key) < GetNumberOfKeysNeeded();
        std::vector<BlockType> choices;
        if (settings.MaxConcurrentFireworks > 0)
            choices.push_back(BlockType::Firework);
        if (settings.MaxConcurrentMysteryBags > 0)
            choices.push_back(BlockType::MysteryBag);
        if (settings.MaxConcurrentKeys > 0) {
            if (needsKey)
                choices.push_back(BlockType::Key);
            else if (choices.empty())
                return Become(block, BlockType::ColorBlock, GetRandomColor(goal, false));
        }
        if (choices.empty()) {
            choices = {BlockType::Firework, BlockType::MysteryBag};
            if (needsKey)
                choices.push_back(BlockType::Key);
        }
        BlockColor color = GetRandomColor(goal, true);
        Become(block, DrawFrom(level.Attempt->Random, choices), color);
    }

    LevelInternal& level;
    const std::vector<BlockInternal*>& dropped;
};

// Without views everything lands at once. A tile is cleared only of the one that leaves it: another
// may have arrived there already.
void PutOnTile(BlockInternal* block) {
    TileInternal *from = block->FallingItemPath.front(), *to = block->FallingItemPath.back();
    if (from->Block == block)
        from->RemoveBlock();
    to->SetBlock(block);
    to->RemoveReservedBlock();
}

void PutOnTile(BubbleInternal* bubble) {
    TileInternal *from = bubble->FallingItemPath.front(), *to = bubble->FallingItemPath.back();
    if (from->Bubble == bubble)
        from->RemoveBubble();
    to->SetBubble(bubble);
    to->RemoveReservedBubble();
}

DroppedItems Land(LevelInternal& level, DroppedItems planned) {
    for (const RaisedBubble& raised : planned.RaisedBubbles) {
        raised.Bubble->FallingItemPath = std::move(raised.Bubble->Path);
        raised.Bubble->Path.clear();
        PutOnTile(raised.Bubble);
        if (raised.Block) {
            raised.Block->FallingItemPath = raised.Block->Path;
            PutOnTile(raised.Block);
        }
    }
    NewBlocks newBlocks(level, planned.DroppedBlocks);
    for (BlockInternal* block : planned.DroppedBlocks) {
        if (block->Spawned && level.PlayType != PlayType::Score)
            newBlocks.SetKindAndColor(*block, *block->Path.front(), *block->Path.back());
        block->FallingItemPath = block->Path;
        PutOnTile(block);
        block->Spawned = false;
    }
    for (const RaisedBubble& raised : planned.RaisedBubbles)
        if (raised.Block)
            raised.Block->Path.clear();
    for (BlockInternal* block : planned.DroppedBlocks)
        block->Path.clear();
    return planned;
}

// With views: they set off, and what they show gets to its tile when they land.
class Launch {
public:
    explicit Launch(LevelInternal& level) : level(level) {}

    DroppedItems Start(const DroppedItems& planned) {
        for (const RaisedBubble& raised : planned.RaisedBubbles)
            Start(raised);
        NewBlocks newBlocks(level, planned.DroppedBlocks);
        for (BlockInternal* block : planned.DroppedBlocks) {
            VisualTile* from = block->Path.front()->Tile;
            VisualBlock* view = from->GetBlock();
            bool isNew = block->Spawned;
            if (isNew) {
                newBlocks.SetKindAndColor(*block, *block->Path.front(), *block->Path.back());
                view = block->Block = level.Game->CreateBlock(*block);
                if (view) {
                    view->SetBlockInternal(block);
                    view->PlaceAtSpawnPosition(*from);
                }
            }
            if (!view)
                continue;
            Start(*block, *view, isNew ? BlockState::Spawned : BlockState::Falling);
            block->Spawned = false;
            launched.DroppedBlocks.push_back(block);
        }
        RelaunchHalfDroppedItems();
        return std::move(launched);
    }

private:
    void Start(BlockInternal& block, VisualBlock& view, BlockState state) {
        block.FallingItemPath = block.Path;
        view.SetPath();
        block.Path.back()->Tile->SetReservedBlock(&view);
        block.BlockState = state;
    }

    void Start(const RaisedBubble& raised) {
        BubbleInternal& bubble = *raised.Bubble;
        VisualTile* from = bubble.Path.front()->Tile;
        VisualBubble* view = from->GetBubble();
        if (!view)
            return;
        bubble.FallingItemPath = bubble.Path;
        view->SetPath();
        bubble.Path.back()->Tile->SetReservedBubble(view);
        bubble.BlockState = BlockState::Falling;
        if (raised.Block && from->GetBlock())
            Start(*raised.Block, *from->GetBlock(), BlockState::Falling);
        launched.RaisedBubbles.push_back(raised);
    }

    // What was stopped between two tiles goes on to the one that it belongs to.
    void RelaunchHalfDroppedItems() {
        for (TileInternal& tile : level.Grid) {
            BlockInternal* block = tile.HasBlock() ? tile.GetBlock() : nullptr;
            if (BubbleInternal* bubble = tile.GetBubble();
                bubble && bubble->Bubble && !IsRising(bubble) && !bubble->Bubble->IsAt(*tile.Tile)) {
                bubble->Path = {&tile};
                bubble->Bubble->SetPath();
                if (block && block->Block) {
                    block->Path = {&tile};
                    block->Block->SetPath();
                }
                launched.RaisedBubbles.push_back({bubble, block});
            } else if (block && block->Block && !IsDropping(block) && !block->Block->IsAt(*tile.Tile)) {
                block->Path = {&tile};
                block->Block->SetPath();
                launched.DroppedBlocks.push_back(block);
            }
        }
    }
    bool IsRising(const BubbleInternal* bubble) const {
        return std::any_of(launched.RaisedBubbles.begin(), launched.RaisedBubbles.end(),
                           [&](const RaisedBubble& raised) { return raised.Bubble == bubble; });
    }
    bool IsDropping(const BlockInternal* block) const {
        return std::find(launched.DroppedBlocks.begin(), launched.DroppedBlocks.end(), block) !=
               launched.DroppedBlocks.end();
    }

    LevelInternal& level;
    DroppedItems launched;
};

}

DroppedItems GetDroppingItems(LevelInternal& level) {
    level.PotentialSpawnableObjectsInTurn = level.SpawnableObjectsInTurn;
    DroppedItems planned = DropPlan(level).Make();
    if (level.PlayType == PlayType::Visual)
        return Launch(level).Start(planned);
    return Land(level, std::move(planned));
}

void UpdateGrid(LevelInternal& level) {
    if (level.Game)
        level.Game->SetDroppingItems(GetDroppingItems(level));
}

}
