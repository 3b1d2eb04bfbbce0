#include "game/AutoPlayer.h"
#include "game/AutoVisit.h"
#include "kit/InputLocks.h"
#include "kit/SceneChange.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/dialogs/NameInputDialog.h"
#include "platform/EngineRandom.h"
#include "platform/Input.h"
#include "session/CurrentTitle.h"
#include "social/prompts/NotificationsOptInDialog.h"
#include "story/book/EndGameDialog.h"
#include "story/book/LastPage.h"
#include "story/book/StoryBookUI.h"
#include "tests/session/Weather.h"
#include "tests/world/WorldTest.h"
#include "world/objects/DecorationLesson.h"
#include "world/objects/RewardScenes.h"
#include "world/objects/UnlockUpgradeLaterDialog.h"

using namespace ORVO;

namespace {

// A level that is won after a moment, and leads back into the world.
class QuickLevel : public Component {
public:
    static inline std::function<void()> Play;

protected:
    void OnStart() override {
        SceneChange::Instance->OpenLoadingScreen();
        After(*this, 1, [] {
            Play();
            SceneChange::Instance->LoadScene("World Environment", true);
        });
    }
};

// Somebody who plays the game from its first minute on, and somebody beside them who taps about, pushes the
// garden, presses the back key, skips scenes, leaves for a level in the middle of them, and pulls the plug.
class RestlessWorld : public WorldTest, public ::testing::WithParamInterface<int> {
protected:
    RestlessWorld() {
        Scenes::Register("Match3", [] { Scenes::AddRoot<QuickLevel>("Level"); });
        QuickLevel::Play = [this] { PlayLevel(true); };
        RegisterAutoVisit();
    }

    static bool InWorld() { return Scenes::ActiveName() == "World Environment" && World::Instance; }

    static void Disturb() {
        if (EngineRandom::Below(15) != 0)
            return;
        Vec2 point = {EngineRandom::Real(0, 1280), EngineRandom::Real(0, 720)};
        switch (EngineRandom::Below(12)) {
        case 0: return Input::PressKey(Key::Escape);
        case 1: return InWorld() ? Director().Skip() : void();
        case 2: return Input::Press(point);
        case 3: return Input::MoveTo(point);
        case 4: return Input::Release();
        case 5: return Input::Wheel(EngineRandom::Real(-2, 2));
        case 6: // a tutorial lets no such tap through
            if (InWorld() && !GameTutorials::Instance->ClickBlockImage->Enabled())
                Display().OnPlayClick();
            return;
        case 7:
            if (World::IsPlayingStory() && EngineRandom::Below(10) == 0)
                SceneChange::Instance->LoadScene("Match3", false);
            return;
        case 8:
            if (EngineRandom::Below(60) == 0) // the backend is lost, and the game starts over
                BackendSession::ReSync();
            return;
        default: return Input::Tap(point);
        }
    }

    // What stands there, without what changes by itself.
    static std::string House() {
        std::vector<std::string> names;
        for (const FixGroup* group : Scenes::All<FixGroup>())
            for (const SpriteRenderer* part : group->Object().GetAllInChildren<SpriteRenderer>(true))
                names.push_back(group->Object().Name + ": " + part->Object().Name);
        std::sort(names.begin(), names.end());
        return Join(names, "\n");
    }

    // What the scene waits for.
    static std::string Busy() {
        std::vector<Task*> active;
        Director().Animation->RootTask->GetActiveTasks(active);
        std::string steps = Director().Animation->Name;
        for (const Task* task : active)
            steps += "\n" + task->Where + " " + typeid(*task).name();
        return steps;
    }

    // The player can go on.
    void ExpectFree() {
        Input::Release();
        if (Scenes::ActiveName() == "Welcome") {
            LogIn();
            Load();
        }
        ASSERT_TRUE(Engine::RunUntil(InWorld, 20));
        Engine::RunFor(5);
        for (int i = 0; i < 200 && (World::IsPlayingStory() || Display().IsChooserOpen() || !InWorld());
             ++i) {
            if (InWorld()) {
                Director().Skip();
                DecorationLesson::Instance->OnPicked();
                if (Display().IsChooserOpen())
                    Display().UpgradeDialog->CloseWithoutChoice();
                if (Dialogs::Find<NameInputDialog>()->Opened) {
                    Player::Instance.SetPlayerName("Margo");
                    Dialogs::Find<NameInputDialog>()->CloseDialog();
                }
            }
            Engine::RunFor(0.5);
        }
        ASSERT_FALSE(World::IsPlayingStory()) << Busy();
        for (int i = 0;
             i < 20 && (i == 0 || Dialogs::AnyOpen() || GameTutorials::Instance->IsShowingTutorial()); ++i) {
            GameTutorials::Instance->CancelTutorial();
            Dialogs::CloseAll(); // it may be the turn of the next
            Engine::RunFor(5);
        }
        EXPECT_FALSE(Display().BottomBar->IsHidden());
        EXPECT_TRUE(Eye().IsUserControlled()) << Join(BusyCounter::AllHolders(), "\n");
        EXPECT_FALSE(IsInputBlocked());
        EXPECT_FALSE(GameTutorials::Instance->ClickBlockImage->Enabled() &&
                     !GameTutorials::Instance->IsShowingTutorial());
    }
};

}

TEST_P(RestlessWorld, NeverLocksAndNeverForgets) {
    EngineRandom::Seed(GetParam());
    CurrentTitle().AmountOfLevels = 0; // as many as one likes
    Load();
    AutoPlayer::Begin();
    // The backend pays for a complete chapter at once; the player unpacks it in the story book.
    auto presentWaits = [&] {
        return Stored().Story.CurrentChapterRewarded && !Player::Instance.Story.CurrentChapterRewarded;
    };
    for (int visit = 0; visit < 3; ++visit) {
        for (int frame = 0; (frame < 6000 || (frame < 12000 && presentWaits())) && !HasFailure(); ++frame) {
            Disturb();
            Frames();
            if (Scenes::ActiveName() == "Welcome" && IsReady())
                Load();
        }
        for (AutoPlayer* player : Scenes::All<AutoPlayer>())
            player->Object().Destroy();
        ExpectFree();
        clockLag = 5000; // the backend hears of the present of a day when it has been looked at
        ExpectInStep();

        std::string house = House();
        KillAndRestart();
        LogIn();
        CurrentTitle().AmountOfLevels = 0;
        Load();
        Engine::RunFor(2);
        EXPECT_EQ(House(), house);
        AutoPlayer::Begin();
    }
    EXPECT_GT(Player::Instance.CurrentLevel, 5);
    EXPECT_GT(Player::Instance.WorldState.FixGroupStates.Count(), 3);
}
INSTANTIATE_TEST_SUITE_P(Seeds, RestlessWorld, ::testing::ValuesIn(StormSeeds(3)));

using AutoVisit = WorldTest;

TEST_F(AutoVisit, ClosesWhatLiesInTheWayOfATask) {
    RegisterAutoVisit();
    EnterAndWait();
    ASSERT_TRUE(Dialogs::Open<UnlockUpgradeLaterDialog>());
    AutoPlayer::Begin();
    EXPECT_TRUE(Engine::RunUntil([] { return Dialogs::Find<StoryBookUI>()->Opened; }, 10));
}

// A tap that is meant for somebody's words may open a preview.
TEST_F(AutoVisit, GoesOnFromWhatHasNoCross) {
    RegisterAutoVisit();
    EnterAndWait();
    CurrentTitle().AmountOfLevels = 1; // they are won
    Player::Instance.Diamonds = DisplayInt(0);
    AutoPlayer::Begin();
    auto& asks = *Dialogs::Find<PlayForDiamondsDialog>();
    ASSERT_TRUE(asks.OpenDialog());
    RewardScenes::Instance->Preview("anim_fountain", asks);
    ASSERT_TRUE(Director().IsPlaying());
    EXPECT_TRUE(Engine::RunUntil([] { return !Director().IsPlaying(); }, 10)) << "preview";
    for (Dialog* dialog : {static_cast<Dialog*>(Dialogs::Find<EndGameDialog>()),
                           static_cast<Dialog*>(Dialogs::Find<LastPage>()),
                           static_cast<Dialog*>(Dialogs::Find<NotificationsOptInDialog>())}) {
        Engine::RunUntil([] { return !Dialogs::AnyOpen(); }, 10);
        ASSERT_TRUE(dialog->OpenDialog());
        EXPECT_TRUE(Engine::RunUntil([&] { return !dialog->Opened; }, 10)) << dialog->Object().Name;
    }
}
