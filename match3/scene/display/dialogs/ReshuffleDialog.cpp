#include "match3/scene/display/dialogs/ReshuffleDialog.h"

#include "kit/Kit.h"
#include "kit/Skins.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/Animator.h"
#include "platform/Interface.h"

namespace ORVO::Match3 {

void ReshuffleDialog::OnCreate() { Object().SetActive(false); }

void ReshuffleDialog::Show(bool shown) {
    if (shown) {
        Object().SetActive(true);
        appearing = Match3Game::Instance->AnnouncingShuffle.Take("reshuffle");
    }
    Get<Animator>()->SetTrigger(shown ? "StartShuffle" : "StopShuffle");
}

void ReshuffleDialog::ListClipEvents(ClipEvents& events) {
    events.Needs("OnStartReshuffle", [this] { appearing.Release(); });
    events.Needs("OnHideDialog", [this] { Object().SetActive(false); });
}

// Hangs over the board's upper edge: the pieces that jump are to be seen.
ReshuffleDialog& ReshuffleDialog::Build(SceneObject& canvas) {
    SceneObject& area = UI::Area(canvas, "ReshuffleDialog", UI::Top(0, 0), {900, 190});
    area.Add<CanvasGroup>().TakesHits = false;
    SceneObject& banner = UI::Area(area, "Banner", {0, 0}, {900, 190});
    UI::Dress(banner, UI::Skins::Ribbon);
    UI::BrightText(banner, "LEVEL/SHUFFLE/TITLE", {0, 34}, {700, 80}, UI::Huge).SetLook("title");
    UI::BrightText(banner, "LEVEL/SHUFFLE/TEXT", {0, -26}, {700, 50}, UI::Small);
    constexpr float away = 300;
    area.Add<Animator>().Use(
        AnimatorController("reshuffle")
            .Trigger("StartShuffle")
            .Trigger("StopShuffle")
            .State("Hidden", Clip("reshuffle/hidden", 0.1f).MoveY("Banner", {{0, away}}))
            .State("Show", Clip("reshuffle/show", 0.4f)
                               .MoveY("Banner", {{0, away}, {0.25f, -14}, {0.34f, 5}, {0.4f, 0}})
                               .At(0.4f, "OnStartReshuffle"))
            .State("Hide", Clip("reshuffle/hide", 0.3f)
                               .MoveY("Banner", {{0, 0}, {0.08f, -12}, {0.3f, away}})
                               .At(0.3f, "OnHideDialog"))
            .OnAny("StartShuffle", "Show")
            .OnAny("StopShuffle", "Hide"));
    return area.Add<ReshuffleDialog>();
}

}
