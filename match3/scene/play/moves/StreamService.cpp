/*
 * Moves the model at once, then waits for the drift to be seen before the board goes on.
 */
#include "match3/scene/play/moves/StreamService.h"

#include "match3/model/Streams.h"
#include "match3/scene/pieces/board/Drift.h"
#include "match3/scene/play/Match3Game.h"

namespace ORVO::Match3 {

void StreamService::MoveStreams(Match3Game& game) {
    BusyCounter::Guard busy = game.Acting.Take("streams");
    DroppedItems moved = Match3::MoveStreams(game.Board());
    After(game, DriftTime, [&game, busy, moved]() mutable {
        busy.Release();
        game.UpdateGrid();
        // LookForMatches runs while DroppedTiles is filled; clearing it afterwards keeps these
        // tiles out of later searches.
        for (const BlockInternal* block : moved.DroppedBlocks) // a booster appears where one has come to
            game.DroppedTiles.push_back(block->CurrentTile);
        game.LookForMatches();
        game.DroppedTiles.clear();
    });
}

}
