#pragma once

#include "editor/grid/LevelDesign.h"
#include "match3/scene/pieces/BoardHost.h"

namespace ORVO::Match3 {
class Match3TileGrid;
}

namespace ORVO::LevelEditor {

// Shows a design with the game's own pieces. They stand still, and nobody plays with them.
class EditorBoard : public Match3::BoardHost {
public:
    static EditorBoard& Build(SceneObject& parent);
    void Show(const LevelDesign& design);

private:
    void OnUpdate() override;

    using TileInternal = Match3::TileInternal;
    using BlockInternal = Match3::BlockInternal;

    // Nothing of this happens here.
    bool HasBoard() const override { return level != nullptr; }
    Match3::LevelInternal& Board() const override { return *level; }
    void UpdateGrid() override {}
    void LookForMatches() override {}
    void SettleAgain() override {}
    void OnBlockGone(Match3::Block&) override {}
    void SelectTile(TileInternal&) override {}
    bool TakesSwipes() const override { return false; }
    void TryMoveTileInDirection(TileInternal&, Point) override {}
    void ReleaseOver(TileInternal&) override {}
    void ReleaseBesideBoard() override {}
    Match3::VisualBlock* CreateBlock(const BlockInternal&) override { return nullptr; }
    Match3::VisualBlock* CreateBlockFromMysteryBag(const BlockInternal&) override { return nullptr; }
    void SetDroppingItems(Match3::DroppedItems) override {}
    bool HasJustDropped(const TileInternal&) const override { return false; }
    void SetPossibleMatches(std::vector<Match3::ScoreMove>) override {}
    int KeysBeingDestroyed() const override { return 0; }
    int MovesLeft() const override { return 0; }
    void AddMoves(int) override {}
    void AddColorBoosterPoints(Match3::VisualBlock&, int) override {}
    void CountColorBoosterTriggered() override {}
    void CountBlockerSpawned() override {}
    void OnGoalCollected(Match3::Goal&, Match3::VisualBlock*) override {}
    void OnGoalIncreased(Match3::Goal&) override {}
    void MoveButterfly(Match3::VisualTile&, Match3::VisualTile&) override {}

    std::shared_ptr<Match3::LevelInternal> level;
    // What was shown before: its pieces know it until their frame has ended.
    std::vector<std::shared_ptr<Match3::LevelInternal>> leaving, gone;
    Ref<Match3::Match3TileGrid> floor;
};

}
