/*
 * Stands in for a help desk: calls are noted in ServiceCalls, and opening the questions or a
 * conversation shows a notice with one button. When that is closed, the Closed callback from
 * Install is called. PlayerWrote is stored but never called, and the unread count is always "0".
 */
#include "platform/services/SupportDesk.h"

#include "platform/Signal.h"
#include "platform/services/ServiceCalls.h"
#include "platform/services/TestNotice.h"

namespace ORVO {

namespace {

class EmptyDesk final : public SupportDesk {
    void Install(Ref<const Tracked> newOwner, Listener newListener) override {
        ServiceCalls::Note("SupportDesk.Install");
        owner = newOwner;
        listener = std::move(newListener);
    }
    // Only the id is noted; the name and the e-mail address are left unnamed so that they stay out
    // of the log.
    void LogIn(const std::string& id, const std::string&, const std::string&) override {
        ServiceCalls::Note("SupportDesk.LogIn", id);
    }
    void LogOut() override { ServiceCalls::Note("SupportDesk.LogOut"); }
    void UnreadCount(Ref<const Tracked> owner, std::function<void(const std::string&)> answer) override {
        Post(owner, [answer = std::move(answer)] { answer("0"); });
    }
    void OpenFaq(const Json& facts) override { Open("SupportDesk.OpenFaq", facts); }
    void OpenConversation(const Json& facts) override { Open("SupportDesk.OpenConversation", facts); }
    void HandlePush(const std::string& message) override {
        ServiceCalls::Note("SupportDesk.HandlePush", message);
    }
    void OnQuit() override {}

    // Nobody can write on the notice.
    void Open(const char* call, const Json& facts) {
        ServiceCalls::Note(call, facts);
        // Owner and callback are copied here, so a later Install doesn't change whom this notice
        // reports to. Before any Install there is no callback, and closing does nothing more.
        TestNotice::Show({"STAND_IN/SUPPORT", {"STAND_IN/CLOSE"}, {}},
                         [owner = owner, closed = listener.Closed](int) {
                             if (owner && closed)
                                 closed();
                         });
    }

    Ref<const Tracked> owner;
    Listener listener;
};

}

std::unique_ptr<SupportDesk> SupportDesk::MakeStandIn() { return std::make_unique<EmptyDesk>(); }

}
