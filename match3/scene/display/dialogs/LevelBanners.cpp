/*
 * Builds the large signs around a level: the goals at its start, the notice that no lives are
 * left, a small sign for the bars and the celebration when the goals are met. The start banner and
 * the celebration run on their own once their object is turned on: OnEnable fills them, a clip
 * moves them, and events in the clip trigger sounds and the next steps. Their last event ends the
 * show, by letting go of the visit's hold or by flying to the goal bar. Clips find their parts by
 * name, so the names of the objects belong to the animation.
 */
#include "match3/scene/display/dialogs/LevelBanners.h"

#include "kit/Effects.h"
#include "kit/Kit.h"
#include "kit/SceneChange.h"
#include "kit/Skins.h"
#include "kit/audio/AudioManager.h"
#include "kit/widgets/TextEffects.h"
#include "kit/widgets/Turning.h"
#include "match3/scene/display/bars/DifficultyLook.h"
#include "match3/scene/display/bars/Match3GUIBar.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/pieces/blocks/Block.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/Animator.h"
#include "platform/Localisation.h"
#include "platform/Tween.h"

namespace ORVO::Match3 {

namespace {

// Comes in from above, can be read, and goes on down.
Clip FallThrough(const char* name) {
    // Works out to a start at 0.5, leaving at 1.7 and an end at 2.05 seconds. The banner
    // overshoots to -24, swings back to 8 and rests from 1.0 to 1.7.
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
    // Off before the component is added, because OnEnable reads the board of the running game.
    object.SetActive(false);
    auto& dialog = object.Add<LevelStartDialog>();
    SceneObject& panel = UI::Panel(object, "LEVEL/NUMBER", {0, 0}, {760, 400});
    // The clip moves "Banner" and OnEnable looks for it under this name, so all three have to
    // agree.
    panel.Name = "Banner";
    UI::Text(panel, "LEVEL/START/GOALS", {0, 92}, {500, 50});
    SceneObject& goals = UI::Row(panel, {0, -52}, {600, 200}, 40);
    for (Ref<Match3UIGoal>& goal : dialog.MatchGoals)
        goal = Match3UIGoal::Build(goals, {0, 0}, 190, Match3UIGoal::Shows::Needed);
    Clip clip = FallThrough("start banner");
    // Added at the clip's full length, when the banner has left the screen.
    clip.At(clip.Length(), "StartLevel");
    object.Add<Animator>().Use(AnimatorController("start banner").State("Play", clip));
    return dialog;
}

void LevelStartDialog::OnEnable() {
    // Held while the goals are being read and released by StartLevel, at the end of the clip. If
    // that event didn't come, the visit would go on counting the goals as shown.
    reading = Match3Game::Instance->Visit->ShowingGoals.Take("banner");
    const LevelInternal& board = Match3Game::Instance->Board();
    SetGoals(MatchGoals, board.Goals, board.Settings->Difficulty);
    DressPanel(*Object().FindChild("Banner"), board.Settings->Difficulty);
}

// It comes when the doors open: pictures may still be missing.
void LevelStartDialog::OnUpdate() { Get<Animator>()->SetEnabled(!SceneChange::AreDoorsShut()); }

void LevelStartDialog::ListClipEvents(ClipEvents& events) {
    events.Knows("PlayAppearSound", [] { AudioManager::Play("level/start"); });
    events.Needs("StartLevel", [this] {
        Object().SetActive(false);
        reading.Release();
    });
}

// --- There is no next try ---

SceneObject& BuildNoLivesBanner(SceneObject& canvas) {
    // Comes back inactive, so the caller decides when it falls in. Unlike the start banner it has
    // no delay and no way out: the clip ends with the banner at rest.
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
    // The term serves both as the object's name and as the text.
    SceneObject& sign = UI::Area(bars, term, UI::TopLeft(4, 136), {262, 300});
    SceneObject& banner = UI::Area(sign, "Banner", {0, 0}, {262, 210});
    UI::Dress(banner, UI::Skins::Card).Tint = Color::Hex(0xFF9CC4);
    UI::BrightText(banner, term, {0, 4}, {244, 190}, 50).SetLook("title");
    return sign;
}

GoalsCompleteDialog& GoalsCompleteDialog::Build(SceneObject& display) {
    SceneObject& object = UI::Area(display, "GoalsComplete", {0, 0}, {10, 10});
    object.SetActive(false);
    auto& dialog = object.Add<GoalsCompleteDialog>();
    // This group fades the whole celebration in Leave. The one on Burst belongs to the clip, which
    // fades the rays on their own.
    object.Add<CanvasGroup>();
    SceneObject& burst = UI::Area(object, "Burst", {0, 0}, {10, 10});
    burst.Add<CanvasGroup>();
    UI::Picture(burst, "ui/glow", {0, 0}, {1300, 1300}).SetAlpha(0.45f);
    UI::Rays(burst, {0, 0}, 1500, Color::Hex(0xFFF0A8, 0.75f), 24);

    SceneObject& banner = UI::Area(object, "Banner", {0, 0}, {1060, 180});
    UI::Dress(banner, UI::Skins::Ribbon).TakesHits = false;
    Label& words = UI::BrightText(banner, "", {0, 40}, {820, 120}, 92);
    // The clip reaches the letters through the path "Banner/Words" and drives their AnimationTime
    // from 0 to 2 between 0.08 and 0.9 seconds.
    words.Object().Name = "Words";
    words.SetLook("title");
    auto& letters = words.Object().Add<AnimatedCurvedText>();
    letters.TextCurveScale = 0;
    letters.ScaleXCurve = letters.ScaleYCurve = Curve::Through({{0, 0}, {0.22f, 1.3f}, {0.4f, 1}});
    letters.AlphaCurve = Curve::Through({{0, 0}, {0.1f, 1}});
    dialog.Words = letters;
    dialog.Confetti = Effects::Add(object, "goals-complete");
    dialog.Confetti->Object().SetLocalScale(100);

    // Leave fires at 1.45, just when the burst has faded out, so the banner flies off without the
    // rays.
    object.Add<Animator>().Use(
        AnimatorController("goals complete")
            .State("Play", Clip("goals complete", 1.5f)
                               .ScaleX("Banner", {{0, 0.3f}, {0.2f, 1.08f}, {0.32f, 0.98f}, {0.4f, 1}})
                               .ScaleY("Banner", {{0, 0}, {0.16f, 1.14f}, {0.3f, 0.96f}, {0.4f, 1}})
                               .Field("Banner/Words", "AnimationTime", {{0.08f, 0}, {0.9f, 2}})
                               .Scale("Burst", {{0, 0.2f}, {0.35f, 1.06f}, {0.5f, 1}})
                               .Fade("Burst", {{0, 0}, {0.2f, 1}, {1.15f, 1}, {1.45f, 0}})
                               .At(0.05f, "PlayAppearSound")
                               .At(0.12f, "Cheer")
                               .At(1.45f, "Leave")));
    return dialog;
}

void GoalsCompleteDialog::OnEnable() {
    const Grid& grid = Match3Game::Instance->Board().Grid;
    // The middle of the board, with a cell as the unit: a grid of 9 by 10 gives 4.5 and 5. Z stays
    // as it was.
    Object().SetPosition({float(grid.Width()) / 2, float(grid.Height()) / 2, Object().Position().Z});
    Words->SetText(Localisation::Translate("LEVEL/GOALS_COMPLETE"));
}

// Row by row, from below, like a crowd in a stadium.
void GoalsCompleteDialog::Cheer() {
    Confetti->Play();
    // Tiles without a block and those under blockers are left out. The delay grows by 0.07 seconds
    // a row, so row 0 hops at once and row 8 after 0.56.
    for (const TileInternal& tile : Match3Game::Instance->Board().Grid)
        if (Block* block = ViewOf(tile).Block.Get(); block && !tile.HasBlockers())
            block->Hop(0.07 * tile.Location.Y);
}

// To where the goals were, and now the coins are counted.
void GoalsCompleteDialog::Leave() {
    constexpr double way = 0.42;
    Match3GUIBar& bar = *Match3UI::Instance->GUIBar;
    Vec3 goals = bar.GoalRect->Object().Position();
    // Keeps its own depth, so that the flight to the bar runs across the screen and not into it.
    goals.Z = Object().Position().Z;
    // Move and shrink run together for 0.42 seconds. The fade starts at 0.32 and ends with them,
    // and then the object is turned off.
    Sequence(*this)
        .Append(MoveTo(Object(), goals, way).With(Ease::InCubic))
        .Join(ScaleTo(Object(), 0.2f, way).With(Ease::InCubic))
        .Insert(way - 0.1, FadeTo(*Get<CanvasGroup>(), 0, 0.1))
        .Call([this] { Object().SetActive(false); });
    // Called as the flight starts, not at its end, so the bar changes while the banner is on its
    // way.
    bar.GoalsToCoins();
}

void GoalsCompleteDialog::ListClipEvents(ClipEvents& events) {
    events.Knows("PlayAppearSound", [] { AudioManager::Play("level/goals"); });
    events.Knows("Cheer", [this] { Cheer(); });
    events.Needs("Leave", [this] { Leave(); });
}

}
