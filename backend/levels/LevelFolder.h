#pragma once

#include "base/Json.h"

#include <optional>
#include <string>
#include <vector>

namespace ORVO {

// Among ids: Level_2 comes before Level_10.
bool IdComesFirst(const std::string& a, const std::string& b);

// Records in files of their own, each named after its id. An id can hold anything: what could mean another
// place on the disk is written out as "%2F".
class RecordFolder {
public:
    explicit RecordFolder(std::string folder, std::string ending = ".json")
        : folder(std::move(folder)), ending(std::move(ending)) {}

    std::vector<std::string> Ids() const; // sorted
    bool Has(const std::string& id) const;
    std::optional<std::string> Read(const std::string& id) const;
    void Write(const std::string& id, const std::string& text) const;
    void Remove(const std::string& id) const;
    std::string PathOf(const std::string& id) const;

private:
    std::string folder, ending;
};

// Records in one file, a line for each, so that people can commit it and merge what several of them have
// changed.
class RecordFile {
public:
    explicit RecordFile(std::string path) : path(std::move(path)) {}

    // Passes over what can't be read. Of a merge that nobody has finished it takes both sides.
    template<class Record> std::vector<Record> Read(std::string* damage = nullptr) const {
        std::vector<Record> records;
        for (const Line& line : Lines())
            try {
                FromJson(Json::ParseOrThrow(line.Text), records.emplace_back());
            } catch (const Error& error) {
                records.pop_back();
                if (damage && damage->empty())
                    *damage = WhereIs(line) + error.what();
            }
        return records;
    }
    // An `Error` names the first line that can't be read: the next save would lose it.
    template<class Record> void CheckWhole() const {
        std::string damage;
        Read<Record>(&damage);
        if (!damage.empty())
            throw Error(damage + ". Mend that line first, or take it out: nothing was saved.");
    }
    template<class Record> void Write(const std::vector<Record>& records) const {
        CheckWhole<Record>();
        WriteLines(ToJson(records).Items());
    }

private:
    struct Line {
        int Number;
        std::string Text;
    };
    std::vector<Line> Lines() const; // without those that only mark the sides of a merge
    std::string WhereIs(const Line& line) const;
    void WriteLines(const std::vector<Json>& lines) const; // unless they are there already
    std::string path;
};

// Writes beside the file first, so that it is always whole. An `Error` names one that can't be written.
// Secrets are for the user's eyes only.
void ReplaceFile(const std::string& path, const std::string& bytes, bool secret = false);

// The levels that are in the making, all that is planned for them, and the order in which the game has them:
// `order.txt`, an id a line. A place that still waits for its level is `EmptyPlace`.
class LevelFolder : public RecordFolder {
public:
    static constexpr const char* EmptyPlace = "Empty";

    explicit LevelFolder(const std::string& folder)
        : RecordFolder(folder), Retired(folder + "/old"), Playground(folder + "/playground"),
          Plans(folder + "/plan/levels.jsonl"), Places(folder + "/plan/places.jsonl"),
          Tests(folder + "/plan/tests.jsonl"), orderFile(folder + "/order.txt") {}

    // Without the file every level is in it.
    std::vector<std::string> Order() const;
    void SetOrder(const std::vector<std::string>& ids) const;
    // What is really played, as paths of files. One that has got lost keeps its place.
    std::vector<std::string> GameFiles() const;

    RecordFolder Retired; // some may still stand in the order
    RecordFolder Playground;
    RecordFile Plans, Places, Tests; // of levels, of places that wait for theirs, of other orders

private:
    std::string orderFile;
};

}
