/*
 * Tests that the story's text files are read as written, that faults in them are named, and that
 * the figures who play it move as their gestures say. The tests of faults share one path: take a
 * text, put a fault in with Replace, have it checked, and look for the expected message among the
 * problems. The tests of people build a figure with Appear, advance its animators by hand or run
 * engine frames, and read the joints' transforms. Three tests gather what they see into one long
 * text and hand it to CompareWithKept.
 */
#include "base/Contains.h"
#include "base/ReadFile.h"
#include "base/Text.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"
#include "platform/Files.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "story/StoryBook.h"
#include "story/StoryCheck.h"
#include "story/people/Figures.h"
#include "story/people/Gestures.h"
#include "tests/Content.h"
#include "tests/KeptText.h"
#include "tests/backend/BackendFixture.h"
#include "tests/platform/EngineTest.h"
#include "world/WorldTasks.h"

#include <fstream>
#include <set>

using namespace ORVO;

namespace {

// The constructor runs before the body of each test, so the world is already in the scenes when a
// test reads the shared book or adds a figure.
struct StoryText : EngineTest {
    StoryText() { BringWorldIntoScenes(); }

    // Adds a new root object with a Character and lets Figures::Build put the named figure below
    // it. Each one is called "Somebody", so tests hold on to the returned reference instead of
    // searching by name. The reference points into the scene and is worthless once the object is
    // destroyed.
    static Character& Appear(const std::string& figure) {
        Building build;
        Character& somebody = Scenes::AddRoot("Somebody").Add<Character>();
        Figures::Build(somebody.Object(), somebody, figure, 0.01f);
        return somebody;
    }
};

// Puts the problems into one string, one to a line, so that a single comparison covers the whole
// report: an additional problem makes it differ just as a missing one does.
std::string ProblemsIn(const StoryBook& book) { return Join(CheckStory(book), "\n"); }
}

TEST_F(StoryText, TheShippedStoryIsSound) { ExpectSound("story", CheckStory(StoryBook::Instance())); }

// They are planted in a small story of its own, so that the game's can be written anew.
TEST_F(StoryText, FaultsAreNamedByFileAndLine) {
    // One replacement in a chapter: `text` is what gives way to `with`, and `problem` is a piece
    // of the message that must come of it.
    struct Case {
        const char* text; // of chapter-1.txt
        const char* with;
        const char* problem;
    };
    // The small story is copied because the cases write over chapter-1.txt again and again; the
    // files under tests/story/small stay as they are.
    TemporaryFolder folder;
    std::filesystem::copy("tests/story/small", folder.Path());
    const std::string whole = ReadFile(folder / "chapter-1.txt");
    std::set<std::string> unsaid; // its people have no words in the game
    // The copy is checked once before anything is changed. Whatever it reports must be about
    // missing words below STORY/C1/, and is remembered so that it can be taken out of later
    // reports. A problem of another kind means that the small story has a fault of its own, and
    // fails here.
    for (const std::string& problem : CheckStory(StoryBook(folder / ""))) {
        EXPECT_NE(problem.find("texts/en/story.txt lacks STORY/C1/"), std::string::npos) << problem;
        unsaid.insert(problem);
    }
    // Every case starts again from `whole`, so the faults don't pile up and the order of the cases
    // doesn't matter. One fault may bring several problems; the case names the one that has to be
    // among them.
    for (const Case& c : {
             // Scenes
             Case{"Nora points, worried", "Norah points",
                  "C1-1 Sign: \"Norah\" is nobody and nothing that a scene can do"},
             Case{"worried: it fell", "worried: the moon fell", "lacks STORY/C1/SIGN/THE_MOON_FELL"},
             Case{"Tom thinks, thoughtful", "Tom dreams", "Tom can't do \"dreams\""},
             Case{"prop/hammer", "prop/hamster", "no thing and no picture \"prop/hamster\""},
             Case{"story/hammer", "story/hamster", "there is no sound \"story/hamster\""},
             Case{"stage garden", "stage moon", "book.txt knows no stage \"moon\""},
             Case{"repair Sign", "repair Sign 1", "book.txt knows no repair 1 of \"Sign\""},
             Case{"camera on Sign", "camera on Moon", "book.txt knows no place \"Moon\""},
             Case{"music calm", "thunder 0.6 in 0.1s", "C1-1 Sign: \"in 0.1s\" means nothing here"},
             Case{"Nora enters left", "Nora enters left, slowly", "Nora can't do \"slowly\""},
             Case{"Tom enters right", "wait 1", "Tom isn't on the stage"},
             Case{"Tom enters right", "Tom enters right\n        Tom leaves", "Tom isn't on the stage"},
             Case{"stands beside Sign", "arrives beside Sign", "Nora can't do \"arrives beside Sign\""},
             Case{"happy: straight", "happy: lovely", "is only shown on the stage"},
             Case{"Nora cheers, happy: straight", "Nora wears festive",
                  "everybody sees how Nora \"wears festive\""},
             Case{"then book TUTORIALS/TUTORIAL_STORYBOOK_1", "then book TUTORIALS/STORYBOOK",
                  "there are no words \"TUTORIALS/STORYBOOK\""},
             Case{"distance 9", "distance far", "\"far\" is no number"},
             Case{"wait 1", "wait 2min", "\"2min\" is no number"},
             Case{"Nora enters left", "Nora enters above", "\"above\" is no side of the stage"},
             Case{"repair Sign", "put item/CN left", "a thing needs a stage: the curtain is down"},
             Case{"remove world/sign-old", "remove world/sign", "there is no \"world/sign\" on the stage"},
             Case{"picture story/garden", "picture story/moon", "no stage \"story/moon\""},
             Case{"wears work", "wears armour", "nobody has anything \"armour\" to wear"},
             Case{"season stormy", "season frosty", "\"frosty\" is no season"},
             Case{"ask name", "ask colour", "only the name can be asked"},
             Case{"show Bunting", "unlock gold of Moon", "book.txt knows no looks of \"Moon\""},
             Case{"show Bunting", "move Bunting away", "where to?"},
             Case{"show Bunting", "introduce C1-9 Moon", "there is no task \"C1-9 Moon\""},
             Case{"        curtain\n        camera on Gate", "        camera on Gate",
                  "the curtain is still up at the end"},
             Case{"repair Sign", "repair Sign, Nora flies", "Nora can't do \"flies\""},
             Case{"repair Sign", "repair Sign, Eda works", "\"Eda\" is nobody who could work there"},
             Case{"repair Sign", "home at sea", "\"sea\" is no number"},
             Case{"500 CN", "500 CN, 1 boster_1", "there is no item \"boster_1\""},
             // Tasks
             Case{"task 3 Bench", "task 3", "should be \"task\", a number and a name"},
             Case{"clock Bench", "clock Moon", "shows its time over \"Moon\", which is no place of book.txt"},
             Case{"    waits 3 minutes\n", "", "doesn't wait, so nothing begins"},
             Case{"insists STORY/C1/BENCH/FIRST", "insists STORY/C1/BED/FIRST", "lacks STORY/C1/BED/FIRST"},
             Case{"unlocks Gate, Bench", "unlocks Gate", "is unlocked by nobody"},
             Case{"unlocks Party", "unlocks Bench", "\"Bench\" can never be done"},
             Case{"    unlocks Party\n    scene", "    quiet\n    scene", "\"Gate\" leads nowhere"},
             Case{"by Tom", "by Starling", "is by \"Starling\", who isn't in book.txt"},
             Case{"task-gate", "task-parasol", "there is no picture \"story/task-parasol\""},
             Case{"costs 2", "costs 2000", "C1-3 Bench: can't be paid"},
             Case{"costs 2", "costs 0", "\"0\" is no number above 0"},
             Case{"waits 3 minutes", "waits 7 minutes", "doesn't say what it costs"},
             Case{"rooms 1", "rooms 12", "the house has only 7 guest rooms"},
             Case{"    by Tom", "\tby Tom", "is indented with a tab"},
             // A clock that can be begun last, when nothing else is left to do
             Case{"    waits 3 minutes\n    icon story/task-bed\n    clock Bench\n    unlocks Party\n"
                  "    insists STORY/C1/BENCH/FIRST\n",
                  "    waits 10 minutes\n    icon story/task-bed\n    clock Bench\n    unlocks Party\n",
                  "C1-3 Bench: the story stands still for 10 of its minutes"},
         }) {
        std::string changed = Replace(whole, c.text, c.with);
        // If the small story is reworded and no longer holds `text`, Replace gives back the same
        // chapter and the case would test nothing. This stops the whole test there and shows which
        // piece wasn't found.
        ASSERT_NE(changed, whole) << c.text;
        // The stream is a temporary, so it is closed at the end of this statement and the chapter
        // is completely written before CheckStory reads it.
        std::ofstream(folder / "chapter-1.txt") << changed;
        std::vector<std::string> problems = CheckStory(StoryBook(folder / ""));
        // Messages are compared as whole strings. When a case adds or drops a line, a remembered
        // message that names a later line would no longer match and would stay in the list; that
        // does no harm, since one fitting problem is enough below.
        std::erase_if(problems, [&](const std::string& problem) { return unsaid.contains(problem); });
        EXPECT_TRUE(std::ranges::any_of(problems,
                                        [&](const std::string& problem) {
                                            // Both conditions must hold for the same message: it
                                            // has to begin with the chapter's file name and
                                            // contain the expected words. The line number between
                                            // them isn't compared, so lines can be added to the
                                            // small story without touching the cases.
                                            return problem.starts_with("chapter-1.txt:") &&
                                                   problem.find(c.problem) != problem.npos;
                                        }))
            << c.with << "\n"
            << Join(problems, "\n");
    }

    // A clock may hang over whatever stands in the garden, and the last diamond can be spent.
    const std::string levels = ReadFile(Assets::Folder() + "/levels/order.txt");
    std::istringstream words(levels);
    // Counts the words in order.txt that aren't "Empty", separated by any white space. The empty
    // braces stand for the end of the stream. Each counted level is taken as one diamond that can
    // be earned.
    const auto diamonds = std::count_if(std::istream_iterator<std::string>(words), {},
                                        [](const std::string& level) { return level != "Empty"; });
    // These changes test the limit from both sides, so here the whole list must be empty or not,
    // as `isSound` says. With 40 levels that aren't empty, a cost of 38 is sound because 2 + 38 =
    // 40, while 39 would need 41 diamonds and must be reported.
    for (auto [text, with, isSound] :
         {std::tuple{"clock Bench", std::string("clock Bunting"), true},
          {"costs 2", Format("costs {0}", int(diamonds) - 2), true}, // two are spent by then
          {"costs 2", Format("costs {0}", int(diamonds) - 1), false}}) {
        std::ofstream(folder / "chapter-1.txt") << Replace(whole, text, with);
        std::vector<std::string> problems = CheckStory(StoryBook(folder / ""));
        std::erase_if(problems, [&](const std::string& problem) { return unsaid.contains(problem); });
        EXPECT_EQ(problems.empty(), isSound) << with << "\n" << Join(problems, "\n");
    }
}

// For who proofreads it: each line, and below it what is said.
TEST_F(StoryText, ASceneCanBeReadAloud) {
    // The second value is what the names of the words begin with. "no copy" is turned into
    // capitals with an underscore and put behind it, which gives SAVED_GAME/NO_COPY, a text the
    // game already has, so the test needs no words of its own.
    const SceneText scene = {"C1-1 Sign", "SAVED_GAME/", "t",
                             Outline::Read("wait 1\nNora, happy: no copy\n    + Tom waves").Below};
    // What is said leaves its line and comes below it, four spaces deeper, while "Nora, happy"
    // stays behind. The line with "+" keeps its sign but ends up at the same depth as the others,
    // although it was indented below Nora's in the scene.
    EXPECT_EQ(ReadAloud(scene), "C1-1 Sign\n    wait 1\n    Nora, happy\n        " +
                                    Localisation::Raw("SAVED_GAME/NO_COPY") + "\n    + Tom waves\n");
}

TEST_F(StoryText, WhatIsWrongInASceneIsInTheLogWhenItPlays) {
    ExpectedErrors = 1;
    // The lines are handed over directly, and the file name serves for the message. "Norah waves"
    // is the second line of the outline, hence ":2:" in the log. No frame is run in between, so
    // the error must be logged while the scene is being made.
    StoryBook::Instance().MakeScene(
        {"test", "", "chapter-9.txt", Outline::Read("wait 1\nNorah waves").Below});
    EXPECT_NE(Join(Log::Recent(), "\n").find("Error: story/chapter-9.txt:2: "), std::string::npos);
}

// What the game can't do without.
TEST_F(StoryText, WhatABookLacksIsNamed) {
    TemporaryFolder folder;
    std::filesystem::copy("tests/story/small", folder.Path());
    const std::string whole = ReadFile(folder / "book.txt");
    const std::string lessons = "book.txt: the first visits need their lessons: intro, book and looks";
    std::string many = "chapters chapter-1"; // more than anybody has written words for
    // Writes a chapter with nothing but a title for each number from 2 to 30 and lists them all in
    // `many`. The files lie in the folder during all the cases, also while book.txt doesn't name
    // them, so other problems are to be expected beside the one that is sought.
    for (int chapter = 2; chapter <= 30; ++chapter) {
        many += Format(", chapter-{0}", chapter);
        std::ofstream(folder / Format("chapter-{0}.txt", chapter).c_str())
            << Format("chapter \"Chapter {0}\"\n", chapter);
    }
    // The first entry settles the type for the rest: two character pointers and a string. That is
    // why `many` is passed with c_str(), and why it must not change while the loop runs.
    for (const auto& [text, with, problem] : {
             std::tuple{"    intro 2\n", "", lessons},
             {"    book 3 TUTORIALS/TUTORIAL_STORYBOOK_4\n", "", lessons},
             {"    looks 4\n", "", lessons},
             {"arrival\n    play a level", "", "book.txt: nothing happens at the arrival"},
             {"person Nora", "person Eda", "book.txt: Eda: texts/en/story.txt lacks STORY/CHARACTERS/EDA"},
             {"Sign, Gate", "Sign xtwo, Gate", "book.txt:22: \"Sign xtwo\" has no number of steps"},
             {"Sign, Gate", "Sign, Gate, Sign", "book.txt:22: \"Sign\" is there twice"},
             {"chapters chapter-1", many.c_str(), "Chapter 30: has no intro"},
             {"chapters chapter-1", many.c_str(), "Chapter 30: texts/en/story.txt lacks STORY/C30/TITLE"},
         }) {
        const std::string changed = Replace(whole, text, with);
        ASSERT_NE(changed, whole) << text;
        std::ofstream(folder / "book.txt") << changed;
        const std::vector<std::string> problems = CheckStory(StoryBook(folder / ""));
        // Asks whether the message is in the list, not whether it is the only one: the 29 added
        // chapters and the changed book may well cause others.
        EXPECT_TRUE(Contains(problems, problem)) << with << "\n" << Join(problems, "\n");
    }
}

TEST_F(StoryText, AChapterThatTheBookDoesNotNameIsReported) {
    // The process number in the name keeps two test runs at the same time out of each other's
    // folder. This is a plain string and not a TemporaryFolder, so it has to be removed by hand
    // below.
    std::string folder = std::filesystem::temp_directory_path() / ("story-test-" + std::to_string(getpid()));
    std::filesystem::copy("assets/story", folder);
    std::ofstream(folder + "/chapter-9.txt") << "chapter \"Chapter 9\"\n";
    std::string problems = ProblemsIn(StoryBook(folder));
    std::filesystem::remove_all(folder);
    // Compared as a whole, because the shipped story has to be sound apart from the added chapter.
    // A fault in assets/story therefore fails here as well as in TheShippedStoryIsSound.
    EXPECT_EQ(problems, "chapter-9.txt:1: nobody plays this chapter: book.txt doesn't name it");
}

TEST_F(StoryText, FaultsOfGesturesAreNamedByLine) {
    const std::string whole = R"(
loop waits 3
    Head 1.5 2
gesture talks 2
    ArmRight 0.3 26, 1.4 24
gesture cheers 1
    Lift 0.5 40
loop walks 1
loop approaches 1
loop recedes 1
face calm Smile
face happy Open, brows 7 -6, then calm
figure nora
    gesture cheers 1
        Lift 0.5 20
)";
    // The text must be without problems before it is changed; otherwise a problem of its own could
    // come first and hide the one a case is after.
    EXPECT_EQ(Join(Gestures::Problems(whole), "\n"), "");
    struct Case {
        const char *Text, *With, *Problem;
    };
    // The numbers in the cases hang on the text above: "talks" lasts 2 seconds, so a point at 2.4
    // lies outside it, and 0.3 behind 1.4 goes back in time. Nora's "cheers" may move differently
    // but must last 1 second like the common one.
    for (const Case& c : {
             Case{"ArmRight", "Hat", "gestures.txt:5: nobody has a joint \"Hat\""},
             Case{"0.3 26, 1.4 24", "1.4 24, 0.3 26",
                  "gestures.txt:5: \"0.3 26\" comes before the point in front of it"},
             Case{"1.4 24", "2.4 24", "gestures.txt:5: talks lasts from 0 to 2"},
             Case{"gesture talks 2", "gesture talks",
                  "gestures.txt:4: a gesture has a name and a length, like \"gesture waves 1.9\""},
             Case{"gesture talks 2", "gesture talks 0",
                  "gestures.txt:4: a gesture has a name and a length, like \"gesture waves 1.9\""},
             Case{"gesture cheers", "gesture talks", "gestures.txt:6: there are two gestures \"talks\""},
             Case{"loop walks", "loop strolls", "gestures.txt: there is no gesture \"walks\""},
             Case{"happy Open, brows 7 -6, then calm", "merry Open",
                  "gestures.txt: there is no face \"happy\""},
             Case{"happy Open", "happy Wide", "gestures.txt:12: a face has a name and a mouth: Smile, Open"},
             Case{"brows 7 -6", "brow 7 -6", "gestures.txt:12: \"brow\" means nothing for a face"},
             Case{"    gesture cheers 1", "    gesture cheers 2",
                  "gestures.txt:14: cheers lasts as long as everybody's"},
             Case{"    gesture cheers 1", "    gesture flies 1", "gestures.txt:14: nobody else \"flies\""},
             Case{"then calm", "then merry",
                  "gestures.txt: after \"happy\" follows \"merry\", which is no face"},
         }) {
        // The expected problem has to be the first in the list; others may follow. A case whose
        // text isn't found needs no check of its own: the unchanged text gives an empty list, and
        // that doesn't start with any of the messages.
        const std::string problems = Join(Gestures::Problems(Replace(whole, c.Text, c.With)), "\n");
        EXPECT_TRUE(problems.starts_with(c.Problem)) << c.With << "\n" << problems;
    }
}

TEST_F(StoryText, TheGameFindsWhatItWaitsFor) {
    const StoryChapter& first = *StoryBook::Instance().Chapters.at(0);
    // The first chapter must begin with exactly one task. With more or fewer the test ends here,
    // before it looks at the tasks themselves.
    ASSERT_EQ(first.GetStartTasks().size(), 1u);
    EXPECT_FALSE(first.BookTerm.empty());
    EXPECT_TRUE(first.StoryTasks.at(0)->ForceDoIt && first.StoryTasks.at(1)->ForceDoIt);
}

// README.md in assets/story says what each line does. Here it is told back.
TEST_F(StoryText, ABookIsReadAsItIsWritten) {
    // The three files written here form a complete book with nothing from the assets folder's
    // story in it. "Kitchen x2" among the repairs goes with the two `step` blocks of task 5, and
    // chapter-2 gives its intro a title of its own, so both forms are read.
    TemporaryFolder folder;
    std::ofstream(folder / "book.txt") << R"(
chapters chapter-1, chapter-2
later chapter-3
waits
    3 6
    10 20
person Nora
    figure nora
    portrait people/nora/portrait
    colour ff0000
person Tom
    figure tom
    portrait people/tom/portrait
    colour 00ff00
stage garden        story/garden         drifting-petals
stage garden-night  story/street         fireflies light 0000ff, before 1.5 2 3.25 from 4.5, at night
stage hall          story/hall
places
    repairs Sign, Kitchen x2
    looks Sign, Door
    spots Bunting, Dance 1
lessons
    intro 2
    book 3 TUTORIALS/TUTORIAL_STORYBOOK_4
    looks 4
arrival
    wait 1
return
    wait 1
)";
    std::ofstream(folder / "chapter-1.txt") << R"(
chapter "Chapter 1"
rewards 500 CN, 2 booster_2
intro
    wait 1
then book TUTORIALS/TUTORIAL_STORYBOOK_1
task 1 Sign
    by Nora
    costs 2
    icon story/task-sign
    unlocks Flower Bed
    shows Kitchen
    insists TUTORIALS/TUTORIAL_STORYBOOK_2
    then play
    scene
        wait 1
task 2 Flower Bed
    by Tom
    waits 10 minutes
    icon story/task-flower-bed
    clock Sign
    rooms 2
    quiet
    unlocks Kitchen
    begins
        wait 1
    scene
        wait 1
task 5 Kitchen
    by Tom
    costs 1
    icon story/task-kitchen
    unlocks Party
    step
        scene
            wait 1
    step
        scene
            wait 1
task 9 Party
    by Nora
    icon story/task-party
    ends the chapter
)";
    std::ofstream(folder / "chapter-2.txt") << "chapter \"Chapter 2\"\nintro \"Tidying up\"\n    wait 1\n";
    std::ofstream(folder / "chapter-3.txt") << "chapter \"Chapter 3\"\n";
    const StoryBook book(folder / "");

    // What the reader complained about comes first, so a line that it doesn't understand shows up
    // in the comparison even if the fields look right.
    std::string told = Join(book.Problems, "\n") + "\n";
    // Turns each value into text and writes them as one line, with commas between them. The report
    // is compared as text, so a changed order of calls or values changes the result as well.
    auto tell = [&](const auto&... words) { told += Join({ToText(words)...}, ", ") + "\n"; };
    auto colour = [](Color c) { return Format("{0} {1} {2}", c.R, c.G, c.B); };
    auto name = [](const Sprite* picture) { return picture ? picture->Name : "no picture"; };
    // Tells where a scene came from instead of what is in it: its name, file, first line and the
    // beginning of its words. Lines[0] may be read only because an empty scene is dealt with
    // first.
    auto scene = [](const SceneText& text) {
        return text.Empty()
                   ? "no scene"
                   : Format("'{0}' {1}:{2} {3}", text.Name, text.File, text.Lines[0].Line, text.Terms);
    };
    // Puts a space before each number, so an empty list adds nothing and leaves just the word in
    // front of it: "unlocks 2" for one number, "unlocks" for none.
    auto all = [](const std::vector<int>& numbers) {
        std::string text;
        for (int number : numbers)
            text += " " + ToText(number);
        return text;
    };
    for (const StoryCharacter& person : book.StoryCharacters)
        tell(person.InternalName, person.LabelName, colour(person.LabelColor), name(person.CharacterPortrait),
             person.Figure);
    Tracked photographer; // of stages that stand in the garden
    // Must be added before the loop below, because it is stage.Look() that leads to it. The
    // handler notes from where the picture would be taken and leaves the picture itself alone. Its
    // line therefore comes right after that of the stage.
    StoryStage::Photographed.Add(photographer, [&](const StoryStage& stage, const Sprite*&) {
        tell("photographed from", stage.Distance, stage.Place.X, stage.Place.Y, stage.Place.Z, stage.AtNight);
    });
    for (const StoryStage& stage : book.Stages) {
        tell(stage.Name, name(stage.Picture), stage.Air, colour(stage.Light));
        stage.Look();
    }
    for (const auto& [repair, steps] : book.Places.Repairs)
        tell(repair, steps);
    tell(Join(book.Places.Looks, "+"), Join(book.Places.Spots, "+"));
    tell(book.Lessons.Intro, book.Lessons.Book, book.Lessons.BookTerm, book.Lessons.Looks);
    tell(scene(book.WelcomeAnimation), scene(book.ReturnAnimation));
    for (const auto& chapter : book.Chapters) {
        tell(chapter->Name, chapter->TitleTerm, scene(chapter->IntroAnimation), chapter->BookTerm,
             int(chapter->Rewards.size()));
        for (const auto& task : chapter->StoryTasks) {
            const StoryTaskSettings& rules = task->Settings;
            // One space before a task and two before its rules show what belongs to what. The task
            // numbers 1, 2, 5 and 9 have gaps, so a task's number can't be mistaken for its
            // position in the chapter.
            tell(Format(" {0} {1}", task->UniqueId, task->Name), task->Place, task->TitleTerm,
                 task->DescriptionTerm, name(task->Icon));
            // The file names other tasks by their names, but the settings hold them as numbers.
            // "after" prints the parents, which no line of the file states: they have to follow
            // from what the other tasks unlock.
            tell("  by " + rules.Character, Format("costs {0}", rules.Diamonds),
                 "unlocks" + all(rules.UnlockChildren), "shows" + all(rules.ShowChildren),
                 "after" + all(rules.Parents), Format("rooms {0}", rules.UnlockGuestRoomsToLevel),
                 rules.IsChapterFinish ? "ends" : "goes on");
            if (rules.IsTimed)
                tell("  waits", rules.TimeTier, task->TimedDescriptionTerm, task->TimedNotificationTerm,
                     task->TimedBalloonTarget);
            // Written only for a task with at least one of the three flags, so a flag that is set
            // by mistake adds a line to the report.
            if (task->ForceDoIt || task->HintPlayButtonAfterFinish || task->DontShowNotification)
                tell("  insists", task->ForceDoIt, task->DoItTutorialTextID, task->HintPlayButtonAfterFinish,
                     task->DontShowNotification);
            for (const StoryTask::Step& step : task->StepSettings)
                tell("  plays", scene(step.StartTimedAnimation), scene(step.StepCompleteAnimation));
        }
    }
    CompareWithKept("played", told);
}

// What hangs where, from each side, in working clothes.
TEST_F(StoryText, PeopleAreDrawnFromEachSide) {
    Character& tom = Appear("tom");
    SceneObject& somebody = tom.Object();
    std::string told;
    // Lists the sprites that are switched on and have a picture, as order, name, x and y. The
    // place is taken relative to the figure and rounded to hundredths, so 0.123 is told as 12 and
    // tiny differences in the arithmetic don't change the text.
    auto look = [&](const std::string& title) {
        told += "== " + title + "\n";
        for (const SpriteRenderer* part : somebody.GetAllInChildren<SpriteRenderer>(true))
            if (part->Enabled() && part->Picture) {
                const Vec3 place = somebody.WorldToLocal(part->Object().Position());
                told += Format("{4} {0} {1} {2}{3}\n", part->Picture->Name, RoundEven(place.X * 100),
                               RoundEven(place.Y * 100), part->Tint == Color() ? "" : " shaded", part->Order);
            }
    };
    // Outfit and hammer are given once, before the first turn. They have to survive all the turns
    // that follow, since every view is told with them.
    tom.ChangeOutfit("work");
    tom.AddProp("right hand", *Figures::Prop("prop/hammer"), "");
    for (auto [name, view] : {std::pair{"from before", Character::View::Front},
                              {"from ahead", Character::View::Ahead},
                              {"from the side", Character::View::Side},
                              {"from half behind", Character::View::HalfBehind},
                              {"from behind", Character::View::Behind}}) {
        tom.Turn(view);
        tom.BodyAnimator->Rebind();
        look(name);
    }
    told += "== what they do, after a while\n";
    tom.Turn(Character::View::Front);
    // Both animators go on from where they were, so the times of successive calls add up until
    // something new is played: "it blinks" is 0.8 seconds after the face began to speak, "cross"
    // 6.8 seconds after.
    auto pose = [&](const char* name, float after) {
        told += Format("{0}, {1}s:", name, after);
        tom.BodyAnimator->Advance(after);
        tom.FaceAnimator->Advance(after);
        for (const char* joint : {"Lift", "Torso", "Head", "ArmLeft", "ForearmLeft", "ArmRight", "LegRight",
                                  "ShinRight", "Brows", "BrowRight", "Eyes", "Pupils"}) {
            const SceneObject& object = *somebody.FindBelow(joint);
            // Three numbers for each joint: height in hundredths, turn in degrees and vertical
            // scale in tenths. The remainder brings angles between -180 and 180, so 350 is told as
            // -10, and a joint that trembles around zero doesn't jump between 0 and 360.
            told += Format(" {0} {1} {2} {3}", joint, RoundEven(object.LocalPosition().Y * 100),
                           RoundEven(std::remainder(object.LocalRotation().Euler().Z, 360.f)),
                           RoundEven(object.LocalScale().Y * 10));
        }
        for (const char* mouth : {"Smile", "Open", "Talk", "Flat", "Sad", "Round"})
            told += somebody.FindBelow(mouth)->IsActive() ? Format(" {0}", mouth) : "";
        told += "\n";
    };
    for (const char* gesture : {"cheers", "walks", "recedes"}) {
        tom.PlayBodyAnimation(Gestures::Body(gesture), 0);
        pose(gesture, 0.4f);
    }
    tom.PlayDefaultAnimations();
    tom.PlayFaceAnimation(Gestures::Face("amused"), 0);
    pose("amused", 0.1f);
    pose("amused no more", 6);
    tom.PlayFaceAnimation(Gestures::Speaking("cross"), 0);
    pose("speaking", 0.2f);
    pose("it blinks", 0.6f);
    pose("cross", 6);
    CompareWithKept("played", told);
}

// Whoever waits, dances or works moves smoothly, over feet that stay where they are.
TEST_F(StoryText, NobodySlidesOrJerks) {
    for (const std::string& figure : Figures::Names()) {
        Character& person = Appear(figure);
        SceneObject& somebody = person.Object();
        // A foot is taken as the point 0.85 below the origin of a shin, in the shin's own
        // directions. It goes out to the world and back into the figure's space, so that bends of
        // the leg count but the place of the figure doesn't.
        auto feet = [&] {
            std::vector<Vec3> places;
            for (const char* shin : {"ShinLeft", "ShinRight"})
                places.push_back(
                    somebody.WorldToLocal(somebody.FindBelow(shin)->ToWorld().Point({0, -0.85f, 0})));
            return places;
        };
        auto joints = [&] {
            std::vector<float> turned;
            for (const char* joint : {"Torso", "Head", "ArmLeft", "ForearmLeft", "ArmRight", "ForearmRight"})
                turned.push_back(std::remainder(somebody.FindBelow(joint)->LocalRotation().Euler().Z, 360.f));
            return turned;
        };
        const std::vector<Vec3> stand = feet();
        for (const std::string& gesture : Gestures::Names()) {
            // The rule holds for work, waiting and dancing. Other gestures, such as walking, are
            // left out because their feet are meant to move.
            const bool stays =
                Gestures::IsWork(*Gestures::Body(gesture)) || gesture == "waits" || gesture == "dances";
            if (!stays)
                continue;
            person.PlayBodyAnimation(Gestures::Body(gesture), 0);
            // Takes up the first pose of the gesture before the joints are read. Without it, the
            // change from the previous gesture's pose would be counted as a jerk in the first
            // frame.
            person.BodyAnimator->Advance(0.01f);
            std::vector<float> before = joints();
            // 240 frames of a thirtieth of a second are 8 seconds of each gesture, without running
            // the engine.
            for (int frame = 0; frame < 240; ++frame) {
                person.BodyAnimator->Advance(1 / 30.0f);
                const std::vector<float> now = joints();
                const std::vector<Vec3> there = feet();
                // No joint may turn 26 degrees or more in one frame. The difference goes through
                // the remainder again, so a step from 179 to -179 counts as 2 degrees and not as
                // 358.
                for (std::size_t i = 0; i < now.size(); ++i)
                    ASSERT_LT(std::abs(std::remainder(now[i] - before[i], 360.f)), 26)
                        << figure << " " << gesture;
                // Compared with the stance before any gesture and not with the last frame, so that
                // slow sliding is noticed too. Only the sideways place counts; a foot may be
                // lifted.
                for (std::size_t i = 0; i < there.size(); ++i)
                    ASSERT_LT(std::abs(there[i].X - stand[i].X), 0.1f) << figure << " " << gesture;
                before = now;
            }
        }
        somebody.Destroy();
    }
}

// Whatever comes next begins in the pose of that moment, and soon it is as if there had been no other.
TEST_F(StoryText, ArmsAndLegsTakeTheirTimeBetweenTwoGestures) {
    // Number 0 lives through the whole test and goes from one gesture to the next. Number 1 is
    // made anew for each gesture and shows how it looks when nothing came before.
    SceneObject* people[2];
    Character* persons[2];
    auto appear = [&](int i) {
        persons[i] = &Appear("nora");
        people[i] = &persons[i]->Object();
    };
    // The order matters below: index 4 is the right arm and index 5 the right forearm.
    auto joints = [&](int i) {
        std::vector<float> turned;
        for (const char* joint :
             {"Torso", "Head", "ArmLeft", "ForearmLeft", "ArmRight", "ForearmRight", "LegLeft"})
            turned.push_back(std::remainder(people[i]->FindBelow(joint)->LocalRotation().Euler().Z, 360.f));
        return turned;
    };
    auto farthest = [](const std::vector<float>& some, const std::vector<float>& others) {
        float most = 0;
        for (std::size_t i = 0; i < some.size(); ++i)
            most = std::max(most, std::abs(some[i] - others[i]));
        return most;
    };
    appear(0);
    std::vector<float> before = joints(0);
    // `before` lives outside and is renewed after each frame, so the first frame of a new gesture
    // is compared with the last pose of the old one. That is where a jump would show. A failed
    // ASSERT leaves this lambda only; the test itself goes on.
    auto run = [&](double seconds, const std::string& what) {
        for (double end = Time::Game() + seconds; Time::Game() < end; before = joints(0)) {
            Engine::Frame();
            // The limit is a speed, 620 degrees a second, and so grows with the length of the
            // frame: at 60 frames a second it is about 10 degrees for each.
            ASSERT_LT(farthest(before, joints(0)), 620 * Time::Frame()) << what;
        }
    };
    for (const char* gesture : {"thinks", "waves", "sits", "walks", "dances", "thinks", "cheers", "waits"}) {
        appear(1);
        // Both start the gesture at the same moment and then share the same frames. Number 0 gets
        // 0.1 to pass over from its last pose, number 1 gets 0, and after 1.2 seconds no joint may
        // differ by 2 degrees or more.
        for (Character* person : persons)
            person->PlayBodyAnimation(Gestures::Body(gesture), person == persons[0] ? 0.1f : 0);
        run(1.2, gesture);
        EXPECT_LT(farthest(joints(0), joints(1)), 2) << gesture;
        people[1]->Destroy();
    }
    persons[0]->AddProp("right hand", *Figures::Prop("prop/umbrella-open"), "umbrella");
    run(0.3, "opens an umbrella");
    // The forearm after 0.3 seconds. By the end of the full second it must have turned more than 5
    // degrees further, so a movement that is already over by now would fail.
    const float soon = joints(0)[5];
    run(0.7, "holds it up");
    EXPECT_GT(joints(0)[5], 140);
    EXPECT_GT(joints(0)[5] - soon, 5) << "an arm slows down before it is there";
    // The prop is taken away by the same hand and name under which it was added, and the forearm
    // has to come down again from above 140 to below 20 degrees.
    persons[0]->RemoveProp("right hand", "umbrella");
    run(1, "closes it");
    EXPECT_LT(joints(0)[5], 20);

    persons[0]->AddProp("right hand", *Figures::Prop("prop/cup"), "cup");
    persons[0]->PlayBodyAnimation(Gestures::Body("cheers"), 0.1f);
    run(0.5, "raises a cup");
    EXPECT_GT(std::abs(joints(0)[4]), 30);
    // The arm is turned by more than 30 degrees, yet the cup must stay upright to within 1 degree.
    // Rotation() is read here and not LocalRotation(), since what counts is how the cup stands in
    // the world and not in the hand.
    EXPECT_NEAR(std::remainder(people[0]->FindBelow("prop/cup")->Rotation().Euler().Z, 360.f), 0, 1)
        << "it is full";
}

TEST_F(StoryText, WhoHasWorkedStandsStillAfterTheNextGesture) {
    Character& tom = Appear("tom");
    SceneObject& somebody = tom.Object();
    // Gives the range of the torso's angle over 3 seconds of game time. The starting values lie
    // outside -180 to 180, so the first reading replaces both. Frames are run by the loop itself,
    // so calling this moves the whole scene on.
    auto swing = [&] { // of the body, while some time passes
        float least = 999, most = -999;
        for (double end = Time::Game() + 3; Time::Game() < end; Engine::Frame()) {
            const float now = std::remainder(somebody.FindBelow("Torso")->LocalRotation().Euler().Z, 360.f);
            least = std::min(least, now), most = std::max(most, now);
        }
        return most - least;
    };
    tom.PlayBodyAnimation(Gestures::Body("digs"), 0.1f);
    EXPECT_GT(swing(), 9);
    tom.PlayBodyAnimation(Gestures::Body("waves"), 0.1f);
    // Lets the wave pass before measuring, since the torso may move during it. Then the body must
    // be still to within 1 degree; if it fell back into digging, the swing would again be above 9.
    Engine::RunFor(4);
    EXPECT_LT(swing(), 1);
}

// A line each, and a word for each moment: the mouth, and "x" while the eyes are shut.
TEST_F(StoryText, FacesRestAndSpeak) {
    Character& nora = Appear("nora");
    SceneObject& somebody = nora.Object();
    auto joint = [&](const char* name) -> const SceneObject& { return *somebody.FindBelow(name); };
    auto turn = [&](const char* name) {
        return RoundEven(std::remainder(joint(name).LocalRotation().Euler().Z, 360.f));
    };
    std::string told;
    // Nine faces, each at rest and speaking, give 18 lines. The brows, eyes and pupils are read
    // once, 0.06 seconds after the face begins, and stand at the head of the line.
    for (const char* face :
         {"calm", "happy", "amused", "proud", "sad", "worried", "surprised", "cross", "thoughtful"})
        for (bool speaks : {false, true}) {
            nora.PlayFaceAnimation(speaks ? Gestures::Speaking(face) : Gestures::Face(face), 0);
            nora.FaceAnimator->Advance(0.06f);
            told += Format("{0} {1}, brows {2} {3} {4}, eyes {5}, looks {6}:", face,
                           speaks ? "speaks" : "rests", RoundEven(joint("Brows").LocalPosition().Y * 100),
                           turn("BrowLeft"), turn("BrowRight"), RoundEven(joint("Eyes").LocalScale().Y * 100),
                           RoundEven(joint("Pupils").LocalPosition().X * 100));
            // 24 looks, 0.11 seconds apart, reach from 0.06 to 2.59 seconds. What changes between
            // them, such as a blink or the mouth while speaking, shows as a change of words along
            // the line.
            for (int moment = 0; moment < 24; ++moment) {
                std::string mouths;
                // The names of all active mouths are joined without a space, so two at once would
                // show as one long word, and no mouth at all as an empty one.
                for (const char* mouth : {"Smile", "Open", "Talk", "Flat", "Sad", "Round"})
                    mouths += joint(mouth).IsActive() ? mouth : "";
                told += " " + mouths + (joint("Eyes").IsActive() ? "" : "x");
                nora.FaceAnimator->Advance(0.11f);
            }
            told += "\n";
        }
    CompareWithKept("played", told);
}
