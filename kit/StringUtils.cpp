#include "kit/StringUtils.h"

#include "base/Text.h"
#include "platform/Localisation.h"

#include <utility>

namespace ORVO::StringUtils {

namespace {

std::string timeUnitDay = "{0}d", timeUnitHour = "{0}h", timeUnitMinute = "{0}m", timeUnitSecond = "{0}s";
std::string numberSeparator = ".", decimalSeparator = ",";

std::string Grouped(std::string digits) {
    std::size_t first = digits.starts_with('-') ? 1 : 0;
    for (std::size_t at = digits.size(); at > first + 3;) {
        at -= 3;
        digits.insert(at, numberSeparator);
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
             {numberSeparator, "MISC/NUMBER_SEPARATOR"},
             {decimalSeparator, "MISC/DECIMAL_SEPARATOR"},
         })
        if (Localisation::Has(term))
            text = Localisation::Raw(term);
}

std::string MilisecondsToTimeString(std::int64_t miliseconds, int maxUnits) {
    // A countdown may be looked at after its end.
    std::int64_t left = miliseconds > 0 ? miliseconds / 1000 : 0;
    std::string text;
    int units = 0;
    // After the first unit comes the next smaller one, also at zero: "3h 39s" reads like three minutes.
    for (auto [unit, seconds] : {std::pair(&timeUnitDay, 86400), std::pair(&timeUnitHour, 3600),
                                 std::pair(&timeUnitMinute, 60), std::pair(&timeUnitSecond, 1)}) {
        const std::int64_t amount = left / seconds;
        left %= seconds;
        if ((amount > 0 || units > 0 || seconds == 1) && units < maxUnits)
            text += (units++ > 0 ? " " : "") + Format(*unit, amount);
    }
    return text;
}

std::string GetNumberString(int number) { return Grouped(ToText(number)); }

std::string GetNumberString(float number) {
    std::string text = Fixed(number, 1);
    std::size_t point = text.size() - 2;
    return Grouped(text.substr(0, point)) + decimalSeparator + text.substr(point + 1);
}

}
