#pragma once

#include "base/Json.h"

#include <string>
#include <vector>

namespace ORVO {

// What an item does besides lying in the player's inventory.
struct ItemCustomData {
    std::string type;       // one of `Buffs::Kinds`, "seasonpass", "seasonbundle", "piggybank" or none
    std::int64_t value = 0; // how long a buff lasts, in milliseconds
    std::string resource_override;

    template<class Archive> void Fields(Archive& a) {
        a("type", type)("value", value)("resource_override", resource_override);
    }
};
// It travels as a text that holds JSON; designers write it as plain JSON.
Json ToJson(const ItemCustomData& data);
void FromJson(const Json& json, ItemCustomData& data);

struct CatalogItem {
    struct Contents {
        std::vector<std::string> BundledItems; // three of an item are listed three times
        OrderedMap<std::string, int> BundledVirtualCurrencies;

        template<class Archive> void Fields(Archive& a) {
            a("BundledItems", BundledItems)("BundledVirtualCurrencies", BundledVirtualCurrencies);
        }
    };

    std::string ItemId;
    std::string ItemClass;
    std::optional<ItemCustomData> CustomData;
    OrderedMap<std::string, int> VirtualCurrencyPrices;
    std::optional<Contents> Bundle;

    template<class Archive> void Fields(Archive& a) {
        a("ItemId", ItemId)("ItemClass", ItemClass)("CustomData", CustomData);
        a("VirtualCurrencyPrices", VirtualCurrencyPrices)("Bundle", Bundle);
    }
};

// Everything that can be owned, bought or given as a reward.
struct ItemCatalog {
    std::vector<CatalogItem> Catalog;

    const CatalogItem* Find(std::string_view itemId) const;
    // No more than the item and what is in it: the store keeps that with each purchase.
    ItemCatalog GoodsOf(std::string_view itemId) const;
    // What a purchase brings: the goods that were sold, or today's where nobody has kept them.
    ItemCatalog AsSold(std::string_view itemId, const Json& goods) const;
    int Price(std::string_view itemId) const; // in coins; 0 without one

    template<class Archive> void Fields(Archive& a) { a("Catalog", Catalog); }
};

}
