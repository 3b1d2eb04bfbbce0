#include "app/dialogs/NavigationManager.h"

#include "app/dialogs/LeaveGameDialog.h"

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
    if (!uiElements.empty())
        uiElements.back().Handler->GoBack();
    else if (LeaveGameDialog::Instance)
        LeaveGameDialog::Instance->OpenDialog();
}

}
