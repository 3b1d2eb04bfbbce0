#pragma once

#include "match3/model/LevelView.h"

namespace ORVO {

// A level as the level service keeps it. The editor, its lists and a test play share one object.
struct LevelViewEditor {
    std::string id; // also the `Id` of its definition
    Match3::LevelView definition;
    int winRatio = 0; // planned share of won attempts, in percent
    bool balanced = false;
    bool balanceable = false;
    std::string error; // from the service, shown once

    template<class Archive> void Fields(Archive& a) {
        a("id", id)("definition", definition)("winRatio", winRatio)("balanced", balanced);
        a("balanceable", balanceable)("error", error);
    }
};

// A place in the order of levels that still waits for its level.
struct EmptyLevelSlot {
    std::string id; // "Empty_" and the place, from 0
    int winRatio = 0;
    std::vector<std::string> mechanics;

    template<class Archive> void Fields(Archive& a) {
        a("id", id)("winRatio", winRatio)("mechanics", mechanics);
    }
};

}
