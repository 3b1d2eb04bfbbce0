#include "platform/localisation/TextTable.h"

#include "base/Text.h"

#include <sstream>

namespace ORVO {

void TextTable::Read(std::string_view file, const std::string& name) {
    int number = 0;
    for (const std::string& line : Split(file, '\n')) {
        ++number;
        std::string where = name + ":" + ToText(number) + ": ";
        if (Trim(line).empty() || line[0] == '#')
            continue;
        std::size_t equals = line.find('=');
        std::string term = Trim(line.substr(0, equals));
        if (equals == std::string::npos || term.empty())
            Complaints.push_back(where + "there is no \"TERM = text\" in this line");
        else if (!Texts.emplace(term, Replace(Trim(line.substr(equals + 1)), "\\n", "\n")).second)
            Complaints.push_back(where + term + " has a text already");
    }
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
        if ((language.Disabled = language.Code.starts_with('-')))
            language.Code.erase(0, 1);
        languages.push_back(language);
    }
    return languages;
}

}
