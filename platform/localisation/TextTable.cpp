/*
 * Reads language files into tables and checks a translation against its original. ReadTexts runs
 * the files of one folder through a single TextTable, so a term must be unique across all of them.
 * Differences compares two such tables and needs the places that Read noted.
 */
#include "platform/localisation/TextTable.h"

#include "base/Text.h"
#include "platform/Files.h"

#include <sstream>

namespace ORVO {

void TextTable::Read(std::string_view file, const std::string& name) {
    int number = 0;
    for (const std::string& line : Split(file, '\n')) {
        // Skipped lines count too, so that a place names the line as an editor shows it.
        ++number;
        std::string place = name + ":" + ToText(number), where = place + ": ";
        if (Trim(line).empty() || line[0] == '#')
            continue;
        // The first = divides: "A = b = c" gives the term A and the text "b = c".
        std::size_t equals = line.find('=');
        std::string term = Trim(line.substr(0, equals));
        // Only a term that is taken gets a place, so Read gives Texts and Places the same terms.
        // Trimming comes before the replacement, so a \n written at the end stays as a line break.
        if (equals == std::string::npos || term.empty())
            Complaints.push_back(where + "there is no \"TERM = text\" in this line");
        else if (!Texts.emplace(term, Replace(Trim(line.substr(equals + 1)), "\\n", "\n")).second)
            Complaints.push_back(where + term + " has a text already");
        else
            Places.emplace(term, place);
    }
}

TextTable ReadTexts(const std::string& language) {
    TextTable table;
    for (const std::string& file : Assets::List("texts/" + language))
        table.Read(Assets::Read("texts/" + language + "/" + file), language + "/" + file);
    return table;
}

std::set<std::string> MarksOf(const std::string& text) {
    std::set<std::string> marks;
    for (std::size_t open = 0; (open = text.find_first_of("{<", open)) != std::string::npos; ++open) {
        // A mark without its closing sign is left out. As a set, "{0} of {0}" gives just {0}, so
        // neither number nor order of marks counts.
        std::size_t close = text.find(text[open] == '{' ? '}' : '>', open);
        if (close != std::string::npos)
            marks.insert(text.substr(open, close + 1 - open));
    }
    return marks;
}

std::vector<std::string> Differences(const TextTable& original, const TextTable& translation,
                                     const std::string& language) {
    std::vector<std::string> differences;
    for (const auto& [term, text] : original.Texts) {
        // An empty translation counts as missing unless the original is empty too.
        auto translated = translation.Texts.find(term);
        if (translated == translation.Texts.end() || (translated->second.empty() && !text.empty()))
            differences.push_back(original.Places.at(term) + ": " + term + " isn't translated into " +
                                  language);
        else if (MarksOf(translated->second) != MarksOf(text))
            differences.push_back(translation.Places.at(term) + ": " + term +
                                  " has other marks in braces or angle brackets than " +
                                  original.Places.at(term));
    }
    for (const auto& [term, place] : translation.Places)
        if (!original.Texts.contains(term))
            differences.push_back(place + ": " + term + " is no text of the game");
    return differences;
}

std::vector<Language> ReadLanguages(std::string_view file) {
    std::vector<Language> languages;
    for (const std::string& line : Split(file, '\n')) {
        if (Trim(line).empty() || line[0] == '#')
            continue;
        Language language;
        std::istringstream parts(line);
        parts >> language.Code >> language.Culture;
        std::getline(parts, language.Name);
        language.Name = Trim(language.Name);
        // "-de de Deutsch" is stored with the code "de" and Disabled set.
        if ((language.Disabled = language.Code.starts_with('-')))
            language.Code.erase(0, 1);
        languages.push_back(language);
    }
    return languages;
}

}
