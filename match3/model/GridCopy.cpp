/*
 * Makes a copy of a level with its own board to play on, and works out where hidden objects may
 * still lie. GetGridCopy copies the grid first, then replaces what its tiles point to by copies
 * from the new level's own slabs, and after that redirects the links between them.
 * SetPotentialHiddenObjectTiles comes last, as it needs the hidden objects and blockers in place.
 * It runs a HiddenObjectSearch, which reasons from the covers and writes two lists of locations to
 * the level.
 */
#include "match3/model/GridCopy.h"

#include "base/Contains.h"
#include "match3/model/BoardQueries.h"

#include <algorithm>

namespace ORVO::Match3 {

namespace {

// What a few tiles share: each is copied once.
template<class T> class Copies {
public:
    explicit Copies(Slab<T>& slab) : slab(slab) {}
    // Looks through the pairs made so far and copies only on a miss, so tiles that shared an
    // object share its copy too.
    T* Of(const T* original) {
        for (const auto& [from, to] : made)
            if (from == original)
                return to;
        made.emplace_back(original, slab.New(*original));
        return made.back().second;
    }
    auto begin() const { return made.begin(); }
    auto end() const { return made.end(); }

private:
    Slab<T>& slab;
    std::vector<std::pair<const T*, T*>> made;
};

// Fields not set here start as in a new block. GardenHosePieces is left to GetGridCopy, as
// pointing to the original's pieces would tie the two boards together.
BlockInternal* CopyBlock(const BlockInternal& block, LevelInternal& to) {
    BlockInternal* copy = to.Blocks.New(block.BlockType, block.Matchable, block.Ice, block.Layers);
    copy->Color = block.Color;
    copy->Spawned = block.Spawned;
    if (block.IsLawnMower()) {
        copy->Needed = block.Needed;
        copy->Collected = block.Collected;
        copy->Direction = block.Direction;
    }
    return copy;
}

}

std::shared_ptr<LevelInternal> GetGridCopy(const LevelInternal& level) {
    auto copy = std::make_shared<LevelInternal>(level.Settings, PlayType::Score, level.Attempt, level.Grid);
    copy->AmountOfMoves = level.AmountOfMoves;
    copy->AutoMatchChance = level.AutoMatchChance;
    copy->ColorBoosterPointsCollected = level.ColorBoosterPointsCollected;
    copy->LastMoveBoosterExplosion = level.LastMoveBoosterExplosion;
    copy->Locks = level.Locks;
    // Only type and counts are taken, so the views in GoalBlocksBeingCollected stay with the
    // original.
    for (const Goal& goal : level.Goals)
        copy->Goals.push_back({goal.GoalType, goal.Needed, goal.Collected});

    Grid& grid = copy->Grid;
    copy->Blocks.Reserve(grid.Width() * grid.Height() * 3 / 2); // with room for what will fall in
    Copies<BoomBoxInternal> boomBoxes(copy->BoomBoxes);
    Copies<TableClothInternal> cloths(copy->Cloths);
    Copies<GardenHosePiecesInternal> hoses(copy->GardenHoses);
    std::vector<std::pair<const BlockInternal*, BlockInternal*>> mowers;

    // The tiles still hold what lies on the original ones.
    for (TileInternal& tile : grid) {
        tile.Tile = nullptr;
        tile.ReservedBlock = nullptr;
        tile.ReservedBubble = nullptr;
        tile.OvergrownInProcess = false;
        if (const BlockInternal* block = tile.GetBlock()) {
            tile.SetBlock(CopyBlock(*block, *copy));
            if (block->GardenHosePieces)
                tile.GetBlock()->GardenHosePieces = hoses.Of(block->GardenHosePieces);
            if (block->IsLawnMower())
                mowers.emplace_back(block, tile.GetBlock());
        }
        if (tile.Bubble)
            tile.Bubble = copy->Bubbles.New();
        if (tile.BoomBox)
            tile.BoomBox = boomBoxes.Of(tile.BoomBox);
        if (tile.TableCloth)
            tile.TableCloth = cloths.Of(tile.TableCloth);
        // The exchange empties the tile first; otherwise AddBlocker would put the copies among the
        // original's blockers, in the list being walked.
        for (const BlockerInternal* blocker : std::exchange(tile.Blockers, {})) {
            BlockerInternal* own = copy->Blockers.New(*blocker);
            own->Blocker = nullptr;
            tile.AddBlocker(own);
        }
    }

    // Has to wait until all tiles have their own blocks, since a piece can lie on a tile that
    // comes later in the loop. Each Location has to be an existing tile.
    for (const auto& [original, hose] : hoses)
        for (GardenHosePieceInternal& piece : hose->Pieces)
            piece.GardenHose = grid.At(piece.Location)->Block;
    for (const auto& [original, cloth] : cloths)
        cloth->TableCloth = nullptr;

    for (const TileList& hidden : level.HiddenObjects) {
        TileList& tiles = copy->HiddenObjects.emplace_back();
        // Goes by cell number, as the pointers in the original's lists lead to its own tiles.
        for (const TileInternal* tile : hidden)
            tiles.push_back(&grid[level.Grid.IndexOf(*tile)]);
    }
    for (const BlockInternal* mower : level.LawnMowers) {
        auto onBoard =
            std::find_if(mowers.begin(), mowers.end(), [&](auto& pair) { return pair.first == mower; });
        // A mower that is on no tile was not copied in the loop and gets its copy here; one on the
        // board must be that same block, not a second one.
        copy->LawnMowers.push_back(onBoard != mowers.end() ? onBoard->second : CopyBlock(*mower, *copy));
    }
    for (const TableClothInternal* cloth : level.TableCloths)
        copy->TableCloths.push_back(cloths.Of(cloth));

    SetPotentialHiddenObjectTiles(*copy);
    return copy;
}

namespace {

// A tile whose cover of two layers and more says nothing about what is under it.
bool IsDeep(const TileInternal& tile) { return tile.GetHiddenObjectBlockingLayers() > 1; }

// One search over one board, run once, as its lists are filled and not reset. A tile is definitive
// when its object has been worked out, identified when it hides something still unpaired, and
// possible when something may be under it.
class HiddenObjectSearch {
public:
    explicit HiddenObjectSearch(LevelInternal& level) : level(level), grid(level.Grid) {}

    void Run(std::vector<Point>& possibleLocations, std::vector<Point>& definitiveLocations) {
        LookAtTheBoard();
        while (Pair())
            ;
        int count = int(level.HiddenObjects.size());
        // With one object left all identified tiles must be parts of it, which rules out more than
        // the look at neighbours. When all are known, nothing is marked possible.
        if (count - known == 1 && !identified.empty())
            MarkAllDoubleGrassTilesThatCanFormAHiddenObject();
        else if (known < count)
            MarkDoubleNeighboursAsPossibleHiddenObjectTiles();

        for (const TileInternal* tile : possible)
            possibleLocations.push_back(tile->Location);
        for (const TileInternal* tile : definitive)
            if (tile->HasHiddenObjectBlockingLayers())
                definitiveLocations.push_back(tile->Location);
        for (const TileInternal* tile : identified)
            definitiveLocations.push_back(tile->Location);
        possibleLocations.insert(possibleLocations.end(), definitiveLocations.begin(),
                                 definitiveLocations.end());
    }

private:
    bool Definitive(const TileInternal& tile) const { return isDefinitive.Has(grid.IndexOf(tile)); }
    void AddDefinitive(TileInternal* tile) {
        definitive.push_back(tile);
        isDefinitive.Add(grid.IndexOf(*tile));
    }
    bool Identified(const TileInternal* tile) const { return Contains(identified, tile); }
    void ForgetIdentified() {
        std::erase_if(identified, [&](const TileInternal* tile) { return Definitive(*tile); });
    }

    // An object with a bare tile is known; a tile with one layer left shows that it hides something.
    void LookAtTheBoard() {
        for (TileInternal& tile : grid) {
            // Stops a second bare tile of the same object from counting it again.
            if (!tile.HasHiddenObject() || Definitive(tile))
                continue;
            if (tile.GetHiddenObjectBlockingLayers() == 1)
                identified.push_back(&tile);
            else if (tile.GetHiddenObjectBlockingLayers() == 0)
                for (const TileList& hidden : level.HiddenObjects)
                    if (Contains(hidden, &tile)) {
                        for (TileInternal* part : hidden)
                            AddDefinitive(part);
                        // Parts with one layer may have been identified earlier in this loop.
                        ForgetIdentified();
                        ++known;
                        break;
                    }
        }
    }

    // An identified tile with a single neighbour that can go with it has found the other half.
    bool Pair() {
        bool changed = false;
        // Tiles paired in this pass stay in identified until the loop is over, since erasing would
        // upset the iteration.
        for (TileInternal* tile : identified) {
            if (Definitive(*tile))
                continue;
            TileInternal* candidate = nullptr;
            int candidates = 0;
            for (TileInternal* neighbour : GetDirectNeighbours(grid, *tile))
                if (!Definitive(*neighbour) && (IsDeep(*neighbour) || Identified(neighbour))) {
                    candidate = neighbour;
                    ++candidates;
                }
            if (candidates != 1)
                continue;
            AddDefinitive(tile);
            AddDefinitive(candidate);
            ++known;
            // Each pair takes candidates away from others: a tile with two choices may have one
            // left in the next pass.
            changed = true;
        }
        ForgetIdentified();
        return changed;
    }

    // Keeps a deep tile only if it can share a rectangle with each identified tile, not just one.
    void MarkAllDoubleGrassTilesThatCanFormAHiddenObject() {
        for (TileInternal& tile : grid)
            if (IsDeep(tile) && !Definitive(tile) && !Identified(&tile) &&
                std::none_of(identified.begin(), identified.end(), [&](const TileInternal* known) {
                    return AnyTileInRangeIsNotHiddenObjectPossible(*known, tile);
                }))
                possible.push_back(&tile);
    }

    // Several objects are open or nothing is identified, so one free neighbour is enough for a
    // deep tile; a lone one is left out.
    void MarkDoubleNeighboursAsPossibleHiddenObjectTiles() {
        for (TileInternal& tile : grid) {
            if (!IsDeep(tile) || Definitive(tile) || Identified(&tile))
                continue;
            TileList neighbours = GetDirectNeighbours(grid, tile);
            if (std::any_of(neighbours.begin(), neighbours.end(), [&](const TileInternal* neighbour) {
                    return !Definitive(*neighbour) && (IsDeep(*neighbour) || Identified(neighbour));
                }))
                possible.push_back(&tile);
        }
    }

    // Objects are rectangles: a tile between the two that hides nothing keeps them apart.
    bool AnyTileInRangeIsNotHiddenObjectPossible(const TileInternal& a, const TileInternal& b) const {
        // Walks the rectangle with a and b at its corners: for (2, 3) and (4, 4) that is six
        // tiles, four without the two. Holes don't count against it.
        for (int x = std::min(a.Location.X, b.Location.X); x <= std::max(a.Location.X, b.Location.X); ++x)
            for (int y = std::min(a.Location.Y, b.Location.Y); y <= std::max(a.Location.Y, b.Location.Y);
                 ++y) {
                const TileInternal* tile = grid.At(x, y);
                if (!tile || tile == &a || tile == &b)
                    continue;
                // A definitive tile belongs to another object and so blocks as well.
                if (Definitive(*tile) || (!IsDeep(*tile) && !tile->HasHiddenObject()))
                    return true;
            }
        return false;
    }

    const LevelInternal& level;
    Grid& grid;
    TileList definitive, identified, possible;
    TileMarks isDefinitive;
    int known = 0;
};

}

void SetPotentialHiddenObjectTiles(LevelInternal& level) {
    // Run only appends, so old results have to go first. Without hidden objects both lists stay
    // empty.
    level.PossibleHiddenObjectTiles.clear();
    level.DefinitiveHiddenObjectLocations.clear();
    if (!level.HiddenObjects.empty())
        HiddenObjectSearch(level).Run(level.PossibleHiddenObjectTiles, level.DefinitiveHiddenObjectLocations);
}

}
