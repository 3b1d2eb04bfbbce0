#include "match3/scene/display/dialogs/DontGiveUpNowDialog.h"

#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/dialogs/LeavingAlreadyDialog.h"
#include "match3/scene/display/dialogs/OutOfMovesDialog.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/Tween.h"
#include "session/Match3GameData.h"

namespace ORVO::Match3 {

DontGiveUpNowDialog& DontGiveUpNowDialog::Build(SceneObject& canvas) {
    auto& dialog = canvas.AddChild<DontGiveUpNowDialog>("DontGiveUpNowDialog");
    dialog.Object().SetActive(false);
    return dialog;
}

void DontGiveUpNowDialog::OpenDialogFrom(FromDialog from) {
    fromDialog = from;
    OnQuit(); // the events have nothing to say yet
}

void DontGiveUpNowDialog::OnQuit() {
    if (std::exchange(wasQuitClicked, true))
        return;
    Match3Game& game = *Match3Game::Instance;
    if (fromDialog == FromDialog::LeavingAlready) {
        game.Failed = true;
        game.Match3GameState = Match3GameState::Lost;
        ++Match3GameData::Stats->Fails;
    }
    After(*this, 0.5, [] { Match3Game::Instance->EndLevel(); });
    // Nothing can be bought for a level that has been given up.
    game.Match3UI->OutOfMovesDialog->CloseDialog();
    game.Match3UI->LeavingAlreadyDialog->CloseDialog();
}

}
