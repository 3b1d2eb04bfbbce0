#include "session/LoginManager.h"

#include "platform/Http.h"
#include "platform/Tween.h"
#include "platform/services/Analytics.h"
#include "platform/services/Device.h"
#include "session/PlayFabManager.h"
#include "session/PlayFabRequestQueue.h"
#include "session/Player.h"
#include "session/Session.h"
#include "session/WonLevel.h"
#include "session/YumbrelLife.h"
#include "session/services/AdsManager.h"
#include "session/services/FacebookManager.h"
#include "session/services/GameAnalytics.h"
#include "session/services/HelpShiftManager.h"

namespace ORVO::LoginManager {

DirectFunctionSettings Settings;

namespace {

int current = 0; // the login that counts; what an older one brings comes too late

using Texts = OrderedMap<std::string, std::string>;

template<class T> void Read(const Texts& title, const char* key, T& record) {
    record = FromJson<T>(Json::ParseOrThrow(title.At(key)));
}

bool StartsWith(const std::string& text, const char* start) { return text.rfind(start, 0) == 0; }

// Loads everything in the order in which one thing needs another. `step` tells how far it came: its number
// is part of the error that is reported. False when the login begins anew elsewhere.
bool ProcessLoginData(const Json& data, int& step) {
    Player& player = Player::Instance;
    TitleData& title = PlayFabManager::Title;

    const Json& info = data.At("InfoResultPayload");
    step = 1;
    auto texts = FromJson<Texts>(info.At("TitleData"));
    step = 2;
    Read(texts, "Globals", title.Globals);
    step = 3;
    title.AmountOfLevels = ParseInt(texts.At("AmountOfLevels"));
    step = 4;
    title.GuestbookUnlockLevel = ParseInt(texts.At("GuestbookUnlockLevel"));
    step = 5;
    Read(texts, "Events", title.Events);
    step = 7;
    Read(texts, "StoryBook", title.StoryBook);
    step = 8;
    Read(texts, "UpgradeGroupSettings", title.UpgradeGroupSettings);
    step = 9;
    Read(texts, "LeaderBoardRewards", title.LeaderBoardRewards);
    step = 10;
    Read(texts, "StarPass", title.StarPass);
    step = 1337;
    if (const std::string* version = texts.Find("VersionedTitleData")) {
        Json record = Json::ParseOrThrow(*version);
        const Json* text = record.Find("TitleDataVersion");
        PlayFabManager::TitleDataVersion = text ? text->AnyText() : "";
    }
    step = 11;
    if (const Json* now = data.Find("ServerTime"))
        PlayFabManager::SetServerTime(now->AsInteger());

    step = 12;
    const Json* records = info.Find("UserReadOnlyData");
    // None for a record that the player doesn't have.
    auto record = [&](int number, const char* name) -> std::optional<Json> {
        step = number;
        const Json* entry = records ? records->Find(name) : nullptr;
        const Json* value = entry ? entry->Find("Value") : nullptr;
        if (!value || value->IsNull() || value->AsText().empty() || value->AsText() == "null")
            return {};
        return Json::ParseOrThrow(value->AsText());
    };
    if (auto state = record(18, "StarPassState")) // decides how many lives there can be
        player.UpdateStarPassState(*state, false);
    step = 23;
    auto currencies = FromJson<OrderedMap<std::string, int>>(info.At("UserVirtualCurrency"));
    step = 13;
    FromJson(info.At("UserVirtualCurrencyRechargeTimes"), PlayFabManager::VirtualCurrenciesRechargeTime);
    step = 14;
    player.UpdateVirtualCurrencies(currencies);
    auto inventory = FromJson<std::vector<InventoryItem>>(info.At("UserInventory"));
    step = 15;
    player.UpdateInventory(inventory);
    auto readOwn = [&](const char* name, auto& record) {
        record = {};
        if (const Json* value = info.Find(name); value && !value->IsNull())
            FromJson(*value, record);
    };
    readOwn("PlayerProfile", PlayFabManager::PlayerProfile);
    step = 16;
    readOwn("AccountInfo", PlayFabManager::AccountInfo);
    player.CurrentLevelTriesWithoutBooster = 0;

    if (auto progress = record(17, "Progress"))
        player.UpdateReadOnlyPlayerProgress(*progress);
    if (auto guestBook = record(19, "GuestbookState"))
        player.UpdateGuestBookData(*guestBook, true);
    auto story = record(20, "StoryProgress");
    player.UpdateReadOnlyStoryProgress(story ? &*story : nullptr);
    if (auto world = record(21, "WorldState"))
        player.WorldState = FromJson<WorldState>(*world);
    if (auto bonus = record(22, "DailyBonus"))
        player.DailyBonus = FromJson<DailyBonus>(*bonus);
    if (auto buffs = record(24, "Buffs"))
        player.Buffs = FromJson<Buffs>(*buffs);
    if (auto upgrades = record(25, "UpgradeCatalog"))
        FromJson(*upgrades, player.UnlockedUpgrades);
    if (auto events = record(26, "Match3Events"))
        player.UpdateEvents(*events, true);
    if (auto bank = record(27, "PiggyBank"))
        player.UpdatePiggyBank(*bank);
    if (auto leaderBoard = record(28, "LeaderBoard"))
        player.UpdateLeaderBoard(*leaderBoard);
    if (auto other = record(29, "PlayFabOverride");
        other && PlayFabManager::SwitchTitle(other->At("TitleId").AsText()))
        return false;
    if (auto experiment = record(30, "Experiment")) {
        player.Experiment = FromJson<Player::ExperimentGroup>(*experiment);
        GameAnalytics::TrackCustomEvent(
            "experiment", {{"experimentId", player.Experiment->id}, {"variant", player.Experiment->variant}},
            true);
    }
    if (auto news = record(31, "News"))
        if (const Json* id = news->Find("LastReadTitleNewsItemId"); id && !id->IsNull())
            PlayFabManager::LastReadTitleNewsItemId = id->AnyText();
    step = 32;
    player.HasOrHadEmailRegistered = records && records->Find("Email");

    step = 33;
    if (const Json* catalog = data.Find("CatalogItems"))
        FromJson(*catalog, title.ItemCatalog);
    step = 34;
    if (const Json* store = data.Find("StoreItems"))
        PlayFabManager::StoreItems = *store;
    step = 35;
    if (const Json* level = data.Find("Level"))
        PlayFabManager::SetCurrentLevel(*level);
    step = 36;
    for (const InventoryItem& item : inventory) {
        if (item.ItemId == "orvo.seasonpass")
            player.UnlockStarPass();
        if (StartsWith(item.ItemId, "orvo.season_bundle"))
            player.ReplayLastChanceGoldenPassAnimations = true;
    }
    step = 37;
    Player::GetLocalSaveData().FeatureToggleCache = title.Globals.FeatureToggles;
    PlayFabManager::Synced = true;
    step = 39;
    return true;
}

void LoadLoginData(const Json& data) {
    int step = 0;
    try {
        if (!ProcessLoginData(data, step))
            return;
    } catch (const std::exception& error) {
        CrashReporter::Get().Report(error.what());
        PlayFabManager::OnPlayFabError(
            {1074, ToText(step) + " Unable to ProcessLoginData: " + error.what(), "ProcessLoginData", {}});
        return;
    }
    WonLevel::BookIfForgotten();
    PlayFabManager::OnDataLoaded.Raise();
    AdsManager::Initialize();
    HelpShiftManager::Login();
    FacebookManager::ProcessPlayFabLogin([] { PlayFabManager::OnDataSynced.Raise(); });
}

Json LoginEnvelope() {
    Json argument;
    argument["version"] = Device::Get().Version();
    argument["installer"] = Device::Get().Installer();
    argument["os"] = Device::Get().System();
    argument["device_model"] = Device::Get().Model();

    Json envelope;
    envelope["CallerEntityProfile"]["Entity"] = ToJson(PlayFabManager::PlayerEntity);
    envelope["CallerEntityProfile"]["Lineage"]["MasterPlayerAccountId"] = PlayFabManager::PlayFabID;
    envelope["TitleAuthenticationContext"]["EntityToken"] = PlayFabManager::Secrets.EntityToken;
    envelope["FunctionArgument"] = std::move(argument);
    envelope["SessionTicket"] = PlayFabManager::Secrets.Ticket;
    return envelope;
}

void Try(int retries);

void OnAnswer(const Http::Answer& answer, int retries) {
    std::string reason = answer.ErrorText;
    std::optional<Json> data = answer.Failed ? std::nullopt : Json::Parse(answer.Body, &reason);
    if (data && data->Find("InfoResultPayload"))
        return LoadLoginData(*data);
    if (data)
        reason = "Invalid login return object.";
    if (retries == 0)
        return PlayFabManager::OnPlayFabError({1074, "Unable to login: " + reason, "function-login", {}});
    After(*YumbrelLife::Instance, 12 / retries, [retries, mine = current] {
        if (mine == current)
            Try(retries - 1);
    });
}

void Try(int retries) {
    std::string address = Settings.ServerUrl + Settings.Overwrites.Get("Login", "Login");
    auto onAnswer = [retries, mine = current,
                     reports = PlayFabRequestQueue::ReportsSoFar()](const Http::Answer& answer) {
        if (mine != current)
            return;
        // What the player has done meanwhile isn't in there: it has to be told first.
        if (reports != PlayFabRequestQueue::ReportsSoFar())
            PlayFabManager::SyncAllData();
        else
            OnAnswer(answer, retries);
    };
    Http::PostJson(*YumbrelLife::Instance, address, LoginEnvelope().Dump(), onAnswer);
}

}

void PerformDirectFunctionLogin(int retries) {
    ++current;
    Try(retries);
}

void Cancel() { ++current; }

}
