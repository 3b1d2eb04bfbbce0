/*
 * Reads JSON files and puts folder and file name before the problems it finds, so that a report
 * tells which file is meant.
 */
#include "backend/Assets.h"

#include "base/ReadFile.h"
#include "base/Salvage.h"

#include <filesystem>

namespace ORVO {

std::string AssetName(const std::string& path) {
    std::filesystem::path file = path;
    return file.parent_path().filename() / file.filename();
}

Json ReadAsset(const std::string& path) {
    if (!std::filesystem::exists(path))
        throw Error(AssetName(path) + ": there is no such file");
    // When Parse returns nothing, reason holds the cause, which goes into the Error below.
    std::string reason;
    if (std::optional<Json> json = Json::Parse(ReadFile(path), &reason))
        return std::move(*json);
    throw Error(AssetName(path) + ": " + reason);
}

std::vector<std::string> ReadAssetParts(const std::string& path,
                                        const std::function<void(const Json&)>& read) {
    // This stays outside the try block: errors from ReadAsset carry the name already and would get
    // it twice.
    Json json = ReadAsset(path);
    try {
        std::vector<std::string> problems = ReadWhatFits(std::move(json), Cost::Entry, read);
        for (std::string& problem : problems)
            problem = AssetName(path) + ": " + problem;
        return problems;
    } catch (const Error& error) {
        throw Error(AssetName(path) + ": " + error.what());
    }
}

}
