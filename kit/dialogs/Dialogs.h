#pragma once

#include "platform/Ref.h"
#include "platform/Scenes.h"
#include "platform/Signal.h"

namespace ORVO {

// The dialogs of the scene. Nobody needs to know who built one: it is found by its type.
//
//     Dialogs::Open<LivesDialog>();
namespace Dialogs {

template<class T> T* Find() { return Scenes::First<T>(); } // open or not; none in a scene without it
template<class T> bool Open() {
    T* dialog = Find<T>();
    return dialog && dialog->OpenDialog();
}

bool AnyOpen(); // or about to close
void CloseAll();
// Where dialogs replace each other, while the owner lives. Elsewhere one opens above the other.
void OneAtATime(Tracked& owner);

// The first one that needs the screen for itself has opened; the last one closes.
extern Signal<bool> Covered;

}

}
