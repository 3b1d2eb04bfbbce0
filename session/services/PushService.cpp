/*
 * Connects push messages and remotely kept settings to the game, through one shared `state`.
 * Initialize asks whether the service is ready and SyncData does the work; whichever comes second
 * starts the registration and the fetch. The fetched predictions then land in `state`, where the
 * getters read them.
 */
#include "session/services/PushService.h"

#include "platform/services/RemoteSettings.h"
#include "platform/services/SupportDesk.h"
#include "session/GameRoot.h"
#include "session/services/GameAnalytics.h"
#include "session/services/NotificationManager.h"

namespace ORVO::PushService {

namespace {

struct {
    bool Ready = false;
    bool SyncedBeforeReady = false;
    bool Listening = false;
    bool Payer = false, Churn = false;
} state;

Tracked& Root() { return *GameRoot::Instance; }

void OnMessage(const Json& data, bool opened) {
    auto value = [&](const char* key, const char* otherwise) {
        const Json* found = data.Find(key);
        return found ? found->AnyText() : otherwise;
    };
    std::string origin = value("origin", "remote");
    if (origin == "helpshift")
        SupportDesk::Get().HandlePush(data.Dump());
    if (opened)
        GameAnalytics::TrackNotificationOpened(origin, value("id", "unknown"));
}

// Once: every pass through the start screen asks for it.
void RegisterForPushNotification() {
    if (std::exchange(state.Listening, true))
        return;
    RemoteSettings::Get().OnToken(&Root(), &NotificationManager::RegisterPushNotificationToken);
    RemoteSettings::Get().OnMessage(&Root(), &OnMessage);
}

void CheckPrediction(const std::string& prediction, bool& expected) {
    std::string value = RemoteSettings::Get().Value(prediction);
    if (value.empty())
        return;
    // A value of "true" for prediction_payer is tracked as prediction_payer_true. `expected` only
    // goes from false to true here; Close is what clears it.
    GameAnalytics::TrackCustomEvent(prediction + "_" + value, true);
    expected = expected || value == "true";
}

void FetchData() {
    // Both outcomes are ignored: after a failed fetch the predictions are still read, from
    // whatever values are there.
    RemoteSettings::Get().Fetch(&Root(), [](bool) {
        RemoteSettings::Get().Activate(&Root(), [](bool) {
            CheckPrediction("prediction_payer", state.Payer);
            CheckPrediction("prediction_churn", state.Churn);
        });
    });
}

}

void Initialize() {
    RemoteSettings::Get().Check(&Root(), [](bool ready) {
        state.Ready = ready;
        if (ready && state.SyncedBeforeReady)
            SyncData();
    });
}

void SyncData() {
    // Noted for Initialize, whose callback calls this again once the service is ready; that second
    // pass clears the note.
    state.SyncedBeforeReady = !state.Ready;
    if (!state.Ready)
        return;
    RegisterForPushNotification();
    FetchData();
}

void Close() { state = {}; }

bool Ready() { return state.Ready; }
bool PredictionPayer() { return state.Payer; }
bool PredictionChurn() { return state.Churn; }

}
