/*
 * Asks about notifications with two buttons that close the dialog, and notes in the local save
 * data when it was shown.
 */
#include "social/prompts/NotificationsOptInDialog.h"

#include "kit/Kit.h"
#include "session/Player.h"
#include "session/ServerTime.h"

namespace ORVO {

bool NotificationsOptInDialog::OpenDialog() {
    if (!Dialog::OpenDialog())
        return false;
    // Written on opening and not on an answer, so that it counts as shown even if the game is
    // ended while it stands there. Nothing is written when the base dialog refuses to open.
    LocalSaveData& data = Player::GetLocalSaveData();
    data.LastTimeShownNotificationsDialog = BackendSession::GetServerTimeMilliseconds();
    data.LastPlayedLevelWhenNotificationsDialogWasShown = Player::Instance.CurrentLevel;
    // Both fields are set first, so one save covers them.
    Player::SaveLocalData();
    return true;
}

NotificationsOptInDialog& NotificationsOptInDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "NotificationsOptInDialog").Add<NotificationsOptInDialog>();
    SceneObject& panel = UI::DialogPanel(dialog, "", {900, 560}, false);
    UI::Picture(panel, "icon/bell", {0, 150}, {150, 150});
    UI::Text(panel, "DIALOGS/NOTIFICATIONS_OPT_IN/DESC", {0, 0}, {740, 130});
    auto close = [&dialog] { dialog.CloseDialog(); };
    UI::OrangeButton(panel, "DIALOGS/NOTIFICATIONS_OPT_IN/LATER", {-190, -160}, {340, 140})
        .Clicked.Add(dialog, close);
    UI::GreenButton(panel, "DIALOGS/NOTIFICATIONS_OPT_IN/OK", {190, -160}, {340, 140})
        .Clicked.Add(dialog, close);
    return dialog;
}

}
