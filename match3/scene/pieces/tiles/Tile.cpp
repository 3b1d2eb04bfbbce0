/*
 * Ties a cell of the model to what is seen of it, and turns touches into requests to the host. The
 * model calls in to place, lower or remove things, and most of these calls do nothing when the
 * thing is absent. A press is remembered in OnPointerDown and followed in OnUpdate, until it
 * becomes a swipe or its finger is gone. Setup has to come first, since the other methods use
 * TileInternal, many without a check.
 */
#include "match3/scene/pieces/tiles/Tile.h"

#include "base/Contains.h"
#include "base/Text.h"
#include "kit/MathHelpers.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/blocks/Block.h"
#include "match3/scene/pieces/board/BoardEffects.h"
#include "match3/scene/pieces/board/Match3AssetsList.h"
#include "match3/scene/pieces/board/PieceColors.h"
#include "match3/scene/pieces/boosters/BoomBox.h"
#include "match3/scene/pieces/collectables/Bunny.h"
#include "match3/scene/pieces/overlays/Blocker.h"
#include "match3/scene/pieces/overlays/Bubble.h"
#include "match3/scene/pieces/overlays/HiddenObject.h"
#include "match3/scene/pieces/overlays/Ivy.h"
#include "match3/scene/pieces/overlays/LilyPad.h"
#include "match3/scene/pieces/overlays/Rope.h"
#include "match3/scene/pieces/overlays/TableCloth.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"

#include <algorithm>

namespace ORVO::Match3 {

// Links both ways: the view finds its model, and ViewOf finds the view through the model.
void Tile::Setup(Match3::TileInternal& tile) {
    TileInternal = &tile;
    tile.Tile = this;
    Object().Name = Format("Tile_{0}_{1}", tile.Location.X, tile.Location.Y);
    // The position is the middle of the cell: location (2, 3) lies at (2.5, 3.5).
    Object().SetPosition({float(tile.Location.X) + 0.5f, float(tile.Location.Y) + 0.5f});
}

// --- What stands on it ---

VisualBlock* Tile::GetBlock() const { return Block.Get(); }
void Tile::SetBlock(VisualBlock* block) { Block = static_cast<Match3::Block*>(block); }
VisualBubble* Tile::GetBubble() const { return Bubble.Get(); }
void Tile::SetBubble(VisualBubble* bubble) { Bubble = static_cast<Match3::Bubble*>(bubble); }
VisualBoomBox* Tile::GetBoomBox() const { return BoomBox.Get(); }
VisualHiddenObject* Tile::GetHiddenObject() const { return HiddenObject.Get(); }
VisualLilyPad* Tile::GetLilyPad() const { return LilyPad.Get(); }

// The bubble is asked first, because a block inside it is not the outermost object.
SceneObject* Tile::Content() const { return Bubble ? &Bubble->Object() : Block ? &Block->Object() : nullptr; }

void Tile::Glide(Tween way) {
    if (Bubble)
        Bubble->GlideBy(way);
    if (Block)
        Block->GlideBy(way);
}

void Tile::KeepContents() {
    if (Block)
        Block->SwapBlockToTile(*this);
    if (Bubble)
        Bubble->SwapBubbleToTile(*this);
}

// Both references are exchanged before either tile speaks to its contents. Otherwise a piece would
// be told that it belongs to the tile it is leaving.
void SwapContents(Tile& a, Tile& b) {
    std::swap(a.Block, b.Block);
    std::swap(a.Bubble, b.Bubble);
    b.KeepContents();
    a.KeepContents();
}

void Tile::SpawnBlocker(BlockerInternal& model) {
    std::string id = GetBlockerId(model);
    if (id == "Box_Red" && IsRedAChilli(Host().Board().Settings->Difficulty))
        id += "_Spicy"; // it shows the piece that opens it
    // An id without a blocker gives null, and then the model stays without a view.
    Blocker* blocker = Blocker::Create(id, model.Layers);
    if (!blocker)
        return;
    blocker->Link(model);
    AddBlocker(*blocker);
}

void Tile::AddBlocker(Blocker& blocker) {
    blocker.Object().SetParent(&Object());
    blocker.Object().SetLocalPosition({});
    // Row 4 gets order 96 and row 5 gets 95, so blockers of lower rows are drawn over those above.
    blocker.SetSortingOrder(100 - TileInternal->Location.Y);
    Blockers.push_back(blocker);
    blocker.SetCurrentTile(*this);
}

// The block is told after each removal, even when other blockers are still in the list.
void Tile::RemoveBlocker(VisualBlocker* blocker) {
    std::erase_if(Blockers, [&](const Ref<Blocker>& each) { return each == static_cast<Blocker*>(blocker); });
    if (Block)
        Block->OnFreed(*this);
}

// Only the references go: no blocker object is destroyed here, and the block is not told.
void Tile::ClearBlockers() { Blockers.clear(); }

void Tile::RemoveBunny() {
    if (Bunny)
        Bunny->Object().Destroy();
    Bunny = nullptr;
}

void Tile::LowerGrass() {
    if (Grass)
        Grass->LoseLayer();
}

void Tile::LowerStone() {
    if (Stone)
        Stone->LoseLayer();
}

// Any side other than Top means the left rope.
void Tile::LowerRope(WallType side) {
    Ref<Rope>& rope = side == WallType::Top ? TopRope : LeftRope;
    if (!rope)
        return;
    // A second reference, because the field is emptied below while the rope is still needed.
    Ref<Rope> hit = rope;
    hit->TakeHit();
    if (hit->Layers > 0)
        return;
    // Emptied before the neighbours change their pictures, so that whoever looks at this tile by
    // then finds no rope.
    rope = nullptr;
    hit->SwitchNeighbourImages();
}

bool Tile::HasIvy() const { return bool(Ivy); }
bool Tile::HasLockedIvy() const { return Ivy && Ivy->Locked; }

// A new ivy is made and grows only when there is none; one that is already here just changes its
// lock.
void Tile::SetIvy(bool locked) {
    if (!Ivy) {
        const Template* asset = Match3AssetsList::Instance().GetAsset("Ivy");
        if (!asset)
            return;
        Ivy = asset->Copy<Match3::Ivy>(&Object());
        Ivy->Grow();
    }
    constexpr bool playAudio = false;
    Ivy->SetLocked(locked, playAudio);
}

// A locked ivy needs two calls: the first unlocks it, the second removes it. The field is emptied
// before the object is destroyed, so HasIvy is false at once.
void Tile::LowerIvy() {
    if (!Ivy)
        return;
    if (Ivy->Locked)
        Ivy->SetLocked(false);
    else
        std::exchange(Ivy, nullptr)->Destroy();
}

void Tile::DestroyAllContents(std::vector<SceneObject*>& shared) {
    // Recycled through a copy of the reference, which stays valid even if the field is cleared on
    // the way.
    if (Block)
        Ref<Match3::Block>(Block)->Recycle();
    if (Bubble)
        Bubble->Object().Destroy();
    RemoveBunny();
    // A box over four tiles is met four times but listed once. The caller destroys what is listed,
    // after it has gone through all tiles.
    auto list = [&](const auto& covering) {
        if (covering && !Contains(shared, &covering->Object()))
            shared.push_back(&covering->Object());
    };
    list(HiddenObject);
    list(BoomBox);
    list(TableCloth);
    // Everything else lies below its object and goes with it.
}

// --- Wormholes ---

void Tile::AddTeleport(bool isExit) {
    if (TeleportState != TileTeleportState::None)
        return;
    TeleportState = isExit ? TileTeleportState::Exit : TileTeleportState::Entrance;
    if (const Template* asset =
            Match3AssetsList::Instance().GetAsset(isExit ? "TeleportExit" : "TeleportEntrance"))
        teleport = asset->Copy<Animator>(&Object());
}

void Tile::PlayTeleport() {
    if (teleport)
        teleport->SetTrigger("Warp");
    // Plays even when the tile has no animated mouth.
    Host().Effects->Play(BoardEffects::Warp, Object().Position());
}

// --- Light ---

void Tile::Glow(float delay) {
    if (!TileInternal->CanHoldBlock())
        return;
    SceneObject& glow = GlowOverlay->Object();
    // After the delay the light takes 0.3 + 0.3 + 0.7 = 1.3 seconds in all.
    Sequence(glow)
        .Pause(delay)
        .Call([&glow] { glow.SetActive(true); })
        .Append(FadeTo(*GlowOverlay, 1, 0.3))
        .Pause(0.3)
        .Append(FadeTo(*GlowOverlay, 0, 0.7))
        .Call([&glow, this] { glow.SetActive(GlowOverlay->Tint.A > 0); }); // another one may have begun
}

void Tile::LightUp(float seconds, float scale) {
    GlowOverlay->Object().SetActive(true);
    GlowOverlay->Object().SetLocalScale(scale);
    FadeTo(*GlowOverlay, 1, seconds);
}

void Tile::LightDown(float seconds, float delay) {
    SceneObject& glow = GlowOverlay->Object();
    // The scale that LightUp set is put back only after the fade, so the light does not jump in
    // size while it can be seen. It stays active if another fade has made it visible again.
    Sequence(glow).Pause(delay).Append(FadeTo(*GlowOverlay, 0, seconds)).Call([&glow, this] {
        glow.SetLocalScale(1.0f);
        glow.SetActive(GlowOverlay->Tint.A > 0);
    });
}

void Tile::SetHighlight(bool on) { HighlightOverlay->SetActive(on); }

// --- Touches ---

bool Tile::RefusesInput() const {
    // The null test has to stay in front, as the next one reads the model.
    return !TileInternal || TileInternal->IsLocked() || LockInput || BoomBox || TableCloth;
}

void Tile::OnPointerDown(const PointerEvent& event) {
    if (RefusesInput() || !Host().TakesSwipes())
        return;
    LetGo(); // another finger may lie here
    pointerPressed = true;
    pointerPressLocation = event.Position;
    pointerId = event.Pointer;
    // The press counts even without a moveable block; then nothing is held or leans, but a swipe
    // is still reported.
    if (Block && TileInternal->IsMoveable()) {
        held = Block;
        held->TakeHold();
    }
}

void Tile::LetGo() {
    pointerPressed = false;
    if (held)
        held->LetGo();
    held = nullptr;
}

void Tile::OnUpdate() {
    if (!pointerPressed)
        return;
    const auto& touches = Input::Touches();
    // Looked up by finger, so that a second touch elsewhere cannot steer this press.
    auto touch = std::find_if(touches.begin(), touches.end(),
                              [&](const Input::Touch& each) { return each.Finger == pointerId; });
    if (touch == touches.end() || !Host().TakesSwipes())
        return LetGo();
    // Only the piece is let go. The press itself goes on and can still become a swipe from this
    // tile.
    if (held && held != Block) { // it has fallen on, or burst
        held->LetGo();
        held = nullptr;
    }
    const Camera& camera = *Camera::Main();
    Vec2 way = touch->Position - pointerPressLocation;
    // Up to 2% of the screen width is no swipe yet: on 1000 pixels, the finger has to move more
    // than 20.
    if (way.Length() <= 0.02f * camera.PixelSize().X) {
        // Turns pixels into board units: with a reach of 5 and a height of 1000 pixels, 10 pixels
        // give 0.1.
        if (held)
            held->LeanBy(way * (2 * camera.Reach() / camera.PixelSize().Y));
        return;
    }
    // Ends the press before the move is tried, so one press gives at most one swipe and the piece
    // no longer leans.
    LetGo();
    Host().TryMoveTileInDirection(*TileInternal, MathHelpers::GetClampedDirection(way));
}

void Tile::OnClick(const PointerEvent&) {
    if (!RefusesInput())
        Host().SelectTile(*TileInternal);
}

// A tool is used where it is let go.
void Tile::OnPointerUp(const PointerEvent& event) {
    // A lost pointer ends the press without using a tool.
    if (event.Lost)
        return LetGo();
    bool overBoard = false;
    for (SceneObject* hit : Input::HitsAt(event.Position))
        if (Tile* tile = hit->Get<Tile>()) {
            // Set before the tile is asked whether it refuses, so a release over a locked tile
            // does not count as beside the board.
            overBoard = true;
            const BlockInternal* block = tile->TileInternal->GetBlock();
            if (!tile->RefusesInput() && !(block && block->IsLawnMower()))
                Host().ReleaseOver(*tile->TileInternal);
        }
    // The press is left to OnUpdate here, which ends it when the finger is no longer among the
    // touches.
    if (overBoard)
        return;
    LetGo();
    Host().ReleaseBesideBoard();
}

}
