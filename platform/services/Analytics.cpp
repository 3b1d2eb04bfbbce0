/*
 * Records events, crash keys and user ids as notes of ServiceCalls, while log lines and reported
 * errors go to the engine's log.
 */
#include "platform/services/Analytics.h"

#include "platform/Engine.h"
#include "platform/services/ServiceCalls.h"

namespace ORVO {

namespace {

class LocalAnalytics final : public Analytics {
    void Event(const std::string& name, const Json& parameters) override {
        ServiceCalls::Note("Analytics." + name, parameters);
    }
    void ShortEvent(const std::string& name, const Json& parameters) override {
        // The prefix keeps the two sorts apart: an event "Start" is noted as "Analytics.Start", a
        // short one as "Analytics.Short.Start".
        ServiceCalls::Note("Analytics.Short." + name, parameters);
    }
};

class LocalCrashReporter final : public CrashReporter {
    void Log(const std::string& line) override { ORVO::Log::Write(line); }
    void SetKey(const std::string& key, const std::string& value) override {
        // The key becomes part of the note's name and the value its content.
        ServiceCalls::Note("CrashReporter." + key, value);
    }
    void SetUserId(const std::string& id) override { ServiceCalls::Note("CrashReporter.UserId", id); }
    void Report(const std::string& error) override { ORVO::Log::Error(error); }
};

}

std::unique_ptr<Analytics> Analytics::MakeStandIn() { return std::make_unique<LocalAnalytics>(); }
std::unique_ptr<CrashReporter> CrashReporter::MakeStandIn() { return std::make_unique<LocalCrashReporter>(); }

}
