/*
 * Holds the records of the rules against their views, tile by tile, and then looks at the busy
 * counters, at block views that their tile has given up, and at goals that still wait for a piece.
 * The board's own contradictions head the list, and each later step adds a sentence for what it
 * finds. The steps share the place that stands before a message, so each sets it before it
 * compares. The checks themselves change nothing on the board. They suppose a board at rest, where
 * a lock, a reservation or an unsettled block counts as a difference.
 */
#include "match3/scene/play/BoardCheck.h"

#include "base/Text.h"
#include "kit/Layers.h"
#include "match3/model/Contradictions.h"
#include "match3/scene/pieces/blocks/Block.h"
#include "match3/scene/pieces/board/Match3AssetsList.h"
#include "match3/scene/pieces/overlays/Blocker.h"
#include "match3/scene/pieces/overlays/Bubble.h"
#include "match3/scene/pieces/overlays/Ivy.h"
#include "match3/scene/pieces/overlays/Rope.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/MoveAdvice.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"

#include <algorithm>
#include <set>

namespace ORVO::Match3 {

namespace {

class Checker {
public:
    explicit Checker(const Match3Game& game) : game(game) {}

    // The contradictions are assigned to the list and not appended, so they have to come first:
    // anything found before them would be lost.
    std::vector<std::string> Check() {
        differences = FindContradictions(game.Board());
        for (const TileInternal& tile : game.Board().Grid)
            CheckTile(tile);
        // Holders go straight into the list and not through Expect, as the place would still be
        // that of the last tile.
        for (const BusyCounter* counter :
             {&game.Acting, &game.LockedForSpawning, &game.TriggeringColorBooster, &game.FlyingKeys})
            for (const std::string& holder : counter->Holders())
                differences.push_back("still held by " + holder);
        CheckStrays();
        CheckGoals();
        // A member isn't moved out by a plain return, so without the move the whole list would be
        // copied.
        return std::move(differences);
    }

private:
    void CheckTile(const TileInternal& tile) {
        where = Format("({0}, {1})", tile.Location.X, tile.Location.Y);
        // The view is taken as a reference, so every tile of the grid must have one before the
        // check is run.
        const Tile& view = ViewOf(tile);
        Expect(tile.LockCount == 0, "the tile is locked");
        Expect(!tile.ReservedBlock && !tile.ReservedBubble, "something is still expected");
        CheckBlock(tile, view);
        CheckBubble(tile, view);
        CheckBlockers(tile, view);
        // A view that is missing counts as zero layers. So no grass on either side agrees, while a
        // record of 2 without a view reads "grass has 2 layers and shows 0".
        ExpectLayers("grass", tile.GetGrass(), view.Grass ? view.Grass->Layers : 0);
        ExpectLayers("stone", tile.GetStone(), view.Stone ? view.Stone->Layers : 0);
        ExpectLayers("the upper rope", tile.TopRope, view.TopRope ? view.TopRope->Layers : 0);
        ExpectLayers("the left rope", tile.LeftRope, view.LeftRope ? view.LeftRope->Layers : 0);
        // From here on only presence is compared: a view on one side and none on the other is the
        // difference.
        Expect(tile.LilyPad == bool(view.LilyPad), "the lily pad");
        Expect(tile.HasBunny() == bool(view.Bunny), "the bunny");
        Expect(tile.HasBoomBox() == bool(view.BoomBox), "the boom box");
        Expect(tile.HasTableCloth() == bool(view.TableCloth), "the table cloth");
        Expect(tile.HasHiddenObject() == bool(view.HiddenObject), "the hidden object");
        // Two comparisons share this message: whether there is ivy at all, and whether GetIvy
        // agrees with the view's locked ivy. A tile with grass is left out of both.
        if (!tile.HasGrass())
            Expect(tile.HasIvy() == bool(view.Ivy) && tile.GetIvy() == view.HasLockedIvy(), "the ivy");
    }

    // Presence is settled first, then the links between record and view, and then the looks. From
    // the link check on, both pointers are known to be set.
    void CheckBlock(const TileInternal& tile, const Tile& view) {
        const BlockInternal* block = tile.GetBlock();
        const Block* shown = view.Block.Get();
        // The record has left the tile, but its view may stay for its last pictures. This relies
        // on the order of BlockState: whatever comes after Settled counts as bursting.
        if (!block && shown && shown->BlockInternal && shown->BlockInternal->BlockState > BlockState::Settled)
            return; // it is just bursting
        // When both are missing, the condition holds and nothing is added. In either case the
        // method ends here, so nothing below meets a null.
        if (!block || !shown)
            return Expect(!block && !shown,
                          block ? "a block isn't shown" : "a block is shown that isn't there");
        // The link has to hold in both directions, or one side could go on working with a partner
        // that has been replaced.
        Expect(block->Block == shown && shown->BlockInternal == block, "the block and its view have parted");
        // Only the beginning of the asset's name has to match, so variants that add something
        // after the block's id pass.
        Expect(shown->MadeFrom && shown->MadeFrom->Name().starts_with("board/" + GetBlockId(*block)),
               "the block looks like another one");
        Expect(block->BlockState == BlockState::Settled, "the block hasn't settled");
        // The object and its picture can be switched off separately, so both are asked.
        Expect(shown->Object().IsActiveInScene() && shown->VisualsChild->IsActiveInScene(),
               "the block is hidden");
        // Depth is left out, and the small tolerance takes up what is left of rounding after a
        // movement.
        Expect(Distance(shown->Object().Position().XY(), view.Object().Position().XY()) < 0.01f,
               "the block isn't on its tile");
        // A hint or a lean may move the picture away from the block's own place, so the offset
        // counts only when there is neither.
        Expect(game.Advice->ActiveHint() || shown->IsLeaning() ||
                   Distance(shown->VisualsChild->LocalPosition(), {}) < 0.01f,
               Format("the picture of {0} is off its place", GetBlockId(*block)));
        // The picture is measured without its sign, so one mirrored to -1 passes as 1. The object
        // itself must be back at its default scale, within 0.01.
        Expect(std::abs(shown->VisualsChild->WorldScale().X) > 0.3f &&
                   std::abs(shown->Object().LocalScale().X - shown->DefaultScale) < 0.01f,
               "the block has shrunk");
        Expect(shown->BlockSpriteRenderer->Layer == Layers::Match3, "the block lies before all others");
        Expect(game.Advice->ActiveHint() || shown->Animator->CurrentState() != "Hint",
               "the block still hints at a move");
        ExpectLayers("the block's ice", block->Ice, shown->Ice ? shown->Ice->Layers : 0);
    }

    // Presence is compared once, and the further checks run only when both sides have a bubble, so
    // a missing one is reported a single time.
    void CheckBubble(const TileInternal& tile, const Tile& view) {
        Expect(tile.HasBubble() == bool(view.Bubble), "the bubble");
        if (tile.HasBubble() && view.Bubble)
            Expect(tile.GetBubble()->Bubble == view.Bubble.Get() && view.Bubble->CurrentTile == &view &&
                       view.Bubble->IsAt(view),
                   "the bubble isn't on its tile");
        // A block in a bubble hangs under the bubble's BlockParent, so its parent in the scene
        // shows whether it was really put in.
        if (tile.HasBubble() && view.Bubble && tile.GetBlock() && view.Block)
            Expect(view.Block->Object().Parent() == view.Bubble->BlockParent.Get(),
                   "the block isn't in its bubble");
    }

    void CheckBlockers(const TileInternal& tile, const Tile& view) {
        const auto& blockers = tile.GetBlockers();
        // With different counts the layers aren't compared at all. The message names every blocker
        // of the record instead, beside the number of views.
        if (blockers.Count() != int(view.Blockers.size())) {
            std::string names;
            for (const BlockerInternal* blocker : blockers)
                names += GetBlockerId(*blocker) + " ";
            return Expect(
                false, Format("{0}is there, and {1} blockers are shown", names, int(view.Blockers.size())));
        }
        for (const BlockerInternal* blocker : blockers) {
            // The cast isn't checked at run time, so every view that a blocker's record points to
            // must be a Blocker. A null stays null and is reported below.
            auto* shown = static_cast<const Blocker*>(blocker->Blocker);
            Expect(shown != nullptr, "a blocker isn't shown");
            if (shown)
                ExpectLayers("a blocker", blocker->Layers, shown->Layers);
        }
    }

    // Views that nobody knows any more.
    void CheckStrays() {
        where = "beside the tiles";
        // A view is a stray when its record is at most settled and its tile shows another block.
        // Bursting views are passed over, and so are bunnies, which CheckTile compares on their
        // own.
        for (const Block* block : game.BlockObjectParent->GetAllInChildren<Block>(true))
            if (block->BlockInternal && block->BlockInternal->BlockState <= BlockState::Settled &&
                block->BlockInternal->BlockType != BlockType::Bunny && block->CurrentTile &&
                block->CurrentTile->Block != block)
                Expect(false, Format("there is a {0} without a tile", GetBlockId(*block->BlockInternal)));
    }

    // Or the next piece that gets one of these views would fly off without having been counted.
    void CheckGoals() {
        where = "the goals";
        // The views are compared by address alone and never read, so a goal may even hold one that
        // no longer exists.
        std::set<const VisualBlock*> onBoard;
        for (const TileInternal& tile : game.Board().Grid)
            if (tile.HasBlock())
                onBoard.insert(tile.GetBlock()->Block);
        // Only goals whose pieces leave the board are asked. Each view that they wait for must
        // still belong to a block on the grid.
        for (const Goal& goal : game.Board().Goals)
            if (KindOf(goal.GoalType).Has(LeavesBoard) &&
                goal.GoalType != GoalType::FireFlyJar) // it bursts where it stands
                for (const VisualBlock* block : goal.GoalBlocksBeingCollected)
                    Expect(onBoard.contains(block),
                           Format("{0} still waits for a piece that has gone", KindOf(goal.GoalType).Name));
    }

    // The text is built before the condition is looked at, so whatever a caller puts into it must
    // exist even when all is well.
    void Expect(bool right, const std::string& what) {
        if (!right)
            differences.push_back(where + ": " + what);
    }
    void ExpectLayers(const std::string& what, int layers, int shown) {
        Expect(layers == shown, Format("{0} has {1} layers and shows {2}", what, layers, shown));
    }

    const Match3Game& game;
    std::vector<std::string> differences;
    // It stays until the next step sets it, as in "(3, 4): the tile is locked".
    std::string where;
};

}

std::vector<std::string> FindBoardDifferences(const Match3Game& game) { return Checker(game).Check(); }

void ReportBoardDifferences() {
    for (const std::string& difference : FindBoardDifferences(*Match3Game::Instance))
        Log::Error("The board: " + difference);
}

}
