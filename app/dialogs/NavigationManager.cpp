/*
 * Hands a step back to the topmost living element, else to the running match, else to the dialog
 * for leaving the game. While BlockInput is set, nothing happens.
 */
#include "app/dialogs/NavigationManager.h"

#include "app/dialogs/LeaveGameDialog.h"
#include "match3/scene/controller/Match3Game.h"
#include "match3/scene/ui/Match3UI.h"

namespace ORVO {

void NavigationManager::Pop() {
    if (!uiElements.empty())
        uiElements.pop_back();
}

void NavigationManager::NavigateBack() {
    if (BlockInput)
        return;
    // A scene that was loaded without the doors takes its dialogs with it.
    while (!uiElements.empty() && !uiElements.back().Alive)
        uiElements.pop_back();
    // GoBack is only called here; the element stays on the stack until Pop removes it.
    if (!uiElements.empty())
        uiElements.back().Handler->GoBack();
    else if (Match3::Match3Game::Instance)
        Match3::Match3Game::Instance->Match3UI->AskToLeave();
    else if (LeaveGameDialog::Instance)
        LeaveGameDialog::Instance->OpenDialog();
}

}
