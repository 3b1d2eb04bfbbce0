#include "world/scene/Foreground.h"

#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/Interface.h"
#include "platform/Walking.h"
#include "world/scene/Shadows.h"

#include <algorithm>

namespace ORVO {

static constexpr float Near = 0.25f;    // of the way from the thing to the camera
static constexpr float FadeTime = 0.4f; // seconds

void Foreground::Fade(const SceneObject& before, float cameraDistance) {
    chosen = before;
    looks = {};
    looks.Add(before, true);
    nearest = before.Position().Z - cameraDistance * Near;
    fades = true;
    if (things.empty())
        Collect(Object());
}

void Foreground::Return() { fades = false; }

// Each with all that belongs to it. The ground stays.
void Foreground::Collect(SceneObject& object) {
    const auto* picture = object.Get<SpriteRenderer>();
    if (object.Get<SortingGroup>() || (picture && picture->Order > Shadows::Order)) {
        things.push_back({object, {}});
        return;
    }
    for (SceneObject* child : object.Children())
        Collect(*child);
}

bool Foreground::IsBefore(const SceneObject& thing) const {
    constexpr float most = 0.06f; // of a look
    return thing.Position().Z < nearest ||
           (thing.Get<Walker>() && !looks.HidesNothing(thing.Position(), most));
}

void Foreground::OnUpdate() {
    bool allAreBack = true;
    for (Thing& thing : things) {
        if (!thing.Object)
            continue;
        bool inTheWay = fades && chosen && IsBefore(*thing.Object) && !chosen->IsBelow(*thing.Object) &&
                        !thing.Object->IsBelow(*chosen);
        if (!thing.Group) {
            if (!inTheWay)
                continue;
            thing.Group = thing.Object->Get<CanvasGroup>();
            if (!thing.Group)
                thing.Group = thing.Object->Add<CanvasGroup>();
        }
        float step = Time::Frame() / FadeTime;
        thing.Group->Alpha = Clamp01(thing.Group->Alpha + (inTheWay ? -step : step));
        allAreBack = allAreBack && thing.Group->Alpha == 1;
    }
    if (!fades && allAreBack)
        things.clear();
}

}
