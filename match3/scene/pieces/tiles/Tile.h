#pragma once

#include "match3/model/TileInternal.h"
#include "match3/model/Visuals.h"
#include "platform/Input.h"
#include "platform/SceneObject.h"
#include "platform/Tween.h"

#include <vector>

namespace ORVO {

class Animator;
class SpriteRenderer;

}

namespace ORVO::Match3 {

class Block;
class Blocker;
class BoomBox;
class Bubble;
class Bunny;
class HiddenObject;
class Ivy;
class LilyPad;
class Rope;
class TableCloth;
class TileOverlay;

// A cell of the board on the screen. It knows the views of all that stands on it, and is the one that the
// player touches: a press that moves on is a swipe, a click is a tap, and a release uses a tool. What that
// means is for the game to decide.
class Tile : public Component,
             public VisualTile,
             public PointerDownHandler,
             public PointerUpHandler,
             public ClickHandler {
public:
    Match3::TileInternal* TileInternal = nullptr;
    virtual void Setup(Match3::TileInternal& tile);

    Ref<Match3::Block> Block;
    Ref<Match3::Bubble> Bubble;
    Ref<Match3::Bunny> Bunny;
    std::vector<Ref<Blocker>> Blockers; // in the order in which they came
    Ref<TileOverlay> Grass, Stone;
    Ref<Match3::Ivy> Ivy;
    Ref<Match3::LilyPad> LilyPad;
    Ref<Rope> TopRope, LeftRope;
    // These cover several tiles.
    Ref<Match3::HiddenObject> HiddenObject;
    Ref<Match3::BoomBox> BoomBox;
    Ref<Match3::TableCloth> TableCloth;

    // The block, or the bubble with the block in it; none when there is nothing.
    SceneObject* Content() const;
    void Glide(Tween way); // the content goes that way by itself
    void KeepContents();   // they belong to this tile now, wherever they are to be seen

    void AddBlocker(Blocker& blocker);
    // Removes all that stands on it; what covers other tiles too is only listed.
    void DestroyAllContents(std::vector<SceneObject*>& shared);

    // Wormholes: what goes in at the one end comes out at the other.
    enum class TileTeleportState { None, Entrance, Exit } TeleportState = TileTeleportState::None;
    void AddTeleport(bool isExit); // a tile keeps the first end that it gets
    void PlayTeleport();

    bool LockInput = false; // a tutorial wants another tile
    bool RefusesInput() const;

    // --- Light ---
    void Glow(float delay); // when a shock wave passes
    void LightUp(float seconds, float scale);
    void LightDown(float seconds, float delay);
    void SetHighlight(bool on); // the glove could swap it
    Ref<SpriteRenderer> GlowOverlay;
    Ref<SceneObject> HighlightOverlay;

    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnClick(const PointerEvent& event) override;

    // The rules speak to it.
    VisualBlock* GetBlock() const override;
    void SetBlock(VisualBlock* block) override;
    void SetReservedBlock(VisualBlock*) override {} // nobody asks the view
    VisualBubble* GetBubble() const override;
    void SetBubble(VisualBubble* bubble) override;
    void SetReservedBubble(VisualBubble*) override {}
    VisualBoomBox* GetBoomBox() const override;
    VisualHiddenObject* GetHiddenObject() const override;
    VisualLilyPad* GetLilyPad() const override;
    void SpawnBlocker(BlockerInternal& blocker) override;
    void RemoveBlocker(VisualBlocker* blocker) override;
    void ClearBlockers() override;
    void RemoveBunny() override;
    void LowerGrass() override;
    void LowerStone() override;
    void LowerRope(WallType side) override;
    bool HasIvy() const override;
    bool HasLockedIvy() const override;
    void SetIvy(bool locked) override;
    void LowerIvy() override;

protected:
    void OnUpdate() override; // looks whether the press has become a swipe

private:
    void LetGo(); // the press is over

    bool pointerPressed = false;
    Ref<Match3::Block> held; // by the finger
    Vec2 pointerPressLocation;
    int pointerId = 0;
    Ref<Animator> teleport;
};

// Blocks and bubbles change their tiles; where they are to be seen is another matter.
void SwapContents(Tile& a, Tile& b);

// The view of a tile of the running level.
inline Tile& ViewOf(const TileInternal& tile) { return static_cast<Tile&>(*tile.Tile); }

}
