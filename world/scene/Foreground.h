#pragma once

#include "platform/SceneObject.h"
#include "world/scene/Sightlines.h"

#include <vector>

namespace ORVO {

class CanvasGroup;

// Whatever stands right before the camera. While the player looks closely at one thing, all that is much
// nearer fades, people too: it would be huge, and in the way. So does whoever hides a part of the thing
// itself.
class Foreground : public Component {
public:
    void Fade(const SceneObject& before, float cameraDistance);
    void Return();

protected:
    void OnUpdate() override;

private:
    void Collect(SceneObject& object);
    bool IsBefore(const SceneObject& thing) const;

    struct Thing {
        Ref<SceneObject> Object;
        Ref<CanvasGroup> Group; // none as long as it has stood behind
    };
    std::vector<Thing> things;
    Ref<const SceneObject> chosen;
    Sightlines looks; // all that the thing can be
    bool fades = false;
    float nearest = 0; // what stands before this depth is in the way
};

}
