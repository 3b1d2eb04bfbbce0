/*
 * Checks small helpers through tables of inputs and expected results: durations and numbers as
 * text, names a player may enter, shuffling, and the direction of a swipe. The tests share no
 * state, apart from the terms that the StringUtilsTest fixture loads before each of its tests.
 */
#include "kit/Lists.h"
#include "kit/MathHelpers.h"
#include "kit/StringUtils.h"
#include "kit/dialogs/NameInputDialog.h"

#include "tests/platform/EngineTest.h"

using namespace ORVO;

class StringUtilsTest : public EngineTest {
protected:
    StringUtilsTest() { StringUtils::InitializeTerms(); }
};

TEST_F(StringUtilsTest, TellsDurations) {
    constexpr std::int64_t second = 1000, minute = 60 * second, hour = 60 * minute, day = 24 * hour;
    struct Case {
        std::int64_t time;
        int units;
        const char* text;
    };
    // The second number limits how many units are shown, from the largest that isn't zero; zeros
    // after it stay, as in "1d 0h 0m". Time is cut off, not rounded: 59,999 ms is "59s". Negative
    // time counts as none.
    for (const Case& c : {
             Case{day + hour + minute + second, 2, "1d 1h"},
             Case{hour + minute + second, 2, "1h 1m"},
             Case{day + 5 * second, 3, "1d 0h 0m"},
             Case{2 * day, 2, "2d 0h"},
             Case{2 * day, 1, "2d"},
             Case{minute - 1, 2, "59s"},
             Case{999, 2, "0s"},
             Case{-5 * minute, 2, "0s"},
         })
        EXPECT_EQ(StringUtils::MilisecondsToTimeString(c.time, c.units), c.text);
}

TEST_F(StringUtilsTest, GroupsNumbers) {
    EXPECT_EQ(StringUtils::GetNumberString(1234567), "1,234,567");
    EXPECT_EQ(StringUtils::GetNumberString(999), "999");
    EXPECT_EQ(StringUtils::GetNumberString(-123456), "-123,456");
    EXPECT_EQ(StringUtils::GetNumberString(1234.56f), "1,234.6");
}

TEST_F(StringUtilsTest, ANameCanBeSeen) {
    for (const char* name :
         {"Tom", "A B", "山田さん", "👨‍👩‍👧👨‍👩‍👧👨‍👩‍👧", "علي"})
        EXPECT_TRUE(NameInputDialog::IsGoodName(name)) << name;
    // Letters that can be seen are what counts, not bytes: the family emoji is several joined code
    // points, yet it is refused alone and accepted three times over.
    for (const char* name : {"", "Al ", "\x01\x02\x03\x04", "\u200b\u200b\u200b\u200b", "\u202e\u202d\u202e",
                             "\u3000\u2800\u3164", "A\u200b\u200b\u200bB", "👨‍👩‍👧"})
        EXPECT_FALSE(NameInputDialog::IsGoodName(name)) << name;
}

TEST(Lists, NothingStaysInItsPlace) {
    std::vector<int> list = {0, 1, 2, 3, 4, 5, 6, 7};
    for (int round = 0; round < 20; ++round) {
        // The values are all different, so a changed value at an index proves that the element
        // there moved.
        std::vector<int> before = list;
        Shuffle(list);
        for (std::size_t i = 0; i < list.size(); ++i)
            EXPECT_NE(list[i], before[i]);
    }
}

TEST(MathHelpers, ASwipeMeansOneStep) {
    EXPECT_EQ(MathHelpers::GetClampedDirection({0.6f, -0.5f}), (Point{1, 0}));
    EXPECT_EQ(MathHelpers::GetClampedDirection({-0.6f, 0.5f}), (Point{-1, 0}));
    // On a tie the vertical direction wins; sideways needs the strictly larger part.
    EXPECT_EQ(MathHelpers::GetClampedDirection({0.5f, -0.5f}), (Point{0, -1}));
    EXPECT_EQ(MathHelpers::GetClampedDirection({0.1f, 0.5f}), (Point{0, 1}));
}
