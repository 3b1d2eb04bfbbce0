#include "shop/SalesDialog.h"

#include "kit/DisplayLocks.h"
#include "kit/currency/CurrencyUI.h"
#include "session/PlayFabManager.h"

namespace ORVO {

void SalesDialog::OnCreate() {
    Dialog::OnCreate();
    CloseOtherDialogs = false;
    PlayFabManager::StartsOver.Add(*this, [this] { CloseDialog(); });
    StartClosed();
}

bool SalesDialog::OpenDialog() {
    if (!Dialog::OpenDialog())
        return false;
    bars = HideBars("sale");
    currencies = CurrencyUI::Bring("sale");
    return true;
}

bool SalesDialog::CloseDialog() {
    if (!Dialog::CloseDialog())
        return false;
    bars.Release();
    currencies.Release();
    return true;
}

}
