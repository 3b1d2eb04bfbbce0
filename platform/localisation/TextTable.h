#pragma once

#include "platform/Localisation.h"

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace ORVO {

// The texts of one language, as they are written in its files:
//
//     # a remark
//     WELCOME/PLAY = Play
//     WELCOME/HELLO = Two lines\nof one text
//
// A line that can't be read is left out, and named in `Complaints`, as is a term that comes twice; the
// first one counts.
struct TextTable {
    std::map<std::string, std::string, std::less<>> Texts;
    std::map<std::string, std::string, std::less<>> Places; // "en/app.txt:12", by term
    std::vector<std::string> Complaints;

    void Read(std::string_view file, const std::string& name);
};

TextTable ReadTexts(const std::string& language); // all files of its folder

// "{[PLAYER]}", "{0}", "<b>": whatever the game fills in or doesn't show.
std::set<std::string> MarksOf(const std::string& text);

// What keeps a translation into that language from taking the place of the original, by file and line: terms
// that only one of them has, and texts with other placeholders or markup.
std::vector<std::string> Differences(const TextTable& original, const TextTable& translation,
                                     const std::string& language);

// assets/texts/languages.txt: a line for each language, with code, culture and name. A "-" before the
// code keeps it out of the choice.
std::vector<Language> ReadLanguages(std::string_view file);

}
