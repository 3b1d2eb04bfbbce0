/*
 * Converts between numbers and text, cuts and joins strings, and handles UTF-8 by characters and
 * by letters. Next decodes bytes into code points, LetterEnd groups these into letters, and
 * AppendLetter encodes them again. Length and CutTo both step with LetterEnd, so they agree on
 * what one letter is. The parsers leave their output alone when they fail, and some callers build
 * on that.
 */
#include "base/Text.h"

#include "base/Error.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <memory>
#include <utf8proc.h>

namespace ORVO {

namespace {

// Without a precision, to_chars writes the fewest digits that read back as the same number. From
// 0.00001 up to 10^15 plain digits are forced; outside, it picks the shorter form, so 10^15
// becomes 1e+15.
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

constexpr char32_t Unreadable = 0xFFFD;

// Reads one character and moves on.
char32_t Next(std::string_view text, std::size_t& at) {
    utf8proc_int32_t character;
    auto bytes = reinterpret_cast<const utf8proc_uint8_t*>(text.data());
    utf8proc_ssize_t size = utf8proc_iterate(bytes + at, utf8proc_ssize_t(text.size() - at), &character);
    if (size > 0) {
        at += std::size_t(size);
        return char32_t(character);
    }
    // The first step is unconditional, so loops over Next always come to an end. The continuation
    // bytes (10xxxxxx) that follow are skipped too, or a broken character of three bytes could
    // give three replacements.
    do
        ++at;
    while (at < text.size() && (text[at] & 0xC0) == 0x80);
    return Unreadable;
}

void AppendLetter(std::string& text, char32_t c) {
    utf8proc_uint8_t bytes[4];
    // Surrogates and values above 0x10FFFF have no valid UTF-8 form, so the replacement is written
    // for them.
    utf8proc_int32_t character =
        utf8proc_int32_t(utf8proc_codepoint_valid(utf8proc_int32_t(c)) ? c : Unreadable);
    text.append(reinterpret_cast<char*>(bytes), std::size_t(utf8proc_encode_char(character, bytes)));
}

bool IsAscii(std::string_view text) {
    return std::all_of(text.begin(), text.end(), [](char c) { return (c & 0x80) == 0; });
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
    // -0.001 with two decimals rounds to a negative zero and prints as "-0.00"; starting one
    // character later drops the sign.
    return rounded == 0 && buffer[0] == '-' ? std::string(buffer + 1, end) : std::string(buffer, end);
}

std::string FormatList(std::string_view pattern, const std::vector<std::string>& values) {
    std::string text;
    for (std::size_t i = 0; i < pattern.size(); ++i) {
        if (pattern[i] == '{') {
            std::size_t end = pattern.find('}', i);
            int index = -1;
            // Braces around anything but the index of a value are plain text: the "{" is copied
            // and the search goes on behind it. Inserted values aren't searched, so a "{1}" inside
            // one stays.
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
    // from_chars takes a minus but no plus, so the plus is removed here. In "+-5" it stays and
    // makes the parsing fail.
    if (text.size() > 1 && text[0] == '+' && text[1] != '-')
        text.remove_prefix(1);
    int value = 0;
    auto result = std::from_chars(text.data(), text.data() + text.size(), value);
    // Digits beyond 32 bits set the error code, and leftovers as in "12a" show in the pointer. The
    // caller's number is written only after both are ruled out.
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

bool TryParseReal(std::string_view text, double& number) {
    // Has to stay a named variable, as first and last point into it.
    std::string trimmed = Trim(text);
    const char* first = trimmed.data();
    const char* last = first + trimmed.size();
    if (trimmed.size() > 1 && trimmed[0] == '+' && trimmed[1] != '-')
        ++first;
    double value = 0;
    auto result = std::from_chars(first, last, value);
    if (result.ec != std::errc() || result.ptr != last || !std::isfinite(value))
        return false;
    number = value;
    return true;
}

double ParseReal(std::string_view text) {
    double number = 0;
    // The result can be ignored: on failure number keeps its 0.
    TryParseReal(text, number);
    return number;
}

std::vector<std::string> Split(std::string_view text, char separator) {
    std::vector<std::string> parts;
    std::size_t start = 0;
    // Runs one step past the last character, so that what follows the last separator counts too:
    // "a," gives "a" and "", and an empty text gives one empty part.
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
    // Goes on behind the inserted text, so replacing "a" by "aa" comes to an end. An empty `what`
    // would be found at every place and therefore changes nothing.
    for (std::size_t at = 0; !what.empty() && (at = text.find(what, at)) != std::string::npos;
         at += with.size())
        text.replace(at, what.size(), with);
    return text;
}

std::string WellFormed(std::string_view text) {
    return IsAscii(text) ? std::string(text) : FromCharacters(Characters(text));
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
        AppendLetter(text, c);
    return text;
}

// Returns at least begin + 1, which keeps the loops of Length and CutTo moving. begin has to lie
// within the characters.
std::size_t LetterEnd(std::u32string_view characters, std::size_t begin) {
    constexpr std::size_t Longest = 16; // else a name of one letter could fill the screen with accents
    std::size_t end = begin + 1, most = std::min(characters.size(), begin + Longest);
    // The state carries over what a break depends on besides the two neighbours, such as whether a
    // flag's first half has already been seen. It starts anew with each letter.
    for (utf8proc_int32_t state = 0; end < most; ++end)
        if (utf8proc_grapheme_break_stateful(utf8proc_int32_t(characters[end - 1]),
                                             utf8proc_int32_t(characters[end]), &state))
            break;
    return end;
}

int Length(std::string_view text) {
    std::u32string characters = Characters(text);
    int count = 0;
    for (std::size_t at = 0; at < characters.size(); ++count)
        at = LetterEnd(characters, at);
    return count;
}

std::string CutTo(std::string_view text, int letters) {
    std::u32string characters = Characters(text);
    std::size_t at = 0;
    // A count of zero or less keeps nothing, and one beyond the end keeps the whole text.
    while (letters-- > 0 && at < characters.size())
        at = LetterEnd(characters, at);
    return FromCharacters(std::u32string_view(characters).substr(0, at));
}

std::string LowerCase(std::string_view text) {
    std::string lower(text);
    if (IsAscii(text)) {
        for (char& c : lower)
            c += c >= 'A' && c <= 'Z' ? 'a' - 'A' : 0;
        return lower;
    }
    // utf8proc_map fails on invalid UTF-8, so the text is repaired first.
    lower = WellFormed(text);
    utf8proc_uint8_t* joined = nullptr;
    utf8proc_ssize_t size =
        utf8proc_map(reinterpret_cast<const utf8proc_uint8_t*>(lower.data()), utf8proc_ssize_t(lower.size()),
                     &joined, utf8proc_option_t(UTF8PROC_STABLE | UTF8PROC_COMPOSE));
    // utf8proc_map allocates its result with malloc, so it has to go back through free.
    std::unique_ptr<utf8proc_uint8_t, decltype(&std::free)> owned(joined, &std::free);
    // A negative size is an error; lower then keeps the repaired text, with its accents not
    // joined.
    if (size >= 0)
        lower.assign(reinterpret_cast<char*>(joined), std::size_t(size));
    std::u32string characters = Characters(lower);
    for (char32_t& c : characters) {
        c = char32_t(utf8proc_tolower(utf8proc_int32_t(c)));
        if (c == U'ς') // the same letter at the end of a word
            c = U'σ';
    }
    return FromCharacters(characters);
}

// Relies on the default rounding mode: 2.5 gives 2 and 3.5 gives 4. The result has to fit an int.
int RoundEven(double number) { return int(std::nearbyint(number)); }

}
