#pragma once

#include "base/Json.h"
#include "platform/services/Door.h"

#include <string>

namespace ORVO {

// Counts what players do. The stand-in writes a log on this machine only.
class Analytics : public Door<Analytics> {
public:
    virtual void Event(const std::string& name, const Json& parameters) = 0; // up to 25, once it is ready
    virtual void ShortEvent(const std::string& name, const Json& parameters) = 0; // up to 10, at any time
    static std::unique_ptr<Analytics> MakeStandIn();
};

// Keeps what helps to understand a crash: log lines, keys, errors that ended nothing. The stand-in
// writes to the game's own log.
class CrashReporter : public Door<CrashReporter> {
public:
    virtual void Log(const std::string& line) = 0;
    virtual void SetKey(const std::string& key, const std::string& value) = 0;
    virtual void SetUserId(const std::string& id) = 0;
    virtual void Report(const std::string& error) = 0;
    static std::unique_ptr<CrashReporter> MakeStandIn();
};

}
