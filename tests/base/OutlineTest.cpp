/*
 * Checks the reading of indented text files into a tree of numbered lines, the splitting of a line
 * into words, parts and numbers, and the sealing of saved bytes with a checksum. Trees are
 * compared as short texts made by Told, and mistakes by the file name and line they are reported
 * with.
 */
#include "base/Outline.h"
#include "base/Checksum.h"
#include "base/Error.h"
#include "base/Reading.h"
#include "base/Text.h"

#include <gtest/gtest.h>

using namespace ORVO;

// Writes the line number, the text and, in parentheses, what lies below, by calling itself. The
// root has number 0 and no text, so "a\n  b" becomes "0 (1 a (2 b))".
static std::string Told(const Outline& outline) {
    std::string text = Format("{0}{1}", outline.Line, outline.Text.empty() ? "" : " " + outline.Text);
    if (!outline.Below.empty()) {
        std::vector<std::string> below;
        for (const Outline& each : outline.Below)
            below.push_back(Told(each));
        text += " (" + Join(below, ", ") + ")";
    }
    return text;
}

TEST(Outlines, SayWhatBelongsToWhat) {
    struct Case {
        const char *Text, *Means;
    };
    // Depth is relative: c with two spaces after b with four is still below a. A # starts a remark
    // after a space or tab, but not inside a word.
    for (const Case& c : {
             Case{"", "0"},
             Case{"a\nb\n", "0 (1 a, 2 b)"},
             Case{"a\n  b\n    c\n  d\ne", "0 (1 a (2 b (3 c), 4 d), 5 e)"},
             Case{"a\n    b\n  c", "0 (1 a (2 b, 3 c))"},
             Case{"# remark\n\n a # one\r\n\t\nb colour\t#ff0000 #two", "0 (3 a, 5 b colour)"},
             Case{"a\r\n\r\n  \r\n  b\r\n", "0 (1 a (4 b))"}, // written on Windows
             Case{"b is#not one", "0 (1 b is#not one)"},
         })
        EXPECT_EQ(Told(Outline::Read(c.Text)), c.Means) << c.Text;
    const Outline line = Outline::Read("unlocks   Gate, \"Letter Box\"").Below.at(0);
    EXPECT_EQ(line.FirstWord(), "unlocks");
    EXPECT_EQ(line.Rest(), "Gate, \"Letter Box\"");
    EXPECT_EQ(Join(Parts(line.Rest()), "|"), "Gate|Letter Box");
    EXPECT_EQ(Join(Words(" one  \"two, three\" \"\" four "), "|"), "one|two, three||four");
    EXPECT_EQ(Join(Parts("a, ,b,"), "|"), "a|b");
}

// Whoever has mistyped a number in a file of the game finds it.
TEST(Outlines, SayWhichNumbersCannotBeRead) {
    const Outline file = Outline::Read(R"(0 1, 0.5 -2, 1 0

0 1, x 2
0 1, 1
0 nan
0 1, 1 1, 1 2
""
0 12px)");
    std::vector<std::string> problems;
    std::size_t points = 0;
    ReadEach(file.Below, "curve.txt", problems,
             [&](const Outline& line) { points += ToPoints(line.Text).size(); });
    // They all come from the first line. The third line has a good point in front of the bad one,
    // but it throws as a whole and adds none.
    EXPECT_EQ(points, 3u);
    EXPECT_EQ(Join(problems, "\n"), R"(curve.txt:3: "x" is no number
curve.txt:4: needs 2 numbers here
curve.txt:5: "nan" is no number
curve.txt:6: "1 2" comes before the point in front of it
curve.txt:7: needs 2 numbers here
curve.txt:8: "12px" is no number)");
    EXPECT_THROW(ToPoints(""), Error);
    EXPECT_EQ(ToNumbers("1 2 3", 2, 3).size(), 3u);
    EXPECT_THROW(ToNumbers("1 2 3 4", 2, 3), Error);
}

TEST(Checksums, NoticeEachDamage) {
    const std::string bytes = "{\"Coins\":12}", sealed = Sealed(bytes);
    EXPECT_EQ(Unsealed(sealed), bytes);
    EXPECT_EQ(Unsealed(""), std::nullopt);
    for (std::size_t i = 0; i < sealed.size(); ++i) {
        std::string damaged = sealed;
        // Flips one bit in each byte in turn; the line below also cuts the text off there, down to
        // nothing.
        damaged[i] ^= 1;
        EXPECT_EQ(Unsealed(damaged), std::nullopt) << i;
        EXPECT_EQ(Unsealed(sealed.substr(0, i)), std::nullopt) << i;
    }
}
