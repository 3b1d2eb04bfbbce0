#include "events/starpass/SeasonalDialogReward.h"

#include "base/Contains.h"
#include "events/starpass/SeasonalDialog.h"
#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/StringUtils.h"
#include "kit/audio/AudioManager.h"
#include "kit/rewards/ResourceItemUI.h"
#include "platform/Scenes.h"
#include "platform/Tween.h"
#include "session/Player.h"

namespace ORVO {

static constexpr float CardY = 160; // from the meter

SeasonalDialogReward& SeasonalDialogReward::Build(SceneObject& content, SeasonalDialog& dialog, int index) {
    UiRect& rect = content.AddChild<UiRect>("Tier");
    rect.Hang({0, 0.5f}, {0.5f, 0.5f}, {Width * float(index + 1), 0}, {Width, 560});
    auto& column = rect.Object().Add<SeasonalDialogReward>();
    column.dialog = dialog;
    column.index = index;
    column.FreeReward = column.BuildReward(CardY, true);
    column.PassReward = column.BuildReward(-CardY, false);
    UI::Picture(column.Object(), "starpass/step", {0, 0}, {104, 104});
    Image& reached = UI::Picture(column.Object(), "starpass/step-reached", {0, 0}, {104, 104});
    column.ProgressBarPoint = reached.Object();
    column.PointsText = UI::BrightText(column.Object(), UI::Plain(""), {0, -4}, {76, 50}, 40);
    return column;
}

SeasonalDialogReward::Reward SeasonalDialogReward::BuildReward(float y, bool isFree) {
    Reward reward;
    SceneObject& card = UI::Area(Object(), isFree ? "FreeReward" : "PassReward", {0, y}, {204, 204});
    reward.Card = card;
    UI::Dress(card, isFree ? UI::Skins::Card : UI::Skin{"shop/card-offer", 8, 13, 8, 5});
    auto& button = card.Add<UI::KitButton>();
    button.Sound = "";
    button.Clicked.Add(*this, [this, isFree] { OnRewardClick(isFree); });
    reward.Item = ResourceItemUI::Look().Copy<ResourceItemUI>(&card);
    reward.Item->HideWhenCollected = false;
    reward.Item->Object().Rect()->SetAnchoredPosition({0, 44});
    reward.Item->Object().SetLocalScale(0.68f);

    Image& lock = UI::Picture(card, "icon/lock", UI::TopRight(-10, -10), {74, 74});
    reward.Lock = lock.Object();
    Image& check = UI::Picture(card, "ui/check", UI::TopRight(-14, -14), {84, 84});
    reward.Checkbox = check.Object();
    UI::KitButton& claim = UI::GreenButton(card, "DIALOGS/STAR_PASS/CLAIM", UI::Bottom(0, -12), {188, 62});
    claim.Clicked.Add(*this, [this, isFree] { OnRewardClick(isFree); });
    reward.ClaimButton = claim.Object();
    return reward;
}

bool SeasonalDialogReward::IsClaimed(bool isFree) const {
    return Player::Instance.StarPassState.RewardClaimedStates.Get(ToText(amount))[isFree ? 0 : 1];
}

void SeasonalDialogReward::Setup(const Season& season) {
    const SeasonTier& tier = season.Tiers[std::size_t(index)];
    amount = tier.Amount;
    // The first step of a season needs no stars, but it is shown how it is reached.
    unlocked = Player::GetLocalSaveData().LastSeenStarPassProgress >= amount &&
               (amount != 0 || Player::Instance.StarPassState.Progress != 0 || IsClaimed(true));
    ProgressBarPoint->SetLocalScale(unlocked ? 1 : 0);
    PointsText->SetText(StringUtils::GetNumberString(amount));
    Show(FreeReward, true, season);
    Show(PassReward, false, season);
}

void SeasonalDialogReward::Show(Reward& reward, bool isFree, const Season& season) {
    const SeasonTier& tier = season.Tiers[std::size_t(index)];
    const Resources& rewards = isFree ? tier.FreeRewards : tier.StarPassRewards;
    reward.Card->SetActive(!rewards.empty());
    if (rewards.empty())
        return;
    const bool isOpen = unlocked && (isFree || (!dialog->ShowSeasonPassUnlockAnimation &&
                                                Player::Instance.StarPassState.OpensPass(season, index)));
    const bool claimed = IsClaimed(isFree); // perhaps on another device, where the meter has been seen higher
    for (const auto& [object, shows] : {std::pair(reward.Lock, !isOpen && !claimed),
                                        {reward.Checkbox, claimed},
                                        {reward.ClaimButton, isOpen && !claimed}}) {
        object->SetActive(shows);
        object->SetLocalScale(1);
    }
    reward.Item->SetResource(rewards.front(), true);
}

// One mark goes, and the next takes its place.
void SeasonalDialogReward::Swap(SceneObject& away, SceneObject& there) {
    there.SetActive(true);
    there.SetLocalScale(0.0f);
    Sequence(there)
        .Append(ScaleTo(away, 0, 0.2))
        .Call([&away] { away.SetActive(false); }) // a second tap would bring a button back
        .Append(ScaleTo(there, 1, 0.3).With(Ease::OutBack));
}

void SeasonalDialogReward::Unlock() {
    unlocked = true;
    ScaleTo(*ProgressBarPoint, 1, 0.3).With(Ease::OutBack);
    AudioManager::Play("ui/tier");
    if (!IsClaimed(true) && FreeReward.Card->IsActive())
        Swap(*FreeReward.Lock, *FreeReward.ClaimButton);
    RewardSeasonPassUnlock(false);
}

void SeasonalDialogReward::RewardSeasonPassUnlock(bool fromPurchase) {
    const Season* season = Player::Instance.GetCurrentSeason();
    if (!season || !PassReward.Card->IsActive() || IsClaimed(false) ||
        !Player::Instance.StarPassState.OpensPass(*season, index))
        return;
    unlocked = true;
    Swap(*PassReward.Lock, *PassReward.ClaimButton);
    if (fromPurchase)
        AudioManager::Play("rewards/unlock");
}

void SeasonalDialogReward::OnRewardClick(bool isFree) {
    Reward& reward = isFree ? FreeReward : PassReward;
    const std::vector<std::string> looks = Player::Instance.UnlockedUpgrades; // some from an earlier season
    const Resources rewards = unlocked ? dialog->Claim(index, isFree) : Resources();
    if (rewards.empty()) {
        if (!IsClaimed(isFree))
            dialog->Preview(reward.Item->CurrentResource());
        return;
    }
    Swap(*reward.ClaimButton, *reward.Checkbox);
    AudioManager::Play("ui/claim");
    // All of them fly; the first one stays in the picture.
    for (auto one = rewards.rbegin(); one != rewards.rend(); ++one) {
        reward.Item->SetResource(*one, true);
        if (one->ResourceType != ResourceType::Upgrade || !Contains(looks, one->ID))
            reward.Item->CreateResourceFloaters();
    }
}

}
