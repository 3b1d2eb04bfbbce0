#include "session/YumbrelLife.h"

#include "base/Clock.h"
#include "game/Game.h"
#include "kit/InputLocks.h"
#include "kit/LoadingDoors.h"
#include "kit/StringUtils.h"
#include "kit/dialogs/NavigationManager.h"
#include "kit/tutorials/GameTutorials.h"
#include "platform/Engine.h"
#include "platform/Input.h"
#include "platform/Scenes.h"
#include "platform/Workers.h"
#include "platform/services/Adverts.h"
#include "platform/services/Analytics.h"
#include "platform/services/SocialNetwork.h"
#include "platform/services/SupportDesk.h"
#include "player/LevelRecords.h"
#include "session/PlayFabManager.h"
#include "session/PlayFabRequestQueue.h"
#include "session/PlayFabWorldState.h"
#include "session/Player.h"
#include "session/services/FacebookManager.h"
#include "session/services/FirebaseManager.h"
#include "session/services/FriendRequestManager.h"
#include "session/services/GameAnalytics.h"
#include "session/services/HelpShiftManager.h"
#include "session/services/NotificationManager.h"

namespace ORVO {

Ref<YumbrelLife> YumbrelLife::Instance;

YumbrelLife::YumbrelLife() : Random(Game::Options().Seed != 0 ? Game::Options().Seed : int(Clock::Utc())) {}
YumbrelLife::~YumbrelLife() = default;

// --- Start-up ---

void YumbrelLife::Initialize(bool coreOnly) {
    if (Instance)
        return;
    SceneObject& object = Scenes::AddRoot("Yumbrel Life");
    Scenes::Persist(object);
    Instance = object.Add<YumbrelLife>();
    Instance->InitializeCore();
    if (coreOnly)
        return;
    Instance->InitializeGame();
    Instance->InitializeRemoteSDKs();
}

void YumbrelLife::InitializeCore() {
    if (std::exchange(coreInitialized, true))
        return;
    Player::LoadLocalData();
    ResetPlayer(false);
    StringUtils::InitializeTerms();
    NotificationManager::Initialize();
}

void YumbrelLife::InitializeGame() {
    if (std::exchange(gameInitialized, true))
        return;
    for (const char* name : {"Prefabs/GameCanvas", "Prefabs/ShopCanvas", "Prefabs/OverlayCanvas",
                             "Prefabs/LiveOpsEventsCanvas", "Prefabs/LoadingCanvas"})
        if (const Template* canvas = Template::Find(name)) {
            SceneObject& copy = canvas->Copy(nullptr);
            Scenes::Persist(copy);
            if (auto* doors = copy.GetInChildren<LoadingDoors>()) {
                loadingDoors = doors;
                doors->Object().SetActive(false);
            }
        }
    InitializeAppsflyer();
    FirebaseManager::Initialize();
}

void YumbrelLife::InitializeAppsflyer() {
    if (!Player::GetLocalSaveData().AcceptedPrivacyPolicy)
        return;
    SceneObject& object = Scenes::AddRoot("AppsFlyerConversionData");
    Scenes::Persist(object);
    object.Add<AppsFlyerConversionData>();
}

void YumbrelLife::InitializeRemoteSDKs() {
    HelpShiftManager::Initialize();
    FacebookManager::Initialize([] {
        SocialNetwork::Get().LogActivation();
        SocialNetwork::Get().SetAdvertiserTracking(true);
    });
    PlayFabManager::Login(2);
    FirebaseManager::SyncData();
    Adverts::Get().Initialise(*this, [] {});
}

// --- Scenes ---

void YumbrelLife::LoadScene(const std::string& sceneName, bool autoOpenLoadingScreen) {
    CrashReporter::Get().Log("Loading scene: " + sceneName);
    PreviousScene = Scenes::ActiveName();
    NavigationManager::Clear();
    loading.Stop(); // of two changes the later counts
    loading = Start(LoadSequence(sceneName, autoOpenLoadingScreen));
}

Routine YumbrelLife::LoadSequence(std::string sceneName, bool autoOpenLoadingScreen) {
    auto input = BlockInput("change of scene");
    if (loadingDoors)
        loadingDoors->Close();
    fpsDelay.Kill();
    fpsMeasuring = false;
    HelpShiftManager::UpdateUnreadMessageCount();
    co_await Seconds(1.25);

    if (GameTutorials::Instance)
        GameTutorials::Instance->CancelTutorial();
    co_await NextFrame();

    Scenes::Load(sceneName);
    input.Release(); // the new scene may block it again from its start on
    co_await NextFrame();

    CrashReporter::Get().SetKey("current_scene", sceneName);
    Player::Instance.SyncDisplayValues();
    if (autoOpenLoadingScreen)
        OpenLoadingScreen();
}

void YumbrelLife::LoadMatch3Level(int level) {
    Player::Instance.SetCurrentLevel(level);
    LoadScene("Match3", true);
}

void YumbrelLife::OpenLoadingScreen() {
    if (loadingDoors)
        loadingDoors->Open();
}

void YumbrelLife::ResetPlayer(bool wipeData) {
    if (wipeData)
        Player::RemoveLocalData();
    Player::Instance = Player();
    PlayFabWorldState::Clear();
}

void YumbrelLife::HideGameDialogs() {
    loading.Stop(); // it would lead away from the start screen
    if (GameTutorials::Instance)
        GameTutorials::Instance->CancelTutorial();
    OpenLoadingScreen();
}

// --- Hooks ---

void YumbrelLife::OnEnable() { Localisation::AddSource(*this); }
void YumbrelLife::OnDisable() { Localisation::RemoveSource(*this); }

void YumbrelLife::OnUpdate() {
    if (Input::BackPressed())
        NavigationManager::NavigateBack();
    if (!fpsMeasuring)
        return;
    ++fpsFrames;
    fpsDeltaTime += Time::UnscaledFrame();
    if (fpsDeltaTime <= 2)
        return;
    fpsMeasuring = false;
    GameAnalytics::TrackCustomEvent("fps_measure",
                                    {{"scene", Scenes::ActiveName()},
                                     {"fps", float(fpsFrames) / fpsDeltaTime},
                                     {"level", Player::Instance.CurrentLevel},
                                     {"chapter", Player::Instance.CurrentChapter()}},
                                    false);
}

void YumbrelLife::MeasureFPS(float delay) {
    fpsDelay.Kill();
    fpsMeasuring = false;
    fpsFrames = 0;
    fpsDeltaTime = 0;
    fpsDelay = After(*this, delay, [this] { fpsMeasuring = true; });
}

void YumbrelLife::OnPause(bool paused) {
    NotificationManager::OnApplicationPauseStateChange(paused);
    Player::SaveLocalData();
    if (!paused && PlayFabManager::SessionTicketAboutToExpire()) {
        PlayFabManager::ForceNewLogin = true;
        PlayFabManager::ReSync();
    }
}

void YumbrelLife::OnQuit() {
    Player::SaveLocalData();
    SupportDesk::Get().OnQuit();
}

// The next one, if there is one, starts like a new process.
void YumbrelLife::OnDestroy() {
    NavigationManager::Clear();
    PlayFabRequestQueue::Close();
    PlayFabManager::Close();
    FirebaseManager::Close();
    HelpShiftManager::Close();
}

std::optional<std::string> YumbrelLife::GetParameterValue(const std::string& name) {
    Player& player = Player::Instance;
    if (name == "PLAYER")
        return player.GetPlayerName();
    if (name == "PLAYER_ID")
        return PlayFabManager::PlayFabID;
    if (name == "LEVEL")
        return ToText(player.CurrentLevel);
    if (name == "CURRENT_CHAPTER")
        return ToText(player.CurrentChapter() + 1);
    if (name == "LIFETIME")
        return StringUtils::MilisecondsToTimeString(player.TimeTillNextLife(), 2);
    if (name == "MATCH3_POINTS") {
        bool counts = Level && player.GetCurrentSeason();
        return ToText(counts ? PlayFabManager::Title.StarPass.Points(int(Level->Difficulty),
                                                                     Rules::TriesInSeason(player) + 1)
                             : 0);
    }
    if (name == "GUESTBOOK_UNLOCK_LEVEL")
        return ToText(PlayFabManager::Title.GuestbookUnlockLevel);
    if (name == "FACEBOOK_NAME") {
        const auto& linked = PlayFabManager::AccountInfo.FacebookInfo;
        return linked ? linked->FullName : "";
    }
    return {};
}

}
