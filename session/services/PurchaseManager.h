#pragma once

#include "platform/SceneObject.h"
#include "platform/Signal.h"
#include "platform/services/Store.h"

#include <functional>
#include <optional>
#include <vector>

namespace ORVO {

// Everything that is bought for money, from the price on its button to the goods. Lives as long as the game.
//
//     PurchaseManager::Instance->InitiatePurchase("orvo.coins_1", "currency_bar", *this,
//     &ShopItem::OnPurchaseDone);
//
// The store tells the backend of a purchase first, and then the game, again and again until that has
// confirmed it. So whatever ends in between, the goods come: with the next login, or, when the login data are
// older than the purchase, from here.
class PurchaseManager : public Component, public StoreListener {
public:
    static Ref<PurchaseManager> Instance;
    static void Initialize(); // after every login

    bool IsProductAvailable(const std::string& productId) const;
    std::string GetPrice(const std::string& productId) const; // "-" while it is unknown

    // One at a time: while one is under way another is not begun. `origin` says where the player was.
    void InitiatePurchase(const std::string& productId, const std::string& origin, Tracked& owner,
                          std::function<void(bool success)> done);
    bool IsPurchasing() const { return pending.has_value(); }

    static Signal<bool> Waits;   // for the store, and with it the player
    static Signal<> CheckFailed; // nobody answers: nothing has been taken
    // Paid, but on its way still; and it has come when nobody waited for it any more.
    static Signal<> Delayed, Arrived;

    void OnStoreInitialised() override { ready = true; }
    void OnStoreFailed(const std::string& reason) override;
    bool OnBought(const StoreProduct& product) override;
    void OnPurchaseFailed(const StoreProduct& product, const std::string& reason) override;

protected:
    void OnCreate() override;

private:
    struct PendingPurchase {
        std::string ProductId, OriginDialog, OriginScene;
        Ref<Tracked> Owner;
        std::function<void(bool)> OnPurchaseComplete;
    };
    struct Bought {
        StoreProduct Product;
        bool Confirmed = false;
    };

    void OnServiceCheck(bool answered);
    void BuyOnceAllIsTold();
    void End(bool success);
    void Settle();
    bool IsAwaited(const StoreProduct& product) const;
    void Confirm(const StoreProduct& product, bool isMine);

    bool ready = false;
    std::optional<PendingPurchase> pending;
    int number = 0;             // of the purchase
    std::vector<Bought> bought; // since the game was started
};

}
