#include "game/AutoPlayer.h"

#include "base/Text.h"
#include "game/OrdinaryPlayer.h"
#include "kit/dialogs/Dialog.h"
#include "kit/widgets/FitsWindow.h"
#include "match3/scene/play/MoveAdvice.h"
#include "platform/Controls.h"
#include "platform/Engine.h"
#include "platform/Scenes.h"
#include "session/CurrentTitle.h"
#include "session/GameRoot.h"
#include "session/Player.h"

#include <optional>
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

struct Deeds {
    int Levels = 0, Tasks = 0;
};
std::optional<Deeds> before; // none until the player's progress is there

Deeds DoneSoFar() {
    const Player& player = Player::Instance;
    const StoryBookSettings& book = CurrentTitle().StoryBook;
    Deeds done = {player.CurrentLevel - 1};
    for (int i = 0; i < book.ChapterIndex(player.Story.CurrentChapter); ++i)
        done.Tasks += book.Chapters.At(book.ChapterOrder[i]).CountTasks("");
    for (const auto& [id, task] : player.Story.StoryTaskProgress)
        done.Tasks += task.IsDone();
    return done;
}

}

void AutoPlayer::Add(std::string scene, Act act) { Acts().push_back({std::move(scene), std::move(act)}); }

void AutoPlayer::Begin() {
    SceneObject& object = Scenes::AddRoot("AutoPlayer");
    Scenes::Persist(object);
    object.Add<AutoPlayer>();
    Match3::MoveAdvice::AutoPlay = true;
    before.reset();
}

std::string AutoPlayer::Report() {
    if (!before)
        return "It has not come as far as the house.";
    Deeds done = DoneSoFar();
    return Format("Levels won: {0}. Tasks done: {1}. Next is level {2}.", done.Levels - before->Levels,
                  done.Tasks - before->Tasks, done.Levels + 1) +
           OrdinaryPlayer::Report();
}

bool AutoPlayer::Tap(const SceneObject* object) {
    return object && object->IsActiveInScene() && Input::Tap(*object);
}

// Nobody presses a button of a panel that is still popping up. One that was made small stays so.
static bool StandsStill(const SceneObject& button) {
    if (const Dialog* dialog = button.GetInParents<Dialog>(); dialog && dialog->HasSettled())
        return true;
    for (const SceneObject* panel = button.Parent(); panel && !panel->Get<Canvas>(); panel = panel->Parent())
        if (panel->LocalScale().X != 1 && !panel->Get<FitsWindow>())
            return false;
    return true;
}

static std::vector<Button*> Buttons(std::string_view name) {
    std::vector<Button*> buttons = Scenes::All<Button>(true);
    std::erase_if(buttons, [&](const Button* button) {
        return button->Object().Name != name || !button->CanBeClicked() || !StandsStill(button->Object());
    });
    return buttons;
}

bool AutoPlayer::TapButton(std::string_view name) {
    for (Button* button : Buttons(name)) // one may lie below another dialog
        if (Tap(&button->Object()))
            return true;
    return false;
}

bool AutoPlayer::TapPlay(std::string_view name) {
    return (!Buttons(name).empty() && OrdinaryPlayer::Rests()) || TapButton(name);
}

void AutoPlayer::OnUpdate() {
    if (Time::Game() < next || !GameRoot::Instance)
        return;
    next = Time::Game() + 0.5;
    if (!before && Player::Instance.Synced)
        before = DoneSoFar();
    OrdinaryPlayer::Watch();
    for (const std::string& scene : {std::string(), Scenes::ActiveName()})
        for (const SceneAct& act : Acts())
            if (act.Scene == scene && act.Act())
                return;
}

}
