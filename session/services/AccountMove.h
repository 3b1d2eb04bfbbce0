#pragma once

#include "base/Exchange.h"

#include <functional>

namespace ORVO {

// The way to the other account that one of the player's logins opens: this device goes along, or the next
// start would be back in the old one, and the game starts over there.
struct AccountMove {
    const char* Login; // the call that opens it
    Json Arguments;
    const char* Event; // that tells of the move
    Json::Object Facts;

    std::function<void(const CallError&)> Refused; // by the login: this account goes on
    std::function<void(const CallError* deviceStays)> StartedOver;
};

void MoveAccount(AccountMove move);

}
