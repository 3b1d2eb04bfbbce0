/*
 * Brings the game up in stages, on a root object that outlives the scenes, and supplies the values
 * that texts ask for by name. The core comes first and is enough to test a level: local profile,
 * terms and notifications. Canvases and then remote services follow, unless the caller wants the
 * core alone. Scenes that may be the first reach all this through StartsGame.
 */
#include "game/Startup.h"

#include "base/Clock.h"
#include "game/Game.h"
#include "kit/LoadingDoors.h"
#include "kit/SceneChange.h"
#include "kit/StringUtils.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/MoveAdvice.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "platform/services/Adverts.h"
#include "platform/services/SocialNetwork.h"
#include "player/LevelRecords.h"
#include "session/BackendSession.h"
#include "session/CurrentTitle.h"
#include "session/GameRoot.h"
#include "session/Player.h"
#include "session/services/FriendRequestManager.h"
#include "session/services/NotificationManager.h"
#include "session/services/PushService.h"
#include "session/services/SocialLogin.h"
#include "session/services/Support.h"

namespace ORVO {

Ref<Startup> Startup::Instance;

void Startup::Initialize(bool coreOnly) {
    if (Instance)
        return;
    SceneObject& object = Scenes::AddRoot("GameRoot");
    Scenes::Persist(object);
    GameRoot::Instance = object.Add<GameRoot>();
    // Reads the stored options, so Game::Start must have kept them before the first scene loads.
    Match3::MoveAdvice::AutoPlay = Game::Options().Auto;
    int seed = Game::Options().Seed;
    Match3::LevelVisit::Random.Reseed(seed != 0 ? seed : int(Clock::Utc()));
    // Has to exist before InitializeGame, which gives it the loading doors.
    SceneChange::Instance = object.Add<SceneChange>();
    Instance = object.Add<Startup>();
    Instance->InitializeCore();
    if (coreOnly)
        return;
    Instance->InitializeGame();
    Instance->InitializeRemoteSDKs();
}

void Startup::InitializeCore() {
    // The exchange sets the flag and returns its old value, so a second call ends here. The stages
    // are public and may be called one by one, which is why each of these two keeps its own flag.
    if (std::exchange(coreInitialized, true))
        return;
    Player::LoadLocalData();
    GameRoot::ResetPlayer(false);
    StringUtils::InitializeTerms();
    NotificationManager::Initialize();
}

void Startup::InitializeGame() {
    if (std::exchange(gameInitialized, true))
        return;
    // A canvas whose template isn't registered is passed over. The copies are persisted, or the
    // next change of scene would take them away.
    for (const char* name : {"Prefabs/GameCanvas", "Prefabs/ShopCanvas", "Prefabs/OverlayCanvas",
                             "Prefabs/LiveOpsEventsCanvas", "Prefabs/LoadingCanvas"})
        if (const Template* canvas = Template::Find(name)) {
            SceneObject& copy = canvas->Copy(nullptr);
            Scenes::Persist(copy);
            if (auto* doors = copy.GetInChildren<LoadingDoors>()) {
                SceneChange::Instance->Doors = doors;
                doors->Object().SetActive(false);
            }
        }
    InitializeAttribution();
    PushService::Initialize();
}

// Keeps no flag of its own: call it again after the policy is accepted only if the earlier call
// came too soon and returned here, since each full run adds another object.
void Startup::InitializeAttribution() {
    if (!Player::GetLocalSaveData().AcceptedPrivacyPolicy)
        return;
    SceneObject& object = Scenes::AddRoot("InvitationLinks");
    Scenes::Persist(object);
    object.Add<InvitationLinks>();
}

void Startup::InitializeRemoteSDKs() {
    Support::Initialize();
    SocialLogin::Initialize([] {
        SocialNetwork::Get().LogActivation();
        SocialNetwork::Get().SetAdvertiserTracking(true);
    });
    BackendSession::Login(2);
    PushService::SyncData();
    Adverts::Get().Initialise(*this, [] {});
}

void Startup::OnEnable() { Localisation::AddSource(*this); }
void Startup::OnDisable() { Localisation::RemoveSource(*this); }

// An empty optional means that this source doesn't know the name or has no value for it now.
std::optional<std::string> Startup::GetParameterValue(const std::string& name) {
    Player& player = Player::Instance;
    if (name == "PLAYER")
        return player.GetPlayerName().value_or(Localisation::Translate("DEFAULT_PLAYER_NAME"));
    if (name == "PLAYER_ID")
        return BackendSession::PlayerId;
    if (name == "LEVEL")
        return ToText(player.CurrentLevel);
    // The current level is the one still to be won, hence one less.
    if (name == "LEVELS_WON")
        return ToText(player.CurrentLevel - 1);
    // Chapters count from 0 in the code and from 1 in the texts.
    if (name == "CURRENT_CHAPTER")
        return ToText(player.CurrentChapter() + 1);
    if (name == "MOVES") {
        const Match3::Match3Game* game = Match3::Match3Game::Instance.Get();
        return game && game->Level ? std::optional(ToText(game->Level->AmountOfMoves.GetDisplayValue()))
                                   : std::nullopt;
    }
    if (name == "LIFETIME")
        return StringUtils::MilisecondsToTimeString(player.TimeTillNextLife(), 2);
    // The points for the next try, hence the + 1: after 2 tries in the season the third is
    // reckoned. Without a level or a season it is 0, not an empty optional.
    if (name == "MATCH3_POINTS") {
        const auto& level = Player::Instance.Level;
        bool counts = level && player.GetCurrentSeason();
        return ToText(
            counts ? CurrentTitle().StarPass.Points(int(level->Difficulty), Rules::TriesInSeason(player) + 1)
                   : 0);
    }
    if (name == "GUESTBOOK_UNLOCK_LEVEL")
        return ToText(CurrentTitle().GuestbookUnlockLevel);
    if (name == "FACEBOOK_NAME") {
        const auto& linked = BackendSession::AccountInfo.SocialInfo;
        return linked ? linked->FullName : "";
    }
    return {};
}

}
