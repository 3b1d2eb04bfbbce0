#include "match3/scene/display/dialogs/ReshuffleDialog.h"

#include "match3/scene/display/dialogs/LevelBanners.h"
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

ReshuffleDialog& ReshuffleDialog::Build(SceneObject& bars) {
    SceneObject& sign = BuildSign(bars, "LEVEL/SHUFFLE/TITLE");
    sign.Add<Animator>().Use(
        AnimatorController("reshuffle")
            .Trigger("StartShuffle")
            .Trigger("StopShuffle")
            .State("Hidden", Clip("reshuffle/hidden", 0.1f).Scale("Banner", {{0, 0}}))
            .State("Show", Clip("reshuffle/show", 0.5f)
                               .Scale("Banner", {{0, 0}, {0.2f, 1.1f}, {0.3f, 1}})
                               .At(0.5f, "OnStartReshuffle"))
            .State("Hide",
                   Clip("reshuffle/hide", 0.2f).Scale("Banner", {{0, 1}, {0.2f, 0}}).At(0.2f, "OnHideDialog"))
            .OnAny("StartShuffle", "Show")
            .OnAny("StopShuffle", "Hide"));
    return sign.Add<ReshuffleDialog>();
}

}
