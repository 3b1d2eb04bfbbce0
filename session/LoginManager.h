#pragma once

#include "base/Json.h"

namespace ORVO {

// Where the functions are served that answer without the line of reports, and under which names.
struct DirectFunctionSettings {
    std::string ServerUrl; // the function's name is appended as it stands
    OrderedMap<std::string, std::string> Overwrites;

    template<class Archive> void Fields(Archive& a) { a("ServerUrl", ServerUrl)("Overwrites", Overwrites); }
};

// Fetches everything about player and title in one call, and loads it.
namespace LoginManager {

extern DirectFunctionSettings Settings;

void PerformDirectFunctionLogin(int retries);
void Cancel(); // what is still on its way doesn't count any more

}

}
