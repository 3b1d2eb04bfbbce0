#include "backend/Assets.h"

#include "base/ReadFile.h"

namespace ORVO {

Json ReadAsset(const std::string& path) {
    std::string reason;
    if (std::optional<Json> json = Json::Parse(ReadFile(path), &reason))
        return std::move(*json);
    throw Error(path + ": " + reason);
}

}
