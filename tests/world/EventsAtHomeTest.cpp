#include "tests/session/GameBook.h"
#include "tests/world/WorldTest.h"

#include "events/LiveOpsEventWorldBadge.h"
#include "events/LiveOpsEventsUI.h"
#include "events/firsttry/FirstTryEventDialog.h"
#include "events/grower/FlowerPickingDialog.h"
#include "game/AutoPlayer.h"
#include "kit/dialogs/Dialogs.h"

using namespace ORVO;

class EventsAtHomeTest : public WorldTest {
protected:
    template<class T> static bool IsOpen() { return Dialogs::Find<T>() && Dialogs::Find<T>()->Opened; }
};

// With EVENT_PICTURES=DIR it takes pictures.
TEST_F(EventsAtHomeTest, NewOnesShowThemselvesOnceOneAfterTheOther) {
    GameBook book(backend, between);
    if (OpenForPictures("EVENT_PICTURES", "EVENT_SIZE")) {
        StartProcess();
        LogIn();
    }
    while (Player::Instance.CurrentLevel < 18) {
        PlayLevel(true);
        Engine::RunFor(0.2);
    }
    Deeds::DeclineSocialConnect();
    Engine::RunFor(2);
    Load();
    ASSERT_TRUE(OpensInTurn<FlowerPickingDialog>()); // everybody's first
    Engine::RunFor(0.5);
    EXPECT_FALSE(IsOpen<FirstTryEventDialog>());
    ASSERT_TRUE(AutoPlayer::TapButton("Close"));
    ASSERT_TRUE(OpensInTurn<FirstTryEventDialog>());
    ASSERT_TRUE(Engine::RunUntil([] { return AutoPlayer::TapButton("Close"); }, 5));
    Engine::RunFor(2);
    while (AutoPlayer::TapButton("Close")) // what comes after
        Engine::RunFor(2);
    EXPECT_FALSE(WorldUI::IsAnyDialogOpened());
    ShowScreen("house");
    ExpectInStep();

    Load();
    Engine::RunFor(5);
    EXPECT_FALSE(IsOpen<FlowerPickingDialog>() || IsOpen<FirstTryEventDialog>());

    // The next one has another look.
    PlayerEvent full = *Player::Instance.Match3Events.Find(LiveOpsEventType::Grower);
    full.Progress = full.LiveOpsEvent.Tiers[0].Amount;
    full.LiveOpsEvent.SkinId = "grower_2";
    Scenes::First<LiveOpsEventsUI>()->OpenDialogForPlayerEvent(full, false);
    Engine::RunFor(0.6);
    EXPECT_EQ(Dialogs::Find<FlowerPickingDialog>()->VaseImage->Picture->Name, "event/vase-2");
    EXPECT_TRUE(Dialogs::Find<FlowerPickingDialog>()->Gifts[0].Done->IsActive()) << "just won";
    ASSERT_TRUE(AutoPlayer::Tap(&Dialogs::Find<FlowerPickingDialog>()->Gifts[2].Picture->Object()));
    Engine::RunFor(0.5);
    ShowScreen("second look, and what the last gift holds");
    ASSERT_TRUE(AutoPlayer::TapButton("Close"));
    Engine::RunFor(1);

    // It ends while somebody looks at it.
    full.LiveOpsEvent.EndTime = BackendSession::GetServerTimeMilliseconds() + 60000;
    Scenes::First<LiveOpsEventsUI>()->OpenDialogForPlayerEvent(full, false);
    Engine::RunFor(0.6);
    EXPECT_TRUE(IsOpen<FlowerPickingDialog>());
    Clock::Advance(60);
    Engine::RunFor(1);
    EXPECT_FALSE(IsOpen<FlowerPickingDialog>());

    // The vase is full: there is nothing more to play for, and it may be looked at for as long as one likes.
    full.Completed = true;
    full.Progress = 10;
    Scenes::First<LiveOpsEventsUI>()->OpenDialogForPlayerEvent(full, false);
    Engine::RunFor(0.6);
    EXPECT_FALSE(AutoPlayer::TapButton("DIALOGS/EVENTS/PLAY"));
    ShowScreen("full vase");
    ASSERT_TRUE(AutoPlayer::TapButton("Close"));
    Engine::RunFor(1);

    // A badge leads to its event, and that to the next level.
    for (LiveOpsEventWorldBadge* badge : Scenes::All<LiveOpsEventWorldBadge>(true))
        if (badge->EventType == LiveOpsEventType::Grower)
            badge->OnClick();
    Engine::RunFor(0.6);
    ASSERT_TRUE(IsOpen<FlowerPickingDialog>());
    ASSERT_TRUE(AutoPlayer::TapButton("DIALOGS/EVENTS/PLAY"));
    Engine::RunFor(1.5);
    EXPECT_FALSE(IsOpen<FlowerPickingDialog>());
    EXPECT_TRUE(WorldUI::IsAnyDialogOpened()); // here it says that there are no more
    ShowScreen("start");
}
