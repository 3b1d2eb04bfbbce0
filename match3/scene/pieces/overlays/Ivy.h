#pragma once

#include "platform/SceneObject.h"

namespace ORVO::Match3 {

// Climbs over the tiles. Once it has hardened it holds the block, and the first hit only softens it.
class Ivy : public Component {
public:
    bool Locked = false;

    void Grow(); // it has just come here
    void SetLocked(bool locked, bool playAudio = true);
    void Destroy();

protected:
    void ListClipEvents(ClipEvents& events) override;
};

}
