#include "backend/Assets.h"

#include "base/ReadFile.h"

#include <filesystem>

namespace ORVO {

std::string AssetName(const std::string& path) {
    std::filesystem::path file = path;
    return file.parent_path().filename() / file.filename();
}

Json ReadAsset(const std::string& path) {
    if (!std::filesystem::exists(path))
        throw Error(AssetName(path) + ": there is no such file");
    std::string reason;
    if (std::optional<Json> json = Json::Parse(ReadFile(path), &reason))
        return std::move(*json);
    throw Error(AssetName(path) + ": " + reason);
}

}
