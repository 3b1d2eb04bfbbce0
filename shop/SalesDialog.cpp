#include "shop/SalesDialog.h"

#include "kit/DisplayLocks.h"
#include "kit/currency/CurrencyUI.h"
#include "platform/Interface.h"

namespace ORVO {

void SalesDialog::OnCreate() {
    Dialog::OnCreate();
    CloseOtherDialogs = false;
}

bool SalesDialog::OpenDialog() {
    if (!Dialog::OpenDialog())
        return false;
    display = HideDisplay("sale");
    currencies = CurrencyUI::Bring("sale");
    below.Hide(*this);
    return true;
}

bool SalesDialog::CloseDialog() {
    if (!Dialog::CloseDialog())
        return false;
    display.Release();
    currencies.Release();
    below.Show();
    return true;
}

}
