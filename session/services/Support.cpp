#include "session/services/Support.h"

#include "base/Clock.h"
#include "base/Text.h"
#include "platform/Localisation.h"
#include "platform/services/SupportDesk.h"
#include "session/BackendSession.h"
#include "session/GameRoot.h"
#include "session/Player.h"
#include "session/services/GameAnalytics.h"
#include "session/services/PushService.h"

#include <ctime>

namespace ORVO::Support {

namespace {

struct {
    bool Initialized = false;
    bool LoggedIn = false;
    int UnreadMessageCount = 0;
} state;

std::string Date(std::int64_t utc, const char* pattern) {
    std::time_t seconds = std::time_t(utc / 1000);
    char text[64];
    std::strftime(text, sizeof text, pattern, std::localtime(&seconds));
    return text;
}

double SpentDollars() { return BackendSession::PlayerProfile.TotalValueToDateInCents * 0.01; }

Json Request(IssueFields customIssueFields) {
    Json request;
    request["Facts"] = GetMetaData();
    request["Fields"] = ToJson(GetCustomIssueFields(std::move(customIssueFields)));
    return request;
}

// What players write to the desk is for the desk: here only the beginning counts.
void TrackConversation(const std::string& message) {
    GameAnalytics::SendBackendEvent("helpshift_interaction", {{"message", CutTo(message, 10)}});
}

}

void Initialize() {
    if (std::exchange(state.Initialized, true))
        return;
    SupportDesk::Get().Install(*GameRoot::Instance, {UpdateUnreadMessageCount, TrackConversation});
}

void Login() {
    if (!state.Initialized || state.LoggedIn)
        return;
    SupportDesk::Get().LogIn(BackendSession::PlayerId, Player::Instance.GetPlayerName().value_or(""),
                             BackendSession::GetEmailAdress());
    state.LoggedIn = true;
}

void LogOut() {
    if (state.Initialized)
        SupportDesk::Get().LogOut();
    state.LoggedIn = false;
}

void Reconnect() {
    LogOut();
    Login();
}

void Close() { state = {}; }

int UnreadMessageCount() { return state.UnreadMessageCount; }

void UpdateUnreadMessageCount() {
    if (state.Initialized)
        SupportDesk::Get().UnreadCount(*GameRoot::Instance, [](const std::string& count) {
            TryParseInt(count, state.UnreadMessageCount);
        });
}

void OpenFAQ(IssueFields customIssueFields) {
    if (state.Initialized)
        SupportDesk::Get().OpenFaq(Request(std::move(customIssueFields)));
}

void OpenConversationScreen(IssueFields customIssueFields) {
    if (state.Initialized)
        SupportDesk::Get().OpenConversation(Request(std::move(customIssueFields)));
}

// The device's id isn't among them: it opens the account.
Json GetMetaData() {
    const Player& player = Player::Instance;
    const PlayerProfile& profile = BackendSession::PlayerProfile;
    Json facts;
    facts["Level"] = player.CurrentLevel;
    facts["Chapter"] = player.CurrentChapter() + 1;
    facts["Lifetime Value"] = "$" + ToText(SpentDollars());
    facts["Game Language"] = Localisation::Current().Name;
    if (!profile.DisplayName.value_or("").empty())
        facts["Username"] = *profile.DisplayName;
    if (const auto& purchase = Player::GetLocalSaveData().LastPurchaseData) {
        std::int64_t time = Clock::UtcOfTicks(purchase->PurchaseTime);
        facts["Last Purchase"] =
            Format("{0} / {1} / {2}", purchase->TransactionId, purchase->ProductId, Date(time, "%x %H:%M"));
    }
    if (profile.Created != 0)
        facts["Install Date"] = Date(profile.Created, "%x");
    return facts;
}

IssueFields GetCustomIssueFields(IssueFields fields) {
    const Player& player = Player::Instance;
    const PlayerProfile& profile = BackendSession::PlayerProfile;
    const std::vector<std::string>& errors = Player::GetLocalSaveData().ErrorMessages;
    fields.Set("ltv", {"n", ToText(SpentDollars())});
    fields.Set("level", {"n", ToText(player.CurrentLevel)});
    fields.Set("chapter", {"n", ToText(player.CurrentChapter() + 1)});
    if (!profile.DisplayName.value_or("").empty())
        fields.Set("player_name", {"sl", *profile.DisplayName});
    if (profile.Created != 0)
        fields.Set("days_since_install", {"n", ToText((Clock::Utc() - profile.Created) / Clock::Day)});
    if (!errors.empty()) {
        fields.Set("error", {"sl", errors.front()});
        fields.Set("crash_log", {"ml", Join(errors, "\n")});
    }
    fields.Set("spend_prediction", {"b", ToText(PushService::PredictionPayer())});
    fields.Set("churn_prediction", {"b", ToText(PushService::PredictionChurn())});
    return fields;
}

void StoreErrorMessage(const std::string& message) {
    auto& messages = Player::GetLocalSaveData().ErrorMessages;
    messages.insert(messages.begin(), BackendSession::GetServerTimeText() + " - " + CutTo(message, 256));
    if (messages.size() > 5)
        messages.resize(5);
    Player::SaveLocalData();
}

}
