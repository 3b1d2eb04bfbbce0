/*
 * Gives the badges beside a level's dialogs their common card, bar, clock and click. BuildCard
 * makes the card, adds the concrete badge and furnishes it. UpdateProgress then has to run before
 * a click can find the event, since it stores the id. The two animations do nothing here; derived
 * badges fill them in.
 */
#include "events/LiveOpsEventStatusBadge.h"

#include "events/EventTimer.h"
#include "events/LiveOpsEventsUI.h"
#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/audio/AudioManager.h"
#include "kit/dialogs/Dialog.h"
#include "kit/widgets/ProgressBar.h"
#include "session/Player.h"
#include "session/ServerTime.h"

namespace ORVO {

SceneObject& LiveOpsEventStatusBadge::MakeCard(SceneObject& column) {
    return UI::Area(column, "EventBadge", {0, 0}, {224, 240});
}

void LiveOpsEventStatusBadge::Furnish() {
    SceneObject& card = Object();
    Strap = UI::Area(card, "Strap", UI::Bottom(0, -66), {34, 100});
    Image& strap = Strap->Add<Image>();
    strap.Picture = Sprites::Get("event/strap");
    strap.TakesHits = false;
    UI::Dress(card, UI::Skins::Card);
    Bow = UI::Picture(card, "event/bow", UI::Top(0, -58), {120, 120}).Object();
    auto& button = card.Add<UI::KitButton>();
    button.Clicked.Add(*this, &LiveOpsEventStatusBadge::OnClick);
    ProgressBar = UI::Bar(card, {0, -64}, 270);
    // Brings the 270 of the bar down to about 194, which fits into the card's 224.
    ProgressBar->Object().SetLocalScale(0.72f);
    Timer = EventTimer::Build(card, UI::Bottom(6, -24), 200);
}

void LiveOpsEventStatusBadge::UpdateProgress(const PlayerEvent& event) {
    // Only the id is kept, so that OnClick looks the event up again as it is by then.
    id = event.Id;
    Timer->EndTime = event.LiveOpsEvent.EndTime;
}

void LiveOpsEventStatusBadge::FillTo(int amount, int total, std::function<void()> filled) {
    // 5 of 5 sounds full, 4 of 5 only sprinkles.
    AudioManager::Play(amount == total ? "ui/full" : "ui/sprinkles");
    ProgressBar->SetProgressAnimated(amount, total, std::move(filled));
}

void LiveOpsEventStatusBadge::AnimateProgress(const PlayerEvent&, const EventRewardTier*) {}

bool LiveOpsEventStatusBadge::PlayRewardAnimation(const PlayerEvent&, const EventRewardTier&,
                                                  std::function<void()>) {
    // With false the callback must not be called as well: the panel goes on to the next reward by
    // itself.
    return false;
}

void LiveOpsEventStatusBadge::OnClick() {
    LiveOpsEventsUI* events = LiveOpsEventsUI::Instance.Get();
    const PlayerEvent* event = Player::Instance.Match3Events.FindById(id);
    if (!Interactive || !events || !event ||
        event->LiveOpsEvent.EndTime <= BackendSession::GetServerTimeMilliseconds())
        return;
    if (Dialog* start = Object().GetInParents<Dialog>())
        start->CloseDialog();
    events->OpenDialogForPlayerEvent(*event, true);
}

}
