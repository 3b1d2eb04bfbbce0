#pragma once

#include "editor/organizer/LevelOrder.h"

namespace ORVO::LevelEditor {

// What the game brings at a place of the order, whatever level stands there: a tool, a booster, an event or
// a lesson.
struct Arrival {
    std::string Picture;
    std::string Words;
    std::string Problem; // why this level can't carry it; "" when it can
};
std::vector<Arrival> ArrivalsAt(const LevelOrder& order, int place);

// The first problem of the whole order, with its place; "" when there is none.
std::string FirstProblemOf(const LevelOrder& order);

}
