#pragma once

#include "base/Json.h"

// What the files of this folder share about the session, and nobody else needs.
namespace ORVO::BackendSession {

// With these anybody could play in the player's name: never in a log, a file or a report.
struct SessionSecrets {
    std::string Ticket;
    std::string EntityToken;
};
extern SessionSecrets Secrets;

void SetServerTime(std::int64_t now);
void SetCurrentLevel(const Json& level);
// The player belongs to another environment of the backend, and the game starts over there. False when they
// are there already.
bool SwitchTitle(const std::string& titleId);

}
