#pragma once

#include "platform/SceneObject.h"

namespace ORVO {

class Animator;

// The doors that close over the whole screen while the scene behind them changes.
class LoadingDoors : public Component {
public:
    static LoadingDoors& Build(SceneObject& canvas);

    Ref<Animator> DoorAnimator;
    Ref<SceneObject> AwaitsAnswer; // there while nobody has asked them to open; may be absent

    void Open(); // as soon as the scene behind them can be seen
    void Close();
    bool AreShut() const { return shut; }

protected:
    void OnUpdate() override;
    void ListClipEvents(ClipEvents& events) override;

private:
    bool opens = false, shut = false;
};

}
