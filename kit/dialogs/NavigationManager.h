#pragma once

#include "platform/Ref.h"

#include <functional>

namespace ORVO {

// Whatever the back key can close, or that keeps it from closing what lies below.
class INavigationHandler {
public:
    virtual ~INavigationHandler() = default;
    virtual void GoBack() = 0;
};

// What the back key does: it goes to the panel that opened last.
namespace NavigationManager {

void AddToStack(Ref<const Tracked> alive, INavigationHandler& handler);
// The component that the handler is part of tells when it is gone.
template<class Handler> void AddToStack(Handler& handler) { AddToStack(handler, handler); }
void Remove(const INavigationHandler& handler); // also from below others
void Clear();
int Count();
void NavigateBack();

// With nothing open, for as long as the owner lives: each scene says how it is left.
void WhenNothingIsOpen(Tracked& owner, std::function<void()> leave);

}

}
