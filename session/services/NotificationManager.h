#pragma once

#include "platform/Signal.h"

#include <cstdint>
#include <string>

namespace ORVO {

// Reminders while the game is in the background: lives are full again, a story task is done. They are
// planned when it goes there, and taken back when it returns.
namespace NotificationManager {

void Initialize();
void SetNotificationsEnabled(bool enabled);
void OnApplicationPauseStateChange(bool paused);
void CheckAppOpenNotification(); // was the game opened by one?
void CancelAllNotifications();
void RegisterPushNotificationToken(const std::string& token);

// By the name of its template in `GameValues`, after so many milliseconds. It may have words of its own.
void ScheduleNotification(const std::string& typeId, std::int64_t delay, const std::string& textTerm = "");
extern Signal<> Leaving; // the player has left the game: whoever has something to announce schedules it now

extern bool scheduleTestNotification; // at the next pause, for the developers' menu

}

}
