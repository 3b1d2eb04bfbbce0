/*
 * Works out where blocks fall, bubbles rise and new blocks enter, and then carries it out. The
 * plan is made on a copy of what the tiles hold, so no item changes its tile before the plan is
 * complete. For PlayType Score the result goes straight onto the tiles and new blocks stay
 * undecided; for Visual the views get paths and land later; otherwise the paths are followed at
 * once. The last two read Path, which the plan has to fill before new blocks get their kind.
 * VisibleDrop keeps the planned order for the moving views.
 */
#include "match3/model/GridUpdate.h"

#include "base/Choice.h"
#include "base/Contains.h"
#include "match3/model/BoardQueries.h"
#include "match3/model/Goals.h"
#include "match3/model/RefillColors.h"
#include "match3/model/Visuals.h"

#include <algorithm>

namespace ORVO::Match3 {

namespace {

// Plans where everything goes. What a tile allows doesn't change meanwhile, so it is asked once; what
// it will hold at the end of the drop does, until nothing moves any more.
class DropPlan {
public:
    // Members are initialised in the order of their declaration, so grid has to stay declared
    // before column, which is computed from it.
    explicit DropPlan(LevelInternal& level) : level(level), grid(level.Grid), column(grid.Height() + 1) {}

    DroppedItems Make() {
        if (level.PlayType == PlayType::Visual)
            Reset();
        else if (IsFull())
            return {};
        // Wormholes can lead in a circle, with a step to the side between them. Where blocks would go
        // round for ever, they stay shut.
        do {
            // Each round starts again from the tiles, but isShut is kept. A round that finds a
            // circle shuts at least the wormhole where it was found, which was open until then, so
            // the rounds come to an end.
            anyShutAnew = false;
            Plan();
        } while (anyShutAnew);
        if (level.PlayType == PlayType::Score)
            Land();
        else
            Reserve();
        return std::move(items);
    }

private:
    // Repeats single steps on the copied cells until a pass changes nothing. Bubbles rise before
    // the blocks drop, as they need tiles without a block, which falling and new blocks would
    // fill.
    void Plan() {
        items = {};
        items.DroppedBlocks.reserve(32);
        steps.clear();
        steps.reserve(128);
        isAtRest.fill(true);
        bool anyBubbles = false, anyOnBridges = false;
        for (int at = 0; at < grid.IndexCount(); ++at) {
            const TileInternal& tile = grid[at];
            Cell& cell = cells[at] = {tile.GetBlock(), tile.Bubble, GetRules(tile)};
            anyBubbles |= tile.HasBubble();
            anyOnBridges |= cell.Block && cell.Has(Bridge);
            if (!cell.Block && (cell.Has(Takes) || cell.Has(Free))) // a gap, for what is above or beside it
                std::fill_n(isAtRest.begin() + at / column - 1, 3, false);
        }
        if (anyOnBridges)
            while (FreeBridges())
                ;
        if (anyBubbles)
            while (RaiseBubbles())
                ;
        // Bridges and bubbles have changed the cells since the gaps were noted, so every column
        // has to be looked at again.
        if (anyBubbles || anyOnBridges)
            isAtRest.fill(false);
        // DropBlocks never sets these two. Left false, they would have the first and the last
        // column looked at in every pass.
        isAtRest[0] = isAtRest[std::size_t(grid.Width()) + 1] = true;
        while (DropBlocks())
            ;
    }

    // Bits that are joined in Cell::Rules. Takes and Free are separate because a top wall stops
    // what falls straight down, but not what comes in from the side.
    enum Rule : unsigned short {
        Exists = 1,
        Takes = 2, // from straight above
        Free = 4,  // for what comes from the side or enters here
        Entry = 8, // new blocks enter
        Bridge = 16,
        LetsGo = 32,
        Tunnel = 64, // whatever is on it
        TopWall = 128,
        LeftWall = 256,
        Feeds = 512, // lets blocks through to the tiles below
        Holds = 1024,
        TakesBubble = 2048,
        LetsBubbleGo = 4096,
    };
    struct Cell {
        BlockInternal* Block;
        BubbleInternal* Bubble;
        int Rules;
        // Numbers as AddStep returns them. They move along with the item, so a cell that was left
        // is back at 0.
        int BlockWay, BubbleWay; // their last steps; 0 as long as they lie where they lay

        bool Has(Rule rule) const { return Rules & rule; }
        bool TakesBlock() const { return !Block && Has(Takes); }
        // LetsGo is needed in each case. In a tunnel that is enough; elsewhere a bubble holds its
        // block back, and the block itself must be moveable.
        bool IsDroppable() const {
            return Block && Has(LetsGo) && (Has(Tunnel) || (!Bubble && Block->IsMoveable()));
        }
    };

    // A tile that doesn't exist gets 0, so whoever looks at the cell below or beside finds that
    // nothing can go there. Further down, a bool times its bit gives the bit or 0.
    static int GetRules(const TileInternal& tile) {
        if (tile.Kind == TileKind::None)
            return 0;
        if (tile.IsBare()) { // as most tiles are
            int rules = Exists | Takes | Free | LetsGo | Feeds | Holds | TakesBubble | LetsBubbleGo |
                        tile.IsEntry() * Entry | tile.HasLeftWall() * LeftWall;
            // The shortcut has to give the same bits as the long way below. A top wall takes two
            // away: nothing falls in from above and no bubble leaves upwards. Free stays.
            return tile.HasTopWall() ? (rules & ~(Takes | LetsBubbleGo)) | TopWall : rules;
        }
        bool holds = tile.CanHoldBlock(), isOpen = tile.IsOpen(), topWall = tile.HasTopWall();
        bool isClear = !tile.HasBlockers() && !tile.IsLocked();
        bool lets = !tile.IsGrowingTile() && !tile.HasTableCloth() && !tile.HasBlockers() && !tile.GetIvy();
        return Exists | (isOpen && !topWall) * Takes | (holds && isClear) * Free | tile.IsEntry() * Entry |
               tile.CanBlocksFallThrough() * Bridge | tile.LetsBlocksGo() * LetsGo |
               tile.IsTunnelTile() * Tunnel | topWall * TopWall | tile.HasLeftWall() * LeftWall |
               lets * Feeds | holds * Holds | isOpen * TakesBubble |
               (isClear && !topWall && !tile.GetIvy()) * LetsBubbleGo;
    }

    // Nothing moves where nothing is free. Most boards are full when they have settled.
    bool IsFull() const {
        for (const TileInternal& tile : grid)
            if (!tile.GetBlock() && tile.CanHoldBlock())
                return false;
        return true;
    }

    // Items of the drop before this one may still be on their way.
    void Reset() {
        // The new plan starts from what the tiles hold, so what the old one has reserved must be
        // given up first. The comparisons rely on the order of BlockState: an item in a state
        // after Settled is left as it is.
        for (TileInternal& tile : grid) {
            if (BlockInternal* block = tile.ReservedBlock) {
                tile.RemoveReservedBlock();
                if (!block->CurrentTile && block->Block) // it never came as far as the board
                    block->Block->SafeDestroy();
                else if (block->BlockState <= BlockState::Settled) // else it was hit on its way
                    ResetItem(*block, block->Block);
            }
            if (tile.HasBlock())
                ResetItem(*tile.GetBlock(), tile.GetBlock()->Block);
            if (BubbleInternal* bubble = tile.ReservedBubble) {
                tile.RemoveReservedBubble();
                if (bubble->BlockState <= BlockState::Settled)
                    ResetItem(*bubble, bubble->Bubble);
            }
            if (tile.Bubble)
                ResetItem(*tile.Bubble, tile.Bubble->Bubble);
        }
    }
    template<class View> static void ResetItem(Motion& item, View* view) {
        item.ResetFallingStatus();
        if (view)
            view->ClearWaiting();
    }

    // Turns the cells into reservations and paths. The tiles keep what they hold; one whose item
    // stays gets null as its reservation.
    void Reserve() {
        if (level.PlayType == PlayType::Visual)
            level.VisibleDrop.assign(steps.size(), {});
        for (TileInternal& tile : grid) {
            const Cell& cell = cells[grid.IndexOf(tile)];
            tile.SetReservedBlock(cell.Block != tile.GetBlock() ? cell.Block : nullptr);
            tile.SetReservedBubble(cell.Bubble != tile.Bubble ? cell.Bubble : nullptr);
            if (cell.BlockWay)
                SetOut(*cell.Block, cell.BlockWay);
            if (cell.BubbleWay)
                SetOut(*cell.Bubble, cell.BubbleWay);
        }
    }

    // Where moves are only tried out, everything is there at once, and nobody asks which way it took
    // but for falling objects.
    void Land() {
        for (TileInternal& tile : grid) {
            const Cell& cell = cells[grid.IndexOf(tile)];
            if (cell.Block != tile.GetBlock())
                tile.SetBlock(cell.Block);
            if (cell.Bubble != tile.GetBubble())
                tile.SetBubble(cell.Bubble);
            if (cell.BlockWay && cell.Block->IsFallingObject())
                cell.Block->FallingItemPath = GetWay(cell.BlockWay);
        }
        for (BlockInternal* block : items.DroppedBlocks)
            block->Spawned = false;
    }

    // --- Ways ---

    // Each step knows the one before it.
    struct Step {
        // At is the index of a cell, Before the number of the step before it, or 0 at the start.
        // Numbers are one above the index in steps, so the first step is 1 and 0 can mean none.
        int At, Before;
    };
    int AddStep(int at, int before) {
        steps.push_back({at, before});
        return int(steps.size());
    }
    const Step& StepOf(int way) const { return steps[std::size_t(way - 1)]; }
    // Follows the steps back to the start and turns them round. With the steps {8, 0}, {7, 1} and
    // {6, 2}, way 3 reads 6, 7, 8 and gives the tiles 8, 7, 6.
    TileList GetWay(int way) const {
        TileList tiles;
        for (; way; way = StepOf(way).Before)
            tiles.push_back(&grid[StepOf(way).At]);
        std::reverse(tiles.begin(), tiles.end());
        return tiles;
    }
    // Enters each step in VisibleDrop at its own index, with its place in the path. Steps numbered
    // 2, 5 and 9 fill the entries 1, 4 and 8 with the places 0, 1 and 2, so the list stays in the
    // order of planning.
    void SetOut(Motion& item, int way) const {
        item.Path = GetWay(way);
        if (level.PlayType == PlayType::Visual)
            for (int step = int(item.Path.size()); way; way = StepOf(way).Before)
                level.VisibleDrop[std::size_t(way - 1)] = {&item, --step};
    }

    // --- Blocks ---

    // What a level has put onto a bridge gets off it before anything else moves.
    bool FreeBridges() {
        bool moved = false;
        for (int at = 0; at < grid.IndexCount(); ++at)
            if (cells[at].Has(Bridge) && cells[at].IsDroppable() && grid[at].IsDroppable(false))
                moved |= MoveBlock(at);
        return moved;
    }

    // Once through the board. A column waits while it and those beside it are at rest.
    bool DropBlocks() {
        // Within a column the cells are visited from the bottom up. A block that falls leaves its
        // cell before the one above is asked, so a whole stack can sink by one in a single pass.
        bool changed = false;
        for (int x = 1; x <= grid.Width(); ++x) {
            // A wormhole can lead to a column far away, so with wormholes the neighbours don't
            // tell what may arrive and no column is skipped.
            if (isAtRest[x - 1] && isAtRest[x] && isAtRest[x + 1] && level.Settings->WormHolesByEntry.Empty())
                continue;
            bool moved = false;
            for (int at = x * column; at < (x + 1) * column; ++at) {
                const Cell& cell = cells[at];
                // cell refers to the entry in cells, so a block created here is seen just below
                // and can take its first step in the same pass.
                if (!cell.Block && cell.Has(Entry) && cell.Has(Free)) {
                    CreateBlock(at);
                    moved = true;
                }
                if (cell.IsDroppable())
                    moved |= MoveBlock(at);
            }
            isAtRest[x] = !moved;
            changed |= moved;
        }
        return changed;
    }

    // The kind stays open until the plan is complete, since it also depends on the tile where the
    // block ends. The block is listed here because Move lists only blocks whose way hasn't begun.
    void CreateBlock(int entry) {
        BlockInternal* block = level.Blocks.New(BlockType::Spawning, false, 0);
        block->Spawned = true;
        cells[entry].Block = block;
        cells[entry].BlockWay = AddStep(entry, 0);
        items.DroppedBlocks.push_back(block);
    }

    // One step, through a wormhole, straight down, to the left or to the right.
    bool MoveBlock(int at) {
        // A wormhole goes before the other ways. If its exit is taken, if it is shut or if the
        // block has been at the exit before, the block may still fall or slip aside from here.
        if (!level.Settings->WormHolesByEntry.Empty())
            if (const Point* exit = level.Settings->WormHolesByEntry.Find(grid[at].Location))
                if (int to = grid.IndexAt(*exit);
                    cells[to].TakesBlock() && !isShut.Has(at) && !GoesRound(cells[at].BlockWay, to))
                    return Move(at, to);

        int below = at - 1;
        if (cells[below].Has(Bridge) && PassBridge(at))
            return true;
        if (cells[below].TakesBlock())
            return Move(at, below);
        // Where both sides are open, the left one gets the block. On a board 9 high column is 10,
        // so a block at 25 tries 14 before 34.
        for (int side : {-1, 1})
            if (CanLowerDiagonally(at, side))
                return Move(at, below + side * column);
        return false;
    }

    // Looks back along the way for the latest visit to the exit. If there was one, the tiles from
    // there to the present one are marked, this wormhole included, and a new round is asked for. A
    // way 28, 27, 26, 25 with the exit 27 marks 25, 26 and 27, but not 28.
    bool GoesRound(int way, int exit) {
        int circle = way;
        while (circle && StepOf(circle).At != exit)
            circle = StepOf(circle).Before;
        if (!circle)
            return false;
        for (; way != StepOf(circle).Before; way = StepOf(way).Before)
            isShut.Add(StepOf(way).At);
        anyShutAnew = true;
        return true;
    }

    // The first move also puts the start into the way and lists the block, so that it is listed
    // once. lastPassed is the lowest bridge tile crossed: from 9 over 8 and 7 to 6 it is 7, and
    // the steps become 9, 8, 7, 6. With 0 nothing lies between.
    bool Move(int from, int to, int lastPassed = 0) {
        Cell &start = cells[from], &end = cells[to];
        if (!start.BlockWay) {
            start.BlockWay = AddStep(from, 0);
            items.DroppedBlocks.push_back(start.Block);
        }
        int way = std::exchange(start.BlockWay, 0);
        for (int at = from - 1; lastPassed && at >= lastPassed; --at)
            way = AddStep(at, way);
        end.Block = std::exchange(start.Block, nullptr);
        end.BlockWay = AddStep(to, way);
        return true;
    }

    // To the first tile behind it, or off its end to a side. What stands on it stays there.
    bool PassBridge(int from) {
        // Goes down to the lowest tile of the bridge and lets the block out from there: straight
        // down first, then to the left, then to the right. 0 can stand for no landing, as the
        // columns of the board start at 1.
        int last = from - 1;
        while (cells[last - 1].Has(Bridge))
            --last;
        int landing = cells[last - 1].TakesBlock()   ? last - 1
                      : CanLowerDiagonally(last, -1) ? last - 1 - column
                      : CanLowerDiagonally(last, 1)  ? last - 1 + column
                                                     : 0;
        return landing && Move(from, landing, last);
    }

    // Asks for Free and not for Takes, since a top wall on the target can be got round, which
    // WallsLetPass checks. CanBeFedFromAbove comes last because it may walk up a whole column.
    bool CanLowerDiagonally(int from, int side) const {
        const Cell& to = cells[from - 1 + side * column];
        return !to.Block && to.Has(Free) && WallsLetPass(from, side) &&
               !CanBeFedFromAbove(from - 1 + side * column);
    }

    // A diagonal step goes round a corner, either aside and then down or down and then aside, and
    // one open way is enough. The rules hold only left and top walls, so a wall to the right is
    // looked up at the right neighbour.
    bool WallsLetPass(int from, int side) const {
        const Cell &below = cells[from - 1], &to = cells[from - 1 + side * column];
        if (side < 0)
            return (!cells[from].Has(LeftWall) && !to.Has(TopWall)) ||
                   (!below.Has(LeftWall) && !below.Has(TopWall));
        if (!to.Has(TopWall) && !cells[from + column].Has(LeftWall))
            return true;
        return !to.Has(LeftWall) && !below.Has(TopWall);
    }

    // A tile that something will reach from straight above is left to it.
    bool CanBeFedFromAbove(int tile) const {
        // Walks up until something decides. An entry or a moveable block says yes; a wall, a
        // bubble, a tile that lets nothing through, an immovable block or the end of the list says
        // no. With 12 and 13 empty and a moveable block on 14, nothing slips into 12 from the
        // side; if that block can't move, something may.
        if (cells[tile].Has(Entry) || cells[tile].Has(TopWall))
            return cells[tile].Has(Entry);
        int previous = tile;
        for (int above : level.Settings->AboveTileLocations[tile]) {
            const Cell& cell = cells[above];
            // In the same column, an index that isn't the next one up means that something is
            // missing between the two. Where the list goes on in another column, the indices say
            // nothing about a gap.
            bool gap = above > previous + 1 && grid[above].Location.X == grid[previous].Location.X;
            if (!cell.Has(Feeds) || gap || cell.Bubble ||
                (!cell.Block && !cell.Has(Holds) && !cell.Has(Bridge)))
                return false;
            if (cell.Block)
                return cell.Block->IsMoveable();
            if (cell.Has(Entry) || cell.Has(TopWall))
                return cell.Has(Entry);
            previous = above;
        }
        return false;
    }

    // --- Bubbles ---

    bool RaiseBubbles() {
        bool changed = false;
        // From the top down, so that a bubble that rises makes room for the one below it in the
        // same pass.
        for (int at = grid.IndexCount() - 1; at >= 0; --at)
            if (cells[at].Bubble && cells[at].Has(LetsBubbleGo))
                changed |= MoveBubble(at);
        return changed;
    }

    bool TakesBubbleNow(int at) const {
        return !cells[at].Bubble && !cells[at].Block && cells[at].Has(TakesBubble);
    }

    // Bubbles take a wormhole backwards, from its exit to its entry. Otherwise they go to the
    // first tile above that is no bridge. With no bridge between, top - 1 is the tile itself and
    // Rise adds no passed tile.
    bool MoveBubble(int at) {
        if (const Point* entry = level.Settings->WormHolesByExit.Find(grid[at].Location))
            if (int to = grid.IndexAt(*entry); TakesBubbleNow(to))
                return Rise(at, to);
        int top = at + 1;
        while (cells[top].Has(Bridge))
            ++top;
        return TakesBubbleNow(top) && Rise(at, top, top - 1);
    }

    // A bubble takes the block of its tile along.
    bool Rise(int from, int to, int lastPassed = 0) {
        Cell &start = cells[from], &end = cells[to];
        // The pair is listed at the bubble's first step only. A block that has a way already keeps
        // it, and this step is joined to its end.
        if (!start.BubbleWay) {
            start.BubbleWay = AddStep(from, 0);
            if (start.Block)
                start.BlockWay = AddStep(from, start.BlockWay);
            items.RaisedBubbles.push_back({start.Bubble, start.Block});
        }
        auto goOn = [&](int& way) {
            for (int at = from + 1; at <= lastPassed; ++at)
                way = AddStep(at, way);
            return AddStep(to, std::exchange(way, 0));
        };
        end.Bubble = std::exchange(start.Bubble, nullptr);
        end.BubbleWay = goOn(start.BubbleWay);
        if (start.Block) {
            end.Block = std::exchange(start.Block, nullptr);
            end.BlockWay = goOn(start.BlockWay);
        }
        return true;
    }

    LevelInternal& level;
    Grid& grid;
    const int column; // the way from a cell to the one at its right; the one above is the next
    std::array<Cell, MostCells> cells;
    std::array<bool, MaxBoardSide + 2> isAtRest; // by column, between two that don't exist
    TileMarks isShut;                            // a wormhole that starts there
    bool anyShutAnew = false;
    std::vector<Step> steps;
    DroppedItems items;
};

// Decides what the blocks become that have entered the board.
class NewBlocks {
public:
    // dropped is a reference, so the list must outlive this object, and its blocks need their Path
    // until the last new block is decided.
    NewBlocks(LevelInternal& level, const std::vector<BlockInternal*>& dropped)
        : level(level), dropped(dropped) {}

    // The order of the questions is the order of precedence. Chestnut and special-only entries are
    // asked of the tile where the block enters, falling objects and the other specials of the tile
    // where it ends. What is left becomes a colour block, or a chestnut if Brown is drawn.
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
            // Later drops copy their budget from this supply, so outside the visible board it has
            // to shrink here too.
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

    // For keys, most is the smaller of two limits: with 3 allowed and 1 needed, a single key on
    // the board stops the next.
    bool ShouldSpawn(BlockType type, const TileInternal& goal, int most) const {
        return goal.IsSpecialEntry() && MayStillSpawn(type) && CountOnBoard(type) < most;
    }

    bool ShouldSpawnNewFallingItem(const TileInternal& goal) const {
        if (!goal.IsFallingObjectEntry() || !MayStillSpawn(BlockType::FallingObject))
            return false;
        int onBoard = CountOnBoard(BlockType::FallingObject);
        // This has to come before the question about the column, which divides by
        // MaxConcurrentFallingItems. No count is below a limit of 0, so the division is never
        // reached with it.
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
        // Collects the ends of this drop that are falling object entries. If there are several and
        // one has no falling object below it, this column gives way.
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
        // The left side counts the tiles before the nearest one. With 8 tiles below and at most 3
        // objects, (8 + 1) / 3 asks for at least 3.
        return nearest - below.begin() >= int(below.size() + 1) / level.Settings->MaxConcurrentFallingItems;
    }

    // Adds up the layers of the locks that are still there, less the keys being destroyed. Locks
    // of 2 and 1 layers with one such key need 2. At 0 or less no key is made.
    int GetNumberOfKeysNeeded() const {
        int layers = 0;
        for (Point location : level.Locks)
            if (const TileInternal* tile = level.Grid.At(location))
                if (const BlockerInternal* lock = tile->GetBlocker(BlockerType::Lock))
                    layers += lock->Layers;
        return layers - (level.Game ? level.Game->KeysBeingDestroyed() : 0);
    }

    // The budget of the turn plays no part here; the limits only say which kinds may be drawn. If
    // keys are the only kind and none is needed, a colour block comes instead. If no limit is
    // above 0, fireworks and bags are drawn all the same.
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
    // Needs a FallingItemPath that isn't empty. If a block gets from 6 to 5 before the one on 5
    // has left, 5 holds the new one when the old one goes, and isn't cleared.
    TileInternal *from = block->FallingItemPath.front(), *to = block->FallingItemPath.back();
    if (from->GetBlock() == block)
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

// Follows the planned paths to their ends in one go. Blocks keep their Path until the last one is
// placed, since NewBlocks reads the ends of all dropped blocks while it chooses kinds.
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
    // Each block is put down before the next is decided, so that the counts on the board include
    // it.
    for (BlockInternal* block : planned.DroppedBlocks) {
        if (block->Spawned)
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

    // Views are looked up on the tile where a path starts, except for new blocks, whose view is
    // made here once their kind is known. An item without a view doesn't set off and is left out
    // of the result.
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
        // Has to come after both loops, as it goes by launched to leave alone what has just set
        // off.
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
        // If a bubble has to go on, its block gets the same path and the two are listed as raised.
        // Otherwise the block is looked at by itself; IsMoving keeps out one whose bubble has just
        // set off.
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
            } else if (block && block->Block && !IsMoving(block) && !block->Block->IsAt(*tile.Tile)) {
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
    bool IsMoving(const BlockInternal* block) const { // by itself, or in a bubble
        return Contains(launched.DroppedBlocks, block) ||
               std::any_of(launched.RaisedBubbles.begin(), launched.RaisedBubbles.end(),
                           [&](const RaisedBubble& raised) { return raised.Block == block; });
    }

    LevelInternal& level;
    DroppedItems launched;
};

}

// The supply is copied once for each drop, and new blocks draw on the copy. For Score the plan has
// put everything on the tiles already, so the lists are returned as they are.
DroppedItems GetDroppingItems(LevelInternal& level) {
    level.PotentialSpawnableObjectsInTurn = level.SpawnableObjectsInTurn;
    DroppedItems planned = DropPlan(level).Make();
    if (level.PlayType == PlayType::Score)
        return planned;
    if (level.PlayType == PlayType::Visual)
        return Launch(level).Start(planned);
    return Land(level, std::move(planned));
}

void UpdateGrid(LevelInternal& level) {
    if (level.Game)
        level.Game->SetDroppingItems(GetDroppingItems(level));
}

// Reads the planned steps in order up to the item's own. If A was planned over a tile before B, B
// waits until A has settled or its CurrentPathStep is past that tile. An item without an entry for
// this step, such as a relaunched one, gives way to all who still have the tile ahead.
bool IsItsTurn(const LevelInternal& level, const Motion& item, int step) {
    const TileInternal* tile = item.Path.at(std::size_t(step));
    for (const auto& [who, at] : level.VisibleDrop) {
        if (who == &item && at == step)
            return true;
        // A path may have been replaced since the plan was made, so its length and the tile are
        // checked again.
        if (who && who->BlockState < BlockState::Settled && at >= who->CurrentPathStep &&
            at < int(who->Path.size()) && who->Path[std::size_t(at)] == tile)
            return false;
    }
    return true;
}

}
