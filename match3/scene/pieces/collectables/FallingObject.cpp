/*
 * Takes the piece off the board at an exit, once no blocker, bubble or ice holds it; it is asked
 * both on landing and on being freed.
 */
#include "match3/scene/pieces/collectables/FallingObject.h"

#include "match3/model/Goals.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/tiles/Tile.h"

namespace ORVO::Match3 {

void FallingObject::RemoveIfOnExit(Tile& tile) {
    TileInternal& place = *tile.TileInternal;
    if (!place.IsExit() || place.HasBlockers() || place.HasBubble() || !BlockInternal ||
        BlockInternal->Ice > 0 || place.GetBlock() != BlockInternal || !Host().Board().Game)
        return;
    // Tile and model let go first, so UpdateGrid finds the place empty.
    ForgetTile();
    place.RemoveBlock();
    bool wanted = CollectGoal(Host().Board(), GoalType::Falling, this);
    Host().UpdateGrid();
    if (wanted)
        SafeDestroy(0); // a picture of it flies to its goal
    else
        PlayDestroyAnimation();
}

}
