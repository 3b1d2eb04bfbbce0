/*
 * Hands out levels by their number as JSON, read from their files at each request, completed and
 * checked. An Error on the way is logged and becomes a null result, which callers have to expect;
 * only an empty folder at construction throws.
 */
#include "backend/Levels.h"

#include "backend/Assets.h"
#include "backend/Chance.h"
#include "match3/model/LevelText.h"
#include "player/Progress.h"

#include <algorithm>

namespace ORVO {

Levels::Levels(const std::string& path, std::function<void(const std::string&)> log)
    : folder(path), log(std::move(log)) {
    if (Count() == 0)
        throw Error("There are no levels in \"" + path + "\"");
}

int Levels::Count() const { return int(folder.GameFiles().size()); }

Json Levels::Get(int number) const {
    try {
        std::vector<std::string> files = folder.GameFiles();
        if (files.empty())
            throw Error("There are no levels");
        // Clamped to the list just fetched: with 120 files, 0 gives the first and 121 the last.
        const std::string& file = files[std::size_t(std::clamp(number, 1, int(files.size())) - 1)];
        Match3::LevelView level;
        ReadAsset(file, level); // names what is wrong with it
        Complete(level);
        try {
            CheckPlayed(level);
        } catch (const Error& error) {
            throw Error(AssetName(file) + ": " + error.what());
        }
        // Each attempt hides its things elsewhere, when there is a choice.
        if (level.Layouts.size() > 1)
            level.Layout = level.Layouts[Chance() % level.Layouts.size()].Grid;
        return ToJson(level);
    } catch (const Error& error) {
        log(error.what());
        return {};
    }
}

void Levels::Name(Progress& progress) const {
    // Past the last level this notes the last one's name, while CurrentLevel keeps its number.
    // Without a level the old name and version stay.
    Json level = Get(progress.CurrentLevel);
    if (level.IsNull())
        return;
    progress.CurrentLevelName = level.At("Id").AsText();
    progress.CurrentLevelVersion = level.At("Version").AsInt();
}

}
