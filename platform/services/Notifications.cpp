/*
 * Keeps local notifications in a list and hands those that are due to the desktop's notify-send.
 * Send only adds to the list; ShowDue, joined to the engine's Waiting signal, later starts a
 * process for each one that has come due since its last run. An entry counts as shown once its
 * time has come, and stays listed until it is cancelled, so OpenedWith can still find it.
 */
#include "platform/services/Notifications.h"

#include "base/Clock.h"
#include "platform/Engine.h"
#include "platform/Signal.h"
#include "platform/services/ServiceCalls.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace ORVO {

namespace {

// Asks the desktop to show them, without a shell. It may take its time: nobody waits for that.
class DesktopNotes {
public:
    void Show(const Notification& notification) {
        // waitpid gives 0 only for a process that still runs. Finished ones are collected here, so
        // that they don't stay as zombies, and are dropped along with those it can't find.
        std::erase_if(asked, [](pid_t process) { return waitpid(process, nullptr, WNOHANG) != 0; });
        std::string title = notification.Title, text = notification.Text;
        char program[] = "notify-send", end[] = "--";
        // "--" ends the options, so a title such as "-5 coins" is taken as text. The strings are
        // copies because the argument list needs writable characters.
        char* arguments[] = {program, end, title.data(), text.data(), nullptr};
        pid_t process;
        if (posix_spawnp(&process, program, nullptr, nullptr, arguments, environ) == 0)
            asked.push_back(process);
    }

private:
    std::vector<pid_t> asked;
};

class DesktopNotifications final : public Notifications, public Tracked {
public:
    DesktopNotifications() { Engine::Waiting().Add(*this, &DesktopNotifications::ShowDue); }

    void MakeChannel(const std::string& id, const std::string&, const std::string&) override {
        ServiceCalls::Note("Notifications.MakeChannel", id);
    }

    int Send(const std::string&, const Notification& notification) override {
        ServiceCalls::Note("Notifications.Send", notification.Title);
        scheduled.push_back(notification);
        // The stored copy gets the number, whatever Id came in; the first is 1.
        return scheduled.back().Id = ++lastId;
    }

    void CancelShown() override {
        // A time equal to now counts as shown, here as in ShowDue, so the two cancels never hit
        // the same entry at one moment.
        std::erase_if(scheduled, [](const Notification& n) { return n.Time <= Clock::Utc(); });
    }
    void CancelScheduled() override {
        std::erase_if(scheduled, [](const Notification& n) { return n.Time > Clock::Utc(); });
    }
    const std::vector<Notification>& Scheduled() const override { return scheduled; }

    // The desktop doesn't tell whether one was clicked: who comes back after one has been shown is
    // taken to have followed it.
    std::optional<Notification> OpenedWith() const override {
        std::optional<Notification> latest;
        // With equal times the one sent later wins, because of the >=.
        for (const Notification& one : scheduled)
            if (one.Time <= Clock::Utc() && (!latest || one.Time >= latest->Time))
                latest = one;
        return latest;
    }

private:
    void ShowDue() {
        for (const Notification& one : scheduled)
            if (one.Time <= Clock::Utc() && one.Time > shownUntil)
                desktop.Show(one);
        shownUntil = Clock::Utc();
    }

    DesktopNotes desktop;
    std::vector<Notification> scheduled;
    std::int64_t shownUntil = 0;
    int lastId = 0;
};

}

std::unique_ptr<Notifications> Notifications::MakeStandIn() {
    return std::make_unique<DesktopNotifications>();
}

}
