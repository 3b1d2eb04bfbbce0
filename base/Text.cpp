#include "base/Text.h"

#include "base/Error.h"

#include <charconv>
#include <cmath>

namespace ORVO {

namespace {

template<class Number> std::string Shortest(Number number) {
    if (!std::isfinite(number))
        return std::isnan(number) ? "NaN" : number > 0 ? "Infinity" : "-Infinity";
    char buffer[400];
    Number size = std::fabs(number);
    bool plain = size == 0 || (size >= Number(1e-5) && size < Number(1e15));
    auto end = plain ? std::to_chars(buffer, buffer + sizeof buffer, number, std::chars_format::fixed).ptr
                     : std::to_chars(buffer, buffer + sizeof buffer, number).ptr;
    std::string text(buffer, end);
    return text == "-0" ? "0" : text;
}

// Reads one code point and moves on; a byte that fits nowhere stands for itself.
char32_t Next(std::string_view text, std::size_t& at) {
    unsigned char first = text[at++];
    int more = first >= 0xF0 && first < 0xF8   ? 3
               : first >= 0xE0 && first < 0xF0 ? 2
               : first >= 0xC2 && first < 0xE0 ? 1
                                               : 0;
    if (more == 0 || at + more > text.size())
        return first;
    char32_t value = first & (0x3F >> more);
    for (int i = 0; i < more; ++i) {
        unsigned char next = text[at + i];
        if ((next & 0xC0) != 0x80)
            return first;
        value = (value << 6) | (next & 0x3F);
    }
    at += more;
    return value;
}

void Write(std::string& text, char32_t c) {
    if (c < 0x80)
        text += char(c);
    else if (c < 0x800)
        text += {char(0xC0 | (c >> 6)), char(0x80 | (c & 0x3F))};
    else if (c < 0x10000)
        text += {char(0xE0 | (c >> 12)), char(0x80 | ((c >> 6) & 0x3F)), char(0x80 | (c & 0x3F))};
    else
        text += {char(0xF0 | (c >> 18)), char(0x80 | ((c >> 12) & 0x3F)), char(0x80 | ((c >> 6) & 0x3F)),
                 char(0x80 | (c & 0x3F))};
}

// Lower case of the scripts that the game is written in; no system locale takes part.
char32_t Lower(char32_t c) {
    if (c < 0x80)
        return c >= 'A' && c <= 'Z' ? c + 32 : c;
    if ((c >= 0xC0 && c <= 0xDE && c != 0xD7) || (c >= 0x391 && c <= 0x3AB && c != 0x3A2) ||
        (c >= 0x410 && c <= 0x42F))
        return c + 32;
    if (c >= 0x400 && c <= 0x40F)
        return c + 80;
    if (c == 0x130)
        return 'i';
    if (c == 0x178)
        return 0xFF;
    bool evenIsUpper =
        (c >= 0x100 && c <= 0x137) || (c >= 0x14A && c <= 0x177) || (c >= 0x460 && c <= 0x4FF && c != 0x482);
    bool oddIsUpper = (c >= 0x139 && c <= 0x148) || (c >= 0x179 && c <= 0x17E);
    if ((evenIsUpper && c % 2 == 0) || (oddIsUpper && c % 2 == 1))
        return c + 1;
    return c;
}

bool IsBlank(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }

}

std::string ToText(std::int64_t number) { return std::to_string(number); }
std::string ToText(double number) { return Shortest(number); }
std::string ToText(float number) { return Shortest(number); }

std::string Fixed(double number, int decimals) {
    double scale = std::pow(10.0, decimals);
    double scaled = number * scale;
    // 1.005 × 100 is a little less than 100.5: what was written as a half counts as one.
    double rounded = std::round(scaled + std::copysign(std::fabs(scaled) * 1e-14, scaled));
    char buffer[400];
    auto end =
        std::to_chars(buffer, buffer + sizeof buffer, rounded / scale, std::chars_format::fixed, decimals)
            .ptr;
    return rounded == 0 && buffer[0] == '-' ? std::string(buffer + 1, end) : std::string(buffer, end);
}

std::string FormatList(std::string_view pattern, const std::vector<std::string>& values) {
    std::string text;
    for (std::size_t i = 0; i < pattern.size(); ++i) {
        if (pattern[i] == '{') {
            std::size_t end = pattern.find('}', i);
            int index = -1;
            if (end != std::string_view::npos && TryParseInt(pattern.substr(i + 1, end - i - 1), index) &&
                index >= 0 && index < int(values.size())) {
                text += values[index];
                i = end;
                continue;
            }
        }
        text += pattern[i];
    }
    return text;
}

bool TryParseInt(std::string_view text, int& number) {
    while (!text.empty() && IsBlank(text.front()))
        text.remove_prefix(1);
    while (!text.empty() && IsBlank(text.back()))
        text.remove_suffix(1);
    if (text.size() > 1 && text[0] == '+' && text[1] != '-')
        text.remove_prefix(1);
    int value = 0;
    auto result = std::from_chars(text.data(), text.data() + text.size(), value);
    if (text.empty() || result.ec != std::errc() || result.ptr != text.data() + text.size())
        return false;
    number = value;
    return true;
}

int ParseInt(std::string_view text) {
    int number = 0;
    if (!TryParseInt(text, number))
        throw Error("\"" + std::string(text) + "\" is not a whole number");
    return number;
}

double ParseReal(std::string_view text) {
    std::string trimmed = Trim(text);
    const char* first = trimmed.data();
    const char* last = first + trimmed.size();
    if (trimmed.size() > 1 && trimmed[0] == '+' && trimmed[1] != '-')
        ++first;
    double value = 0;
    auto result = std::from_chars(first, last, value);
    return result.ec == std::errc() && result.ptr == last && std::isfinite(value) ? value : 0;
}

std::vector<std::string> Split(std::string_view text, char separator) {
    std::vector<std::string> parts;
    std::size_t start = 0;
    for (std::size_t i = 0; i <= text.size(); ++i)
        if (i == text.size() || text[i] == separator) {
            parts.emplace_back(text.substr(start, i - start));
            start = i + 1;
        }
    return parts;
}

std::string Join(const std::vector<std::string>& parts, std::string_view separator) {
    std::string text;
    for (std::size_t i = 0; i < parts.size(); ++i) {
        if (i > 0)
            text += separator;
        text += parts[i];
    }
    return text;
}

std::string Trim(std::string_view text) {
    while (!text.empty() && IsBlank(text.front()))
        text.remove_prefix(1);
    while (!text.empty() && IsBlank(text.back()))
        text.remove_suffix(1);
    return std::string(text);
}

std::string Replace(std::string text, std::string_view what, std::string_view with) {
    for (std::size_t at = 0; !what.empty() && (at = text.find(what, at)) != std::string::npos;
         at += with.size())
        text.replace(at, what.size(), with);
    return text;
}

int Length(std::string_view text) {
    int count = 0;
    for (std::size_t at = 0; at < text.size(); ++count)
        Next(text, at);
    return count;
}

std::string CutTo(std::string_view text, int characters) {
    std::size_t at = 0;
    while (characters-- > 0 && at < text.size())
        Next(text, at);
    return std::string(text.substr(0, at));
}

std::u32string Characters(std::string_view text) {
    std::u32string characters;
    for (std::size_t at = 0; at < text.size();)
        characters += Next(text, at);
    return characters;
}

std::string FromCharacters(std::u32string_view characters) {
    std::string text;
    for (char32_t c : characters)
        Write(text, c);
    return text;
}

std::string LowerCase(std::string_view text) {
    std::string lower;
    lower.reserve(text.size());
    for (std::size_t at = 0; at < text.size();)
        Write(lower, Lower(Next(text, at)));
    return lower;
}

int RoundEven(double number) { return int(std::nearbyint(number)); }

}
