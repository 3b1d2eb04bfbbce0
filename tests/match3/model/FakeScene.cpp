#include "tests/match3/model/FakeScene.h"

namespace ORVO::Match3 {

void FakeScene::Block::SetBlockOnTile(VisualTile& tile) {
    On = static_cast<Tile*>(&tile);
    On->block = this;
    On->reserved = nullptr;
    On->Model->SetBlock(Model);
    On->Model->RemoveReservedBlock();
    Model->BlockState = BlockState::Settled;
}

void FakeScene::Block::StreamTo(VisualTile& from, VisualTile& to) {
    if (from.GetBlock() == this)
        from.SetBlock(nullptr);
    On = static_cast<Tile*>(&to);
    On->block = this;
}

void FakeScene::Block::SafeDestroy() {
    Seen += "gone ";
    if (On && On->block == this)
        On->block = nullptr;
    Model->Block = nullptr;
}

FakeScene::FakeScene(LevelInternal& level) : level(level) {
    level.Game = this;
    for (TileInternal& tile : level.Grid) {
        Tile& view = tiles.emplace_back();
        view.Model = &tile;
        tile.Tile = &view;
        if (BlockInternal* block = tile.GetBlock()) {
            block->Block = CreateBlock(*block);
            block->Block->SetBlockInternal(block);
            block->Block->SetBlockOnTile(view);
        }
        if (BubbleInternal* bubble = tile.GetBubble()) {
            Bubble& made = bubbles.emplace_back();
            bubble->Bubble = view.bubble = &made;
            made.On = &view;
        }
    }
}

VisualBlock* FakeScene::CreateBlock(const BlockInternal&) { return &blocks.emplace_back(); }

void FakeScene::Land() {
    DroppedItems items = std::move(Dropping);
    Dropping = {};
    for (const RaisedBubble& raised : items.RaisedBubbles)
        if (raised.Block)
            items.DroppedBlocks.push_back(raised.Block);
    // All leave their tiles before any of them arrives.
    for (BlockInternal* block : items.DroppedBlocks) {
        TileInternal* from = block->CurrentTile;
        if (from && from->GetBlock() == block) {
            from->RemoveBlock();
            from->Tile->SetBlock(nullptr);
        }
    }
    for (BlockInternal* block : items.DroppedBlocks)
        block->Block->SetBlockOnTile(*block->Path.back()->Tile);
    for (const RaisedBubble& raised : items.RaisedBubbles) {
        TileInternal *from = raised.Bubble->Path.front(), *to = raised.Bubble->Path.back();
        from->RemoveBubble();
        from->Tile->SetBubble(nullptr);
        to->SetBubble(raised.Bubble);
        to->RemoveReservedBubble();
        to->Tile->SetBubble(raised.Bubble->Bubble);
        static_cast<Bubble*>(raised.Bubble->Bubble)->On = static_cast<Tile*>(to->Tile);
    }
}

void FakeScene::MoveButterfly(VisualTile& from, VisualTile& to) {
    VisualBlock* butterfly = from.GetBlock();
    from.SetBlock(to.GetBlock());
    to.SetBlock(butterfly);
}

}
