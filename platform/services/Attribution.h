#pragma once

#include "platform/Ref.h"
#include "platform/services/Door.h"

#include <functional>
#include <string>

namespace ORVO {

// Where a player came from. The first four callbacks get JSON text. The stand-in hands a link that was given
// on the command line (`--link ADDRESS`) over as app-open data.
class Attribution : public Door<Attribution> {
public:
    struct Receiver {
        std::function<void(const std::string&)> Conversion, ConversionFailed, AppOpen, AppOpenFailed;
        std::function<void(const std::string&)> StoreLink; // no JSON, but the address that was asked for
    };
    virtual void Start(Ref<const Tracked> owner, Receiver receiver) = 0;
    // The store's page, with a mark that tells where the visitor comes from.
    virtual void MakeStoreLink(const std::string& page) = 0;
    virtual void Event(const std::string& name, const std::string& json) = 0;
    // By `main.cpp`, for the game that starts, or for the one that runs already on the same folder.
    static void SetLink(const std::string& address);
    static std::unique_ptr<Attribution> MakeStandIn();
};

}
