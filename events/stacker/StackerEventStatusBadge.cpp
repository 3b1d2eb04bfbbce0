/*
 * Shows the streak as a progress bar, a basket and the rewards of the tier held. currentTier
 * remembers which tier is on screen. UpdateProgress sets everything at once; AnimateProgress
 * compares the event with currentTier and either moves the bar or plays the change to another
 * basket.
 */
#include "events/stacker/StackerEventStatusBadge.h"

#include "events/stacker/LevelStartRewardSet.h"
#include "kit/Kit.h"
#include "kit/audio/AudioManager.h"
#include "kit/widgets/ProgressBar.h"
#include "platform/Tween.h"

#include <algorithm>

namespace ORVO {

const char* BasketPicture(int tier) {
    constexpr const char* baskets[] = {"event/basket-0", "event/basket-1", "event/basket-2",
                                       "event/basket-3"};
    // A tier outside 0 to 3 gets the nearest basket instead of reading past the array.
    return baskets[std::clamp(tier, 0, 3)];
}

StackerEventStatusBadge& StackerEventStatusBadge::Build(SceneObject& column) {
    auto& badge = BuildCard<StackerEventStatusBadge>(column, LiveOpsEventType::Stacker);
    badge.Basket = UI::Picture(badge.Object(), BasketPicture(0), {0, 50}, {118, 118});
    badge.RewardIconSet = LevelStartRewardSet::Build(badge.Object(), {0, -18}, 3);
    badge.RewardIconSet->Object().SetLocalScale(0.42f);
    return badge;
}

void StackerEventStatusBadge::SetTier(const PlayerEvent& event) {
    currentTier = event.GetCurrentTierIndex();
    Basket->Picture = Sprites::Get(BasketPicture(currentTier));
    // Tiers count from 1 here but from 0 in the list. Tier 0 has no entry, and its empty resources
    // hide all the icons.
    RewardIconSet->SetIcons(currentTier > 0 ? event.LiveOpsEvent.Tiers[currentTier - 1].Rewards
                                            : Resources());
}

void StackerEventStatusBadge::UpdateProgress(const PlayerEvent& event) {
    LiveOpsEventStatusBadge::UpdateProgress(event);
    auto [amount, total] = event.GetCurrentTierProgress();
    ProgressBar->SetProgress(amount, total);
    SetTier(event);
}

void StackerEventStatusBadge::AnimateProgress(const PlayerEvent& event, const EventRewardTier*) {
    auto [amount, total] = event.GetCurrentTierProgress();
    // In the same tier just the bar moves, and not even that if the amount is already shown.
    if (event.GetCurrentTierIndex() == currentTier) {
        if (amount != ProgressBar->CurrentAmount)
            FillTo(amount, total);
        return;
    }
    // It gets full, and in a flash the next basket stands there.
    FillTo(ProgressBar->CurrentTotal, ProgressBar->CurrentTotal);
    Sequence(*this)
        .Pause(0.5)
        .Append(MaterialTo(*Basket, "_FlashAmount", 1, 0.25).With(Ease::InSine))
        .Join(ScaleTo(Basket->Object(), 0.7f, 0.25).With(Ease::InBack))
        .Call([this, event, amount = amount, total = total] {
            AudioManager::Play("rewards/unlock");
            SetTier(event);
            ProgressBar->SetProgress(amount, total);
        })
        .Append(MaterialTo(*Basket, "_FlashAmount", 0, 0.4).With(Ease::OutSine))
        .Join(ScaleTo(Basket->Object(), 1, 0.4).With(Ease::OutBack));
}

}
