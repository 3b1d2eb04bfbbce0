#pragma once

#include "player/calls/Call.h"

#include <vector>

// What is sold for money needs no call: the store itself tells the backend. These are for those who count.
namespace ORVO::Calls {

struct PurchasedLimitedOffer {
    static constexpr const char* Name = "StoreItem-PurchasedLimitedOffer";
    std::string Offer;
    bool IsLimited = false;
    Json MultiOffer; // null when it is sold by itself
    std::string Product;

    template<class Archive> void Fields(Archive& a) {
        a("purchased_offer_id", Offer)("purchase_limited", IsLimited)("timed_offer_id", MultiOffer);
        a("product_id", Product);
    }
};

// The player has seen a dialog in which something is sold: "piggy_bank" or "lastchance_dialog".
struct DialogImpression {
    static constexpr const char* Name = "Dialog-Impression";
    static constexpr bool IsSameForAll = true;
    std::string Dialog;

    template<class Archive> void Fields(Archive& a) { a("dialog", Dialog); }
};

// The same for offers that run for a while.
struct OfferImpression {
    static constexpr const char* Name = DialogImpression::Name;
    static constexpr bool IsSameForAll = true;
    Json MultiOffer;
    std::string Products; // with commas between them
    std::string Dialog = "timed_offer";

    template<class Archive> void Fields(Archive& a) {
        a("dialog", Dialog)("timed_offer_id", MultiOffer)("product_ids", Products);
    }
};

}
