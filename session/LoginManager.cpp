/*
 * Posts one login request and loads the answer into Player, BackendSession and the current title.
 * Try sends it, OnAnswer checks it or arranges another try, and LoadLoginData runs the Steps table
 * over a Login object, in which early steps leave texts, currencies and inventory for later ones.
 * The services are started once the last step has run. Starting or cancelling a login raises one
 * counter; waiting callbacks keep the number they began with and do nothing when it has changed.
 */
#include "session/LoginManager.h"

#include "base/Checksum.h"
#include "base/Clock.h"
#include "platform/Files.h"
#include "platform/Http.h"
#include "platform/Tween.h"
#include "platform/services/Analytics.h"
#include "platform/services/Device.h"
#include "player/calls/LevelCalls.h"
#include "player/calls/Login.h"
#include "session/BackendQueue.h"
#include "session/BackendSession.h"
#include "session/CurrentTitle.h"
#include "session/Deeds.h"
#include "session/FeatureToggle.h"
#include "session/GameRoot.h"
#include "session/Player.h"
#include "session/Session.h"
#include "session/services/AdsManager.h"
#include "session/services/GameAnalytics.h"
#include "session/services/PurchaseManager.h"
#include "session/services/SocialLogin.h"
#include "session/services/Support.h"

namespace ORVO::LoginManager {

DirectFunctionSettings Settings;

namespace {

int current = 0; // the login that counts; what an older one brings comes too late

// What a login has brought, while it is being read.
struct Login {
    const Calls::Login::Answer& Data;
    // Initialised from Data, so it has to stay declared below it. The payload must be there:
    // OnAnswer hands on no answer without one.
    const Calls::Login::Answer::Info& Info = *Data.InfoResultPayload;
    OrderedMap<std::string, std::string> Texts; // the title data
    OrderedMap<std::string, int> Currencies;
    std::vector<InventoryItem> Inventory;
    bool BelongsElsewhere = false; // the game starts over there

    // None when the player doesn't have it.
    std::optional<Json> Record(const char* name) const {
        // The entry holds its record as JSON text, which is parsed a second time here. A missing
        // entry, an empty text and the text null all count as none; malformed text throws, which
        // ends the whole load.
        const Json* entry = Info.UserReadOnlyData.Find(name);
        std::string text = entry ? FromJson<StoredRecord>(*entry).Value : "";
        return text.empty() || text == "null" ? std::nullopt : std::optional(Json::ParseOrThrow(text));
    }
};

struct Step {
    int Number; // part of the error that is reported: it tells how far the login came
    const char* Name;
    void (*Read)(Login& login, const char* name);
};

// The member pointer picks the field and, through its type, how the text is parsed. The new value
// is built before it is assigned, so a text that fails to parse leaves the old one standing.
template<auto Field> void ReadTitle(Login& login, const char* name) {
    auto& record = CurrentTitle().*Field;
    record = FromJson<std::decay_t<decltype(record)>>(Json::ParseOrThrow(login.Texts.At(name)));
}

// `Read` is what the player does with it, or the field that it replaces.
template<auto Read> void ReadRecord(Login& login, const char* name) {
    std::optional<Json> record = login.Record(name);
    if (!record)
        return;
    // A field is set back to its default before it is filled, so nothing of an earlier login
    // remains where the record is silent. The choice is made at compile time, because just one of
    // the branches compiles for a given Read.
    if constexpr (std::is_member_object_pointer_v<decltype(Read)>)
        FromJson(*record, Player::Instance.*Read = {});
    else
        std::invoke(Read, Player::Instance, *record);
}

template<class T> void ReadOwn(const Json& value, T& record) {
    record = value.IsNull() ? T() : FromJson<T>(value);
}

void ReadTitleVersion(Login& login, const char* name) {
    if (const std::string* version = login.Texts.Find(name)) {
        Json record = Json::ParseOrThrow(*version);
        const Json* text = record.Find("TitleDataVersion");
        BackendSession::TitleDataVersion = text ? text->AnyText() : "";
    }
}

void ReadExperiment(Player& player, const Json& record) {
    player.Experiment = FromJson<Player::ExperimentGroup>(record);
    GameAnalytics::TrackCustomEvent(
        "experiment", {{"experimentId", player.Experiment->id}, {"variant", player.Experiment->variant}},
        true);
}

void ReadLastNews(Player&, const Json& record) {
    BackendSession::LastReadTitleNewsItemId = FromJson<ReadNewsRecord>(record).LastReadTitleNewsItemId;
}

// In this order, because one thing needs another.
const Step Steps[] = {
    {1, "TitleData", [](Login& login, auto) { FromJson(login.Info.TitleData, login.Texts); }},
    {2, "Globals", ReadTitle<&TitleData::Globals>},
    {3, "AmountOfLevels", ReadTitle<&TitleData::AmountOfLevels>},
    {4, "GuestbookUnlockLevel", ReadTitle<&TitleData::GuestbookUnlockLevel>},
    {5, "Events", ReadTitle<&TitleData::Events>},
    {7, "StoryBook", ReadTitle<&TitleData::StoryBook>},
    {8, "UpgradeGroupSettings", ReadTitle<&TitleData::UpgradeGroupSettings>},
    {9, "LeaderBoardRewards", ReadTitle<&TitleData::LeaderBoardRewards>},
    {10, "StarPass", ReadTitle<&TitleData::StarPass>},
    {1337, "VersionedTitleData", ReadTitleVersion},
    {11, "ServerTime",
     [](Login& login, auto) {
         if (!login.Data.ServerTime.IsNull())
             BackendSession::SetServerTime(login.Data.ServerTime.AsInteger());
     }},
    // Decides how many lives there can be.
    {18, RecordNames::StarPassState,
     ReadRecord<[](Player& player, const Json& record) { player.UpdateStarPassState(record, false); }>},
    {23, "UserVirtualCurrency",
     [](Login& login, auto) { FromJson(login.Info.UserVirtualCurrency, login.Currencies); }},
    {13, "UserVirtualCurrencyRechargeTimes",
     [](Login& login, auto) {
         FromJson(login.Info.UserVirtualCurrencyRechargeTimes, BackendSession::VirtualCurrenciesRechargeTime);
     }},
    {14, "UserInventory",
     [](Login& login, auto) {
         // Step 23 has only read the currencies. They are handed over here, once the star pass
         // state, which bears on the number of lives, and the recharge times have arrived.
         Player::Instance.UpdateVirtualCurrencies(login.Currencies);
         FromJson(login.Info.UserInventory, login.Inventory);
     }},
    {15, "PlayerProfile",
     [](Login& login, auto) {
         // The inventory read by step 14 is applied one step later, so an exception out of
         // UpdateInventory is reported with number 15.
         Player::Instance.UpdateInventory(login.Inventory);
         ReadOwn(login.Info.PlayerProfile, BackendSession::PlayerProfile);
     }},
    {16, "AccountInfo",
     [](Login& login, auto) {
         ReadOwn(login.Info.AccountInfo, BackendSession::AccountInfo);
         Player::Instance.CurrentLevelTriesWithoutBooster = 0;
     }},
    {17, RecordNames::Progress, ReadRecord<&Player::UpdateReadOnlyPlayerProgress>},
    {19, RecordNames::GuestbookState,
     [](Login& login, const char* name) {
         Player::Instance.UpdateGuestBookData(login.Record(name).value_or(Json()), true);
     }},
    {20, RecordNames::StoryProgress,
     [](Login& login, const char* name) {
         std::optional<Json> story = login.Record(name);
         // The pointer leads into a local and is good for this call alone; null says that there is
         // no record.
         Player::Instance.UpdateReadOnlyStoryProgress(story ? &*story : nullptr);
     }},
    {21, RecordNames::WorldState, ReadRecord<&PlayerRecords::WorldState>},
    {22, RecordNames::DailyBonus, ReadRecord<&PlayerRecords::DailyBonus>},
    {24, RecordNames::Buffs, ReadRecord<&PlayerRecords::Buffs>},
    {25, RecordNames::UpgradeCatalog, ReadRecord<&PlayerRecords::UnlockedUpgrades>},
    {26, RecordNames::Match3Events,
     ReadRecord<[](Player& player, const Json& record) { player.UpdateEvents(record, true); }>},
    {27, RecordNames::PiggyBank, ReadRecord<&Player::UpdatePiggyBank>},
    {28, RecordNames::LeaderBoard, ReadRecord<&Player::UpdateLeaderBoard>},
    {29, "PlayFabOverride",
     [](Login& login, const char* name) {
         std::optional<Json> other = login.Record(name);
         // SwitchTitle is asked only if there is an override. When it returns true, LoadLoginData
         // stops after this step: what the steps above have loaded stays in place, but the
         // experiment isn't tracked and Synced isn't set.
         login.BelongsElsewhere = other && BackendSession::SwitchTitle(other->At("TitleId").AsText());
     }},
    {30, "Experiment", ReadRecord<ReadExperiment>},
    {31, RecordNames::News, ReadRecord<ReadLastNews>},
    {32, RecordNames::Email,
     [](Login& login, const char* name) {
         // The entry's mere presence counts, even with an empty value, so this doesn't go through
         // Record.
         Player::Instance.HasOrHadEmailRegistered = login.Info.UserReadOnlyData.Find(name);
     }},
    {33, "CatalogItems",
     [](Login& login, auto) {
         if (!login.Data.CatalogItems.IsNull())
             FromJson(login.Data.CatalogItems, CurrentTitle().ItemCatalog);
     }},
    {34, "StoreItems",
     [](Login& login, auto) {
         if (!login.Data.StoreItems.IsNull())
             FromJson(login.Data.StoreItems, BackendSession::StoreItems = {});
     }},
    {35, "Level",
     [](Login& login, auto) {
         if (!login.Data.Level.IsNull())
             BackendSession::SetCurrentLevel(login.Data.Level);
     }},
    {36, "goods that were bought", // and have not been used, whatever has come between
     [](Login& login, auto) {
         // Needs the inventory from step 14 and the catalog from step 33. It runs again at the
         // next login, so an item that is still in the inventory then is unlocked once more.
         for (const InventoryItem& item : login.Inventory) {
             if (item.ItemId == "orvo.seasonpass")
                 Player::Instance.UnlockStarPass();
             const CatalogItem* sold = CurrentTitle().ItemCatalog.Find(item.ItemId);
             if (sold && sold->CustomData && sold->CustomData->type == "piggybank")
                 Player::Instance.PurchasedPiggyBank();
         }
     }},
};

// Older versions kept a level that was won and not yet booked in a file of its own.
struct KeptWin {
    std::string PlayerId;
    int Level = 0;
    Calls::LevelPlayed Report;

    template<class Archive> void Fields(Archive& a) {
        a("PlayerId", PlayerId)("Level", Level)("Report", Report);
    }
};

void TakeWinOfOlderVersion() {
    // Each file has a Guarded call of its own, so one that can't be read doesn't keep the other
    // from its turn. An exception also skips the Delete, and the file is tried again at the next
    // login.
    for (const char* file : {"WonLevel.json", "WonLevel-copy.json"})
        Guarded("won level", [&] {
            if (!Files::Exists(file))
                return;
            KeptWin win;
            if (std::optional<std::string> text = Unsealed(Files::Read(file)))
                FromJson(Json::ParseOrThrow(*text), win);
            if (!win.PlayerId.empty() && win.PlayerId != BackendSession::PlayerId)
                return;                                       // it waits for them
            // A kept win of level 12 is booked while CurrentLevel is 12; with CurrentLevel 13 the
            // file is just deleted. A text that couldn't be unsealed leaves Level at 0.
            if (win.Level == Player::Instance.CurrentLevel) { // else it has been booked
                Deeds::FinishLevel(std::move(win.Report));
                BackendSession::LoadNextLevelInformation();
            }
            Files::Delete(file);
        });
}

void LoadLoginData(const Calls::Login::Answer& data) {
    Login login{data};
    for (const Step& step : Steps) {
        try {
            step.Read(login, step.Name);
        } catch (const std::exception& error) {
            CrashReporter::Get().Report(error.what());
            // A failure in step 14 is reported as 14 Unable to ProcessLoginData, followed by the
            // cause. What the steps before it have loaded stays, Synced is not set, and no retry
            // follows from here.
            BackendSession::OnBackendError(
                {1074,
                 ToText(step.Number) + " Unable to ProcessLoginData: " + error.what(),
                 "ProcessLoginData",
                 {}});
            return;
        }
        if (login.BelongsElsewhere)
            return;
    }
    Player::GetLocalSaveData().FeatureToggleCache = CurrentTitle().Globals.FeatureToggles;
    // Reached only when every step has gone through. It is set before the services and the
    // OnDataLoaded listeners run, so they find it true.
    BackendSession::Synced = true;
    // A service that fails is missed, and keeps nobody out of the house.
    TakeWinOfOlderVersion();
    Guarded("purchases", PurchaseManager::Initialize);
    BackendSession::OnDataLoaded.Raise();
    Guarded("adverts", AdsManager::Initialize);
    Guarded("support", Support::Login);
    FeatureToggle::ForceApply();
    SocialLogin::ProcessGameLogin([mine = current] {
        if (mine == current) // the game may have started over before the player has answered
            BackendSession::OnDataSynced.Raise();
    });
}

// Built anew for each try, so a retry carries the ticket and token that BackendSession holds by
// then.
Calls::Login LoginCall() {
    const Device& device = Device::Get();
    Calls::Login call;
    call.CallerEntityProfile = {BackendSession::PlayerEntity, {BackendSession::PlayerId}};
    call.TitleAuthenticationContext = {BackendSession::Secrets.EntityToken};
    call.FunctionArgument = {device.Version(), device.Installer(), device.System(), device.Model()};
    call.SessionTicket = BackendSession::Secrets.Ticket;
    return call;
}

void Try(int retries);

void OnAnswer(const Http::Answer& answer, int retries) {
    std::string reason = answer.ErrorText;
    std::optional<Json> data = answer.Failed ? std::nullopt : Json::Parse(answer.Body, &reason);
    if (data) {
        reason = "Invalid login return object.";
        Calls::Login::Answer login;
        // From here LoadLoginData is in charge: an error in one of its steps is reported there and
        // leads to no retry.
        if (Guarded("login", [&] { FromJson(*data, login); }) && login.InfoResultPayload)
            return LoadLoginData(login);
    }
    // Zero has to be caught before the division below. Starting with 3 retries, the waits are 4, 6
    // and 12, so the pauses grow, and the fourth failure is reported. A full disk ends it at once.
    if (retries == 0 || BackendQueue::IsDiskFull())
        return BackendSession::OnBackendError({1074, "Unable to login: " + reason, "function-login", {}});
    After(*GameRoot::Instance, 12 / retries, [retries, mine = current] {
        if (mine == current)
            Try(retries - 1);
    });
}

void Try(int retries) {
    std::string address =
        Settings.ServerUrl + Settings.Overwrites.Get(Calls::Login::Name, Calls::Login::Name);
    auto onAnswer = [retries, mine = current, asked = Clock::SinceStart(),
                     reports = BackendQueue::ReportsSoFar()](const Http::Answer& answer) {
        if (mine != current)
            return;
        // What the player has done meanwhile isn't in there: it has to be told first. And when the machine
        // has slept with the answer on its way, the game's clock would be late by as long.
        constexpr double longest = 300;
        // Applies to failed answers too, before OnAnswer sees them. An answer after 300 still
        // passes; one after 300.5 leads to SyncAllData and is itself dropped.
        if (reports != BackendQueue::ReportsSoFar() || Clock::SinceStart() - asked > longest)
            BackendSession::SyncAllData();
        else
            OnAnswer(answer, retries);
    };
    Http::PostJson(*GameRoot::Instance, address, ToJson(LoginCall()).Dump(), onAnswer);
}

}

void PerformDirectFunctionLogin(int retries) {
    // Raised before the first try, so answers and timers of an earlier login find another number
    // and return.
    ++current;
    Try(retries);
}

// Nothing is aborted: a request on its way runs to its end, and its answer is dropped on arrival.
void Cancel() { ++current; }

}
