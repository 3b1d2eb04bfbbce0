#include "social/visit/DailyBonusDialog.h"

#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/audio/AudioManager.h"
#include "kit/rewards/ResourceItemUI.h"
#include "kit/rewards/RewardsPresent.h"
#include "platform/Animator.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "session/Deeds.h"
#include "session/Player.h"
#include "social/prompts/GrayScaleUI.h"

namespace ORVO {

static constexpr int DaysInARow = 7;

bool DailyBonusDialog::OpenDialog() {
    const std::vector<Resources>& rewards = Player::Instance.DailyBonus.Rewards;
    if (rewards.empty() || !Dialog::OpenDialog())
        return false;
    canClaim = false;
    currentDay = std::min(rewards.size(), Days.size()) - 1;
    for (std::size_t i = 0; i < Days.size(); ++i) {
        DailyBonusDay& day = Days[i];
        day.CollectedState->SetActive(i < currentDay);
        day.UnCollectedState->SetActive(i > currentDay);
        day.RewardEffects->SetActive(i == currentDay);
        day.Present->Object().SetActive(i == currentDay);
        if (i < currentDay && !rewards[i].empty())
            day.RewardItem->SetResource(rewards[i].front(), false);
    }
    Today().Present->Animator->SetTrigger("Wait");
    return true;
}

void DailyBonusDialog::OnDialogOpened() { canClaim = true; }

void DailyBonusDialog::OnClaimClick() {
    if (!std::exchange(canClaim, false))
        return;
    AudioManager::Play("ui/claim");
    Today().Present->OpenWithPreFlyAnimation(
        "DIALOGS/DAILY_BONUS/REWARD_TITLE", [this] { OnPresentOpening(); }, nullptr);
}

// It flies on in the dialog that opens it.
void DailyBonusDialog::OnPresentOpening() {
    Today().Present->Rewards = Deeds::ClaimDailyBonus();
    Today().Present->Object().SetActive(false);
    CloseDialog();
}

static DailyBonusDialog::DailyBonusDay BuildDay(SceneObject& row, int number) {
    constexpr Vec2 size = {172, 250}, picture = {150, 150};
    constexpr float middle = -24;
    DailyBonusDialog::DailyBonusDay day;
    SceneObject& slot = UI::Area(row, "Day", {0, 0}, size);
    UI::Dress(slot, UI::Skins::Card);
    Image& light = UI::Picture(slot, "ui/glow", {0, middle}, {300, 300});
    day.RewardEffects = light.Object();
    Label& name = UI::Text(slot, "", {0, 90}, {size.X - 24, 50}, UI::Small);
    name.Object().Add<ParameterHolder>().Set("DAY", ToText(number));
    name.Object().Add<Localiser>().SetTerm("DIALOGS/DAILY_BONUS/DAY");

    bool isLast = number == DaysInARow;
    float lifted = isLast ? middle : middle + 20; // the small ones stand lower in their pictures
    SceneObject& closed = UI::Area(slot, "Closed", {0, lifted}, picture);
    UI::Picture(closed, isLast ? "item/present-large" : "item/present-small", {0, 0}, picture);
    closed.Add<GrayScaleUI>().SetGrayScale();
    day.UnCollectedState = closed;

    SceneObject& opened = UI::Area(slot, "Opened", {0, middle}, picture);
    day.RewardItem = ResourceItemUI::Look().Copy<ResourceItemUI>(&opened);
    day.RewardItem->Object().SetLocalScale(0.65f);
    UI::Picture(opened, "ui/check", {44, -52}, {70, 70});
    day.CollectedState = opened;

    const Template& look = isLast ? RewardsPresent::Large() : RewardsPresent::Small();
    day.Present = look.Copy<RewardsPresent>(&UI::Area(slot, "Today", {0, lifted}, picture));
    day.Present->Object().SetLocalScale(picture.X / 256);
    return day;
}

DailyBonusDialog& DailyBonusDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "DailyBonusDialog").Add<DailyBonusDialog>();
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/DAILY_BONUS/TITLE", {1380, 640});
    SceneObject& row = UI::Row(panel, {0, 50}, {1300, 260}, 10);
    for (int number = 1; number <= DaysInARow; ++number)
        dialog.Days.push_back(BuildDay(row, number));
    dialog.ClaimButton = UI::GreenButton(panel, "DIALOGS/DAILY_BONUS/CLAIM", {0, -190});
    dialog.ClaimButton->Clicked.Add(dialog, &DailyBonusDialog::OnClaimClick);
    return dialog;
}

}
