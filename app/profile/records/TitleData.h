/*
 * Plain data: gathers the settings, rewards, catalogue and level counts of the title in one
 * struct.
 */
#pragma once

#include "app/profile/records/Catalog.h"
#include "app/profile/records/Globals.h"
#include "app/profile/records/LeaderBoard.h"
#include "app/profile/records/LiveOpsEvents.h"
#include "app/profile/records/StarPass.h"
#include "app/profile/records/Story.h"
#include "app/profile/records/WorldState.h"

namespace ORVO {

// What is the same for every player, as the login brings it.
struct TitleData {
    // The member bears the name of its type, so the type is written with its namespace; inside the
    // struct the bare name means the member.
    ORVO::Globals Globals;
    int AmountOfLevels = 0;
    int GuestbookUnlockLevel = 0;
    LiveOpsEvents Events;
    StoryBookSettings StoryBook;
    ORVO::UpgradeGroupSettings UpgradeGroupSettings;
    ORVO::LeaderBoardRewards LeaderBoardRewards;
    ORVO::StarPass StarPass;
    ORVO::ItemCatalog ItemCatalog;
};

}
