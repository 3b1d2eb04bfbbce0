/*
 * Loads level folders from disk and checks what each level number then yields. Each test hands the
 * loader a callback for its complaints, so that it can demand silence or one exact message. The
 * shipped folder is read where it lies; tests that change files work in a temporary folder and
 * finish their changes before the loader is made.
 */
#include "backend/Levels.h"

#include "tests/backend/BackendFixture.h"

#include "base/ReadFile.h"

#include <fstream>
#include <set>

using namespace ORVO;

TEST(Levels, EachPlaceOfTheGameHasOne) {
    std::string log;
    Levels levels("assets/levels", [&](const std::string& line) { log += line; });
    EXPECT_GT(levels.Count(), 0);
    for (int number = 1; number <= levels.Count(); ++number)
        EXPECT_FALSE(levels.Get(number).IsNull()) << number;
    EXPECT_EQ(log, "");
}

// Each attempt hides its things elsewhere.
TEST(Levels, OneOfSeveralLayoutsIsPlayed) {
    TemporaryFolder folder;
    std::filesystem::copy("tests/backend/levels", folder.Path());
    const std::string file = folder / "level_0001.json";
    Json level = Json::ParseOrThrow(ReadFile(file));
    std::vector<std::string> layouts;
    for (const char* place : {"Color", "Red", "Blue"}) {
        Json grid = level["Layout"];
        grid.Items()[0]["Layouts"] = Json::List{place};
        layouts.push_back(grid.Dump());
        level["Layouts"].Add(Json::Object{{"Grid", grid}});
    }
    std::ofstream(file) << level.Dump();
    const Levels levels(folder.Path(), [](const std::string& line) { ADD_FAILURE() << line; });
    std::set<std::string> played;
    // The draw is random, so it is repeated. If the three layouts are equally likely, a given one
    // is missed forty times with a chance of (2/3)^40, about one in eleven million.
    for (int attempt = 0; attempt < 40; ++attempt)
        played.insert(levels.Get(1).At("Layout").Dump());
    EXPECT_EQ(played, std::set(layouts.begin(), layouts.end()));
}

TEST(Levels, KeepTheirNumbers) {
    std::string log;
    TemporaryFolder folder;
    MakeAssets(folder / "assets");
    std::ofstream(folder / "assets/levels/order.txt") << "level_0003\nEmpty\nlevel_0002\nlevel_0001\n";
    // The order has given this level number 2. Without its file the number stays taken and yields
    // null, so level_0001 remains 3 and doesn't move up. The line "Empty" takes no number, hence a
    // count of 3.
    std::filesystem::remove(folder / "assets/levels/level_0002.json");
    std::filesystem::create_directory(folder / "assets/levels/old"); // nobody plays what has a successor
    std::filesystem::copy(folder / "assets/levels/level_0001.json",
                          folder / "assets/levels/old/level_0003.json");
    Levels rest(folder / "assets/levels", [&](const std::string& line) { log += line; });
    EXPECT_EQ(rest.Count(), 3);
    EXPECT_EQ(rest.Get(1).At("Id").AsText(), "level_0003");
    EXPECT_EQ(rest.Get(3).At("Id").AsText(), "level_0001");
    EXPECT_TRUE(rest.Get(2).IsNull());
    EXPECT_EQ(log, "levels/level_0002.json: there is no such file");
}
