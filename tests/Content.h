#pragma once

#include "base/Json.h"
#include "base/ReadFile.h"
#include "base/Text.h"

#include <algorithm>
#include <filesystem>
#include <gtest/gtest.h>
#include <set>

namespace ORVO {

// The tests with "Shipped" in their names read what designers edit. They name each mistake on a line of its
// own that begins with its file: `./check` runs them first, and shows these lines only.
//
//     assets/story/chapter-3.txt:139: "two" is no number above 0
inline void ExpectSound(const std::string& folder, const std::vector<std::string>& problems) {
    for (const std::string& problem : problems)
        ADD_FAILURE() << "assets/" << folder << (folder.empty() ? "" : "/") << problem;
}

// Which line of a file begins like that.
inline int LineOf(const std::string& file, const std::string& beginning) {
    const std::size_t place = ("\n" + file).find("\n" + beginning);
    return 1 + int(std::count(file.begin(), file.begin() + std::min(place, file.size()), '\n'));
}

// Where the parts of a JSON text stand.
struct JsonPlace {
    int Line = 1;
    std::string Value; // of what has no parts
    std::vector<std::pair<std::string, JsonPlace>> Parts;

    explicit JsonPlace(std::string_view text) {
        int line = 1;
        Read(text, line);
    }

    // The line of "Catalog[3].Bundle is empty", or of "booster_1.Bundle is empty" and "event 3 is empty",
    // where an entry has that id.
    int Find(std::string_view way) const {
        way.remove_prefix(std::min(way.find_first_not_of(".[] "), way.size()));
        for (const auto& [step, part] : Parts)
            if (BeginsWith(way, step))
                return part.Find(way.substr(step.size()));
        for (std::string_view named : {way, way.substr(std::min(way.find(' '), way.size()))}) {
            named.remove_prefix(std::min(named.find_first_not_of(' '), named.size()));
            if (const JsonPlace* entry = FindEntry(named))
                return entry->Find(named.substr(entry->Id().size()));
        }
        return Line;
    }

    // Fields that an object has twice: the game reads one of them, and says nothing of the other.
    void FindTwice(const std::string& file, std::vector<std::string>& problems) const {
        std::set<std::string> names;
        for (const auto& [name, part] : Parts) {
            if (!names.insert(name).second)
                problems.push_back(Format("{0}:{1}: {2} is there twice", file, part.Line, name));
            part.FindTwice(file, problems);
        }
    }

private:
    JsonPlace() = default;

    static bool BeginsWith(std::string_view way, std::string_view step) {
        return !step.empty() && way.starts_with(step) &&
               (way.size() == step.size() || std::string_view(".[] ,:").find(way[step.size()]) != way.npos);
    }
    std::string Id() const {
        for (const auto& [name, part] : Parts)
            if (name == "Id" || name == "ItemId" || name == "NewsId")
                return part.Value;
            else if (name == "Location" && part.Parts.size() == 2) // of a level's cell
                return Format("Cell ({0}, {1})", part.Parts[0].second.Value, part.Parts[1].second.Value);
        return "";
    }
    const JsonPlace* FindEntry(std::string_view name) const {
        for (const auto& [step, part] : Parts)
            if (BeginsWith(name, part.Id()))
                return &part;
        for (const auto& [step, part] : Parts)
            if (const JsonPlace* entry = part.FindEntry(name))
                return entry;
        return nullptr;
    }

    void Read(std::string_view& text, int& line) {
        auto skip = [&](std::string_view marks) {
            while (!text.empty() && marks.find(text[0]) != marks.npos) {
                line += text[0] == '\n';
                text.remove_prefix(1);
            }
        };
        auto word = [&] {
            std::size_t end = 1;
            if (text.starts_with('"'))
                while (end < text.size() && text[end] != '"')
                    end += text[end] == '\\' ? 2 : 1;
            else
                end = std::min(text.find_first_of(",]} \r\n"), text.size()) - 1;
            std::string value(text.substr(0, end + 1));
            text.remove_prefix(std::min(end + 1, text.size()));
            return value.starts_with('"') ? value.substr(1, value.size() - 2) : value;
        };
        skip(" \t\r\n");
        Line = line;
        if (text.empty() || (text[0] != '{' && text[0] != '[')) {
            Value = text.empty() ? "" : word();
            return;
        }
        const bool isList = text[0] == '[';
        text.remove_prefix(1);
        for (skip(" \t\r\n,"); !text.empty() && text[0] != ']' && text[0] != '}'; skip(" \t\r\n,")) {
            std::string name = isList ? ToText(int(Parts.size())) : word();
            skip(" \t\r\n:");
            Parts.emplace_back(std::move(name), JsonPlace()).second.Read(text, line);
        }
        if (!text.empty())
            text.remove_prefix(1);
    }
};

// "Catalog.json: booster_1 is empty" with the folder before the name of the file, and the line behind it.
inline std::string WithLine(const std::string& assets, const std::string& problem) {
    const std::size_t end = problem.find(".json: ");
    if (end == problem.npos)
        return problem;
    std::string what = problem.substr(end + 7);
    for (const char* folder : {"", "data/"}) {
        const std::string file = folder + problem.substr(0, end + 5);
        if (!std::filesystem::exists(assets + "/" + file))
            continue;
        const std::string unreadable = "parse error at line ";
        if (what.starts_with(unreadable)) // which says itself where
            return Format("{0}:{1}: {2}", file, std::atoi(what.c_str() + unreadable.size()),
                          what.substr(std::min(what.find(": "), what.size() - 2) + 2));
        return Format("{0}:{1}: {2}", file, JsonPlace(ReadFile(assets + "/" + file)).Find(what), what);
    }
    return problem;
}

// Fields that nobody reads, because their names are misspelt: `records` is what has been read, as it is
// written.
inline void FindUnread(const Json& file, const std::vector<Json>& records, const std::string& way,
                       std::vector<std::string>& unread) {
    auto look = [&](const std::string& step, const Json& value, auto find) {
        std::vector<Json> known;
        for (const Json& record : records)
            if (const Json* part = find(record))
                // What travels as a text inside.
                known.push_back(part->IsText() && value.IsObject() ? Json::ParseOrThrow(part->AsText())
                                                                   : *part);
        const std::string here = way + (way.empty() || step.starts_with('[') ? "" : ".") + step;
        if (!known.empty())
            FindUnread(value, known, here, unread);
        else if (!value.IsNull())
            unread.push_back(here);
    };
    if (file.IsObject())
        for (const Json::Member& member : file.Members())
            look(member.Name, member.Value, [&](const Json& record) { return record.Find(member.Name); });
    else if (file.IsList())
        for (std::size_t i = 0; i < file.Items().size(); ++i)
            look(Format("[{0}]", int(i)), file.Items()[i], [&](const Json& record) {
                return record.IsList() && i < record.Items().size() ? &record.Items()[i] : nullptr;
            });
}

}
