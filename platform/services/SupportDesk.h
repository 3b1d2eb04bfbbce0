#pragma once

#include "base/Json.h"
#include "platform/Ref.h"
#include "platform/services/Door.h"

#include <functional>
#include <string>

namespace ORVO {

// Help for players. The stand-in has no unread messages; opening it shows a short notice.
class SupportDesk : public Door<SupportDesk> {
public:
    struct Listener {
        std::function<void()> Closed;                        // the desk's screen
        std::function<void(const std::string&)> PlayerWrote; // a new conversation, or an answer
    };
    virtual void Install(Ref<const Tracked> owner, Listener listener) = 0;
    virtual void LogIn(const std::string& id, const std::string& name, const std::string& email) = 0;
    virtual void LogOut() = 0;
    virtual void UnreadCount(Ref<const Tracked> owner, std::function<void(const std::string&)> answer) = 0;
    virtual void OpenFaq(const Json& facts) = 0;
    virtual void OpenConversation(const Json& facts) = 0;
    virtual void HandlePush(const std::string& message) = 0;
    virtual void OnQuit() = 0;
    static std::unique_ptr<SupportDesk> MakeStandIn();
};

}
