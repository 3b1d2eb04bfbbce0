#pragma once

#include "platform/SceneObject.h"

#include <string>

namespace ORVO {

// Invitations by link: whoever installs or opens the game through one becomes a friend of the player who
// sent it.
namespace FriendRequestManager {

void NativeShareFriendRequest();
void AcceptFriendRequestFromLink(const std::string& friendId); // as soon as the player is logged in

}

// Hears from the attribution service through which link the game was installed or opened.
class InvitationLinks : public Component {
public:
    void HandleFriendRequest(const std::string& rawResponse, bool deferredDeepLinking);

protected:
    void OnStart() override;
};

}
