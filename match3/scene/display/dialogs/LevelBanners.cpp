#include "match3/scene/display/dialogs/LevelBanners.h"

#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/audio/AudioManager.h"
#include "match3/scene/display/bars/DifficultyLook.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/Animator.h"

namespace ORVO::Match3 {

namespace {

// Comes in from above, can be read, and goes on down.
Clip FallThrough(const char* name) {
    constexpr float begin = 0.5f, leave = begin + 1.2f, end = leave + 0.35f; // the doors have to open first
    return Clip(name, end)
        .MoveY("Banner", {{begin, 900},
                          {begin + 0.32f, -24},
                          {begin + 0.42f, 8},
                          {begin + 0.5f, 0},
                          {leave, 0},
                          {leave + 0.1f, 24},
                          {end, -1000}})
        .At(begin + 0.05f, "PlayAppearSound");
}

}

// --- The goals ---

LevelStartDialog& LevelStartDialog::Build(SceneObject& canvas) {
    SceneObject& object = UI::Fill(canvas, "LevelStartDialog");
    object.SetActive(false);
    auto& dialog = object.Add<LevelStartDialog>();
    SceneObject& panel = UI::Panel(object, "LEVEL/NUMBER", {0, 0}, {760, 400});
    panel.Name = "Banner";
    UI::Text(panel, "LEVEL/START/GOALS", {0, 92}, {500, 50});
    SceneObject& goals = UI::Row(panel, {0, -52}, {600, 200}, 40);
    for (Ref<Match3UIGoal>& goal : dialog.MatchGoals)
        goal = Match3UIGoal::Build(goals, {0, 0}, 190, Match3UIGoal::Shows::Needed);
    Clip clip = FallThrough("start banner");
    clip.At(clip.Length(), "StartLevel");
    object.Add<Animator>().Use(AnimatorController("start banner").State("Play", clip));
    return dialog;
}

void LevelStartDialog::OnEnable() {
    reading = Match3Game::Instance->Visit->ShowingGoals.Take("banner");
    const LevelInternal& board = Match3Game::Instance->Board();
    SetGoals(MatchGoals, board.Goals, board.Settings->Difficulty);
    DressPanel(*Object().FindChild("Banner"), board.Settings->Difficulty);
}

void LevelStartDialog::ListClipEvents(ClipEvents& events) {
    events.Knows("PlayAppearSound", [] { AudioManager::Play("level/start"); });
    events.Needs("StartLevel", [this] {
        Object().SetActive(false);
        reading.Release();
    });
}

// --- There is no next try ---

SceneObject& BuildNoLivesBanner(SceneObject& canvas) {
    SceneObject& object = UI::Fill(canvas, "NoLivesBanner");
    object.SetActive(false);
    SceneObject& panel = UI::Panel(object, "DIALOGS/LIVES/NONE", {0, 0}, {760, 400});
    panel.Name = "Banner";
    Image& heart = UI::Picture(panel, "icon/heart", {0, -24}, {200, 200});
    UI::BrightText(heart.Object(), UI::Plain("0"), {0, 6}, {120, 100}, 90);
    object.Add<Animator>().Use(
        AnimatorController("no lives")
            .State("Play",
                   Clip("no lives", 0.5f).MoveY("Banner", {{0, 900}, {0.32f, -24}, {0.42f, 8}, {0.5f, 0}})));
    return object;
}

// --- All of them are met ---

SceneObject& BuildSign(SceneObject& bars, const char* term) {
    SceneObject& sign = UI::Area(bars, term, UI::TopLeft(4, 136), {262, 300});
    SceneObject& banner = UI::Area(sign, "Banner", {0, 0}, {262, 210});
    UI::Dress(banner, UI::Skins::Card).Tint = Color::Hex(0xFF9CC4);
    UI::BrightText(banner, term, {0, 4}, {244, 190}, 50).SetLook("title");
    return sign;
}

GoalsCompleteDialog& GoalsCompleteDialog::Build(SceneObject& bars) {
    SceneObject& sign = BuildSign(bars, "LEVEL/GOALS_COMPLETE");
    sign.SetActive(false);
    sign.Add<Animator>().Use(
        AnimatorController("goals complete")
            .State("Play", Clip("goals complete", 1.2f) // then the coins come
                               .Scale("Banner", {{0, 0}, {0.2f, 1.1f}, {0.3f, 1}, {1.05f, 1}, {1.2f, 0}})
                               .At(0.05f, "PlayAppearSound")));
    return sign.Add<GoalsCompleteDialog>();
}

void GoalsCompleteDialog::ListClipEvents(ClipEvents& events) {
    events.Knows("PlayAppearSound", [] { AudioManager::Play("level/goals"); });
}

}
