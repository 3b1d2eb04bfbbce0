#include "kit/dialogs/NavigationManager.h"

#include "kit/InputLocks.h"
#include "kit/dialogs/LeaveGameDialog.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/play/Match3Game.h"

#include <algorithm>
#include <iterator>

namespace ORVO {

void NavigationManager::Remove(const INavigationHandler& handler) {
    auto last = std::find_if(uiElements.rbegin(), uiElements.rend(),
                             [&](const Entry& entry) { return entry.Handler == &handler; });
    if (last != uiElements.rend())
        uiElements.erase(std::next(last).base());
}

void NavigationManager::NavigateBack() {
    if (IsBackKeyBlocked())
        return;
    // A scene that was loaded without the doors takes its dialogs with it.
    while (!uiElements.empty() && !uiElements.back().Alive)
        uiElements.pop_back();
    if (!uiElements.empty())
        uiElements.back().Handler->GoBack();
    else if (Match3::Match3Game::Instance)
        Match3::Match3Game::Instance->Match3UI->AskToLeave();
    else if (LeaveGameDialog::Instance)
        LeaveGameDialog::Instance->OpenDialog();
}

}
