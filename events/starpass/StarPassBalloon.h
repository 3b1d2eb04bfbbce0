#pragma once

#include "events/MedalBalloon.h"

namespace ORVO {

// Whether a win still brings stars: the season's ladder may be full.
bool StarsCount();

// How many stars this try can earn.
class StarPassBalloon : public MedalBalloon {
public:
    static StarPassBalloon& Build(SceneObject& bar);

    // In the first level of a season, and whenever there is more to earn than usual.
    void OnLevelStart(bool isHard);
};

}
