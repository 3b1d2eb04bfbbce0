#pragma once

#include "backend/LocalBackend.h"
#include "base/Clock.h"

#include <filesystem>
#include <gtest/gtest.h>

namespace ORVO {

// A folder that goes with the test.
class TemporaryFolder {
public:
    TemporaryFolder() {
        // In memory where that is possible: the backend waits for the disk at each call.
        std::filesystem::path memory = "/dev/shm";
        std::string pattern =
            (exists(memory) ? memory : std::filesystem::temp_directory_path()) / "backendXXXXXX";
        path = mkdtemp(pattern.data());
    }
    ~TemporaryFolder() {
        std::error_code error;
        std::filesystem::remove_all(path, error);
    }
    TemporaryFolder(const TemporaryFolder&) = delete;
    std::string operator/(const char* name) const { return path + "/" + name; }
    const std::string& Path() const { return path; }

private:
    std::string path;
};

// The shipped title data and story with three tiny levels.
inline void MakeAssets(const std::string& folder) {
    std::filesystem::create_directory(folder);
    for (const char* part : {"/data", "/story"})
        std::filesystem::copy(std::string("assets") + part, folder + part,
                              std::filesystem::copy_options::recursive);
    std::filesystem::copy("tests/backend/levels", folder + "/levels");
}

// A player at the backend, who plays by the rules: a test that expects drift says so.
class BackendTest : public ::testing::Test {
protected:
    BackendTest() {
        Clock::MakeVirtual(1800000000000);
        MakeAssets(folder / "assets");
        Restart();
        LogIn();
    }
    void TearDown() override { EXPECT_EQ(TakeLog(), ""); }

    void Restart() {
        backend.reset();
        backend = std::make_unique<LocalBackend>(LocalBackend::Settings{
            folder / "data", folder / "assets", [this](const std::string& line) { log += line + "\n"; }});
    }

    Json LogIn(const std::string& device = "my device") {
        Json arguments =
            Json::ParseOrThrow(R"({"CreateAccount": true, "TitleKeys": ["DirectFunctionSettings"]})");
        arguments["DeviceId"] = device;
        CallReply reply = backend->Call(Endpoint::LoginWithDevice, arguments, "");
        EXPECT_FALSE(reply.Error);
        ticket = reply.Result["SessionTicket"].AsText();
        entityToken = reply.Result["EntityToken"]["Token"].AsText();
        player = reply.Result["PlayerId"].AsText();
        return reply.Result;
    }

    HttpRequest LoginRequest() const {
        Json envelope;
        envelope["CallerEntityProfile"]["Entity"]["Id"] = player;
        envelope["TitleAuthenticationContext"]["EntityToken"] = entityToken;
        envelope["SessionTicket"] = ticket;
        return {"POST", "https://backend.invalid/Login", {}, envelope.Dump()};
    }
    Json LoginData() {
        HttpResponse response = backend->DirectFunctions()(LoginRequest());
        EXPECT_EQ(response.Status, 200);
        return response.Status == 200 ? Json::ParseOrThrow(response.Body) : Json();
    }

    // The whole answer to a function. Each call has a request id of its own unless one is given.
    Json Execute(const std::string& function, Json parameters, std::int64_t request = 0) {
        parameters["req_id"] = request ? request : (lastRequest = std::max(lastRequest + 1, Clock::Utc()));
        Json arguments;
        arguments["FunctionName"] = function;
        arguments["FunctionParameter"] = std::move(parameters);
        CallReply reply = backend->Call(Endpoint::ExecuteFunction, arguments, ticket);
        EXPECT_FALSE(reply.Error) << function;
        return reply.Result;
    }
    // The result of a function that has to work.
    Json Call(const std::string& function, const char* parameters = "{}") {
        Json answer = Execute(function, Json::ParseOrThrow(parameters));
        EXPECT_EQ(answer.Find("Error"), nullptr) << answer.Dump();
        return answer["FunctionResult"];
    }

    PlayerRecords Stored() { return backend->Stored(player).Player; }

    Json PlayLevel(bool won, int coins = 50, const char* more = "{}") {
        Json parameters = Json::ParseOrThrow(
            R"({"booster_double_tap_last_level": 0, "color_booster_tiles_hit": 0, "spicy_level": 0})");
        parameters["level"] = Stored().CurrentLevel;
        parameters["won"] = won;
        parameters["coins_gained"] = won ? coins : 0;
        for (const char* booster : {"used_booster_1", "used_booster_2", "used_booster_3"})
            parameters[booster] = false;
        Json others = Json::ParseOrThrow(more);
        for (const Json::Member& member : others.Members())
            parameters[member.Name] = member.Value;
        for (const char* function : {"Level-LoadLevel", "Level-LevelStarted"})
            EXPECT_EQ(Execute(function, parameters).Find("Error"), nullptr);
        return Execute("Level-LevelPlayed", parameters)["FunctionResult"];
    }

    std::string TakeLog() { return std::exchange(log, ""); }

    TemporaryFolder folder;
    std::string log;
    std::unique_ptr<LocalBackend> backend;
    std::string ticket, entityToken, player;
    std::int64_t lastRequest = 0;
};

}
