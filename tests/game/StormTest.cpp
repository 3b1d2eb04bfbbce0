/*
 * Plays the whole game headless in forked child processes, life after life on one data folder, and
 * checks that the player keeps what was theirs and can get on. A Life opens the engine on that
 * folder under a virtual clock and puts Weather between the game and a LocalBackend. One test
 * notes what the player could see before a life ends and compares it once the next has synced. The
 * other acts at random, has the last life recover and match the backend, and damages a file
 * between lives. Only files and an exit status pass from child to parent.
 */
#include "session/CurrentTitle.h"
#include "tests/backend/BackendFixture.h"
#include "tests/session/SamePlayer.h"
#include "tests/session/Weather.h"

#include "base/ReadFile.h"
#include "base/Text.h"
#include "game/AutoPlayer.h"
#include "game/Game.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/Busy.h"
#include "platform/Controls.h"
#include "platform/Engine.h"
#include "platform/Files.h"
#include "platform/Http.h"
#include "platform/Scenes.h"
#include "platform/scene/SceneTree.h"
#include "platform/services/Device.h"
#include "platform/services/GameBackend.h"
#include "platform/services/SocialNetwork.h"
#include "platform/services/Store.h"
#include "platform/services/TestNotice.h"
#include "session/BackendQueue.h"
#include "session/GameRoot.h"
#include "session/HouseDeeds.h"
#include "session/services/PurchaseManager.h"

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <sys/wait.h>
#include <unistd.h>

using namespace ORVO;

namespace {

// Both are in milliseconds, as Clock::MakeVirtual and Clock::Utc count, while Clock::Advance takes
// seconds: 3 * 3600 there is as long as 3 * Hour here.
constexpr std::int64_t FirstDay = 1800000000000;
constexpr std::int64_t Hour = 3600000;
// Differs from the 0 and 1 that InProcess gives for a child that passed or failed, and from the
// 1000 and up it gives for a signal, so a life that broke isn't taken for one cut short.
constexpr int Killed = 77; // how a life ends that was meant to end anywhere

// The end is missing, or some bytes are wrong.
void Damage(const std::string& file, SharedRandom& random) {
    // Draw leaves out its upper bound, so one call in three cuts the file to a shorter length,
    // possibly 0, and the others overwrite 1 to 49 bytes. The same place can be hit twice, and a
    // byte can get the value it had. The file needs at least one byte, because an index is drawn
    // from its size.
    std::string bytes = ReadFile(file);
    if (random.Draw(0, 3) == 0)
        bytes.resize(std::size_t(random.Draw(0, int(bytes.size()))));
    else
        for (int i = random.Draw(1, 50); i > 0; --i)
            bytes[std::size_t(random.Draw(0, int(bytes.size())))] = char(random.Draw(0, 256));
    std::ofstream(file, std::ios::binary) << bytes;
}

// One run of the whole game. The game plays itself, and somebody beside it does whatever comes to mind.
class Life {
public:
    // A begins of 0 asks for a drawn time; another value is the UTC millisecond at which the life
    // starts. Seed and number together seed the generator: life 2 of seed 3 gets 302, and up to
    // number 99 no life shares its value with one of another seed.
    Life(const std::string& folder, int seed, int number, std::int64_t begins = 0)
        : random(seed * 100 + number) {
        // Lives are four hours apart, and about half of them are shifted by up to 100 hours either
        // way, so time can run backwards from one life to the next. Life 2 starts 8 hours after
        // FirstDay, or with a shift of -50 hours 42 hours before it.
        const std::int64_t anyTime =
            FirstDay + number * 4 * Hour + random.Draw(0, 2) * random.Draw(-100, 100) * Hour;
        Clock::MakeVirtual(begins ? begins : anyTime);
        const char* shots = std::getenv("STORM_SHOTS");
        Engine::Open({.DataFolder = folder,
                      .Headless = true,
                      .Pictures = shots != nullptr,
                      .Seed = seed,
                      .ShotsFolder = shots ? shots + ("/" + ToText(number)) : ""});
        Log::ToTerminal(shots);
        auto note = [this](const std::string& line) {
            Log::Write("Backend: " + line);
            // Lines with "As ordered" go to the log but not into backendLog, which
            // ExpectNoComplaints wants empty.
            if (line.find("As ordered") == std::string::npos)
                backendLog += line + "\n";
        };
        backend =
            std::make_unique<LocalBackend>(LocalBackend::Settings{Files::Folder(), Assets::Folder(), note});
        weather = std::make_unique<Weather>(*backend, random);
        SameChances.seed(unsigned(seed * 100 + number));
        GameBackend::Use(nullptr); // what another test has left there is logged in elsewhere
        SocialNetwork::Use(nullptr);
        Store::Use(nullptr);
        Device& device = Device::Get();
        device.SetUniqueId(backend->RepairDeviceId(device.UniqueId()));
        GameBackend::Connect(weather.get());
        Http::Serve(LocalBackend::Host, weather->DirectFunctions());
        Game::Start({.Seed = seed + number, .Auto = true});
        Engine::Frame();
    }

    void PlayOn(double seconds) { Engine::RunFor(seconds); }

    void Storm(int steps) {
        weather->Storms = random.Draw(0, 3) * 3;
        // One limit holds for the whole storm, so some are hectic and some slow. With 51 the rest
        // after an act is 0 to 1 second; with 1 there is none.
        int longestRest = random.Draw(1, 100);
        while (steps-- > 0) {
            Act();
            Engine::RunFor(random.Draw(0, longestRest) / 50.0);
        }
        // Whoever has damaged the saved game leaves it mended: the next fault may hit its copy.
        Calls::LoginWithDevice login{.DeviceId = Device::Get().UniqueId()};
        // Goes to the backend itself, past Weather and Http, so neither a storm nor being offline
        // can keep this login from arriving.
        backend->Call(login.Name, ToJson(login), "");
    }

    // The window is closed, or the game killed, while something is being bought.
    void EndInPurchase() {
        Buy();
        if (Engine::RunUntil(TestNotice::IsOpen, 5)) // it is answered by itself
            Engine::RunUntil([] { return !TestNotice::IsOpen(); }, 5);
        // Zero to four more frames move the end to different points after the notice. When Close
        // isn't drawn, the engine is still open as the caller ends the process.
        for (int frames = random.Draw(0, 5); frames > 0; --frames)
            Engine::Frame();
        if (random.Draw(0, 2))
            Engine::Close();
    }

    // Trouble is over: whoever plays on gets on.
    void Calm() {
        Input::Release();
        Http::SetOffline(false);
        weather->Storms = 0;
        Clock::Advance(3 * 3600); // the lives are back
        // -1 means that there is no baseline yet. The first look at a synced session sets it and
        // returns false, since now can't be greater than itself, so only progress made after that
        // counts.
        int before = -1;
        auto getsOn = [&] {
            if (!BackendSession::Synced)
                return false;
            if (Player::Instance.CurrentLevel > CurrentTitle().AmountOfLevels)
                return true; // there is no more to do
            int now = Progress();
            if (before < 0)
                before = now;
            return now > before;
        };
        EXPECT_TRUE(Engine::RunUntil(getsOn, 1200)) << "stuck in " << Where();
    }

    // Starts over, and finds everything as the backend has it and nothing held by what has gone.
    void Compare() {
        // What a scene of the story changes is told when it has ended, and a chapter begins with one by
        // itself.
        AutoPlayer& player = *Scenes::First<AutoPlayer>();
        // The game must stand in the house with no scene of the story holding it before anything
        // is compared. The five seconds without the auto player give a scene that begins by itself
        // time to start; if one has locked the state by then, the player is switched on again to
        // get through it.
        do {
            player.SetEnabled(true);
            ASSERT_TRUE(Engine::RunUntil(
                [] { return Scenes::ActiveName() == "World Environment" && !HouseDeeds::GetLockedState(); },
                600))
                << Where();
            player.SetEnabled(false);
            Engine::RunFor(5);
        } while (HouseDeeds::GetLockedState());
        // Changes still in the queue haven't reached the backend, so comparing before it is empty
        // would find differences that are only late.
        ASSERT_TRUE(Engine::RunUntil([] { return BackendQueue::IsQueueEmpty(); }, 120));
        ExpectSamePlayer(backend->Stored(BackendSession::PlayerId).Player, 120000);
        // The first comparison covers what the game holds after playing, the second what it holds
        // after a fresh login. ReSync is followed by a second of play before Synced is asked for,
        // so that the value left from the old session isn't taken for the new one.
        BackendSession::ForceNewLogin = true;
        BackendSession::ReSync();
        Engine::RunFor(1);
        ASSERT_TRUE(Engine::RunUntil([] { return BackendSession::Synced; }, 60)) << Where();
        Engine::RunFor(5);
        ExpectSamePlayer(backend->Stored(BackendSession::PlayerId).Player, 1000);
        EXPECT_EQ(BusyCounter::AllHolders(), std::vector<std::string>());
        if (Files::Exists("store.json")) {
            EXPECT_TRUE(Json::ParseOrThrow(Files::Read("store.json")).Items().empty())
                << "paid, and never brought";
        }
    }

    void ExpectNoComplaints() {
        EXPECT_EQ(backendLog, "") << Lines();
        EXPECT_EQ(Log::Errors(), 0) << Lines();
    }

private:
    // One roll of 0 to 99 picks the act, and each branch takes what lies below its limit and above
    // the one before: 62 drags, 77 holds for 1 to 3 seconds, 93 damages the database. Inserting a
    // branch or moving a limit changes what the seeds play.
    void Act() {
        // Braces evaluate their elements from left to right, so x is drawn before y with every
        // compiler. Function arguments have no such order, and a seed could then play differently.
        Vec2 where{float(random.Draw(0, 1280)), float(random.Draw(0, 720))};
        int what = random.Draw(0, 100);
        // With a text field focused, odd rolls type and even ones still go through the list below,
        // so the field can also be left or covered in the middle of typing.
        if (TextField::Focused() && what % 2)
            TypeAnything();
        else if (what < 30)
            Input::Tap(where);
        else if (what < 60)
            PressAnyButton();
        else if (what < 75) {
            Input::Press(where);
            Engine::RunFor(0.1);
            Input::MoveTo(where + Vec2{float(random.Draw(-200, 200)), float(random.Draw(-200, 200))});
            Engine::RunFor(0.1);
            Input::Release();
        } else if (what < 80) {
            Input::Press(where);
            Engine::RunFor(random.Draw(1, 4));
            Input::Release();
        } else if (what < 88)
            Input::PressKey(Key::Escape);
        else if (what < 90)
            Http::SetOffline(!Http::IsOffline());
        else if (what < 91)
            JumpClock();
        else if (what < 92) { // as after a long pause
            Clock::Advance(random.Draw(1, 3) * 3600);
            BackendSession::ForceNewLogin = random.Draw(0, 2) == 0;
            BackendSession::ReSync();
        } else if (what < 93) { // the session has ended, with the game and its reports under way
            BackendSession::ForceNewLogin = true;
            BackendSession::Login(2);
        } else if (what < 94)
            Damage(Files::Folder() + "/backend.db", random);
        else if (what < 95)
            Buy();
        else
            Engine::RunFor(random.Draw(1, 20));
    }

    static void Buy() {
        // Does nothing before the session is synced or while there is no PurchaseManager, so
        // callers can't count on a purchase having begun. The result is ignored; what counts is
        // the state left behind.
        if (BackendSession::Synced && PurchaseManager::Instance)
            PurchaseManager::Instance->InitiatePurchase("orvo.coins_1", "storm", *GameRoot::Instance,
                                                        [](bool) {});
    }

    // Somebody sets the machine's clock, or lets it sleep for more than a week.
    void JumpClock() {
        if (random.Draw(0, 3) == 0)
            Clock::Advance(8 * 24 * 3600);
        else
            Clock::MakeVirtual(Clock::Utc() + random.Draw(-100, 100) * Hour);
    }

    // Letters of many scripts, signs that join others, and bytes that are no letters.
    void TypeAnything() {
        // Adjacent literals are joined before Split sees them, so "<" and "b>" make the single
        // piece "<b>". A piece can't contain '|', as that separates them. Some pieces aren't valid
        // UTF-8, for instance the byte 0xff, which never occurs in it.
        static const std::vector<std::string> pieces =
            Split("Anna|ß|Жук|שָלוֹם|علي|क्षा|山田|한글|👩‍🚀|"
                  "\xed\xa0\xbd\xed\xb8\x80|\xff|\xc3|{[PLAYER]}|<"
                  "b>"
                  "|"
                  "\n| |'; --|\u202e",
                  '|');
        for (int i = random.Draw(1, 6); i > 0; --i)
            Input::Type(DrawFrom(random, pieces));
        if (random.Draw(0, 2) == 0)
            Input::PressKey(Key::Enter);
    }

    void PressAnyButton() {
        std::vector<Button*> buttons;
        for (Button* button : Scenes::All<Button>(true))
            if (button->CanBeClicked())
                buttons.push_back(button);
        // On some frames no button can be clicked, and then there is nothing to draw from.
        if (!buttons.empty())
            AutoPlayer::Tap(&DrawFrom(random, buttons)->Object());
    }

    // Levels won and tasks done.
    static int Progress() {
        int done = Player::Instance.CurrentLevel;
        for (const auto& [id, task] : Player::Instance.Story.StoryTaskProgress)
            done += task.StepProgress + task.IsDone();
        return done + 1000 * Player::Instance.CurrentChapter();
    }

    static std::string Where() {
        std::string text = Scenes::ActiveName() + ", level " + ToText(Player::Instance.CurrentLevel) +
                           ", lives " + ToText(Player::Instance.GetRealLives()) + ", diamonds " +
                           ToText(Player::Instance.Diamonds.GetRealValue()) + "\nheld:";
        for (const std::string& holder : BusyCounter::AllHolders())
            text += " " + holder + ";";
        text += "\nbuttons:";
        for (Button* button : Scenes::All<Button>(true))
            if (button->CanBeClicked())
                text += " " + button->Object().Name;
        return text + "\n" + Lines();
    }
    static std::string Lines() {
        std::string lines;
        for (const std::string& line : Log::Recent())
            lines += line + "\n";
        return lines;
    }

    // Members are destroyed in reverse order, so weather goes before the backend and the generator
    // it was given. Keep it declared after both.
    SharedRandom random;
    std::unique_ptr<LocalBackend> backend;
    std::unique_ptr<Weather> weather;
    std::string backendLog;
};

// What is stored of the player, as the next start finds it.
std::string House(const std::string& data) {
    // The log is part of the result: a line that is logged for only one of two folders makes them
    // differ, even if the player is the same. It is declared before the backend, whose callback
    // writes to it.
    std::string log;
    LocalBackend backend({data, Assets::Folder(), [&](const std::string& line) { log += line; }});
    std::string device = backend.RepairDeviceId(
        std::filesystem::exists(data + "/device-id") ? ReadFile(data + "/device-id").substr(0, 32) : "none");
    Calls::LoginWithDevice login{.DeviceId = device};
    CallReply reply = backend.Call(login.Name, ToJson(login), "");
    if (reply.Error)
        return reply.Error->Message + log;
    PlayerRecords player = backend.Stored(FromJson<Calls::LoginAnswer>(reply.Result).PlayerId).Player;
    return ToJson(player.Story).Dump() + ToText(player.CurrentLevel) + " " +
           ToText(player.Coins.GetRealValue()) + log;
}

// A disk that fails hits one of the files.
void DamageOne(const std::string& data, SharedRandom& random) {
    std::vector<std::string> files;
    for (const auto& entry : std::filesystem::directory_iterator(data))
        if (entry.is_regular_file() && entry.file_size() > 0)
            files.push_back(entry.path().string());
    // A directory is listed in no particular order. Sorting lets the same seed hit the same file
    // again.
    std::sort(files.begin(), files.end());
    Damage(DrawFrom(random, files), random);
}

// What the player has seen to be theirs.
Json Theirs() {
    const Player& player = Player::Instance;
    Json json;
    json["Name"] = player.GetPlayerName().value_or("");
    json["Lessons"] = ToJson(player.TutorialTags);
    std::vector<int> done;
    for (const auto& [id, task] : player.Story.StoryTaskProgress)
        if (task.State >= StoryTaskState::Finished)
            done.push_back(id);
    if (!done.empty()) // who leaves during the intro of a chapter sees it again
        json["Tasks"] = player.Story.CurrentChapter + ToJson(done).Dump();
    // While such a scene holds the house, its repairs and looks are left out, and ExpectAllOf then
    // has nothing to compare them with.
    if (!HouseDeeds::GetLockedState()) { // a scene of the story that isn't done plays again
        json["Repairs"] = ToJson(player.WorldState.FixGroupStates);
        json["Looks"] = ToJson(player.WorldState.UpgradeGroupStates);
    }
    const Match3::Match3Game* game = Match3::Match3Game::Instance.Get();
    const bool isWinning =
        game && game->AllGoalsCompleted() && game->Visit->CurrentLevel == player.CurrentLevel;
    json["Rewards of season " + ToText(player.StarPassState.CurrentSeasonId)] =
        ToJson(player.StarPassState.RewardClaimedStates);
    // A level that is won but not yet counted is shown as the next one: with all goals of level 7
    // completed this gives 8, which the next start has to reach. Coins, diamonds and tools are
    // still open at that moment and are left out.
    json["Level"] = player.CurrentLevel + isWinning;
    if (isWinning) // the next start counts its coins
        return json;
    json["Coins"] = player.Coins.GetRealValue();
    // Diamonds set aside in PaidForTask are still the player's, so the sum stays the same whether
    // or not they have been moved there.
    json["Diamonds"] = player.Diamonds.GetRealValue() + player.PaidForTask;
    json["Tools"] = ToJson(player.BoosterAmount).Dump() + ToJson(player.PowerAmount).Dump();
    return json;
}

// Each life is a process of its own, so that killing it is what it says.
int InProcess(const std::function<void()>& play) {
    // The child inherits a copy of the output buffers. Without this flush, text waiting in them
    // would be printed by both processes.
    std::fflush(nullptr);
    pid_t child = fork();
    if (child == 0) {
        try {
            play();
        } catch (const std::exception& error) { // the tests go on in the parent only
            ADD_FAILURE() << error.what();
        }
        // _exit doesn't flush the streams or run exit handlers, so the child's messages have to be
        // written out first. The parent learns of failed expectations only through the exit
        // status.
        std::fflush(nullptr);
        _exit(testing::Test::HasFailure() ? 1 : 0);
    }
    int status = 0;
    waitpid(child, &status, 0);
    // An exit status is at most 255, so adding 1000 keeps signals apart from it: a segmentation
    // fault, signal 11, gives 1011.
    return WIFEXITED(status) ? WEXITSTATUS(status) : 1000 + WTERMSIG(status);
}

}

// A game that always ends too early. STORM_SEEDS=1-50 tries many moments, and STORM_LIVES=60 goes on for a
// month.
class GameEnds : public testing::TestWithParam<int> {
protected:
    static void ExpectAllOf(const Json& theirs, const std::string& ended) {
        // Goes by what was shown earlier, so members that are new now aren't looked at. One that
        // Theirs leaves out this time is compared with its own old value and passes.
        const Json now = Theirs();
        for (const Json::Member& shown : theirs.Members()) {
            const Json* value = now.Find(shown.Name); // none when its season is over
            std::string there = (value ? *value : shown.Value).Dump(), before = shown.Value.Dump();
            // Lessons may be added but not lost. The closing bracket is cut off before comparing,
            // so a list [1,2] that has become [1,2,3] still begins with "[1,2" and passes.
            if (shown.Name == "Lessons" && there.starts_with(before.substr(0, before.size() - 1)))
                continue; // a wait that is over by now explains itself no longer
            EXPECT_EQ(there, before) << shown.Name << ", " << ended;
        }
    }
    // The phone lies there until the next day, with the game open.
    static void Rest() {
        SceneTree::Get().Pause(true);
        Clock::Advance(24 * 3600);
        SceneTree::Get().Pause(false);
        ASSERT_TRUE(Engine::RunUntil([] { return BackendSession::Synced; }, 60));
    }
};

TEST_P(GameEnds, WhatWasShownIsThereAgain) {
    TemporaryFolder folder, notes;
    SharedRandom random(GetParam());
    // This Killed is 0 and hides the constant of the same name above. The order must match the
    // texts in ends, and Ways, the number of endings, is the excluded bound of the draw.
    enum { Killed, Closed, Offline, AtRest, Rested, Ways };
    static const char* const ends[] = {"killed", "closed", "killed without a connection", "killed at rest",
                                       "rested for a day"};
    const char* wanted = std::getenv("STORM_LIVES");
    const int lives = wanted ? ParseInt(wanted) : 9;
    std::string ended;
    std::int64_t begins = FirstDay;
    for (int number = 0; number < lives; ++number) {
        // Drawn in the parent before the fork, so the child's play has no influence on how later
        // lives are chosen.
        const int seconds = random.Draw(10, number < 9 ? 90 : 300), end = random.Draw(0, Ways);
        const auto live = [&] {
            Life life(folder.Path(), GetParam(), number, begins);
            // A failed ASSERT leaves only this lambda. InProcess then sees the failure and ends
            // the child with 1, which stops the test in the parent.
            ASSERT_TRUE(Engine::RunUntil([] { return BackendSession::Synced; }, 60));
            if (number > 0)
                ExpectAllOf(Json::ParseOrThrow(ReadFile(notes / "theirs")), ended);
            life.PlayOn(seconds);
            Http::SetOffline(end == Offline);
            // The time offline is the last digit of seconds: a life of 47 seconds plays on for 7
            // more, and one of 40 loses its connection right at the end.
            life.PlayOn(end == Offline ? seconds % 10 : 0);
            const Json theirs = Theirs();
            if (end == Rested) {
                Rest();
                ExpectAllOf(theirs, Format("{0} in life {1}", ends[end], number));
            }
            // Taken anew, since a day of rest may have changed what is shown since theirs was
            // read. Each stream is a temporary that closes at the end of its statement, so the
            // notes are on disk before the process ends.
            std::ofstream(notes / "theirs") << Theirs().Dump();
            std::ofstream(notes / "time") << Clock::Utc();
            life.ExpectNoComplaints();
            if (end == Closed)
                Engine::Close();
            if (end == AtRest)
                SceneTree::Get().Pause(true);
        };
        ASSERT_EQ(InProcess(live), 0) << "life " << number;
        if (wanted)
            std::printf("life %d: level %s\n", number,
                        Json::ParseOrThrow(ReadFile(notes / "theirs")).At("Level").Dump().c_str());
        ended = Format("{0} in life {1}", ends[end], number);
        // The next life begins 0 to 23 hours after this one ended, so here time never runs
        // backwards between lives.
        begins = std::stoll(ReadFile(notes / "time")) + random.Draw(0, 24) * Hour;
    }
}

INSTANTIATE_TEST_SUITE_P(Seeds, GameEnds, testing::ValuesIn(StormSeeds(2)));

// STORM_SHOTS=DIR saves pictures.
class GameStorm : public testing::TestWithParam<int> {};

TEST_P(GameStorm, ThePlayerAlwaysGetsOn) {
    TemporaryFolder folder;
    SharedRandom random(GetParam());
    int lives = random.Draw(1, 4);
    for (int number = 0; number < lives; ++number) {
        int steps = random.Draw(20, 150);
        // About half of the lives start storming at once; the others first play undisturbed for up
        // to 999 seconds.
        int quiet = random.Draw(0, 2) * random.Draw(0, 1000);
        bool last = number == lives - 1;
        int end = InProcess([&] {
            Life life(folder.Path(), GetParam(), number);
            life.PlayOn(quiet);
            life.Storm(steps);
            if (last) {
                life.Calm();
                life.Compare();
            } else if (random.Draw(0, 2))
                life.EndInPurchase();
            life.ExpectNoComplaints();
            // Leaves at once, without unwinding, so Life isn't destroyed. After a failure the
            // lambda returns instead, and InProcess reports 1 rather than Killed.
            if (!last && !HasFailure())
                _exit(Killed);
        });
        ASSERT_EQ(end, last ? 0 : Killed) << "life " << number;
        // The copy shows what should be found without the damage. The next life goes on in the
        // folder that was hit, so it also plays from what was recovered there. Before backend.db
        // exists there is no stored player to compare.
        if (!last && std::filesystem::exists(folder / "backend.db")) {
            TemporaryFolder copy;
            std::filesystem::copy(folder.Path(), copy.Path(), std::filesystem::copy_options::recursive);
            DamageOne(folder.Path(), random);
            ASSERT_EQ(House(folder.Path()), House(copy.Path())) << "life " << number;
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Seeds, GameStorm, testing::ValuesIn(StormSeeds(4)));
