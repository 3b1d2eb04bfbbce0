#pragma once

#include "player/Story.h"
#include "player/WorldState.h"
#include "player/events/LeaderBoard.h"
#include "player/events/LiveOpsEvents.h"
#include "player/events/StarPass.h"
#include "player/title/Catalog.h"
#include "player/title/Globals.h"

namespace ORVO {

// What is the same for every player, as the login brings it.
struct TitleData {
    ORVO::Globals Globals;
    int AmountOfLevels = 0; // 0: not known
    int GuestbookUnlockLevel = 0;
    LiveOpsEvents Events;
    StoryBookSettings StoryBook;
    ORVO::UpgradeGroupSettings UpgradeGroupSettings;
    ORVO::LeaderBoardRewards LeaderBoardRewards;
    ORVO::StarPass StarPass;
    ORVO::ItemCatalog ItemCatalog;

    bool HasLevel(int number) const { return AmountOfLevels <= 0 || number <= AmountOfLevels; }
};

}
