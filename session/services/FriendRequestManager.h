#pragma once

#include "platform/SceneObject.h"
#include "platform/Signal.h"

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

    // The game's own page in the store. The same service makes the link, so that it knows where a player came
    // from.
    static void OpenStore();
    static Signal<const std::string&> StoreLinkMade; // whoever can show a page does

protected:
    void OnStart() override;
};

}
