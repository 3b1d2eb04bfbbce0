#pragma once

#include "platform/SceneObject.h"
#include "world/scene/Sightlines.h"

#include <vector>

namespace ORVO {

class CanvasGroup;
class UiRect;

// Whatever stands right before the camera. While the player looks closely at one thing, all that is much
// nearer fades, people too: it would be huge, and in the way. So does whoever hides a part of the thing
// itself, or stands behind the chooser. In a scene nobody fades who is in it, and of the things only the
// nearest: it is a picture.
class Foreground : public Component {
public:
    void Fade(const SceneObject& before, float cameraDistance, const UiRect& chooserBar);
    void Return();
    // From now on a scene looks at that place, and perhaps at a thing there, until it looks elsewhere or
    // ends.
    void ShowInScene(Vec3 place, const SceneObject* thing, float cameraDistance);

protected:
    void OnStart() override;
    void OnUpdate() override;

private:
    struct View {
        bool Holds = false;
        Ref<const SceneObject> Chosen; // may be none
        Sightlines Looks;              // all that the thing can be
        float People = 0, Things = 0;  // those before this depth are in the way

        void Take(Vec3 place, const SceneObject* thing, float cameraDistance);
        bool IsBefore(const SceneObject& thing) const;
    };
    void Collect(SceneObject& object);
    bool IsBehindChooser(const SceneObject& thing) const;
    bool IsInTheWay(const SceneObject& thing) const;

    struct Thing {
        Ref<SceneObject> Object;
        Ref<CanvasGroup> Group; // none as long as it has stood behind
    };
    std::vector<Thing> things;
    View chooser, scene;
    Ref<const UiRect> bar; // of the chooser
};

}
