/*
 * Takes the place of push messages and remote settings when there is no such service. Check, Fetch
 * and Activate all succeed through Yes, and the two listeners are noted but not kept, so they are
 * never called.
 */
#include "platform/services/RemoteSettings.h"

#include "platform/Signal.h"
#include "platform/services/ServiceCalls.h"

namespace ORVO {

namespace {

class NoSettings final : public RemoteSettings {
    void Check(Ref<const Tracked> owner, std::function<void(bool)> answer) override { Yes(owner, answer); }
    void OnToken(Ref<const Tracked>, std::function<void(const std::string&)>) override {
        ServiceCalls::Note("RemoteSettings.OnToken");
    }
    void OnMessage(Ref<const Tracked>, std::function<void(const Json&, bool)>) override {
        ServiceCalls::Note("RemoteSettings.OnMessage");
    }
    void Fetch(Ref<const Tracked> owner, std::function<void(bool)> answer) override { Yes(owner, answer); }
    void Activate(Ref<const Tracked> owner, std::function<void(bool)> answer) override { Yes(owner, answer); }
    std::string Value(const std::string&) const override { return ""; }

    static void Yes(Ref<const Tracked> owner, std::function<void(bool)> answer) {
        // Posted for the owner, so the caller gets its answer the same way as from a service that
        // takes time.
        Post(owner, [answer = std::move(answer)] { answer(true); });
    }
};

}

std::unique_ptr<RemoteSettings> RemoteSettings::MakeStandIn() { return std::make_unique<NoSettings>(); }

}
