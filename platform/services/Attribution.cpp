#include "platform/services/Attribution.h"

#include "base/Json.h"
#include "platform/Signal.h"
#include "platform/services/ServiceCalls.h"

namespace ORVO {

static std::string openedBy;

void Attribution::SetLink(const std::string& address) { openedBy = address; }

namespace {

class LocalAttribution final : public Attribution {
    void Start(Ref<const Tracked> owner, Receiver receiver) override {
        ServiceCalls::Note("Attribution.Start");
        if (openedBy.empty() || !receiver.AppOpen)
            return;
        Json data = Json::EmptyObject();
        data["link"] = std::exchange(openedBy, "");
        Post(owner, [answer = receiver.AppOpen, text = data.Dump()] { answer(text); });
    }
    void Event(const std::string& name, const std::string& json) override {
        ServiceCalls::Note("Attribution." + name, json);
    }
};

}

std::unique_ptr<Attribution> Attribution::MakeStandIn() { return std::make_unique<LocalAttribution>(); }

}
