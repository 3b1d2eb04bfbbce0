/*
 * Finds seasons that have tiers, and the points for a win.
 */
#include "app/profile/records/StarPass.h"

namespace ORVO {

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
    // With the keys "1", "2" and "More", Count() is 3: 2 tries read "2", 3 tries read "More".
    return points.Get(tries < points.Count() ? ToText(tries) : "More");
}

}
