#include "backend/levels/LevelFolder.h"

#include "base/ReadFile.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <unistd.h>

namespace fs = std::filesystem;

namespace ORVO {

namespace {

bool IsPlain(unsigned char c) {
    return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || c == '_' || c == '-';
}

std::string FileName(const std::string& id) {
    std::string name;
    for (unsigned char c : id)
        if (IsPlain(c))
            name += char(c);
        else
            name += {'%', "0123456789ABCDEF"[c >> 4], "0123456789ABCDEF"[c & 15]};
    return name;
}

std::string IdOf(const std::string& fileName) {
    std::string id;
    for (std::size_t i = 0; i < fileName.size(); ++i)
        if (fileName[i] == '%' && i + 2 < fileName.size()) {
            id += char(std::strtol(fileName.substr(i + 1, 2).c_str(), nullptr, 16));
            i += 2;
        } else
            id += fileName[i];
    return id;
}

}

void ReplaceFile(const std::string& path, const std::string& bytes, bool secret) {
    std::string beside = path + ".new";
    fs::create_directories(fs::path(path).parent_path());
    int file = open(beside.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, secret ? 0600 : 0666);
    std::size_t done = 0;
    while (file >= 0 && done < bytes.size()) {
        ssize_t written = write(file, bytes.data() + done, bytes.size() - done);
        if (written < 0 && errno != EINTR)
            break;
        done += std::size_t(std::max<ssize_t>(written, 0));
    }
    bool whole = file >= 0 && done == bytes.size() && fsync(file) == 0;
    int reason = errno;
    if (file >= 0)
        close(file);
    if (!whole || rename(beside.c_str(), path.c_str()) != 0) {
        reason = whole ? errno : reason;
        unlink(beside.c_str());
        throw Error("Could not write \"" + fs::path(path).filename().string() +
                    "\": " + std::strerror(reason));
    }
}

// --- Records ---

bool IdComesFirst(const std::string& a, const std::string& b) {
    return a.size() != b.size() ? a.size() < b.size() : a < b;
}

std::string RecordFolder::PathOf(const std::string& id) const { return folder + "/" + FileName(id) + ending; }

std::vector<std::string> RecordFolder::Ids() const {
    std::vector<std::string> ids;
    std::error_code none;
    for (const fs::directory_entry& entry : fs::directory_iterator(folder, none))
        if (entry.path().extension() == ending)
            ids.push_back(IdOf(entry.path().stem()));
    std::sort(ids.begin(), ids.end(), IdComesFirst);
    return ids;
}

bool RecordFolder::Has(const std::string& id) const { return fs::exists(PathOf(id)); }

std::optional<std::string> RecordFolder::Read(const std::string& id) const {
    if (!Has(id))
        return {};
    return ReadFile(PathOf(id));
}

void RecordFolder::Write(const std::string& id, const std::string& text) const {
    ReplaceFile(PathOf(id), text);
}

void RecordFolder::Remove(const std::string& id) const { fs::remove(PathOf(id)); }

// --- Lists of records ---

std::vector<RecordFile::Line> RecordFile::Lines() const {
    std::vector<Line> lines;
    int number = 0;
    if (fs::exists(path))
        for (const std::string& line : Split(ReadFile(path), '\n')) {
            ++number;
            bool marksMerge = false;
            for (const char* mark : {"<<<<<<<", "|||||||", "=======", ">>>>>>>"})
                marksMerge |= line.starts_with(mark);
            if (!marksMerge && !Trim(line).empty())
                lines.push_back({number, line});
        }
    return lines;
}

std::string RecordFile::WhereIs(const Line& line) const {
    return Format("\"{0}\", line {1}, can't be read: ", fs::path(path).filename().string(), line.Number);
}

void RecordFile::WriteLines(const std::vector<Json>& lines) const {
    std::string text;
    for (const Json& line : lines)
        text += line.Dump() + "\n";
    if ((fs::exists(path) ? ReadFile(path) : "") != text)
        ReplaceFile(path, text);
}

// --- The order of the game ---

std::vector<std::string> LevelFolder::Order() const {
    if (!fs::exists(orderFile))
        return Ids();
    std::vector<std::string> ids;
    for (const std::string& line : Split(ReadFile(orderFile), '\n'))
        if (std::string id = Trim(line); !id.empty())
            ids.push_back(id);
    return ids;
}

void LevelFolder::SetOrder(const std::vector<std::string>& ids) const {
    if (fs::exists(orderFile) && Order() == ids)
        return; // with the blank lines that somebody has put in
    ReplaceFile(orderFile, Join(ids, "\n") + "\n");
}

std::vector<std::string> LevelFolder::GameFiles() const {
    std::vector<std::string> files;
    for (const std::string& id : Order())
        if (id != EmptyPlace)
            files.push_back(!Has(id) && Retired.Has(id) ? Retired.PathOf(id) : PathOf(id));
    return files;
}

}
