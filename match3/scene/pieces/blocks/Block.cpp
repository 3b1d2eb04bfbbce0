/*
 * Runs the life of a block as the player sees it, from its fall along a path to its end. SetPath
 * readies the fall, and DropBlockUpdate carries it on frame by frame through EnterTile and the two
 * move methods until IncreasePathStep lands it with SetBlockOnTile. The tile's Block, CurrentTile
 * and the links in the rules' model describe the same place and are kept in step by hand, so a
 * change to one has to look after the others. SafeDestroy frees the tile at once, while Recycle,
 * perhaps after a delay, hands the object back to the factory or destroys it.
 */
#include "match3/scene/pieces/blocks/Block.h"

#include "kit/audio/AudioManager.h"
#include "match3/model/Goals.h"
#include "match3/model/GridUpdate.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/blocks/BlockManager.h"
#include "match3/scene/pieces/board/BoardEffects.h"
#include "match3/scene/pieces/board/Drift.h"
#include "match3/scene/pieces/collectables/Collectors.h"
#include "match3/scene/pieces/overlays/Blocker.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "session/GameValues.h"
#include "session/Match3GameData.h"

#include <algorithm>

namespace ORVO::Match3 {

void Block::OnCreate() { Animator = Get<ORVO::Animator>(); }

// Covers objects that are destroyed without passing through Recycle; after Recycle it finds
// nothing left to cut.
void Block::OnDestroy() { CutLinks(); }

void Block::Appear() { Animator->SetTrigger("Spawn"); }

// --- Its place ---

void Block::SetCurrentTile(Tile* tile) {
    if (CurrentTile == tile)
        return;
    OnTileChange(tile);
    CurrentTile = tile;
}

void Block::SetFalling(bool on) {
    if (Animator)
        Animator->SetBool("Falling", on);
}

void Block::SetBlockOnTile(VisualTile& tile) { SetBlockOnTile(static_cast<Tile&>(tile)); }

void Block::SetBlockOnTile(Tile& tile) {
    SetFalling(false);
    // A refused block keeps its tile, state and position. It is only struck from the dropping
    // blocks, so that it isn't moved any further.
    if (tile.Block && tile.Block != this) {
        Log::Error("Trying to assign block to tile that already has a block!");
        std::erase(Host().DroppingItems.DroppedBlocks, BlockInternal); // its way is at its end
        return;
    }
    waiting = false;
    fallSpeed = 0;
    if (!VisualsChild->IsActive()) { // it hasn't come in from above
        VisualsChild->SetActive(true);
        Appear();
    }
    SetCurrentTile(&tile);
    tile.Block = this;
    Object().SetPosition(tile.Object().Position());
    if (BlockInternal && tile.TileInternal) {
        TileInternal& place = *tile.TileInternal;
        place.SetBlock(BlockInternal);
        if (place.ReservedBlock == BlockInternal) // another one's is for the next drop to see to
            place.RemoveReservedBlock();
        BlockInternal->BlockState = BlockState::Settled;
        BlockInternal->PreviousTile = &place;
    }
    OnBlockOnTile(tile);
}

void Block::MysteryBagSpawnBlockOnTile(VisualTile& visualTile) {
    Tile& tile = static_cast<Tile&>(visualTile);
    // Checked ahead of SetBlockOnTile, which would refuse the block but leave it in existence;
    // here it is destroyed.
    if (tile.Block && tile.Block != this) {
        Log::Error("Trying to asign block to tile that already has a block!");
        Object().Destroy();
        return;
    }
    SetBlockOnTile(tile);
    Animator->SetTrigger("Spawn");
}

// Neither moves the object nor updates the rules' tile, and leaves the old tile's Block as it was:
// the caller sees to these. Unlike SetBlockOnTile it needs a BlockInternal.
void Block::SwapBlockToTile(Tile& tile) {
    SetFalling(false);
    waiting = false;
    SetCurrentTile(&tile);
    tile.Block = this;
    BlockInternal->BlockState = BlockState::Settled;
}

void Block::StreamTo(VisualTile& visualFrom, VisualTile& visualTo) {
    Tile &from = static_cast<Tile&>(visualFrom), &to = static_cast<Tile&>(visualTo);
    if (from.Block == this) // another one may have come there already
        from.Block = nullptr;
    SwapBlockToTile(to);
    // While glide runs, IsAt already counts the block as being on its new tile.
    if (Object().Parent() == Host().BlockObjectParent) // or a bubble takes it along
        glide = Drift(Object(), from, to);
    OnBlockOnTile(to);
}

// Also one that was just coming out of a wormhole: it is as large as ever at once.
void Block::GlideBy(Tween way) {
    // Reads and clears the entrance in one go, so the scale is reset only if a passage was really
    // cut short.
    if (std::exchange(teleportEntrance, nullptr))
        Object().SetLocalScale(DefaultScale);
    glide = way;
}

void Block::PlaceAtSpawnPosition(const VisualTile& entry) {
    Object().SetPosition(static_cast<const Tile&>(entry).Object().Position() + Vec3(0, 1, 0));
}

bool Block::IsAt(const VisualTile& visualTile) const {
    const Tile& tile = static_cast<const Tile&>(visualTile);
    if (CurrentTile == &tile && glide.Running())
        return true; // it gets there by itself
    // Depth is left out of the comparison, and the small tolerance absorbs rounding.
    return Distance(Object().Position().XY(), tile.Object().Position().XY()) < 0.001f;
}

void Block::ReturnToBoard() {
    Object().SetParent(Host().BlockObjectParent.Get());
    Object().SetLocalRotation({});
    Object().SetLocalScale(DefaultScale);
}

// --- Ice ---

void Block::SetIce(Blocker& ice) {
    Ice = ice;
    ice.Object().SetParent(&Object());
    // Set after the parent, because a local position is measured from the new one.
    ice.Object().SetLocalPosition({});
}

void Block::TakeHitIce(bool lastLayer, bool delayedDestroy) {
    if (!Ice)
        return;
    // Held in a local, since Ice is emptied before the last hit is passed on.
    Ref<Blocker> ice = Ice;
    if (lastLayer) {
        // What is left of it stays here, wherever the block goes.
        ice->Object().SetParent(Host().BlockObjectParent.Get());
        Ice = nullptr;
    }
    // With a delayed destroy the last layer gets TakeHit instead, but the block counts as freed at
    // once either way.
    if (lastLayer && !delayedDestroy)
        ice->SafeDestroy();
    else
        ice->TakeHit();
    if (lastLayer && CurrentTile)
        OnFreed(*CurrentTile);
}

// --- Falling ---

void Block::SetPath() {
    BlockInternal->CurrentPathStep = 0;
    if (BlockInternal->Path.empty())
        return;
    // What is on its way already goes on at its speed.
    fallSpeed = std::max(fallSpeed, GameValues::Instance().BlockStartFallSpeed);
    BlockInternal->BlockState = BlockState::Falling;
    // Null makes the first tile count as a new one, and EnterTile then has no tile behind it to
    // clear.
    BlockInternal->CurrentPathTile = nullptr;
    BlockInternal->PreviousTile = CurrentTile ? CurrentTile->TileInternal : nullptr;
}

Tile& Block::NextTile() const { return ViewOf(*BlockInternal->Path.at(BlockInternal->CurrentPathStep)); }

bool Block::DropBlockUpdate(bool spawningLocked) {
    const GameValues& values = GameValues::Instance();
    Match3::BlockInternal& block = *BlockInternal;
    // Relies on the order of the BlockState values: from Settled on nothing falls, while up to
    // AlmostThere the loop below keeps moving the block.
    if (block.BlockState >= BlockState::Settled)
        return false;
    if (spawningLocked) {
        if (block.BlockState == BlockState::Spawned)
            return false;
        // Cuts the path down to the tile the block is on and gives up the place reserved at its
        // old end, so that another block can have it. Once the path is that single tile the test
        // fails, and the cut isn't repeated each frame.
        if (CurrentTile && !(block.Path.size() == 1 && block.Path[0] == CurrentTile->TileInternal)) {
            if (block.Path.back()->ReservedBlock == &block)
                block.Path.back()->RemoveReservedBlock();
            block.Path.assign(1, CurrentTile->TileInternal);
            block.CurrentPathStep = 0;
        }
    }
    if (waiting) {
        if (!CanMoveOn())
            return true;
        waiting = false;
        SetFalling(true);
        // Sets off at the pace of the block ahead if that is higher: with a start speed of 2 and 5
        // ahead, it begins from 5.
        fallSpeed = std::max(values.BlockStartFallSpeed, SpeedAhead());
    }
    // Speed grows by a share of itself, so 0 would stay 0; that is why SetPath and the restart
    // above raise it to the start speed first. With an acceleration of 3 and a frame of 0.02
    // seconds, 5 becomes 5 * 1.06 = 5.3, up to the maximum.
    fallSpeed =
        std::min(fallSpeed * (values.BlockFallExceleration * Time::Frame() + 1), values.BlockMaxFallSpeed);
    float distance = fallSpeed * Time::Frame();
    // When it has come to rest it may have left the board, too.
    while (distance > 0 && BlockInternal && BlockInternal->BlockState <= BlockState::AlmostThere) {
        Tile& next = NextTile();
        if (!CanMoveOn()) {
            waiting = true;
            fallSpeed = 0;
            SetFalling(false);
            break;
        }
        if (next.TileInternal != block.CurrentPathTile && !PassesOver(next))
            EnterTile(next);
        // Each move returns the distance it has not used, so one long frame can cross several
        // tiles; 0 ends the loop.
        distance = teleportEntrance && next.TeleportState == Tile::TileTeleportState::Exit
                       ? MoveToTeleportTile(distance, next)
                       : MoveToTile(distance, next, spawningLocked);
    }
    return false;
}

// They follow each other without a gap.
float Block::SpeedAhead() const {
    // Looks one step beyond the tile it heads for: at step 2 of a path of 5 tiles it reads
    // Path[3]. At the last step there is none, and the speed is 0.
    std::size_t after = std::size_t(BlockInternal->CurrentPathStep) + 1;
    const Block* ahead =
        after < BlockInternal->Path.size() ? ViewOf(*BlockInternal->Path[after]).Block.Get() : nullptr;
    return ahead && ahead != this ? ahead->fallSpeed : 0;
}

// What lies on a bridge stays there while others go over it. They keep their tile until they are across.
bool Block::PassesOver(const Tile& next) const {
    // Only a settled block is passed over, and never on the last tile of the path, because this
    // block has to land there.
    return next.Block && next.Block != this && next.Block->BlockInternal &&
           next.Block->BlockInternal->BlockState == BlockState::Settled &&
           next.TileInternal->CanBlocksFallThrough() && next.TileInternal != BlockInternal->Path.back();
}

// Skips the bridges it would pass over and lets the first tile beyond them decide. If that tile
// holds a block, it must be this one; if it is empty, the rules say whose turn it is. The loop
// stops at the last tile of the path at the latest, since PassesOver refuses that one.
bool Block::CanMoveOn() const {
    int step = BlockInternal->CurrentPathStep;
    while (PassesOver(ViewOf(*BlockInternal->Path.at(step))))
        ++step;
    const Tile& next = ViewOf(*BlockInternal->Path.at(step));
    return next.Block ? next.Block == this : IsItsTurn(Host().Board(), *BlockInternal, step);
}

void Block::EnterTile(Tile& tile) {
    Match3::BlockInternal& block = *BlockInternal;
    // CurrentPathTile still names the tile before a bridge, so that one stays taken until the
    // block is across. It is cleared only if it still holds this block.
    if (TileInternal* last = block.CurrentPathTile; last && last->GetBlock() == &block) {
        ViewOf(*last).Block = nullptr;
        last->RemoveBlock();
    }
    // Read before SetCurrentTile replaces it; both PreviousTile and the wormhole test below need
    // the old tile.
    Ref<Tile> previous = CurrentTile;
    tile.Block = this;
    tile.TileInternal->SetBlock(&block);
    block.PreviousTile = previous ? previous->TileInternal : nullptr;
    SetCurrentTile(&tile);
    block.CurrentPathTile = tile.TileInternal;
    // Has to run before the state can become AlmostThere: with a path of one tile the block would
    // no longer be Spawned, and would not be counted.
    PlaySpawnAnimation();
    SetFalling(true);
    if (previous && previous != &tile && previous->TeleportState == Tile::TileTeleportState::Entrance)
        teleportEntrance = previous;
    if (block.CurrentPathStep + 1 == int(block.Path.size())) // it may have come through that tile before
        block.BlockState = BlockState::AlmostThere;
}

// Works once per spawn, because it turns the Spawned state it asks for into Falling.
void Block::PlaySpawnAnimation() {
    Match3::BlockInternal& block = *BlockInternal;
    if (block.BlockState != BlockState::Spawned)
        return;
    VisualsChild->SetActive(true);
    Animator->SetTrigger("Spawn");
    block.BlockState = BlockState::Falling;
    Match3GameData::Stats->CountSpawned(block);
    // Types without an entry there have no limit to count down.
    if (int* left = Host().Board().SpawnableObjectsInTurn.Find(block.BlockType))
        --*left;
}

float Block::MoveToTile(float distance, Tile& tile, bool spawningLocked) {
    Vec3 here = Object().Position(), goal = tile.Object().Position();
    float way = Distance(here, goal);
    // With 0.3 to go and 1.2 to the tile, it moves a quarter of the way. The caller passes a
    // distance above 0, so a block already on the spot skips this branch and its division by 0.
    if (distance <= way) {
        Object().SetPosition(Mix(here, goal, distance / way));
        return 0;
    }
    // SetBlockOnTile has placed a landed block already, and OnBlockOnTile may have done more with
    // it, so its position is left alone from here on.
    if (IncreasePathStep(tile))
        return 0;
    Object().SetPosition(goal);
    // While spawning is locked the rest of the distance is dropped, so the block ends the frame
    // exactly on this tile.
    return spawningLocked ? 0 : distance - way;
}

// Down into the one end, smaller and smaller, and out of the other.
float Block::MoveToTeleportTile(float distance, Tile& exit) {
    Vec3 here = Object().Position(), entrance = teleportEntrance->Object().Position(),
         goal = exit.Object().Position();
    constexpr Vec3 half(0, 0.5f, 0);
    // The nearer end tells which half of the passage the block is in. It sinks to half a unit
    // below the entrance and shrinks over that stretch: with 0.25 left it is drawn at half its
    // size.
    if (Distance(here, entrance) < Distance(here, goal)) {
        float way = Distance(here, entrance - half);
        if (distance < way) {
            Object().SetLocalScale(std::min(1.0f, way * 2) * DefaultScale);
            Object().SetPosition(here - Vec3(0, distance, 0));
            return 0;
        }
        // Jumps to half a unit above the exit and keeps the unused distance: of 0.3, with 0.1 left
        // to the jump, 0.2 go into coming out.
        here = goal + half;
        Object().SetPosition(here);
        teleportEntrance->PlayTeleport();
        exit.PlayTeleport();
        AudioManager::Play("board/teleport");
        distance -= way;
    }
    float way = Distance(here, goal);
    if (distance < way) {
        // Grows the other way round: 0.5 away from the exit gives size 0, 0.25 gives half, and 0
        // the full size.
        Object().SetLocalScale(Clamp01(1 - way * 2) * DefaultScale);
        Object().SetPosition(Mix(here, goal, distance / way));
        return 0;
    }
    // Scale and entrance are put right before the step is counted, so that landing and the next
    // tile find an ordinary block.
    Object().SetLocalScale(DefaultScale);
    teleportEntrance = nullptr;
    if (IncreasePathStep(exit))
        return 0;
    Object().SetPosition(goal);
    return distance - way;
}

// Says whether it has landed.
bool Block::IncreasePathStep(Tile& tile) {
    // Of 4 tiles the last has step 3; raised to 4 it is no longer below the size, and the block
    // has landed.
    if (++BlockInternal->CurrentPathStep < int(BlockInternal->Path.size()))
        return false;
    Host().DroppedTiles.push_back(tile.TileInternal);
    AudioManager::Play(LandSound);
    SetBlockOnTile(tile);
    return true;
}

// --- Its end ---

bool Block::IsCollected() {
    LevelInternal& level = Host().Board();
    // The first taker ends the search, so a block the mower gets is not offered to the table
    // cloth.
    bool collected =
        CollectForLawnMower(*this) || IsGoalBlockBeingCollect(level, this) || CollectForTableCloth(*this);
    if (collected)
        IsGoalBlockBeingCollect(level, this); // a goal may have counted what the mower gets
    return collected;
}

void Block::PlayDestroyAnimation() {
    if (BlockInternal->IsColorBlock() && BlockInternal->Color)
        ++Match3GameData::Stats->ColorsDestroyed[int(*BlockInternal->Color)];
    AudioManager::Play(DestroySound);
    if (IsCollected()) {
        PopParticle();
        // A collected block skips the animation. Otherwise it stays in the Matching state until
        // the clip reports OnDestroyAnimationEnd, which the animation therefore has to send.
        SafeDestroy(0);
    } else
        StartDestroyAnimation("Destroy");
}

void Block::PlayDestroyAnimation(const VisualTile& newBooster) {
    if (BlockInternal->IsColorBlock() && BlockInternal->Color)
        ++Match3GameData::Stats->ColorsDestroyed[int(*BlockInternal->Color)];
    if (Ice) // the booster has what is left of it
        Ice->SafeDestroy();
    if (IsCollected())
        return SafeDestroy(0);
    StartDestroyAnimation("BoosterForming");
    Vec3 goal = static_cast<const Tile&>(newBooster).Object().Position();
    // The end of this move finishes the block too, without waiting for the clip.
    MoveTo(Object(), goal, 0.25).With(Ease::InSine).Then(*this, [this] { OnDestroyAnimationEnd(); });
}

void Block::StartDestroyAnimation(const char* trigger) {
    // A spawn trigger not yet used up could otherwise still fire and interrupt the end.
    Animator->ResetTrigger("Spawn");
    Animator->SetTrigger(trigger);
    BlockInternal->BlockState = BlockState::Matching;
}

void Block::PopParticle() {
    if (Host().Effects)
        Host().Effects->Play(BoardEffects::Pop, Object().Position(), PopColor);
}

void Block::OnDestroyAnimationEnd() {
    VisualsChild->SetActive(false);
    SafeDestroy(1);
}

void Block::ListClipEvents(ClipEvents& events) {
    events.Knows("PopParticle", [this] { PopParticle(); });
    events.Needs("OnDestroyAnimationEnd", [this] { OnDestroyAnimationEnd(); });
}

void Block::ForgetTile() {
    if (CurrentTile && CurrentTile->Block == this)
        CurrentTile->Block = nullptr;
}

// The tile is freed and the host told at once, whatever the delay, so others can fall in while the
// object lingers.
void Block::SafeDestroy(float delay) {
    if (CurrentTile) {
        ForgetTile();
        Host().OnBlockGone(*this);
    }
    if (BlockInternal) {
        TileList& path = BlockInternal->Path;
        // Otherwise the tile at the end of its path would stay reserved for a block that doesn't
        // arrive.
        if (!path.empty() && path.back()->ReservedBlock == BlockInternal)
            path.back()->RemoveReservedBlock();
        BlockInternal->BlockState = BlockState::Destroyed;
    }
    // A second call before the delay is over replaces the timer, so the block isn't recycled
    // twice.
    recycling.Kill();
    if (delay > 0)
        recycling = After(*this, delay, [this] { Recycle(); });
    else
        Recycle();
}

void Block::CutLinks() {
    ForgetTile();
    // Cut only if it still points here, as the rules' block may have been given another view.
    if (BlockInternal && BlockInternal->Block == this)
        BlockInternal->Block = nullptr;
    // The host may be gone when the scene is torn down, and it has no board before the level is
    // loaded.
    if (BoardHost* host = BoardHost::Instance.Get(); host && host->HasBoard())
        for (Goal& goal : host->Board().Goals) // those that it never flew to
            std::erase(goal.GoalBlocksBeingCollected, this);
    BlockInternal = nullptr;
}

void Block::Recycle() {
    recycling.Kill();
    // Comes before Store, so that the factory doesn't keep a block that tiles, rules or goals
    // still refer to.
    CutLinks();
    if (Ice)
        Ice->Object().Destroy();
    if (!Host().BlockManager->Store(*this))
        Object().Destroy();
}

// The factory took it out again.
void Block::OnReUse(bool instantSpawn) {
    // Tweens go first, or one left from its last life would overwrite the values set below.
    KillTweens(Object());
    KillTweens(*VisualsChild);
    Object().SetLocalScale(1.0f);
    VisualsChild->SetLocalScale(1.0f);
    VisualsChild->SetLocalPosition({});
    BlockSpriteRenderer->Tint = {};
    DefaultScale = 1;
    CurrentTile = nullptr;
    teleportEntrance = nullptr;
    waiting = false;
    held = false;
    fallSpeed = 0;
    Object().SetActive(true);
    // Without an instant spawn it stays hidden until PlaySpawnAnimation or SetBlockOnTile shows
    // it.
    VisualsChild->SetActive(instantSpawn);
}

// --- Looks ---

void Block::PlayHint(Ref<Tile> toTile) {
    StopHint();
    if (!toTile || !CurrentTile)
        return;
    const GameValues& values = GameValues::Instance();
    Vec3 way = toTile->Object().Position() - CurrentTile->Object().Position();
    hint = Sequence(*this);
    // Leans a fifth of the way, so 0.2 units towards a tile 1 unit off, and moves only the
    // visuals: the block's own position stays right for the rules.
    hint.Append(MoveLocalTo(*VisualsChild, way * 0.2f, values.HintAnimationTime).With(values.HintMoveCurve));
    hint.Repeat();
}

void Block::StopHint() {
    // With no hint running there is nothing to bring back, and a LeanBy offset is left as it is.
    if (!hint.Running())
        return;
    hint.Kill();
    wayBack = MoveLocalTo(*VisualsChild, {}, 0.1).With(Ease::InOutSine);
}

void Block::TakeHold() {
    held = true;
    // Not StopHint, whose way back would pull against the finger.
    hint.Kill();
    KillTweens(*VisualsChild);
    AudioManager::Play("board/select");
    VisualsChild->SetLocalScale(1.04f); // in this very frame
    ScaleTo(*VisualsChild, 1.12f, 0.06);
}

void Block::LeanBy(Vec2 way) { VisualsChild->SetLocalPosition({way.X, way.Y, 0}); }

void Block::LetGo() {
    held = false;
    ScaleTo(*VisualsChild, 1, 0.1);
    // Kept in wayBack so that IsLeaning stays true until the visuals are home, though held is
    // already false.
    wayBack = MoveLocalTo(*VisualsChild, {}, 0.1).With(Ease::OutSine);
}

void Block::Hop(double after) {
    SceneObject& visuals = *VisualsChild;
    // After the pause it takes 0.49 seconds: 0.15 up while stretching, 0.15 down, 0.07 to squash
    // and 0.12 to regain its shape.
    Sequence(*this)
        .Pause(after)
        .Append(MoveLocalYTo(visuals, 0.34f, 0.15).With(Ease::OutSine))
        .Join(ScaleTo(visuals, {0.95f, 1.08f, 1}, 0.15))
        .Append(MoveLocalYTo(visuals, 0, 0.15).With(Ease::InSine))
        .Append(ScaleTo(visuals, {1.1f, 0.88f, 1}, 0.07))
        .Append(ScaleTo(visuals, 1, 0.12).With(Ease::OutBack));
}

void Block::EnableShaking(bool on) { Animator->SetBool("Shaking", on); }

}
