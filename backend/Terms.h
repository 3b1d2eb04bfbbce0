#pragma once

#include "backend/LeaderBoardPlan.h"
#include "player/WorldState.h"
#include "player/events/LiveOpsEvents.h"
#include "player/events/StarPass.h"
#include "player/title/Catalog.h"

namespace ORVO {

struct Account;
struct PlayerRecords;
struct Title;

// What a player has begun keeps its terms. Each season, event and leaderboard that their records name stands
// here as it was planned when they came to it, and counts until it is over and paid out, whatever designers
// have made of it since. The game hears of it with the title data, as if it were still planned so.
struct Terms {
    LiveOpsEvents Events;
    std::vector<Season> Seasons;
    std::optional<LeaderBoardPlan> LeaderBoard; // without the rivals: they are on the board
    ORVO::LeaderBoardRewards LeaderBoardRewards;
    std::vector<Resources> DailyBonus; // of the whole row; the game hears of those that have come
    // What coins buy, as the last login has told it. What was bought since may be reported by the next
    // release, before it logs in.
    ORVO::ItemCatalog ItemCatalog;
    ORVO::UpgradeGroupSettings UpgradeGroupSettings;

    // Into the title as that player knows it. What an older game hasn't kept is as it is planned now.
    void Bring(const Account& account, Title& title) const;
    // From there, after each deed.
    void Keep(const PlayerRecords& player, const Title& title, std::int64_t now);

    template<class Archive> void Fields(Archive& a) {
        a("Events", Events)("Seasons", Seasons)("LeaderBoard", LeaderBoard);
        a("LeaderBoardRewards", LeaderBoardRewards)("DailyBonus", DailyBonus);
        a("ItemCatalog", ItemCatalog)("UpgradeGroupSettings", UpgradeGroupSettings);
    }
};

}
