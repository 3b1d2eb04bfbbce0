/*
 * Builds the badge and dialog of the shuffle event and keeps the badge's bar, which knows two
 * states: empty or full. UpdateProgress sets the bar at once, while AnimateProgress fills it from
 * empty.
 */
#include "events/shuffle/ShuffleEvent.h"

#include "events/EventFace.h"
#include "kit/Kit.h"
#include "kit/widgets/ProgressBar.h"

namespace ORVO {

// The icon scales with the button: a size of 122 gives an icon of about 76, set a little above the
// middle.
static void BuildSign(SceneObject& parent, UI::Place place, float size) {
    Image& sign = UI::Picture(parent, "ui/button-round-green", place, {size, size});
    UI::Picture(sign.Object(), "icon/shuffle", {0, size * 0.03f}, {size * 0.62f, size * 0.62f});
}

ShuffleEventStatusBadge& ShuffleEventStatusBadge::Build(SceneObject& column) {
    auto& badge = BuildCard<ShuffleEventStatusBadge>(column, LiveOpsEventType::Shuffle);
    BuildSign(badge.Object(), {0, 32}, 122);
    return badge;
}

void ShuffleEventStatusBadge::UpdateProgress(const PlayerEvent& event) {
    LiveOpsEventStatusBadge::UpdateProgress(event);
    // The comparison gives 0 or 1, so a progress of 5 also shows as 1 of 1.
    ProgressBar->SetProgress(event.Progress != 0, 1);
}

void ShuffleEventStatusBadge::AnimateProgress(const PlayerEvent& event, const EventRewardTier*) {
    // A bar that is already full is not filled again.
    if (event.Progress > 0 && ProgressBar->CurrentAmount == 0)
        FillTo(1, 1);
}

ShuffleEventDialog& ShuffleEventDialog::Build(SceneObject& parent) {
    auto& dialog = UI::Fill(parent, "ShuffleEventDialog").Add<ShuffleEventDialog>();
    SceneObject& panel = BuildPanel(dialog, EventFaces::Shuffle, "DIALOGS/EVENTS/SHUFFLE/TITLE", {900, 800});
    UI::Picture(panel, "ui/glow", {0, 60}, {460, 460});
    BuildSign(panel, {0, 60}, 240);
    UI::Text(panel, "DIALOGS/EVENTS/SHUFFLE/DESC", {0, -140}, {740, 100});
    return dialog;
}

}
