/*
 * Carries a purchase for money from the button to the goods. One request at a time sits in
 * `pending`: the backend is asked whether it answers, the report queue has to run dry, and only
 * then does the store take over. What the store delivers goes into `bought`, asked for or not, and
 * Settle hands out the goods and confirms them. Initialize has to run after each login, because
 * that is when deliveries are compared with the new login data.
 */
#include "session/services/PurchaseManager.h"

#include "base/Clock.h"
#include "base/Contains.h"
#include "platform/Engine.h"
#include "platform/Scenes.h"
#include "platform/Tween.h"
#include "session/BackendQueue.h"
#include "session/BackendSession.h"
#include "session/CurrentTitle.h"
#include "session/Player.h"
#include "session/services/GameAnalytics.h"

namespace ORVO {

Ref<PurchaseManager> PurchaseManager::Instance;
Signal<bool> PurchaseManager::Waits;
Signal<> PurchaseManager::CheckFailed, PurchaseManager::Delayed, PurchaseManager::Arrived;

void PurchaseManager::Initialize() {
    std::vector<std::string> products;
    for (const StoreItem& item : BackendSession::StoreItems.Store)
        products.push_back(item.ItemId);
    // Later logins keep the one instance and its `bought` list. Settle then goes through that list
    // again, since the login data may be older than a purchase made in this run.
    if (Instance) {
        Store::Get().AddProducts(products);
        Instance->Settle();
        return;
    }
    Instance = Scenes::AddRoot<PurchaseManager>("PurchaseManager");
    Scenes::Persist(Instance->Object());
    Store::Get().Initialise(products, *Instance);
}

void PurchaseManager::OnCreate() {
    BackendSession::StartsOver.Add(*this, [this] {
        if (pending)
            End(false);
    });
}

void PurchaseManager::OnStoreFailed(const std::string& reason) {
    Log::Write("Purchases failed to initialize. Reason = " + reason);
}

bool PurchaseManager::IsProductAvailable(const std::string& productId) const {
    const StoreProduct* product = ready ? Store::Get().Find(productId) : nullptr;
    return product && product->Available;
}

std::string PurchaseManager::GetPrice(const std::string& productId) const {
    return IsProductAvailable(productId) ? Store::Get().Find(productId)->PriceText : "-";
}

// --- One purchase ---

void PurchaseManager::InitiatePurchase(const std::string& productId, const std::string& origin,
                                       Tracked& owner, std::function<void(bool)> done) {
    // A refused request ends here silently: `done` is not run and Waits is not raised.
    if (!ready || pending)
        return;
    pending = PendingPurchase{productId, origin, Scenes::ActiveName(), owner, std::move(done)};
    Waits(true);
    // Who can't be told of a purchase now should not be paid for one.
    BackendSession::ServiceCheck(*this, [this, mine = ++number](const CallReply& reply) {
        // Purchase 4 may be ended by a restart and 5 begun before the check for 4 is answered. The
        // late answer carries 4, `number` is 5, and it is dropped instead of driving the wrong
        // purchase.
        if (pending && mine == number) // else the game has started over since
            OnServiceCheck(!reply.Error && !FromJson<Calls::ExecuteFunction::Answer>(reply.Result).Error);
    });
}

void PurchaseManager::OnServiceCheck(bool answered) {
    if (!answered) {
        End(false);
        return CheckFailed();
    }
    BuyOnceAllIsTold();
}

// What the player did before has to be booked before: an hour of lives that is told late would be added to
// the one that is bought now.
void PurchaseManager::BuyOnceAllIsTold() {
    if (!BackendQueue::IsQueueEmpty()) {
        After(*this, 0.1, [this, mine = number] {
            if (pending && mine == number)
                BuyOnceAllIsTold();
        });
        return;
    }
    const StoreProduct* product = Store::Get().Find(pending->ProductId);
    if (!product || !product->Available)
        return End(false);
    GameAnalytics::TrackCheckout(*product);
    Store::Get().Buy(product->Id, BackendSession::PlayerId);
}

void PurchaseManager::End(bool success) {
    // Needs a pending purchase, which callers check for. It is taken out before anyone is told, so
    // that the callback finds IsPurchasing false and may begin the next one.
    PendingPurchase ended = *std::exchange(pending, std::nullopt);
    Waits(false);
    if (ended.Owner && ended.OnPurchaseComplete)
        ended.OnPurchaseComplete(success);
}

void PurchaseManager::OnPurchaseFailed(const StoreProduct& product, const std::string& reason) {
    Log::Write("Failed Purchase: " + reason);
    // A deferred payment ends the request as unsuccessful too. When its goods come later, usually
    // no request is pending, and Confirm raises Arrived.
    if (pending && pending->ProductId == product.Id)
        End(false);
    if (reason == Deferred)
        Delayed();
}

// --- The goods ---

bool PurchaseManager::IsAwaited(const StoreProduct& product) const {
    return pending && pending->ProductId == product.Id && pending->Owner;
}

bool PurchaseManager::OnBought(const StoreProduct& product) {
    bought.push_back({product});
    if (BackendSession::Synced) // otherwise the login data come first
        Settle();
    return false;
}

void PurchaseManager::Settle() {
    std::vector<std::string>& delivered = BackendSession::StoreItems.Delivered;
    for (std::size_t i = 0; i < bought.size(); ++i) {
        // An index and a copy, not references: the steps below run other code, and if that led to
        // OnBought, `bought` could grow and move its elements.
        const StoreProduct product = bought[i].Product;
        bool isMine = product.Player == BackendSession::PlayerId;
        // Say T1 is granted and noted, and then a login brings a list without it: the next Settle
        // grants it again, on top of the newly loaded data. If the list has T1, nothing is added.
        bool isNew = isMine && !Contains(delivered, product.TransactionId);
        if (isNew) {
            delivered.push_back(product.TransactionId);
            for (StoreItem& item : BackendSession::StoreItems.Store)
                if (item.ItemId == product.Id && item.CustomData.SpecialOffer)
                    ++item.CustomData.SpecialOffer->TimesPurchased;
            const ItemCatalog goods = CurrentTitle().ItemCatalog.AsSold(product.Id, product.Goods);
            if (const CatalogItem* item = goods.Find(product.Id))
                Player::Instance.AddCatalogItem(*item, goods, !IsAwaited(product)); // or floaters bring it
            else
                Log::Write("The catalogue has no \"" + product.Id + "\"");
        }
        // Marked before the call, so each entry is confirmed once, however often Settle passes
        // over it.
        if (!std::exchange(bought[i].Confirmed, true))
            Confirm(product, isMine);
    }
}

void PurchaseManager::Confirm(const StoreProduct& product, bool isMine) {
    Guarded("store", [&] { Store::Get().Confirm(product.TransactionId); });
    if (!isMine) // its player finds it at the next login
        return;
    Player::GetLocalSaveData().LastPurchaseData = {Clock::Ticks(), product.Id, product.TransactionId};
    GameAnalytics::TrackPurchase(product);
    // Has to be asked before End clears `pending`; the event and the Arrived signal below depend
    // on it.
    bool awaited = IsAwaited(product);
    BackendQueue::Report(
        Calls::WriteEvent{"realmoney_purchase_origin",
                          Json::Object{{"purchaseid", product.Id},
                                       {"transactionid", product.TransactionId},
                                       {"origin_scene", awaited ? pending->OriginScene : "unknown"},
                                       {"origin_dialog", awaited ? pending->OriginDialog : "unknown"}}});
    // Also when whoever asked for it has gone: nobody else would give the back key free.
    if (pending && pending->ProductId == product.Id)
        End(true);
    if (!awaited)
        Arrived();
}

}
