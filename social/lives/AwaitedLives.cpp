/*
 * While a player without lives waits for friends, pulls the inbox again: for 15 minutes after
 * Expect has noted the server's time, OnUpdate calls Look, which pulls if the inbox was last asked
 * over a minute ago.
 */
#include "social/lives/AwaitedLives.h"

#include "base/Clock.h"
#include "session/Player.h"
#include "session/ServerTime.h"
#include "world/WorldUI.h"

namespace ORVO {

static std::int64_t askedAt = 0; // friends, by the server's clock

static std::int64_t Since(std::int64_t time) { return BackendSession::GetServerTimeMilliseconds() - time; }

void AwaitedLives::Expect() { askedAt = BackendSession::GetServerTimeMilliseconds(); }

void AwaitedLives::Look() {
    Player& player = Player::Instance;
    if (player.Synced && player.GetRealLives() < 1 && !player.Inbox.HasSentLives &&
        Since(player.Inbox.AskedAt) > Clock::Minute)
        WorldUI::Instance->PullInboxNotifications();
}

void AwaitedLives::OnUpdate() {
    // Zero stands for not asked yet, so after a start the window opens once by itself, as soon as
    // the player is synced.
    if (askedAt == 0 && Player::Instance.Synced)
        Expect(); // perhaps they were, before the game was started anew
    if (Since(askedAt) < 15 * Clock::Minute)
        Look();
}

}
