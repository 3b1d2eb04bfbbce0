#include "session/services/NotificationManager.h"

#include "base/Clock.h"
#include "platform/Localisation.h"
#include "platform/services/GameBackend.h"
#include "platform/services/Notifications.h"
#include "session/GameValues.h"
#include "session/PlayFabManager.h"
#include "session/Player.h"
#include "session/YumbrelLife.h"
#include "session/services/GameAnalytics.h"
#include "story/StoryBook.h"

namespace ORVO::NotificationManager {

bool scheduleTestNotification = false;

namespace {

constexpr const char* Channel = "default";
constexpr std::int64_t Second = 1000;

std::optional<Notification> lastOpened; // has been reported

void Schedule(const NotificationType& type, std::int64_t delay) {
    Notification notification;
    notification.Time = Clock::Utc() + delay;
    notification.Title = Localisation::Translate(type.TitleTerm);
    notification.Text = Localisation::Translate(type.TextTerm);
    notification.SmallIcon = type.AndroidSmallIcon;
    notification.LargeIcon = type.AndroidLargeIcon;
    notification.Data = Json(Json::Object{{"type", type.Id}}).Dump();
    Notifications::Get().Send(Channel, notification);
}

void ScheduleTimedTaskNotifications() {
    const NotificationType* pattern = GameValues::Instance().GetNotificationType("timed_task_completed");
    const StoryChapter* chapter = StoryBook::Instance().GetActiveChapter();
    if (!pattern || !chapter)
        return;
    for (const StoryTask* task : chapter->GetActiveTasks()) {
        std::int64_t left = task->GetWaitTimeLeft();
        if (left <= Second)
            continue;
        NotificationType type = *pattern;
        // A task may have words of its own.
        if (!Localisation::Translate(task->TimedNotificationTerm).empty())
            type.TextTerm = task->TimedNotificationTerm;
        Schedule(type, left);
    }
}

void ScheduleNotifications() {
    if (!Player::GetSettings().Notifications)
        return;
    if (std::exchange(scheduleTestNotification, false))
        return ScheduleNotification("lives_refilled", 5 * Second);
    Player& player = Player::Instance;
    if (std::int64_t wait = player.Synced ? player.TimeTillFullLives() : 0)
        ScheduleNotification("lives_refilled", wait + 5 * Second);
    ScheduleTimedTaskNotifications();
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
    CancelAllNotifications();
    if (paused)
        ScheduleNotifications();
}

void ScheduleNotification(const std::string& typeId, std::int64_t delay) {
    const NotificationType* type = GameValues::Instance().GetNotificationType(typeId);
    if (type && Player::GetSettings().Notifications)
        Schedule(*type, delay);
}

void CheckAppOpenNotification() {
    std::optional<Notification> opened = Notifications::Get().OpenedWith();
    if (!opened || (lastOpened && (lastOpened->Id == opened->Id || lastOpened->Time == opened->Time)))
        return;
    lastOpened = opened;
    std::optional<Json> data = Json::Parse(opened->Data);
    const Json* type = data ? data->Find("type") : nullptr;
    GameAnalytics::TrackNotificationOpened("local", type ? type->AnyText() : "unknown");
}

void RegisterPushNotificationToken(const std::string& token) {
    if (!token.empty() && !PlayFabManager::PlayFabID.empty())
        GameBackend::Get().Call(*YumbrelLife::Instance, Endpoint::RegisterPush,
                                Json::Object{{"DeviceToken", token}}, {});
}

}
