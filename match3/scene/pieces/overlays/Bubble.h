#pragma once

#include "match3/model/BlockInternal.h"
#include "match3/model/Visuals.h"
#include "platform/SceneObject.h"
#include "platform/Tween.h"

namespace ORVO::Match3 {

class Block;
class Tile;

// Rises through the board and takes the block of its tile along, until a hit bursts it.
class Bubble : public Component, public VisualBubble {
public:
    Ref<SceneObject> VisualsChild;
    Ref<SceneObject> BlockParent; // holds the block inside

    Match3::BubbleInternal* BubbleInternal = nullptr;
    Ref<Tile> CurrentTile;
    void Link(Match3::BubbleInternal& bubble);

    void SetBubbleOnTile(Tile& tile);  // it rests there from now on
    void SwapBubbleToTile(Tile& tile); // it belongs there, wherever it is to be seen
    void GlideBy(Tween way) { glide = way; }
    void AssignBlockToBubble(Block& block);
    void ResetLinkedBlock(); // the block is on the board again
    void EnableShaking(bool on);

    // One frame of its way up. True when it waits and still can't go on.
    bool RaiseBubbleUpdate(const RaisedBubble& raised, bool spawningLocked);

    void SetPath() override;
    void ClearWaiting() override { waiting = false; }
    bool IsAt(const VisualTile& tile) const override;
    void UnLinkBlock() override { linkedBlock = nullptr; }
    void PlayMatchAnimation() override;
    void SafeDestroy() override;
    void StreamTo(VisualTile& from, VisualTile& to) override;

protected:
    void OnDestroy() override;
    void ListClipEvents(ClipEvents& events) override;

private:
    bool PassesOver(const Tile& next, const RaisedBubble& raised) const;
    bool CanMoveOn(const RaisedBubble& raised) const;
    void EnterTile(Tile& tile, const RaisedBubble& raised);
    float MoveToTile(float distance, Tile& tile, const RaisedBubble& raised, bool spawningLocked);
    float MoveToTeleportTile(float distance, Tile& entrance, const RaisedBubble& raised);
    bool IncreasePathStep(Tile& tile, const RaisedBubble& raised);
    void OnDestroyAnimationEnd();

    Ref<Block> linkedBlock;
    Ref<Tile> teleportExit; // while it passes a wormhole, from its lower to its upper end
    float speed = 0;
    bool waiting = false;
    Tween glide;
};

}
