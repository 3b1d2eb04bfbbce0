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
#include "tests/KeptText.h"
#include "tests/backend/BackendFixture.h"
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
    const std::string book =
        Replace(ReadFile("assets/story/book.txt"), "chapters chapter-1, chapter-2, chapter-3, chapter-4",
                "chapters chapter-1"); // the others would only take time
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
             Case{"Bruno enters right", "Bruno enters right\n        Bruno leaves",
                  "Bruno isn't on the stage"},
             Case{"Nora stands beside Sign", "Nora arrives beside Sign",
                  "Nora can't do \"arrives beside Sign\""},
             Case{"Nora cheers, happy: straight", "Nora cheers, happy: lovely", "is only shown on the stage"},
             Case{"Nora cheers, happy: straight", "Nora wears festive",
                  "everybody sees how Nora \"wears festive\""},
             Case{"then book TUTORIALS/TUTORIAL_STORYBOOK_1", "then book TUTORIALS/STORYBOOK",
                  "there are no words \"TUTORIALS/STORYBOOK\""},
             Case{"camera on Sign, distance 9", "camera on Sign, distance far", "\"far\" is no number"},
             Case{"Nora enters left", "Nora enters above", "\"above\" is no side of the stage"},
             Case{"repair Sign", "put item/CN left", "a thing needs a stage: the curtain is down"},
             Case{"remove world/sign-old, in 0.6s", "remove world/sign",
                  "there is no \"world/sign\" on the stage"},
             Case{"picture story/garden, in 0.6s", "picture story/moon, in 0.6s",
                  "there is no picture \"story/moon\""},
             Case{"wears work\n        Bruno takes", "wears armour\n        Bruno takes",
                  "nobody has anything \"armour\" to wear"},
             Case{"season stormy", "season frosty", "\"frosty\" is no season"},
             Case{"ask name", "ask colour", "only the name can be asked"},
             Case{"show Bunting", "unlock gold of Moon", "book.txt knows no looks of \"Moon\""},
             Case{"show Bunting", "move Bunting away", "where to?"},
             Case{"show Bunting", "introduce C1-9 Moon", "there is no task \"C1-9 Moon\""},
             Case{"        curtain\n        camera on Bench", "        camera on Bench",
                  "the curtain is still up at the end"},
             // Tasks
             Case{"    clock Flower Bed", "    clock Moon",
                  "shows its time over \"Moon\", which is no place of book.txt"},
             Case{"    waits 3 minutes\n", "", "doesn't wait, so nothing begins"},
             Case{"unlocks Path, Letter Box", "unlocks Path", "is unlocked by nobody"},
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
        std::filesystem::create_directory(folder);
        std::ofstream(folder + "/book.txt") << book;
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

// README.md in assets/story says what each line does. Here it is told back.
TEST_F(StoryText, ABookIsReadAsItIsWritten) {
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
stage garden-night  story/garden-night   fireflies light 0000ff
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

    std::string told = Join(book.Problems, "\n") + "\n";
    auto tell = [&](const auto&... words) { told += Join({ToText(words)...}, ", ") + "\n"; };
    auto colour = [](Color c) { return Format("{0} {1} {2}", c.R, c.G, c.B); };
    auto name = [](const Sprite* picture) { return picture ? picture->Name : "no picture"; };
    auto scene = [](const SceneText& text) {
        return text.Empty()
                   ? "no scene"
                   : Format("'{0}' {1}:{2} {3}", text.Name, text.File, text.Lines[0].Line, text.Terms);
    };
    auto all = [](const std::vector<int>& numbers) {
        std::string text;
        for (int number : numbers)
            text += " " + ToText(number);
        return text;
    };
    for (const StoryCharacter& person : book.StoryCharacters)
        tell(person.InternalName, person.LabelName, colour(person.LabelColor), name(person.CharacterPortrait),
             person.Figure);
    for (const StoryStage& stage : book.Stages)
        tell(stage.Name, name(stage.Picture), stage.Air, colour(stage.Light));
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
            tell(Format(" {0} {1}", task->UniqueId, task->Name), task->Place, task->TitleTerm,
                 task->DescriptionTerm, name(task->Icon));
            tell("  by " + rules.Character, Format("costs {0}", rules.Diamonds),
                 "unlocks" + all(rules.UnlockChildren), "shows" + all(rules.ShowChildren),
                 "after" + all(rules.Parents), Format("rooms {0}", rules.UnlockGuestRoomsToLevel),
                 rules.IsChapterFinish ? "ends" : "goes on");
            if (rules.IsTimed)
                tell("  waits", rules.TimeTier, task->TimedDescriptionTerm, task->TimedNotificationTerm,
                     task->TimedBalloonTarget);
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
    SceneObject& somebody = Scenes::AddRoot("Somebody");
    Character* tom;
    {
        Building build;
        tom = &somebody.Add<Character>();
        Figures::Build(somebody, *tom, "tom", 0.01f);
    }
    std::string told;
    auto look = [&](const std::string& title) {
        told += "== " + title + "\n";
        for (const SpriteRenderer* part : somebody.GetAllInChildren<SpriteRenderer>(true))
            if (part->Enabled() && part->Picture) {
                const Vec3 place = somebody.WorldToLocal(part->Object().Position());
                told += Format("{4} {0} {1} {2}{3}\n", part->Picture->Name, RoundEven(place.X * 100),
                               RoundEven(place.Y * 100), part->Tint == Color() ? "" : " shaded", part->Order);
            }
    };
    tom->ChangeOutfit("work");
    tom->AddProp("right hand", *Figures::Prop("prop/hammer"), "");
    for (auto [name, view] : {std::pair{"from before", Character::View::Front},
                              {"from the side", Character::View::Side},
                              {"from behind", Character::View::Behind}}) {
        tom->Turn(view);
        tom->BodyAnimator->Rebind();
        look(name);
    }
    told += "== what they do, after a while\n";
    tom->Turn(Character::View::Front);
    auto pose = [&](const char* name, float after) {
        told += Format("{0}, {1}s:", name, after);
        tom->BodyAnimator->Advance(after);
        tom->FaceAnimator->Advance(after);
        for (const char* joint : {"Lift", "Torso", "Head", "ArmLeft", "ForearmLeft", "ArmRight", "LegRight",
                                  "ShinRight", "Brows", "BrowRight", "Eyes", "Pupils"}) {
            const SceneObject& object = *somebody.FindBelow(joint);
            told += Format(" {0} {1} {2} {3}", joint, RoundEven(object.LocalPosition().Y * 100),
                           RoundEven(std::remainder(object.LocalRotation().Euler().Z, 360.f)),
                           RoundEven(object.LocalScale().Y * 10));
        }
        for (const char* mouth : {"Smile", "Open", "Talk", "Flat", "Sad", "Round"})
            told += somebody.FindBelow(mouth)->IsActive() ? Format(" {0}", mouth) : "";
        told += "\n";
    };
    for (const char* gesture : {"cheers", "walks", "recedes"}) {
        tom->PlayBodyAnimation(Gestures::Body(gesture), 0);
        pose(gesture, 0.4f);
    }
    tom->PlayDefaultAnimations();
    tom->PlayFaceAnimation(Gestures::Face("amused"), 0);
    pose("amused", 0.1f);
    pose("amused no more", 6);
    tom->PlayFaceAnimation(Gestures::Speaking("cross"), 0);
    pose("speaking", 0.2f);
    pose("it blinks", 0.6f);
    pose("cross", 6);
    CompareWithKept("played", told);
}
