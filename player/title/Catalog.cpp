/*
 * Finds catalogue items and works out what a purchase contains, either from the goods kept with it
 * or from this catalogue. Custom data is read and written here as JSON inside a text.
 */
#include "player/title/Catalog.h"

#include "player/PlayerRecords.h"
#include "player/Resource.h"

namespace ORVO {

// A zero value and an empty override are left out; the type is always written.
Json ToJson(const ItemCustomData& data) {
    Json json;
    json["type"] = data.type;
    if (data.value != 0)
        json["value"] = data.value;
    if (!data.resource_override.empty())
        json["resource_override"] = data.resource_override;
    return json.Dump();
}

void FromJson(const Json& json, ItemCustomData& data) {
    Json parsed = json.IsText() ? Json::ParseOrThrow(json.AsText()) : json;
    parsed.Members();
    JsonDetail::Reader reader(parsed);
    data.Fields(reader);
}

const CatalogItem* ItemCatalog::Find(std::string_view itemId) const {
    for (const CatalogItem& item : Catalog)
        if (item.ItemId == itemId)
            return &item;
    return nullptr;
}

// Copies the item and then, level by level, what its bundles list. An unknown id gives an empty
// catalogue.
ItemCatalog ItemCatalog::GoodsOf(std::string_view itemId) const {
    ItemCatalog goods;
    auto add = [&](auto& again, std::string_view id) -> void {
        const CatalogItem* item = Find(id);
        // An id already collected is skipped, so an item listed three times is copied once, and
        // bundles that contain each other come to an end.
        if (!item || goods.Find(id))
            return;
        goods.Catalog.push_back(*item);
        if (item->Bundle)
            for (const std::string& inside : item->Bundle->BundledItems)
                again(again, inside);
    };
    add(add, itemId);
    return goods;
}

// Kept goods count only if they hold the item itself and its type is empty or a buff; otherwise
// GoodsOf decides.
ItemCatalog ItemCatalog::AsSold(std::string_view itemId, const Json& goods) const {
    try {
        const auto sold = FromJson<ItemCatalog>(goods);
        // A pass or a piggy bank is claimed by its type in today's catalogue: the player's records say what
        // is in it.
        if (const CatalogItem* item = sold.Find(itemId);
            item &&
            (!item->CustomData || item->CustomData->type.empty() || Buffs::Find(item->CustomData->type)))
            return sold;
    } catch (const Error&) { // an older store didn't keep them
    }
    return GoodsOf(itemId);
}

int ItemCatalog::Price(std::string_view itemId) const {
    const CatalogItem* item = Find(itemId);
    return item ? item->VirtualCurrencyPrices.Get(Currency::Coins) : 0;
}

}
