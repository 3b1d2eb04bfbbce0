/*
 * Keeps a badge in step with the leaderboard's state, the server's time and the player's place.
 * OnUpdate calls ShowOrHide again and again, which works out the state, hides the badge or sets
 * its parts, and stores the state that OnClick goes by. A tap opens the leaderboard or, at the
 * gate, the dialog of the gate event. While the warning is shown it asks for the board again
 * instead.
 */
#include "events/leaderboard/LeaderboardBadge.h"

#include "base/Text.h"
#include "events/EventTimer.h"
#include "events/LiveOpsEventsUI.h"
#include "events/RecentScore.h"
#include "events/leaderboard/LeaderboardDialog.h"
#include "events/leaderboard/LeaderboardDialogPlayer.h"
#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/dialogs/GenericErrorDialog.h"
#include "session/BackendSession.h"
#include "session/CurrentTitle.h"
#include "session/Deeds.h"
#include "session/Player.h"

namespace ORVO {

LeaderboardBadge& LeaderboardBadge::Build(SceneObject& bar) {
    SceneObject& place = UI::Area(bar, "LeaderboardBadge", {0, 0}, {190, 176});
    auto& badge = place.Add<LeaderboardBadge>();
    UI::KitButton& button = UI::IconButton(place, "icon/trophy", {0, 16}, 144);
    button.Clicked.Add(badge, &LeaderboardBadge::OnClick);
    badge.Cup = button.Object();
    badge.Frame = UI::Picture(place, "event/place-4", UI::TopRight(0, -18), {88, 88});
    badge.PositionNumber = UI::Text(badge.Frame->Object(), UI::Plain(""), {0, 4}, {52, 44}, 36);
    Image& lock = UI::Picture(badge.Frame->Object(), "icon/lock", {0, 2}, {46, 46});
    badge.GateLock = lock.Object();
    badge.Notification = UI::Badge(place, UI::TopLeft(4, -4)).Object();
    badge.WarningIcon = UI::Picture(place, "icon/warning", UI::TopLeft(0, -8), {76, 76});
    badge.Timer = EventTimer::Build(place, UI::Bottom(6, -4), 178);
    SceneObject& results = UI::Area(place, "Results", UI::Bottom(6, -4), {178, 56});
    UI::Dress(results, UI::Skins::Counter).TakesHits = false;
    UI::Text(results, "DIALOGS/EVENTS/LEADERBOARD/RESULTS", {0, 0}, {156, 44}, 32);
    badge.ResultsText = results;
    badge.NewScore = RecentScore::Build(place, "booster/firefly");
    return badge;
}

bool LeaderboardBadge::ShowOrHide() {
    const Player& player = Player::Instance;
    state = Rules::GetLeaderboardState(player, BackendSession::GetServerTimeMilliseconds());
    const PlayerEvent* gate = player.Match3Events.Find(LiveOpsEventType::Leaderboard);
    // With the gate still to be won and no level left to play, the player couldn't get through, so
    // the badge is hidden. The gate is read without a check here, so the Gate state must come with
    // its event.
    const bool isOutOfReach = state == LeaderboardState::Gate && !gate->Completed && !gate->IsFullGate() &&
                              !CurrentTitle().HasLevel(player.CurrentLevel);
    const bool isShown =
        state != LeaderboardState::None && state != LeaderboardState::Unclaimed && !isOutOfReach;
    Object().SetActive(isShown);
    if (!isShown)
        return false;
    const bool isGate = state == LeaderboardState::Gate;
    // Past the gate the end comes from the board, which must then be there.
    Timer->EndTime = isGate ? gate->LiveOpsEvent.EndTime : player.LeaderBoard->EndTime;
    const bool runs = BackendSession::GetServerTimeMilliseconds() < Timer->EndTime;
    const LeaderBoardPlayer* me = isGate ? nullptr : player.LeaderBoard->Find(BackendSession::PlayerId);
    // Position counts from 0, so 3 is the frame of the fourth place, also used for a player
    // without a place. The number shown is one higher than the position.
    Frame->Picture = LeaderboardDialogPlayer::FrameOf(me ? me->Position : 3);
    PositionNumber->SetText(me ? ToText(me->Position + 1) : "");
    GateLock->SetActive(isGate);
    WarningIcon->Object().SetActive(isGate && Rules::AwaitsLeaderBoard(player));
    // Both sides count from 1: position 4 is place 5, and with 8 seen last the mark stays until
    // LeaderboardDialog has stored the 5.
    Notification->SetActive(runs && me &&
                            me->Position + 1 < Player::GetLocalSaveData().LastSeenLeaderboardPosition);
    Timer->Object().SetActive(runs);
    ResultsText->SetActive(!runs);
    return true;
}

void LeaderboardBadge::OnUpdate() { ShowOrHide(); }

void LeaderboardBadge::AddRecentScore() {
    NewScore->Tell(Player::GetLocalSaveData().LastLeaderboardScoreCollected, *Cup, 1);
}

void LeaderboardBadge::OnClick() {
    // The icon itself serves as the flag: ShowOrHide turns it on at the gate while a board is
    // awaited.
    if (WarningIcon->Object().IsActive()) { // trying once more does no harm
        GenericErrorDialog::Tell("DIALOGS/EVENTS/LEADERBOARD/SERVER_ERROR_MESSAGE");
        Deeds::AskForLeaderBoard(*this, [] {});
        return;
    }
    LiveOpsEventsUI* events = LiveOpsEventsUI::Instance.Get();
    const PlayerEvent* gate = Player::Instance.Match3Events.Find(LiveOpsEventType::Leaderboard);
    if (state != LeaderboardState::Gate)
        Dialogs::Open<LeaderboardDialog>();
    else if (events && gate)
        events->OpenDialogForPlayerEvent(*gate, false);
}

}
