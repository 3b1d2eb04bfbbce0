/*
 * Takes text records of what the game's interface draws and compares them with a kept one. A test
 * brings something into view, lets its movement settle or stops it at a chosen moment, and has
 * Draw add it under a title to one growing text, which CompareWithKept judges at the end. Since it
 * is one text, the order of the drawings, their titles and the seconds run before them are part of
 * what is compared. The test of the hopping buttons keeps nothing and compares drawings among
 * themselves.
 */
#include "tests/Drawn.h"

#include "platform/Animator.h"
#include "platform/Input.h"
#include "platform/Interface.h"
#include "platform/Stages.h"
#include "story/book/StoryBookUI.h"
#include "story/book/StoryBookUICharacter.h"
#include "story/book/StoryBookUITask.h"
#include "tests/KeptText.h"
#include "tests/world/WorldTest.h"
#include "world/TimedTask.h"
#include "world/objects/RewardScenes.h"
#include "world/objects/UnlockUpgradeLaterDialog.h"
#include "world/people/MessageBalloon.h"

using namespace ORVO;

namespace {

// Everything that the house shows before the garden, once, to the last point.
class DrawnTest : public WorldTest {
protected:
    void Draw(const std::string& title, const SceneObject& what) { drawn += DrawnBelow(title, what); }
    static StoryTaskProgress& Progress(int task) { return Player::Instance.Story.StoryTaskProgress[task]; }
    std::string drawn;
};

}

TEST_F(DrawnTest, ButtonsThatHopLieAsBefore) {
    EnterAndWait();
    Arrange();
    Display().Visit->End();
    const BottomBar& bar = *Display().BottomBar;
    for (const auto& [button, trigger] :
         {std::pair(bar.StoryBookButton, "New"), {bar.GuestBookButton, "Animate"}}) {
        const SceneObject& object = button->Object();
        // The three drawings of a button bear the same title, so a difference can come only from
        // the button: it must differ 0.15 seconds into the hop and be back a second later.
        const std::string before = DrawnBelow(trigger, object);
        object.Get<Animator>()->SetTrigger(trigger);
        Engine::RunFor(0.15);
        EXPECT_NE(DrawnBelow(trigger, object), before);
        Engine::RunFor(1);
        EXPECT_EQ(DrawnBelow(trigger, object), before);
    }
}

TEST_F(DrawnTest, BarsAndNotices) {
    EnterAndWait();
    Arrange();
    Display().Visit->End();
    const SceneObject& bar = Display().BottomBar->Object();
    Draw("the buttons", bar);
    Draw("the settings", Display().SettingsButton->Object());
    // Set by hand, behind the game's back; the two calls below make the bar and its marks take
    // notice.
    Player::Instance.GuestBook.UnlockedLevel = 1;
    Player::Instance.GuestbookHasPendingInvitations = true;
    Display().BottomBar->UpdateButtons();
    Display().UpdateExclamationMarks(0);
    Engine::RunFor(1);
    Draw("the guest book, with its mark", Display().BottomBar->GuestBookButton->Object());

    StoryTask& task = *StoryBook::Instance().GetActiveChapter()->GetStoryTask(7);
    // The whole entry is replaced, so fields not named here fall back to their defaults.
    Progress(7) = {.UID = 7, .State = StoryTaskState::Active};
    task.Introduced = false;
    StoryBook::TaskIntroduced.Raise(task);
    Engine::RunFor(0.6);
    Draw("a new task", *Display().Object().FindBelow("NewTaskPopup"));
    Engine::RunFor(2);

    Display().ShowUpgradeArrow({640, 360});
    Engine::RunFor(0.5);
    Draw("the ring under a finger", *Display().UpgradeTimer);
    Display().HideUpgradeArrow();

    MessageBalloon& balloon = Display().GetUnusedMessageBalloon();
    balloon.Open("STORY/C1/SIGN/IT_FELL", nullptr, Eye().GetWorldFocusPoint(), true);
    Engine::RunFor(0.6);
    Draw("somebody speaks", balloon.Object());
    balloon.Close();

    RewardScenes::Instance->ShowCancelButton("DIALOGS/STAR_PASS/PREVIEW");
    Engine::RunFor(0.6);
    Draw("a preview", *RewardScenes::Instance->CancelButton->Object().Parent());
    Draw("what it is", RewardScenes::Instance->Message->Object());
    RewardScenes::Instance->HideCancelButton();

    Dialogs::Open<PlayForDiamondsDialog>();
    Engine::RunFor(1);
    Draw("more diamonds", Dialogs::Find<PlayForDiamondsDialog>()->Object());
    Dialogs::CloseAll();
    Engine::RunFor(1);
    StoryBook::ChapterStarted.Raise(*StoryBook::Instance().Chapters[1]);
    Engine::RunFor(1);
    Draw("a chapter's card", Scenes::First<NextChapterDialog>()->Object());
    Player::Instance.Story.CurrentChapter = StoryBook::Instance().Chapters[2]->Name;
    StoryBook::ChapterStarted.Raise(*StoryBook::Instance().Chapters[2]);
    // Just two frames, not a second as above, so number and title alone are drawn, which must be
    // right that early.
    Frames(2);
    const NextChapterDialog& card = *Scenes::First<NextChapterDialog>();
    Draw("the next one's number", card.ChapterLocalizer->Object());
    Draw("and title", card.TitleLocalizer->Object());
    backendLog.clear(); // it knows nothing of the task
    CompareWithKept("drawn", drawn);
}

// One task waits, one has been begun, one can be done and one can't yet: as they are when the player comes
// back.
TEST_F(DrawnTest, TheBookAndItsClocks) {
    PlayFirstLevels();
    StoryProgress& story = Player::Instance.Story;
    story.CurrentChapter = StoryBook::Instance().Chapters[1]->Name;
    const std::int64_t now = BackendSession::GetServerTimeMilliseconds();
    using enum StoryTaskState;
    story.StoryTaskProgress.Clear();
    // The timestamps are small made-up numbers that put the tasks in a fixed order, whatever the
    // time of the run.
    Progress(1) = {.UID = 1, .State = Closed, .AddedTimestamp = 1};
    Progress(2) = {.UID = 2, .State = Active, .AddedTimestamp = 2};
    Progress(3) = {.UID = 3, .State = Active, .StepProgress = 1, .AddedTimestamp = 3};
    Progress(4) = {.UID = 4, .State = Locked, .AddedTimestamp = 4};
    // Ten of fifteen minutes are left, 600000 milliseconds, so a third of the time is gone.
    Progress(6) = {.UID = 6,
                   .State = Waiting,
                   .AddedTimestamp = 5,
                   .CompleteTime = now + 10 * 60000,
                   .CompleteTimeInMinutes = 15,
                   .CoinsToSpeedup = 90};
    // After the progress has been written, so that the house is built from it.
    Load();
    Display().Visit->End();
    Engine::RunFor(6);
    Arrange();
    auto clocks = Scenes::All<StoryTaskTimerBalloon>(true);
    // Only task 6 waits, hence one clock; the lines below use clocks[0] and must not run without
    // it.
    ASSERT_EQ(clocks.size(), 1u);
    auto drawClock = [&](const char* title) { // a fifth of a second after twelve
        // The hands turn with the running time. Put back to zero and run for 0.2 seconds, they
        // stand at the same angle however long the test took before.
        for (const auto& hand : {clocks[0]->SmallHand, clocks[0]->LargeHand})
            hand->SetLocalRotation({});
        Engine::RunFor(0.2);
        Draw(title, clocks[0]->Object());
    };
    drawClock("a clock in the garden");
    const StoryTask& herbs = *StoryBook::Instance().GetActiveChapter()->GetStoryTask(6);
    // The distance, not the place, is recorded: it stays the same when the task is moved in the
    // garden.
    const Vec3 above = clocks[0]->Object().Position() - herbs.GetTimedBalloonTarget()->Position();
    drawn += Format("it stands {0} {1} {2} from its task\n", above.X, above.Y, above.Z);
    clocks[0]->OnClick();
    Engine::RunFor(1);
    Draw("its dialog", Dialogs::Find<TimedTaskDialog>()->Object());
    Dialogs::CloseAll();
    Engine::RunFor(1);
    auto& book = *Dialogs::Find<StoryBookUI>();
    book.OpenDialog();
    ASSERT_TRUE(Engine::RunUntil([&] { return book.AllowInput; }, 10));
    GameTutorials::Instance->CancelTutorial();
    Engine::RunFor(1);
    Draw("the book", book.Object());
    // The rows are told apart by the name of their portrait. No count is needed: a row too few or
    // too many alters the text that is compared at the end.
    for (const StoryBookUICharacter* row : Scenes::All<StoryBookUICharacter>())
        if (const std::string& who = row->PortraitImage->Picture->Name; who.find("edda") != who.npos)
            Draw("further down: who has to wait", row->Object());
        else if (who.find("finch") != who.npos)
            Draw("who has nothing to do yet", row->Object());
    Dialogs::CloseAll();
    Engine::RunFor(1);
    // The clock is drawn after 0.1 and 0.2 seconds, with 4.7 left. Five more seconds, and 0.2
    // again inside drawClock, put the next drawing half a second past the end.
    Progress(6).CompleteTime = BackendSession::GetServerTimeMilliseconds() + 5000;
    Engine::RunFor(0.1);
    drawClock("the time is nearly over");
    Engine::RunFor(5);
    drawClock("it is over");
    book.OpenDialog();
    Engine::RunFor(1);
    for (const StoryBookUITask* card : Scenes::All<StoryBookUITask>())
        if (card->CompleteButton->Object().IsActiveInScene())
            Draw("also in the book", card->CompleteButton->Object());
    Dialogs::CloseAll();
    Engine::RunFor(1);
    // Task 1 is closed already. With these two closed as well, somebody's row has nothing left to
    // offer and shows Rests.
    for (int task : {2, 3})
        Progress(task).State = Closed;
    book.OpenDialog();
    Engine::RunFor(1);
    for (const StoryBookUICharacter* row : Scenes::All<StoryBookUICharacter>())
        if (row->Rests->Object().IsActiveInScene())
            Draw("who has done everything", row->Rests->Object());
    backendLog.clear(); // it knows nothing of this
    CompareWithKept("drawn", drawn);
}

TEST_F(DrawnTest, TheChooser) {
    auto reshape = [](int width, int height) {
        // A copy, so the other options go into the new window unchanged.
        EngineOptions options = Engine::Options();
        options.Width = width;
        options.Height = height;
        Stages::OpenWindow(options);
        Frames(4);
    };
    EnterAndWait();
    Arrange();
    UpgradeGroup& sign = Look("Sign");
    Repair("Sign").FixStep(0, false, true);
    ASSERT_TRUE(Engine::RunUntil([] { return Display().IsChooserOpen(); }, 5));
    Engine::RunFor(1.5);
    const SceneObject& chooser = Display().UpgradeDialog->Object();
    Draw("for something new", chooser);
    Display().UpgradeDialog->OnAcceptClick();
    Engine::RunFor(1);
    sign.OpenUpgradeDialog();
    Engine::RunFor(1);
    Display().UpgradeDialog->ChangeSelection(1);
    Engine::RunFor(1);
    Draw("another look", chooser);
    reshape(960, 720);
    Draw("the phone is turned meanwhile", Display().UpgradeDialog->BarRect->Object());
    reshape(1280, 720);
    Display().UpgradeDialog->OnCancelClick();
    Engine::RunFor(1);

    // The three looks become six: places 3, 4 and 5 repeat 1, 2 and 0.
    for (int more : {1, 2, 0}) // than there is room for in a narrow window
        sign.UpgradeChoices.push_back(UpgradeChoice(sign.UpgradeChoices[more]));
    sign.OpenUpgradeDialog();
    Engine::RunFor(1);
    Draw("six looks", Display().UpgradeDialog->BarRect->Object());
    reshape(960, 720);
    Draw("in a narrow window", chooser);
    Engine::RunFor(0.4); // it moves to the one that stands there
    // Set after that movement, which could otherwise take the view away from the right end again.
    Display().UpgradeDialog->ChoiceScrollView->SetPosition({1, 0});
    Frames(2);
    Draw("the last ones", Display().UpgradeDialog->BarRect->Object());
    Display().UpgradeDialog->OnCancelClick();
    Engine::RunFor(1);
    // Look 4 comes a second time after 5, so a look whose lock has fallen once must show it
    // falling again.
    for (int won : {4, 5, 4}) { // its lock falls, each time, and it is in sight
        const Resource reward = {ResourceType::Upgrade, Format("sign_{0}", won)};
        // The look asks for the very item that is given next, so it counts as won when the dialog
        // opens.
        sign.UpgradeChoices[std::size_t(won)].UnlockId = reward.ID;
        Player::Instance.AddRewardItem(reward, true);
        Display().UpgradeDialog->OpenForUpgradeUnlock(sign, reward);
        Engine::RunFor(1.25);
        // At 1.25 seconds the lock of the look just won is still there, which finds its choice;
        // three seconds later no choice may have one.
        for (const UpgradeDialogChoice* choice : chooser.GetAllInChildren<UpgradeDialogChoice>())
            if (choice->LockImage->Object().IsActive())
                Draw(Format("look {0} is won", won), choice->Object());
        Engine::RunFor(3);
        Draw("and chosen", Display().UpgradeDialog->PlateRect->Object());
        for (const UpgradeDialogChoice* choice : chooser.GetAllInChildren<UpgradeDialogChoice>())
            EXPECT_FALSE(choice->LockImage->Object().IsActive());
        Display().UpgradeDialog->OnCancelClick();
        Engine::RunFor(1);
    }
    reshape(1280, 720);
    Dialogs::Find<UnlockUpgradeLaterDialog>()->OpenWithIcon(sign.UpgradeChoices[1].Icon);
    Engine::RunFor(1);
    Draw("for later", Dialogs::Find<UnlockUpgradeLaterDialog>()->Object());
    CompareWithKept("drawn", drawn);
}
