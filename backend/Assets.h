#pragma once

#include "base/Json.h"

#include <string>

namespace ORVO {

// A file that designers edit. Errors name it, and the field.
Json ReadAsset(const std::string& path);

template<class Record> void ReadAsset(const std::string& path, Record& record) {
    Json json = ReadAsset(path);
    try {
        FromJson(json, record);
    } catch (const Error& error) {
        throw Error(path + ": " + error.what());
    }
}

}
