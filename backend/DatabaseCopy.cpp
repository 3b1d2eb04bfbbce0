#include "backend/DatabaseCopy.h"

#include "backend/Database.h"
#include "base/Checksum.h"
#include "base/ReadFile.h"

#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <optional>
#include <unistd.h>
#include <utility>
#include <vector>

namespace fs = std::filesystem;

namespace ORVO {

namespace {

constexpr const char* Newest = ".copy";       // as of the last commit
constexpr const char* Checked = ".start";     // older
constexpr const char* Journal = "-journal";   // what a commit is about to overwrite
constexpr std::uintmax_t MostBytes = 1 << 28; // a thousand times what a player needs

// Nothing of a file that is missing, empty, absurdly large, or not for us to read.
std::string Bytes(const std::string& file) {
    std::error_code none;
    std::uintmax_t size = fs::is_regular_file(file, none) ? fs::file_size(file, none) : 0;
    return size > 0 && size <= MostBytes && access(file.c_str(), R_OK) == 0 ? ReadFile(file) : "";
}

// None for a missing or a damaged one.
std::optional<std::string> ReadCopy(const std::string& copy) { return Unsealed(Bytes(copy)); }

// In one step, so that the old file stays until the new one is whole. Only the user can read it. What shall
// outlive a power cut waits for the disk.
bool Put(const std::string& file, const std::string& bytes, bool wait) {
    std::string beside = file + ".new";
    std::error_code error;
    std::ofstream stream(beside, std::ios::binary);
    fs::permissions(beside, fs::perms::owner_read | fs::perms::owner_write, error);
    stream << bytes;
    stream.close();
    if (int written = wait ? open(beside.c_str(), O_RDONLY | O_CLOEXEC) : -1; written >= 0) {
        fsync(written);
        close(written);
    }
    if (stream && !error)
        fs::rename(beside, file, error);
    if (stream && !error)
        return true;
    fs::remove(beside, error);
    return false;
}

// SQLite counts the commits in the header, in two places.
std::int64_t Commits(const std::string& database, std::size_t place = 24) {
    std::int64_t count = 0;
    for (unsigned char byte : database.substr(std::min(place, database.size()), 4))
        count = count << 8 | byte;
    return count;
}

// Made after the same commit, the newest copy has the same bytes. A commit that was cut short should have
// been undone: where it still counts, its journal was damaged.
bool IsDamaged(const std::string& database, const std::optional<std::string>& newest, bool interrupted) {
    if (database.empty() || Commits(database) != Commits(database, 92))
        return true;
    std::int64_t ahead = newest ? Commits(database) - Commits(*newest) : -1;
    return newest && database != *newest && (ahead == 0 || (ahead == 1 && interrupted));
}

// What came back from a backup may be read-only, or somebody else's. In our own folder we can replace it.
// False when there is nothing to do.
bool TakeOver(const std::string& file) {
    std::error_code none;
    // SQLite takes no journal that is a link.
    if (fs::is_symlink(file, none) && (file.ends_with(Journal) || !fs::exists(file, none)))
        return fs::remove(file, none);
    if (!fs::exists(file, none) ||
        (fs::is_regular_file(file, none) && access(file.c_str(), R_OK | W_OK) == 0))
        return false;
    if (std::string bytes = Bytes(file); !bytes.empty())
        return Put(file, bytes, true);
    if (fs::is_empty(file, none))
        return fs::remove(file, none);
    fs::rename(file, NameAside(file), none);
    return true;
}

// Nothing of it can be read, for it is somebody else's: the game was once started by the system's owner.
// Nothing may begin in its place.
bool IsLocked(const std::string& database) {
    bool isLocked = false, isReadable = false;
    for (const char* part : {"", Newest, Checked}) {
        std::error_code none;
        std::string file = database + part;
        if (!fs::is_regular_file(file, none) || fs::file_size(file, none) == 0)
            continue;
        if (access(file.c_str(), R_OK) != 0)
            fs::permissions(file, fs::perms::owner_read | fs::perms::owner_write, none);
        (access(file.c_str(), R_OK) == 0 ? isReadable : isLocked) = true;
    }
    return isLocked && !isReadable;
}

void SetAside(const std::string& database, std::vector<const char*> parts = {"", Journal}) {
    std::string aside = NameAside(database);
    std::error_code none;
    for (const char* part : parts)
        if (fs::is_empty(database + part, none))
            fs::remove(database + part, none);
        else if (fs::exists(database + part, none))
            fs::rename(database + part, aside + part);
}

// What is wrong with it, as far as SQLite can see; "" for nothing.
std::string DamageOf(const std::string& database) {
    try {
        Database opened(database);
        return "";
    } catch (const DamagedDatabase& error) {
        return error.what();
    }
}

// With a damaged spot of its own, a copy may still hold nearly all of the house.
bool GoOnFromDamaged(const std::string& database) {
    const std::string tried = database + ".tried";
    for (const char* kind : {Newest, Checked})
        if (std::string copy = Bytes(database + kind); !copy.empty() && Put(tried, copy, true)) {
            bool isReadable = DamageOf(tried).empty();
            if (isReadable) {
                SetAside(database);
                fs::rename(tried, database);
            }
            for (const char* part : {"", Journal})
                fs::remove(tried + part);
            if (isReadable)
                return true;
        }
    return false;
}

// Returns what to tell the player.
std::string RepairFile(const std::string& database) {
    // Opening it undoes a commit that was cut short. What lies in its unused pages then may differ.
    bool interrupted = !Bytes(database + Journal).empty();
    std::string damage = DamageOf(database);
    std::string bytes = Bytes(database);
    if (damage.empty() && !IsDamaged(bytes, ReadCopy(database + Newest), interrupted))
        return "";
    bool isAside = damage.empty() && interrupted;
    for (const char* kind : {Newest, Checked}) {
        std::optional<std::string> copy = ReadCopy(database + kind);
        if (!copy)
            continue;
        if (!std::exchange(isAside, true))
            SetAside(database);
        if (!Put(database, *copy, true))
            throw LockedDatabase("SAVED_GAME/NO_ROOM", "There is no room to repair the saved game");
        damage = DamageOf(database);
        if (!damage.empty())
            continue;
        if (interrupted && !bytes.empty())
            return "";
        return kind == Newest ? "SAVED_GAME/COPY" : "SAVED_GAME/OLDER_COPY";
    }
    if (damage.empty())
        return "";
    if (GoOnFromDamaged(database))
        return "SAVED_GAME/PART_MISSING";
    SetAside(database, {"", Journal, Newest, Checked});
    return "SAVED_GAME/NO_COPY";
}

}

void DatabaseCopy::MakeFolder(const std::string& database) {
    std::error_code error;
    fs::path folder = fs::path(database).parent_path();
    if (!folder.empty() && fs::create_directories(folder, error))
        fs::permissions(folder, fs::perms::owner_all, error);
}

std::string DatabaseCopy::Write(const std::string& database, bool isChecked) {
    std::string bytes = Bytes(database);
    if (bytes.empty())
        throw DatabaseError("The saved game has gone");
    // Without room for a copy there is still the database.
    Put(database + Newest, Sealed(bytes), isChecked);
    if (isChecked)
        Put(database + Checked, Sealed(bytes), true);
    return bytes;
}

bool DatabaseCopy::PutBack(const std::string& database, const std::string& bytes) {
    bool isTaken = TakeOver(database);
    isTaken = TakeOver(database + Journal) || isTaken;
    std::string now = Bytes(database);
    bool isOtherProgram =
        now.starts_with("SQLite") && Commits(now) == Commits(now, 92) && Commits(now) > Commits(bytes);
    if (now == bytes || isOtherProgram)
        return isTaken;
    MakeFolder(database);
    SetAside(database);
    if (!Put(database, bytes, true))
        throw LockedDatabase("SAVED_GAME/NO_ROOM", "There is no room to repair the saved game");
    return true;
}

Notice DatabaseCopy::Repair(const std::string& database) {
    if (IsLocked(database))
        throw LockedDatabase("SAVED_GAME/SOMEBODY_ELSES",
                             "The saved game belongs to another user of this machine");
    for (const char* part : {"", Journal, Newest, Checked})
        TakeOver(database + part);
    std::string term;
    try {
        term = RepairFile(database);
    } catch (const std::exception&) {
        if (access(fs::path(database).parent_path().c_str(), W_OK) == 0)
            throw;
        throw LockedDatabase("SAVED_GAME/READ_ONLY",
                             "The saved game can't be repaired: its folder is read-only");
    }
    if (!term.empty())
        return {term};
    // Somebody, or a program that keeps folders alike, has put back an older one.
    std::optional<std::string> newest = ReadCopy(database + Newest);
    if (std::string newer = NameAside(database, ".newer");
        newest && Commits(*newest) > Commits(Bytes(database)) && Put(newer, *newest, true))
        return {"SAVED_GAME/OLDER", fs::path(newer).filename().string()};
    return {};
}

}
