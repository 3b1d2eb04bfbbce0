#pragma once

#include "match3/scene/pieces/overlays/Blocker.h"

namespace ORVO::Match3 {

// Pieces fall through it. A bunny in it is only to be seen once it has been cut short.
class TallGrass : public Blocker {
public:
    void TakeHit() override;
};

// Cracks before it breaks.
class Rock : public Blocker {
public:
    void TakeHit() override;
};

}
