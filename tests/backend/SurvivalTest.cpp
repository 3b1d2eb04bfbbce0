#include "tests/backend/BackendFixture.h"

#include <fstream>
#include <random>
#include <sys/wait.h>
#include <unistd.h>

using namespace ORVO;

namespace {

struct Session {
    std::string Ticket, Player;
};

CallReply WinLevel(LocalBackend& backend, const Session& session, int level) {
    Json arguments = Json::ParseOrThrow(R"({"FunctionName": "Level-LevelPlayed", "FunctionParameter": {
        "won": true, "coins_gained": 50, "color_booster_tiles_hit": 0, "spicy_level": 0,
        "booster_double_tap_last_level": 0}})");
    arguments["FunctionParameter"]["level"] = level;
    arguments["FunctionParameter"]["req_id"] = 1000 + level;
    return backend.Call(Endpoint::ExecuteFunction, arguments, session.Ticket);
}

Session LogIn(LocalBackend& backend) {
    Json arguments = Json::ParseOrThrow(R"({"DeviceId": "my device", "CreateAccount": true})");
    Json login = backend.Call(Endpoint::LoginWithDevice, arguments, "").Result;
    return {login["SessionTicket"].AsText(), login["PlayerId"].AsText()};
}

// Wins level after level, and tells through the pipe which answer has arrived.
[[noreturn]] void PlayUntilKilled(const LocalBackend::Settings& settings, int pipe) {
    LocalBackend backend(settings);
    Session session = LogIn(backend);
    for (int level = backend.Stored(session.Player).Player.CurrentLevel;; ++level)
        if (WinLevel(backend, session, level).Error || write(pipe, &level, sizeof level) != sizeof level)
            _exit(1);
}

}

TEST(Survival, AKilledGameHasLostNothingThatWasAnswered) {
    TemporaryFolder folder;
    MakeAssets(folder / "assets");
    std::string log;
    LocalBackend::Settings settings{folder / "data", folder / "assets",
                                    [&](const std::string& line) { log += line + "\n"; }};
    std::mt19937 random(1);
    int won = 0;
    for (int round = 0; round < 25; ++round) {
        int ends[2];
        ASSERT_EQ(pipe(ends), 0);
        pid_t game = fork();
        if (game == 0)
            PlayUntilKilled(settings, ends[1]);
        close(ends[1]);
        // After a few answers, at any moment of the next call.
        for (int answers = int(random() % 5); answers > 0 && read(ends[0], &won, sizeof won) > 0; --answers)
            ;
        usleep(random() % 3000);
        kill(game, SIGKILL);
        waitpid(game, nullptr, 0);
        while (read(ends[0], &won, sizeof won) > 0)
            ;
        close(ends[0]);

        LocalBackend backend(settings);
        Session session = LogIn(backend);
        PlayerRecords player = backend.Stored(session.Player).Player;
        int booked = player.CurrentLevel - 1;
        EXPECT_TRUE(booked == won || booked == won + 1) << booked << " of " << won;
        EXPECT_EQ(player.Diamonds.GetRealValue(), booked); // all of a call, or nothing
        EXPECT_EQ(player.Coins.GetRealValue(), 1000 + 50 * booked);

        // The game sends again what wasn't answered; it counts once.
        ++won;
        EXPECT_FALSE(WinLevel(backend, session, won).Error);
        EXPECT_EQ(backend.Stored(session.Player).Player.CurrentLevel, won + 1);
    }
    EXPECT_EQ(log, "");
}

TEST(Survival, DamagedAccountsAreAClearError) {
    struct Case {
        const char* name;
        int from, length; // bytes that are overwritten; none: the file ends there
        const char* error;
    };
    for (const Case& c :
         {Case{"no database", 0, 100, "is damaged"}, Case{"a broken page", 4096, 4096, "is damaged"},
          Case{"cut off", 9000, 0, "is damaged"},
          Case{"newer", 60, 4, "was made by a newer version of the game"}}) {
        TemporaryFolder folder;
        MakeAssets(folder / "assets");
        LocalBackend::Settings settings{folder / "data", folder / "assets", {}};
        std::string file = folder / "data/backend.db";
        {
            LocalBackend backend(settings);
            LogIn(backend);
        }
        EXPECT_EQ(std::filesystem::status(file).permissions(),
                  std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
        if (c.length == 0)
            std::filesystem::resize_file(file, c.from);
        else {
            std::fstream stream(file, std::ios::in | std::ios::out | std::ios::binary);
            stream.seekp(c.from);
            stream << std::string(std::size_t(c.length), '\x55');
        }
        try {
            LocalBackend backend(settings);
            ADD_FAILURE() << c.name;
        } catch (const Error& error) {
            EXPECT_EQ(std::string(error.what()).find("The saved game \"" + file + "\" " + c.error), 0u)
                << c.name << ": " << error.what();
        }
    }
}
