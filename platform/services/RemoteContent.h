#pragma once

#include "platform/Ref.h"
#include "platform/services/Door.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

namespace ORVO {

// Packages that are fetched later, each under a label. The stand-in finds them in a local folder that stands
// for the server; without one there is nothing to download.
class RemoteContent : public Door<RemoteContent> {
public:
    virtual bool HasServer() const = 0;
    virtual void Initialise(Ref<const Tracked> owner, std::function<void(bool)> answer) = 0;
    // What of it still has to be downloaded; none when that can't be learned. "default" is everything.
    virtual void SizeOf(Ref<const Tracked> owner, const std::string& label,
                        std::function<void(std::optional<std::int64_t> bytes)> answer) = 0;
    virtual void Download(Ref<const Tracked> owner, const std::string& label,
                          std::function<void(float)> progress, std::function<void(bool)> answer) = 0;
    // The text of an asset, or the bytes of a picture ("NAME.png"), by its address; "" when there is none.
    virtual void Load(Ref<const Tracked> owner, const std::string& address,
                      std::function<void(const std::string&)> answer) = 0;
    virtual void Release(const std::string& address) = 0;
    static constexpr const char* LabelsConfig = "AddressablesLabelsConfig"; // names all labels

    // A folder with one for each label, and the files in that.
    static std::unique_ptr<RemoteContent> From(std::string folder);
    static std::unique_ptr<RemoteContent> MakeStandIn() { return From(""); }
};

}
