#include "session/GameVersion.h"

#include "base/Text.h"
#include "platform/Engine.h"

#include <array>

namespace ORVO {

static bool ReadVersion(const std::string& text, std::array<int, 3>& version) {
    std::vector<std::string> parts = Split(text, '.');
    if (parts.size() < 3)
        return false;
    for (int i = 0; i < 3; ++i)
        if (!TryParseInt(parts[i], version[i]))
            return false;
    return true;
}

bool IsNewEnoughVersion(const std::string& version, const std::string& minimum) {
    std::array<int, 3> own{}, least{};
    if (ReadVersion(version, own) && ReadVersion(minimum, least))
        return own >= least;
    Log::Write("Versions that can't be compared: " + version + ", " + minimum);
    return true;
}

}
