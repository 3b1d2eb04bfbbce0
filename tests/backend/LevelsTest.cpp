#include "backend/Levels.h"

#include "tests/backend/BackendFixture.h"

#include <fstream>

using namespace ORVO;

TEST(Levels, KeepTheirNumbers) {
    std::string log;
    auto note = [&](const std::string& line) { log += line; };
    Levels levels("assets/levels", note);
    for (int number : {1, 2, 10, 20})
        EXPECT_EQ(levels.Get(number).At("Id").AsText(), "Level_" + std::to_string(number));
    for (int number = 1; number <= levels.Count(); ++number)
        EXPECT_FALSE(levels.Get(number).IsNull()) << number;
    EXPECT_EQ(log, "");

    TemporaryFolder folder;
    MakeAssets(folder / "assets");
    std::ofstream(folder / "assets/levels/order.txt") << "level_0001\nlevel_0002\nlevel_0003\n";
    std::filesystem::remove(folder / "assets/levels/level_0002.json");
    Levels rest(folder / "assets/levels", note);
    EXPECT_EQ(rest.Count(), 3);
    EXPECT_EQ(rest.Get(3).At("Id").AsText(), "level_0003");
    EXPECT_TRUE(rest.Get(2).IsNull());
    EXPECT_EQ(log, "levels/level_0002.json: there is no such file");
}
