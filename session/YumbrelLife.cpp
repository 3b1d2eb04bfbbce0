/*
 * Passes the app's pause, quit and destroy events on to the session's managers, and puts the
 * player back to an empty profile. The local data is saved on pausing, on coming back and on
 * quitting.
 */
#include "session/YumbrelLife.h"

#include "platform/services/SupportDesk.h"
#include "session/PlayFabManager.h"
#include "session/PlayFabRequestQueue.h"
#include "session/PlayFabWorldState.h"
#include "session/Player.h"
#include "session/services/FirebaseManager.h"
#include "session/services/HelpShiftManager.h"
#include "session/services/NotificationManager.h"

namespace ORVO {

Ref<YumbrelLife> YumbrelLife::Instance;

void YumbrelLife::ResetPlayer(bool wipeData) {
    // The profile in memory is replaced either way; without `wipeData` the local data stays.
    if (wipeData)
        Player::RemoveLocalData();
    Player::Instance = Player();
    PlayFabWorldState::Clear();
}

void YumbrelLife::OnPause(bool paused) {
    NotificationManager::OnApplicationPauseStateChange(paused);
    Player::SaveLocalData();
    // Checked only on coming back, as the ticket may have aged during the pause.
    if (!paused && PlayFabManager::SessionTicketAboutToExpire())
        PlayFabManager::ReSync();
}

void YumbrelLife::OnQuit() {
    Player::SaveLocalData();
    SupportDesk::Get().OnQuit();
}

// The next one, if there is one, starts like a new process.
void YumbrelLife::OnDestroy() {
    PlayFabRequestQueue::Close();
    PlayFabManager::Close();
    FirebaseManager::Close();
    HelpShiftManager::Close();
}

}
