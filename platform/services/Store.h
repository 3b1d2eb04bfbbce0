#pragma once

#include "platform/Ref.h"
#include "platform/services/Door.h"

#include <string>
#include <vector>

namespace ORVO {

struct StoreProduct {
    std::string Id;
    std::string TransactionId; // of a purchase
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
    virtual void OnPurchaseFailed(const StoreProduct& product, const std::string& reason) = 0;
};

// In-app purchases of consumable products. The stand-in asks for a marked test confirmation, takes no
// money, and reports unconfirmed purchases again after the next start.
class Store : public Door<Store> {
public:
    virtual void Initialise(const std::vector<std::string>& products, StoreListener& listener) = 0;
    virtual void AddProducts(const std::vector<std::string>& products) = 0;
    virtual const StoreProduct* Find(const std::string& id) const = 0;
    virtual void Buy(const std::string& id) = 0;
    virtual void Confirm(const std::string& transactionId) = 0;
    static std::unique_ptr<Store> MakeStandIn();
};

}
