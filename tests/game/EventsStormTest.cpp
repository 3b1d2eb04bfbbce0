/*
 * Plays the game by itself for up to 28 virtual days, against a backend that runs in the same
 * process, and looks at what the player has reached after each day. The asset folders are copied
 * first, and the level limits in the copies are lowered before the backend reads them. Each day
 * waits for a level to be won, notes the progress in events and season, moves the clock on, logs
 * in anew and compares the player with the stored one. The highest progress is judged after the
 * last day. The backend lives in an inner block and has to be disconnected before that block ends.
 */
#include "tests/backend/BackendFixture.h"
#include "tests/session/SamePlayer.h"

#include "base/ReadFile.h"
#include "base/Text.h"
#include "game/AutoPlayer.h"
#include "game/Game.h"
#include "platform/Busy.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/Files.h"
#include "platform/Http.h"
#include "platform/Scenes.h"
#include "platform/services/Device.h"
#include "platform/services/GameBackend.h"
#include "session/BackendQueue.h"

#include <cstdlib>
#include <fstream>
#include <map>
#include <regex>

using namespace ORVO;

// The game plays itself, a level or two each day. The events begin early for it, so that all of them come in
// time. WEEKS_SHOTS=DIR saves pictures.
TEST(EventsStorm, FourWeeksBringEachOfThem) {
    // In milliseconds: 20829 whole days after the epoch, which was a Thursday. 20829 leaves 4 when
    // divided by 7, so this is midnight UTC on a Monday.
    constexpr std::int64_t monday = 1799625600000;
    Clock::MakeVirtual(monday);
    TemporaryFolder folder, assets;
    for (const char* part : {"data", "story", "levels"})
        std::filesystem::copy("assets/" + std::string(part), assets / part,
                              std::filesystem::copy_options::recursive);
    const std::string calendar = assets / "data/Events.json";
    // Each limit in the calendar becomes 3, whatever number stood there. Only the copy in the
    // temporary folder is written, so other tests still find the real values.
    std::string early =
        std::regex_replace(ReadFile(calendar), std::regex("\"MinLevel\": \\d+"), "\"MinLevel\": 3");
    early = Replace(early, "\"Amount\": 40", "\"Amount\": 10"); // of the cup's gate, for a level a day
    std::ofstream(calendar) << early;
    const std::string seasons = assets / "data/StarPass.json";
    const std::string soon =
        std::regex_replace(ReadFile(seasons), std::regex("\"UnlockLevel\": \\d+"), "\"UnlockLevel\": 3");
    std::ofstream(seasons) << soon;

    const char* shots = std::getenv("WEEKS_SHOTS");
    Engine::Open({.DataFolder = folder.Path(),
                  .Headless = true,
                  .Pictures = shots != nullptr,
                  .Seed = 1,
                  .ShotsFolder = shots ? shots : ""});
    std::string log;
    {
        // What the backend has to say is gathered in the log, which must still be empty at the
        // end.
        LocalBackend backend(
            {Files::Folder(), assets.Path(), [&](const std::string& line) { log += line + "\n"; }});
        Device& device = Device::Get();
        device.SetUniqueId(backend.RepairDeviceId(device.UniqueId()));
        GameBackend::Connect(&backend);
        Http::Serve(LocalBackend::Host, backend.DirectFunctions());
        Game::Start({.Seed = 1, .Auto = true});

        std::map<LiveOpsEventType, int> most; // how far the player has come in each
        // A reference to the one instance, so each later read sees the player as it is by then.
        const Player& player = Player::Instance;
        int lastWin = 0, stars = 0, collected = 0;
        // The first failure ends the loop after its day, as the days that follow would only repeat
        // it.
        for (int day = 0; day < 28 && !testing::Test::HasFailure(); ++day) {
            SCOPED_TRACE("day " + ToText(day) + " in " + Scenes::ActiveName());
            // Some levels take more lives than a day has.
            const int level = player.CurrentLevel;
            // From level 5 this waits for level 6; from level 0 or 1 it waits for level 2. Running
            // out of time is no failure yet, it only leaves the last win where it was.
            if (Engine::RunUntil([&] { return player.CurrentLevel > std::max(level, 1); }, 900))
                lastWin = day;
            // Three days without a win are allowed. After a win on day 5, day 8 still passes and
            // day 9 fails.
            EXPECT_LT(day - lastWin, 4)
                << "stuck at level " << level << " with " << player.Lives.GetRealValue() << " lives";
            EXPECT_TRUE(Engine::RunUntil([] { return Scenes::ActiveName() == "World Environment"; }, 200));
            Engine::RunFor(4);
            // Events come and go within the weeks, so the highest tier is kept for each type. A
            // type that never came reads as 0 below, and fails there.
            for (const PlayerEvent& event : player.Match3Events.Events)
                most[event.LiveOpsEvent.EventType] =
                    std::max(most[event.LiveOpsEvent.EventType], event.GetCurrentTierIndex());
            stars = std::max(stars, player.StarPassState.Progress);
            collected = std::max(collected, player.StarPassState.RewardClaimedStates.Count());
            EXPECT_TRUE(player.CurrentLevel < 4 || !player.Match3Events.Events.empty());

            // The clock moves before the login, so that the login already belongs to the new day.
            Clock::Advance(24 * 3600);
            BackendSession::ForceNewLogin = true;
            BackendSession::ReSync();
            EXPECT_TRUE(Engine::RunUntil([] { return BackendSession::Synced; }, 60));
            ExpectSamePlayer(backend.Stored(BackendSession::PlayerId).Player, 1000);
        }
        using enum LiveOpsEventType;
        for (LiveOpsEventType type : {Grower, Stacker, Shuffle, FirstTry, Leaderboard})
            EXPECT_GT(most[type], 0) << int(type);
        EXPECT_GT(stars, 6);
        EXPECT_GT(collected, 1);
        EXPECT_TRUE(player.StarPassState.LastSeasonUnclaimedRewards.empty());
        EXPECT_FALSE(player.StarPassState.LastChanceBought);
        EXPECT_EQ(log, "");
        EXPECT_EQ(Log::Errors(), 0);
        // The backend dies with this block, but the engine is closed only after it. Nothing may
        // point to the backend by then.
        GameBackend::Connect(nullptr);
        Http::Serve(LocalBackend::Host, nullptr);
    }
    Engine::Close();
}
