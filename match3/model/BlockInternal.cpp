/*
 * Counts what a lawn mower has collected, and finds or removes pieces of a garden hose by their
 * block.
 */
#include "match3/model/BlockInternal.h"

#include "match3/model/Visuals.h"

namespace ORVO::Match3 {

int BlockInternal::GetCollected() const { return Collected + (Block ? Block->Floating() : 0); }

int GardenHosePiecesInternal::IndexOf(const BlockInternal* hose) const {
    for (int i = 0; i < int(Pieces.size()); ++i)
        if (Pieces[i].GardenHose == hose)
            return i;
    return -1;
}

void GardenHosePiecesInternal::DestroyPiece(const BlockInternal* hose) {
    // A block that has left the hose already changes nothing.
    if (int index = IndexOf(hose); index >= 0)
        Pieces.erase(Pieces.begin() + index);
}

}
