/*
 * Fades what stands nearer to the camera than the thing or place being looked at, and brings it
 * back afterwards. Two views, one for the chooser and one for a scene, can hold at once, each with
 * its own depth limits. Beginning either one gathers what can fade below this component's object
 * into a shared list. Each update asks both views about the things in that list and moves their
 * alpha a step. The list is dropped once neither view holds and all are opaque again.
 */
#include "world/scene/Foreground.h"

#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/Interface.h"
#include "platform/Walking.h"
#include "story/cutscene/StoryPopupAnimationDirector.h"
#include "world/WorldTasks.h"
#include "world/scene/Shadows.h"

#include <algorithm>

namespace ORVO {

static constexpr float BeforeThing = 0.25f; // of the way from the thing to the camera
static constexpr float Huge = 0.49f;
static constexpr float VeilTime = 0.4f; // seconds

void Foreground::View::Take(Vec3 place, const SceneObject* thing, float cameraDistance) {
    Holds = true;
    Chosen = thing;
    Looks = {};
    if (thing)
        Looks.Add(*thing, true);
    // Nearer to the camera means a smaller Z: a place at Z 2 seen from 8 away puts both limits at
    // 0.
    People = Things = place.Z - cameraDistance * BeforeThing;
}

void Foreground::OnStart() {
    StoryPopupAnimationDirector::Instance->HoldsWorld.Add(*this, [this](bool) { scene.Holds = false; });
}

void Foreground::Fade(const SceneObject& before, float cameraDistance, const UiRect& chooserBar) {
    bar = chooserBar;
    chooser.Take(before.Position(), &before, cameraDistance);
    Collect(Object());
}

void Foreground::Return() { chooser.Holds = false; }

void Foreground::ShowInScene(Vec3 place, const SceneObject* thing, float cameraDistance) {
    scene.Take(place, thing, cameraDistance);
    // Must follow Take, which sets both limits alike. With the place at Z 0 and the camera 10
    // away, people fade before -2.5, things only before -4.9.
    scene.Things = place.Z - cameraDistance * Huge;
    Collect(Object());
}

// Each with all that belongs to it. The ground stays.
void Foreground::Collect(SceneObject& object) {
    const auto* picture = object.Get<SpriteRenderer>();
    if (object.Get<SortingGroup>() || (picture && picture->Order > Shadows::Order)) {
        // A view can begin while things from an earlier one are still listed. A second entry for
        // the same object would change its alpha twice a frame.
        if (std::none_of(things.begin(), things.end(),
                         [&](const Thing& known) { return known.Object.Get() == &object; }))
            things.push_back({object, {}});
        return;
    }
    for (SceneObject* child : object.Children())
        Collect(*child);
}

bool Foreground::View::IsBefore(const SceneObject& thing) const {
    constexpr float most = 0.06f; // of a look
    if (!Holds || (Chosen && (Chosen->IsBelow(thing) || thing.IsBelow(*Chosen))))
        return false;
    const bool walks = thing.Get<Walker>();
    return thing.Position().Z < (walks ? People : Things) ||
           (walks && !Looks.HidesNothing(thing.Position(), most));
}

// Nobody is a mere hat above it.
bool Foreground::IsBehindChooser(const SceneObject& thing) const {
    const Vec3 face = {0, 1.4f, 0};
    return chooser.Holds && thing.Get<Walker>() &&
           bar->Contains(Camera::Main()->WorldToScreen(thing.Position() + face));
}

bool Foreground::IsInTheWay(const SceneObject& thing) const {
    return chooser.IsBefore(thing) || IsBehindChooser(thing) ||
           (scene.IsBefore(thing) && !IsInScene(thing.Name));
}

void Foreground::OnUpdate() {
    bool allAreBack = true;
    for (Thing& thing : things) {
        if (!thing.Object)
            continue;
        const bool inTheWay = IsInTheWay(*thing.Object);
        if (!thing.Group) {
            if (!inTheWay)
                continue;
            thing.Group = thing.Object->Get<CanvasGroup>();
            if (!thing.Group)
                thing.Group = thing.Object->Add<CanvasGroup>();
        }
        // At 60 frames a second a step is about 0.042, so a full fade takes 24 frames. Clamp01
        // ends at exactly 1, which the comparison below needs.
        float step = Time::Frame() / VeilTime;
        thing.Group->Alpha = Clamp01(thing.Group->Alpha + (inTheWay ? -step : step));
        allAreBack = allAreBack && thing.Group->Alpha == 1;
    }
    if (!chooser.Holds && !scene.Holds && allAreBack)
        things.clear();
}

}
