/*
 * Shows up to three chests of an event in a row, with the progress of the current tier below them.
 * Build makes the parts once and Show fills them for the event it is given. Show also stores the
 * rewards of each chest that is there, and OnChestClick opens the balloon with them, so a tap
 * tells what the last Show has left.
 */
#include "events/firsttry/FirstTryEventDialog.h"

#include "events/EventFace.h"
#include "events/EventTimer.h"
#include "events/firsttry/Chests.h"
#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/audio/AudioManager.h"
#include "kit/rewards/RewardsBalloon.h"
#include "kit/widgets/ProgressBar.h"
#include "platform/Localisation.h"
#include "platform/Tween.h"

namespace ORVO {

FirstTryEventDialog& FirstTryEventDialog::Build(SceneObject& parent) {
    auto& dialog = UI::Fill(parent, "FirstTryEventDialog").Add<FirstTryEventDialog>();
    SceneObject& panel =
        BuildPanel(dialog, EventFaces::FirstTry, "DIALOGS/EVENTS/FIRST_TRY/TITLE", {1080, 820});
    dialog.EventDescription = UI::Text(panel, "DIALOGS/EVENTS/FIRST_TRY/DESC", UI::Top(0, 172), {860, 96});
    SceneObject& row = UI::Row(panel, {0, 0}, {900, 250}, 36);
    for (int i = 0; i < 3; ++i) {
        Chest& chest = dialog.Chests[i];
        SceneObject& place = UI::Area(row, "Chest", {0, 0}, {264, 250});
        UI::Dress(place, UI::Skins::Inner);
        // Only the first place glows, as it holds the next chest to open. Made before the chest's
        // picture, the glow lies behind it.
        if (i == 0)
            UI::Picture(place, "ui/glow", {0, 10}, {250, 250});
        chest.Picture = UI::Picture(place, ChestPicture(i), {0, 6}, {200, 200});
        auto& button = place.Add<UI::KitButton>();
        button.Sound = "rewards/chest-touch";
        button.Clicked.Add(dialog, [&dialog, i] { dialog.OnChestClick(i); });
        chest.Holder = button;
    }
    dialog.ProgressBar = UI::Bar(panel, {0, -176}, 560);
    dialog.Balloon = RewardsBalloon::Build(panel);
    return dialog;
}

void FirstTryEventDialog::Show(const PlayerEvent& event, bool openPlayDialogOnClose) {
    LiveOpsEventDialog::Show(event, openPlayDialogOnClose);
    EventDescription->Object().Get<Localiser>()->SetTerm(event.Completed ? "DIALOGS/EVENTS/FIRST_TRY/COMPLETE"
                                                                         : "DIALOGS/EVENTS/FIRST_TRY/DESC");
    Timer->Object().SetActive(!event.Completed);
    playButton->SetActive(!event.Completed);
    auto [amount, total] = event.GetCurrentTierProgress();
    ProgressBar->SetProgress(amount, total);
    const int tier = event.GetCurrentTierIndex();
    for (int i = 0; i < 3; ++i) {
        // With four tiers and the current one at 2, the places show tiers 2 and 3, and the third
        // is hidden because 4 is past the end. A completed event starts from tier 0 again, with
        // its chests open.
        const int shown = event.Completed ? i : tier + i;
        const bool isThere = shown < event.NumberOfTiers();
        Chests[i].Holder->Object().SetActive(isThere);
        Chests[i].Picture->Picture = Sprites::Get(ChestPicture(shown, event.Completed));
        // Keeps the index within Tiers. A hidden place may hold old rewards, but it can't be
        // tapped.
        if (isThere)
            Chests[i].Rewards = event.LiveOpsEvent.Tiers[shown].Rewards;
    }
}

void FirstTryEventDialog::OnChestClick(int index) {
    SceneObject& chest = Chests[index].Picture->Object();
    PunchRotation(chest, {0, 0, 9}, 0.4);
    Balloon->Open(*chest.Rect(), Chests[index].Rewards);
}

}
