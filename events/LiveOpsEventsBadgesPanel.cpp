/*
 * Keeps a column of badges at the right edge and leads it through the dialogs around a level.
 * ActivateIfNeeded picks the badges of the running events and slides the column in; Close slides
 * it out and switches it off. EventRewardTiers has to be filled before the two animations, which
 * read it. Rewards are shown in turn, as each badge that plays one calls back into ShowNextReward.
 */
#include "events/LiveOpsEventsBadgesPanel.h"

#include "events/EventTimer.h"
#include "events/LiveOpsEventStatusBadge.h"
#include "events/firsttry/FirstTryEventStatusBadge.h"
#include "events/grower/FlowerPickingEventStatusBadge.h"
#include "events/shuffle/ShuffleEvent.h"
#include "events/stacker/StackerEventStatusBadge.h"
#include "kit/Kit.h"
#include "kit/widgets/SafeArea.h"
#include "platform/Tween.h"
#include "session/Player.h"
#include "session/ServerTime.h"

#include <algorithm>

namespace ORVO {

static constexpr float Away = 260;

LiveOpsEventsBadgesPanel& LiveOpsEventsBadgesPanel::Build(SceneObject& parent) {
    SceneObject& object = SafeArea::Build(parent).AddChild("EventBadges");
    // Starts 260 to the right of its place, which is more than its width of 250, so it waits
    // beyond the edge until it slides to 0.
    object.Add<UiRect>().Hang({1, 0.5f}, {1, 0.5f}, {Away, 0}, {250, 1000});
    auto& panel = object.Add<LiveOpsEventsBadgesPanel>();
    LayoutGroup& column = object.Add<LayoutGroup>();
    column.Spacing = {0, 46};
    column.Align = {0.5f, 0.5f};
    // Braces are evaluated from left to right, so the badges join the column in the order of the
    // list. Arrange needs that to tell the topmost from the last.
    panel.badges = {FirstTryEventStatusBadge::Build(object), FlowerPickingEventStatusBadge::Build(object),
                    StackerEventStatusBadge::Build(object), ShuffleEventStatusBadge::Build(object)};
    object.SetActive(false);
    return panel;
}

LiveOpsEventStatusBadge* LiveOpsEventsBadgesPanel::GetBadgeForEvent(const PlayerEvent& event) const {
    for (const auto& badge : badges)
        if (badge->EventType == event.LiveOpsEvent.EventType)
            return badge.Get();
    return nullptr;
}

void LiveOpsEventsBadgesPanel::ActivateIfNeeded() {
    // Also clears away what an earlier call has shown and whose event has ended since.
    for (const auto& badge : badges)
        badge->Object().SetActive(false);
    const std::int64_t now = BackendSession::GetServerTimeMilliseconds();
    bool any = false;
    for (const PlayerEvent& event : Player::Instance.Match3Events.Events) {
        LiveOpsEventStatusBadge* badge = GetBadgeForEvent(event);
        if (!badge || now >= event.LiveOpsEvent.EndTime)
            continue;
        Object().SetActive(true);
        badge->Object().SetActive(true);
        badge->UpdateProgress(event);
        any = true;
    }
    if (!any)
        return;
    Arrange();
    // A Close may still be sliding out. If it weren't killed, its last step would switch the panel
    // off after it has come in again.
    slide.Kill();
    slide = Sequence(*this);
    slide.Pause(0.3).Append(AnchorXTo(*Object().Rect(), 0, 0.3).With(Ease::OutBack));
}

void LiveOpsEventsBadgesPanel::HideEnded() {
    bool any = false;
    for (const auto& badge : badges)
        if (badge->Object().IsActive() &&
            badge->Timer->EndTime <= BackendSession::GetServerTimeMilliseconds()) {
            badge->Object().SetActive(false);
            any = true;
        }
    if (any)
        Arrange();
}

void LiveOpsEventsBadgesPanel::Arrange() {
    const auto count = std::count_if(badges.begin(), badges.end(),
                                     [](const auto& badge) { return badge->Object().IsActive(); });
    // Four cards of 240 with three gaps of 46 need 1098, more than the panel's height of 1000; at
    // 0.82 they take about 900.
    Get<LayoutGroup>()->Top = count == 1 ? -250 : count == 2 ? -170 : 0;
    Object().SetLocalScale(count > 3 ? 0.82f : 1);
    int shown = 0;
    for (const auto& badge : badges)
        if (badge->Object().IsActive()) {
            // With three showing, the first gets the bow. The count after each is 1, 2 and 3, so
            // the first two get a strap and the last has none hanging below it.
            badge->Bow->SetActive(shown == 0);
            badge->Strap->SetActive(++shown < count);
        }
}

void LiveOpsEventsBadgesPanel::Close() {
    if (!Object().IsActive())
        return;
    slide.Kill();
    slide = Sequence(*this);
    slide.Append(AnchorXTo(*Object().Rect(), Away, 0.3).With(Ease::InBack)).Call([this] {
        Object().SetActive(false);
    });
}

void LiveOpsEventsBadgesPanel::SetInteractive(bool interactive) {
    for (const auto& badge : badges)
        badge->Interactive = interactive;
}

void LiveOpsEventsBadgesPanel::PlayProgressAnimation() {
    for (const PlayerEvent& event : Player::Instance.Match3Events.Events)
        if (auto* badge = GetBadgeForEvent(event); badge && badge->Object().IsActiveInScene())
            badge->AnimateProgress(event, EventRewardTiers.Find(event.Id));
}

void LiveOpsEventsBadgesPanel::PlayRewardAnimation(std::function<void()> newCompleted) {
    completed = std::move(newCompleted);
    due.clear();
    for (const auto& [id, tier] : EventRewardTiers)
        due.push_back(id);
    ShowNextReward();
}

void LiveOpsEventsBadgesPanel::ShowNextReward() {
    while (!due.empty()) {
        const int id = due.front();
        // Taken out before the badge plays, so that its callback goes on with the next id, even if
        // it comes at once.
        due.erase(due.begin());
        const PlayerEvent* event = Player::Instance.Match3Events.FindById(id);
        LiveOpsEventStatusBadge* badge = event ? GetBadgeForEvent(*event) : nullptr;
        // An event that is gone, or a badge that is hidden or has nothing to show, is passed over
        // in the loop. It is left only when a badge has promised to call back.
        if (badge && badge->Object().IsActiveInScene() &&
            badge->PlayRewardAnimation(*event, EventRewardTiers.At(id), [this] { ShowNextReward(); }))
            return;
    }
    // Emptied before the call, so that it runs once, and may itself start a new round without its
    // callback being wiped.
    if (auto done = std::exchange(completed, nullptr))
        done();
}

}
