/*
 * Sells products for no money and keeps each purchase in a file until it is confirmed. Buy asks
 * the player, Decide writes the purchase down, Deliver tells the backend, Report tells the
 * listener, and Confirm takes it off the file. Because the file is written before anything is
 * delivered, Initialise can take up whatever an earlier run left unfinished. Initialise has to
 * come first, since it sets the listener that all the reports go to.
 */
#include "platform/services/Store.h"

#include "base/Json.h"
#include "platform/Engine.h"
#include "platform/Files.h"
#include "platform/Http.h"
#include "platform/Localisation.h"
#include "platform/Signal.h"
#include "platform/Tween.h"
#include "platform/services/GameBackend.h"
#include "platform/services/ServiceCalls.h"
#include "platform/services/TestNotice.h"

#include <algorithm>
#include <deque>
#include <random>

namespace ORVO {

namespace {

constexpr const char* PurchasesFile = "store.json"; // what has been bought and not yet confirmed

class TestStore final : public Store, public Tracked {
public:
    void Initialise(const std::vector<std::string>& newProducts, StoreListener& newListener) override {
        listener = &newListener;
        AddProducts(newProducts);
        // The listener hears that the store is ready before it hears of any purchase left over.
        Post(this, [this] {
            listener->OnStoreInitialised();
            for (const Purchase& one : Kept())
                Deliver(one);
        });
    }

    void AddProducts(const std::vector<std::string>& ids) override {
        static const char* list = "data/StorePrices.json";
        Json shelf = Json::EmptyObject();
        // If the list can't be read, the shelf stays empty and the products are still added, each
        // with its id for a name and a price of 0.99.
        Guarded(list, [&] { shelf = Json::ParseOrThrow(Assets::Read(list)); });
        for (const std::string& id : ids)
            if (!Find(id)) {
                Product product;
                product.Id = product.Name = id;
                product.Price = 0.99;
                product.Currency = "USD";
                // What has a price that nobody can read isn't sold.
                product.Available = Guarded((std::string(list) + ": " + id).c_str(), [&] {
                    if (const Json* label = shelf.Find(id))
                        FromJson(*label, product);
                });
                // A product whose entry can't be read is added all the same, but with Available
                // false; one without an entry keeps the defaults and is available.
                products.push_back(product);
            }
    }

    const StoreProduct* Find(const std::string& id) const override {
        // The price text is made anew on each call, so it follows a change of language: 0.99
        // becomes "0,99" where the separator is a comma, and is then set into the price term.
        for (Product& product : products)
            if (product.Id == id) {
                // As it is written where the player reads.
                product.PriceText = Format(
                    Localisation::Raw("STAND_IN/PRICE"),
                    Replace(Fixed(product.Price, 2), ".", Localisation::Raw("MISC/DECIMAL_SEPARATOR")));
                return &product;
            }
        return nullptr;
    }

    void Buy(const std::string& id, const std::string& player) override {
        ServiceCalls::Note("Store.Buy", id);
        const StoreProduct* product = Find(id);
        // An unknown product, or a call before Initialise, ends here without any report to the
        // listener.
        if (!product || !listener)
            return;
        // The same player can't pay twice for a product that is still in the file; the answer is
        // Deferred, since the first purchase will still be reported.
        for (const Purchase& one : Kept()) // paid already, and on its way
            if (one.Product == id && one.Player == player)
                return Post(
                    this, [this, product] { listener->OnPurchaseFailed(*product, StoreListener::Deferred); });
        // The notice can stay open longer than the store lives, so its answer checks self first
        // and works on a copy of the product. Only button 0 buys; the back key gives the last
        // button, which is Cancel.
        TestNotice::Show(
            {"STAND_IN/STORE", {"STAND_IN/BUY", "STAND_IN/CANCEL"}, {NameOf(id), product->PriceText}},
            [this, self = Ref<const Tracked>(this), product = *product, player](int button) {
                if (self)
                    Decide(product, player, button == 0);
            });
    }

    void Confirm(const std::string& transactionId) override {
        ServiceCalls::Note("Store.Confirm", transactionId);
        std::vector<Purchase> all = Kept();
        std::erase_if(all, [&](const Purchase& one) { return one.Transaction == transactionId; });
        Keep(all);
    }

private:
    struct Product : StoreProduct {
        std::string Name; // a term, or a plain text

        template<class Archive> void Fields(Archive& a) { a("Name", Name)("Price", Price); }
    };

    std::string NameOf(const std::string& id) const {
        for (const Product& product : products)
            if (product.Id == id && Localisation::Has(product.Name))
                return Localisation::Translate(product.Name);
        return id;
    }

    void Decide(const StoreProduct& product, const std::string& player, bool buys) {
        if (!buys)
            return listener->OnPurchaseFailed(product, "UserCancelled");
        if (Http::IsOffline())
            return listener->OnPurchaseFailed(product, "NetworkUnavailable");
        Purchase bought{product.Id, NewTransaction(), player, {}};
        // If finding the goods or writing the file throws, nothing is delivered and the listener
        // hears "Unavailable".
        bool kept = Guarded("store", [&] {
            bought.Goods = GameBackend::GoodsOf(product.Id);
            std::vector<Purchase> all = Kept();
            all.push_back(bought);
            Keep(all);
        });
        if (kept)
            Deliver(bought);
        else
            listener->OnPurchaseFailed(product, "Unavailable");
    }

    void Deliver(const Purchase& bought, bool again = false) {
        GameBackend::Deliver(*this, bought, [this, bought, again](bool delivered) {
            if (delivered)
                return Report(bought);
            // Tried again after each failure until the backend takes it. Only the first failure is
            // reported as Deferred; the later tries pass again as true and stay silent.
            After(*this, 5, [this, bought] { Deliver(bought, true); });
            if (!again)
                listener->OnPurchaseFailed(ProductOf(bought), StoreListener::Deferred);
        });
    }

    void Report(const Purchase& bought) {
        // When the listener returns false, the purchase stays in the file until somebody calls
        // Confirm, and is delivered again at the next start.
        if (listener->OnBought(ProductOf(bought)))
            Confirm(bought.Transaction);
    }

    StoreProduct ProductOf(const Purchase& bought) const {
        StoreProduct product;
        // A purchase from an earlier run may be of a product that isn't on the shelf now; it is
        // then reported without price or name, but with its goods.
        if (const StoreProduct* known = Find(bought.Product))
            product = *known;
        product.Id = bought.Product;
        product.TransactionId = bought.Transaction;
        product.Player = bought.Player;
        product.Goods = bought.Goods;
        return product;
    }

    static std::string NewTransaction() {
        std::random_device random;
        // The draws are unsigned; widened to 64 bits they can't turn negative and put a second
        // dash in the id.
        return "TEST-" + ToText(std::int64_t(random())) + "-" + ToText(std::int64_t(random()));
    }
    static std::vector<Purchase> Kept() {
        if (!Files::Exists(PurchasesFile))
            return {};
        try {
            return FromJson<std::vector<Purchase>>(Json::ParseOrThrow(Files::Read(PurchasesFile)));
        } catch (const Error& error) {
            Log::Write(std::string("The store's list of purchases can't be read: ") + error.what());
            // A file that can't be parsed is moved out of the way, so that the next Keep doesn't
            // write over it.
            Files::SetAside(PurchasesFile);
            return {};
        }
    }
    static void Keep(const std::vector<Purchase>& all) {
        Files::Write(PurchasesFile, ToJson(all).Dump() + "\n");
    }

    // A deque leaves its elements in place when one is added at the end, and none is ever removed,
    // so the pointers from Find hold as long as the store. It is mutable because Find writes
    // PriceText.
    mutable std::deque<Product> products; // callers keep a pointer for the length of a call, and longer
    StoreListener* listener = nullptr;
};

}

std::unique_ptr<Store> Store::MakeStandIn() { return std::make_unique<TestStore>(); }

}
