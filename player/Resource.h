#pragma once

#include <string>
#include <vector>

namespace ORVO {

enum class ResourceType { Collectable, Currency, Item, Upgrade, Multiplier, Fix, Animation };

// A reward or a cost. What `ID` names depends on the type: a currency, an item of the catalogue, the
// unlock id of a decoration, a repair group (`Amount` is then the step), or "Star".
struct Resource {
    ORVO::ResourceType ResourceType = ORVO::ResourceType::Collectable;
    std::string ID;
    int Amount = 1;

    bool operator==(const Resource&) const = default;

    template<class Archive> void Fields(Archive& a) {
        a("ResourceType", ResourceType)("ID", ID)("Amount", Amount);
    }
};
using Resources = std::vector<Resource>;

namespace Currency {

inline constexpr const char* Coins = "CN";
inline constexpr const char* Diamonds = "DM";
inline constexpr const char* Lives = "LI";

}

}
