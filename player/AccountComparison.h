#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace ORVO {

// Two accounts side by side, for a player whose login opens another one than the device does.
struct AccountComparison {
    struct Details {
        std::string PlayerId;
        std::int64_t LastLogin = 0;
        int CurrentLevel = 0, Coins = 0, Diamonds = 0;
        std::optional<int> Stars; // of the season that runs

        template<class Archive> void Fields(Archive& a) {
            a("PlayFabId", PlayerId)("LastLogin", LastLogin)("CurrentLevel", CurrentLevel);
            a("Coins", Coins)("Diamonds", Diamonds)("Stars", Stars);
        }
    };
    Details CurrentAccount, OtherAccount;

    template<class Archive> void Fields(Archive& a) {
        a("currentAccount", CurrentAccount)("otherAccount", OtherAccount);
    }
};

}
