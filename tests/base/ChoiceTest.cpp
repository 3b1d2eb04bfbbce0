/*
 * Checks weighted drawing and the drawing of several different entries with a scripted source of
 * numbers, so that results and the number of draws can be worked out by hand.
 */
#include "base/Choice.h"

#include <gtest/gtest.h>

using namespace ORVO;

namespace {

// Draws what it is told to, and counts.
struct Scripted {
    // A draw beyond the end of the script throws, because of at().
    std::vector<int> Next;
    int Draws = 0;
    int Draw(int from, int to) {
        int value = Next.at(Draws++);
        EXPECT_TRUE(value == from || value < to);
        return value;
    }
};

}

TEST(Choice, WeighsInTheOrderOfTheMap) {
    struct Case {
        OrderedMap<char, int> Options;
        int Drawn;
        char Chosen;
    };
    for (const Case& c : {
             Case{{{'a', 0}, {'b', 5}}, 0, 'a'}, // reaching the number is enough
             Case{{{'a', 0}, {'b', 5}}, 4, 'b'},
             Case{{{'a', 1}, {'b', 1}}, 1, 'a'},
             Case{{{'a', 0}, {'b', 0}}, 0, 'a'},
             Case{{{'a', -7}, {'b', 5}}, 0, 'a'},
         }) {
        Scripted random{{c.Drawn}};
        EXPECT_EQ(DrawWeighted(random, c.Options), c.Chosen) << c.Drawn;
        EXPECT_EQ(random.Draws, 1);
    }
}

TEST(Choice, DrawsSeveralDifferentOnes) {
    std::vector<int> list = {10, 20, 30, 40};
    // The first 2 takes 30. The second 2 would take it again, so another number is drawn, and 0
    // takes 10: three draws for two entries.
    Scripted random{{2, 2, 0}};
    EXPECT_EQ(DrawSeveral(random, list, 2), (std::vector{30, 10}));
    EXPECT_EQ(random.Draws, 3);
    EXPECT_EQ(DrawSeveral(random, list, 4), list);
    EXPECT_EQ(DrawSeveral(random, list, 5), std::nullopt);
    EXPECT_EQ(random.Draws, 3);
}
