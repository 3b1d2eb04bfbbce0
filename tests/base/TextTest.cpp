/*
 * Checks the text helpers, which have to treat numbers, letters and broken bytes alike on each
 * platform, and the seeded random numbers. Letters are counted as a reader sees them, so that an
 * accent or a joined emoji belongs to its letter, and bytes that are no UTF-8 become U+FFFD.
 */
#include "base/Text.h"
#include "base/Random.h"

#include <gtest/gtest.h>

using namespace ORVO;

TEST(Text, Numbers) {
    EXPECT_EQ(ToText(0.1f), "0.1");
    EXPECT_EQ(ToText(3.0), "3");
    EXPECT_EQ(ToText(-0.0), "0");
    // The nearest double to 1.005 lies a little below it, so plain rounding would give 1.00.
    // Halves go away from zero here, while RoundEven takes 2.5 to 2.
    EXPECT_EQ(Fixed(1.005, 2), "1.01");
    EXPECT_EQ(Fixed(-2.5, 0), "-3");
    EXPECT_EQ(Fixed(-0.001, 2), "0.00");
    EXPECT_EQ(RoundEven(2.5), 2);
    EXPECT_EQ(ToText(100000.0), "100000");
    EXPECT_EQ(ToText(2e15), "2e+15");
    EXPECT_EQ(ToText(0.00025), "0.00025");
    EXPECT_EQ(ToText(0.00001), "0.00001");
    EXPECT_EQ(ToText(1e15), "1e+15");
    EXPECT_EQ(ParseInt(" -12 "), -12);
    EXPECT_EQ(ParseInt("+5"), 5);
    // 2147483648 is one more than an int can hold.
    for (const char* text : {"", "1.5", "+-1", "2147483648", "1 2"})
        EXPECT_ANY_THROW(ParseInt(text)) << text;
    // Unlike ParseInt, ParseReal throws nothing: what it can't read, or what isn't finite, becomes
    // 0.
    EXPECT_EQ(ParseReal("nan"), 0);
    EXPECT_EQ(ParseReal("1e999"), 0);
    EXPECT_EQ(ParseReal("1.5 m"), 0);
    EXPECT_EQ(ParseReal(" 37.9 "), 37.9);
    EXPECT_EQ(ParseReal("+1.5"), 1.5);
}

TEST(Text, FormatLeavesWhatHasNoValue) {
    EXPECT_EQ(Format("{0} of {1}, {2} {-1} {x", 3, "five"), "3 of five, {2} {-1} {x");
    EXPECT_EQ(Format("{10}", 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, "the eleventh"), "the eleventh");
}

TEST(Text, WhatIsPutInIsNotReplacedAgain) {
    // The new text contains the old one, so searching it again would go on without end.
    EXPECT_EQ(Replace("a-a-", "a", "aha"), "aha-aha-");
    EXPECT_EQ(Replace("a-a-", "", "x"), "a-a-");
    EXPECT_EQ(Replace("a-a-", "-", ""), "aa");
}

TEST(Text, EmptyPartsCount) {
    EXPECT_EQ(Split("a,,b,", ','), (std::vector<std::string>{"a", "", "b", ""}));
    EXPECT_EQ(Split("", ','), std::vector<std::string>{""});
}

TEST(Text, LettersAreNeverCut) {
    EXPECT_EQ(Length("Zoë🌻"), 4);
    EXPECT_EQ(CutTo("Zoë🌻!", 3), "Zoë");
    // The e with its accent, the family and the flag are one letter each, so five letters reach up
    // to the flag.
    EXPECT_EQ(CutTo("Zoe\u0308👩‍👧🇫🇷!", 5), "Zoe\u0308👩‍👧🇫🇷");
    EXPECT_EQ(CutTo("👨‍👩‍👧‍👦!", 1), "👨‍👩‍👧‍👦");
    EXPECT_EQ(FromCharacters(Characters("Zoë🌻")), "Zoë🌻");
    // One letter can't take on accents without limit, or a cut to a few letters could still leave
    // a text of any length.
    std::string accents = "e";
    for (int i = 0; i < 100; ++i)
        accents += "\u0301";
    EXPECT_GT(Length(accents), 5);
    // Moves the same three letters along byte by byte, so that the count can't depend on where
    // they begin.
    for (std::size_t before = 0; before < 20; ++before)
        EXPECT_EQ(Length(std::string(before, 'x') + "👩‍👧e\u0308🇫🇷"), int(before) + 3) << before;
}

TEST(Text, ComparingKnowsEveryAlphabet) {
    for (auto [large, small] :
         {std::pair{"ÄRGER ŽÁBA", "ärger žába"}, std::pair{"ẾN", "ến"}, std::pair{"ƯƠNG", "ương"},
          std::pair{"ΆΝΝΑΣ", "άννας"}, std::pair{"ԱՆՆԱ", "աննա"}, std::pair{"ZOE\u0308", "zoë"},
          std::pair{"ZOE\u0308\xff", "zoë\uFFFD"}})
        EXPECT_TRUE(SameWithoutCase(large, small)) << large;
    EXPECT_EQ(LowerCase("ŽÁBA"), "žába");
    EXPECT_FALSE(SameWithoutCase("Zoë", "Zoe"));
}

// Keyboards, files and servers send such things, and whatever takes them has to be able to read them again.
TEST(Text, WhatIsNoTextBecomesASign) {
    // An overlong form and a lone surrogate half give one sign for the whole sequence, but two
    // stray bytes give one each. \xf4\x90\x80\x80 would be just above U+10FFFF, the highest code
    // point.
    for (auto [bytes, text] : {std::pair{"\xff\xc3", "\uFFFD\uFFFD"}, std::pair{"Zo\xc3", "Zo\uFFFD"},
                               std::pair{"a half of an emoji \xed\xa0\xbd", "a half of an emoji \uFFFD"},
                               std::pair{"too long \xc0\xaf", "too long \uFFFD"},
                               std::pair{"too high \xf4\x90\x80\x80!", "too high \uFFFD!"}})
        EXPECT_EQ(WellFormed(bytes), text);
    EXPECT_EQ(FromCharacters(U"\xD83D"), "\uFFFD");
    EXPECT_EQ(Length("\xff\xc3"), 2);
}

// These numbers decide every seeded level: they must never change.
TEST(Random, TheSameSeedGivesTheSameNumbers) {
    SharedRandom random(42);
    std::vector<int> draws;
    for (int i = 0; i < 6; ++i)
        draws.push_back(random.Draw(0, 100));
    random.Reseed(42);
    for (int draw : draws)
        EXPECT_EQ(random.Draw(0, 100), draw);
    // A range that is empty or runs backwards gives its first number.
    EXPECT_EQ(random.Draw(5, 5), 5);
    EXPECT_EQ(random.Draw(5, 1), 5);
    EXPECT_EQ(std::vector<int>(draws.begin(), draws.begin() + 3), (std::vector<int>{15, 74, 2}));

    // The next seed isn't the same row, one number on.
    random.Reseed(43);
    EXPECT_NE((std::vector<int>{random.Draw(0, 100), random.Draw(0, 100)}),
              std::vector<int>(draws.begin() + 1, draws.begin() + 3));
}
