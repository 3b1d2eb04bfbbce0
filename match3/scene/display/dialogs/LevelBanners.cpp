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
Clip FallThrough(const char* name, float begin, float reading) {
    float leave = begin + 0.5f + reading, end = leave + 0.35f;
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

SceneObject& BannerArea(SceneObject& canvas, const char* name) {
    SceneObject& object = UI::Fill(canvas, name);
    object.SetActive(false);
    return object;
}

}

// --- The goals ---

LevelStartDialog& LevelStartDialog::Build(SceneObject& canvas) {
    SceneObject& object = BannerArea(canvas, "LevelStartDialog");
    auto& dialog = object.Add<LevelStartDialog>();
    SceneObject& panel = UI::Panel(object, "LEVEL/NUMBER", {0, 0}, {760, 400});
    panel.Name = "Banner";
    UI::Text(panel, "LEVEL/START/GOALS", {0, 92}, {500, 50});
    SceneObject& goals = UI::Row(panel, {0, -52}, {600, 200}, 40);
    for (Ref<Match3UIGoal>& goal : dialog.MatchGoals)
        goal = Match3UIGoal::Build(goals, {0, 0}, 190, Match3UIGoal::Shows::Needed);
    Clip clip = FallThrough("start banner", 0.5f, 1.2f); // the doors have to open first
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

// --- All of them are met ---

GoalsCompleteDialog& GoalsCompleteDialog::Build(SceneObject& canvas) {
    SceneObject& object = BannerArea(canvas, "GoalsCompleteDialog");
    auto& dialog = object.Add<GoalsCompleteDialog>();
    SceneObject& banner = UI::Area(object, "Banner", {0, 0}, {1060, 190});
    UI::Dress(banner, UI::Skins::Ribbon).TakesHits = false;
    UI::BrightText(banner, "LEVEL/GOALS_COMPLETE", {0, 12}, {800, 120}, 88).SetLook("title");
    object.Add<Animator>().Use(
        AnimatorController("goals complete").State("Play", FallThrough("goals complete", 0, 1)));
    return dialog;
}

void GoalsCompleteDialog::ListClipEvents(ClipEvents& events) {
    events.Knows("PlayAppearSound", [] { AudioManager::Play("level/goals"); });
}

}
