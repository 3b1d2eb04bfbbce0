/*
 * Books prices, used items, rewards and claims on an account. Where the records hold less than is
 * used up, Drift is told and the method goes on. Items that the rules hand back as claims are
 * counted in Purchases by Keep, until Claim takes them out one at a time.
 */
#include "backend/Booking.h"

#include "backend/Title.h"
#include "base/Contains.h"

namespace ORVO {

bool Booking::Pay(const char* currency, int price, const std::string& what) {
    bool inDiamonds = currency == std::string(Currency::Diamonds);
    const DisplayInt& purse = inDiamonds ? Player.Diamonds : Player.Coins;
    int there = std::max(purse.GetRealValue(), 0);
    if (price > there)
        Drift(what + " costs " + ToText(price) + " " + currency + ", there are " + ToText(there));
    // Too few coins are left untouched, but diamonds are taken down to 0: at a price of 90 with 60
    // there, 60 are charged and the result is still false.
    if (price <= there || inDiamonds)
        Rules::LowerCostItems(Player, Title, {{ResourceType::Currency, currency, std::min(price, there)}});
    return price <= there;
}

bool Booking::IsMadeUp(const std::string& id) const { return FindFriend(Title.Friends, id); }

void Booking::Take(int& amount, const std::string& what) {
    if (amount > 0)
        --amount;
    else
        Drift("no " + what + " left");
}

void Booking::Grant(const Resources& rewards) {
    Keep(Rules::AddRewards(Player, Title, rewards, Now));
    for (const Resource& reward : rewards)
        if (reward.ResourceType == ResourceType::Animation && !Contains(Account.WonScenes, reward.ID))
            Account.WonScenes.push_back(reward.ID);
}
void Booking::Grant(const CatalogItem& item, const ItemCatalog& catalog) {
    Keep(Rules::AddCatalogItem(Player, catalog, item, Now));
}

void Booking::Keep(const Rules::Claims& claims) {
    for (const CatalogItem* item : claims)
        ++Account.Purchases[item->ItemId];
}

bool Booking::Claim(std::string_view type) {
    for (auto& [id, amount] : Account.Purchases) {
        const CatalogItem* item = Title.ItemCatalog.Find(id);
        if (item && item->CustomData && item->CustomData->type == type) {
            // Remove changes the map that the loop runs over, so the return has to follow at once.
            // The id is copied first, as it refers to the entry itself.
            if (--amount == 0)
                Account.Purchases.Remove(std::string(id));
            return true;
        }
    }
    return false;
}

void Accept(Booking&, const Json&) {}

}
