/*
 * Moves a lily pad along a stream to another tile; the old tile is cleared only if it still names
 * this pad, since another may have drifted there first.
 */
#include "match3/scene/overlays/LilyPad.h"

#include "match3/scene/moves/StreamService.h"
#include "match3/scene/tiles/Tile.h"

namespace ORVO::Match3 {

void LilyPad::StreamTo(VisualTile& visualFrom, VisualTile& visualTo) {
    Tile &from = static_cast<Tile&>(visualFrom), &to = static_cast<Tile&>(visualTo);
    if (from.LilyPad == this)
        from.LilyPad = nullptr;
    to.LilyPad = this;
    Object().SetParent(&to.Object());
    StreamService::Drift(Object(), from, to);
}

}
