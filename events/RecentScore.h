#pragma once

#include "platform/SceneObject.h"

namespace ORVO {

class Label;

// Beside an event's badge at the house: what the last level has brought for it, told once.
class RecentScore : public Component {
public:
    static RecentScore& Build(SceneObject& badge, const char* picture);

    Ref<Label> Amount;

    // Takes what was collected. The badge's icon jumps for it, so many times.
    void Tell(int& collected, SceneObject& icon, int jumps);
};

}
