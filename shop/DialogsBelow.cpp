#include "shop/DialogsBelow.h"

#include "kit/dialogs/Dialog.h"
#include "platform/Interface.h"
#include "platform/Scenes.h"
#include "platform/Tween.h"

#include <utility>

namespace ORVO {

namespace {

// On a dialog that is hidden: by how many above it.
struct Covers : Component {
    int Count = 0;
};

void Cover(const Dialog& dialog, int by) {
    Covers* covers = dialog.Get<Covers>();
    if (!covers)
        covers = &dialog.Object().Add<Covers>();
    covers->Count += by;
    FadeTo(*dialog.Get<CanvasGroup>(), covers->Count > 0 ? 0 : 1, 0.2);
}

}

void DialogsBelow::Hide(const Dialog& above) {
    Show();
    for (Dialog* dialog : Scenes::All<Dialog>(true))
        if (dialog != &above && dialog->Opened && dialog->Get<CanvasGroup>()) {
            Cover(*dialog, 1);
            hidden.push_back(*dialog);
        }
}

void DialogsBelow::Show() {
    for (const Ref<Dialog>& dialog : std::exchange(hidden, {}))
        if (dialog)
            Cover(*dialog, -1);
}

}
