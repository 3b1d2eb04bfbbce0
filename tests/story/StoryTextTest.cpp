#include "base/ReadFile.h"
#include "base/Text.h"
#include "platform/Files.h"
#include "platform/Localisation.h"
#include "story/StoryBook.h"
#include "story/StoryCheck.h"
#include "story/people/Gestures.h"
#include "tests/platform/EngineTest.h"
#include "world/WorldTasks.h"

#include <fstream>

using namespace ORVO;

namespace {

struct StoryText : EngineTest {
    StoryText() { BringWorldIntoScenes(); }
};

std::string ProblemsIn(const StoryBook& book) { return Join(CheckStory(book), "\n"); }
}

TEST_F(StoryText, TheShippedStoryIsSound) { EXPECT_EQ(ProblemsIn(StoryBook::Instance()), ""); }

TEST_F(StoryText, FaultsAreNamedByFileAndLine) {
    struct Case {
        const char* text; // of chapter-1.txt
        const char* with;
        const char* problem;
    };
    const std::string shipped = ReadFile("assets/story/chapter-1.txt");
    std::string folder = std::filesystem::temp_directory_path() / ("story-test-" + std::to_string(getpid()));
    for (const Case& c : {
             // Scenes
             Case{"Nora points, worried: it fell", "Norah points: it fell",
                  "C1-1 Sign: \"Norah\" is nobody and nothing that a scene can do"},
             Case{"points, worried: it fell", "points, worried: it flew",
                  "texts/en/story.txt lacks STORY/C1/SIGN/IT_FLEW"},
             Case{"Bruno thinks, thoughtful: whose name", "Bruno dreams: whose name",
                  "Bruno can't do \"dreams\""},
             Case{"Bruno takes prop/hammer", "Bruno takes prop/hamster",
                  "no thing and no picture \"prop/hamster\""},
             Case{"sound story/hammer", "sound story/hamster", "there is no sound \"story/hamster\""},
             Case{"stage garden-old", "stage moon", "book.txt knows no stage \"moon\""},
             Case{"repair Sign", "repair Sign 1", "book.txt knows no repair 1 of \"Sign\""},
             Case{"camera on Sign", "camera on Moon", "book.txt knows no place \"Moon\""},
             Case{"music calm", "thunder 0.6 in 0.1s", "C1-1 Sign: \"in 0.1s\" means nothing here"},
             Case{"Nora enters left", "Nora enters left, slowly", "Nora can't do \"slowly\""},
             Case{"Bruno enters right", "wait 1", "Bruno isn't on the stage"},
             Case{"Nora stands beside Sign", "Nora arrives beside Sign",
                  "Nora can't do \"arrives beside Sign\""},
             Case{"Nora cheers, happy: straight", "Nora cheers, happy: lovely", "is only shown on the stage"},
             Case{"Nora cheers, happy: straight", "Nora wears festive",
                  "everybody sees how Nora \"wears festive\""},
             Case{"then book TUTORIALS/TUTORIAL_STORYBOOK_1", "then book TUTORIALS/STORYBOOK",
                  "there are no words \"TUTORIALS/STORYBOOK\""},
             // Tasks
             Case{"unlocks House-Warming", "unlocks Guest Room", "\"Guest Room\" can never be done"},
             Case{"unlocks Flower Bed, Front Door\n", "quiet\n", "\"Path\" leads nowhere"},
             Case{"by Finch", "by Starling", "is by \"Starling\", who isn't in book.txt"},
             Case{"task-umbrella", "task-parasol", "there is no picture \"story/task-parasol\""},
             Case{"costs 2", "costs 200", "C1-5 Flower Bed: can't be paid"},
             Case{"waits 3 minutes", "waits 7 minutes", "doesn't say what it costs"},
             Case{"rooms 1", "rooms 12", "the house has only 7 guest rooms"},
             Case{"    by Tom", "\tby Tom", "is indented with a tab"},
             // A clock that can be begun last, when nothing else is left to do
             Case{"    waits 3 minutes\n    icon story/task-flower-bed\n    clock Flower Bed\n"
                  "    unlocks House-Warming\n    insists STORY/C1/FLOWER_BED/SOW_FIRST\n",
                  "    waits 10 minutes\n    icon story/task-flower-bed\n    clock Flower Bed\n"
                  "    unlocks House-Warming\n",
                  "C1-5 Flower Bed: the story stands still for 10 of its minutes"},
         }) {
        std::string changed = Replace(shipped, c.text, c.with);
        ASSERT_NE(changed, shipped) << c.text;
        std::filesystem::copy("assets/story", folder);
        std::ofstream(folder + "/chapter-1.txt") << changed;
        std::string problems = ProblemsIn(StoryBook(folder));
        std::filesystem::remove_all(folder);
        std::size_t found = problems.find(c.problem);
        EXPECT_NE(found, std::string::npos) << c.with << "\n" << problems;
        if (found == std::string::npos)
            continue;
        std::size_t begin = problems.rfind('\n', found) + 1;
        EXPECT_TRUE(problems.substr(begin).starts_with("chapter-1.txt:")) << problems;
    }
}

TEST_F(StoryText, AChapterThatTheBookDoesNotNameIsReported) {
    std::string folder = std::filesystem::temp_directory_path() / ("story-test-" + std::to_string(getpid()));
    std::filesystem::copy("assets/story", folder);
    std::ofstream(folder + "/chapter-9.txt") << "chapter \"Chapter 9\"\n";
    std::string problems = ProblemsIn(StoryBook(folder));
    std::filesystem::remove_all(folder);
    EXPECT_EQ(problems, "chapter-9.txt:1: nobody plays this chapter: book.txt doesn't name it");
}

TEST_F(StoryText, FaultsOfGesturesAreNamedByLine) {
    const std::string shipped = Assets::Read("story/gestures.txt");
    struct Case {
        const char *Text, *With, *Problem;
    };
    for (const Case& c : {
             Case{"Head         0.4 -5, 1.4 -4", "Hat 0.4 -5", "nobody has a joint \"Hat\""},
             Case{"Head         0.4 -5, 1.4 -4", "Head 1.4 -5, 0.4 -4",
                  "comes before the point in front of it"},
             Case{"Head         0.4 -5, 1.4 -4", "Head 0.4 -5, 2.4 -4", "waves lasts from 0 to 1.9"},
             Case{"gesture waves 1.9", "gesture waves", "a gesture has a name and a length"},
             Case{"gesture waves 1.9", "gesture nods 1.9", "there are two gestures \"nods\""},
             Case{"loop walks", "loop strolls", "there is no gesture \"walks\""},
             Case{"face happy      Open", "face happy Wide", "a face has a name and a mouth: Smile, Open"},
             Case{"then happy", "then merry", "after \"amused\" follows \"merry\", which is no face"},
         }) {
        std::string changed = Replace(shipped, c.Text, c.With);
        ASSERT_NE(changed, shipped) << c.Text;
        std::string problems = Join(Gestures::Problems(changed), "\n");
        EXPECT_NE(problems.find(c.Problem), std::string::npos) << c.With << "\n" << problems;
    }
}

TEST_F(StoryText, TheGameFindsWhatItWaitsFor) {
    const StoryChapter& first = *StoryBook::Instance().Chapters.at(0);
    ASSERT_EQ(first.GetStartTasks().size(), 1u);
    EXPECT_FALSE(first.BookTerm.empty());
    EXPECT_TRUE(first.StoryTasks.at(0)->ForceDoIt && first.StoryTasks.at(1)->ForceDoIt);
}
