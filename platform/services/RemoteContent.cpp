#include "platform/services/RemoteContent.h"

#include "platform/Files.h"
#include "platform/Signal.h"
#include "platform/services/RemoteSettings.h"
#include "platform/services/ServiceCalls.h"

namespace ORVO {

namespace {

class LocalFolders final : public RemoteContent {
    void Initialise(Ref<const Tracked> owner, std::function<void(bool)> answer) override {
        Post(owner, [answer = std::move(answer)] { answer(true); });
    }
    void SizeOf(Ref<const Tracked> owner, const std::string& label,
                std::function<void(std::int64_t)> answer) override {
        ServiceCalls::Note("RemoteContent.SizeOf", label);
        Post(owner, [answer = std::move(answer)] { answer(0); });
    }
    void Download(Ref<const Tracked> owner, const std::string& label, std::function<void(float)> progress,
                  std::function<void(bool)> answer) override {
        ServiceCalls::Note("RemoteContent.Download", label);
        if (progress)
            Post(owner, [progress = std::move(progress)] { progress(1); });
        Post(owner, [answer = std::move(answer)] { answer(true); });
    }
    void Load(Ref<const Tracked> owner, const std::string& address,
              std::function<void(const std::string&)> answer) override {
        ServiceCalls::Note("RemoteContent.Load", address);
        std::string path = "content/" + address;
        Post(owner, [answer = std::move(answer), text = Assets::Exists(path) ? Assets::Read(path) : ""] {
            answer(text);
        });
    }
    void Release(const std::string& address) override {
        ServiceCalls::Note("RemoteContent.Release", address);
    }
};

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
        Post(owner, [answer = std::move(answer)] { answer(true); });
    }
};

}

std::unique_ptr<RemoteContent> RemoteContent::MakeStandIn() { return std::make_unique<LocalFolders>(); }
std::unique_ptr<RemoteSettings> RemoteSettings::MakeStandIn() { return std::make_unique<NoSettings>(); }

}
