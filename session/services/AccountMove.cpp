#include "session/services/AccountMove.h"

#include "platform/Routine.h"
#include "platform/services/Device.h"
#include "platform/services/GameBackend.h"
#include "session/BackendQueue.h"
#include "session/BackendSession.h"
#include "session/GameRoot.h"
#include "session/services/GameAnalytics.h"

namespace ORVO {

static void MoveDevice(const AccountMove& move, const std::string& newId) {
    BackendSession::ForceNewLogin = true;
    BackendSession::LinkDeviceId(true, *GameRoot::Instance, [move, newId](const CallReply& reply) {
        if (!reply.Error) {
            Json::Object facts = {{"version", Device::Get().Version()},
                                  {"old_playfab_id", std::exchange(BackendSession::PlayerId, newId)},
                                  {"current_playfab_id", newId}};
            facts.insert(facts.end(), move.Facts.begin(), move.Facts.end());
            // Past the line of reports, which is held, and still the old account's.
            GameAnalytics::TrackCustomEvent(move.Event, facts, false);
            GameAnalytics::SendBackendEvent(move.Event, std::move(facts));
        }
        BackendSession::ReSync();
        move.StartedOver(reply.Error ? &*reply.Error : nullptr);
    });
}

// What the player did in this account is told first: after the login it would go to the other one.
static Routine Run(AccountMove move) {
    co_await Until([] { return BackendQueue::IsQueueEmpty() || !BackendSession::Synced; });
    if (!BackendSession::Synced) { // the connection has failed, and the game starts over
        move.StartedOver(nullptr);
        co_return;
    }
    BackendQueue::Hold();
    GameBackend::Get().Call(*GameRoot::Instance, move.Login, move.Arguments, [move](const CallReply& reply) {
        if (reply.Error) {
            BackendQueue::Restart();
            move.Refused(*reply.Error);
        } else
            MoveDevice(move, FromJson<Calls::LoginAnswer>(reply.Result).PlayerId);
    });
}

void MoveAccount(AccountMove move) { GameRoot::Instance->Start(Run(std::move(move))); }

}
