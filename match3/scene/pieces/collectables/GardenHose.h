#pragma once

#include "match3/scene/pieces/blocks/Block.h"
#include "platform/Busy.h"

namespace ORVO::Match3 {

// A piece of a garden hose that lies over several tiles. Each hit rolls it up by one piece, from its nozzle
// towards the tap.
class GardenHose : public Block {
public:
    void SetImage();
    void DestroyBodyBlock() override;

private:
    Routine RollUp(); // all that has been hit, one piece after the other
    int hits = 0;     // of the tap: those that are still to be shown
    bool rolling = false;
};

}
