#include "kit/dialogs/NavigationManager.h"

#include "kit/InputLocks.h"
#include "platform/Controls.h"
#include "platform/Scenes.h"

#include <algorithm>
#include <iterator>
#include <vector>

namespace ORVO {

namespace {

struct Entry {
    Ref<const Tracked> Alive;
    INavigationHandler* Handler;
};
std::vector<Entry> stack;

// A scene that was loaded without the doors takes its dialogs with it.
void DropDead() {
    std::erase_if(stack, [](const Entry& entry) { return !entry.Alive; });
}

Ref<Tracked> sceneOwner;
std::function<void()> leaveScene;

}

void NavigationManager::AddToStack(Ref<const Tracked> alive, INavigationHandler& handler) {
    stack.push_back({alive, &handler});
}

void NavigationManager::Remove(const INavigationHandler& handler) {
    auto last = std::find_if(stack.rbegin(), stack.rend(),
                             [&](const Entry& entry) { return entry.Handler == &handler; });
    if (last != stack.rend())
        stack.erase(std::next(last).base());
}

void NavigationManager::Clear() { stack.clear(); }
int NavigationManager::Count() {
    DropDead();
    return int(stack.size());
}

void NavigationManager::WhenNothingIsOpen(Tracked& owner, std::function<void()> leave) {
    sceneOwner = owner;
    leaveScene = std::move(leave);
}

void NavigationManager::NavigateBack() {
    if (IsBackKeyBlocked())
        return;
    for (DropDown* choice : Scenes::All<DropDown>(true))
        if (choice->List && choice->List->IsActive())
            return choice->List->SetActive(false);
    DropDead();
    if (!stack.empty())
        stack.back().Handler->GoBack();
    else if (sceneOwner)
        leaveScene();
}

}
