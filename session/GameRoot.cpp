/*
 * Ties the backend queue, the session and the player's local data to the life of the application:
 * each frame, pause, quit and end. `ResetPlayer` gives the next login a blank profile.
 */
#include "session/GameRoot.h"

#include "platform/services/SupportDesk.h"
#include "session/BackendQueue.h"
#include "session/BackendSession.h"
#include "session/HouseDeeds.h"
#include "session/Player.h"
#include "session/services/NotificationManager.h"
#include "session/services/PushService.h"
#include "session/services/Support.h"

namespace ORVO {

Ref<GameRoot> GameRoot::Instance;

void GameRoot::ResetPlayer(bool wipeData) {
    if (wipeData)
        Player::RemoveLocalData();
    Player::Instance = Player();
    // House deeds still held back belong to the old profile, so they go with it.
    HouseDeeds::Clear();
}

void GameRoot::OnLateUpdate() {
    BackendQueue::KeepWhatLasts();
    BackendSession::ReSyncIfPutOff();
}

// Runs both on leaving and on coming back. Data are saved either way, but an expiring ticket
// matters only on the return.
void GameRoot::OnPause(bool paused) {
    BackendQueue::Keep();
    NotificationManager::OnApplicationPauseStateChange(paused);
    Player::SaveLocalData();
    if (!paused && BackendSession::SessionTicketAboutToExpire())
        BackendSession::ReSync();
}

void GameRoot::OnQuit() {
    Player::SaveLocalData();
    SupportDesk::Get().OnQuit();
}

// The next one, if there is one, starts like a new process.
void GameRoot::OnDestroy() {
    BackendQueue::Close();
    BackendSession::Close();
    PushService::Close();
    Support::Close();
}

}
