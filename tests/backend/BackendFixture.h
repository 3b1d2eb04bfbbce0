#pragma once

#include "backend/Chance.h"
#include "backend/LocalBackend.h"
#include "backend/Title.h"
#include "base/Clock.h"
#include "player/calls/LevelCalls.h"
#include "player/calls/Login.h"
#include "tests/backend/OwnPrices.h"

#include <algorithm>
#include <filesystem>
#include <gtest/gtest.h>
#include <random>

namespace ORVO {

// A test that fails fails again.
inline std::mt19937 SameChances;
inline const bool DrawsTheSame = [] {
    Chance = [] { return std::uint32_t(SameChances()); };
    return true;
}();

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

// The shipped title data and story with three tiny levels. Seasons, events and prices stay as they are: tests
// know what runs on their days, and what it costs.
inline void MakeAssets(const std::string& folder) {
    std::filesystem::create_directory(folder);
    for (const char* part : {"/data", "/story"})
        std::filesystem::copy(std::string("assets") + part, folder + part,
                              std::filesystem::copy_options::recursive);
    for (const char* file : {"/Events.json", "/StarPass.json"})
        std::filesystem::copy_file(std::string("tests/backend/calendar") + file, folder + "/data" + file,
                                   std::filesystem::copy_options::overwrite_existing);
    KeepPrices(folder);
    std::filesystem::copy("tests/backend/levels", folder + "/levels");
}

// What designers have set, with these prices. Tests ask for it and count from there: another amount is no
// mistake.
inline const Title& Shipped() {
    static const Title title = [] {
        const TemporaryFolder folder;
        MakeAssets(folder / "assets");
        return Title(folder / "assets", 3);
    }();
    return title;
}
inline int PriceOf(const std::string& item) { return Shipped().ItemCatalog.Price(item); }
inline int CoinsIn(const std::string& bundle) {
    return Shipped().ItemCatalog.Find(bundle)->Bundle->BundledVirtualCurrencies.Get(Currency::Coins);
}
inline int AmountIn(const std::string& bundle, const std::string& item) {
    const std::vector<std::string>& items = Shipped().ItemCatalog.Find(bundle)->Bundle->BundledItems;
    return int(std::count(items.begin(), items.end(), item));
}

// Behind them come as many as a test plays, all like the third.
inline void AddLevels(const std::string& folder, int count) {
    const std::string levels = folder + "/levels/level_00";
    for (int number = 4; number <= count; ++number)
        std::filesystem::copy(levels + "03.json",
                              levels + (number < 10 ? "0" : "") + ToText(number) + ".json");
}

// A call as it travels, when it runs a function.
template<class Call> Json RunFunction(const Call& call, std::int64_t request, int attempt = 1) {
    Calls::ExecuteFunction::Mark mark{.Id = request, .Attempt = attempt};
    return ToJson(
        Calls::ExecuteFunction{.FunctionName = Call::Name, .FunctionParameter = mark.With(ToJson(call))});
}

// And back again: for a test that stands between game and backend. Without a name it runs none.
inline Calls::ExecuteFunction FunctionIn(const Json& arguments) {
    return arguments.IsObject() ? FromJson<Calls::ExecuteFunction>(arguments) : Calls::ExecuteFunction();
}

// The same call, from a second device.
inline Json OnAnotherDevice(const std::string& endpoint, const Json& arguments) {
    auto change = [&](auto call) {
        FromJson(arguments, call);
        call.DeviceId = "another device";
        return ToJson(call);
    };
    return endpoint == Endpoint::LoginWithDevice ? change(Calls::LoginWithDevice())
           : endpoint == Endpoint::LinkDevice    ? change(Calls::LinkDevice())
                                                 : arguments;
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

    // The game has three levels, unless a test needs to play on.
    void AddLevels(int count) {
        ORVO::AddLevels(folder / "assets", count);
        Restart();
        LogIn();
    }

    Calls::LoginAnswer LogIn(const std::string& device = "my device") {
        Calls::LoginWithDevice login{.DeviceId = device, .CreateAccount = true};
        CallReply reply = backend->Call(login.Name, ToJson(login), "");
        EXPECT_FALSE(reply.Error);
        auto answer = FromJson<Calls::LoginAnswer>(reply.Result);
        ticket = answer.SessionTicket;
        entityToken = answer.EntityToken.Token;
        player = answer.PlayerId;
        return answer;
    }

    HttpRequest LoginRequest() const {
        Calls::Login login;
        login.CallerEntityProfile.Entity.Id = player;
        login.TitleAuthenticationContext.EntityToken = entityToken;
        login.SessionTicket = ticket;
        return {"POST", std::string("https://backend.invalid/") + login.Name, {}, ToJson(login).Dump()};
    }
    Calls::Login::Answer LoginData() {
        HttpResponse response = backend->DirectFunctions()(LoginRequest());
        EXPECT_EQ(response.Status, 200);
        return response.Status == 200 ? FromJson<Calls::Login::Answer>(Json::ParseOrThrow(response.Body))
                                      : Calls::Login::Answer();
    }

    // The whole answer to a function. Each call has a request id of its own unless one is given.
    template<class Call>
    Calls::ExecuteFunction::Answer Execute(const Call& call, std::int64_t request = 0, int attempt = 1) {
        lastRequest = std::max(lastRequest + 1, Clock::Utc());
        CallReply reply = backend->Call(Endpoint::ExecuteFunction,
                                        RunFunction(call, request ? request : lastRequest, attempt), ticket);
        EXPECT_FALSE(reply.Error) << Call::Name;
        return FromJson<Calls::ExecuteFunction::Answer>(reply.Result);
    }
    // The result of a function that has to work.
    template<class Call> Json Run(const Call& call) {
        auto answer = Execute(call);
        EXPECT_FALSE(answer.Error) << Call::Name << ": " << answer.Error->Message;
        return answer.FunctionResult.value_or(Json());
    }

    PlayerRecords Stored() { return backend->Stored(player).Player; }
    int Coins() { return Stored().Coins.GetRealValue(); }
    // Whatever something costs.
    void HaveCoins(int needed) {
        for (int i = 0; Coins() < needed; ++i)
            backend->Deliver({"orvo.coins_1", "saved " + ToText(i), player});
    }

    Json PlayLevel(Calls::LevelPlayed level) {
        level.Level = Stored().CurrentLevel;
        Run(Calls::LoadLevel{level.Level});
        Run(Calls::LevelStarted{{.Level = level.Level, .UsedBoosters = level.UsedBoosters}});
        return Run(level);
    }
    Json PlayLevel(bool won, int coins = 50) {
        return PlayLevel({.Won = won, .CoinsGained = won ? coins : 0});
    }

    std::string TakeLog() { return std::exchange(log, ""); }

    TemporaryFolder folder;
    std::string log;
    std::unique_ptr<LocalBackend> backend;
    std::string ticket, entityToken, player;
    std::int64_t lastRequest = 0;
};

}
