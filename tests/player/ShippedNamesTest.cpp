/*
 * One test holds the real assets against their list, the other works on a small made-up folder in
 * the temporary directory. The second builds a list of two releases through Release, then breaks
 * one thing at a time and expects the first problem to name the right file and line. The expected
 * messages carry line numbers, so the sample texts and the cases have to be changed together.
 */
#include "tests/player/ShippedNames.h"

#include "base/ReadFile.h"
#include "base/Text.h"
#include "tests/Content.h"

#include <cstdlib>
#include <fstream>

using namespace ORVO;

// `SHIPPED=new` writes down what is new, before each release. With `SHIPPED=all`, as in a build for players,
// nothing may be missing in the list.
TEST(ShippedNames, TheShippedNamesStay) {
    ShippedNames names("assets");
    // Null if the variable isn't set; new names then pass, and only problems with shipped ones
    // fail the test. Any value other than "new" asks for a complete list.
    const char* asked = std::getenv("SHIPPED");
    if (asked && asked == std::string("new"))
        names.Release();
    else if (asked && !names.New.empty())
        names.Problems.push_back(
            Format("shipped.txt:1: {0} names of this release aren't written down, like "
                   "\"{1}\". `SHIPPED=new ./check -R TheShippedNamesStay` does it: commit "
                   "it with the release",
                   int(names.New.size()), names.New.front()));
    ExpectSound("", names.Problems);
}

TEST(ShippedNames, WhatPlayersHaveIsMissedByFileAndLine) {
    const std::filesystem::path assets = std::filesystem::temp_directory_path() / "shipped-names";
    // The stream is a temporary and closes at the end of its statement, so the next ShippedNames
    // finds the whole file. It doesn't create folders, which is why that comes first.
    auto write = [&](const char* file, const std::string& text) {
        std::filesystem::create_directories((assets / file).parent_path());
        std::ofstream(assets / file) << text;
    };
    const std::string tasks = "chapter \"Chapter 1\"\ntask 1 Gate\n    by Tom\ntask 2 Pond\n    by Tom\n";
    const std::string garden = "repair Pond at 1 2\n    step\n        removes pond-old\n        look Pond\n"
                               "            choice world/pond-1\n            choice, icon blue\n"
                               "            choice world/pond-3, unlock pond_stars\n";
    const std::string goods = R"({"Catalog": [{"ItemId": "booster_1"}]})";
    auto restore = [&] {
        write("story/book.txt", "chapters chapter-1\nperson Tom\n");
        write("story/chapter-1.txt", tasks);
        write("world/garden.txt", garden);
        write("data/Catalog.json", goods);
    };
    // A run that stopped at an ASSERT leaves its folder behind, and the shipped.txt in it would
    // keep names out of New.
    std::filesystem::remove_all(assets);
    restore();
    ShippedNames first(assets);
    // There is no list yet, so everything is new, in the order of reading: story, world, data.
    EXPECT_EQ(Join(first.New, ", "),
              "task C1-1: Gate, task C1-2: Pond, person Tom, repair Pond 1: pond-old, "
              "look Pond 1: world/pond-1, look Pond 2: blue, look Pond 3: world/pond-3, "
              "unlock pond_stars: look Pond 3, item booster_1");
    first.Release();
    // Put behind the last look, it leaves numbers 1 to 3 alone, so only the fourth is new.
    write("world/garden.txt", garden + "            choice world/pond-4\n");
    ShippedNames second(assets);
    EXPECT_EQ(Join(second.New, ", "), "look Pond 4: world/pond-4");
    second.Release();
    EXPECT_TRUE(ShippedNames(assets).New.empty());
    const std::string list = ReadFile(assets / "shipped.txt");
    write("world/garden.txt", garden);

    struct Case {
        const char* File;
        const char* Text;
        const char* With;
        const char* Problem; // its beginning
    };
    for (const Case& c : {
             Case{"story/chapter-1.txt", "task 2", "task 3",
                  "shipped.txt:4: players may have \"task C1-2: Pond\", and it is missing. "},
             Case{"story/chapter-1.txt", "1 Gate", "1 Bell",
                  "story/chapter-1.txt:2: \"task C1-1\" was \"Gate\" for players, and is \"Bell\" now. "},
             Case{"world/garden.txt", "choice, icon blue", "choice world/pond-9",
                  "world/garden.txt:6: \"look Pond 2\" was \"blue\" for players, and is \"world/pond-9\" "
                  "now. "},
             Case{"world/garden.txt", "icon blue\n            choice world/pond-3, unlock pond_stars",
                  "icon blue, unlock pond_stars\n            choice world/pond-3",
                  "world/garden.txt:6: \"unlock pond_stars\" was \"look Pond 3\" for players, and is "
                  "\"look Pond 2\" now. "},
             Case{
                 "world/garden.txt", "    step\n", "    step\n        picture frog\n    step\n",
                 "world/garden.txt:2: \"repair Pond 1\" was \"pond-old\" for players, and is \"frog\" now. "},
             Case{"data/Catalog.json", "booster_1", "booster_9",
                  "shipped.txt:11: players may have \"item booster_1\", and it is missing. "},
             Case{"shipped.txt", "    person Tom\n", "",
                  "shipped.txt:2: this release isn't as it was written down. "},
             Case{"shipped.txt", "release 2", "<<<<<<< HEAD\nrelease 2",
                  "shipped.txt:13: this release isn't as it was written down. "},
         }) {
        restore();
        // Release 2 has "look Pond 4", which would otherwise be missing in every case.
        write("world/garden.txt", garden + "            choice world/pond-4\n");
        write("shipped.txt", list);
        std::string text = ReadFile(assets / c.File);
        const std::size_t place = text.find(c.Text);
        // Catches a case that no longer fits the sample texts; replace would throw for npos.
        ASSERT_NE(place, std::string::npos) << c.Text;
        write(c.File, text.replace(place, std::string(c.Text).size(), c.With));
        const std::vector<std::string> problems = ShippedNames(assets).Problems;
        // Has to stop the test, since the next line reads the first entry.
        ASSERT_FALSE(problems.empty()) << c.Problem;
        // Only the beginning is compared, because advice from RemedyFor or other text follows it.
        EXPECT_EQ(problems[0].substr(0, std::string(c.Problem).size()), c.Problem);
    }
    std::filesystem::remove_all(assets);
}
