#include "player/title/Catalog.h"

#include "player/Resource.h"

namespace ORVO {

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

int ItemCatalog::Price(std::string_view itemId) const {
    const CatalogItem* item = Find(itemId);
    return item ? item->VirtualCurrencyPrices.Get(Currency::Coins) : 0;
}

}
