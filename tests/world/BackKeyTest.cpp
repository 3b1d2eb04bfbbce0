/*
 * Presses the back key in the running game and checks how far one press reaches: a spoken line, a
 * scene, a dialog, or at last the question whether to leave. The tests go through Back, which
 * presses, lets the game run on and reports on that question, so a false means that the press went
 * elsewhere or was swallowed. Whatever opens or closes has those 0.8 seconds for it. Where
 * something holds the key back, a test lets it go and presses again.
 */
#include "tests/world/WorldTest.h"

#include "kit/InputLocks.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/dialogs/LeaveGameDialog.h"
#include "kit/dialogs/NameInputDialog.h"
#include "kit/dialogs/NavigationManager.h"
#include "story/StoryBook.h"
#include "story/popup/StoryPopup.h"
#include "world/people/MessageBalloon.h"

#include <set>

using namespace ORVO;

namespace {

class BackKeyTest : public WorldTest {
protected:
    void SetUp() override { EnterAndWait(); }

    // Says whether the game then asks if it is to be left.
    static bool Back() {
        Input::PressKey(Key::Escape);
        Engine::RunFor(0.8);
        // A question that was open must have become inactive by now, or closing it would read as
        // asking.
        return Dialogs::Find<LeaveGameDialog>()->Object().IsActive();
    }
};

}

TEST_F(BackKeyTest, AsksBeforeItLeavesTheGame) {
    EXPECT_TRUE(Back());
    ShowScreen("really?");
    EXPECT_FALSE(Back()) << "the second time it closes the question";
    // Two locks at once show that releasing one doesn't undo the other.
    auto first = BlockInput("first"), second = BlockInput("second");
    first.Release();
    EXPECT_FALSE(Back()) << "somebody else still holds it";
    second.Release();
    EXPECT_TRUE(Back());
}

TEST_F(BackKeyTest, ChangesNothingInATutorial) {
    GameTutorials& tutorials = *GameTutorials::Instance;
    tutorials.ShowButtonTutorial(Display().BottomBar->PlayButton->Object(), true);
    EXPECT_FALSE(Back());
    EXPECT_TRUE(tutorials.TutorialButton());
    tutorials.CancelTutorial();
    EXPECT_TRUE(Back());
}

// Somebody in the garden has spoken, and waits for a tap.
TEST_F(BackKeyTest, EndsALineInTheGarden) {
    // The wait after the line outlasts the test, so that at the end a closed balloon can be told
    // from a scene that is over.
    const SceneText scene = {"test", "STORY/C1/SIGN/", "test",
                             Outline::Read("Nora cheers, happy: straight\nwait 9").Below};
    Director().StartAnimation(StoryBook::Instance().MakeScene(scene), nullptr);
    Engine::RunFor(2);
    auto speaks = [] { return !Scenes::All<MessageBalloon>(true).empty(); };
    EXPECT_TRUE(speaks());
    const int open = NavigationManager::Count();
    EXPECT_FALSE(Back());
    EXPECT_FALSE(speaks());
    EXPECT_EQ(NavigationManager::Count(), open - 1) << "the next press is for something else";
    EXPECT_TRUE(World::IsPlayingStory());
}

// It goes on to the question for the name, and no further.
TEST_F(BackKeyTest, SkipsASceneButNoQuestion) {
    BackendSession::PlayerProfile.DisplayName.reset();
    StoryBook& book = StoryBook::Instance();
    const StoryTask& sign = *book.Chapters[0]->StoryTasks[0];
    Director().StartAnimation(book.MakeScene(sign.StepSettings[0].StepCompleteAnimation), nullptr);
    auto& question = *Dialogs::Find<NameInputDialog>();
    // At 0.8 seconds a press this gives the scene up to 32 seconds; the check behind the loop
    // tells whether it got there.
    for (int press = 0; press < 40 && !question.Opened; ++press)
        EXPECT_FALSE(Back());
    ASSERT_TRUE(question.Opened);
    EXPECT_FALSE(Back());
    ShowScreen("the question for the name");
    Dialogs::CloseAll();
    EXPECT_TRUE(question.Opened);
    EXPECT_FALSE(StoryPopup::Instance->SkipButton->Object().IsActive());

    // Six characters, but two once the blanks are cut off, and two are too few.
    question.InputField->Set("   ab ");
    question.OnSubmitClick();
    EXPECT_TRUE(question.Opened) << "blanks make no name";
    Engine::RunFor(0.5);
    Input::PressKey(Key::Enter);
    Frames(2);
    EXPECT_TRUE(question.Opened);
    EXPECT_TRUE(question.InputField->HasFocus()) << "and one goes on typing";
    question.InputField->Set(" Marg");
    Input::Tap(Vec2{640, 318}); // below the field
    Frames(4);
    // Typed, not set: it gets into the field only if that has the focus after the tap beside it.
    // The field then holds " Margo ", which is saved without its blanks.
    Input::Type("o ");
    Frames(2);
    Input::PressKey(Key::Enter);
    Frames(2);
    EXPECT_EQ(Player::Instance.GetPlayerName(), "Margo");
    EXPECT_FALSE(question.Opened);
    EXPECT_TRUE(World::IsPlayingStory());
}

// A new decoration gets its first look before anything else.
TEST_F(BackKeyTest, LeavesNoDecorationWithoutALook) {
    Repair("Sign").FixStep(0, false, true);
    ASSERT_TRUE(Engine::RunUntil([] { return Display().IsChooserOpen(); }, 5));
    EXPECT_FALSE(Back());
    EXPECT_TRUE(Display().IsChooserOpen());
}

// Whatever has been open: the back key reaches it and nothing behind, and afterwards nothing is held any
// more.
TEST_F(BackKeyTest, ClosesEachDialogAndTheGameGoesOn) {
    Display().Visit->End();
    Dialogs::CloseAll();
    Engine::RunFor(1);
    const auto holders = BusyCounter::AllHolders();
    // What is opened in a way of its own.
    const std::set<std::string> others = {"LeaveGameDialog",     "ConnectionErrorDialog", "LastPage",
                                          "UnpackPresentDialog", "ProfileConflictDialog", "StoryBookUI"};
    int opened = 0;
    // The second round shows that closing left the dialogs fit to be opened again.
    for (int time = 0; time < 2; ++time)
        for (Dialog* dialog : Scenes::All<Dialog>()) {
            const std::string& name = dialog->Object().Name;
            // The names are asked first, so the excluded dialogs aren't opened even for a moment.
            if (others.contains(name) || !dialog->OpenDialog())
                continue;
            SCOPED_TRACE(name);
            Engine::RunFor(1.1);
            if (!dialog->Opened) // there is nothing for it to show
                continue;
            ++opened;
            EXPECT_FALSE(Back()) << "it closes the dialog";
            EXPECT_FALSE(dialog->Opened);
            EXPECT_FALSE(WorldUI::IsAnyDialogOpened());
            EXPECT_EQ(BusyCounter::AllHolders(), holders);
            EXPECT_FALSE(Display().BottomBar->IsHidden());
        }
    // Counted over both rounds; without it the loop would pass though nothing had opened.
    EXPECT_GT(opened, 40);
    EXPECT_TRUE(Back()) << "and then it leaves the game";
}
