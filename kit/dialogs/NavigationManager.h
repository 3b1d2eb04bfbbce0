#pragma once

#include "platform/Ref.h"

#include <vector>

namespace ORVO {

// Whatever the back key can close.
class INavigationHandler {
public:
    virtual ~INavigationHandler() = default;
    virtual void GoBack() = 0;
};

// What the back key closes next: panels in the order in which they opened. With none open it offers to
// leave the level, or the game. The root object holds the one instance.
class NavigationManager {
public:
    // The component that the handler is part of tells when it is gone.
    template<class Handler> void AddToStack(Handler& handler) { uiElements.push_back({handler, &handler}); }
    void Remove(const INavigationHandler& handler); // also from below others
    void Clear() { uiElements.clear(); }
    void NavigateBack();
    int Count() const { return int(uiElements.size()); }

private:
    struct Entry {
        Ref<const Tracked> Alive;
        INavigationHandler* Handler;
    };
    std::vector<Entry> uiElements;
};

}
