#pragma once

#include "events/MedalBalloon.h"
#include "player/events/LiveOpsEvents.h"

namespace ORVO {

class Image;
class ProgressBar;

// In a level that counts for the first-try event: how full the chest is.
class FirstTryEventProgressPanel : public MedalBalloon {
public:
    static FirstTryEventProgressPanel& Build(SceneObject& bar);

    Ref<Image> Chest;
    Ref<ORVO::ProgressBar> ProgressBar;

    void UpdateProgress(const PlayerEvent& event);
    void OnLevelStart(); // nobody has seen it yet: it shows itself

private:
    bool isNew = false;
};

}
