#pragma once

#include "match3/model/ScoreMove.h"
#include "match3/model/Visuals.h"

#include <list>
#include <string>

namespace ORVO::Match3 {

// A scene without a screen: views that only know where they are, and arrive when `Land` is called.
class FakeScene : public VisualGame {
public:
    struct Tile;

    struct Block : VisualBlock {
        BlockInternal* Model = nullptr;
        Tile* On = nullptr;
        std::string Seen; // what it was told

        void SetBlockInternal(BlockInternal* block) override { Model = block; }
        void PlaceAtSpawnPosition(const VisualTile&) override { Seen += "enter "; }
        void SetPath() override { Seen += "fall "; }
        void ClearWaiting() override {}
        bool IsAt(const VisualTile& tile) const override { return On == &tile; }
        void SetBlockOnTile(VisualTile& tile) override;
        void MysteryBagSpawnBlockOnTile(VisualTile& tile) override { SetBlockOnTile(tile); }
        void StreamTo(VisualTile& from, VisualTile& to) override;
        void LeaveBubble() override { Seen += "leave bubble "; }
        void PlayDestroyAnimation() override { Seen += "destroy "; }
        void PlayDestroyAnimation(const VisualTile&) override { Seen += "become booster "; }
        void SafeDestroy() override;
        void TakeHitIce(bool, bool) override { Seen += "ice "; }
        void LowerLayers() override { Seen += "layer "; }
        void Explode(LevelInternal&, TileInternal*) override {
            Seen += "explode ";
            Model->CurrentTile->RemoveBlock();
        }
        void TriggerColorBooster(std::shared_ptr<ScoreMove>, const ScoreMatch& match) override {
            Seen += "trigger " + std::string(NameOf(*match.MatchColor)) + " ";
        }
    };

    struct Bubble : VisualBubble {
        Tile* On = nullptr;
        void SetPath() override {}
        void ClearWaiting() override {}
        bool IsAt(const VisualTile& tile) const override { return On == &tile; }
        void UnLinkBlock() override {}
        void PlayMatchAnimation() override {}
        void SafeDestroy() override {}
        void StreamTo(VisualTile&, VisualTile&) override {}
    };

    struct Tile : VisualTile {
        TileInternal* Model = nullptr;
        VisualBlock *block = nullptr, *reserved = nullptr;
        VisualBubble* bubble = nullptr;

        VisualBlock* GetBlock() const override { return block; }
        void SetBlock(VisualBlock* view) override { block = view; }
        void SetReservedBlock(VisualBlock* view) override { reserved = view; }
        VisualBubble* GetBubble() const override { return bubble; }
        void SetBubble(VisualBubble* view) override { bubble = view; }
        void SetReservedBubble(VisualBubble*) override {}
        VisualBoomBox* GetBoomBox() const override { return nullptr; }
        VisualHiddenObject* GetHiddenObject() const override { return nullptr; }
        VisualLilyPad* GetLilyPad() const override { return nullptr; }
        void SpawnBlocker(BlockerInternal&) override {}
        void RemoveBlocker(VisualBlocker*) override {}
        void ClearBlockers() override {}
        void RemoveBunny() override {}
        void LowerGrass() override {}
        void LowerStone() override {}
        void LowerRope(WallType) override {}
        bool HasIvy() const override { return Model->HasIvy(); }
        bool HasLockedIvy() const override { return Model->GetIvy(); }
        void SetIvy(bool) override {}
        void LowerIvy() override {}
    };

    explicit FakeScene(LevelInternal& level);

    // Everything that is dropping arrives.
    void Land();
    Block& BlockAt(int x, int y) { return *static_cast<Block*>(level.Grid.At(x, y)->Tile->GetBlock()); }

    VisualBlock* CreateBlock(const BlockInternal& block) override;
    VisualBlock* CreateBlockFromMysteryBag(const BlockInternal& block) override { return CreateBlock(block); }
    void SetDroppingItems(DroppedItems items) override { Dropping = std::move(items); }
    bool HasJustDropped(const TileInternal&) const override { return false; }
    void SetPossibleMatches(std::vector<ScoreMove> moves) override { PossibleMatches = int(moves.size()); }
    int KeysBeingDestroyed() const override { return KeysFlying; }
    int MovesLeft() const override { return level.AmountOfMoves; }
    void AddMoves(int moves) override { MovesGained += moves; }
    void AddColorBoosterPoints(VisualBlock&, int points) override { Points += points; }
    void CountColorBoosterTriggered() override { ++FirefliesTriggered; }
    void CountBlockerSpawned() override {}
    void OnGoalCollected(Goal&, VisualBlock*) override { ++GoalsCollected; }
    void OnGoalIncreased(Goal&) override {}
    void MoveButterfly(VisualTile& from, VisualTile& to) override;

    DroppedItems Dropping;
    int PossibleMatches = -1, Points = 0, GoalsCollected = 0, MovesGained = 0, KeysFlying = 0,
        FirefliesTriggered = 0;

private:
    LevelInternal& level;
    std::list<Tile> tiles;
    std::list<Block> blocks;
    std::list<Bubble> bubbles;
};

}
