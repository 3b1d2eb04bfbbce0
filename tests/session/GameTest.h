#pragma once

#include "tests/Screen.h"
#include "tests/backend/BackendFixture.h"
#include "tests/platform/EngineTest.h"
#include "tests/session/SamePlayer.h"

#include "game/AutoPlayer.h"
#include "game/Startup.h"
#include "kit/dialogs/Dialogs.h"
#include "platform/Drawing.h"
#include "platform/Files.h"
#include "platform/Http.h"
#include "platform/services/Device.h"
#include "platform/services/GameBackend.h"
#include "platform/services/ServiceCalls.h"
#include "platform/services/SocialNetwork.h"
#include "platform/services/Store.h"
#include "player/calls/FriendCalls.h"
#include "player/calls/PlayerCalls.h"
#include "session/BackendQueue.h"
#include "session/BackendSession.h"
#include "session/Deeds.h"
#include "session/GameRoot.h"
#include "session/Player.h"
#include "session/services/PurchaseManager.h"
#include "session/services/SocialLogin.h"
#include "story/StoryBook.h"

#include <fstream>
#include <map>

namespace ORVO {

// Goes through the start screen's steps, without its pictures.
class StartScreenDouble : public Component {
public:
    static inline Ref<StartScreenDouble> Instance;
    bool Finished = false; // the player could begin

protected:
    void OnCreate() override {
        Instance = this;
        Startup::Initialize(true);
    }
    void OnStart() override {
        Startup::Instance->InitializeGame();
        if (SocialNetwork::Get().IsInitialised())
            Connect();
        else
            SocialLogin::Initialize([self = Ref(*this)] {
                if (self)
                    self->Connect();
            });
    }

private:
    void Connect() {
        BackendSession::Synced = false;
        BackendSession::OnDataSynced.Add(*this, [this] { Finished = true; });
        if (GameBackend::Get().IsLoggedIn() && !BackendSession::ForceNewLogin)
            BackendSession::SyncAllData();
        else
            BackendSession::Login(2);
    }
};

// What the build has prepared, with the prices of the tests.
inline const std::string& PreparedAssets() {
    static const TemporaryFolder folder;
    namespace fs = std::filesystem;
    if (const fs::path built = fs::read_symlink("/proc/self/exe").parent_path() / "assets",
        own = folder.Path();
        !fs::exists(own / "data")) {
        for (const char* part : {"data", "story"})
            fs::copy(fs::path("assets") / part, own / part, fs::copy_options::recursive);
        KeepPrices(own);
        for (const auto& part : fs::directory_iterator(built))
            if (const fs::path place = own / part.path().filename(); !fs::exists(place))
                fs::create_directory_symlink(part.path(), place);
    }
    return folder.Path();
}

// The game from its start screen on, with the real backend behind it, and a connection error dialog that
// the test closes. Whatever the two sides see differently fails the test.
class GameTest : public EngineTest {
protected:
    static constexpr int MostLevels = 99;

    GameTest() : EngineTest({.AssetFolder = PreparedAssets(), .Pictures = false}) {
        Clock::MakeVirtual(1800000000000);
        SameChances.seed(); // whatever has been tested before
        ServiceCalls::Forget();
        Device::Use(nullptr);
        MakeAssets(folder / "assets");
        AddLevels(folder / "assets", MostLevels);
        Scenes::Register("Welcome", [] { Scenes::AddRoot<StartScreenDouble>("Start"); });
        Scenes::Register("World Environment", [] { Scenes::AddRoot<Camera>("World"); });
        StoryBook::Instance().FollowPlayer();
        StartProcess();
    }
    ~GameTest() override {
        GameBackend::Connect(nullptr);
        Http::Serve(LocalBackend::Host, nullptr);
        Http::SetOffline(false);
    }
    void TearDown() override { EXPECT_EQ(backendLog, ""); }

    void StartProcess() {
        GameBackend::Use(nullptr);
        SocialNetwork::Use(nullptr);
        Store::Use(nullptr);
        backend.reset(); // there is never more than one
        backend = std::make_unique<LocalBackend>(
            LocalBackend::Settings{folder / "data", folder / "assets", [this](const std::string& line) {
                                       if (line.find("As ordered") == std::string::npos)
                                           backendLog += line + "\n";
                                   }});
        GameBackend::Connect(between ? between : backend.get());
        Http::Serve(LocalBackend::Host, backend->DirectFunctions());
        BackendSession::OnConnectionError.Clear();
        BackendSession::OnConnectionError.Add(dialog, [this](const std::string& message) {
            dialogOpen = true;
            dialogMessage = message;
            OnDialog(message);
        });
        Scenes::Load("Welcome");
        Engine::Frame();
    }

    // Ends in the middle of whatever it does, without another word to the backend, and starts again.
    void KillAndRestart() {
        EngineOptions options = Engine::Options();
        std::map<std::string, std::string> reports;
        for (const std::string& file : Files::List(""))
            if (file.starts_with("Reports-"))
                reports[file] = Files::Read(file);
        Engine::Close();
        for (const auto& file : std::filesystem::directory_iterator(options.DataFolder))
            if (std::string name = file.path().filename(); name.starts_with("Reports-"))
                std::filesystem::remove(file);
        for (const auto& [file, text] : reports)
            std::ofstream(options.DataFolder + "/" + file) << text;
        GameBackend::Connect(nullptr);
        dialogOpen = false;
        Engine::Open(options);
        StartProcess();
    }

    // Behind the start screen, or about to leave it.
    static bool IsReady() {
        return BackendSession::Synced &&
               (!StartScreenDouble::Instance || StartScreenDouble::Instance->Finished);
    }
    void LogIn() {
        ASSERT_TRUE(Engine::RunUntil([] { return IsReady(); }, 60)) << dialogMessage;
        ASSERT_FALSE(dialogOpen) << dialogMessage;
    }
    void CloseDialog() {
        dialogOpen = false;
        BackendSession::ReSync();
        Engine::Frame();
    }

    void PlayLevel(bool won, int coins = 50, int tilesHitByFireflies = 0) {
        Deeds::LoadLevel(*GameRoot::Instance, [](const Json&) {});
        Deeds::StartLevel(Player::Instance.CurrentLevelVersion);
        Deeds::FinishLevel(
            {.Won = won, .CoinsGained = won ? coins : 0, .ColorBoosterTilesHit = tilesHitByFireflies});
        Player::Instance.boosterStates = {};
        if (won)
            BackendSession::LoadNextLevelInformation();
    }

    // Pays and does the next thing in the story book that can be done now, up to the chapter's end.
    bool DoTask() {
        StoryChapter* chapter = StoryBook::Instance().GetActiveChapter();
        if (chapter)
            for (StoryTask* task : chapter->GetActiveTasks()) {
                int price = task->State() == StoryTaskState::Waiting ? 0 : task->GetDiamondsRequired();
                if (task->Settings.IsChapterFinish || !Deeds::PayTask(price))
                    continue;
                if (task->ExecuteTask())
                    return true;
                Deeds::RefundTask();
            }
        return false;
    }

    // Of the dialogs that a visit brings one after the other: those before it are closed.
    template<class T> static bool OpensInTurn() {
        return Engine::RunUntil(
            [] {
                auto* dialog = Dialogs::Find<T>();
                if (dialog && dialog->Opened)
                    return true;
                AutoPlayer::TapButton("Close");
                return false;
            },
            30);
    }

    PlayerRecords Stored() { return backend->Stored(BackendSession::PlayerId).Player; }

    static int Coins() { return Player::Instance.Coins.GetRealValue(); }
    // Whatever something costs.
    void HaveCoins(int needed) {
        for (int i = 0; Coins() < needed; ++i) {
            const std::string transaction = "saved " + ToText(i);
            backend->Deliver({"orvo.coins_1", transaction, BackendSession::PlayerId});
            PurchaseManager::Instance->OnBought(
                {.Id = "orvo.coins_1", .TransactionId = transaction, .Player = BackendSession::PlayerId});
        }
    }

    // Once everything has been told, both sides know the same player.
    void ExpectInStep() {
        ASSERT_TRUE(Engine::RunUntil([] { return BackendQueue::IsQueueEmpty(); }, 120));
        ExpectSamePlayer(Stored(), clockLag);
    }

    virtual void OnDialog(const std::string&) {}

    TemporaryFolder folder;
    std::unique_ptr<LocalBackend> backend;
    GameService* between = nullptr; // a test's own, that stands before the backend
    std::string backendLog;
    Tracked dialog;
    bool dialogOpen = false;
    std::string dialogMessage;
    double clockLag = 100; // the game's clock is behind by the way of the login's answer, in ms
};

}
