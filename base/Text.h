#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace ORVO {

// Numbers in texts: always with ".", never by the system's locale.
std::string ToText(std::int64_t number);
std::string ToText(double number); // as short as it reads back the same, without ".0"
std::string ToText(float number);
inline std::string ToText(int number) { return ToText(std::int64_t(number)); }
inline std::string ToText(bool value) { return value ? "True" : "False"; }
inline std::string ToText(std::string_view text) { return std::string(text); }
inline std::string ToText(const char* text) { return text; }
inline std::string ToText(const std::string& text) { return text; }

// With exactly so many decimals; halves are rounded away from zero.
std::string Fixed(double number, int decimals);

// "{0}" stands for the first value, "{1}" for the second; a number without a value stays as it is.
std::string FormatList(std::string_view pattern, const std::vector<std::string>& values);
template<class... Values> std::string Format(std::string_view pattern, const Values&... values) {
    return FormatList(pattern, {ToText(values)...});
}

// Blanks around, one sign, digits, within 32 bits. Anything else is an `Error`.
int ParseInt(std::string_view text);
bool TryParseInt(std::string_view text, int& number);
bool TryParseReal(std::string_view text, double& number);
// Anything that is no finite number is 0.
double ParseReal(std::string_view text);

std::vector<std::string> Split(std::string_view text, char separator);
std::string Join(const std::vector<std::string>& parts, std::string_view separator);
std::string Trim(std::string_view text);
std::string Replace(std::string text, std::string_view what, std::string_view with);

// Texts are UTF-8. What is none, from a keyboard, a file or a server, is read as "\uFFFD", once for each
// character that it may have stood for.
std::string WellFormed(std::string_view text);
std::u32string Characters(std::string_view text);
std::string FromCharacters(std::u32string_view characters);

// What a reader takes for one letter can be several characters: an accent of its own, a flag, a family.
int Length(std::string_view text);
std::string CutTo(std::string_view text, int letters);
std::size_t LetterEnd(std::u32string_view characters, std::size_t begin);

// For comparing: accents that are characters of their own are joined with their letters.
std::string LowerCase(std::string_view text);
inline bool SameWithoutCase(std::string_view a, std::string_view b) { return LowerCase(a) == LowerCase(b); }

// Rounds halves to the even neighbour.
int RoundEven(double number);

}
