#include "events/firsttry/FirstTryEventStatusBadge.h"

#include "events/firsttry/Chests.h"
#include "events/firsttry/EventRewardsDialog.h"
#include "kit/Kit.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/widgets/ProgressBar.h"
#include "platform/Tween.h"

namespace ORVO {

FirstTryEventStatusBadge& FirstTryEventStatusBadge::Build(SceneObject& column) {
    auto& badge = BuildCard<FirstTryEventStatusBadge>(column, LiveOpsEventType::FirstTry);
    badge.Chest = UI::Picture(badge.Object(), ChestPicture(0), {0, 32}, {136, 136});
    badge.Chest->TakesHits = false;
    return badge;
}

void FirstTryEventStatusBadge::UpdateProgress(const PlayerEvent& event) {
    LiveOpsEventStatusBadge::UpdateProgress(event);
    auto [amount, total] = event.GetCurrentTierProgress();
    ProgressBar->SetProgress(amount, total);
    currentTier = event.GetCurrentTierIndex();
    Chest->Picture = Sprites::Get(ChestPicture(currentTier));
    Chest->Object().SetActive(true);
}

void FirstTryEventStatusBadge::AnimateProgress(const PlayerEvent& event, const EventRewardTier* reached) {
    auto [amount, total] = event.GetCurrentTierProgress();
    if (reached) // the old one gets full; the next comes when it has been opened
        ProgressBar->SetProgressAnimated(ProgressBar->CurrentTotal, ProgressBar->CurrentTotal, nullptr);
    else if (!event.Completed && amount != ProgressBar->CurrentAmount)
        ProgressBar->SetProgressAnimated(amount, total, nullptr);
}

bool FirstTryEventStatusBadge::PlayRewardAnimation(const PlayerEvent& event, const EventRewardTier& reached,
                                                   std::function<void()> completed) {
    auto* dialog = Dialogs::Find<EventRewardsDialog>();
    if (!dialog)
        return false;
    auto next = [this, tier = event.GetCurrentTierIndex(), progress = event.GetCurrentTierProgress()] {
        ShowNextTier(tier, progress);
    };
    const bool opens =
        dialog->OpenForReward(currentTier, Chest->Object(), reached.Rewards, std::move(completed), next);
    Chest->Object().SetActive(!opens); // it has flown there
    return opens;
}

void FirstTryEventStatusBadge::ShowNextTier(int tier, PlayerEvent::Part progress) {
    currentTier = tier;
    Chest->Picture = Sprites::Get(ChestPicture(tier));
    Chest->Object().SetActive(true);
    Chest->Object().SetLocalScale(0.0f);
    ScaleTo(Chest->Object(), 1, 0.5).With(Ease::OutBack);
    ProgressBar->SetProgress(progress.Amount, progress.Total, false);
    ProgressBar->SetProgressAnimated(progress.Amount, 0.5f, Ease::InOutCubic);
}

}
