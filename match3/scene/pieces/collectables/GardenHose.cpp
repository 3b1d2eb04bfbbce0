/*
 * Draws the pieces of a hose and rolls it up from the far end. DestroyBodyBlock on a piece only
 * adds to the hit count of the base piece, and one RollUp coroutine on that piece works the count
 * off, so hits that arrive during the animation queue up instead of starting a second one. Each
 * round removes the head piece and redraws the one before it. When a single piece is left, the
 * goal is collected and that piece goes too.
 */
#include "match3/scene/pieces/collectables/GardenHose.h"

#include "base/Text.h"
#include "kit/audio/AudioManager.h"
#include "match3/model/BoardQueries.h"
#include "match3/model/Goals.h"
#include "match3/model/Hits.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/board/AssetTemplates.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"

namespace ORVO::Match3 {

void GardenHose::SetImage() {
    const GardenHosePiecesInternal& hose = *BlockInternal->GardenHosePieces;
    int index = hose.IndexOf(BlockInternal), count = int(hose.Pieces.size());
    // A middle piece with neighbours above and below gets 1 + 4 = 5 and the picture block/hose-5.
    // A tap whose only neighbour is to the right gets block/hose-tap-2.
    int joined = 0; // above 1, right 2, below 4, left 8
    for (int other : {index - 1, index + 1}) {
        if (other < 0 || other >= count)
            continue;
        auto way = GetNeighbourDirection(hose.Pieces[index].Location, hose.Pieces[other].Location);
        if (!way) // it goes on at the other end of a wormhole
            continue;
        switch (*way) {
        case NeighbourDirection::Up: joined |= 1; break;
        case NeighbourDirection::Right: joined |= 2; break;
        case NeighbourDirection::Down: joined |= 4; break;
        case NeighbourDirection::Left: joined |= 8; break;
        }
    }
    // Index 0 is tested first, so a hose that is down to one piece shows a tap and not a nozzle.
    const char* part = index == 0 ? "tap-" : index == count - 1 ? "nozzle-" : "";
    ShowPicture(*BlockSpriteRenderer, Sprites::Get(Format("block/hose-{0}{1}", part, joined)));
    BlockSpriteRenderer->Order = 100 - CurrentTile->TileInternal->Location.Y;
}

// The tap counts for the whole hose.
void GardenHose::DestroyBodyBlock() {
    const GardenHosePiecesInternal& hose = *BlockInternal->GardenHosePieces;
    auto& tap = static_cast<GardenHose&>(*hose.GetBasePiece().GardenHose->Block);
    // The last piece needs no hit of its own: with 4 pieces the third hit is the last that counts.
    // RollUp takes off a piece and its hit without suspending in between, so the comparison also
    // holds during the animation.
    if (tap.hits + 1 >= int(hose.Pieces.size()))
        return; // every piece of it has been hit already
    ++tap.hits;
    if (!tap.rolling)
        tap.Start(tap.RollUp());
}

Routine GardenHose::RollUp() {
    rolling = true;
    BoardHost& host = Host();
    BusyCounter::Guard busy = host.Acting.Take("garden hose");
    GardenHosePiecesInternal& hose = *BlockInternal->GardenHosePieces;
    for (; hits > 0; --hits) {
        AudioManager::Play("elements/hose");
        Ref<GardenHose> head = static_cast<GardenHose*>(hose.GetHeadPiece().GardenHose->Block);
        auto& next = static_cast<GardenHose&>(*hose.GetPreviousPiece(head->BlockInternal).GardenHose->Block);
        head->BlockInternal->BlockState = BlockState::Matching;
        Vec3 way = next.Object().Position() - head->Object().Position();
        for (const GardenHosePieceInternal& piece : hose.Pieces) // all of it feels the tug
            if (auto* view = static_cast<GardenHose*>(piece.GardenHose->Block); view != head.Get())
                PunchScale(*view->VisualsChild, {0.1f, 0.1f}, 0.3, 3);
        MoveLocalTo(*head->VisualsChild, way, 0.35).With(Ease::InSine);
        ScaleTo(*head->VisualsChild, 0.6f, 0.35).With(Ease::InSine);
        co_await Seconds(0.35);
        head->PopParticle();
        // The tile has to be looked up before DestroyPiece, because afterwards another piece is
        // the head.
        TileInternal* tile = host.Board().Grid.At(hose.GetHeadPiece().Location);
        hose.DestroyPiece(head->BlockInternal);
        RemoveWithIce(*tile, host.Board());
        head->SafeDestroy(0);
        next.SetImage();
        host.UpdateGrid();
    }
    rolling = false;
    // With pieces left over, the tap stays for later hits, and the busy guard ends with the
    // coroutine.
    if (hose.Pieces.size() > 1)
        co_return;
    CollectGoal(host.Board(), GoalType::GardenHose, this);
    TileInternal& tile = *CurrentTile->TileInternal;
    hose.DestroyPiece(BlockInternal);
    RemoveWithIce(tile, host.Board());
    busy.Release();
    host.UpdateGrid();
    SafeDestroy(0);
}

}
