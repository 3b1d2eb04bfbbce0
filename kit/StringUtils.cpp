#include "kit/StringUtils.h"

#include "base/Text.h"
#include "platform/Localisation.h"

#include <utility>

namespace ORVO::StringUtils {

namespace {

std::string timeUnitDay = "{0}d", timeUnitHour = "{0}h", timeUnitMinute = "{0}m", timeUnitSecond = "{0}s";
std::string numberSeperator = ".", decimalSeparator = ",";

std::string Grouped(std::string digits) {
    std::size_t first = digits.starts_with('-') ? 1 : 0;
    for (std::size_t at = digits.size(); at > first + 3;) {
        at -= 3;
        digits.insert(at, numberSeperator);
    }
    return digits;
}

}

void InitializeTerms() {
    for (auto& [text, term] : {
             std::pair<std::string&, const char*>{timeUnitDay, "MISC/TIME_UNIT_DAY"},
             {timeUnitHour, "MISC/TIME_UNIT_HOUR"},
             {timeUnitMinute, "MISC/TIME_UNIT_MINUTE"},
             {timeUnitSecond, "MISC/TIME_UNIT_SECOND"},
             {numberSeperator, "MISC/NUMBER_SEPARATOR"},
             {decimalSeparator, "MISC/DECIMAL_SEPARATOR"},
         })
        if (Localisation::Has(term))
            text = Localisation::Raw(term);
}

std::string MilisecondsToTimeString(std::int64_t miliseconds, int maxUnits) {
    std::string text;
    int units = 0;
    auto write = [&](const std::string& unit, std::int64_t amount) {
        text += (units++ > 0 ? " " : "") + Format(unit, amount);
    };
    // A countdown may be looked at after its end.
    std::int64_t seconds = miliseconds > 0 ? miliseconds / 1000 : 0;
    if (std::int64_t days = seconds / 86400)
        write(timeUnitDay, days);
    if (std::int64_t hours = seconds / 3600 % 24; hours && units < maxUnits)
        write(timeUnitHour, hours);
    if (std::int64_t minutes = seconds / 60 % 60; minutes && units < maxUnits)
        write(timeUnitMinute, minutes);
    if (units < maxUnits)
        write(timeUnitSecond, seconds % 60);
    return text;
}

std::string GetNumberString(int number) { return Grouped(ToText(number)); }

std::string GetNumberString(float number) {
    std::string text = Fixed(number, 1);
    std::size_t point = text.size() - 2;
    return Grouped(text.substr(0, point)) + decimalSeparator + text.substr(point + 1);
}

}
