#include "backend/Levels.h"

#include "tests/backend/BackendFixture.h"

#include <fstream>

using namespace ORVO;

TEST(Levels, EachPlaceOfTheGameHasOne) {
    std::string log;
    Levels levels("assets/levels", [&](const std::string& line) { log += line; });
    EXPECT_GT(levels.Count(), 0);
    for (int number = 1; number <= levels.Count(); ++number)
        EXPECT_FALSE(levels.Get(number).IsNull()) << number;
    EXPECT_EQ(log, "");
}

TEST(Levels, KeepTheirNumbers) {
    std::string log;
    TemporaryFolder folder;
    MakeAssets(folder / "assets");
    std::ofstream(folder / "assets/levels/order.txt") << "level_0003\nEmpty\nlevel_0002\nlevel_0001\n";
    std::filesystem::remove(folder / "assets/levels/level_0002.json");
    Levels rest(folder / "assets/levels", [&](const std::string& line) { log += line; });
    EXPECT_EQ(rest.Count(), 3);
    EXPECT_EQ(rest.Get(1).At("Id").AsText(), "level_0003");
    EXPECT_EQ(rest.Get(3).At("Id").AsText(), "level_0001");
    EXPECT_TRUE(rest.Get(2).IsNull());
    EXPECT_EQ(log, "levels/level_0002.json: there is no such file");
}
