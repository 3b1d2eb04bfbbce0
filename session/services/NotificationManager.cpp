/*
 * Plans local notifications when the game is left and clears them when it comes back.
 * OnApplicationPauseStateChange drives both: on return it first reports the notification that
 * opened the game, and on leaving it cancels the old plan before making a new one.
 * ScheduleNotification looks up the type and respects the player's setting, and Schedule fills in
 * the texts and sends it.
 */
#include "session/services/NotificationManager.h"

#include "base/Clock.h"
#include "platform/Localisation.h"
#include "platform/services/GameBackend.h"
#include "platform/services/Notifications.h"
#include "player/calls/AccountCalls.h"
#include "session/BackendSession.h"
#include "session/GameRoot.h"
#include "session/GameValues.h"
#include "session/Player.h"
#include "session/services/GameAnalytics.h"

namespace ORVO::NotificationManager {

bool scheduleTestNotification = false;
Signal<> Leaving;

namespace {

constexpr const char* Channel = "default";

std::optional<Notification> lastOpened; // has been reported

void Schedule(const NotificationType& type, std::int64_t delay) {
    Notification notification;
    notification.Time = Clock::Utc() + delay;
    notification.Title = Localisation::Translate(type.TitleTerm);
    notification.Text = Localisation::Translate(type.TextTerm);
    notification.SmallIcon = type.AndroidSmallIcon;
    notification.LargeIcon = type.AndroidLargeIcon;
    // CheckAppOpenNotification reads this type again when the player opens the game through the
    // notification.
    notification.Data = Json(Json::Object{{"type", type.Id}}).Dump();
    Notifications::Get().Send(Channel, notification);
}

void ScheduleNotifications() {
    if (!Player::GetSettings().Notifications)
        return;
    // The flag is cleared as it is read, so the test happens at one pause only. It replaces the
    // whole plan: `Leaving` isn't raised either.
    if (std::exchange(scheduleTestNotification, false))
        return ScheduleNotification("lives_refilled", 5 * Clock::Second);
    Player& player = Player::Instance;
    // A player who isn't synced counts as having nothing to wait for, and a wait of 0 plans
    // nothing. Otherwise the message comes five seconds after the lives are full.
    if (std::int64_t wait = player.Synced ? player.TimeTillFullLives() : 0)
        ScheduleNotification("lives_refilled", wait + 5 * Clock::Second);
    // Raised after the old plan has been cancelled, so what listeners schedule now remains.
    Leaving.Raise();
}

}

void Initialize() {
    CancelAllNotifications();
    Notifications::Get().MakeChannel(Channel, "Game Notifications", "Notifications related to gameplay");
}

void CancelAllNotifications() {
    Notifications::Get().CancelShown();
    Notifications::Get().CancelScheduled();
}

void SetNotificationsEnabled(bool enabled) {
    Player::GetSettings().Notifications = enabled;
    if (!enabled)
        CancelAllNotifications();
    Player::SaveLocalData();
}

void OnApplicationPauseStateChange(bool paused) {
    if (!paused)
        CheckAppOpenNotification();
    // Needed on leaving, too: without it a second pause would add to what was planned before.
    CancelAllNotifications();
    if (paused)
        ScheduleNotifications();
}

void ScheduleNotification(const std::string& typeId, std::int64_t delay, const std::string& textTerm) {
    const NotificationType* pattern = GameValues::Instance().GetNotificationType(typeId);
    if (!pattern || !Player::GetSettings().Notifications)
        return;
    NotificationType type = *pattern;
    // A term without a translation leaves the type's own text in place. The change is made to a
    // copy, so the shared pattern stays as it was.
    if (!Localisation::Translate(textTerm).empty())
        type.TextTerm = textTerm;
    Schedule(type, delay);
}

void CheckAppOpenNotification() {
    std::optional<Notification> opened = Notifications::Get().OpenedWith();
    // The same notification may still be given at a later return. An equal id or an equal time is
    // enough to count as already reported.
    if (!opened || (lastOpened && (lastOpened->Id == opened->Id || lastOpened->Time == opened->Time)))
        return;
    lastOpened = opened;
    std::optional<Json> data = Json::Parse(opened->Data);
    // Data that can't be read or has no type is still reported, as "unknown".
    const Json* type = data ? data->Find("type") : nullptr;
    GameAnalytics::TrackNotificationOpened("local", type ? type->AnyText() : "unknown");
}

// A token that comes before the player's id is known is dropped here, so it has to be passed again
// after the login.
void RegisterPushNotificationToken(const std::string& token) {
    if (!token.empty() && !BackendSession::PlayerId.empty())
        GameBackend::Get().Call(*GameRoot::Instance, Calls::RegisterPush::Name,
                                ToJson(Calls::RegisterPush{token}), {});
}

}
