/*
 * Lays out the streak event as three cards, one for each tier, with a basket, its rewards and a
 * row of stars for the wins it takes. Build makes all the parts once, and Show fills them from the
 * event each time, hiding what a shorter event does not need.
 */
#include "events/stacker/StackerEventDialog.h"

#include "events/EventFace.h"
#include "events/stacker/LevelStartRewardSet.h"
#include "events/stacker/StackerEventStatusBadge.h"
#include "kit/Kit.h"
#include "kit/Skins.h"

namespace ORVO {

// Stars made for each card. A tier that asks for more wins still shows five.
static constexpr int MostSteps = 5;

StackerEventDialog& StackerEventDialog::Build(SceneObject& parent) {
    auto& dialog = UI::Fill(parent, "StackerEventDialog").Add<StackerEventDialog>();
    SceneObject& panel = BuildPanel(dialog, EventFaces::Picnic, "DIALOGS/EVENTS/STACKER/TITLE", {1160, 820});
    UI::Text(panel, "DIALOGS/EVENTS/STACKER/DESC", UI::Top(0, 172), {800, 96});
    SceneObject& row = UI::Row(panel, {0, -36}, {1060, 330}, 26);
    for (int i = 0; i < 3; ++i) {
        StackerEventRewardTier& tier = dialog.RewardTiers[i];
        SceneObject& card = UI::Area(row, "Tier", {0, 0}, {324, 330});
        tier.Object = card;
        UI::Dress(card, UI::Skins::Inner);
        tier.Glow = UI::Picture(card, "ui/glow", {0, 60}, {320, 320}).Object();
        // Basket 0 stands for no tier, so the first card takes basket 1.
        UI::Picture(card, BasketPicture(i + 1), {0, 62}, {180, 180});
        tier.Checkmark = UI::Picture(card, "ui/check", UI::TopRight(-10, -10), {96, 96}).Object();
        tier.RewardIconSet = LevelStartRewardSet::Build(card, {0, -62}, 3);
        tier.RewardIconSet->Object().SetLocalScale(0.6f);
        SceneObject& steps = UI::Row(card, {0, -130}, {300, 50}, 4);
        for (int step = 0; step < MostSteps; ++step)
            tier.ProgressSteps.push_back(UI::Picture(steps, "icon/star", {0, 0}, {46, 46}));
    }
    return dialog;
}

void StackerEventDialog::Show(const PlayerEvent& event, bool openPlayDialogOnClose) {
    const std::vector<EventRewardTier>& tiers = event.LiveOpsEvent.Tiers;
    // Counts from 1, with 0 for no tier held, hence the i + 1 below.
    const int held = event.GetCurrentTierIndex();
    for (int i = 0; i < 3; ++i) {
        const StackerEventRewardTier& tier = RewardTiers[i];
        tier.Object->SetActive(i < event.NumberOfTiers());
        // Past the last tier there is no entry in tiers to read, so the hidden card keeps its old
        // contents.
        if (i >= event.NumberOfTiers())
            continue;
        tier.Glow->SetActive(held == i + 1);
        tier.Checkmark->SetActive(held == i + 1);
        tier.RewardIconSet->SetIcons(tiers[i].Rewards);
        for (int step = 0; step < MostSteps; ++step) {
            Image& star = *tier.ProgressSteps[step];
            // With an Amount of 3 and a Progress of 2, three stars are shown: two in full colour
            // and the third dimmed.
            star.Object().SetActive(step < tiers[i].Amount);
            star.Tint = event.Progress > step ? Color() : Color::Hex(0x7A4A26, 0.25f);
        }
    }
    // Comes last, so the cards are filled before the base class goes on.
    LiveOpsEventDialog::Show(event, openPlayDialogOnClose);
}

}
