#include "session/services/AccountMove.h"

#include "platform/Routine.h"
#include "platform/services/Device.h"
#include "platform/services/GameBackend.h"
#include "session/PlayFabManager.h"
#include "session/PlayFabRequestQueue.h"
#include "session/YumbrelLife.h"
#include "session/services/GameAnalytics.h"

namespace ORVO {

static void MoveDevice(const AccountMove& move, const std::string& newId) {
    PlayFabManager::ForceNewLogin = true;
    PlayFabManager::LinkDeviceId(true, *YumbrelLife::Instance, [move, newId](const CallReply& reply) {
        if (!reply.Error) {
            Json::Object facts = {{"version", Device::Get().Version()},
                                  {"old_playfab_id", std::exchange(PlayFabManager::PlayFabID, newId)},
                                  {"current_playfab_id", newId}};
            facts.insert(facts.end(), move.Facts.begin(), move.Facts.end());
            // Past the line of reports, which is held, and still the old account's.
            GameAnalytics::TrackCustomEvent(move.Event, facts, false);
            GameAnalytics::SendPlayfabEventWithoutCallbacks(move.Event, std::move(facts));
        }
        PlayFabManager::ReSync();
        move.StartedOver(reply.Error ? &*reply.Error : nullptr);
    });
}

// What the player did in this account is told first: after the login it would go to the other one.
static Routine Run(AccountMove move) {
    co_await Until([] { return PlayFabRequestQueue::IsQueueEmpty() || !PlayFabManager::Synced; });
    if (!PlayFabManager::Synced) { // the connection has failed, and the game starts over
        move.StartedOver(nullptr);
        co_return;
    }
    PlayFabRequestQueue::Hold();
    GameBackend::Get().Call(*YumbrelLife::Instance, move.Login, move.Arguments,
                            [move](const CallReply& reply) {
                                if (reply.Error) {
                                    PlayFabRequestQueue::Restart();
                                    move.Refused(*reply.Error);
                                } else
                                    MoveDevice(move, FromJson<Calls::LoginAnswer>(reply.Result).PlayerId);
                            });
}

void MoveAccount(AccountMove move) { YumbrelLife::Instance->Start(Run(std::move(move))); }

}
