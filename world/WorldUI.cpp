#include "world/WorldUI.h"

#include "app/currency/CurrencyUI.h"
#include "app/dialogs/Dialog.h"

namespace ORVO {

Ref<WorldUI> WorldUI::Instance;

void WorldUI::CloseAllDialogs() {
    std::vector<Ref<Dialog>> dialogs = AllDialogs; // closing one may open another
    for (const auto& dialog : dialogs)
        if (dialog && dialog->Object().IsActiveInScene() && dialog->Opened)
            dialog->CloseDialog();
}

void WorldUI::HideElements() {
    if (CurrencyUI::Instance)
        CurrencyUI::Instance->Hide(true);
}

void WorldUI::ShowElements() {
    if (CurrencyUI::Instance)
        CurrencyUI::Instance->Show(true, false);
}

}
