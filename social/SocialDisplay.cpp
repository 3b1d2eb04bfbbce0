#include "social/SocialDisplay.h"

#include "kit/dialogs/LeaveGameDialog.h"
#include "social/lives/InboxDialog.h"
#include "social/lives/LivesDialog.h"
#include "social/prompts/NotificationsOptInDialog.h"
#include "social/prompts/StoryEndDialog.h"
#include "social/settings/SettingsDialog.h"
#include "social/visit/DailyBonusDialog.h"
#include "social/visit/FacebookConnectDialog.h"
#include "social/visit/NewsDialog.h"
#include "social/visit/RatingDialog.h"
#include "story/StoryBook.h"
#include "world/WorldUI.h"

namespace ORVO {

// From back to front.
void BuildSocialDisplay(SceneObject& canvas, WorldUI& display) {
    auto opens = [&display](VisitPopup popup, Dialog& dialog) {
        display.Popups[popup] = [&dialog] { return dialog.OpenDialog(); };
    };
    display.SettingsDialog = SettingsDialog::Build(canvas);
    display.LivesDialog = LivesDialog::Build(canvas);
    display.InboxDialog = InboxDialog::Build(canvas);
    StoryEndDialog& end = StoryEndDialog::Build(canvas);
    StoryBook::StoryEnded.Add(end, [&end] { end.OpenDialog(); });
    display.StoryEndDialog = end;
    NotificationsOptInDialog::Build(canvas);
    opens(VisitPopup::News, NewsDialog::Build(canvas));
    opens(VisitPopup::NoLives, *display.LivesDialog);
    opens(VisitPopup::DailyBonus, DailyBonusDialog::Build(canvas));
    opens(VisitPopup::SocialConnect, FacebookConnectDialog::Build(canvas));
    RatingDialog& rating = RatingDialog::Build(canvas);
    display.Popups[VisitPopup::Rating] = [&rating] {
        return RatingDialog::CanBeShown() && rating.OpenDialog();
    };
    LeaveGameDialog::Build(canvas);
}

void ShowNextPopup() {
    if (WorldUI::Instance && !WorldUI::Instance->IsAnyDialogOpened())
        WorldUI::Instance->ShowAvailablePopup(false);
}

}
