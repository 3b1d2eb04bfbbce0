#include "world/TimedTask.h"
#include "kit/InputLocks.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/dialogs/Dialogs.h"
#include "platform/Interface.h"
#include "platform/Localisation.h"
#include "platform/services/Notifications.h"
#include "session/services/NotificationManager.h"
#include "story/book/StoryBookUI.h"
#include "story/book/StoryBookUITask.h"
#include "tests/seen/Look.h"
#include "tests/world/WorldTest.h"
#include "world/people/MessageBalloon.h"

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
    static StoryBookUI& OpenBook() {
        auto& book = *Dialogs::Find<StoryBookUI>();
        book.OpenDialog();
        EXPECT_TRUE(Engine::RunUntil([&] { return book.AllowInput; }, 10));
        return book;
    }
    StoryBookUITask& Card(const StoryBookUI& book) const {
        const auto cards = book.Object().GetAllInChildren<StoryBookUITask>(true);
        const auto mine = std::ranges::find(cards, task, &StoryBookUITask::GetTask);
        return *cards.at(std::size_t(mine - cards.begin()));
    }
    void PayOnce(const std::function<void()>& clickTwice) {
        const int coins = Coins(), price = task->GetSpeedUpPrice(), reports = BackendQueue::ReportsSoFar();
        clickTwice();
        EXPECT_EQ(coins - Coins(), price);
        EXPECT_EQ(BackendQueue::ReportsSoFar(), reports + 1);
        EXPECT_TRUE(IsInputBlocked()) << "what is opened now would lie over the scene";
    }
    StoryTask* task = nullptr;
};

}

TEST_F(TimedTaskTest, TheClockRunsDown) {
    ASSERT_TRUE(Open().Opened);
    ShowScreen("a minute to wait");
    Engine::RunFor(29);
    ShowScreen("half of it");
    EXPECT_NEAR(Open().TimeBarMask->Size().X, 568 / 2, 12);
    EXPECT_TRUE(Display().BottomBar->IsHidden());
    Open().CloseDialog();
    Open().CloseDialog();
    Engine::RunFor(1);
    EXPECT_FALSE(Display().BottomBar->IsHidden());

    EXPECT_GT(Clock().Object().GetInParents<Canvas>()->Order, 0) << "before the house";
    auto hand = [] { return Clock().LargeHand->LocalRotation().Euler().Z; };
    const float before = hand();
    Frames(3);
    EXPECT_LT(std::remainder(hand() - before, 360.f), 0) << "as hands turn";
    Clock().OnClick(); // too early: it tells how long
    EXPECT_TRUE(Open().Opened);
    Engine::RunFor(31);
    EXPECT_FALSE(Open().Opened) << "it closes when the time is over";
    EXPECT_TRUE(Clock().DoneState->IsActive());
    EXPECT_FALSE(Display().BottomBar->IsHidden());
    int photographs = 0, withClock = 0;
    StoryStage::Photographed.Add(Display(),
                                 [&, &clock = Clock().Object()](const StoryStage&, const Sprite*&) {
                                     ++photographs;
                                     withClock += clock.IsActiveInScene();
                                 });
    Clock().OnClick();
    ASSERT_TRUE(World::IsPlayingStory());
    EXPECT_EQ(Director().Animation->Name, task->StepSettings[0].StepCompleteAnimation.Name);
    EXPECT_GT(photographs, 0);
    EXPECT_EQ(withClock, 0) << "people talk before the garden, not before its clocks";
}

// Also two at once.
TEST_F(TimedTaskTest, EachTaskThatWaitsHasOneClock) {
    StoryTask& other = *task->Chapter().GetStoryTask(2);
    const StoryTaskSettings settings = other.Settings;
    other.Settings.IsTimed = true;
    other.TimedBalloonTarget = task->TimedBalloonTarget;
    const StoryTaskProgress waiting = Player::Instance.Story.StoryTaskProgress.At(5);
    Player::Instance.Story.StoryTaskProgress[2] = waiting;
    for (StoryTask* waits : {&other, task, &other})
        StoryBook::WaitStarted.Raise(*waits);
    std::vector<const StoryTask*> clocks;
    for (const StoryTaskTimerBalloon* clock : Scenes::All<StoryTaskTimerBalloon>())
        clocks.push_back(clock->LinkedStoryTask());
    EXPECT_EQ(clocks, (std::vector<const StoryTask*>{task, &other}));
    other.Settings = settings;
    other.TimedBalloonTarget.clear();
}

// Wherever the player looks.
TEST_F(TimedTaskTest, TheClockHangsBelowTheCounters) {
    Open().CloseDialog();
    const Vec3 place = Clock().Object().Position();
    for (float before : {4.f, 7.f}) {
        auto view = World::Instance->WorldCamera->FixOnPosition("test", place - Vec3(0, 0, before), 14);
        Engine::RunFor(3);
        const Vec3 top = Clock().Object().Child(0).Rect()->WorldCorners()[1];
        EXPECT_LT(Camera::Main()->WorldToViewport(top).Y, 0.91f) << before;
    }
}

// Who stands before it speaks above it, and everybody else where they would without it.
TEST_F(TimedTaskTest, SmallTalkLeavesTheClockFree) {
    Open().CloseDialog();
    Engine::RunFor(1);
    const Vec3 place = Clock().Object().Position();
    MessageBalloon& balloon = Display().GetUnusedMessageBalloon();
    auto overlaps = [](const Box& a, const Box& b) {
        constexpr float touch = 0.001f;
        return a.X + touch < b.X + b.Width && b.X + touch < a.X + a.Width && a.Y + touch < b.Y + b.Height &&
               b.Y + touch < a.Y + a.Height;
    };
    int raised = 0, free = 0;
    for (float middle : {-5.f, 0.f, 5.f}) { // near each edge, too
        Eye().SetFocusPoint(place + Vec3(middle, -place.Y, -1), 20);
        for (float aside = -6; aside <= 6; aside += 0.5f) {
            SCOPED_TRACE(Format("clock {0}, speaker {1}", middle, aside));
            auto speaks = [&](bool withClock) {
                Display().StoryTaskTimerBalloonParent->SetActive(withClock);
                balloon.Open("WORLD/SPEECH/TOM_CLOUDS", nullptr, place + Vec3(aside, 0.5f, 0));
                CompleteTweens(balloon.Object());
                Frames(1);
                return OnScreen(balloon.BalloonRect->Object());
            };
            const Box without = speaks(false), with = speaks(true),
                      clock = OnScreen(Clock().Object().Child(0));
            EXPECT_FALSE(overlaps(with, clock));
            if (overlaps(without, clock))
                ++raised;
            else {
                ++free;
                EXPECT_NEAR(with.Y, without.Y, 0.001f);
            }
        }
    }
    EXPECT_GT(raised, 9);
    EXPECT_GT(free, 9);
}

TEST_F(TimedTaskTest, WhoeverLeavesHearsWhenItIsReady) {
    NotificationManager::OnApplicationPauseStateChange(true);
    const std::string text = Localisation::Translate("STORY/C1/FLOWER_BED/READY");
    int told = 0;
    for (const Notification& notification : Notifications::Get().Scheduled())
        told += notification.Text == text;
    EXPECT_EQ(told, 1);
    NotificationManager::OnApplicationPauseStateChange(false);
}

// Its card in the book has the clock, too, and both ways to end the wait.
TEST_F(TimedTaskTest, TheBookShowsItToo) {
    for (bool pays : {false, true}) {
        SCOPED_TRACE(pays);
        if (pays)
            SetUp();
        Open().CloseDialog();
        Engine::RunFor(1);
        StoryBookUI& book = OpenBook();
        StoryBookUITask* card = &Card(book);
        Engine::RunFor(10);
        EXPECT_GT(card->TimeFill->Fill, 0.1f);
        EXPECT_LT(card->TimeFill->Fill, 0.4f);
        EXPECT_TRUE(card->SpeedUpButton->Object().IsActive() && !card->CompleteButton->Object().IsActive());
        ShowScreen("it waits");
        if (pays)
            PayOnce([&] {
                card->OnSpeedUpClick();
                card->OnSpeedUpClick();
            });
        else {
            Engine::RunFor(50);
            EXPECT_TRUE(card->CompleteButton->Object().IsActive() &&
                        !card->SpeedUpButton->Object().IsActive());
            ShowScreen("it can be completed");
            card->OnCompleteClick();
        }
        Engine::RunFor(1.5);
        EXPECT_TRUE(World::IsPlayingStory());
        EXPECT_FALSE(book.Opened);
    }
}

TEST_F(TimedTaskTest, WhoLacksTheCoinsWaitsUntilTheyHaveThem) {
    const int coins = task->GetSpeedUpPrice() / 2;
    Player::Instance.Coins = DisplayInt(coins);
    std::string asked;
    Player::NeedsCoins.Add(dialog, [&](const std::string& who) { asked += who + " "; });
    Open().CloseDialog();
    Engine::RunFor(1);
    StoryBookUI& book = OpenBook();
    Card(book).OnSpeedUpClick();
    Engine::RunFor(1.5);
    EXPECT_TRUE(book.Opened && book.AllowInput);
    book.CloseDialog();
    Engine::RunFor(1);
    Clock().OnClick();
    Open().OnSpeedUpClick();
    Engine::RunFor(1.5);
    EXPECT_TRUE(Open().Opened);
    EXPECT_EQ(asked, "speedup_task speedup_task ");
    EXPECT_EQ(task->State(), StoryTaskState::Waiting);
    EXPECT_EQ(Coins(), coins);

    Player::Instance.Coins.AddRealAndDisplay(100); // from the shop
    Open().OnSpeedUpClick();
    Engine::RunFor(1.5);
    EXPECT_TRUE(World::IsPlayingStory());
    EXPECT_FALSE(Open().Opened);
}

// Whoever pays and then taps everything in the second until it begins gets one scene.
TEST_F(TimedTaskTest, CoinsEndTheWaitOnce) {
    Engine::RunFor(0.7);
    PayOnce([] {
        EXPECT_TRUE(Input::Tap(*Open().PurchaseCoinTarget));
        Frames(2);
        EXPECT_TRUE(IsInputBlocked()) << "it has been paid";
        Open().OnSpeedUpClick();
    });
    Frames(2);
    EXPECT_FALSE(
        CurrencyUI::Instance->Coins.Floaters->Object().GetAllInChildren<CurrencyFloater>(true).empty())
        << "one sees what is paid";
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

// The game was ended over the word that it takes its time.
TEST_F(TimedTaskTest, WhoHasNotReadItIsToldAgain) {
    StoryTaskProgress waiting = Player::Instance.Story.StoryTaskProgress[5];
    struct Visit {
        const char* Name;
        int Left; // milliseconds
        bool IsTold;
    };
    for (const Visit& visit : {Visit{"the wait is over", 0, false}, Visit{"it lasts", 3600000, true},
                               Visit{"it has been read", 3600000, false}}) {
        KillAndRestart();
        LogIn();
        waiting.CompleteTime = BackendSession::GetServerTimeMilliseconds() + visit.Left;
        Player::Instance.Story.StoryTaskProgress[5] = waiting;
        Load();
        EXPECT_EQ(OpensInTurn<TimedTaskDialog>(), visit.IsTold) << visit.Name;
        Open().CloseDialog();
        Engine::RunFor(1);
    }
}
