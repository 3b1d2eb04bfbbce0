#pragma once

#include "player/calls/AccountCalls.h"

namespace ORVO {

// The player's records, by the names under which the backend keeps them, brings them with the login and sends
// them along with the answer to a call that has changed them.
namespace RecordNames {

inline constexpr const char* Progress = "Progress";
inline constexpr const char* StoryProgress = "StoryProgress";
inline constexpr const char* WorldState = "WorldState";
inline constexpr const char* StarPassState = "StarPassState";
inline constexpr const char* Buffs = "Buffs";
inline constexpr const char* DailyBonus = "DailyBonus";
inline constexpr const char* UpgradeCatalog = "UpgradeCatalog";
inline constexpr const char* Match3Events = "Match3Events";
inline constexpr const char* PiggyBank = "PiggyBank";
inline constexpr const char* LeaderBoard = "LeaderBoard";
inline constexpr const char* GuestbookState = "GuestbookState";
inline constexpr const char* Email = "Email";
inline constexpr const char* News = "News";

}

struct ReadNewsRecord {
    std::string LastReadTitleNewsItemId;
    std::vector<std::string> Before; // read earlier: when a newer one is withdrawn they don't come again

    template<class Archive> void Fields(Archive& a) {
        a("LastReadTitleNewsItemId", LastReadTitleNewsItemId)("Before", Before);
    }
};

namespace Calls {

// Everything about player and title, over HTTP. Game and backend read each part by itself, so that one that
// is wrong can be named.
struct Login {
    static constexpr const char* Name = "Login";

    struct Profile {
        struct Account {
            std::string MasterPlayerAccountId;

            template<class Archive> void Fields(Archive& a) {
                a("MasterPlayerAccountId", MasterPlayerAccountId);
            }
        };
        EntityKey Entity;
        Account Lineage;

        template<class Archive> void Fields(Archive& a) { a("Entity", Entity)("Lineage", Lineage); }
    };
    struct Context {
        std::string EntityToken;

        template<class Archive> void Fields(Archive& a) { a("EntityToken", EntityToken); }
    };
    struct Client {
        std::string Version, Installer, System, DeviceModel;

        template<class Archive> void Fields(Archive& a) {
            a("version", Version)("installer", Installer)("os", System)("device_model", DeviceModel);
        }
    };
    Profile CallerEntityProfile;
    Context TitleAuthenticationContext;
    Client FunctionArgument;
    std::string SessionTicket;

    template<class Archive> void Fields(Archive& a) {
        a("CallerEntityProfile", CallerEntityProfile)("TitleAuthenticationContext",
                                                      TitleAuthenticationContext);
        a("FunctionArgument", FunctionArgument)("SessionTicket", SessionTicket);
    }

    struct Answer {
        struct Info {
            Json TitleData;        // texts by name: most of them JSON again
            Json UserReadOnlyData; // by `RecordNames`: {Value: JSON text}
            Json UserVirtualCurrency;
            Json UserVirtualCurrencyRechargeTimes;
            Json UserInventory;
            Json PlayerProfile;
            Json AccountInfo;

            template<class Archive> void Fields(Archive& a) {
                a("TitleData", TitleData)("UserReadOnlyData", UserReadOnlyData);
                a("UserVirtualCurrency", UserVirtualCurrency);
                a("UserVirtualCurrencyRechargeTimes", UserVirtualCurrencyRechargeTimes);
                a("UserInventory", UserInventory)("PlayerProfile", PlayerProfile)("AccountInfo", AccountInfo);
            }
        };
        std::optional<Info> InfoResultPayload;
        Json ServerTime;
        Json CatalogItems;
        Json StoreItems;
        Json Level; // the player's next one

        template<class Archive> void Fields(Archive& a) {
            a("InfoResultPayload", InfoResultPayload)("ServerTime", ServerTime)("CatalogItems", CatalogItems);
            a("StoreItems", StoreItems)("Level", Level);
        }
    };
};

}

}
