#pragma once

#include "base/Json.h"

#include <functional>

namespace ORVO {

// Fetches everything that the game needs about player and title in one call.
namespace LoginManager {

void PerformDirectFunctionLogin(int retries);
void Cancel(); // what is on its way counts no more

}

// Where the login is served, and under which names.
struct DirectFunctionSettings {
    std::string ServerUrl; // the function's name is appended as it stands
    OrderedMap<std::string, std::string> Overwrites;

    template<class Archive> void Fields(Archive& a) { a("ServerUrl", ServerUrl)("Overwrites", Overwrites); }
};

}
