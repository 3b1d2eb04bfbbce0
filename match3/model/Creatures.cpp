/*
 * Moves butterflies and bunnies at the end of a turn. MoveButterflies notes where butterflies
 * stand, lets new ones in at the entry tiles, and then has those it noted climb. MoveBunnies sends
 * each bunny on short grass along a random path. Both take their list of tiles before anything
 * moves, from the top of each column down, so that nobody moves twice and those above get out of
 * the way. The model is changed first and the picture follows where there is one.
 */
#include "match3/model/Creatures.h"

#include "base/Choice.h"
#include "base/Contains.h"
#include "match3/model/BoardQueries.h"
#include "match3/model/Goals.h"
#include "match3/model/RefillColors.h"
#include "match3/model/Visuals.h"

#include <algorithm>

namespace ORVO::Match3 {

namespace {

// From the right, and each column from the top: those above make room first.
template<class Condition> TileList GetTilesFromTheTop(Grid& grid, Condition condition) {
    TileList tiles;
    for (TileInternal& tile : grid)
        if (condition(tile))
            tiles.push_back(&tile);
    std::reverse(tiles.begin(), tiles.end());
    return tiles;
}

bool HoldsButterfly(const TileInternal& tile) { return tile.HasBlock() && tile.GetBlock()->IsButterfly(); }

// By a goal, and it may never come again.
bool IsWaitedFor(const LevelInternal& level, const BlockInternal& block) {
    // No goal, a goal that is met, or a block that comes again: in each case the block can be
    // spared.
    const Goal* goal = GetGoalByGoalType(level, KindOf(block.BlockType).Goal);
    return goal && !goal->IsMet() && !block.Has(ComesAgain);
}

// Where butterflies can come in. Only when there is no better place do they take that of a booster.
TileList GetButterflyEntryTilesWithoutButterfly(LevelInternal& level) {
    // The scans loosen the rule step by step: 0 spares both kinds of booster, 1 gives up ordinary
    // boosters, 2 colour boosters too. Blocks under ice and those a goal waits for are spared in
    // each scan. The search ends with the first scan that finds an entry, so one plain or empty
    // entry is enough to save the boosters.
    auto mayReplace = [&](const BlockInternal& block, int scan) {
        return block.Has(GivesWay) && block.Ice <= 0 && !(block.IsBooster() && scan < 1) &&
               !(block.IsColorBooster() && scan < 2) && !IsWaitedFor(level, block);
    };
    TileList entries;
    for (int scan = 0; scan < 3 && entries.empty(); ++scan)
        for (TileInternal& tile : level.Grid)
            if (tile.IsButterflyEntry() && tile.CanHoldBlock() && !tile.HasBlockers() &&
                (!tile.GetBlock() || mayReplace(*tile.GetBlock(), scan)))
                entries.push_back(&tile);
    return entries;
}

void ShowButterfly(LevelInternal& level, TileInternal& tile, BlockInternal& butterfly) {
    VisualBlock* view = level.Game->CreateBlock(butterfly);
    if (!view)
        return;
    butterfly.Block = view;
    view->SetBlockInternal(&butterfly);
    // The model already holds the butterfly, but the visual tile still has the view of the old
    // block. That has to go before the new view is set.
    if (VisualBlock* old = tile.Tile->GetBlock()) {
        if (tile.HasBubble()) {
            old->LeaveBubble();
            if (VisualBubble* bubble = tile.Tile->GetBubble())
                bubble->SafeDestroy();
            tile.Tile->SetBubble(nullptr);
            tile.RemoveBubble();
            CollectGoal(level, GoalType::Bubble);
        }
        old->SafeDestroy();
        tile.Tile->SetBlock(nullptr);
    }
    view->SetBlockOnTile(*tile.Tile);
}

void SpawnButterflies(LevelInternal& level, int onBoard) {
    const Goal* goal = GetGoalByGoalType(level, GoalType::Butterfly);
    // With 10 needed, 7 collected and 2 on the board, 9 is less than 10 and one more comes in;
    // then 10 stops the loop, even if the level allows more at once.
    while (goal && onBoard < level.Settings->MaxConcurrentButterflies &&
           onBoard + goal->Collected < goal->Needed) {
        TileList entries = GetButterflyEntryTilesWithoutButterfly(level);
        if (entries.empty())
            return;
        // A column without another butterfly above the entry is preferred; if there is none, the
        // draw is among all entries.
        TileList freeColumns = entries;
        std::erase_if(freeColumns, [&](const TileInternal* entry) {
            TileList above = GetTilesAbove(level, *entry);
            return std::any_of(above.begin(), above.end(),
                               [](const TileInternal* tile) { return HoldsButterfly(*tile); });
        });
        TileInternal& tile = *DrawFrom(level.Attempt->Random, freeColumns.empty() ? entries : freeColumns);

        // Read before SetBlock replaces it. A coloured block passes its colour on to the
        // butterfly; otherwise a colour is drawn.
        const BlockInternal* old = tile.GetBlock();
        BlockColor color =
            old && old->IsBlockWithColor() ? *old->Color : GetRandomBlockColor(level, tile, true, true);
        BlockInternal* butterfly = level.Blocks.New(BlockType::Butterfly, true, 0, color);
        tile.SetBlock(butterfly);
        if (level.Game && tile.Tile)
            ShowButterfly(level, tile, *butterfly);
        ++onBoard;
    }
}

// The tile must have a block unless it has blockers, as the ice is read from the block without a
// test. Climb makes sure of that for its target.
bool IsHeld(const TileInternal& tile) {
    return tile.HasBlockers() || tile.GetBlock()->Ice > 0 || tile.GetIvy();
}

void Climb(LevelInternal& level, TileInternal& tile, DroppedItems& moved) {
    if (IsHeld(tile) || tile.HasTopWall())
        return;
    BlockInternal* butterfly = tile.GetBlock();
    TileList above = GetTilesAbove(level, tile);
    // Nothing above, not even through a wormhole: the butterfly leaves the board. It isn't added
    // to the moved blocks.
    if (above.empty()) {
        tile.RemoveBlock();
        if (butterfly->Block) {
            butterfly->Block->JumpOut();
            tile.Tile->SetBlock(nullptr);
        }
        return;
    }
    // Tiles that blocks fall through are passed over, so a climb can lead across a gap.
    auto next = std::find_if(above.begin(), above.end(),
                             [](const TileInternal* each) { return !each->CanBlocksFallThrough(); });
    if (next == above.end())
        return;
    TileInternal& target = **next;
    BlockInternal* other = target.GetBlock();
    if (!target.CanHoldBlock() || !other || !other->IsMoveable() || IsHeld(target))
        return;

    // The two blocks change places, so no room is needed, and each bubble goes along with its
    // block. With butterflies at heights 3 and 4, the upper one goes to 5 first, and the lower one
    // then swaps with the block that came down to 4, not with the other butterfly.
    moved.DroppedBlocks.push_back(butterfly);
    moved.DroppedBlocks.push_back(other);
    tile.SetBlock(other);
    target.SetBlock(butterfly);
    BubbleInternal* bubble = tile.GetBubble();
    tile.SetBubble(target.GetBubble());
    target.SetBubble(bubble);
    if (level.Game && tile.Tile && target.Tile)
        level.Game->MoveButterfly(*tile.Tile, *target.Tile);
}

bool HasShortGrass(const TileInternal& tile) {
    const BlockerInternal* grass = tile.GetBlocker(BlockerType::TallGrass);
    return grass && grass->Layers == 1;
}

// No tile is entered twice, so the path must end. Staying is offered only after the first hop: a
// bunny that can hop does so at least once.
bool MoveBunny(LevelInternal& level, TileInternal& start) {
    TileList path = {&start};
    while (true) {
        TileInternal* current = path.back();
        TileList candidates = GetDirectNeighbours(level.Grid, *current);
        std::erase_if(candidates, [&](const TileInternal* tile) {
            return Contains(path, tile) || tile->HasBunny() || !HasShortGrass(*tile);
        });
        if (candidates.empty())
            break;
        if (path.size() > 1)
            candidates.push_back(current); // it may stay here
        TileInternal* next = DrawFrom(level.Attempt->Random, candidates);
        if (next == current)
            break;
        // Handed on before it is removed, or the bunny would be lost.
        next->SetBunny(current->GetBunny());
        current->RemoveBunny();
        path.push_back(next);
    }
    // The picture shows a single hop from the first tile to the last, however many tiles the path
    // has.
    TileInternal& end = *path.back();
    if (path.size() > 1 && end.GetBunny()->Bunny && start.Tile && end.Tile)
        end.GetBunny()->Bunny->HopTo(*start.Tile, *end.Tile);
    return path.size() > 1;
}

}

DroppedItems MoveButterflies(LevelInternal& level) {
    DroppedItems moved;
    // Listed before the newcomers arrive, so these don't climb in the turn they come in. A
    // butterfly that flies away in this turn still counts as on the board.
    TileList butterflies = GetTilesFromTheTop(level.Grid, HoldsButterfly);
    SpawnButterflies(level, int(butterflies.size()));
    for (TileInternal* tile : butterflies)
        Climb(level, *tile, moved);
    return moved;
}

bool MoveBunnies(LevelInternal& level) {
    bool any = false;
    for (TileInternal* tile :
         GetTilesFromTheTop(level.Grid, [](const TileInternal& each) { return each.HasBunny(); }))
        if (HasShortGrass(*tile))
            any |= MoveBunny(level, *tile);
    return any;
}

}
