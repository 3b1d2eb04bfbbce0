#include "kit/LoadingDoors.h"

#include "kit/audio/AudioManager.h"
#include "kit/widgets/CoversWindow.h"
#include "kit/widgets/Turning.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/Scenes.h"
#include "session/BackendSession.h"

namespace ORVO {

void LoadingDoors::Open() {
    opens = true;
    if (AwaitsAnswer)
        AwaitsAnswer->SetActive(false); // only pictures are missing
    if (Object().IsActiveInScene())
        Sprites::HideLoading(true);
    OnUpdate(); // at once, if nothing is missing
}

void LoadingDoors::OnUpdate() {
    if (!opens || !Sprites::AreLoaded())
        return;
    opens = shut = false;
    Sprites::HideLoading(false);
    DoorAnimator->SetTrigger("Open");
    AudioManager::Play("doors/open");
}

void LoadingDoors::Close() {
    opens = false;
    shut = true;
    if (AwaitsAnswer)
        AwaitsAnswer->SetActive(true);
    Object().SetActive(true);
    DoorAnimator->SetTrigger("Close");
    DoorAnimator->Advance(0); // or the first picture shows them closed
    AudioManager::Play("doors/close");
}

void LoadingDoors::ListClipEvents(ClipEvents& events) {
    events.Needs("DisableObject", [this] {
        Object().SetActive(false);
        Engine::Shoot(Scenes::ActiveName()); // now there is something to see
    });
    events.Knows("PlayBlinkSound", [] { AudioManager::Play("doors/shut"); });
}

static AnimatorController DoorController() {
    // Each half hangs at the middle. They meet, spring back a little, and are shut.
    return AnimatorController("doors")
        .Trigger("Open")
        .Trigger("Close")
        .State("Away",
               Clip("doors/away", 0.1f).MoveX("Halves/Left", {{0, -1320}}).MoveX("Halves/Right", {{0, 1320}}))
        .State("Close", Clip("doors/close", 0.9f)
                            .MoveX("Halves/Left", {{0, -1320}, {0.45f, 8}, {0.55f, -14}, {0.7f, 0}})
                            .MoveX("Halves/Right", {{0, 1320}, {0.45f, -8}, {0.55f, 14}, {0.7f, 0}})
                            .At(0.45f, "PlayBlinkSound"))
        .State("Open", Clip("doors/open", 0.8f)
                           .MoveX("Halves/Left", {{0, 0}, {0.15f, 20}, {0.8f, -1320}})
                           .MoveX("Halves/Right", {{0, 0}, {0.15f, -20}, {0.8f, 1320}})
                           .At(0.8f, "DisableObject"))
        .OnAny("Close", "Close")
        .OnAny("Open", "Open");
}

LoadingDoors& LoadingDoors::Build(SceneObject& canvas) {
    SceneObject& object = UI::Fill(canvas, "LoadingDoors");
    auto& doors = object.Add<LoadingDoors>();
    doors.DoorAnimator = object.Add<Animator>();
    doors.DoorAnimator->Use(DoorController());
    SceneObject& halves = UI::Area(object, "Halves", {0, 0}, {2560, 1480});
    halves.Add<CoversWindow>();
    auto half = [&](const char* name, const char* picture, float pivot) {
        SceneObject& side = halves.AddChild(name);
        side.Add<UiRect>().Hang({0.5f, 0.5f}, {pivot, 0.5f}, {0, 0}, {1300, 1480});
        side.Add<Image>().Picture = Sprites::Get(picture);
    };
    half("Left", "doors/left", 1);
    half("Right", "doors/right", 0);
    SceneObject& waits = UI::SlowAnswerPlate(object, {0, -356}); // between the wreaths
    doors.AwaitsAnswer = waits;
    BackendSession::OnConnectionError.Add(doors, [&waits](const std::string&) { waits.SetActive(false); });
    return doors;
}

}
