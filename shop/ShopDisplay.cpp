#include "shop/ShopDisplay.h"

#include "kit/Kit.h"
#include "platform/Scenes.h"
#include "session/services/PurchaseManager.h"
#include "shop/IapStoreItemManager.h"
#include "shop/PurchaseDisplay.h"
#include "shop/ShopDialog.h"
#include "shop/SpecialOffers.h"
#include "story/StoryBook.h"
#include "world/Visit.h"
#include "world/WorldUI.h"

#include <algorithm>

namespace ORVO {

void BuildShop(SceneObject& canvas) {
    ShopDialog::Build(canvas);
    PurchaseDisplay::Build(canvas);
}

static Dialog& BuildArrival(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "PurchaseArrivedDialog").Add<Dialog>();
    SceneObject& panel = UI::DialogPanel(dialog, "SHOP/THANKS", {860, 640}, false);
    UI::Picture(panel, "ui/glow", {0, 90}, {420, 420});
    UI::Picture(panel, "icon/gift", {0, 90}, {220, 220});
    UI::Text(panel, "SHOP/ARRIVED", {0, -70}, {700, 70});
    UI::GreenButton(panel, "DIALOGS/GENERIC_ERROR/BUTTON", {0, -200}, {340, 140})
        .Clicked.Add(dialog, [&dialog] { dialog.CloseDialog(); });
    return dialog;
}

// What the player has waited for comes before what could be bought.
static bool AwaitsPlayer() {
    const StoryChapter* chapter = StoryBook::Instance().GetActiveChapter();
    const std::vector<StoryTask*> tasks = chapter ? chapter->GetActiveTasks() : std::vector<StoryTask*>();
    return std::any_of(tasks.begin(), tasks.end(), [](const StoryTask* task) { return task->HasWaited(); });
}

void BuildShopDisplay(SceneObject& canvas, WorldUI& display) {
    SpecialOffersDialog& offers = SpecialOffersDialog::Build(canvas);
    SpecialOfferButton& button = SpecialOfferButton::Build(display.RightBar->Object(), offers);
    display.RightBadges.push_back({button.Object(), [&button] { return button.ShowOrHide(); }});
    display.Visit->Add(Visit::Offer, [&offers] {
        return !IapStoreItemManager::HasSeenActiveSpecialOfferDeal() && !AwaitsPlayer() &&
               offers.OpenDialog();
    });
    // Also in the middle of a visit.
    auto tell = [&arrival = BuildArrival(canvas)] {
        return std::exchange(PurchaseDisplay::HasArrived, false) && arrival.OpenDialog();
    };
    display.Visit->Add(Visit::Paid, tell);
    PurchaseManager::Arrived.Add(*display.Visit,
                                 [visit = Ref(*display.Visit), tell] { visit->Add(Visit::Paid, tell); });
}

}
