/*
 * Builds the piggy bank's dialogs and badge and hooks them to the right bar and to the visit's
 * Bank step.
 */
#include "events/piggybank/PiggyBankDisplay.h"

#include "events/piggybank/PiggyBankEventDialog.h"
#include "events/piggybank/PiggyBankViews.h"
#include "platform/Interface.h"
#include "session/Player.h"
#include "world/Visit.h"
#include "world/WorldUI.h"

namespace ORVO {

void BuildPiggyBankDisplay(SceneObject& canvas, WorldUI& display) {
    PiggyBankEventDialog& dialog = PiggyBankEventDialog::Build(canvas);
    PiggyBankIntroRewardDialog& intro = PiggyBankIntroRewardDialog::Build(canvas);
    PiggyBankEventBadge& badge = PiggyBankEventBadge::Build(display.RightBar->Object(), dialog);
    display.RightBadges.push_back({badge.Object(), [&badge] { return badge.ShowOrHide(); }});
    display.Visit->Add(Visit::Bank, intro);
    // Looks up the bank afresh at each call; without a running one it answers false, and true only
    // if the dialog did open.
    display.Visit->Add(Visit::Bank, [&dialog] {
        const PiggyBankProgress* bank = RunningBank();
        return bank && bank->ShouldShowDialog(Player::Instance.CurrentLevel) && dialog.OpenDialog();
    });
}

}
