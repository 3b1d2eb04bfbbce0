/*
 * Draws a hose that lies over several tiles and shortens it from its head, one piece for each hit.
 * DestroyBodyBlock books a hit on the base piece, whichever piece was struck, and the RollUp
 * coroutine of that base piece works the booked hits off one after the other. Hits that come in
 * while it rolls are picked up by the same loop. The base piece goes last, and the goal is counted
 * with it.
 */
#include "match3/scene/overlays/GardenHose.h"

#include "app/audio/AudioManager.h"
#include "match3/model/BoardQueries.h"
#include "match3/model/Goals.h"
#include "match3/scene/board/AssetTemplates.h"
#include "match3/scene/board/Match3TileGrid.h"
#include "match3/scene/controller/Match3Game.h"
#include "match3/scene/tiles/Tile.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"

namespace ORVO::Match3 {

void GardenHose::SetImage() {
    const GardenHosePiecesInternal& hose = *BlockInternal->GardenHosePieces;
    int index = hose.IndexOf(BlockInternal);
    std::array<Match3TileType, 4> joined{};
    // A piece at either end of the hose has no neighbour there, so that side keeps its default
    // value. With the next piece above and the previous one below, up becomes Water and down
    // becomes Tile.
    auto join = [&](int other, Match3TileType type) {
        if (other < 0 || other >= int(hose.Pieces.size()))
            return;
        switch (*GetNeighbourDirection(hose.Pieces[index].Location, hose.Pieces[other].Location)) {
        case NeighbourDirection::Up: joined[0] = type; break;
        case NeighbourDirection::Left: joined[1] = type; break;
        case NeighbourDirection::Right: joined[2] = type; break;
        case NeighbourDirection::Down: joined[3] = type; break;
        }
    };
    join(index + 1, Match3TileType::Water);
    join(index - 1, Match3TileType::Tile);
    if (HoseTileRules)
        ShowPicture(*BlockSpriteRenderer, HoseTileRules->GetSpriteDirectNeighbours(joined));
    BlockSpriteRenderer->Order = 100 - CurrentTile->TileInternal->Location.Y;
}

// The tap counts for the whole hose.
void GardenHose::DestroyBodyBlock() {
    const GardenHosePiecesInternal& hose = *BlockInternal->GardenHosePieces;
    auto& tap = static_cast<GardenHose&>(*hose.GetBasePiece().GardenHose->Block);
    // The base piece needs no hit of its own, so 4 pieces take 3 hits: with 2 booked another one
    // counts, with 3 it is dropped.
    if (tap.hits + 1 >= int(hose.Pieces.size()))
        return; // every piece of it has been hit already
    ++tap.hits;
    if (!tap.rolling)
        tap.Start(tap.RollUp());
}

Routine GardenHose::RollUp() {
    rolling = true;
    Match3Game& game = Game();
    BusyCounter::Guard busy = game.Turn.Take("garden hose");
    GardenHosePiecesInternal& hose = *BlockInternal->GardenHosePieces;
    for (; hits > 0; --hits) {
        AudioManager::Play("elements/hose");
        Ref<GardenHose> head = static_cast<GardenHose*>(hose.GetHeadPiece().GardenHose->Block);
        // The limit in DestroyBodyBlock keeps the head from being the base piece here, so there is
        // a previous one.
        auto& next = static_cast<GardenHose&>(*hose.GetPreviousPiece(head->BlockInternal).GardenHose->Block);
        head->BlockInternal->BlockState = BlockState::Matching;
        Vec3 way = next.Object().Position() - head->Object().Position();
        MoveLocalTo(*head->VisualsChild, way, 0.35).With(Ease::InSine);
        ScaleTo(*head->VisualsChild, 0.6f, 0.35).With(Ease::InSine);
        co_await Seconds(0.35);
        head->PopParticle();
        TileInternal* tile = game.Board().Grid.At(hose.GetHeadPiece().Location);
        hose.DestroyPiece(head->BlockInternal);
        tile->RemoveBlock();
        head->SafeDestroy(0);
        next.SetImage();
        game.UpdateGrid();
    }
    rolling = false;
    if (hose.Pieces.size() > 1)
        co_return;
    CollectGoal(game.Board(), GoalType::GardenHose, this);
    TileInternal& tile = *CurrentTile->TileInternal;
    hose.DestroyPiece(BlockInternal);
    tile.RemoveBlock();
    // Released before the grid update, so that the hose itself no longer keeps the turn busy
    // during it.
    busy.Release();
    game.UpdateGrid();
    SafeDestroy(0);
}

}
