#include "platform/services/Notifications.h"

#include "base/Clock.h"
#include "platform/Stages.h"
#include "platform/services/ServiceCalls.h"

#include <SDL.h>
#include <algorithm>
#include <mutex>
#include <spawn.h>
#include <sys/wait.h>

extern char** environ;

namespace ORVO {

namespace {

// Asks the desktop to show it, without a shell.
void Pop(const Notification& notification) {
    std::string title = notification.Title, text = notification.Text;
    char program[] = "notify-send", end[] = "--";
    char* arguments[] = {program, end, title.data(), text.data(), nullptr};
    pid_t process;
    if (posix_spawnp(&process, program, nullptr, nullptr, arguments, environ) == 0)
        waitpid(process, nullptr, 0);
}

// No frame runs while the window is minimised, so a timer of the system shows what is due.
class DesktopNotifications final : public Notifications {
public:
    ~DesktopNotifications() override { CancelScheduled(); }

    void MakeChannel(const std::string& id, const std::string&, const std::string&) override {
        ServiceCalls::Note("Notifications.MakeChannel", id);
    }

    int Send(const std::string&, const Notification& notification) override {
        std::lock_guard guard(lock);
        scheduled.push_back(notification);
        scheduled.back().Id = ++lastId;
        ServiceCalls::Note("Notifications.Send", notification.Title);
        if (!Clock::IsVirtual()) {
            std::int64_t wait = std::clamp<std::int64_t>(notification.Time - Clock::Utc(), 1, INT32_MAX);
            timers.push_back(SDL_AddTimer(Uint32(wait), &OnTimer, this));
        }
        return lastId;
    }

    void CancelShown() override {
        std::lock_guard guard(lock);
        std::erase_if(scheduled, [](const Notification& n) { return n.Time <= Clock::Utc(); });
    }
    void CancelScheduled() override {
        for (SDL_TimerID timer : std::exchange(timers, {}))
            SDL_RemoveTimer(timer);
        std::lock_guard guard(lock);
        std::erase_if(scheduled, [](const Notification& n) { return n.Time > Clock::Utc(); });
    }
    const std::vector<Notification>& Scheduled() const override { return scheduled; }

    // The desktop doesn't tell whether one was clicked: who comes back after one has been shown is
    // taken to have followed it.
    std::optional<Notification> OpenedWith() const override {
        std::lock_guard guard(lock);
        std::optional<Notification> latest;
        for (const Notification& one : scheduled)
            if (one.Time <= Clock::Utc() && (!latest || one.Time >= latest->Time))
                latest = one;
        return latest;
    }

private:
    static Uint32 OnTimer(Uint32, void* self) {
        static_cast<DesktopNotifications*>(self)->ShowDue();
        return 0;
    }
    void ShowDue() {
        std::vector<Notification> due;
        {
            std::lock_guard guard(lock);
            for (const Notification& one : scheduled)
                if (one.Time <= Clock::Utc() && one.Time > shownUntil)
                    due.push_back(one);
            shownUntil = Clock::Utc();
        }
        if (Stages::IsMinimised())
            for (const Notification& one : due)
                Pop(one);
    }

    mutable std::mutex lock;
    std::vector<Notification> scheduled;
    std::vector<SDL_TimerID> timers;
    std::int64_t shownUntil = 0;
    int lastId = 0;
};

}

std::unique_ptr<Notifications> Notifications::MakeStandIn() {
    return std::make_unique<DesktopNotifications>();
}

}
