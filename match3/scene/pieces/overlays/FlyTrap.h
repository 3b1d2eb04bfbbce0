#pragma once

#include "match3/scene/pieces/overlays/Blocker.h"

namespace ORVO::Match3 {

// Holds the block of its tile between its leaves: 2 layers are closed, 1 is open, and the next hit lets go.
class FlyTrap : public Blocker {
public:
    Ref<SceneObject> BlockParent;

    void SwitchLayerImage() override;
    void TakeHit() override;

protected:
    void OnTileChange() override; // takes the block
    void ListClipEvents(ClipEvents& events) override;

private:
    void OnDestroyAnimationEnd();
};

}
