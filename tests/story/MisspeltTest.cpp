#include "tests/Misspelt.h"
#include "base/ReadFile.h"
#include "base/Text.h"
#include "story/StoryBook.h"
#include "story/StoryCheck.h"
#include "story/people/Figures.h"
#include "tests/KeptText.h"
#include "tests/backend/BackendFixture.h"
#include "tests/platform/EngineTest.h"
#include "world/WorldTasks.h"

#include <fstream>

using namespace ORVO;

// What designers are told who misspell a word, for each word in its turn.

namespace {

struct Misspelt : EngineTest {
    Misspelt() { BringWorldIntoScenes(); }
};

}

TEST_F(Misspelt, WordsOfAScene) {
    const StoryBook book("tests/story/small");
    std::string told;
    for (const char* line : {
             "stage garden\nNora enters middle from right, wears work, happy: copy\ncurtain",
             "stage garden\nNora enters left\nNora takes prop/letter in left hand\n"
             "Nora shows prop/letter in left hand\nNora 0.1s: copy\nballoon away\nNora goes to 300\n"
             "Nora drops prop/letter from left hand\nNora leaves left\ncurtain",
             "stage garden\nput item/CN left 0 200, size 2, in 0.2s\nremove item/CN, in 1s\ncurtain",
             "picture story/garden garden, in 0.1s, over 0.2s: no room\npicture away",
             "Tom stands beside Sign\nTom wears everyday",
             "Tom goes to Bunting\nTom arrives beside Gate\nTom takes prop/hammer\nTom works, happy",
             "sound story/bell\nsilence story/bell\nmusic calm\nwait 1",
             "camera on Gate, distance 20, above 1, in 0.1s\ncamera at 400 0 385\ncamera held\ncamera free",
             "show Bunting\ntrigger Ring of Bunting\nmove Bunting by 0 1 0, in 0.1s\nmove Bunting to 1 2 3",
             "make prop/hammer as Lost Hammer, at Gate\ndestroy Lost Hammer\nrepair Gate 0\nunlock gold of "
             "Sign",
             "season summer\ntime day\nthunder 0.5, in 0.1s\nask name\nintroduce Gate",
             "repair Gate, Tom digs happy with prop/spade\nhome at 400 380, distance 36",
             "stage garden\nplay a level",
         })
        told += MisspellEach(line, [&](const std::string& text) {
            std::vector<std::string> problems;
            book.MakeScene({"test", "STORY/TEST/", "t", Outline::Read(text).Below}, &problems);
            return problems;
        });
    CompareWithKept("kept", told);
}

TEST_F(Misspelt, WordsOfABook) {
    TemporaryFolder folder;
    std::filesystem::copy("tests/story/small", folder.Path());
    std::string told;
    for (const auto& [file, text] : {
             std::pair{"book.txt", R"(chapters chapter-1
waits
    3 6
    10 20
person Nora
    figure nora
    portrait people/nora/portrait
    colour e2574f
person Tom
    figure tom
    portrait people/tom/portrait
    colour 4f9a3a
stage garden story/garden fireflies light 0000ff, before 1 2 3 from 4, at night
places
    repairs Sign x2, Bench
    spots Bunting
lessons
    intro 2
    book 3 TUTORIALS/TUTORIAL_STORYBOOK_4
arrival
    wait 1
return
    wait 2)"},
             {"chapter-1.txt", R"(chapter "Chapter 1"
rewards 500 CN
intro
    wait 1
then book TUTORIALS/TUTORIAL_STORYBOOK_1
task 1 Sign
    by Nora
    costs 1
    icon story/task-sign
    unlocks Bench
    rooms 1
    scene
        wait 1
task 3 Bench
    by Tom
    waits 3 minutes
    icon story/task-bed
    clock Bench
    unlocks Party
    begins
        wait 1
    scene
        wait 1
task 4 Party
    by Nora
    icon story/task-party
    ends the chapter)"},
         }) {
        told += MisspellEach(text, [&](const std::string& misspelt) {
            std::ofstream(folder / file) << misspelt;
            return CheckStory(StoryBook(folder / ""));
        });
        std::ofstream(folder / file) << text;
    }
    CompareWithKept("kept", told);
}

TEST_F(Misspelt, WordsOfTheFigures) {
    CompareWithKept(
        "kept", MisspellEach(R"(hangs prop/book 0
raises prop/umbrella-open 6 150
figure tom
    outfits work
    Torso 0,150 people/tom/torso work=people/tom/torso shaded
        Head 0,330
    from behind
        Head 0,320 hidden)",
                             [](const std::string& text) { return Figures::Problems(Outline::Read(text)); }));
    EXPECT_EQ(
        Join(Figures::Problems(Outline::Read(
                 "figure tom\n    Head 0,330\n    from behind\n        Head 0,320\n            Hat 0,400")),
             "\n"),
        "figures.txt:4: what changes has nothing below it");
    EXPECT_EQ(Join(Figures::Problems(Outline::Read("figure tom\n    Head 0,330,1")), "\n"),
              "figures.txt:2: \"0,330,1\" means nothing for a joint");
}
