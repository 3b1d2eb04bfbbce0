#pragma once

#include "base/Json.h"
#include "platform/Signal.h"

#include <functional>

namespace ORVO {

// Links the player's Apple identity to their account at the backend, on devices that know such a thing. Once
// linked, it opens the account on every other device.
//
// Every call ends by running `done`, whatever came of it.
namespace SignInWithAppleManager {

using Done = std::function<void()>;

bool IsAvailable();
bool IsConnected();
void Connect(Done done);
void Unlink(Done done);

// When the identity belongs to another account: which one stays?
void MoveIdentityToCurrentAccount(Done done);
void MoveToOtherAccount(Done done);

// As that of `SocialLogin`.
extern Signal<const Json&, Done> OnAccountConflict;

}

}
