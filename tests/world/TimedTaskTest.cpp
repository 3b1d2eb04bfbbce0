#include "world/TimedTask.h"
#include "kit/dialogs/Dialogs.h"
#include "tests/world/WorldTest.h"

using namespace ORVO;

namespace {

// The flower bed is sown, and takes a minute.
class TimedTaskTest : public WorldTest {
protected:
    void SetUp() override {
        EnterAndWait();
        task = StoryBook::Instance().Chapters[0]->GetStoryTask(5);
        StoryTaskProgress& progress = Player::Instance.Story.StoryTaskProgress[5];
        progress = {
            .UID = 5, .State = StoryTaskState::Active, .CompleteTimeInMinutes = 1, .CoinsToSpeedup = 10};
        task->FinishTask(); // its first scene has ended
        Engine::RunFor(1);
    }
    // The backend wonders about the task, which it never saw begin.
    void TearDown() override {
        backendLog.clear();
        WorldTest::TearDown();
    }
    static TimedTaskDialog& Open() { return *Dialogs::Find<TimedTaskDialog>(); }
    static StoryTaskTimerBalloon& Clock() { return *Scenes::First<StoryTaskTimerBalloon>(); }
    StoryTask* task = nullptr;
};

}

TEST_F(TimedTaskTest, TheClockRunsDown) {
    ASSERT_TRUE(Open().Opened);
    Engine::RunFor(29);
    EXPECT_NEAR(Open().TimeBarMask->Size().X, 568 / 2, 12);
    EXPECT_TRUE(Display().BottomBar->IsHidden());
    Open().CloseDialog();
    Open().CloseDialog();
    Engine::RunFor(1);
    EXPECT_FALSE(Display().BottomBar->IsHidden());

    Clock().OnClick(); // too early: it tells how long
    EXPECT_TRUE(Open().Opened);
    Engine::RunFor(31);
    EXPECT_FALSE(Open().Opened) << "it closes when the time is over";
    EXPECT_TRUE(Clock().DoneState->IsActive());
    EXPECT_FALSE(Display().BottomBar->IsHidden());
    Clock().OnClick();
    EXPECT_TRUE(World::IsPlayingStory());
}

// Whoever pays and then taps everything in the second until it begins gets one scene.
TEST_F(TimedTaskTest, CoinsEndTheWaitOnce) {
    int coins = Player::Instance.Coins.GetRealValue(), price = task->GetSpeedUpPrice();
    Open().OnSpeedUpClick();
    Open().OnSpeedUpClick();
    EXPECT_EQ(coins - Player::Instance.Coins.GetRealValue(), price);
    Open().CloseDialog();
    Frames(5);
    Clock().OnClick();
    ASSERT_TRUE(World::IsPlayingStory());
    const TaskAnimation* scene = Director().Animation.get();
    Engine::RunFor(2);
    EXPECT_EQ(Director().Animation.get(), scene);
    for (int i = 0; i < 40 && World::IsPlayingStory(); ++i) {
        Director().Skip();
        if (Display().IsChooserOpen())
            Display().UpgradeDialog->OnAcceptClick();
        Engine::RunFor(0.5);
    }
    EXPECT_EQ(task->State(), StoryTaskState::Finished);
    EXPECT_FALSE(Clock().Object().IsActive());
    Engine::RunFor(2);
    EXPECT_TRUE(Eye().IsUserControlled());
}
