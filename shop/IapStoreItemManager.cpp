#include "shop/IapStoreItemManager.h"

#include "base/Contains.h"
#include "player/calls/ShopCalls.h"
#include "session/BackendQueue.h"
#include "session/BackendSession.h"
#include "session/CurrentTitle.h"
#include "session/Player.h"

#include <algorithm>
#include <iterator>
#include <limits>

namespace ORVO::IapStoreItemManager {

Signal<> OffersChanged;

namespace {

std::vector<StoreItem> OnSale() {
    std::int64_t now = BackendSession::GetServerTimeMilliseconds();
    const Player& player = Player::Instance;
    std::vector<StoreItem> items;
    for (StoreItem& item : BackendSession::StoreItems.Store) {
        std::optional<SpecialOffer>& offer = item.CustomData.SpecialOffer;
        if (offer && !offer->IsActive(now) &&
            offer->IsValid(player.CurrentLevel, player.CurrentChapter(), now))
            offer->Activate(now);
        if (!item.CustomData.hidden && (!offer || offer->IsActive(now)))
            items.push_back(item);
    }
    return items;
}

Json MultiOfferOf(const SpecialOffer& offer) {
    return offer.MultiOfferId.empty() ? Json() : Json(offer.MultiOfferId);
}

}

std::vector<StoreItem> GetIAPStoreItems() {
    std::vector<StoreItem> items = OnSale();
    std::erase_if(items, [](const StoreItem& item) {
        const SpecialOffer* offer = item.Offer();
        return offer && (offer->HideInShop || offer->HasReachedPurchaseLimit());
    });
    return items;
}

std::vector<StoreItem> GetIAPStoreItemsSpecialOfferDeal() {
    if (!CurrentTitle().HasLevel(Player::Instance.CurrentLevel))
        return {}; // they are for levels to come
    std::vector<StoreItem> offers = OnSale();
    std::erase_if(offers, [](const StoreItem& item) { return !item.Offer(); });
    auto end = [](const StoreItem& item) {
        return item.Offer()->EndTime.value_or(std::numeric_limits<std::int64_t>::max());
    };
    std::stable_sort(offers.begin(), offers.end(),
                     [&](const StoreItem& a, const StoreItem& b) { return end(a) < end(b); });
    auto lead = std::find_if(offers.begin(), offers.end(),
                             [](const StoreItem& item) { return !item.Offer()->HasReachedPurchaseLimit(); });
    if (lead == offers.end())
        return {};
    const std::string group = lead->Offer()->MultiOfferId;
    if (group.empty())
        return {*lead};
    std::erase_if(offers, [&](const StoreItem& item) { return item.Offer()->MultiOfferId != group; });
    return offers;
}

bool HasSeenActiveSpecialOfferDeal() {
    const std::vector<std::string>& seen = Player::GetLocalSaveData().SeenSpecialOffers;
    std::vector<StoreItem> deal = GetIAPStoreItemsSpecialOfferDeal();
    return std::any_of(deal.begin(), deal.end(),
                       [&](const StoreItem& item) { return Contains(seen, item.Offer()->OfferId); });
}

void MarkActiveSpecialOfferDealAsSeen() {
    std::vector<StoreItem> deal = GetIAPStoreItemsSpecialOfferDeal();
    if (deal.empty())
        return;
    const SpecialOffer& first = *deal.front().Offer();
    std::vector<std::string>& seen = Player::GetLocalSaveData().SeenSpecialOffers;
    if (!Contains(seen, first.OfferId)) {
        seen.push_back(first.OfferId);
        Player::SaveLocalData();
    }
    std::vector<std::string> products;
    std::transform(deal.begin(), deal.end(), std::back_inserter(products),
                   [](const StoreItem& item) { return item.ItemId; });
    BackendQueue::Report(Calls::OfferImpression{MultiOfferOf(first), Join(products, ",")});
}

bool IsSeasonPass(const std::string& itemId) {
    const CatalogItem* item = CurrentTitle().ItemCatalog.Find(itemId);
    return item && item->CustomData && item->CustomData->type == "seasonpass";
}

bool SellsSeasonPass() {
    const Season* season = Player::Instance.GetCurrentSeason();
    return season && season->HasStarPass() && !Player::Instance.StarPassState.StarPass;
}

void PurchasedStoreItem(const std::string& itemId) {
    for (const StoreItem& item : BackendSession::StoreItems.Store)
        if (const SpecialOffer* offer = item.Offer(); offer && item.ItemId == itemId)
            BackendQueue::Report(Calls::PurchasedLimitedOffer{
                offer->OfferId, offer->PurchaseLimit.has_value(), MultiOfferOf(*offer), itemId});
    OffersChanged();
}

}
