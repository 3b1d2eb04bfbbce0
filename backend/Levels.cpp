#include "backend/Levels.h"

#include "backend/Assets.h"
#include "player/Progress.h"

#include <algorithm>
#include <filesystem>

namespace ORVO {

Levels::Levels(const std::string& folder) {
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(folder, error))
        if (entry.path().extension() == ".json")
            files.push_back(entry.path().string());
    // Level_2 comes before Level_10.
    std::sort(files.begin(), files.end(), [](const std::string& a, const std::string& b) {
        return a.size() != b.size() ? a.size() < b.size() : a < b;
    });
    if (files.empty())
        throw Error("There are no levels in \"" + folder + "\"");
}

Json Levels::Get(int number) const {
    return ReadAsset(files[std::size_t(std::clamp(number, 1, Count()) - 1)]);
}

void Levels::Name(Progress& progress) const {
    Json level = Get(progress.CurrentLevel);
    progress.CurrentLevelName = level.At("Id").AsText();
    progress.CurrentLevelVersion = level.At("Version").AsInt();
}

}
