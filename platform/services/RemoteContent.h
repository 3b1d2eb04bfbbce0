#pragma once

#include "platform/Ref.h"
#include "platform/services/Door.h"

#include <cstdint>
#include <functional>
#include <string>

namespace ORVO {

// Packages that are fetched later. The stand-in has them in local folders, so there is nothing to download.
class RemoteContent : public Door<RemoteContent> {
public:
    virtual void Initialise(Ref<const Tracked> owner, std::function<void(bool)> answer) = 0;
    virtual void SizeOf(Ref<const Tracked> owner, const std::string& label,
                        std::function<void(std::int64_t bytes)> answer) = 0;
    virtual void Download(Ref<const Tracked> owner, const std::string& label,
                          std::function<void(float)> progress, std::function<void(bool)> answer) = 0;
    // The text of an asset, by its address; "" when there is none.
    virtual void Load(Ref<const Tracked> owner, const std::string& address,
                      std::function<void(const std::string&)> answer) = 0;
    virtual void Release(const std::string& address) = 0;
    static std::unique_ptr<RemoteContent> MakeStandIn();
};

}
