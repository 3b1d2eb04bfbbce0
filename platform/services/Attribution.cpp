/*
 * Hands the link that opened the game to a receiver by way of a file. SetLink writes the address
 * there; from Start on, TakeLink looks for it about once a second, deletes the file and posts the
 * link to AppOpen as JSON.
 */
#include "platform/services/Attribution.h"

#include "base/Json.h"
#include "platform/Files.h"
#include "platform/Signal.h"
#include "platform/Tween.h"
#include "platform/services/ServiceCalls.h"

namespace ORVO {

static constexpr const char* LinkFile = "opened-by"; // the link, until the game has taken it

void Attribution::SetLink(const std::string& address) { Files::Write(LinkFile, address); }

namespace {

class LocalAttribution final : public Attribution {
    void Start(Ref<const Tracked> newOwner, Receiver newReceiver) override {
        ServiceCalls::Note("Attribution.Start");
        owner = newOwner;
        receiver = std::move(newReceiver);
        TakeLink();
    }
    // Also one that is opened while the game runs.
    void TakeLink() {
        // A second Start would otherwise leave two chains of checks running.
        watch.Kill();
        watch = After(self, 1, [this] { TakeLink(); });
        // Without a receiver for it the file stays, so the link isn't lost.
        if (!receiver.AppOpen || !Files::Exists(LinkFile))
            return;
        Json data = Json::EmptyObject();
        data["link"] = Files::Read(LinkFile);
        Files::Delete(LinkFile);
        // The function is copied, so the posted call doesn't reach back into this object.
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
    // Owns the repeated wait, whose call uses `this`, and goes together with this object.
    Tracked self;
    Tween watch;
};

}

std::unique_ptr<Attribution> Attribution::MakeStandIn() { return std::make_unique<LocalAttribution>(); }

}
