/*
 * Moves a bubble along the path in its model and keeps the tiles, the model and the carried block
 * in step. SetPath prepares a rise. RaiseBubbleUpdate then turns speed into a distance for the
 * frame and spends it through MoveToTile or MoveToTeleportTile, while EnterTile claims a tile
 * before the bubble gets there. IncreasePathStep ends the path by settling bubble and block. A
 * burst runs through PlayMatchAnimation and a clip event, while SafeDestroy removes the bubble
 * without animation.
 */
#include "match3/scene/pieces/overlays/Bubble.h"

#include "kit/audio/AudioManager.h"
#include "match3/model/GridUpdate.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/blocks/Block.h"
#include "match3/scene/pieces/board/BoardEffects.h"
#include "match3/scene/pieces/board/Drift.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "platform/Animator.h"
#include "platform/Engine.h"
#include "session/GameValues.h"

#include <algorithm>

namespace ORVO::Match3 {

void Bubble::Link(Match3::BubbleInternal& bubble) {
    BubbleInternal = &bubble;
    bubble.Bubble = this;
}

// --- Its place ---

void Bubble::SetBubbleOnTile(Tile& tile) {
    Get<Animator>()->SetBool("RiseUp", false);
    // A tile holds one bubble. The newcomer is dropped from the list of raised bubbles and the
    // tile keeps the one it has.
    if (tile.Bubble && tile.Bubble != this) {
        Log::Error("Trying to assign bubble to tile that already has a bubble!");
        std::erase_if(Host().DroppingItems.RaisedBubbles,
                      [&](const RaisedBubble& raised) { return raised.Bubble == BubbleInternal; });
        return;
    }
    SwapBubbleToTile(tile);
    speed = 0;
    Object().SetPosition(tile.Object().Position());
    if (tile.Block)
        AssignBlockToBubble(*tile.Block);
    TileInternal& place = *tile.TileInternal;
    place.SetBubble(BubbleInternal);
    BubbleInternal->CurrentTile = BubbleInternal->PreviousTile = &place;
    // A reservation that belongs to another bubble is left alone.
    if (place.ReservedBubble == BubbleInternal)
        place.RemoveReservedBubble();
}

void Bubble::SwapBubbleToTile(Tile& tile) {
    waiting = false;
    CurrentTile = tile;
    tile.Bubble = this;
    BubbleInternal->BlockState = BlockState::Settled;
}

bool Bubble::IsAt(const VisualTile& visualTile) const {
    const Tile& tile = static_cast<const Tile&>(visualTile);
    // During a glide the bubble counts as being at its new tile, although it is still seen on the
    // way there.
    if (CurrentTile == &tile && glide.Running())
        return true;
    return Distance(Object().Position().XY(), tile.Object().Position().XY()) < 0.001f;
}

void Bubble::StreamTo(VisualTile& visualFrom, VisualTile& visualTo) {
    Tile &from = static_cast<Tile&>(visualFrom), &to = static_cast<Tile&>(visualTo);
    // Another bubble may have been entered on this tile already, and its entry must stay.
    if (from.Bubble == this)
        from.Bubble = nullptr;
    SwapBubbleToTile(to);
    glide = Drift(Object(), from, to);
}

// --- The block inside ---

void Bubble::AssignBlockToBubble(Block& block) {
    // A different block goes back to the board first, so that the bubble holds one at most.
    if (linkedBlock && linkedBlock != &block)
        ResetLinkedBlock();
    linkedBlock = block;
    block.Object().SetParent(BlockParent.Get());
    block.Object().SetLocalPosition({});
    block.Object().SetLocalRotation({});
    block.Object().SetLocalScale(1.0f);
}

void Bubble::ResetLinkedBlock() {
    Ref<Block> block = std::exchange(linkedBlock, nullptr);
    if (block && block->Object().Parent() == BlockParent) // or it has left by itself
        block->ReturnToBoard();
}

void Bubble::EnableShaking(bool on) { Get<Animator>()->SetBool("Shaking", on); }

// --- Rising ---

void Bubble::SetPath() {
    BubbleInternal->CurrentPathStep = 0;
    if (BubbleInternal->Path.empty())
        return;
    // A moving bubble keeps its speed when it gets a new path. One at rest needs this start,
    // because RaiseBubbleUpdate multiplies the speed and would never get away from zero.
    speed = std::max(speed, GameValues::Instance().BubbleStartFallSpeed);
    BubbleInternal->BlockState = BlockState::Falling;
    // With null here the first tile of the path counts as not entered yet, so EnterTile runs for
    // it too.
    BubbleInternal->CurrentPathTile = nullptr;
    BubbleInternal->PreviousTile = CurrentTile ? CurrentTile->TileInternal : nullptr;
}

bool Bubble::RaiseBubbleUpdate(const RaisedBubble& raised, bool spawningLocked) {
    const GameValues& values = GameValues::Instance();
    Match3::BubbleInternal& bubble = *BubbleInternal;
    if (bubble.BlockState >= BlockState::Settled ||
        (spawningLocked && bubble.BlockState == BlockState::Spawned))
        return false;
    // While spawning is locked, a bubble that has a tile settles there. Its path shrinks to that
    // one tile, the old goal loses the reservations, and the block gets the same path so that both
    // finish together.
    if (spawningLocked && CurrentTile) {
        TileInternal& goal = *bubble.Path.back();
        if (goal.ReservedBubble == &bubble)
            goal.RemoveReservedBubble();
        bubble.Path.assign(1, CurrentTile->TileInternal);
        bubble.CurrentPathStep = 0;
        if (raised.Block) {
            if (goal.ReservedBlock == raised.Block)
                goal.RemoveReservedBlock();
            raised.Block->Path = bubble.Path;
            raised.Block->CurrentPathStep = 0;
        }
    }
    auto next = [&]() -> Tile& { return ViewOf(*bubble.Path.at(bubble.CurrentPathStep)); };
    if (waiting) {
        if (!CanMoveOn(raised))
            return true;
        waiting = false;
        Get<Animator>()->SetBool("RiseUp", true);
        speed = values.BubbleStartFallSpeed;
    }
    // The speed grows by a share of itself: 4 with an acceleration of 2 and a frame of 0.05
    // seconds gives a factor of 1.1, so 4.4, unless the maximum is lower.
    speed = std::min(speed * (values.BubbleFallExceleration * Time::Frame() + 1), values.BubbleMaxFallSpeed);
    float distance = speed * Time::Frame();
    // One frame can cross several tiles: with 0.5 to spend and a tile 0.3 away, 0.2 is left for
    // the next one.
    while (distance > 0 && bubble.BlockState <= BlockState::AlmostThere) {
        Tile& tile = next();
        // The frame in which it stops still returns false. Only a later frame that finds the way
        // blocked returns true.
        if (!CanMoveOn(raised)) {
            waiting = true;
            speed = 0;
            Get<Animator>()->SetBool("RiseUp", false);
            break;
        }
        // CurrentPathTile keeps a tile from being entered twice. A tile that is passed over is
        // crossed without being claimed.
        if (tile.TileInternal != bubble.CurrentPathTile && !PassesOver(tile, raised))
            EnterTile(tile, raised);
        distance = teleportExit && tile.TeleportState == Tile::TileTeleportState::Entrance
                       ? MoveToTeleportTile(distance, tile, raised)
                       : MoveToTile(distance, tile, raised, spawningLocked);
    }
    return false;
}

// What it carries can be hit on the way, and another block can be in its place.
static Block* CarriedBy(const RaisedBubble& raised) {
    bool isThere = raised.Block && raised.Block->BlockState <= BlockState::Settled;
    return isThere ? static_cast<Block*>(raised.Block->Block) : nullptr;
}

// Like the blocks that fall the other way: what lies on a bridge stays there.
bool Bubble::PassesOver(const Tile& next, const RaisedBubble& raised) const {
    // The goal itself is never passed over, because the bubble has to come to rest there.
    if (!next.TileInternal->CanBlocksFallThrough() || next.TileInternal == BubbleInternal->Path.back())
        return false;
    if (next.Bubble)
        return next.Bubble != this && next.Bubble->BubbleInternal->BlockState == BlockState::Settled;
    return next.Block && next.Block != CarriedBy(raised);
}

bool Bubble::CanMoveOn(const RaisedBubble& raised) const {
    int step = BubbleInternal->CurrentPathStep;
    // Looks ahead to the first tile that it would really enter. The last tile of the path always
    // ends the loop, so the step stays in range.
    while (PassesOver(ViewOf(*BubbleInternal->Path.at(step)), raised))
        ++step;
    const Tile& next = ViewOf(*BubbleInternal->Path.at(step));
    return next.Bubble ? next.Bubble == this : IsItsTurn(Host().Board(), *BubbleInternal, step);
}

void Bubble::EnterTile(Tile& tile, const RaisedBubble& raised) {
    Match3::BubbleInternal& bubble = *BubbleInternal;
    Block* carried = CarriedBy(raised);
    TileInternal& place = *tile.TileInternal;
    // The tile behind is cleared only of what is still this bubble's own, since others may have
    // moved in by now.
    if (TileInternal* last = bubble.CurrentPathTile) {
        if (last->GetBubble() == &bubble) {
            ViewOf(*last).Bubble = nullptr;
            last->RemoveBubble();
        }
        if (carried && last->GetBlock() == raised.Block) {
            ViewOf(*last).Block = nullptr;
            last->RemoveBlock();
        }
    }
    // Kept before CurrentTile is overwritten, both for PreviousTile and for the wormhole test at
    // the end.
    Ref<Tile> previous = CurrentTile;
    tile.Bubble = this;
    place.SetBubble(&bubble);
    bubble.PreviousTile = previous ? previous->TileInternal : nullptr;
    bubble.CurrentTile = bubble.CurrentPathTile = &place;
    CurrentTile = tile;
    bool last = &place == bubble.Path.back();
    if (last)
        bubble.BlockState = BlockState::AlmostThere;
    Get<Animator>()->SetBool("RiseUp", true);
    if (carried) {
        tile.Block = carried;
        carried->CurrentTile = tile;
        place.SetBlock(raised.Block);
        raised.Block->CurrentPathTile = &place;
        if (last)
            raised.Block->BlockState = BlockState::AlmostThere;
    }
    // Leaving an exit tile only notes where the passage began. It is used once the tile ahead is
    // an entrance.
    if (previous && previous != &tile && previous->TeleportState == Tile::TileTeleportState::Exit)
        teleportExit = previous;
}

float Bubble::MoveToTile(float distance, Tile& tile, const RaisedBubble& raised, bool spawningLocked) {
    Vec3 here = Object().Position(), goal = tile.Object().Position();
    float way = Distance(here, goal);
    // With 0.2 to go on a way of 0.8 it moves a quarter of it. If both are equal it lands on the
    // goal, but the step counts only in the next frame. The distance is above zero here, so a way
    // of zero never gets to the division.
    if (distance <= way) {
        Object().SetPosition(Mix(here, goal, distance / way));
        return 0;
    }
    if (IncreasePathStep(tile, raised))
        return 0;
    Object().SetPosition(goal);
    return spawningLocked ? 0 : distance - way;
}

float Bubble::MoveToTeleportTile(float distance, Tile& entrance, const RaisedBubble& raised) {
    Vec3 here = Object().Position(), exit = teleportExit->Object().Position(),
         goal = entrance.Object().Position();
    constexpr Vec3 half(0, 0.5f, 0);
    // The nearer end tells which half of the passage this is. At the exit the bubble rises half a
    // unit and shrinks, so 0.25 before the edge its scale is 0.5. Then it jumps to half a unit
    // below the entrance and grows: 0.1 before the goal the scale is 0.8.
    if (Distance(here, exit) < Distance(here, goal)) {
        float way = Distance(here, exit + half);
        if (distance < way) {
            Object().SetLocalScale(std::min(1.0f, way * 2));
            Object().SetPosition(here + Vec3(0, distance, 0));
            return 0;
        }
        here = goal - half;
        Object().SetPosition(here);
        teleportExit->PlayTeleport();
        entrance.PlayTeleport();
        // What is left of the frame's distance is spent on the other side.
        distance -= way;
    }
    float way = Distance(here, goal);
    if (distance < way) {
        Object().SetLocalScale(Clamp01(1 - way * 2));
        Object().SetPosition(Mix(here, goal, distance / way));
        return 0;
    }
    Object().SetLocalScale(1.0f);
    // Without this the next entrance would be taken for the end of the same passage.
    teleportExit = nullptr;
    if (IncreasePathStep(entrance, raised))
        return 0;
    Object().SetPosition(goal);
    return distance - way;
}

bool Bubble::IncreasePathStep(Tile& tile, const RaisedBubble& raised) {
    // The block shares the path, so its step has to rise with the bubble's.
    if (raised.Block)
        ++raised.Block->CurrentPathStep;
    if (++BubbleInternal->CurrentPathStep < int(BubbleInternal->Path.size()))
        return false;
    // The bubble settles before its block does. True tells the callers that the path is used up
    // and the rest of the distance is void.
    SetBubbleOnTile(tile);
    Host().DroppedTiles.push_back(tile.TileInternal);
    AudioManager::Play("elements/bubble-land");
    if (Block* carried = CarriedBy(raised))
        carried->SetBlockOnTile(tile);
    return true;
}

// --- Its end ---

void Bubble::PlayMatchAnimation() {
    BubbleInternal->BlockState = BlockState::Matching;
    AudioManager::Play("elements/bubble-burst");
    Host().Effects->Play(BoardEffects::Pop, Object().Position(), Color::Hex(0xBFEFFF));
    Get<Animator>()->SetTrigger("Match");
}

void Bubble::ListClipEvents(ClipEvents& events) {
    // The clip has to fire this event, as it is what frees the block and destroys the bubble after
    // a burst.
    events.Needs("OnDestroyAnimationEnd", [this] { OnDestroyAnimationEnd(); });
}

void Bubble::OnDestroyAnimationEnd() {
    // Kept because ResetLinkedBlock empties the field. The block is told that it is free only if
    // it still belongs to the bubble's tile.
    Ref<Block> block = linkedBlock;
    ResetLinkedBlock();
    if (block && CurrentTile && block->CurrentTile == CurrentTile)
        block->OnFreed(*CurrentTile);
    Object().Destroy();
}

void Bubble::SafeDestroy() {
    if (CurrentTile && CurrentTile->Bubble == this)
        CurrentTile->Bubble = nullptr;
    ResetLinkedBlock();
    // The goal may still be reserved for a bubble that was on its way, and would stay so after its
    // end.
    if (TileList& path = BubbleInternal->Path; !path.empty() && path.back()->ReservedBubble == BubbleInternal)
        path.back()->RemoveReservedBubble();
    BubbleInternal->BlockState = BlockState::Destroyed;
    Object().Destroy();
}

void Bubble::OnDestroy() {
    if (BubbleInternal && BubbleInternal->Bubble == this)
        BubbleInternal->Bubble = nullptr;
}

}
