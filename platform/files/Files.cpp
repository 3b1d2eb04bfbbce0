#include "platform/Files.h"

#include "base/Clock.h"
#include "base/Error.h"
#include "base/ReadFile.h"
#include "platform/Engine.h"

#include <SDL.h>
#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <memory>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace fs = std::filesystem;

namespace ORVO {

namespace {

template<class Failure = Error>
[[noreturn]] void Fail(const std::string& what, const std::string& path, const std::string& reason) {
    throw Failure(what + " \"" + path + "\": " + reason);
}
[[noreturn]] void Fail(const std::string& what, const std::string& path) {
    const int reason = errno;
    if (reason == ENOSPC || reason == EDQUOT)
        Fail<DiskFull>(what, path, std::strerror(reason));
    Fail(what, path, std::strerror(reason));
}

// The place of a path below a folder. Names come from levels, players and servers, so nothing may lead
// out: neither the path as it is written nor a link that lies on its way.
fs::path Inside(const fs::path& folder, const std::string& path) {
    fs::path relative = fs::path(path).lexically_normal();
    if (relative.is_absolute() || (!relative.empty() && *relative.begin() == ".."))
        Fail("Refused the file", path, "it lies outside of the game's folder");
    std::error_code none;
    fs::path root = fs::weakly_canonical(folder, none), place = fs::weakly_canonical(root / relative, none);
    if (std::mismatch(root.begin(), root.end(), place.begin(), place.end()).first != root.end())
        Fail("Refused the file", path, "a link leads out of the game's folder");
    return place;
}

constexpr std::uintmax_t MostBytes = 1 << 28; // nothing of the game is nearly as large

std::string ReadAll(const fs::path& place, const std::string& path) {
    std::error_code none;
    if (!fs::is_regular_file(place, none)) // to read a pipe would take for ever
        Fail("Could not read", path, "there is no such file");
    if (fs::file_size(place, none) > MostBytes)
        Fail("Could not read", path, "it is too large");
    std::ifstream file(place, std::ios::binary | std::ios::ate);
    if (!file)
        Fail("Could not read", path);
    std::string bytes(std::size_t(file.tellg()), 0);
    file.seekg(0);
    if (!file.read(bytes.data(), std::streamsize(bytes.size())))
        Fail("Could not read", path);
    return bytes;
}

std::vector<std::string> Names(const fs::path& place) {
    std::vector<std::string> names;
    std::error_code none;
    for (const fs::directory_entry& entry : fs::directory_iterator(place, none))
        names.push_back(entry.path().filename());
    std::sort(names.begin(), names.end());
    return names;
}

void MakePrivateFolder(const fs::path& place, const std::string& path) {
    std::error_code isClosed; // nobody can look into a folder of somebody else
    if (place.has_parent_path() && !fs::exists(place.parent_path(), isClosed))
        MakePrivateFolder(place.parent_path(), path);
    if (mkdir(place.c_str(), 0700) != 0 && errno != EEXIST)
        Fail("Could not make the folder", path);
}

class OpenFile {
public:
    explicit OpenFile(int number) : number(number) {}
    ~OpenFile() { Close(); }
    bool Write(const std::string& bytes) {
        for (std::size_t done = 0; done < bytes.size();) {
            ssize_t written = write(number, bytes.data() + done, bytes.size() - done);
            if (written < 0 && errno != EINTR)
                return false;
            done += std::size_t(std::max<ssize_t>(written, 0));
        }
        return true;
    }
    // While the clocks are virtual, a file is as old as they say.
    void Date() {
        if (!Clock::IsVirtual())
            return;
        timespec now = {time_t(Clock::Utc() / 1000), long(Clock::Utc() % 1000 * 1000000)};
        timespec both[] = {now, now};
        futimens(number, both);
    }
    bool Save() { return fsync(number) == 0; }
    bool Close() { return number < 0 || close(std::exchange(number, -1)) == 0; }

private:
    int number;
};

}

namespace Files {

std::string Folder() {
    fs::path folder = Engine::Options().DataFolder;
    if (folder.empty()) {
        const char* data = std::getenv("XDG_DATA_HOME");
        const char* home = std::getenv("HOME");
        folder = data && *data ? fs::path(data) : fs::path(home ? home : ".") / ".local/share";
        folder /= "guest-house";
    }
    std::error_code isClosed;
    if (!fs::exists(folder, isClosed))
        MakePrivateFolder(fs::absolute(folder), folder);
    return folder;
}

bool Exists(const std::string& path) {
    try {
        return fs::exists(Inside(Folder(), path));
    } catch (const Error&) { // a link leads out of the folder
        return false;
    }
}

std::string Read(const std::string& path) { return ReadAll(Inside(Folder(), path), path); }

void Write(const std::string& path, const std::string& bytes) {
    fs::path place = Inside(Folder(), path);
    if (fs::is_directory(place))
        SetAside(path);
    std::string beside = place.string() + ".XXXXXX";
    int number = mkstemp(beside.data()); // only the user can read it
    if (number < 0)
        Fail("Could not write", path);
    OpenFile file(number);
    bool whole = file.Write(bytes);
    file.Date();
    if (!whole || !file.Save() || !file.Close() || rename(beside.c_str(), place.c_str()) != 0) {
        int reason = errno;
        unlink(beside.c_str());
        errno = reason;
        Fail("Could not write", path);
    }
}

void Append(const std::string& path, const std::string& bytes) {
    int number = open(Inside(Folder(), path).c_str(), O_WRONLY | O_CREAT | O_APPEND | O_NOFOLLOW, 0600);
    if (number < 0)
        Fail("Could not write", path);
    OpenFile file(number);
    if (!file.Write(bytes))
        Fail("Could not write", path);
    file.Date();
}

std::string FirstLine(const std::string& path) {
    std::string line;
    try {
        std::string text = Read(path);
        line = text.substr(0, text.find('\n'));
    } catch (const Error&) { // there is none
    }
    if (!line.empty() && line.back() == '\r')
        line.pop_back();
    return line;
}

void SetAside(const std::string& path) {
    fs::path place = Inside(Folder(), path);
    if (rename(place.c_str(), NameAside(place).c_str()) != 0)
        Fail("Could not rename", path);
}

void Delete(const std::string& path) {
    std::error_code error;
    fs::path place = Inside(Folder(), path);
    if (fs::is_directory(place, error) && !fs::is_empty(place, error))
        return SetAside(path); // somebody has put it there
    fs::remove(place, error);
    if (error)
        Fail("Could not delete", path, error.message());
}

void MakeFolder(const std::string& path) { MakePrivateFolder(Inside(Folder(), path), path); }

std::vector<std::string> List(const std::string& folder) { return Names(Inside(Folder(), folder)); }

double AgeInSeconds(const std::string& path) {
    struct stat facts;
    if (stat(Inside(Folder(), path).c_str(), &facts) != 0)
        Fail("Could not read", path);
    return double(Clock::Utc()) / 1000 - (double(facts.st_mtim.tv_sec) + double(facts.st_mtim.tv_nsec) / 1e9);
}

double FreeMegabytes() {
    std::error_code unknown; // counts as plenty
    return double(fs::space(Folder(), unknown).available) / 1e6;
}

bool HasRoom() {
    if (FreeMegabytes() < 1)
        return false;
    try {
        Write("room", std::string(1'000'000, ' '));
        Delete("room");
        return true;
    } catch (const Error&) {
        return false;
    }
}

std::int32_t TickCount() {
    timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now);
    std::int64_t sinceStart = std::int64_t(now.tv_sec) * 1000 + now.tv_nsec / 1000000;
    return std::int32_t(Clock::IsVirtual() ? std::int64_t(Clock::SinceStart() * 1000) : sinceStart);
}

}

namespace Assets {

std::string Folder() {
    if (!Engine::Options().AssetFolder.empty())
        return Engine::Options().AssetFolder;
    static const fs::path besideProgram = [] {
        std::unique_ptr<char, void (*)(void*)> folder(SDL_GetBasePath(), SDL_free);
        return fs::path(folder ? folder.get() : "") / "assets";
    }();
    return besideProgram.string();
}

// What the build prepared may consist of links to where it lies.
static fs::path Place(const std::string& path) {
    fs::path relative = fs::path(path).lexically_normal();
    if (relative.is_absolute() || (!relative.empty() && *relative.begin() == ".."))
        Fail("Refused the file", path, "it lies outside of the game's folder");
    return fs::path(Folder()) / relative;
}

bool Exists(const std::string& path) { return fs::exists(Place(path)); }
std::string Read(const std::string& path) { return ReadAll(Place(path), path); }
std::string TryRead(const std::string& path) {
    try {
        return Read(path);
    } catch (const Error& error) {
        Log::Error(error.what());
        return "";
    }
}
std::vector<std::string> List(const std::string& folder) { return Names(Place(folder)); }

}

}
