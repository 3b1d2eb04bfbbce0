#include "platform/services/Store.h"

#include "base/Json.h"
#include "platform/Engine.h"
#include "platform/Files.h"
#include "platform/Signal.h"
#include "platform/services/ServiceCalls.h"
#include "platform/services/TestNotice.h"

#include <algorithm>
#include <deque>
#include <random>

namespace ORVO {

namespace {

// What has been bought and not yet confirmed, so that nothing paid for is lost with the program.
struct Unconfirmed {
    std::string Product, Transaction;
    template<class Archive> void Fields(Archive& a) { a("Product", Product)("Transaction", Transaction); }
};
constexpr const char* File = "store.json";

class TestStore final : public Store, public Tracked {
public:
    void Initialise(const std::vector<std::string>& newProducts, StoreListener& newListener) override {
        listener = &newListener;
        AddProducts(newProducts);
        Post(this, [this] {
            listener->OnStoreInitialised();
            for (const Unconfirmed& one : Kept())
                Report(one);
        });
    }

    void AddProducts(const std::vector<std::string>& ids) override {
        static const char* list = "data/StorePrices.json";
        Json prices = Assets::Exists(list) ? Json::ParseOrThrow(Assets::Read(list)) : Json::EmptyObject();
        for (const std::string& id : ids)
            if (!Find(id)) {
                const Json* price = prices.Find(id);
                StoreProduct product;
                product.Id = id;
                product.Available = true;
                product.Price = price ? price->AsReal() : 0.99;
                product.PriceText = "$" + Fixed(product.Price, 2);
                product.Currency = "USD";
                products.push_back(product);
            }
    }

    const StoreProduct* Find(const std::string& id) const override {
        for (const StoreProduct& product : products)
            if (product.Id == id)
                return &product;
        return nullptr;
    }

    void Buy(const std::string& id) override {
        ServiceCalls::Note("Store.Buy", id);
        const StoreProduct* product = Find(id);
        if (!product || !listener)
            return;
        TestNotice::Show({"STAND_IN/STORE", {"STAND_IN/BUY", "STAND_IN/CANCEL"}, {id, product->PriceText}},
                         [this, self = Ref<const Tracked>(this), product = *product](int button) {
                             if (!self)
                                 return;
                             if (button != 0)
                                 return listener->OnPurchaseFailed(product, "UserCancelled");
                             Unconfirmed bought{product.Id, NewTransaction()};
                             std::vector<Unconfirmed> all = Kept();
                             all.push_back(bought);
                             Keep(all);
                             Report(bought);
                         });
    }

    void Confirm(const std::string& transactionId) override {
        ServiceCalls::Note("Store.Confirm", transactionId);
        std::vector<Unconfirmed> all = Kept();
        std::erase_if(all, [&](const Unconfirmed& one) { return one.Transaction == transactionId; });
        Keep(all);
    }

private:
    void Report(const Unconfirmed& bought) {
        StoreProduct product;
        if (const StoreProduct* known = Find(bought.Product))
            product = *known;
        product.Id = bought.Product;
        product.TransactionId = bought.Transaction;
        if (listener->OnBought(product))
            Confirm(bought.Transaction);
    }

    static std::string NewTransaction() {
        std::random_device random;
        return "TEST-" + ToText(std::int64_t(random())) + "-" + ToText(std::int64_t(random()));
    }
    static std::vector<Unconfirmed> Kept() {
        if (!Files::Exists(File))
            return {};
        std::optional<Json> all = Json::Parse(Files::Read(File));
        if (!all)
            Log::Error("The store's list of purchases is damaged");
        return all ? FromJson<std::vector<Unconfirmed>>(*all) : std::vector<Unconfirmed>();
    }
    static void Keep(const std::vector<Unconfirmed>& all) { Files::Write(File, ToJson(all).Dump() + "\n"); }

    std::deque<StoreProduct> products; // callers keep a pointer for the length of a call, and longer
    StoreListener* listener = nullptr;
};

}

std::unique_ptr<Store> Store::MakeStandIn() { return std::make_unique<TestStore>(); }

}
