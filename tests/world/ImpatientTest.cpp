/*
 * Plays the world at random for several bursts and checks after each that nothing stays locked,
 * open or out of step. A burst is 120 chances for a deed with a few frames after each, then a time
 * of calming down, then the expectations. The deeds are tried only while the world stands; from
 * the Welcome scene the test loads its way back. What was done is gathered in one text, which a
 * failure prints as its trace. The test's own choices are drawn from EngineRandom, which is seeded
 * with the test's parameter before anything else.
 */
#include "tests/session/Weather.h"
#include "tests/world/WorldTest.h"

#include "events/starpass/SeasonEndDialogs.h"
#include "kit/InputLocks.h"
#include "kit/dialogs/Dialogs.h"
#include "platform/EngineRandom.h"
#include "platform/Input.h"
#include "platform/services/TestNotice.h"
#include "player/calls/ShopCalls.h"
#include "session/CurrentTitle.h"
#include "world/objects/UpgradeDialog.h"

#include <set>

using namespace ORVO;

namespace {

// Somebody who taps everything twice, presses the back key before anything stands, buys what shines, leaves
// the house in the middle, and whose machine sleeps over the end of events and offers.
class ImpatientTest : public WorldTest, public ::testing::WithParamInterface<int> {
protected:
    // The scene's name isn't enough: the deeds and the calming down reach into the world, so it
    // must be there as well.
    static bool InWorld() { return Scenes::ActiveName() == "World Environment" && World::Instance; }

    // What is sold and won, and what leads there.
    static std::vector<Button*> Tempting() {
        // These are compared with the name of the dialog's scene object. Buttons of other dialogs
        // are left out, though a blind tap may still hit them.
        static const std::set<std::string> dialogs = {
            "ShopDialog",           "SpecialOffersDialog",      "SeasonalDialog",
            "NewSeasonDialog",      "SeasonPassPurchaseDialog", "UnclaimedSeasonRewardsDialog",
            "PiggyBankEventDialog", "GoldenPassUpsellDialog",   "PiggyBankIntroRewardDialog",
            "SeasonPassInfoDialog", "FirstTryEventDialog",      "FlowerPickingDialog",
            "StackerEventDialog",   "ShuffleEventDialog",       "LivesDialog",
            "PurchaseArrivedDialog"};
        std::vector<Button*> buttons;
        for (Button* button : Scenes::All<Button>(true)) {
            const Dialog* dialog = button->Object().GetInParents<Dialog>();
            bool isBadge = false;
            // Climbs from the button itself up to the root, so a badge counts at any depth below
            // either bar. This matters only for buttons outside of dialogs; inside one the
            // dialog's name decides.
            for (const SceneObject* above = &button->Object(); above; above = above->Parent())
                isBadge |= above == &Display().LeftBar->Object() || above == &Display().RightBar->Object();
            if (dialog ? dialogs.contains(dialog->Object().Name) : isBadge)
                buttons.push_back(button);
        }
        return buttons;
    }

    void Disturb() {
        // One number shares out the deeds: below 55 a double tap, below 70 the back key, below 74
        // a sleep, below 78 coins, below 81 two levels won, 81 a new sync, below 90 a blind tap,
        // and from there nothing. Coins and levels need a free moment; without one they fall
        // through to the blind tap, as 75 does while a story plays.
        const int choice = EngineRandom::Below(100);
        const bool isFree = !IsInputBlocked() && !World::IsPlayingStory() && !TestNotice::IsOpen();
        if (choice < 55) {
            const std::vector<Button*> buttons = Tempting();
            if (buttons.empty())
                return;
            // The first tap may destroy the button, so it is held by a Ref that the loop asks
            // before each tap.
            const Ref<SceneObject> one =
                buttons[std::size_t(EngineRandom::Below(int(buttons.size())))]->Object();
            last += " " + one->Name;
            for (int tap = 0; tap < 2 && one; ++tap)
                AutoPlayer::Tap(one.Get());
        } else if (choice < 70) {
            Input::PressKey(Key::Escape);
            last += " <";
        } else if (choice < 74) {
            // From one hour to four days pass at once, 3600 to 345600 seconds.
            Clock::Advance(EngineRandom::Real(3600, 4 * 24 * 3600));
            last += " sleep";
            // Both sides see at the same time what is over.
            Player::Instance.GetCurrentSeason();
            BackendQueue::Report(Calls::DialogImpression{"test"});
        } else if (choice < 78 && isFree) {
            Player::NeedsCoins("test");
            last += " coins";
        } else if (choice < 81 && isFree && !Dialogs::AnyOpen()) {
            // Both levels are won before the world is loaded, so it comes back to the results of
            // two at once.
            for (int i = 0; i < 2; ++i)
                PlayLevel(true, 200, 25);
            last += " won";
            SceneChange::Instance->LoadScene("World Environment", true);
        } else if (choice == 81) {
            last += " resync";
            BackendSession::ReSync();
        } else if (choice < 90) {
            Input::Tap({EngineRandom::Real(0, 1280), EngineRandom::Real(0, 720)});
        }
    }

    // Takes up to 60 rounds of a second each. It can leave from i = 16 on, when the world stands
    // without story, dialog or tutorial. If that never happens it ends all the same, and the
    // expectations after it tell what is still open.
    void CalmDown() {
        Input::Release();
        for (int i = 0; i < 60; ++i) {
            if (Scenes::ActiveName() == "Welcome" && IsReady())
                Load();
            if (InWorld()) {
                // While the chooser is open the story isn't skipped. The first choice is tapped
                // only if the tap on the accept button returns false.
                if (const auto& chooser = WorldUI::Instance->UpgradeDialog; // a scene may wait for the choice
                    WorldUI::Instance->IsChooserOpen())
                    AutoPlayer::Tap(chooser->AcceptButton.Get()) ||
                        AutoPlayer::Tap(&chooser->Object().GetInChildren<UpgradeDialogChoice>()->Object());
                else if (World::IsPlayingStory())
                    Director().Skip();
                if (Director().PreviewMode)
                    Director().GoBack();
                GameTutorials::Instance->CancelTutorial();
                if (!World::IsPlayingStory() &&
                    !Player::Instance.StarPassState.LastSeasonUnclaimedRewards.empty())
                    Dialogs::Open<UnclaimedSeasonRewardsDialog>();
                // A round that finds the collect button closes nothing, so that rewards are taken
                // rather than shut away. Otherwise everything is closed from i = 4 on, once input
                // is free.
                if (!AutoPlayer::TapButton("DIALOGS/STAR_PASS/COLLECT") && i > 3 && !IsInputBlocked())
                    Dialogs::CloseAll();
            }
            Engine::RunFor(1);
            if (i > 15 && InWorld() && !World::IsPlayingStory() && !WorldUI::IsAnyDialogOpened() &&
                !GameTutorials::Instance->IsShowingTutorial())
                break;
        }
        Engine::RunFor(3);
        GameTutorials::Instance->CancelTutorial(); // a hint may have come
    }
    std::string last; // what they did, for whoever wants to know how it came about
};

}

TEST_P(ImpatientTest, GetsWhatIsTheirsAndLocksNothing) {
    EngineRandom::Seed(GetParam());
    CurrentTitle().AmountOfLevels = 0;
    // The seed also sets how far the player has come: 9 gives 15 + 2 * 3 = 21, and the highest
    // start is 15 + 6 * 3 = 33.
    while (Player::Instance.CurrentLevel < 15 + GetParam() % 7 * 3) {
        PlayLevel(true, 200);
        Engine::RunFor(0.2);
    }
    clockLag = 5e9; // what is told after a sleep counts from then
    Deeds::DeclineSocialConnect();
    Load();
    // A failure ends the bursts, so the trace is that of the first burst that went wrong.
    for (int burst = 0; burst < 6 && !HasFailure(); ++burst) {
        last.clear();
        for (int i = 0; i < 120; ++i) {
            if (InWorld())
                Disturb();
            else if (Scenes::ActiveName() == "Welcome" && IsReady())
                Load();
            // With only 1 to 20 frames in between, deeds also fall into dialogs that are still
            // opening or closing.
            Frames(1 + EngineRandom::Below(20));
        }
        CalmDown();
        Player::Instance.GetCurrentSeason(); // the backend looks at every call
        SCOPED_TRACE("burst " + ToText(burst) + last);
        EXPECT_EQ(BusyCounter::AllHolders(), std::vector<std::string>());
        EXPECT_FALSE(WorldUI::IsAnyDialogOpened());
        EXPECT_FALSE(Display().BottomBar->IsHidden());
        // The coins on display may lag behind the real ones while they are counted up; after the
        // calm they must have caught up.
        EXPECT_EQ(Player::Instance.Coins.GetDisplayValue(), Player::Instance.Coins.GetRealValue());
        ExpectInStep();
    }
}
INSTANTIATE_TEST_SUITE_P(Seeds, ImpatientTest, ::testing::ValuesIn(StormSeeds(3)));
