/*
 * Shows in a balloon the chest of the current tier and how full it is. UpdateProgress has to come
 * before OnLevelStart, since it decides whether the balloon opens by itself.
 */
#include "events/firsttry/FirstTryEventProgressPanel.h"

#include "events/firsttry/Chests.h"
#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/widgets/ProgressBar.h"

namespace ORVO {

FirstTryEventProgressPanel& FirstTryEventProgressPanel::Build(SceneObject& bar) {
    SceneObject& object =
        bar.AddChild<UiRect>("FirstTryProgress").Hang({0, 0}, {0, 1}, {4, -4}, {262, 236}).Object();
    // Taps go through the balloon to what lies under it.
    UI::Dress(object, UI::Skins::Bubble).TakesHits = false;
    auto& panel = object.Add<FirstTryEventProgressPanel>();
    UI::Text(object, "DIALOGS/EVENTS/FIRST_TRY/TITLE", {0, 78}, {230, 50}, 34);
    panel.Chest = UI::Picture(object, ChestPicture(0), {0, 8}, {110, 110});
    panel.ProgressBar = UI::Bar(object, {0, -74}, 200);
    object.SetActive(false);
    return panel;
}

void FirstTryEventProgressPanel::UpdateProgress(const PlayerEvent& event) {
    // The progress of the whole event counts here, not that of the tier, so a chest just begun
    // after a full one doesn't make it new.
    isNew = event.Progress == 0;
    auto [amount, total] = event.GetCurrentTierProgress();
    ProgressBar->SetProgress(amount, total);
    Chest->Picture = Sprites::Get(ChestPicture(event.GetCurrentTierIndex()));
}

void FirstTryEventProgressPanel::OnLevelStart() {
    if (isNew)
        Show();
}

}
