#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace ORVO {

// A text that people write, in which the indentation says what belongs to what:
//
//     task 1 Sign       # a remark
//         costs 1
//         unlocks Gate, "Letter Box"
struct Outline {
    int Line = 0; // of the file, from 1
    std::string Text;
    std::vector<Outline> Below;

    // The whole file is one line without a text. A line that is indented like none above it belongs to
    // the nearest one that is indented less.
    static Outline Read(std::string_view text);

    std::string FirstWord() const;
    std::string Rest() const; // what follows the first word
};

// Words between blanks; several in quotes are one.
std::vector<std::string> Words(std::string_view text);
// Between commas, without blanks and quotes around them.
std::vector<std::string> Parts(std::string_view text);
std::string Unquoted(std::string_view text);

}
