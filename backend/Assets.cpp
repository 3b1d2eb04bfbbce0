#include "backend/Assets.h"

#include <fstream>
#include <sstream>

namespace ORVO {

Json ReadAsset(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::ostringstream text;
    if (!file || !(text << file.rdbuf()))
        throw Error("\"" + path + "\" can't be read");
    std::string reason;
    if (std::optional<Json> json = Json::Parse(text.str(), &reason))
        return std::move(*json);
    throw Error(path + ": " + reason);
}

}
