/*
 * Gives butterflies and bunnies their turn and shows a butterfly's hop. The model moves them at
 * once, and the views follow over a pause and a hop time. For that long a guard on game.Acting is
 * held by a delayed callback, so the board counts as busy until the hop can be seen to end.
 */
#include "match3/scene/play/moves/CreatureService.h"

#include "match3/model/BoardQueries.h"
#include "match3/model/Creatures.h"
#include "match3/model/Goals.h"
#include "match3/scene/pieces/collectables/Bunny.h"
#include "match3/scene/pieces/collectables/Butterfly.h"
#include "match3/scene/pieces/overlays/Bubble.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/play/Match3Game.h"

namespace ORVO::Match3 {

bool CreatureService::MoveButterflies(Match3Game& game) {
    // With a butterfly goal the step runs even when the board holds none.
    if (!GetGoalByGoalType(game.Board(), GoalType::Butterfly) &&
        GetTilesWith(game.Board().Grid, BlockType::Butterfly).empty())
        return false;
    BusyCounter::Guard busy = game.Acting.Take("butterflies");
    Match3::MoveButterflies(game.Board());
    After(game, Butterfly::HopPause + Butterfly::HopTime, [&game, busy]() mutable {
        // The guard is released first, so that filling the board and looking for matches no longer
        // find it busy with this hop.
        busy.Release();
        game.UpdateGrid();
        game.LookForMatches();
    });
    return true;
}

void CreatureService::MoveBunnies(Match3Game& game) {
    if (Match3::MoveBunnies(game.Board())) // else there is nothing to wait for
        After(game, Bunny::HopPause + Bunny::HopTime,
              [busy = game.Acting.Take("bunnies")]() mutable { busy.Release(); });
}

void CreatureService::MoveButterfly(Tile& from, Tile& to) {
    // After the swap `to` holds the butterfly and `from` what it pushed out. Each content then
    // glides to the tile it already belongs to, so the swap must come first.
    SwapContents(from, to);
    auto glide = [](Tile& tile, float height) {
        SceneObject* content = tile.Content();
        if (!content)
            return;
        Sequence way(tile);
        way.Pause(Butterfly::HopPause)
            .Append(JumpTo(*content, tile.Object().Position(), height, 1, Butterfly::HopTime)
                        .With(Ease::InOutSine));
        tile.Glide(way);
    };
    glide(to, 0.4f);
    glide(from, 0);
    // By the time of landing the block may have left the tile or been replaced, hence the
    // comparison.
    if (from.Block)
        After(*from.Block, Butterfly::HopPause + Butterfly::HopTime, [&from, block = from.Block] {
            if (from.Block == block)
                block->OnBlockOnTile(from);
        });
    // The cast relies on the caller passing the butterfly's goal as `to`.
    if (to.Block)
        After(*to.Block, Butterfly::HopPause,
              [&butterfly = static_cast<Butterfly&>(*to.Block)] { butterfly.PlayHop(); });
}

}
