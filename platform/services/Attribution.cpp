#include "platform/services/Attribution.h"

#include "base/Json.h"
#include "platform/Signal.h"
#include "platform/services/ServiceCalls.h"

namespace ORVO {

static std::string openedBy;

void Attribution::SetLink(const std::string& address) { openedBy = address; }

namespace {

class LocalAttribution final : public Attribution {
    void Start(Ref<const Tracked> newOwner, Receiver newReceiver) override {
        ServiceCalls::Note("Attribution.Start");
        owner = newOwner;
        receiver = std::move(newReceiver);
        if (openedBy.empty() || !receiver.AppOpen)
            return;
        Json data = Json::EmptyObject();
        data["link"] = std::exchange(openedBy, "");
        Post(owner, [answer = receiver.AppOpen, text = data.Dump()] { answer(text); });
    }
    void MakeStoreLink(const std::string& page) override {
        Post(owner, [answer = receiver.StoreLink, link = page + "?from=game"] { answer(link); });
    }
    void Event(const std::string& name, const std::string& json) override {
        ServiceCalls::Note("Attribution." + name, json);
    }

    Ref<const Tracked> owner;
    Receiver receiver;
};

}

std::unique_ptr<Attribution> Attribution::MakeStandIn() { return std::make_unique<LocalAttribution>(); }

}
