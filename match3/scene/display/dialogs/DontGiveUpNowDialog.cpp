#include "match3/scene/display/dialogs/DontGiveUpNowDialog.h"

#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/dialogs/LeavingAlreadyDialog.h"
#include "match3/scene/display/dialogs/OutOfMovesDialog.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"

namespace ORVO::Match3 {

DontGiveUpNowDialog& DontGiveUpNowDialog::Build(SceneObject& canvas) {
    auto& dialog = canvas.AddChild<DontGiveUpNowDialog>("DontGiveUpNowDialog");
    dialog.Object().SetActive(false);
    return dialog;
}

void DontGiveUpNowDialog::OpenDialogFrom(FromDialog) {
    OnQuit(); // the events have nothing to say yet
}

void DontGiveUpNowDialog::OnQuit() {
    if (std::exchange(wasQuitClicked, true))
        return;
    Match3Game::Instance->Visit->GiveUp();
    // Nothing can be bought for a level that has been given up.
    Match3UI::Instance->OutOfMovesDialog->CloseDialog();
    Match3UI::Instance->LeavingAlreadyDialog->CloseDialog();
}

}
