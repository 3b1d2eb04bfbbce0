#include "backend/Levels.h"

#include <gtest/gtest.h>

using namespace ORVO;

TEST(Levels, ComeInTheOrderOfTheirNumbers) {
    Levels levels("assets/levels");
    for (int number : {1, 2, 10, 20})
        EXPECT_EQ(levels.Get(number).At("Id").AsText(), "Level_" + std::to_string(number));
}
