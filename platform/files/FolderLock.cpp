#include "platform/files/FolderLock.h"

#include "base/Error.h"
#include "platform/Files.h"

#include <cerrno>
#include <chrono>
#include <fcntl.h>
#include <sys/file.h>
#include <thread>
#include <unistd.h>
#include <utility>

namespace ORVO {

static int folder = -1;
static constexpr const char* ShowWindow = "show-window"; // a file that is there until it is answered

static bool IsTaken() { return flock(folder, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK; }

bool FolderLock::Take() {
    Release();
    try {
        folder = open(Files::Folder().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    } catch (const Error&) { // whoever writes there first will say what is wrong with it
    }
    if (folder >= 0 && IsTaken())
        return false;
    AnswerCall(); // of somebody who has gone
    return true;
}

void FolderLock::Release() {
    if (folder >= 0)
        close(std::exchange(folder, -1));
}

bool FolderLock::CallHolder() {
    int call = openat(folder, ShowWindow, O_WRONLY | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600);
    if (call < 0)
        return false;
    close(call);
    for (int i = 0; i < 40 && IsTaken(); ++i) { // it may just be closing
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        if (!IsCalled())
            return true;
    }
    return unlinkat(folder, ShowWindow, 0) != 0;
}

bool FolderLock::IsCalled() { return folder >= 0 && faccessat(folder, ShowWindow, F_OK, 0) == 0; }
void FolderLock::AnswerCall() { unlinkat(folder, ShowWindow, 0); }

}
