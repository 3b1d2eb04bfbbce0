#include "shop/PurchaseDisplay.h"

#include "kit/InputLocks.h"
#include "kit/Kit.h"
#include "kit/dialogs/GenericErrorDialog.h"
#include "kit/rewards/UnpackPresentDialog.h"
#include "kit/widgets/Turning.h"
#include "session/BackendQueue.h"
#include "session/services/PurchaseManager.h"
#include "shop/IapStoreItemManager.h"

namespace ORVO {

bool PurchaseDisplay::HasArrived = false;

void PurchaseDisplay::OnCreate() {
    HasArrived = false;
    PurchaseManager::Waits.Add(*this, [this](bool waits) {
        LoadingOverlay->SetActive(waits);
        backKey = waits ? BlockBackKey("purchase") : BusyCounter::Guard();
    });
    PurchaseManager::CheckFailed.Add(*this, [] {
        GenericErrorDialog::Tell(BackendQueue::IsDiskFull() ? "DIALOGS/DISK_FULL/CONTENT"
                                                            : "SHOP/CONNECTION_ERROR");
    });
    PurchaseManager::Delayed.Add(*this, [] { GenericErrorDialog::Tell("SHOP/DELAYED"); });
    PurchaseManager::Arrived.Add(*this, [] {
        HasArrived = true;
        IapStoreItemManager::OffersChanged(); // one of them may be sold out now
    });
}

bool PurchaseDisplay::IsUnpacking() const { return Present->Object().IsActiveInScene(); }

bool PurchaseDisplay::Unpack(Image& picture, const Resources& goods) {
    if (IsUnpacking())
        return false;
    Present->OpenForPresentImage(picture, goods, "SHOP/THANKS", [this] { below.Show(); });
    below.Hide(*Present);
    return true;
}

PurchaseDisplay& PurchaseDisplay::Build(SceneObject& canvas) {
    UnpackPresentDialog& present = UnpackPresentDialog::Build(canvas);
    present.CloseOtherDialogs = false; // the player goes back to what has led to the shop
    present.MaxFloaters = 10;
    SceneObject& object = UI::Fill(canvas, "PurchaseDisplay");
    auto& display = object.Add<PurchaseDisplay>();
    display.Present = present;
    SceneObject& overlay = UI::Fill(object, "LoadingOverlay");
    overlay.Rect()->Stretch(-200, -200, -200, -200);
    overlay.Add<Image>().Tint = Color::Hex(0x2A1F3A, 0.35f);
    UI::Spinner(overlay, {0, 0}, 150);
    overlay.SetActive(false);
    display.LoadingOverlay = overlay;
    return display;
}

}
