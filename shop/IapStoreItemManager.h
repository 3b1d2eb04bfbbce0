#pragma once

#include "platform/Signal.h"
#include "player/title/StoreItems.h"

namespace ORVO {

// What is sold for money just now, to this player. Offers begin by themselves when somebody looks and their
// time and conditions have come; every login brings the store afresh.
namespace IapStoreItemManager {

std::vector<StoreItem> GetIAPStoreItems(); // on the shop's shelves

// The offer that the button and the dialog show: the one that ends first, with all that belong to it, also
// those that are sold out. Empty when there is none.
std::vector<StoreItem> GetIAPStoreItemsSpecialOfferDeal();
bool HasSeenActiveSpecialOfferDeal();
void MarkActiveSpecialOfferDealAsSeen();

bool IsSeasonPass(const std::string& itemId);
bool SellsSeasonPass(); // while there is a season whose pass the player lacks

void PurchasedStoreItem(const std::string& itemId);
extern Signal<> OffersChanged;

}

}
