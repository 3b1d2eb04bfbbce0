/*
 * Turns indented text into a tree of lines, and cuts single lines into words or parts. Read goes
 * through the text once with a stack of the lines that are still open; a line that isn't indented
 * deeper than an open one closes it, which moves it with its children into its parent. Words and
 * Parts share Cut and differ in the separator alone.
 */
#include "base/Outline.h"

#include "base/Text.h"

namespace ORVO {

// Up to the "#" that begins a remark: one at the start or after a blank.
static std::string_view WithoutRemark(std::string_view line) {
    for (std::size_t i = 0; i < line.size(); ++i)
        if (line[i] == '#' && (i == 0 || line[i - 1] == ' ' || line[i - 1] == '\t'))
            return line.substr(0, i);
    return line;
}

Outline Outline::Read(std::string_view text) {
    struct Level {
        std::size_t Indentation;
        Outline Line;
    };
    // The first level is the root. Both loops stop at a size of one, so it is never closed and its
    // indentation never compared.
    std::vector<Level> open(1);
    auto close = [&] {
        Outline done = std::move(open.back().Line);
        open.pop_back();
        open.back().Line.Below.push_back(std::move(done));
    };
    int number = 0;
    for (const std::string& raw : Split(text, '\n')) {
        ++number;
        std::string_view line = WithoutRemark(raw);
        std::size_t indentation = line.find_first_not_of(" \t\r");
        if (indentation == std::string_view::npos)
            continue;
        // After indentations 0, 4 and 8, a line at 4 closes the 8 and the 4 and becomes another
        // child of the 0. A tab counts as one character.
        while (open.size() > 1 && open.back().Indentation >= indentation)
            close();
        open.push_back({indentation, {number, Trim(line), {}}});
    }
    while (open.size() > 1)
        close();
    return std::move(open.front().Line);
}

std::string Outline::FirstWord() const { return Text.substr(0, Text.find(' ')); }
std::string Outline::Rest() const {
    std::size_t blank = Text.find(' ');
    return blank == std::string::npos ? "" : Trim(std::string_view(Text).substr(blank));
}

static std::vector<std::string> Cut(std::string_view text, char separator) {
    std::vector<std::string> pieces;
    std::string piece;
    bool quoted = false;
    auto finish = [&] {
        // Blank pieces are dropped, but "" in quotes stays as an empty piece, as the quotes come
        // off after the test.
        if (std::string trimmed = Trim(piece); !trimmed.empty())
            pieces.push_back(Unquoted(trimmed));
        piece.clear();
    };
    for (char letter : text) {
        // Quotes stay in the piece until Unquoted takes them off: a, "b, c" gives two parts, a and
        // b, c.
        quoted ^= letter == '"';
        if (letter == separator && !quoted)
            finish();
        else
            piece += letter;
    }
    finish();
    return pieces;
}

std::vector<std::string> Words(std::string_view text) { return Cut(text, ' '); }
std::vector<std::string> Parts(std::string_view text) { return Cut(text, ','); }

std::string Unquoted(std::string_view text) {
    bool quoted = text.size() >= 2 && text.front() == '"' && text.back() == '"';
    return std::string(quoted ? text.substr(1, text.size() - 2) : text);
}

}
