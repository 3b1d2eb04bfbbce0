#pragma once

#include "base/Json.h"

#include <deque>
#include <string>
#include <string_view>
#include <vector>

namespace ORVO {

// What the game asked of the services outside, as the stand-ins noted it down: for tests and for the
// developers' menu. Nothing in here leaves the machine, and no ticket or e-mail address gets in.
namespace ServiceCalls {

struct Entry {
    std::string Call; // "Store.Buy"
    Json Details;
};

void Note(const std::string& call, Json details = {}); // also a line of the log
const std::deque<Entry>& All();                        // the newest last; old ones are forgotten
std::vector<Json> Of(std::string_view call);
void Forget();

}

}
