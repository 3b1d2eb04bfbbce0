#pragma once

#include "base/Json.h"

#include <functional>
#include <string>

namespace ORVO {

// "levels/Level_2.json": reports carry it, and they don't say where the player's files lie.
std::string AssetName(const std::string& path);

// A file that designers edit. Errors name it, and the field.
Json ReadAsset(const std::string& path);

// What of it can be read: see `ReadWhatFits`. Returns what can't.
std::vector<std::string> ReadAssetParts(const std::string& path,
                                        const std::function<void(const Json&)>& read);

template<class Record> void ReadAsset(const std::string& path, Record& record) {
    Json json = ReadAsset(path);
    try {
        FromJson(json, record);
    } catch (const Error& error) {
        throw Error(AssetName(path) + ": " + error.what());
    }
}

}
