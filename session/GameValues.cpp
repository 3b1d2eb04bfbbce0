#include "session/GameValues.h"

#include "platform/Drawing.h"
#include "platform/Localisation.h"
#include "player/title/Catalog.h"

namespace ORVO {

const GameValues& GameValues::Instance() {
    static const GameValues values;
    return values;
}

std::optional<ItemResources> GameValues::GetItemResources(const std::string& itemId) const {
    ItemResources item;
    item.PlayFabItemId = itemId;
    item.LargeDialogImage = Sprites::Find("item/" + itemId);
    std::string terms = "ITEMS/" + itemId;
    if (!item.LargeDialogImage && !Localisation::Has(terms + "/NAME"))
        return {};
    item.Name = terms + "/NAME";
    item.Description = terms + "/DESC";
    item.UnlockDescription = terms + "/UNLOCK";
    return item;
}

std::optional<ItemResources> GameValues::GetItemResources(const CatalogItem& item) const {
    bool borrows = item.CustomData && !item.CustomData->resource_override.empty();
    return GetItemResources(borrows ? item.CustomData->resource_override : item.ItemId);
}

const NotificationType* GameValues::GetNotificationType(const std::string& id) const {
    for (const NotificationType& type : NotificationTypes)
        if (type.Id == id)
            return &type;
    return nullptr;
}

}
