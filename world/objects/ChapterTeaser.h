#pragma once

#include "platform/SceneObject.h"

#include <string>

namespace ORVO {

class Localiser;
class ParameterHolder;

// A sign where a later chapter will build: it says how long that is to go, and grows as the camera comes
// near.
class ChapterTeaser : public Component {
public:
    int Chapter = 1; // counted from 1
    float ScaleDistance = 40;
    Ref<ParameterHolder> LocParamManager;
    Ref<Localiser> UnlockChapterLocalizer;

protected:
    void OnStart() override;
    void OnUpdate() override;

private:
    void UpdateVisibility();
};

}
