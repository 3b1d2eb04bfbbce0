#include "events/firsttry/FirstTryEventProgressPanel.h"

#include "events/firsttry/Chests.h"
#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/widgets/ProgressBar.h"

namespace ORVO {

FirstTryEventProgressPanel& FirstTryEventProgressPanel::Build(SceneObject& bar) {
    SceneObject& object =
        bar.AddChild<UiRect>("FirstTryProgress").Hang({1, 1}, {0, 1}, {4, -64}, {400, 190}).Object();
    UI::Dress(object, UI::Skins::Bubble).TakesHits = false;
    auto& panel = object.Add<FirstTryEventProgressPanel>();
    UI::Text(object, "DIALOGS/EVENTS/FIRST_TRY/TITLE", {64, 48}, {230, 54}, 38);
    panel.Chest = UI::Picture(object, ChestPicture(0), UI::Left(14, 8), {140, 140});
    panel.ProgressBar = UI::Bar(object, {64, -22}, 230);
    object.SetActive(false);
    return panel;
}

void FirstTryEventProgressPanel::UpdateProgress(const PlayerEvent& event) {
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
