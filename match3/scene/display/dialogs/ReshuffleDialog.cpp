#include "match3/scene/display/dialogs/ReshuffleDialog.h"

#include "kit/Kit.h"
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

ReshuffleDialog& ReshuffleDialog::Build(SceneObject& canvas) {
    SceneObject& banner = UI::Area(canvas, "ReshuffleDialog", {0, 0}, {1100, 260});
    banner.Add<CanvasGroup>().TakesHits = false;
    UI::Panel(banner, "LEVEL/SHUFFLE/TITLE", {0, 0}, {1000, 240});
    UI::Text(banner, "LEVEL/SHUFFLE/TEXT", {0, -20}, {860, 100});
    banner.Add<Animator>().Use(AnimatorController("reshuffle")
                                   .Trigger("StartShuffle")
                                   .Trigger("StopShuffle")
                                   .State("Hidden", Clip("reshuffle/hidden", 0.1f).Fade("", {{0, 0}}))
                                   .State("Show", Clip("reshuffle/show", 0.4f)
                                                      .Fade("", {{0, 0}, {0.2f, 1}})
                                                      .Scale("", {{0, 0.6f}, {0.25f, 1.06f}, {0.4f, 1}})
                                                      .At(0.4f, "OnStartReshuffle"))
                                   .State("Hide", Clip("reshuffle/hide", 0.3f)
                                                      .Fade("", {{0, 1}, {0.3f, 0}})
                                                      .Scale("", {{0, 1}, {0.3f, 0.8f}})
                                                      .At(0.3f, "OnHideDialog"))
                                   .OnAny("StartShuffle", "Show")
                                   .OnAny("StopShuffle", "Hide"));
    return banner.Add<ReshuffleDialog>();
}

}
