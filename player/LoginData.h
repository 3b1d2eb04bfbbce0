#pragma once

#include "base/Json.h"

namespace ORVO {

// What else a login brings about the player, besides the records of PlayerRecords.h.

// Currencies that come back by themselves.
struct CurrencyRecharge {
    std::int64_t RechargeTime = 0; // when the next one is due, in milliseconds since 1970
    int RechargeMax = 0;

    template<class Archive> void Fields(Archive& a) {
        a("RechargeTime", RechargeTime)("RechargeMax", RechargeMax);
    }
};

struct InventoryItem {
    std::string ItemId;
    std::optional<int> RemainingUses; // boosters and power-ups always have it

    template<class Archive> void Fields(Archive& a) { a("ItemId", ItemId)("RemainingUses", RemainingUses); }
};

struct PlayerProfile {
    struct ContactEmail {
        std::string EmailAddress;

        template<class Archive> void Fields(Archive& a) { a("EmailAddress", EmailAddress); }
    };
    struct LinkedAccount {
        static constexpr const char* Apple = "Apple";
        std::string Platform;

        template<class Archive> void Fields(Archive& a) { a("Platform", Platform); }
    };

    std::optional<std::string> DisplayName; // a new player has none yet
    std::string AvatarUrl;
    std::vector<ContactEmail> ContactEmailAddresses;
    std::vector<LinkedAccount> LinkedAccounts;
    std::int64_t Created = 0;
    int TotalValueToDateInCents = 0;

    template<class Archive> void Fields(Archive& a) {
        a("DisplayName", DisplayName)("AvatarUrl", AvatarUrl);
        a("ContactEmailAddresses", ContactEmailAddresses)("LinkedAccounts", LinkedAccounts);
        a("Created", Created)("TotalValueToDateInCents", TotalValueToDateInCents);
    }
};

struct AccountInfo {
    struct SocialAccount {
        std::string SocialId;
        std::string FullName;

        template<class Archive> void Fields(Archive& a) { a("FacebookId", SocialId)("FullName", FullName); }
    };

    std::optional<SocialAccount> SocialInfo; // none while no social account is linked

    template<class Archive> void Fields(Archive& a) { a("FacebookInfo", SocialInfo); }
};

}
