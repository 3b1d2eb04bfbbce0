/*
 * Shows on a card how far the current tier of the event is, which flower it grows and the gift
 * that waits, or a check mark once the event is completed. UpdateProgress puts all of it in place
 * at once, while AnimateProgress fills the bar and wakes the gift when a tier is reached.
 * PlayRewardAnimation then opens the gift, and after that ShowNextTier brings in the next gift and
 * flower and calls back.
 */
#include "events/grower/FlowerPickingEventStatusBadge.h"

#include "base/Text.h"
#include "kit/Kit.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/rewards/RewardsPresent.h"
#include "kit/rewards/UnpackPresentDialog.h"
#include "kit/widgets/ProgressBar.h"
#include "platform/Animator.h"
#include "platform/Scenes.h"
#include "platform/Tween.h"
#include "session/Player.h"

#include <algorithm>

namespace ORVO {

static constexpr float GiftSize = 0.34f;

FlowerPickingEventStatusBadge& FlowerPickingEventStatusBadge::Build(SceneObject& column) {
    auto& badge = BuildCard<FlowerPickingEventStatusBadge>(column, LiveOpsEventType::Grower);
    for (int i = 0; i < 3; ++i) {
        badge.Flowers[i] =
            UI::Picture(badge.Object(), Format("event/flower-{0}", i + 1).c_str(), {-34, 36}, {98, 147});
    }
    SceneObject& corner = UI::Area(badge.Object(), "Corner", {48, 8}, {90, 90});
    badge.Gift = RewardsPresent::Small().Copy<RewardsPresent>(&corner);
    badge.Gift->Object().SetLocalScale(GiftSize);
    badge.DoneCheckMark = UI::Picture(corner, "ui/check", {0, 0}, {84, 84}).Object();
    return badge;
}

void FlowerPickingEventStatusBadge::ShowFlower(int tier) {
    // Tiers count from 0, and those past the third keep the last flower: tier 4 gives min(4, 2) =
    // 2.
    for (int i = 0; i < 3; ++i)
        Flowers[i]->Object().SetActive(i == std::min(tier, 2));
}

void FlowerPickingEventStatusBadge::UpdateProgress(const PlayerEvent& event) {
    LiveOpsEventStatusBadge::UpdateProgress(event);
    auto [amount, total] = event.GetCurrentTierProgress();
    ProgressBar->SetProgress(amount, total);
    ShowFlower(event.GetCurrentTierIndex());
    Gift->Object().SetActive(!event.Completed);
    Gift->Animator->Speed = 0; // it can't wait any more when it has been won
    DoneCheckMark->SetActive(event.Completed);
}

void FlowerPickingEventStatusBadge::AnimateProgress(const PlayerEvent& event,
                                                    const EventRewardTier* reached) {
    // The total comes from the bar, as the event may already count for its next tier: a bar at 7
    // of 10 must first fill to 10 of 10.
    const int total = ProgressBar->CurrentTotal;
    if (reached)
        FillTo(total, total, [this] { Gift->Animator->Speed = 1; });
    else if (int amount = event.GetCurrentTierProgress().Amount; amount != ProgressBar->CurrentAmount)
        FillTo(amount, total);
}

bool FlowerPickingEventStatusBadge::PlayRewardAnimation(const PlayerEvent& event,
                                                        const EventRewardTier& reached,
                                                        std::function<void()> completed) {
    // False means that nothing was started and that completed will not be called from here.
    if (!Dialogs::Find<UnpackPresentDialog>())
        return false;
    Gift->Rewards = reached.Rewards;
    // The event is kept by its id and looked up again later, as it may be gone by the time the
    // gift is open.
    Gift->OpenWithPreFlyAnimation(
        "", [] {}, [this, id = event.Id, completed = std::move(completed)] { ShowNextTier(id, completed); });
    Gift->Object().SetActive(false); // a copy of it flies
    return true;
}

void FlowerPickingEventStatusBadge::ShowNextTier(int id, const std::function<void()>& completed) {
    PlayerEvent* event = Player::Instance.Match3Events.FindById(id);
    if (!event)
        return completed();
    SceneObject& sign = event->Completed ? *DoneCheckMark : Gift->Object();
    sign.SetActive(true);
    // It grows from nothing to the size it has in Build, GiftSize for the gift and 1 for the check
    // mark.
    sign.SetLocalScale(0.0f);
    Sequence next(*this);
    next.Append(ScaleTo(sign, event->Completed ? 1 : GiftSize, 0.5).With(Ease::OutBack));
    if (event->Completed)
        event->ShowDialog = true; // the house shows the full vase
    else {
        auto [amount, total] = event->GetCurrentTierProgress();
        FillTo(amount, total);
        const int tier = std::min(event->GetCurrentTierIndex(), 2);
        Image& grown = *Flowers[tier];
        for (const auto& flower : Flowers)
            if (flower != &grown && flower->Object().IsActive())
                next.Join(FadeTo(*flower, 0, 0.5));
        grown.Object().SetActive(true);
        grown.SetAlpha(0);
        next.Join(FadeTo(grown, 1, 0.5)).Call([this, tier] {
            // The faded flowers are hidden before they get their full alpha back. Without that
            // alpha a later ShowFlower would turn on a flower that can't be seen.
            ShowFlower(tier);
            for (const auto& flower : Flowers)
                flower->SetAlpha(1);
        });
    }
    next.Call(completed);
}

}
