#pragma once

#include "base/Json.h"
#include "platform/Ref.h"
#include "platform/services/Door.h"

#include <functional>
#include <string>

namespace ORVO {

// Push messages and settings kept outside the game. The stand-in is ready at once, has no messages and
// empty values.
class RemoteSettings : public Door<RemoteSettings> {
public:
    virtual void Check(Ref<const Tracked> owner, std::function<void(bool ready)> answer) = 0;
    virtual void OnToken(Ref<const Tracked> owner, std::function<void(const std::string&)> call) = 0;
    // `opened`: the player came to the game by it.
    virtual void OnMessage(Ref<const Tracked> owner,
                           std::function<void(const Json& data, bool opened)> call) = 0;
    virtual void Fetch(Ref<const Tracked> owner, std::function<void(bool)> answer) = 0;
    virtual void Activate(Ref<const Tracked> owner, std::function<void(bool)> answer) = 0;
    virtual std::string Value(const std::string& key) const = 0;
    static std::unique_ptr<RemoteSettings> MakeStandIn();
};

}
