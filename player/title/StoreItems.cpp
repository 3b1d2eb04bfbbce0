/*
 * Decides when special offers run, and reads and finds store items.
 */
#include "player/title/StoreItems.h"

#include <algorithm>

namespace ORVO {

bool SpecialOffer::IsValid(int level, int chapter, std::int64_t now) const {
    // A missing condition falls back to the value it is compared with, so it holds.
    return level >= Rules.MinLevel.value_or(level) && chapter >= Rules.MinChapter.value_or(chapter) &&
           StartTime.value_or(now) <= now && now <= EndTime.value_or(now);
}

void SpecialOffer::Activate(std::int64_t now) {
    active = true;
    // With an end at 1000, a minimum of 300 and now 900, it runs until 1200.
    if (EndTime)
        activeUntil = std::max(*EndTime, now + MinimumTime);
}

void FromJson(const Json& json, StoreItem::Look& look) {
    if (!json.IsObject())
        return;
    // An unusable offer is removed from a copy, so the other fields are still read.
    Json sound = json;
    if (const Json* offer = json.Find("SpecialOffer");
        offer && (!offer->IsObject() || offer->Members().empty()))
        sound.Remove("SpecialOffer");
    JsonDetail::Reader reader(sound);
    look.Fields(reader);
}

const StoreItem* StoreItems::Find(std::string_view itemId) const {
    for (const StoreItem& item : Store)
        if (item.ItemId == itemId)
            return &item;
    return nullptr;
}

}
