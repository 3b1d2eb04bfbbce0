#include "events/grower/FlowerPickingDialog.h"

#include "base/Text.h"
#include "events/EventTimer.h"
#include "kit/Kit.h"
#include "kit/rewards/RewardsBalloon.h"
#include "kit/widgets/ProgressBar.h"
#include "platform/Tween.h"

namespace ORVO {

static constexpr float BarWidth = 640;
static constexpr const char* Presents[] = {"item/present-small", "item/present-medium", "item/present-large"};

FlowerPickingDialog& FlowerPickingDialog::Build(SceneObject& parent) {
    auto& dialog = UI::Fill(parent, "FlowerPickingDialog").Add<FlowerPickingDialog>();
    SceneObject& panel = BuildPanel(dialog, "DIALOGS/EVENTS/GROWER/TITLE", {1160, 820});

    SceneObject& vase = UI::Area(panel, "Vase", {-380, -40}, {10, 10});
    dialog.Vase = vase;
    UI::Picture(vase, "ui/glow", {0, 60}, {520, 520}).TakesHits = false;
    for (int i : {0, 2, 1}) { // the tallest stands behind none
        SceneObject& stem = UI::Area(vase, "Stem", {0, -60}, {10, 10});
        stem.SetLocalRotation(Quat::AboutZ(float(1 - i) * 26));
        dialog.Flowers[i] = UI::Picture(stem, Format("event/flower-{0}", i + 1).c_str(),
                                        {0, i == 1 ? 190.0f : 165.0f}, {160, 240});
        dialog.Flowers[i]->TakesHits = false;
    }
    UI::Picture(vase, "event/vase", {0, -80}, {200, 300}).TakesHits = false;

    dialog.EventDescription = UI::Text(panel, "DIALOGS/EVENTS/GROWER/DESC", {160, 186}, {700, 96}).Object();
    dialog.EventCompleteText =
        UI::Text(panel, "DIALOGS/EVENTS/GROWER/COMPLETE", {0, -284}, {900, 90}, UI::Large).Object();
    dialog.ProgressBar = UI::Bar(panel, {150, -70}, BarWidth);
    for (int i = 0; i < 3; ++i) {
        Gift& gift = dialog.Gifts[i];
        SceneObject& holder = UI::Area(dialog.ProgressBar->Object(), "Gift", {0, 0}, {150, 150});
        gift.Holder = holder;
        UI::KitButton& button = UI::PictureButton(holder, Presents[i], {0, 96}, {130, 130});
        gift.Picture = button.Get<Image>();
        gift.Done = UI::Picture(button.Object(), "ui/check", {36, -34}, {70, 70}).Object();
        gift.Amount = UI::Text(holder, UI::Plain(""), {0, -62}, {90, 50}, 38);
        button.Clicked.Add(dialog, [&dialog, i] {
            dialog.Balloon->Open(*dialog.Gifts[i].Picture->Object().Rect(), dialog.Gifts[i].Rewards);
        });
    }
    dialog.Balloon = RewardsBalloon::Build(panel);
    dialog.Object().SetActive(false);
    return dialog;
}

void FlowerPickingDialog::Show(const PlayerEvent& event, bool openPlayDialogOnClose, bool fromWorldEnter) {
    const bool full = event.Completed;
    const int next = event.GetCurrentTierIndex();
    for (int i = 0; i < 3; ++i) {
        Flowers[i]->Object().SetActive(full || i <= next);
        Flowers[i]->SetAlpha(full || i < next ? 1 : 0.4f); // the one that is being picked
    }
    Vase->SetLocalPosition(full ? Vec3(0, 10) : Vec3(-380, -40));
    Vase->SetLocalScale(full ? 1.15f : 1);
    EventDescription->SetActive(!full);
    EventCompleteText->SetActive(full);
    ProgressBar->Object().SetActive(!full);
    Timer->Object().SetActive(!full);
    playButton->SetActive(!full);
    ShowGifts(event);
    LiveOpsEventDialog::Show(event, openPlayDialogOnClose, fromWorldEnter);
}

void FlowerPickingDialog::ShowGifts(const PlayerEvent& event) {
    const std::vector<EventRewardTier>& tiers = event.LiveOpsEvent.Tiers;
    ProgressBar->SetProgress(event.Progress, tiers.back().Amount);
    for (std::size_t i = 0; i < Gifts.size(); ++i) {
        Gift& gift = Gifts[i];
        gift.Holder->SetActive(i < tiers.size());
        if (i >= tiers.size())
            continue;
        const float part = float(tiers[i].Amount) / float(tiers.back().Amount);
        gift.Holder->Rect()->SetAnchoredPosition({(part - 0.5f) * (BarWidth - 20), 0});
        gift.Amount->SetText(ToText(tiers[i].Amount));
        gift.Done->SetActive(event.Progress >= tiers[i].Amount);
        gift.Rewards = tiers[i].Rewards;
    }
}

}
