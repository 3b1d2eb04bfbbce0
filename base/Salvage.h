#pragma once

#include "base/Json.h"

#include <functional>

namespace ORVO {

// What a value costs that doesn't fit, like a text in place of a number.
enum class Cost {
    Value, // itself: the field stays as it was
    Entry  // the whole entry of a list that holds it: half a reward, or an article without its price, is none
};

// Reads what can be read. `read` is called with less and less, and has to begin anew each time, until it
// throws no more. Returns what didn't fit, like "Goals[2].Needed is a text in place of a number". Where
// nothing fits, the error is thrown on.
std::vector<std::string> ReadWhatFits(Json json, Cost cost, const std::function<void(const Json&)>& read);

}
