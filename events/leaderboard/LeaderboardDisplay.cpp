/*
 * Builds the leaderboard's badge and dialogs and hooks them to the house: the left bar asks the
 * badge whether it shows, a changed board refreshes that bar, and the visit can open the board for
 * a prize.
 */
#include "events/leaderboard/LeaderboardDisplay.h"

#include "events/leaderboard/LeaderboardBadge.h"
#include "events/leaderboard/LeaderboardCupDialog.h"
#include "events/leaderboard/LeaderboardDialog.h"
#include "events/leaderboard/LeaderboardDialogs.h"
#include "platform/Interface.h"
#include "session/Player.h"
#include "session/ServerTime.h"
#include "world/Visit.h"
#include "world/WorldUI.h"

namespace ORVO {

void BuildLeaderboardDisplay(SceneObject& canvas, WorldUI& display) {
    LeaderboardBadge& badge = LeaderboardBadge::Build(display.LeftBar->Object());
    display.LeftBadges.push_back({badge.Object(), [&badge] { return badge.ShowOrHide(); }});
    display.BarsShown.Add(badge, &LeaderboardBadge::AddRecentScore);
    Player::LeaderBoardChanged.Add(display, &WorldUI::ShowLeftBarElements);

    LeaderboardEnteredDialog::Build(canvas);
    LeaderboardCalculatingResultsDialog::Build(canvas);
    LeaderboardCupDialog::Build(canvas);
    LeaderboardDialog& board = LeaderboardDialog::Build(canvas);
    // Reads the record when the visit calls it, not when it is added. It answers true only when a
    // prize is due and the dialog has opened.
    display.Visit->Add(Visit::Won, [&board] {
        const std::optional<LeaderBoard>& record = Player::Instance.LeaderBoard;
        return record && record->IsPrizeDue(BackendSession::GetServerTimeMilliseconds()) &&
               board.OpenDialog();
    });
}

}
