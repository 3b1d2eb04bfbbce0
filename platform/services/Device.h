#pragma once

#include "platform/Ref.h"
#include "platform/services/Door.h"

#include <functional>
#include <string>

namespace ORVO {

// The program and the machine that it runs on.
class Device : public Door<Device> {
public:
    virtual std::string Version() const = 0; // three integers
    virtual std::string ApplicationId() const = 0;
    virtual std::string Installer() const = 0;
    virtual bool IsDebugBuild() const = 0;
    virtual std::string StoreAddress() const = 0;

    virtual std::string Model() const = 0;
    virtual std::string UniqueId() = 0; // random, made at the first start, kept in a file of its own
    virtual void SetUniqueId(const std::string& id) = 0;
    virtual std::string System() const = 0;
    virtual std::string LanguageCode() const = 0;
    // Some devices ask the player before they give it away, once.
    virtual bool AsksAboutTracking() const = 0;
    virtual void AdvertisingId(Ref<const Tracked> owner, std::function<void(const std::string&)> answer) = 0;
    virtual void GoToBackground() = 0; // minimises the window

    virtual void OpenAddress(const std::string& address) = 0; // http and https only, never through a shell
    virtual void Share(const std::string& title, const std::string& subject, const std::string& text) = 0;
    virtual void CopyToClipboard(const std::string& text) = 0;
    static std::unique_ptr<Device> MakeStandIn();
};

// Whether a text holds a bad word of any list; a missing text is clean.
class BadWords : public Door<BadWords> {
public:
    virtual bool HasBadWord(const std::string& text) const = 0;
    static std::unique_ptr<BadWords> MakeStandIn();
};

}
