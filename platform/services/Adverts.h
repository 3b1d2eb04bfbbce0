#pragma once

#include "platform/Signal.h"
#include "platform/services/Door.h"

#include <functional>
#include <memory>
#include <string>

namespace ORVO {

// One showing of a rewarded advert. "Earned" comes before "closed".
class RewardedAdvert : public Tracked {
public:
    Signal<> Loaded;
    Signal<const std::string&> FailedToLoad, FailedToShow;
    Signal<> Opening, Earned, Closed;

    virtual void Load() = 0;
    virtual bool IsLoaded() const = 0;
    virtual void Show() = 0;
};

// The stand-in shows a short clip of our own with a close button.
class Adverts : public Door<Adverts> {
public:
    virtual void SetConsent(bool personal) = 0;
    virtual void Initialise(Ref<const Tracked> owner, std::function<void()> done) = 0;
    virtual std::unique_ptr<RewardedAdvert> Make(const std::string& unit) = 0;
    virtual void OpenTestSuite() = 0;
    static std::unique_ptr<Adverts> MakeStandIn();
};

}
