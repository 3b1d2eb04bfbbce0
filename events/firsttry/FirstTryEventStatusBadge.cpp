/*
 * Shows the chest of the current tier with a bar on a badge, and hands a full chest over to the
 * rewards dialog. UpdateProgress sets everything at once and AnimateProgress moves the bar.
 * PlayRewardAnimation lets the dialog's chest start from the picture here, and the dialog later
 * calls back into ShowNextTier. Until then currentTier keeps the tier that was shown, while the
 * event passed in has already moved on.
 */
#include "events/firsttry/FirstTryEventStatusBadge.h"

#include "events/firsttry/Chests.h"
#include "events/firsttry/EventRewardsDialog.h"
#include "kit/Kit.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/widgets/ProgressBar.h"
#include "platform/Tween.h"

namespace ORVO {

// The next one; the last stays open.
static const Sprite* ChestOf(const PlayerEvent& event) {
    // Completed counts as 1 here: an index of 3 after the last of three tiers gives picture 2,
    // open.
    return Sprites::Get(ChestPicture(event.GetCurrentTierIndex() - event.Completed, event.Completed));
}

FirstTryEventStatusBadge& FirstTryEventStatusBadge::Build(SceneObject& column) {
    auto& badge = BuildCard<FirstTryEventStatusBadge>(column, LiveOpsEventType::FirstTry);
    badge.Chest = UI::Picture(badge.Object(), ChestPicture(0), {0, 32}, {136, 136});
    return badge;
}

void FirstTryEventStatusBadge::UpdateProgress(const PlayerEvent& event) {
    LiveOpsEventStatusBadge::UpdateProgress(event);
    auto [amount, total] = event.GetCurrentTierProgress();
    ProgressBar->SetProgress(amount, total);
    currentTier = event.GetCurrentTierIndex();
    Chest->Picture = ChestOf(event);
    Chest->Object().SetActive(true);
}

void FirstTryEventStatusBadge::AnimateProgress(const PlayerEvent& event, const EventRewardTier* reached) {
    auto [amount, total] = event.GetCurrentTierProgress();
    // Uses the bar's own total, because the event's amount and total no longer belong to the tier
    // that was reached.
    if (reached) // the old one gets full; the next comes when it has been opened
        FillTo(ProgressBar->CurrentTotal, ProgressBar->CurrentTotal);
    else if (!event.Completed && amount != ProgressBar->CurrentAmount)
        FillTo(amount, total);
}

bool FirstTryEventStatusBadge::PlayRewardAnimation(const PlayerEvent& event, const EventRewardTier& reached,
                                                   std::function<void()> completed) {
    auto* dialog = Dialogs::Find<EventRewardsDialog>();
    if (!dialog)
        return false;
    // Captures a copy of the event, since the dialog calls this only seconds later.
    auto next = [this, event] { ShowNextTier(event); };
    // The chest that flies is the one that got full, hence currentTier and not the event's index.
    const bool opens =
        dialog->OpenForReward(currentTier, Chest->Object(), reached.Rewards, std::move(completed), next);
    Chest->Object().SetActive(!opens); // it has flown there
    return opens;
}

// Runs as the dialog hides its dim, so the new chest can be seen growing. It also brings back the
// picture that PlayRewardAnimation has hidden.
void FirstTryEventStatusBadge::ShowNextTier(const PlayerEvent& event) {
    currentTier = event.GetCurrentTierIndex();
    Chest->Picture = ChestOf(event);
    Chest->Object().SetActive(true);
    Chest->Object().SetLocalScale(0.0f);
    ScaleTo(Chest->Object(), 1, 0.5).With(Ease::OutBack);
    auto [amount, total] = event.GetCurrentTierProgress();
    ProgressBar->SetProgress(amount, total, false);
    ProgressBar->SetProgressAnimated(amount, 0.5f, Ease::InOutCubic);
}

}
