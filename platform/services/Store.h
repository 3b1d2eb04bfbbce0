#pragma once

#include "base/Json.h"
#include "platform/Ref.h"
#include "platform/services/Door.h"

#include <string>
#include <vector>

namespace ORVO {

struct StoreProduct {
    std::string Id;
    std::string TransactionId; // of a purchase
    std::string Player;        // who made it
    Json Goods;                // what was sold: see `Purchase`
    bool Available = false;
    std::string PriceText, Currency;
    double Price = 0;
};

class StoreListener {
public:
    virtual void OnStoreInitialised() = 0;
    virtual void OnStoreFailed(const std::string& reason) = 0;
    // True: all done; false: pending until `Store::Confirm`.
    virtual bool OnBought(const StoreProduct& product) = 0;
    // Nothing has been taken, unless the reason is `Deferred`: then it is paid, and will be reported later.
    virtual void OnPurchaseFailed(const StoreProduct& product, const std::string& reason) = 0;
    static constexpr const char* Deferred = "Deferred";
};

// In-app purchases of consumable products. The stand-in asks for a marked test confirmation and takes no
// money. What is bought is written down first, with what is in it, then told to the game's backend, then
// reported here, and reported again after each start until it is confirmed: so it is delivered whenever the
// game ends.
class Store : public Door<Store> {
public:
    virtual void Initialise(const std::vector<std::string>& products, StoreListener& listener) = 0;
    virtual void AddProducts(const std::vector<std::string>& products) = 0;
    virtual const StoreProduct* Find(const std::string& id) const = 0;
    virtual void Buy(const std::string& id, const std::string& player) = 0;
    virtual void Confirm(const std::string& transactionId) = 0;
    static std::unique_ptr<Store> MakeStandIn();
};

}
