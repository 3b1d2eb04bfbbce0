#pragma once

#include "player/calls/AccountCalls.h"

namespace ORVO {

// Fetches everything about player and title in one call, and loads it.
namespace LoginManager {

extern DirectFunctionSettings Settings;

void PerformDirectFunctionLogin(int retries);
void Cancel(); // what is still on its way doesn't count any more

}

}
