/*
 * Carries out hits on tiles: a hit finds what on the tile has to take it, lowers or removes that,
 * notes it in HitObjects, counts goals and tells the views where there are some. TakeHits and
 * TakeCascadeHits walk the tiles of matches and hand down a HitCause, whose copies share one
 * level, one hit list and one list of fireworks. A hit can set off others through fireworks, keys,
 * lawn mowers and boom boxes, so the functions here call each other recursively. Where a thing has
 * a view, several follow-up effects are left to it; without one they happen here at once.
 */
#include "match3/model/Hits.h"

#include "base/Contains.h"
#include "match3/model/AffectedFields.h"
#include "match3/model/BoardQueries.h"
#include "match3/model/Fireworks.h"
#include "match3/model/Goals.h"
#include "match3/model/MysteryBags.h"
#include "match3/model/Visuals.h"

#include <algorithm>
#include <cstdint>
#include <tuple>

namespace ORVO::Match3 {

namespace {

// A hit can reach anything on the board, also what another hit is busy with. So nothing here holds on
// to a list of the level while it hits something, and everything may have gone when it returns.

template<class T> bool Remove(std::vector<T>& list, const T& item) {
    // Takes out the first equal entry and leaves further duplicates alone. The result tells
    // whether there was one, which TakeHitBoomBox uses to ignore colours that are not wanted.
    auto found = std::find(list.begin(), list.end(), item);
    if (found == list.end())
        return false;
    list.erase(found);
    return true;
}

// The same for whatever is set off: no booster to go into, no colour, no stone.
HitCause Onwards(const HitCause& cause) {
    // The move and both lists are kept, so what follows is still scored and noted. With the
    // booster tile left in, a rocket landing there would strip all its blockers; with the colour
    // left in, a blast would count as a match beside a boom box.
    return {cause.Level, cause.HitObjects, cause.FireworksTriggered, cause.Move, nullptr, nullptr,
            {},          cause.InitialMove};
}

void TakeHitIvy(TileInternal& tile, const HitCause& cause);
void TakeHitRopes(TileInternal& tile, const HitCause& cause);

// What the block of a tile adds to the worth of a hit on what covers it.
int GetBlockScoreValue(const TileInternal& tile, int otherwise) {
    // The checks run from the highest worth down, and the first that fits decides: a firework that
    // is not matchable gives 25, not 5. Without a block the caller's own value comes back.
    const BlockInternal* block = tile.GetBlock();
    if (!block)
        return otherwise;
    if (!block->Matchable)
        return 25;
    if (block->IsFirework())
        return 5;
    if (block->IsKey() || block->IsMysteryBag())
        return 2;
    return otherwise;
}

// The layers are those from before the hit wherever a caller lowers something, so callers note
// first and lower afterwards. Growers are the exception and are noted with their new stage.
void Note(const HitCause& cause, HitType type, TileInternal& tile, int layers = 0) {
    cause.HitObjects.push_back({type, &tile, layers});
}
void NoteColor(const HitCause& cause, HitType type, TileInternal& tile, BlockColor color) {
    cause.HitObjects.push_back({type, &tile, 0, 0, {}, color});
}
// With what is inside.
ScoreHit& NoteCover(const HitCause& cause, HitType type, TileInternal& tile, int layers, int score = 0) {
    // The contained goal is read from the block that is on the tile right now, so a cover has to
    // be noted before its block is removed. The returned reference points into HitObjects and is
    // good only until the next hit is noted.
    return cause.HitObjects.emplace_back(
        ScoreHit{type, &tile, layers, score, GetGoalType(tile.GetBlock()), BlockColor::Purple});
}

void NoteHiddenLayers(const HitCause& cause, TileInternal& tile) {
    if (tile.HasHiddenObjectBlockingLayers())
        Note(cause, HitElement::HiddenObjectLayer, tile, tile.GetHiddenObjectBlockingLayers());
}

void CollectBlock(const HitCause& cause, const BlockInternal& block) {
    CollectGoal(cause.Level, GetGoalType(&block), block.Block);
}

// A lawn mower that has been cleared away no longer waits for blocks of its colour.
void RemoveBlock(const HitCause& cause, TileInternal& tile) {
    // The level's list holds plain pointers to mowers. One left in there would go on collecting
    // colours after its block has gone from the board.
    if (tile.GetBlock() && tile.GetBlock()->IsLawnMower())
        Remove(cause.Level.LawnMowers, tile.GetBlock());
    tile.RemoveBlock();
}

// Does nothing without a view. In a match that makes a booster the view flies to the booster's
// tile, otherwise it is destroyed where it is; either way the visual tile lets go of it.
void SendOff(TileInternal& tile, BlockInternal& block, const HitCause& cause) {
    if (VisualBlock* view = block.Block) {
        if (cause.NewBoosterTile && cause.NewBoosterTile->Tile) {
            // TakeHitBubble has run before this and has taken bubbles off other tiles. Only the
            // booster's tile keeps its bubble, so there the old block has to leave it first.
            if (&tile == cause.NewBoosterTile && tile.HasBubble())
                view->LeaveBubble();
            view->PlayDestroyAnimation(*cause.NewBoosterTile->Tile);
        } else
            view->PlayDestroyAnimation();
        if (tile.Tile)
            tile.Tile->SetBlock(nullptr);
    }
}

// Takes off one layer and needs a block on the tile. With Ice at 2, the first hit notes 2 and
// leaves 1, and the second notes 1, reaches 0 and counts the ice goal, which comes once per block
// and not per layer.
void TakeHitIce(TileInternal& tile, const HitCause& cause) {
    BlockInternal& block = *tile.GetBlock();
    if (block.Ice <= 0)
        return;
    NoteCover(cause, BlockerType::Ice, tile, block.Ice, GetBlockScoreValue(tile, 1));
    --block.Ice;
    if (block.Ice == 0)
        CollectGoal(cause.Level, GoalType::Ice, block.Block);
    if (block.Block)
        block.Block->TakeHitIce(block.Ice == 0, cause.DelayedDestroy);
}

// --- Things that collect the colours of destroyed blocks ---

void TriggerLawnMower(BlockInternal& mower, const HitCause& cause) {
    // Leaves the list before it drives, as the blocks it runs over may have its own colour and
    // would otherwise count for it again.
    Remove(cause.Level.LawnMowers, &mower);
    TileInternal* start = mower.CurrentTile; // a bubble or the water may have carried it there
    if (!start)
        return;
    // The mower is still read after this for its direction, so a block has to outlive its removal
    // from the tile.
    RemoveWithIce(*start, cause.Level);
    for (TileInternal* tile : GetDirectionTiles(cause.Level.Grid, start->Location, mower.Direction)) {
        HitCause onwards = cause;
        // The flag goes into a copy, as the caller's cause is still in use for the rest of its
        // hit.
        onwards.DelayedDestroy = true;
        LawnMowerDestroyCompletely(*tile, onwards);
    }
}

// A block counts for the first mower of its colour in the list and for no other. A mower with a
// view only brings score here; without one it is counted up, and with Needed at 3 the third block
// sets it off.
void TakeHitLawnMower(BlockColor color, const HitCause& cause) {
    const auto& mowers = cause.Level.LawnMowers;
    auto found = std::find_if(mowers.begin(), mowers.end(),
                              [&](const auto* each) { return each->IsSameColor(color); });
    if (found == mowers.end() || (*found)->Collected >= (*found)->Needed)
        return;
    BlockInternal& mower = **found;
    if (cause.Move)
        cause.Move->AddScore(1, "LawnMowerScore");
    if (!mower.Block && ++mower.Collected >= mower.Needed)
        TriggerLawnMower(mower, cause);
}

// Works like the mowers: the first cloth of the colour takes the block, and counting happens here
// only when the cloth has no view.
void TakeHitTableCloth(BlockColor color, const HitCause& cause) {
    auto& cloths = cause.Level.TableCloths;
    auto found = std::find_if(cloths.begin(), cloths.end(),
                              [&](const auto* each) { return each->IsSameColor(color); });
    if (found == cloths.end() || (*found)->Collected >= (*found)->Needed)
        return;
    // Refers to the cloth itself and not to its entry in the list, so it can still be used after
    // the erase below.
    TableClothInternal& cloth = **found;
    if (cause.Move)
        cause.Move->AddScore(1, "TableClothScore");
    if (cloth.TableCloth || ++cloth.Collected < cloth.Needed)
        return;
    cloths.erase(found);
    for (Point location : cloth.Tiles)
        if (TileInternal* tile = cause.Level.Grid.At(location))
            tile->RemoveTableCloth();
}

// --- Blocks ---

// The points that a booster brings for the next colour booster.
void UpdateColorBoosterPercentage(const BlockInternal& booster, const HitCause& cause) {
    LevelInternal& level = cause.Level;
    // Callers make sure that there is a game and that the booster has a view; both are used below
    // without a check.
    if (level.Attempt->AllGoalsCompleted || !level.Attempt->HasColorBar)
        return;
    int points = 10 * booster.Layers;
    int movesLeft = level.Game->MovesLeft();
    // Two boosters belong to the same move when the number of moves left has not changed in
    // between. With 2 layers each, the first brings 20 points and the second 30.
    if (level.LastMoveBoosterExplosion == movesLeft)
        points += 10; // another one in the same move
    level.LastMoveBoosterExplosion = movesLeft;
    level.Game->AddColorBoosterPoints(*booster.Block, points);
}

// The targets are chosen from the shared list of fireworks, so the firework has to be in there
// already. A rocket that hits another firework comes back in here and makes that list longer.
void SetOffFirework(const HitCause& cause) {
    HitCause rocket = Onwards(cause);
    for (TileInternal* target : SelectTargets(cause.Level, cause.FireworksTriggered))
        TakeHit(*target, rocket);
}

// Whether the hit goes on into the ground: it does under whatever has a colour, and under boosters.
bool TakeHitBlock(TileInternal& tile, const HitCause& cause) {
    BlockInternal* block = tile.GetBlock();
    if (!block)
        return false;
    // Has to be asked now, since the block may be gone from the tile by the time the answer is
    // returned.
    bool opensGround = block->IsBlockWithColor() || block->IsBooster() || block->IsColorBooster();
    // Ice takes the hit in place of the block, and the ground stays untouched. Only where a
    // booster is made does the block go in the same hit, even if some ice is left, and the match
    // then counts one layer less on that tile.
    if (block->Ice != 0) {
        TakeHitIce(tile, cause);
        if (&tile != cause.NewBoosterTile)
            return false;
        if (cause.Match)
            --cause.Match->NewBoosterTileIce;
    }

    // Cases that break meet again below the switch, where the block is collected, removed and sent
    // off. A mystery bag that has been swapped for its content skips the removal, and a booster
    // that explodes through its view returns early.
    bool remove = true;
    switch (block->BlockType) {
    case BlockType::Booster:
        Note(cause, BlockType::Booster, tile, block->Layers);
        // With a view and a game the block stays on the tile here, and the explosion is left to
        // the view. Otherwise the booster is merely removed like other blocks, with no blast from
        // here.
        if (block->Block && cause.Level.Game) {
            CollectBlock(cause, *block);
            UpdateColorBoosterPercentage(*block, cause);
            block->Block->Explode(cause.Level, cause.NewBoosterTile);
            return opensGround;
        }
        break;
    case BlockType::ColorBlock: {
        BlockColor color = block->Color.value_or(BlockColor::Purple);
        NoteColor(cause, BlockType::ColorBlock, tile, color);
        if (block->Color) {
            TakeHitLawnMower(color, cause);
            TakeHitTableCloth(color, cause);
        }
        break;
    }
    case BlockType::Key:
        NoteColor(cause, BlockType::Key, tile, block->Color.value_or(BlockColor::Purple));
        // Without a view the key opens the first lock in the list at once. TakeHitLock accepts a
        // null blocker, so the result of GetBlocker needs no check.
        if (!block->Block && !cause.Level.Locks.empty())
            if (TileInternal* lockTile = cause.Level.Grid.At(cause.Level.Locks.front()))
                TakeHitLock(*lockTile, lockTile->GetBlocker(BlockerType::Lock), cause);
        break;
    case BlockType::HoneyJar:
        Note(cause, BlockType::HoneyJar, tile);
        // The jar goes, but its tile is left with one layer of honey.
        tile.AddBlocker(cause.Level.Blockers.New(BlockerInternal{BlockerType::Honey, false, 1}));
        break;
    case BlockType::MoveBonus:
        Note(cause, BlockType::MoveBonus, tile, block->Layers);
        cause.Level.AmountOfMoves += block->Layers;
        if (cause.Level.Game)
            cause.Level.Game->AddMoves(block->Layers);
        break;
    case BlockType::Firework:
        NoteColor(cause, BlockType::Firework, tile, block->Color.value_or(BlockColor::Purple));
        // Comes before SetOffFirework, which picks its targets with this list in hand. The block
        // itself is still on the tile while the rockets hit.
        cause.FireworksTriggered.push_back(&tile);
        if (!block->Block)
            SetOffFirework(cause);
        break;
    case BlockType::MysteryBag:
        NoteColor(cause, BlockType::MysteryBag, tile, block->Color.value_or(BlockColor::Purple));
        // The bag's goal is counted before the new block takes its place, as the common part below
        // is skipped for it. On the booster's tile nothing is spawned, because the booster needs
        // the room.
        if (!block->Block && &tile != cause.NewBoosterTile) {
            CollectBlock(cause, *block);
            SpawnNewBlock(cause.Level, tile);
            remove = false;
        }
        break;
    default: Note(cause, block->BlockType, tile); break;
    }

    // Rockets or a lock opened above may have led back to this tile and cleared it. Going on would
    // then hit the bubble and the ground twice for one block.
    if (!tile.GetBlock())
        return false;
    // The comparison with the old pointer keeps a block that arrived in the meantime from being
    // removed in its place.
    if (remove && tile.GetBlock() == block) {
        CollectBlock(cause, *block);
        RemoveBlock(cause, tile);
    }
    // Comes after the removal, so the bubble is noted with what is on the tile now and not with
    // the block that has just been counted.
    TakeHitBubble(tile, cause);
    if (remove)
        SendOff(tile, *block, cause);
    return opensGround;
}

// One that came without any layers.
void RemoveSpentBlock(TileInternal& tile) {
    // Notes no hit and counts no goal, as there was no layer to take.
    tile.RemoveBlock();
    if (tile.Tile)
        tile.Tile->SetBlock(nullptr);
}

// One layer for each hit, and ice first. A block with 3 layers is noted with 3, 2 and 1; the goal
// is counted and the block removed only on the third hit.
void TakeHitLayeredBlock(TileInternal& tile, const HitCause& cause) {
    BlockInternal& block = *tile.GetBlock();
    if (block.Ice != 0)
        return TakeHitIce(tile, cause);
    if (block.Layers < 1)
        return RemoveSpentBlock(tile);
    Note(cause, block.BlockType, tile, block.Layers);
    --block.Layers;
    if (block.Block)
        block.Block->LowerLayers();
    if (block.Layers > 0)
        return;
    CollectBlock(cause, block);
    // Chestnuts have no colour of their own to collect, so they count as a brown block for table
    // cloths.
    if (block.IsChestnut())
        TakeHitTableCloth(BlockColor::Brown, cause);
    tile.RemoveBlock();
    TakeHitBubble(tile, cause);
    if (block.Block)
        block.Block->PlayDestroyAnimation();
}

void TakeHitFireFlyJar(TileInternal& tile, const HitCause& cause) {
    BlockInternal& block = *tile.GetBlock();
    if (block.Ice != 0)
        return TakeHitIce(tile, cause);
    if (block.Layers < 1)
        return RemoveSpentBlock(tile);
    Note(cause, BlockType::FireFlyJar, tile, block.Layers);
    --block.Layers;
    if (block.Block)
        block.Block->LowerAmount();
    // Unlike other layered blocks, a jar with 3 layers brings its goal three times, so this stands
    // before the check for what is left.
    CollectBlock(cause, block); // each firefly counts
    if (block.Layers > 0)
        return;
    tile.RemoveBlock();
    if (block.Block && cause.DelayedDestroy)
        block.Block->PlayDestroyAnimation();
    else if (block.Block)
        block.Block->SafeDestroy();
}

// Mushrooms stay until each of them has been hit, and then go together.
void TakeHitMushroomBlock(TileInternal& tile, const HitCause& cause) {
    BlockInternal& block = *tile.GetBlock();
    // Layers serves as a mark here: 2 is a mushroom that waits for its hit, 1 is one that has had
    // it. Further hits on a marked one change nothing.
    if (block.Layers != 2)
        return;
    Note(cause, BlockType::Mushroom, tile, 2);
    block.Layers = 1;
    if (block.Block)
        block.Block->TakeHit();
    TileList mushrooms = GetAllMushroomsInGrid(cause.Level.Grid);
    // With three mushrooms, the first two hits end here since one still has 2 layers. The third
    // finds none, brings the 25 points and clears them all, or hands over to the view if there is
    // one.
    if (std::any_of(mushrooms.begin(), mushrooms.end(),
                    [](auto* each) { return each->GetBlock()->Layers == 2; }))
        return;
    if (cause.Move)
        cause.Move->AddScore(25, "MushroomScore");
    if (block.Block)
        block.Block->SetFinalMushroom();
    else
        for (TileInternal* mushroom : mushrooms)
            RemoveWithIce(*mushroom, cause.Level);
}

// The hit may land on any piece, but the hose gets shorter at its head. Without a view, a hose of
// 4 pieces goes to 3, then 2, and the third hit takes the last two together and counts the goal.
void TakeHitGardenHose(TileInternal& tile, const HitCause& cause) {
    Note(cause, BlockType::GardenHose, tile);
    BlockInternal& block = *tile.GetBlock();
    if (block.Block)
        return block.Block->DestroyBodyBlock();
    GardenHosePiecesInternal* hose = block.GardenHosePieces;
    if (!hose || hose->Pieces.empty())
        return tile.RemoveBlock();
    auto removeLast = [&] {
        if (TileInternal* last = cause.Level.Grid.At(hose->GetHeadPiece().Location))
            RemoveWithIce(*last, cause.Level);
        // Relies on the head being the last entry of Pieces, since its location was read just
        // before.
        hose->Pieces.pop_back();
    };
    removeLast();
    if (hose->Pieces.size() == 1) {
        CollectGoal(cause.Level, GoalType::GardenHose);
        removeLast();
    }
}

BlockColor GetMostOccuringColor(const LevelInternal& level) {
    OrderedMap<BlockColor, int> counts;
    for (const TileInternal& tile : level.Grid)
        if (tile.HasBlock() && tile.GetBlock()->IsColorBlock() && tile.GetBlock()->Color)
            ++counts[*tile.GetBlock()->Color];
    std::pair<BlockColor, int> most = {BlockColor::Purple, 0};
    // The comparison is strict, so of two colours with the same count the one that the map yields
    // first wins. A board without coloured blocks gives purple.
    for (const auto& count : counts)
        if (count.second > most.second)
            most = count;
    return most.first;
}

// Without a partner to be swapped with it takes the colour of which there is most.
void TriggerColorBooster(TileInternal& tile, const HitCause& cause) {
    VisualBlock* view = tile.GetBlock()->Block;
    // Without a view or a game the booster stays on the board and nothing is noted.
    if (!view || !cause.Level.Game)
        return;
    cause.Level.Game->CountColorBoosterTriggered();
    std::vector<ScoreMatch> matches = {{MatchType::ColorBooster, {&tile}, GetMostOccuringColor(cause.Level)}};
    // The view shares ownership of this move, and the match it is given lives inside it. The level
    // has to be held by a shared_ptr itself, or shared_from_this throws.
    auto move =
        std::make_shared<ScoreMove>(&tile, nullptr, std::move(matches), cause.Level.shared_from_this());
    view->TriggerColorBooster(move, move->Matches.front());
}

// The tile has no blockers.
void DestroyBlock(TileInternal& tile, const HitCause& cause) {
    // The order of the branches decides what shields what. Hardened ivy takes the hit before any
    // block, and a falling object is never destroyed here: only the grass under it and its bubble
    // are hit. Ice sends a colour booster or a falling object past its own branch.
    const BlockInternal* block = tile.GetBlock();
    if (!block) {
        TakeHitGrassOrIvy(tile, cause);
        TakeHitBubble(tile, cause);
    } else if (tile.GetIvy())
        TakeHitIvy(tile, cause);
    else if (block->IsColorBooster() && block->Ice == 0 && !cause.Move)
        TriggerColorBooster(tile, cause);
    else if (block->IsFallingObject() && block->Ice == 0) {
        if (tile.HasGrass())
            TakeHitGrassOrIvy(tile, cause);
        TakeHitBubble(tile, cause);
    } else if (block->IsGardenHose())
        TakeHitGardenHose(tile, cause);
    else if (block->Has(LosesLayers)) {
        if (block->IsFireFlyJar())
            TakeHitFireFlyJar(tile, cause);
        else if (block->IsMushroom())
            TakeHitMushroomBlock(tile, cause);
        else
            TakeHitLayeredBlock(tile, cause);
        if (tile.HasHiddenObject())
            NoteHiddenLayers(cause, tile);
    } else {
        HitCause below = cause;
        // Has to be read before TakeHitBlock, after which the booster may be gone. It lets a
        // booster break the stone it stands on, while a coloured block leaves stone whole.
        below.DestroyStone |= block->IsBooster();
        bool hadIvy = tile.HasIvy();
        if (!TakeHitBlock(tile, cause))
            return;
        // On copies, ivy out of a mystery bag is hit at once. In a game it has only just come.
        if (tile.HasIvy() && !hadIvy && cause.Level.PlayType != PlayType::Score)
            TakeHitRopes(tile, cause);
        else
            TakeHitGrassOrIvy(tile, below);
    }
}

// --- Blockers ---

// One layer. True when the blocker has none left.
bool DestroyBlocker(TileInternal& tile, BlockerInternal& blocker, const HitCause& cause) {
    // A blocker that has no layers left is reported as finished without being noted or counted a
    // second time.
    if (blocker.Layers <= 0)
        return true;
    BlockerType type = blocker.BlockerType;
    if (type == BlockerType::Honey && tile.IsOvergrownInProcess())
        return false;

    // Under a chain or rock the block sets the worth: 5 with a firework, 2 with a key, 1 with
    // nothing special or no block at all. Other blockers are noted with a score of 0.
    bool worthItsBlock = type == BlockerType::Chain || type == BlockerType::Rock;
    ScoreHit& hit =
        NoteCover(cause, type, tile, blocker.Layers, worthItsBlock ? GetBlockScoreValue(tile, 1) : 0);
    if (type == BlockerType::ColorBox)
        hit.Color = blocker.Color;
    if (type == BlockerType::TallGrass)
        hit.ContainedGoalType = tile.HasBunny() ? std::optional(GoalType::Bunny) : std::nullopt;
    if (cause.Move && cause.InitialMove) {
        cause.Move->HasHitHoney |= type == BlockerType::Honey;
        cause.Move->HasHitFlyTrap |= type == BlockerType::FlyTrap;
    }

    // The goal counts once, with the last layer, whatever the number before. The blocker is not
    // taken off the tile here; callers do that when the result is true.
    if (--blocker.Layers == 0) {
        CollectGoal(cause.Level, KindOf(type).Goal);
        if (type == BlockerType::TallGrass && tile.HasBunny()) {
            CollectGoal(cause.Level, GoalType::Bunny, tile.GetBunny()->Bunny);
            tile.RemoveBunny();
            if (tile.Tile)
                tile.Tile->RemoveBunny();
        }
    }
    if (blocker.Blocker)
        blocker.Blocker->TakeHit();
    return blocker.Layers == 0;
}

// A booster is made here: everything makes way for it.
void DestroyAllBlockers(TileInternal& tile, const HitCause& cause) {
    for (BlockerInternal* blocker : tile.GetBlockers()) {
        // One note for each layer, as they all go at once. Each note carries the full count, so 3
        // layers give three notes of 3.
        for (int i = 0; i < blocker->Layers; ++i)
            NoteCover(cause, blocker->BlockerType, tile, blocker->Layers, GetBlockScoreValue(tile, 1));
        if (blocker->Blocker)
            blocker->Blocker->RemoveAllLayers();
        CollectGoal(cause.Level, KindOf(blocker->BlockerType).Goal);
    }
    tile.Blockers.Clear();
    if (tile.Tile)
        tile.Tile->ClearBlockers();
}

void TakeHitBlocker(TileInternal& tile, const HitCause& cause) {
    // After the blockers the block goes in the same hit, so that the tile is free for the booster.
    // On other tiles one hit takes one layer of one blocker and the block below is not touched.
    if (&tile == cause.NewBoosterTile) {
        DestroyAllBlockers(tile, cause);
        TakeHitBlock(tile, cause);
        return;
    }
    // The first blocker is taken unless there is a box, and of several boxes the last one. The
    // caller has checked that there is at least one blocker, so this is not null after the loop.
    BlockerInternal* hit = nullptr; // boxes close over everything else
    for (BlockerInternal* blocker : tile.GetBlockers())
        if (!hit || blocker->BlockerType == BlockerType::Box || blocker->BlockerType == BlockerType::ColorBox)
            hit = blocker;
    if (!DestroyBlocker(tile, *hit, cause))
        return;
    if (hit->BlockerType == BlockerType::FlyTrap && hit->Blocker && !cause.LawnMowerHit)
        return; // it lets go of its block first
    tile.RemoveBlocker(hit);
    if (hit->BlockerType == BlockerType::Lock)
        Remove(cause.Level.Locks, tile.Location);
    if (tile.Tile && hit->Blocker)
        tile.Tile->RemoveBlocker(hit->Blocker);
}

// --- The ground ---

void TakeHitRope(TileInternal* tile, WallType side, const HitCause& cause) {
    if (!tile)
        return;
    int& layers = side == WallType::Top ? tile->TopRope : tile->LeftRope;
    if (layers <= 0)
        return;
    // Within a move a rope is lowered once at most, even when the tiles on both of its sides are
    // hit. Without a move there is no such memory, and each hit lowers it.
    if (cause.Move) {
        auto& ropesHit = cause.Move->RopesHit;
        std::pair rope(tile, side);
        if (Contains(ropesHit, rope))
            return;
        ropesHit.push_back(rope);
    }
    Note(cause, HitElement::Rope, *tile, layers);
    --layers;
    if (tile->Tile)
        tile->Tile->LowerRope(side);
}

// A tile stores only its left and top ropes. Its right rope is the left one of its neighbour, and
// its bottom rope the top one of the tile below; past the edge of the board the neighbour is null
// and is skipped.
void TakeHitRopes(TileInternal& tile, const HitCause& cause) {
    Grid& grid = cause.Level.Grid;
    TakeHitRope(&tile, WallType::Left, cause);
    TakeHitRope(&tile, WallType::Top, cause);
    TakeHitRope(grid.RightOf(tile), WallType::Left, cause);
    TakeHitRope(grid.Below(tile), WallType::Top, cause);
}

void TakeHitIvy(TileInternal& tile, const HitCause& cause) {
    if (!tile.HasIvy())
        return;
    // Hardened ivy normally keeps the block from being hit, but where a booster is made the block
    // has to go as well.
    if (&tile == cause.NewBoosterTile && tile.GetIvy() && tile.GetBlock())
        TakeHitBlock(tile, cause);
    if (cause.Move && cause.InitialMove)
        cause.Move->HasHitIvy = true;
    int locked = tile.GetIvy();
    // Ivy that has not hardened is noted with 1 layer, and one lock on it makes that 2. Noted
    // before lowering, so the note has the state the hit found.
    NoteCover(cause, HitElement::Ivy, tile, 1 + locked, GetBlockScoreValue(tile, locked));
    tile.LowerIvy();
    if (!tile.HasIvy())
        CollectGoal(cause.Level, GoalType::Ivy);
}

void RemoveHiddenObjectIfCleared(TileInternal& tile, const HitCause& cause) {
    if (tile.HasHiddenObjectBlockingLayers() || !tile.HasHiddenObject())
        return;
    auto& all = cause.Level.HiddenObjects;
    auto found =
        std::find_if(all.begin(), all.end(), [&](const TileList& hidden) { return Contains(hidden, &tile); });
    // The object is found only when no tile over it has blocking layers any more. If one of four
    // is still covered, clearing the other three changes nothing here.
    if (found == all.end() || std::any_of(found->begin(), found->end(),
                                          [](auto* part) { return part->HasHiddenObjectBlockingLayers(); }))
        return;

    // A copy, since the entry is erased next and the hits below may change the list of the level.
    // All parts are freed before the first hit, so none of those hits can find the same object
    // again.
    TileList hidden = *found;
    all.erase(found);
    for (TileInternal* part : hidden)
        part->RemoveHiddenObject();
    for (TileInternal* part : hidden) {
        const BlockInternal* block = part->GetBlock();
        if (block && !part->HasBlockers() && !block->Has(StaysOverFinds)) {
            HitCause uncovered = cause;
            // Without the match this extra hit cannot lower NewBoosterTileIce once more.
            uncovered.Match = nullptr;
            uncovered.DelayedDestroy = true;
            TakeHitBlock(*part, uncovered);
        }
    }
    CollectGoal(cause.Level, GoalType::Hidden);
    if (VisualHiddenObject* view = tile.Tile ? tile.Tile->GetHiddenObject() : nullptr)
        view->PlayDestroyAnimation();
}

void TakeHitStoneOrGrass(TileInternal& tile, bool stone, const HitCause& cause) {
    // Read before lowering, for the note. A single layer with no hidden object under it is lowered
    // without a note, and so is everything once the level has no hidden objects left.
    int layers = stone ? tile.GetStone() : tile.GetGrass();
    if ((tile.HasHiddenObject() || layers > 1) && !cause.Level.HiddenObjects.empty())
        Note(cause, stone ? HitElement::Stone : HitElement::Grass, tile, layers);
    if (stone)
        tile.LowerStone();
    else
        tile.LowerGrass();
    RemoveHiddenObjectIfCleared(tile, cause);
}

// --- Boom boxes ---

void ExplodeBoomBox(const std::vector<Point>& tiles, const HitCause& cause) {
    // The whole list is gathered first, because the hits change which tiles are blocked. Tiles
    // whose blockers shield them from boosters stay out.
    TileList affected;
    for (TileInternal& tile : cause.Level.Grid)
        if (!tile.BlockerBlocksBeingAffectedByBooster())
            AddTileOrHoseBase(cause.Level.Grid, &tile, affected);
    for (TileInternal* tile : affected)
        TakeHit(*tile, Onwards(cause));
    // The box is still on its tiles during the blast. The hits carry no colour, so they pass it by
    // and reach what else is there.
    for (Point location : tiles)
        if (TileInternal* tile = cause.Level.Grid.At(location))
            tile->RemoveBoomBox();
}

void TakeHitBoomBox(TileInternal& tile, BlockColor color, const HitCause& cause) {
    BoomBoxInternal& box = *tile.GetBoomBox();
    // Each colour is needed once. A box with purple and brown loses purple to the first purple
    // match, ignores a second one, and is done with brown.
    if (!Remove(box.Colors, color))
        return;
    Note(cause, HitElement::BoomBox, tile);
    VisualBoomBox* view = tile.Tile ? tile.Tile->GetBoomBox() : nullptr;
    if (view)
        view->DestroyColor(color);
    if (!box.Colors.empty())
        return;
    if (view)
        view->PlayDestroyAnimation(); // the game explodes it when its turn comes
    else
        ExplodeBoomBox(box.Tiles, cause);
}

// Matched tiles are hit first, with the booster's tile known but no colour. The affected tiles
// follow with the colour and without the booster's tile, so a boom box reacts to matches beside it
// and not to those on its own tile.
void TakeHitsOf(ScoreMove& move, ScoreMatch& match, bool initialMove, TileList& fireworks) {
    HitCause cause{*move.Level, move.HitObjects,      fireworks, &move,
                   &match,      match.NewBoosterTile, {},        initialMove};
    for (TileInternal* tile : match.MatchedTiles)
        TakeHit(*tile, cause);
    cause.NewBoosterTile = nullptr;
    cause.MatchColor = match.MatchColor;
    for (TileInternal* tile : match.AffectedTiles)
        TakeHit(*tile, cause);
}

}

void TakeHit(TileInternal& tile, const HitCause& cause) {
    // A grower swallows the hit, whatever else is on its tile. Past stage 2, or once all goals are
    // completed, the tile is hit like any other.
    if (tile.IsGrowingTile() && tile.GetGrowerStage() <= 2 && !cause.Level.Attempt->AllGoalsCompleted) {
        tile.IncreaseGrowerStage();
        Note(cause, HitElement::Grower, tile, tile.GetGrowerStage());
    } else if (tile.HasBoomBox() && cause.MatchColor)
        TakeHitBoomBox(tile, *cause.MatchColor, cause);
    else if (!tile.HasBlockers())
        DestroyBlock(tile, cause);
    else {
        TakeHitBlocker(tile, cause);
        if (!cause.Level.HiddenObjects.empty())
            NoteHiddenLayers(cause, tile);
    }
}

// For hits outside a move: nothing is scored, a colour booster goes off by itself, and the notes
// are dropped at the end.
void TakeHit(TileInternal& tile, LevelInternal& level) {
    std::vector<ScoreHit> hits;
    TileList fireworks;
    TakeHit(tile, HitCause{level, hits, fireworks});
}

void TakeHits(ScoreMove& move, bool initialMove) {
    move.HitObjects.clear();
    move.HitObjects.reserve(32);
    // One list for all matches, so fireworks of a later match choose their targets knowing those
    // of the earlier ones.
    TileList fireworks;
    for (ScoreMatch& match : move.Matches)
        TakeHitsOf(move, match, initialMove, fireworks);
}

void TakeHits(ScoreMove& move, ScoreMatch& match, bool initialMove) {
    // Drops the hits of earlier calls as well, so afterwards the move holds those of this match
    // alone.
    move.HitObjects.clear();
    TileList fireworks;
    TakeHitsOf(move, match, initialMove, fireworks);
}

// Adds to the hits the move already has instead of clearing them. All matched tiles come before
// any affected tile, across all matches, whereas TakeHits finishes one match before it begins the
// next.
void TakeCascadeHits(ScoreMove& move, std::vector<ScoreMatch>& matches) {
    TileList fireworks;
    for (ScoreMatch& match : matches)
        for (TileInternal* tile : match.MatchedTiles)
            TakeHit(*tile, {*move.Level, move.HitObjects, fireworks, &move, &match, match.NewBoosterTile});
    for (ScoreMatch& match : matches)
        for (TileInternal* tile : match.AffectedTiles)
            TakeHit(*tile,
                    {*move.Level, move.HitObjects, fireworks, &move, &match, nullptr, match.MatchColor});
}

void TakeHitLock(TileInternal& tile, BlockerInternal* lock, const HitCause& cause) {
    if (!lock || !DestroyBlocker(tile, *lock, cause))
        return;
    tile.RemoveBlocker(lock);
    // Keys go to the front of this list. A lock with 2 layers stays there after the first key; the
    // second opens it, and only then is the next lock's turn.
    Remove(cause.Level.Locks, tile.Location);
    if (tile.Tile && lock->Blocker)
        tile.Tile->RemoveBlocker(lock->Blocker);
}

void TakeHitBubble(TileInternal& tile, const HitCause& cause) {
    if (!tile.HasBubble())
        return;
    VisualBubble* view = tile.GetBubble()->Bubble;
    // A booster made here takes over the bubble, so only the old block is unlinked from it, and no
    // goal counts.
    if (&tile == cause.NewBoosterTile) {
        if (view)
            view->UnLinkBlock();
        return;
    }
    tile.RemoveBubble();
    CollectGoal(cause.Level, GoalType::Bubble);
    NoteCover(cause, HitElement::Bubble, tile, 1, GetBlockScoreValue(tile, 1));
    if (view) {
        view->PlayMatchAnimation();
        if (tile.Tile)
            tile.Tile->SetBubble(nullptr);
    }
}

// Ropes are hit in any case, then one thing at most: ivy, or else stone, or else grass. Stone that
// may not be broken takes nothing and still shields the grass below it.
void TakeHitGrassOrIvy(TileInternal& tile, const HitCause& cause) {
    TakeHitRopes(tile, cause);
    if (tile.HasIvy())
        TakeHitIvy(tile, cause);
    else if (tile.HasStone()) {
        if (cause.DestroyStone)
            TakeHitStoneOrGrass(tile, true, cause);
    } else if (tile.HasGrass())
        TakeHitStoneOrGrass(tile, false, cause);
}

void LawnMowerDestroyCompletely(TileInternal& tile, const HitCause& cause) {
    // Everything about the tile that a hit can change. Some things stand firm, like stone under a
    // block, and others wait for their views: then the mower drives on.
    auto state = [&] {
        std::int64_t blockers = 0;
        // The extra 1 keeps a blocker without layers apart from no blocker. One with 2 layers
        // counts 3, then 2, then 0 when it is gone.
        for (const BlockerInternal* blocker : tile.GetBlockers())
            blockers += blocker->Layers + 1;
        const BlockInternal* block = tile.GetBlock();
        return std::tuple(blockers, block, block ? block->Layers : 0, block ? block->Ice : 0, tile.GetGrass(),
                          tile.GetStone(), tile.Ivy);
    };
    while (!tile.HasBoomBox() && !tile.HasTableCloth()) {
        const BlockInternal* block = tile.GetBlock();
        bool spared = block && block->Has(SparedByMowers);
        // The tile is done when nothing is left but perhaps a block that mowers spare. Each round
        // below takes one hit's worth, so several layers need several rounds.
        if (!tile.HasBlockers() && (!block || spared) && !tile.HasHiddenObjectBlockingLayers() &&
            !tile.HasIvy())
            return;
        auto before = state();
        HitCause hit = cause;
        hit.MatchColor.reset();
        if (tile.HasBlockers() || !spared) {
            // Honey marked as overgrowing refuses hits in DestroyBlocker, and the mower would stop
            // at it.
            tile.SetOvergrownInProcess(false);
            hit.LawnMowerHit = true;
            hit.DestroyStone = false;
            TakeHit(tile, hit);
        } else {
            // The spared block is left out, and only the ground under it is hit, stone included.
            hit.DestroyStone = true;
            TakeHitGrassOrIvy(tile, hit);
        }
        // A round that changed nothing would repeat for ever, so this ends the loop.
        if (state() == before)
            return;
    }
}

// Any number of ice layers counts as one ice goal. The goal of the block itself is not counted and
// no hit is noted, so callers see to that where it matters.
void RemoveWithIce(TileInternal& tile, LevelInternal& level) {
    if (tile.GetBlock() && tile.GetBlock()->Ice > 0)
        CollectGoal(level, GoalType::Ice);
    tile.RemoveBlock();
}

TileList GetAllMushroomsInGrid(Grid& grid) {
    TileList mushrooms;
    for (TileInternal& tile : grid)
        if (tile.HasBlock() && tile.GetBlock()->IsMushroom())
            mushrooms.push_back(&tile);
    return mushrooms;
}

}
