#include "social/visit/DailyBonusDialog.h"

#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/audio/AudioManager.h"
#include "kit/rewards/ResourceItemUI.h"
#include "kit/rewards/RewardsPresent.h"
#include "kit/widgets/Turning.h"
#include "platform/Animator.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "session/Deeds.h"
#include "session/Player.h"

#include <iterator>

namespace ORVO {

// Each day has its own paper.
static constexpr const char* Papers[] = {"small",        "small-orange",  "medium", "small",
                                         "small-orange", "medium-violet", "large"};
static constexpr int DaysInARow = int(std::size(Papers));

// The last day is larger than the others, and today is the largest.
static constexpr Vec2 CardSize = {180, 320}, LastCard = {250, 320}, TodaysCard = {320, 384};
static constexpr float TodaysPresent = 290; // wide

bool DailyBonusDialog::OpenDialog() {
    const DailyBonus& bonus = Player::Instance.DailyBonus;
    const std::vector<Resources>& rewards = bonus.Rewards;
    if (rewards.empty() || !Dialog::OpenDialog())
        return false;
    canClaim = false;
    currentDay = std::min(rewards.size(), Days.size()) - 1;
    const std::size_t days = bonus.Days > 0 ? std::size_t(bonus.Days) : Days.size();
    for (std::size_t i = 0; i < Days.size(); ++i) {
        DailyBonusDay& day = Days[i];
        day.Card->Object().SetActive(i < days);
        day.Card->SetSize(i == currentDay ? TodaysCard : i + 1 == Days.size() ? LastCard : CardSize);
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
    const bool isLast = number == DaysInARow;
    const float extent = isLast ? 264 : 216;
    const Vec2 picture = {extent, extent}, middle = {0, -18};
    DailyBonusDialog::DailyBonusDay day;
    SceneObject& slot = UI::Area(row, "Day", {0, 0}, CardSize);
    UI::Dress(slot, UI::Skins::Card);
    day.Card = slot.Rect();
    day.RewardEffects = UI::Area(slot, "Today's light", middle, {10, 10});
    UI::Rays(*day.RewardEffects, {0, 0}, 320, Color::Hex(0xFFC93A, 0.6f), 8);
    UI::Picture(*day.RewardEffects, "ui/glow", {0, 0}, {460, 460});
    Label& name = UI::Text(slot, "", UI::Top(0, 13), {CardSize.X - 24, 50}, 36);
    name.Object().Add<ParameterHolder>().Set("DAY", ToText(number));
    name.Object().Add<Localiser>().SetTerm("DIALOGS/DAILY_BONUS/DAY");

    const std::string paper = Papers[number - 1];
    Image& closed = UI::Picture(slot, ("item/present-" + paper).c_str(), middle, picture);
    closed.SetAlpha(0.5f); // until its day
    day.UnCollectedState = closed.Object();

    SceneObject& opened = UI::Area(slot, "Opened", middle, picture);
    day.RewardItem = ResourceItemUI::Look().Copy<ResourceItemUI>(&opened);
    day.RewardItem->Object().SetLocalScale(0.72f);
    UI::Picture(opened, "ui/check", {50, -76}, {84, 84});
    day.CollectedState = opened;

    day.Present = RewardsPresent::In(paper).Copy<RewardsPresent>(&UI::Area(slot, "Today", middle, picture));
    day.Present->Object().SetLocalScale(TodaysPresent / 256);
    return day;
}

DailyBonusDialog& DailyBonusDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "DailyBonusDialog").Add<DailyBonusDialog>();
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/DAILY_BONUS/TITLE", {1640, 710});
    SceneObject& row = UI::Row(panel, {0, 48}, {1580, 390}, 12);
    for (int number = 1; number <= DaysInARow; ++number)
        dialog.Days.push_back(BuildDay(row, number));
    dialog.ClaimButton = UI::GreenButton(panel, "DIALOGS/DAILY_BONUS/CLAIM", {0, -226});
    dialog.ClaimButton->Clicked.Add(dialog, &DailyBonusDialog::OnClaimClick);
    return dialog;
}

}
