#include "shop/SalesDialog.h"

#include "kit/DisplayLocks.h"
#include "kit/currency/CurrencyUI.h"
#include "platform/Interface.h"
#include "session/BackendSession.h"

namespace ORVO {

void SalesDialog::OnCreate() {
    Dialog::OnCreate();
    CloseOtherDialogs = false;
    buttons = Object().Add<CanvasGroup>();
    BackendSession::StartsOver.Add(*this, [this] { CloseDialog(); });
    StartClosed();
}

bool SalesDialog::OpenDialog() {
    if (!Dialog::OpenDialog())
        return false;
    buttons->Interactable = true;
    bars = HideBars("sale");
    currencies = CurrencyUI::Bring("sale");
    return true;
}

bool SalesDialog::CloseDialog() {
    if (!Dialog::CloseDialog())
        return false;
    buttons->Interactable = false; // or a late tap would pay once more
    bars.Release();
    currencies.Release();
    return true;
}

}
