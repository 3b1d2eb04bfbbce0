#pragma once

#include "base/Exchange.h"
#include "platform/Signal.h"
#include "player/LoginData.h"
#include "player/calls/AccountCalls.h"
#include "player/title/StoreItems.h"
#include "player/title/TitleData.h"
#include "session/ServerTime.h"

namespace ORVO {

// The session with the game backend: it logs the device in, fetches everything about player and title,
// keeps the server's clock, and starts the game over when the connection has failed.
namespace BackendSession {

extern Signal<> OnLogin;      // the device is logged in
extern Signal<> OnDataLoaded; // the profile and the title data are there
extern Signal<> OnDataSynced; // and the social login is settled: the game can begin
// Shown by the connection error dialog, whose closing calls `ReSync`.
extern Signal<const std::string&> OnConnectionError;
extern Signal<> StartsOver; // from the start screen, which comes next
// The editor or a test play, while there is one. Nobody is taken away from work on a level: the game starts
// over when they go back to it.
extern Ref<const Tracked> LevelWork;

extern bool Synced;        // the login data are loaded
extern bool ForceNewLogin; // the next login begins with the device

// --- Who plays ---
extern std::string PlayerId; // "" before the first login
extern EntityKey PlayerEntity;
extern ORVO::PlayerProfile PlayerProfile;
extern ORVO::AccountInfo AccountInfo;

// --- What is the same for everybody ---
extern std::string TitleDataVersion;
extern ORVO::StoreItems StoreItems; // what is sold for money
extern OrderedMap<std::string, CurrencyRecharge> VirtualCurrenciesRechargeTime;
extern std::optional<TitleNewsItem> TitleNews; // not read yet
extern std::string LastReadTitleNewsItemId;

std::string GetServerTimeText(); // "2024-01-31 18:05:09"

// The name under which a function runs for this player.
std::string DeployedName(const std::string& function);

bool GetFeatureToggle(std::string_view key); // as of the last login, also before the next
bool IsInExperiment(int id, int variant);

// --- Session ---
void Login(int retries);
void SyncAllData();
void ReSync();         // back to the start screen, with a fresh profile
void ReSyncIfPutOff(); // and nobody is in its way any more
bool SessionTicketAboutToExpire();
void Close();

// Reports the error and shows it. The player can then only start over.
void OnBackendError(const CallError& error);
void TrackError(const CallError& error);
bool ShouldForceNewLogin(const CallError& error);
void ShowConnectionError(const std::string& message);

// --- Small calls ---
void SetDisplayName(const std::string& name);
void SetPlayerAvatarUrl(const std::string& avatarUrl);
// Something small that the game wants to find again; not before the login has brought the player.
void UpdateUserData(const std::string& key, const Json& data);
void UpdateCurrentProfileLanguage();
void LoadNextLevelInformation();
void LoadTitleNews(Tracked& owner, std::function<void()> done);

using Answer = std::function<void(const CallReply&)>;
void ServiceCheck(Tracked& owner, Answer answer); // before something is bought for money
void LinkDeviceId(bool force, Tracked& owner, Answer answer);

std::string GetEmailAdress(); // "" when there is none
// True, and no call, when it is there already.
bool AddEmailAdress(const std::string& email, Tracked& owner, Answer answer);
void RemoveEmailAdress();

}

// By the server, in ms: all rules go by it.
inline std::int64_t Now() { return BackendSession::GetServerTimeMilliseconds(); }

}
