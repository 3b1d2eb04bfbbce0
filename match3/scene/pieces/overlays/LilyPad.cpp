/*
 * Moves a pad and its tile links to another tile, then lets it drift there.
 */
#include "match3/scene/pieces/overlays/LilyPad.h"

#include "match3/scene/pieces/board/Drift.h"
#include "match3/scene/pieces/tiles/Tile.h"

namespace ORVO::Match3 {

void LilyPad::StreamTo(VisualTile& visualFrom, VisualTile& visualTo) {
    Tile &from = static_cast<Tile&>(visualFrom), &to = static_cast<Tile&>(visualTo);
    // Another pad may have moved onto that tile already.
    if (from.LilyPad == this)
        from.LilyPad = nullptr;
    to.LilyPad = this;
    Object().SetParent(&to.Object());
    Drift(Object(), from, to);
}

}
