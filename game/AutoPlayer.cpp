#include "game/AutoPlayer.h"

#include "match3/scene/play/MoveAdvice.h"
#include "platform/Controls.h"
#include "platform/Engine.h"
#include "platform/Scenes.h"
#include "session/YumbrelLife.h"

#include <vector>

namespace ORVO {

namespace {

struct SceneAct {
    std::string Scene;
    AutoPlayer::Act Act;
};

std::vector<SceneAct>& Acts() {
    static std::vector<SceneAct> acts;
    return acts;
}

}

void AutoPlayer::Add(std::string scene, Act act) { Acts().push_back({std::move(scene), std::move(act)}); }

void AutoPlayer::Begin() {
    SceneObject& object = Scenes::AddRoot("AutoPlayer");
    Scenes::Persist(object);
    object.Add<AutoPlayer>();
    Match3::MoveAdvice::AutoPlay = true;
}

bool AutoPlayer::Tap(const SceneObject* object) {
    return object && object->IsActiveInScene() && Input::Tap(*object);
}

// Nobody presses a button of a panel that is still popping up.
static bool StandsStill(const SceneObject& button) {
    for (const SceneObject* panel = button.Parent(); panel && !panel->Get<Canvas>(); panel = panel->Parent())
        if (panel->LocalScale().X != 1)
            return false;
    return true;
}

bool AutoPlayer::TapButton(std::string_view name) {
    for (Button* button : Scenes::All<Button>(true))
        if (button->Object().Name == name && button->CanBeClicked() && StandsStill(button->Object()) &&
            Tap(&button->Object()))
            return true;
    return false;
}

void AutoPlayer::OnUpdate() {
    if (Time::Game() < next || !YumbrelLife::Instance)
        return;
    next = Time::Game() + 0.5;
    for (const std::string& scene : {std::string(), Scenes::ActiveName()})
        for (const SceneAct& act : Acts())
            if (act.Scene == scene && act.Act())
                return;
}

}
