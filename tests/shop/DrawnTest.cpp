#include "tests/social/DrawnDialogs.h"

#include "platform/services/TestNotice.h"
#include "session/services/PurchaseManager.h"
#include "shop/IapStoreItemManager.h"
#include "shop/PurchaseDisplay.h"
#include "shop/ShopDialog.h"
#include "shop/ShopItem.h"
#include "shop/SpecialOffers.h"

#include <algorithm>

using namespace ORVO;

using DrawnShopTest = DrawnDialogs;

TEST_F(DrawnShopTest, TheShelf) {
    auto& shop = The<ShopDialog>();
    shop.OpenDialog("test");
    Watch("the first tiles come", *shop.Shelf, 1);
    Draw("for who is in a hurry", shop);
    shop.OnMoreItemsClick();
    Engine::RunFor(1);
    Draw("all of it", shop);
    AutoPlayer::TapButton("Buy");
    Engine::RunFor(0.3);
    Draw("the shop waits for the store", The<PurchaseDisplay>());
}

// Two that belong together, of which one is sold out, and one that stands alone.
TEST_F(DrawnShopTest, Offers) {
    const std::int64_t now = BackendSession::GetServerTimeMilliseconds();
    const std::vector<StoreItem> store = BackendSession::StoreItems.Store;
    auto sell = [&](const std::vector<std::string>& ids, const char* skin) {
        BackendSession::StoreItems.Store.clear();
        for (const std::string& id : ids) {
            StoreItem item =
                *std::ranges::find_if(store, [&](const StoreItem& one) { return one.ItemId == id; });
            SpecialOffer& offer = item.CustomData.SpecialOffer.emplace();
            offer.OfferId = id;
            offer.MultiOfferId = "together";
            offer.StartTime = now - 60000;
            offer.EndTime = now + 45 * 60000;
            offer.Skin = skin;
            offer.PurchaseLimit = 1;
            offer.TimesPurchased = id == ids.front() && ids.size() > 1;
            offer.Discount = 30;
            BackendSession::StoreItems.Store.push_back(item);
        }
        IapStoreItemManager::OffersChanged();
    };
    sell({"orvo.offer_2", "orvo.offer_3"}, "Picnic");
    Draw("two offers", Open<SpecialOffersDialog>());
    Close();
    const auto& button = The<SpecialOfferButton>();
    Draw("their button", button);
    const SceneObject& basket = button.Basket->Object();
    ASSERT_TRUE(Engine::RunUntil([&] { return basket.LocalScale().X != 1; }, 6)) << "now and then";
    Engine::RunFor(0.12);
    Draw("it asks for a look", button);
    sell({"orvo.offer_1"}, "");
    Draw("one offer", Open<SpecialOffersDialog>());
    Close();
    The<ShopDialog>().OpenDialog("test");
    Engine::RunFor(1);
    Draw("in the shop", The<ShopDialog>().Shelf->Object());
}
