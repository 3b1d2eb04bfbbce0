#include "events/piggybank/PiggyBankDisplay.h"

#include "events/piggybank/PiggyBankEventDialog.h"
#include "events/piggybank/PiggyBankViews.h"
#include "platform/Interface.h"
#include "session/Player.h"
#include "session/ServerTime.h"
#include "world/Visit.h"
#include "world/WorldUI.h"

namespace ORVO {

void BuildPiggyBankDisplay(SceneObject& canvas, WorldUI& display) {
    PiggyBankEventDialog& dialog = PiggyBankEventDialog::Build(canvas);
    PiggyBankIntroRewardDialog& intro = PiggyBankIntroRewardDialog::Build(canvas);
    PiggyBankEventBadge& badge = PiggyBankEventBadge::Build(display.RightBar->Object(), dialog);
    display.RightBadges.push_back({badge.Object(), [&badge] { return badge.ShowOrHide(); }});
    display.Visit->Add(Visit::Offer, intro);
    display.Visit->Add(Visit::Offer, [&dialog] {
        const Player& player = Player::Instance;
        return player.PiggyBank && player.PiggyBank->IsActive(BackendSession::GetServerTimeMilliseconds()) &&
               player.PiggyBank->ShouldShowDialog(player.CurrentLevel) && dialog.OpenDialog();
    });
}

}
