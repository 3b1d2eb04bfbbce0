#pragma once

#include "base/Json.h"
#include "platform/Signal.h"

#include <functional>

namespace ORVO {

// Logs the player in to the social network and links that to their account at the backend. The network
// remembers the login, the backend the link; each login of the game brings the two into line.
//
// Every call ends by running `done`, whatever came of it.
namespace SocialLogin {

using Done = std::function<void()>;

void Initialize(Done initialized); // nothing when it has been done before
bool IsLoggedIn();
void Connect(Done done);
void Logout(bool unlink, Done done);
void ProcessGameLogin(Done done); // at each login of the game

// When the social login belongs to another account: which one stays?
void MoveSocialLoginToCurrentAccount(Done done);
void MoveAccountToOtherAccountWithSocialLogin(Done done);

void SendGameRequest(const std::string& message, const std::string& title, Tracked& owner,
                     std::function<void(bool cancelled, const std::vector<std::string>& to)> answer);

// What the player has asked for didn't work out: the terms of the message, and of the button below it.
extern Signal<const std::string&, const std::string&> OnError;

// The other account, as the backend describes it, for the dialog that lets the player choose. It runs the
// callback when it is closed.
extern Signal<const Json&, Done> OnAccountConflict;

}

}
