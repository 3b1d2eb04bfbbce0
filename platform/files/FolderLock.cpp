#include "platform/files/FolderLock.h"

#include "base/Error.h"
#include "platform/Files.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>
#include <utility>

namespace ORVO {

static int folder = -1;

bool FolderLock::Take() {
    Release();
    try {
        folder = open(Files::Folder().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    } catch (const Error&) { // whoever writes there first will say what is wrong with it
    }
    return folder < 0 || flock(folder, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}

void FolderLock::Release() {
    if (folder >= 0)
        close(std::exchange(folder, -1));
}

}
