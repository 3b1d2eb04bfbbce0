#include "player/events/StarPass.h"

namespace ORVO {

bool Season::HasUpgradeUnlock(std::string_view id) const {
    for (const SeasonTier& tier : Tiers)
        for (const Resources* rewards : {&tier.FreeRewards, &tier.StarPassRewards})
            for (const Resource& reward : *rewards)
                if (reward.ResourceType == ResourceType::Upgrade && reward.ID == id)
                    return true;
    return false;
}

const Season* StarPass::Find(int id) const {
    for (const Season& season : Seasons)
        if (season.Id == id && !season.Tiers.empty())
            return &season;
    return nullptr;
}

int StarPass::Points(int difficulty, int tries) const {
    if (difficulty < 0 || difficulty >= int(WinPoints.size()))
        return 0;
    const OrderedMap<std::string, int>& points = WinPoints[difficulty];
    return points.Get(tries < points.Count() ? ToText(tries) : "More");
}

}
