#pragma once

#include "base/Json.h"
#include "player/title/Recurring.h"

#include <string>
#include <vector>

namespace ORVO {

// Something that is sold for a while, cheaper or with more in it than usual. Times are milliseconds of the
// server's clock.
struct SpecialOffer {
    struct Conditions {
        std::optional<int> MinLevel, MinChapter;

        template<class Archive> void Fields(Archive& a) { a("MinLevel", MinLevel)("MinChapter", MinChapter); }
    };

    std::string OfferId;      // its purchases are counted by it
    std::string MultiOfferId; // offers with the same one are shown together
    std::optional<std::int64_t> StartTime, EndTime;
    std::int64_t MinimumTime = 0; // so long it runs at least once the player can see it
    int Discount = 0;             // in percent
    std::string Skin;             // how its dialog looks
    std::optional<int> PurchaseLimit;
    int TimesPurchased = 0;
    bool HideInShop = false;
    Conditions Rules;
    std::optional<Recurring> Returns; // for designers; the backend makes times of it, and numbers the ids

    bool IsValid(int level, int chapter, std::int64_t now) const;
    // One that has begun for this player runs to its end, whatever happens to the conditions.
    void Activate(std::int64_t now);
    bool IsActive(std::int64_t now) const { return active && now < activeUntil; }
    bool HasReachedPurchaseLimit() const { return PurchaseLimit && TimesPurchased >= *PurchaseLimit; }

    template<class Archive> void Fields(Archive& a) {
        a("OfferId", OfferId)("MultiOfferId", MultiOfferId)("StartTime", StartTime)("EndTime", EndTime);
        a("MinimumTime", MinimumTime)("Discount", Discount)("Skin", Skin)("PurchaseLimit", PurchaseLimit);
        a("TimesPurchased", TimesPurchased)("HideInShop", HideInShop)("Rules", Rules)("Returns", Returns);
    }

private:
    bool active = false;
    std::int64_t activeUntil = std::numeric_limits<std::int64_t>::max();
};

// One thing that is sold for money. What it brings is in the catalogue, under the same id.
struct StoreItem {
    struct Look {
        bool hidden = false; // sold elsewhere, not in the shop
        std::string type;    // "piggybank" or none
        std::string Tile, Title, Icon;
        bool BestValue = false, MostPopular = false;
        std::optional<ORVO::SpecialOffer> SpecialOffer;

        template<class Archive> void Fields(Archive& a) {
            a("hidden", hidden)("type", type)("Tile", Tile)("Title", Title)("Icon", Icon);
            a("BestValue", BestValue)("MostPopular", MostPopular)("SpecialOffer", SpecialOffer);
        }
    };
    std::string ItemId;
    Look CustomData;

    const SpecialOffer* Offer() const {
        return CustomData.SpecialOffer ? &*CustomData.SpecialOffer : nullptr;
    }

    template<class Archive> void Fields(Archive& a) { a("ItemId", ItemId)("CustomData", CustomData); }
};
// A look that is none, or an offer that is none, costs the item no more than that.
void FromJson(const Json& json, StoreItem::Look& look);

struct StoreItems {
    struct Marketing {
        struct Settings {
            std::vector<std::string> FirstOpenItems; // shown first; the others come with a press of "more"
            std::optional<int> MaxFirstOpenItems;

            template<class Archive> void Fields(Archive& a) {
                a("FirstOpenItems", FirstOpenItems)("MaxFirstOpenItems", MaxFirstOpenItems);
            }
        };
        Settings Metadata;

        template<class Archive> void Fields(Archive& a) { a("Metadata", Metadata); }
    };

    std::vector<StoreItem> Store; // in the order of the shop
    Marketing MarketingData;
    // The last purchases whose goods are in the player's records, by transaction.
    std::vector<std::string> Delivered;

    const StoreItem* Find(std::string_view itemId) const;

    template<class Archive> void Fields(Archive& a) {
        a("Store", Store)("MarketingData", MarketingData)("Delivered", Delivered);
    }
};

}
