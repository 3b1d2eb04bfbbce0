#pragma once

#include "match3/scene/pieces/blocks/LayeredBlock.h"
#include "platform/Busy.h"

namespace ORVO::Match3 {

// A mole sits under it. The first hit drives the mole down; when the last one has been hit, all mushrooms go
// together.
class Mushroom : public LayeredBlock {
public:
    float DestroyDelayPerDistance = 0.05f; // of the wave that clears them

    void TakeHit() override;
    void SetFinalMushroom() override;
    void PlayDestroyAnimation() override;

protected:
    void SwitchLayerImage() override;
    void OnStart() override;
    void OnDestroyAnimationEnd() override;
    void ListClipEvents(ClipEvents& events) override;

private:
    void OnMoleDownEnd();
    bool isFinalMushroom = false;
    BusyCounter::Guard busy;
};

}
