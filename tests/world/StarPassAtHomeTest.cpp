/*
 * Plays the star pass from the home world, as a player meets it: introduction, ladder, badge,
 * purchase, the end of a season and what is sold after it. The fixture brings a player to level 14
 * and keeps other events away; its helpers win levels, load the world, wait for dialogs and move
 * the clock. A test usually prepares the season's state, calls Load() and then taps or calls the
 * dialogs while the engine runs on. State set by hand has to be there before Load() or
 * OpenDialog(), since these decide what opens. Several tests gather descriptions of what is drawn
 * and compare them with a kept text at the end.
 */
#include "tests/Drawn.h"
#include "tests/seen/Look.h"
#include "tests/session/GameBook.h"
#include "tests/world/HolderBook.h"
#include "tests/world/WorldTest.h"

#include "events/RecentScore.h"
#include "events/starpass/SeasonDialogs.h"
#include "events/starpass/SeasonEndDialogs.h"
#include "events/starpass/SeasonalBadge.h"
#include "events/starpass/SeasonalDialog.h"
#include "events/starpass/SeasonalDialogReward.h"
#include "events/starpass/StarPassBalloon.h"
#include "game/AutoPlayer.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/rewards/ResourceItemUI.h"
#include "platform/Stages.h"
#include "platform/sound/SoundMixer.h"
#include "session/CurrentTitle.h"
#include "shop/IapStoreItemManager.h"
#include "shop/ShopDialog.h"
#include "shop/ShopItem.h"
#include "world/objects/RewardScenes.h"
#include "world/objects/UpgradeDialog.h"

#include <cmath>
#include <fstream>

using namespace ORVO;

// A player who has come to the first season. With EVENT_PICTURES=DIR, EVENT_SIZE=1560x720, it takes pictures.
class StarPassAtHomeTest : public WorldTest {
protected:
    // The list of events is written before the restart, so the game that starts afterwards finds
    // it empty. The stream is a temporary, which closes the file at the end of its statement. The
    // levels are then played one by one until the player stands at level 14.
    StarPassAtHomeTest() {
        TellOf("LeftBar");
        // No other event opens by itself.
        std::ofstream(folder / "assets/data/Events.json") << R"({"Events": []})";
        OpenForPictures("EVENT_PICTURES", "EVENT_SIZE");
        KillAndRestart();
        LogIn();
        while (Player::Instance.CurrentLevel < 14) {
            PlayLevel(true);
            Engine::RunFor(0.2);
        }
        clockLag = 60000; // buffs begin when they are told
        // The daily bonus, the social prompt and the special offer count as dealt with, so they
        // don't get in the way of what the tests wait for. Some tests that restart the game claim
        // the bonus again.
        Player::Instance.DailyBonus.Claimed = true;
        Deeds::DeclineSocialConnect();
        IapStoreItemManager::MarkActiveSpecialOfferDealAsSeen();
    }

    // Finds a dialog whether it is open or not, which is why tests can call OpenDialog() on the
    // result. It is dereferenced unchecked, so the world has to be loaded. Ask anew after Load()
    // instead of keeping the reference.
    template<class T> static T& The() { return *Dialogs::Find<T>(); }
    // Lets the game run for up to ten seconds and tells whether the dialog opened by itself in
    // that time. It doesn't open anything.
    template<class T> static bool Opens() {
        return Engine::RunUntil([] { return The<T>().Opened; }, 10);
    }
    static StarPassState& State() { return Player::Instance.StarPassState; }
    // Plays the levels, then waits until the backend has been told of them and brings the
    // displayed values up to the real ones. Win(0) plays nothing and just does the waiting. A
    // failed assertion in here leaves this helper, not the test that called it.
    void Win(int levels) {
        while (levels-- > 0) {
            PlayLevel(true);
            Engine::RunFor(0.2);
        }
        ASSERT_TRUE(Engine::RunUntil([] { return BackendQueue::IsQueueEmpty(); }, 60));
        Player::Instance.SyncDisplayValues();
    }
    // Who knows the season already, or all of it but the ladder.
    void ComeHome(bool knowsLadder = true) {
        // The result isn't needed, the call is: asking for the current season is also what brings
        // the season's state up to date. The introduction is then reported as seen, so that Load()
        // doesn't open it.
        Player::Instance.GetCurrentSeason();
        Deeds::ShowStarPassScreen("SeasonStart");
        if (knowsLadder)
            Player::Instance.AddSeenTutorial("star_pass_1");
        Load();
        // The visit would go on opening things by itself. Ending it leaves the dialogs to the
        // test.
        Display().Visit->End();
        Engine::RunFor(3);
    }
    // Waits for a scene to begin and taps it forward twice a second until no story is playing.
    // After 200 taps, about 100 seconds, it gives up and the expectation below fails. Scenes that
    // follow each other without a pause are watched as one.
    static void WatchScenes(const char* name) {
        ASSERT_TRUE(Engine::RunUntil(&World::IsPlayingStory, 10));
        for (int taps = 0; taps < 200 && World::IsPlayingStory(); ++taps) {
            // Takes a picture in rounds 8, 20, 32 and so on, the first after about four seconds,
            // when the scene is well under way.
            if (taps % 12 == 8)
                Engine::Shoot(name);
            Input::Tap(Stages::WindowSize() * Vec2{0.5f, 0.2f});
            Engine::RunFor(0.5);
        }
        EXPECT_FALSE(World::IsPlayingStory());
        Engine::RunFor(1);
    }
    // True as soon as the medal is seen turned to either side. A medal that stands still costs the
    // whole eight seconds before this gives false.
    static bool MedalShakes() {
        const SceneObject& medal = *Scenes::First<SeasonalBadge>()->Medal;
        return Engine::RunUntil([&] { return std::abs(medal.LocalRotation().Z) > 0.01f; }, 8);
    }
    // Moves the clock one second past the end of the season. The times are in milliseconds and the
    // clock takes seconds: with 90500 left it advances by 91.5. A season must be running, as the
    // pointer isn't checked.
    static void SleepOverTheEnd() {
        Clock::Advance(double(Player::Instance.GetCurrentSeason()->EndTime -
                              BackendSession::GetServerTimeMilliseconds()) /
                           1000 +
                       1);
    }
};

// One player goes through a whole season in a single run, and each part relies on what the one
// before has left: claimed steps, seen lessons, the place of the ladder. A step that is moved or
// removed changes the pictures and the numbers that follow it.
TEST_F(StarPassAtHomeTest, ASeasonFromItsFirstDayToItsLast) {
    GameBook book(backend, between);
    HolderBook holders;
    std::string drawn;
    Load();
    ASSERT_TRUE(Opens<NewSeasonDialog>());
    Engine::RunFor(0.7);
    ShowScreen("1 new season");
    drawn += DrawnBelow("1 new season", The<NewSeasonDialog>().Object());
    ASSERT_TRUE(AutoPlayer::TapButton("DIALOGS/STAR_PASS/CONTINUE"));
    ASSERT_TRUE(Opens<SeasonalDialog>());
    Engine::RunFor(1.5);
    ShowScreen("2 first look");
    Engine::RunFor(2);
    ShowScreen("3 tutorial");
    // Read before the tap, so that the first free reward can be checked as a difference.
    const int coins = Player::Instance.Coins.GetRealValue();
    ASSERT_TRUE(GameTutorials::Instance->TutorialButton());
    // The tap goes to the place on the screen where the lesson points, through the camera and the
    // input, so it also shows that the lesson lets this one tap through.
    Input::Tap(Camera::Main()->WorldToScreen(GameTutorials::Instance->TutorialButton()->Position()));
    Engine::RunFor(0.8);
    ShowScreen("4 collected");
    EXPECT_EQ(Coins(), coins + Player::Instance.GetCurrentSeason()->Tiers.front().FreeRewards.front().Amount);
    Engine::RunFor(3);
    ShowScreen("5 second hint");
    // The second hint has no button to hit; a tap in the middle ends it, and with that the lesson
    // counts as seen.
    Input::Tap(Stages::WindowSize() * 0.5f);
    Engine::RunFor(1.5);
    EXPECT_TRUE(Player::Instance.HasSeenTutorial("star_pass_1"));
    ASSERT_TRUE(AutoPlayer::TapButton("Close"));
    Engine::RunFor(1);
    // After the introduction, the ladder and the lesson, nothing may still keep the world busy.
    EXPECT_EQ(BusyCounter::AllHolders(), std::vector<std::string>());
    ExpectInStep();

    // The badge tells the stars of the last level. When they reach something, the ladder shows itself.
    Win(1);
    // The three stars of this level count as seen on the ladder. The badge can then tell of them
    // without the ladder opening over it.
    Player::GetLocalSaveData().LastSeenStarPassProgress = 3;
    Load();
    ASSERT_TRUE(
        Engine::RunUntil([] { return Scenes::First<SeasonalBadge>()->NewScore->Object().IsActive(); }, 10));
    drawn += MovedBelow("6 stars of a level", Scenes::First<SeasonalBadge>()->NewScore->Object(), 0.6);
    ShowScreen("6 badge");
    drawn += DrawnBelow("6 badge", Scenes::First<SeasonalBadge>()->Object());
    EXPECT_EQ(Scenes::First<SeasonalBadge>()->NewScore->Amount->Text(), "+3");
    EXPECT_EQ(Player::GetLocalSaveData().LastStarPassScoreCollected, 0) << "they are told once";
    Engine::RunFor(2);
    // A far bigger score is handed to the badge directly. It has to be gone after 2.5 seconds, so
    // the telling mustn't take longer the more stars there are.
    Player::GetLocalSaveData().LastStarPassScoreCollected = 40;
    Scenes::First<SeasonalBadge>()->AddRecentScore();
    Engine::RunFor(2.5);
    EXPECT_FALSE(Scenes::First<SeasonalBadge>()->NewScore->Object().IsActive()) << "however many there are";
    EXPECT_FALSE(WorldUI::IsAnyDialogOpened());
    Win(2);
    Load();
    ASSERT_TRUE(Opens<SeasonalDialog>());
    Engine::RunFor(1.2);
    ShowScreen("7 the meter climbs");
    Engine::RunFor(2);
    ShowScreen("8 next step");
    drawn += DrawnBelow("8 next step", The<SeasonalDialog>().Object());
    // The last of them is a scene, which has the house for itself, and is the player's when it has been seen.
    while (AutoPlayer::TapButton("DIALOGS/STAR_PASS/CLAIM"))
        Engine::RunFor(0.6);
    // Tapping went on until no claim button was found. The scene, claimed last, has closed the
    // ladder to make room for itself.
    EXPECT_FALSE(The<SeasonalDialog>().Opened);
    WatchScenes("9 a scene");
    EXPECT_EQ(Player::Instance.UnlockedUpgrades, std::vector<std::string>{"anim_fountain"});
    ExpectInStep();
    ASSERT_TRUE(AutoPlayer::Tap(Scenes::First<SeasonalBadge>()->Medal.Get()));
    Engine::RunFor(1);
    ShowScreen("10 all collected");
    // The argument of OnRewardClick() tells the side of the step: true for the free reward, false
    // for that of the pass. Here the pass rewards that already bear a check mark are clicked, and
    // none of them may start a preview and close the ladder.
    for (const auto& reward : The<SeasonalDialog>().Rewards)
        if (reward->PassReward.Checkbox->IsActive())
            reward->OnRewardClick(false);
    Frames(2);
    EXPECT_TRUE(The<SeasonalDialog>().Opened) << "what has been seen isn't promised any more";
    The<SeasonalDialog>().Track->SetPosition({1, 0});
    Engine::RunFor(0.3);
    ShowScreen("11 last steps");
    // Where the ladder stands is remembered, since a preview closes it and opens it again. It has
    // to come back to exactly this place and not to the player's own step.
    const float place = The<SeasonalDialog>().Track->Content->AnchoredPosition().X;
    The<SeasonalDialog>().Rewards.back()->OnRewardClick(false); // a scene that is still to be won
    // The cancel button appears once the preview is running; before that the back key would have
    // nothing to leave.
    ASSERT_TRUE(Engine::RunUntil(
        [] { return RewardScenes::Instance->CancelButton->Object().IsActiveInScene(); }, 30));
    Input::PressKey(Key::Escape);
    ASSERT_TRUE(Opens<SeasonalDialog>());
    Engine::RunFor(1);
    ShowScreen("11b after a preview");
    EXPECT_EQ(The<SeasonalDialog>().Track->Content->AnchoredPosition().X, place);
    Dialogs::Open<SeasonPassInfoDialog>();
    Engine::RunFor(0.7);
    ShowScreen("12 how it works");
    drawn += DrawnBelow("12 how it works", The<SeasonPassInfoDialog>().Object());
    ASSERT_TRUE(AutoPlayer::TapButton("Close"));
    Engine::RunFor(0.7);
    EXPECT_TRUE(The<SeasonalDialog>().Opened);
    Engine::RunFor(5); // what was collected is told together
    ExpectInStep();

    // It ends before the player's eyes.
    Win(12);
    // The levels just won have reached steps that nobody claimed, so there is something to be
    // forgotten when the season ends.
    SleepOverTheEnd();
    ASSERT_TRUE(Opens<UnclaimedSeasonRewardsDialog>());
    Engine::RunFor(0.7);
    ShowScreen("13 forgotten");
    drawn += DrawnBelow("13 forgotten", The<UnclaimedSeasonRewardsDialog>().Object());
    EXPECT_FALSE(The<SeasonalDialog>().Opened);
    ASSERT_TRUE(AutoPlayer::TapButton("DIALOGS/STAR_PASS/COLLECT"));
    Engine::RunFor(0.5);
    ShowScreen("14 on their way");
    Engine::RunFor(3);
    // The list is emptied and the displayed coins have caught up with the real ones, so the
    // rewards that were on their way have arrived.
    EXPECT_TRUE(State().LastSeasonUnclaimedRewards.empty());
    EXPECT_EQ(Player::Instance.Coins.GetDisplayValue(), Player::Instance.Coins.GetRealValue());
    ShowScreen("15 after the season");
    EXPECT_EQ(BusyCounter::AllHolders(), std::vector<std::string>());
    ExpectInStep();
    CompareWithKept("drawn", drawn);
}

// Goes to the purchase twice: from the shop, where it is closed again, and from the ladder, where
// the pass is bought. The service calls tell the difference between leaving without buying, which
// is reported, and the other ways.
TEST_F(StarPassAtHomeTest, ThePassIsSoldAboveTheLadderAndOpensIt) {
    GameBook book(backend, between);
    HolderBook holders;
    std::string drawn;
    Win(1);
    State().ShowSeasonStartDialog = false;
    Player::Instance.AddSeenTutorial("star_pass_1");
    State().StarPass = false; // as an older version of the game may have left it
    Load();
    Engine::RunFor(1);
    ASSERT_TRUE(Opens<SeasonalDialog>());
    Engine::RunFor(4);
    ShowScreen("20 without the pass");
    drawn += DrawnBelow("20 without the pass", *The<SeasonalDialog>().PassLabel);
    EXPECT_TRUE(The<SeasonalDialog>().Rewards[0]->PassReward.Lock->IsActive());

    // The shop has it too, and leads there and back.
    auto tile = []() -> SceneObject* {
        for (ShopItem* item : Scenes::All<ShopItem>(true))
            if (item->ItemId == "orvo.seasonpass")
                return &item->Object();
        // No tile means that the shop doesn't offer the pass. It is looked up anew on each call,
        // so no old pointer is kept while the shop changes.
        return nullptr;
    };
    Player::NeedsCoins("test");
    Engine::RunFor(1);
    ASSERT_TRUE(AutoPlayer::TapButton("SHOP/MORE"));
    Engine::RunFor(1.5);
    ASSERT_TRUE(tile());
    The<ShopDialog>().Shelf->SetPosition({1, 0});
    Engine::RunFor(0.5);
    ShowScreen("20b in the shop");
    tile()->Get<ShopItem>()->OnBuyClick();
    Engine::RunFor(0.7);
    ASSERT_TRUE(The<SeasonPassPurchaseDialog>().Opened);
    // Closing the purchase must lead back to the shop from which it was opened, and must not be
    // reported as leaving it.
    The<SeasonPassPurchaseDialog>().CloseDialog();
    Engine::RunFor(0.7);
    EXPECT_TRUE(The<ShopDialog>().Opened);
    EXPECT_TRUE(ServiceCalls::Of("Analytics.shop_closed_origin").empty()) << "nobody has left the shop";
    The<ShopDialog>().CloseDialog();
    Engine::RunFor(0.7);

    ASSERT_TRUE(AutoPlayer::TapButton("DIALOGS/STAR_PASS/ACTIVATE"));
    Engine::RunFor(0.7);
    ShowScreen("21 buy it");
    drawn += DrawnBelow("21 buy it", The<SeasonPassPurchaseDialog>().Object());
    // From here on the calls are counted afresh, so the expectations below speak of the purchase
    // and of what follows it.
    ServiceCalls::Forget();
    ASSERT_TRUE(AutoPlayer::TapButton("Buy"));
    Frames(3);
    // For one frame the pass seems to be there while the payment is still running, and the dialog
    // must not close on that. The flag is then taken back, or the wait below would be satisfied by
    // this line instead of by the store.
    State().StarPass = true; // it may be there before the store has said so
    Engine::Frame();
    EXPECT_TRUE(The<SeasonPassPurchaseDialog>().Opened) << "until it is paid";
    State().StarPass = false;
    ASSERT_TRUE(Engine::RunUntil([] { return State().StarPass; }, 20));
    Engine::RunFor(0.4);
    Input::PressKey(Key::Escape); // not before it has been seen
    Engine::RunFor(0.8);
    ShowScreen("22 it opens");
    Engine::RunFor(4);
    ShowScreen("23 open");
    EXPECT_FALSE(IapStoreItemManager::SellsSeasonPass()) << "once is enough";
    const Ref<SceneObject>& claim = The<SeasonalDialog>().Rewards[0]->PassReward.ClaimButton;
    // The first tap has to hit. The second comes a tenth of a second later, when the button may be
    // on its way out, so its result isn't checked; it just must not do harm.
    ASSERT_TRUE(Input::Tap(*claim));
    Engine::RunFor(0.1);
    Input::Tap(*claim); // hastily, once more
    Engine::RunFor(1);
    EXPECT_FALSE(claim->IsActive());
    ASSERT_TRUE(AutoPlayer::TapButton("Close"));
    Engine::RunFor(1);
    Dialogs::Open<SeasonalDialog>();
    Engine::RunFor(1);
    ShowScreen("24 the next time");
    ASSERT_TRUE(AutoPlayer::TapButton("Close"));
    Engine::RunFor(1);
    // A purchase isn't a departure from the shop, so nothing has been reported since the calls
    // were forgotten. Closing the same dialog without buying, below, then gives exactly one
    // report.
    EXPECT_TRUE(ServiceCalls::Of("Analytics.shop_closed_origin").empty());
    State().StarPass = false; // that of the next season
    Dialogs::Open<SeasonPassPurchaseDialog>();
    Engine::RunFor(1);
    ASSERT_TRUE(AutoPlayer::TapButton("Close"));
    Engine::RunFor(1);
    EXPECT_EQ(ServiceCalls::Of("Analytics.shop_closed_origin").size(), 1u) << "this one wasn't bought";
    EXPECT_EQ(BusyCounter::AllHolders(), std::vector<std::string>());
    CompareWithKept("drawn", drawn);
}

// … also when stars have come that nobody has seen yet: they climb behind it.
TEST_F(StarPassAtHomeTest, ThePassOpensBeforeNewStarsClimb) {
    // Enough levels that more than one step is reached, which the test needs to tell the first
    // step from the highest one.
    Win(5);
    ComeHome();
    SeasonalDialog& ladder = The<SeasonalDialog>();
    // The step before the next one to be reached is the highest that has been. If the next has
    // index 3, this is 2. It must be above 0, because the first step and this one are compared
    // while the meter climbs.
    const int top = Player::Instance.GetCurrentSeason()->GetNextRewardIndex(State().Progress) - 1;
    ASSERT_GT(top, 0);
    auto climb = [&] {
        // With nothing seen so far, the stars of the player are new each time the ladder opens,
        // and the meter climbs from the start.
        Player::GetLocalSaveData().LastSeenStarPassProgress = 0;
        EXPECT_TRUE(ladder.OpenDialog());
    };
    State().StarPass = false;
    climb();
    Engine::RunFor(4);
    const SeasonalDialogReward& reached = *ladder.Rewards[std::size_t(top)];
    EXPECT_TRUE(reached.FreeReward.ClaimButton->IsActive());
    // Stars alone unlock the free side. On the pass side the lock stays, with no button beneath
    // it.
    EXPECT_TRUE(reached.PassReward.Lock->IsActive() && !reached.PassReward.ClaimButton->IsActive())
        << "not without the pass";
    ladder.CloseDialog();
    Engine::RunFor(1);
    State().StarPass = true;
    // Tells the ladder that the pass was bought while it was closed. The opening of the locks is
    // kept for the next time it is shown.
    ladder.OnPassBought(); // in the shop
    climb();
    const SeasonalDialogReward& first = *ladder.Rewards[0];
    EXPECT_TRUE(first.PassReward.Lock->IsActive()) << "it falls off before the player's eyes";
    // After 1.2 seconds the lock of the first step has fallen, but the highest step isn't unlocked
    // yet: the climb waits for the pass to open. The six seconds that follow are for the climb.
    Engine::RunFor(1.2);
    EXPECT_FALSE(first.PassReward.Lock->IsActive());
    EXPECT_TRUE(first.PassReward.ClaimButton->IsActive());
    EXPECT_FALSE(reached.IsUnlocked());
    Engine::RunFor(6);
    for (const auto& reward : {reached.FreeReward, reached.PassReward}) {
        EXPECT_FALSE(reward.Lock->IsActive());
        EXPECT_TRUE(reward.ClaimButton->IsActive());
    }
    EXPECT_EQ(Player::GetLocalSaveData().LastSeenStarPassProgress, State().Progress);
    ladder.CloseDialog();
    Engine::RunFor(1);
    // With nothing new to show, the ladder opens in its final state, so the lock is looked at
    // without letting any time pass.
    EXPECT_TRUE(ladder.OpenDialog());
    EXPECT_FALSE(first.PassReward.Lock->IsActive()) << "once";
    ladder.CloseDialog();
    Engine::RunFor(1);
    const SeasonTier& step = Player::Instance.GetCurrentSeason()->Tiers[std::size_t(top)];
    // Claims are kept under the number of stars of the step, written as text, with the free side
    // first and that of the pass second. The climb over such a step has to end in check marks, not
    // in buttons.
    State().RewardClaimedStates[ToText(step.Amount)] = {true, true}; // on another device
    climb();
    Engine::RunFor(4);
    for (const auto& reward : {reached.FreeReward, reached.PassReward})
        EXPECT_TRUE(reward.Checkbox->IsActive() && !reward.ClaimButton->IsActive());
    ladder.CloseDialog();
    Engine::RunFor(1);
    EXPECT_EQ(BusyCounter::AllHolders(), std::vector<std::string>());
}

// A look of the bench is to be won: its lock leads to the ladder, and falls off at the top of that.
TEST_F(StarPassAtHomeTest, ADecorationIsWonAtTheTop) {
    // Begins with a bench that has been repaired and has its first look, because a look can't be
    // changed before there is one.
    ComeHome();
    Repair("Bench").FixStep(0, false, true);
    ASSERT_TRUE(Engine::RunUntil([] { return Display().IsChooserOpen(); }, 10));
    Engine::RunFor(1.5);
    Display().UpgradeDialog->OnAcceptClick();
    Engine::RunFor(1);
    ASSERT_TRUE(Look("Bench").OpenUpgradeDialog());
    Engine::RunFor(1.5);
    ShowScreen("50 a locked look");
    // The choice that shows the season's star is the one to be won. The pointer stays null if
    // there is none, which the assertion checks before it looks at the lock.
    UpgradeDialogChoice* locked = nullptr;
    for (UpgradeDialogChoice* choice : Scenes::All<UpgradeDialogChoice>(true))
        if (choice->SeasonStarImage->Object().IsActive())
            locked = choice;
    ASSERT_TRUE(locked && locked->LockImage->Object().IsActive());
    CompareWithKept("drawn", DrawnBelow("a look of this season", locked->Object()));
    // Clicking the locked look doesn't choose it but opens the ladder where it can be won.
    locked->OnClick();
    ASSERT_TRUE(Opens<SeasonalDialog>());
    Engine::RunFor(2);
    ShowScreen("51 where it can be won");
    The<SeasonalDialog>().CloseDialog();

    Win(60);
    Load();
    ASSERT_TRUE(Opens<SeasonalDialog>());
    Engine::RunFor(4);
    ShowScreen("52 the top");
    // The coins are remembered because a look that was won must cost nothing, even though it is
    // accepted in the same dialog as one that is paid for.
    const int coins = Player::Instance.Coins.GetRealValue();
    The<SeasonalDialog>().Rewards.back()->OnRewardClick(true);
    ASSERT_TRUE(Engine::RunUntil([] { return Display().IsChooserOpen(); }, 10));
    Engine::RunFor(5);
    ShowScreen("53 the lock has fallen");
    // Choices count from 0 and the pictures from 1, so choice 3 is the one that shows "bench-4"
    // further down.
    EXPECT_EQ(Look("Bench").GetCurrentChoice(), 3);
    EXPECT_FALSE(WorldUI::IsAnyDialogOpened()) << "above it";
    int visitWentOn = 0;
    // An event that counts how often the visit gets to it. The comparison is false from the first
    // call on, as the count is then already 1. It has to be reached once after the look is
    // accepted, and not twice.
    Display().Visit->Add(Visit::Event, [&] { return ++visitWentOn == 0; });
    Display().UpgradeDialog->OnAcceptClick();
    EXPECT_TRUE(Engine::RunUntil([&] { return visitWentOn == 1; }, 5));
    Display().Visit->End();
    EXPECT_EQ(Player::Instance.Coins.GetRealValue(), coins);
    Dialogs::CloseAll();
    Engine::RunFor(0.4);
    ShowScreen("54 it stays");
    EXPECT_TRUE(IsShown("bench-4"));
    ExpectInStep();
    // The claim has been made and the stars have been seen, so another visit must leave the ladder
    // closed.
    Load();
    Engine::RunFor(3);
    EXPECT_FALSE(The<SeasonalDialog>().Opened) << "there is nothing new";
}

// … and its lesson for who has never been there: it shows the first reward, wherever the last lock fell.
TEST_F(StarPassAtHomeTest, TheLadderExplainsItselfWhenItsPassHasOpened) {
    // With so many levels the player stands far up the ladder, and the place for the last lock and
    // the place for the lesson lie apart. The lesson has to win.
    Win(20);
    ComeHome(false);
    SeasonalDialog& ladder = The<SeasonalDialog>();
    ladder.OnPassBought();
    EXPECT_TRUE(ladder.OpenDialog());
    ASSERT_TRUE(Engine::RunUntil([] { return GameTutorials::Instance->IsShowingTutorial(); }, 12));
    EXPECT_TRUE(IsInSight(*ladder.Rewards.front()->FreeReward.Card));
    GameTutorials::Instance->CancelTutorial();
    ladder.CloseDialog();
    Engine::RunFor(1);
    // The lesson was cancelled and not finished, so it comes again. With the first step claimed
    // there is nothing to press, and it must manage without a button.
    const int first = Player::Instance.GetCurrentSeason()->Tiers.front().Amount;
    State().RewardClaimedStates[ToText(first)] = {true, true};
    EXPECT_TRUE(ladder.OpenDialog());
    ASSERT_TRUE(Engine::RunUntil([] { return GameTutorials::Instance->IsShowingTutorial(); }, 12));
    EXPECT_FALSE(GameTutorials::Instance->TutorialButton()) << "it has been collected on another device";
}

// Each season has as many steps as it likes, and not every step has something for everybody.
TEST_F(StarPassAtHomeTest, ASeasonMayBeShortAndHaveNoPass) {
    ComeHome();
    // A reference into the title's own data, so that changes to the steps are what the ladder
    // sees. The running season has to be in the list, as the result of the search isn't checked.
    Season& season =
        *std::ranges::find(CurrentTitle().StarPass.Seasons, State().CurrentSeasonId, &Season::Id);
    SeasonalDialog& ladder = The<SeasonalDialog>();
    std::string drawn;
    auto look = [&](const char* moment) {
        // The season and the player's state get the same new number, so that they still match and
        // the ladder has to build itself for a season it hasn't shown yet.
        State().CurrentSeasonId = ++season.Id;
        EXPECT_TRUE(ladder.OpenDialog());
        Engine::RunFor(3);
        drawn += DrawnBelow(moment, ladder.Object());
        ladder.CloseDialog();
        Engine::RunFor(0.7);
    };
    // A copy, because the steps are cut down to three below and are needed whole again afterwards.
    const std::vector<SeasonTier> tiers = season.Tiers;
    look("with a pass");
    season.Tiers.resize(3);
    for (SeasonTier& tier : season.Tiers)
        tier.StarPassRewards.clear();
    look("short, without a pass");
    season.Tiers = tiers;
    // The second step now has nothing free and the third nothing for the pass, so a gap is drawn
    // once on either side.
    season.Tiers[1].FreeRewards.clear();
    season.Tiers[2].StarPassRewards.clear();
    look("not something for everybody at each step");
    season.Tiers[0].Amount = 5;
    State().CurrentSeasonId = ++season.Id;
    // With no stars and a first step that asks for five, the meter must be empty and not reach to
    // the first step.
    State().Progress = 0;
    EXPECT_TRUE(ladder.OpenDialog());
    Engine::RunFor(1);
    EXPECT_EQ(ladder.BarFill->Size().X, 0) << "the first step needs stars here";
    // This time the number changes while the ladder is open. It has to notice by itself, close and
    // leave the place to the introduction.
    State().CurrentSeasonId = ++season.Id;
    Engine::RunFor(1);
    EXPECT_TRUE(The<NewSeasonDialog>().Opened && !ladder.Opened) << "the next one has begun meanwhile";
    backendLog.clear(); // it knows none of these
    CompareWithKept("drawn", drawn);
}

// The lock may be the first that leads there: the ladder explains itself, and then shows what was wanted.
TEST_F(StarPassAtHomeTest, ALockedLookMayBeTheFirstWayToTheLadder) {
    ComeHome(false);
    SeasonalDialog& ladder = The<SeasonalDialog>();
    // The wanted reward is the free one of the last step, at the far end from the first step that
    // the lesson explains. Both need the ladder's position, so they have to come one after the
    // other.
    ladder.OpenDialogForUpgrade(Player::Instance.GetCurrentSeason()->Tiers.back().FreeRewards.front().ID);
    Engine::RunFor(4);
    const int coins = Player::Instance.Coins.GetRealValue();
    ASSERT_TRUE(GameTutorials::Instance->TutorialButton());
    Input::Tap(Camera::Main()->WorldToScreen(GameTutorials::Instance->TutorialButton()->Position()));
    Engine::RunFor(3);
    // The tap on the lesson's button has really collected the first reward. One more tap ends the
    // lesson, and then the last step has to be in sight.
    EXPECT_GT(Player::Instance.Coins.GetRealValue(), coins);
    Input::Tap(Stages::WindowSize() * 0.5f);
    Engine::RunFor(2);
    EXPECT_FALSE(GameTutorials::Instance->IsShowingTutorial());
    EXPECT_TRUE(IsInSight(*ladder.Rewards.back()->FreeReward.Card));
}

// Whatever is on sale must close by itself when its time is over. This is tried with the pass,
// whose season ends while the purchase is open, and then with the last chance, which is given
// three seconds.
TEST_F(StarPassAtHomeTest, NobodyPaysForThePassOfASeasonThatHasEnded) {
    Player::Instance.GetCurrentSeason();
    State().ShowSeasonStartDialog = State().StarPass = false;
    Player::Instance.AddSeenTutorial("star_pass_1");
    Load();
    Engine::RunFor(5);
    Dialogs::Open<SeasonPassPurchaseDialog>();
    Engine::RunFor(1);
    EXPECT_TRUE(The<SeasonPassPurchaseDialog>().Opened);
    ServiceCalls::Forget();
    SleepOverTheEnd();
    Engine::RunFor(1);
    EXPECT_FALSE(The<SeasonPassPurchaseDialog>().Opened);
    EXPECT_EQ(ServiceCalls::Of("Analytics.shop_closed_origin").size(), 1u) << "without a purchase";
    Dialogs::CloseAll();
    Engine::RunFor(1);
    // The sale ends 3000 milliseconds from now. After one second the dialog is still open, after
    // four it has closed, and from then on it refuses to open.
    State().LastChanceEndTime = BackendSession::GetServerTimeMilliseconds() + 3000;
    State().LastChanceBought = false;
    EXPECT_TRUE(The<GoldenPassUpsellDialog>().OpenDialog());
    Engine::RunFor(1);
    EXPECT_TRUE(The<GoldenPassUpsellDialog>().Opened);
    Engine::RunFor(3);
    EXPECT_FALSE(The<GoldenPassUpsellDialog>().Opened) << "nor for what was left of it";
    EXPECT_FALSE(The<GoldenPassUpsellDialog>().OpenDialog());
}

// What a season's end leaves on sale, is looked at, bought and seen, whatever happens in between.
TEST_F(StarPassAtHomeTest, TheLastChanceBringsWhatWasMissed) {
    GameBook book(backend, between);
    HolderBook holders;
    State().ShowSeasonStartDialog = false;
    Win(3); // one scene is reached, one is missed
    SleepOverTheEnd();
    // Time alone changes nothing: the sale is empty until the current season is asked for. That
    // call notices the end and fills in what was missed.
    EXPECT_EQ(State().LastChanceSaleItems.size(), 0u);
    Player::Instance.GetCurrentSeason();
    ASSERT_TRUE(State().HasLastChance(BackendSession::GetServerTimeMilliseconds()));
    Load();
    ASSERT_TRUE(Opens<UnclaimedSeasonRewardsDialog>());
    Engine::RunFor(1);
    ASSERT_TRUE(AutoPlayer::TapButton("DIALOGS/STAR_PASS/COLLECT"));
    WatchScenes("40 a forgotten scene");
    EXPECT_EQ(Player::Instance.UnlockedUpgrades, std::vector<std::string>{"anim_fountain"});
    // The offer follows after the forgotten scene has been watched, so the two never compete for
    // the screen.
    ASSERT_TRUE(Opens<GoldenPassUpsellDialog>());
    Engine::RunFor(1);
    ShowScreen("41 last chance");
    std::string drawn = DrawnBelow("41 last chance", The<GoldenPassUpsellDialog>().Object());
    // Counts how often the visit goes on. The preview closes the offer for a while, but the visit
    // has to wait until the offer itself is closed, and then go on once.
    int visitWentOn = 0;
    Display().Visit->Add(Visit::Event, [&] { return ++visitWentOn == 0; });
    ASSERT_TRUE(AutoPlayer::TapButton("DIALOGS/STAR_PASS/LOOK"));
    ASSERT_TRUE(Engine::RunUntil(
        [] { return RewardScenes::Instance->CancelButton->Object().IsActiveInScene(); }, 30));
    Engine::RunFor(4);
    ShowScreen("42 preview");
    Input::PressKey(Key::Escape);
    ASSERT_TRUE(Opens<GoldenPassUpsellDialog>());
    Engine::RunFor(1);
    ShowScreen("42b last chance again");
    EXPECT_EQ(visitWentOn, 0);
    ASSERT_TRUE(AutoPlayer::TapButton("Close"));
    Engine::RunFor(2);
    EXPECT_EQ(visitWentOn, 1);
    ShowScreen("43 badge of the last chance");
    drawn += DrawnBelow("43 badge of the last chance", Scenes::First<SeasonalBadge>()->Object());
    // While the last chance lasts the badge stays, with a shaking medal, and a tap on it leads
    // back to the offer.
    EXPECT_TRUE(MedalShakes());
    ASSERT_TRUE(AutoPlayer::Tap(Scenes::First<SeasonalBadge>()->Medal.Get()));
    Engine::RunFor(1);

    ASSERT_TRUE(AutoPlayer::TapButton("Buy"));
    ASSERT_TRUE(Engine::RunUntil([] { return State().LastChanceBought; }, 20));
    ShowScreen("43b bought");
    // The purchase is known but its scene hasn't been shown. The game is ended right there, and
    // the flag has to survive the restart, since it is what makes the scene play on the next
    // visit.
    KillAndRestart(); // before the scene has begun
    LogIn();
    EXPECT_TRUE(State().LastChanceBought);
    Player::Instance.DailyBonus.Claimed = true;
    Load();
    int scenes = 0;
    // Counted from here, so that a scene which was collected before the restart would be noticed
    // if it played again.
    Director().SceneEnded.Add(Display(), [&](const std::string&) { ++scenes; });
    WatchScenes("44 what was bought");
    EXPECT_EQ(scenes, 1) << "not what was there already";
    EXPECT_EQ(Player::Instance.UnlockedUpgrades, (std::vector<std::string>{"anim_fountain", "anim_balloon"}));
    // Once the scene has been seen the purchase is settled: the flag is cleared, so it won't play
    // again, and the badge has nothing left to offer.
    EXPECT_FALSE(State().LastChanceBought);
    EXPECT_FALSE(Scenes::First<SeasonalBadge>()->Object().IsActive());
    ExpectInStep();
    CompareWithKept("drawn", drawn);
}

// … and at once, when nothing happens in between.
TEST_F(StarPassAtHomeTest, WhatIsBoughtAtTheEndIsSeenAtOnce) {
    State().ShowSeasonStartDialog = false;
    Win(3);
    SleepOverTheEnd();
    Player::Instance.GetCurrentSeason();
    // The forgotten rewards are claimed and the fountain counts as shown, so neither stands
    // between the purchase and its scene.
    Deeds::ClaimPreviousSeasonRewards();
    Player::Instance.AddSeenTutorial("came anim_fountain");
    Load();
    Display().Visit->End();
    Engine::RunFor(3);
    Dialogs::CloseAll();
    Engine::RunFor(1);
    ASSERT_TRUE(AutoPlayer::Tap(Scenes::First<SeasonalBadge>()->Medal.Get()));
    Engine::RunFor(1);
    ASSERT_TRUE(AutoPlayer::TapButton("Buy"));
    Frames(3);
    // For one frame the sale seems to be long over while the payment is still running. The real
    // end is kept and put back, so that the purchase can finish as usual.
    const std::int64_t end = std::exchange(State().LastChanceEndTime, 1);
    Engine::Frame();
    EXPECT_TRUE(The<GoldenPassUpsellDialog>().Opened) << "who pays at the last moment isn't interrupted";
    State().LastChanceEndTime = end;
    WatchScenes("what was bought at the end");
    EXPECT_EQ(Player::Instance.UnlockedUpgrades, std::vector<std::string>{"anim_balloon"});
    EXPECT_FALSE(State().LastChanceBought);
    ExpectInStep();
}

// Sum() adds up what is of a kind. The five rewards become two entries: 200 coins, and one and
// three hours of lives as 4 hours in milliseconds. The scene is left out, and the coins come first
// although an hour was given before them.
TEST_F(StarPassAtHomeTest, ForgottenRewardsOfAKindAreOne) {
    const Resource coins{ResourceType::Currency, "CN", 100},
        hour{ResourceType::Item, "unlimited_lives_1h", 1},
        threeHours{ResourceType::Item, "unlimited_lives_3h", 1};
    const Resource scene{ResourceType::Animation, "anim_fountain"}; // it comes as soon as they are collected
    auto shown = UnclaimedSeasonRewardsDialog::Sum({hour, coins, scene, threeHours, coins});
    ASSERT_EQ(shown.size(), 2u);
    EXPECT_EQ(shown[0].Reward.Amount, 200);
    EXPECT_EQ(shown[1].Lasts, 4 * 3600000);
    EXPECT_EQ(ResourceItemUI::GetResourceString(hour), "1h");
    // The amount multiplies the duration: two times one hour and three hours are 5 hours.
    const Resource twice{ResourceType::Item, "unlimited_lives_1h", 2};
    EXPECT_EQ(UnclaimedSeasonRewardsDialog::Sum({twice, threeHours}).at(0).Lasts, 5 * 3600000);
    // An item with nothing but a name in the catalog isn't a duration, so it keeps an entry of its
    // own beside the hour.
    CurrentTitle().ItemCatalog.Catalog.push_back({.ItemId = "postcard"}); // of which no more is said
    EXPECT_EQ(UnclaimedSeasonRewardsDialog::Sum({{ResourceType::Item, "postcard", 1}, hour}).size(), 2u);
    // Up to five stand in one row. Beyond that the first row takes the larger share: 7 become 4
    // and 3, 9 become 5 and 4, and 10 become 5 and 5.
    for (auto [all, first] : {std::pair(1, 1), {5, 5}, {6, 4}, {7, 4}, {8, 5}, {9, 5}, {10, 5}})
        EXPECT_EQ(UnclaimedSeasonRewardsDialog::InFirstRow(all), first) << all;
}

// The two extremes of the same dialog: a single scene, which has no amount to show, and six
// different rewards, for which one row isn't enough.
TEST_F(StarPassAtHomeTest, AForgottenSceneAloneIsShownAsAPicture) {
    State().LastSeasonUnclaimedRewards = {{ResourceType::Animation, "anim_fountain"}};
    Load();
    ASSERT_TRUE(OpensInTurn<UnclaimedSeasonRewardsDialog>());
    Engine::RunFor(0.7);
    ShowScreen("a scene");
    auto& dialog = The<UnclaimedSeasonRewardsDialog>();
    dialog.CloseDialog();
    Engine::RunFor(1);
    State().LastSeasonUnclaimedRewards = {{ResourceType::Currency, "CN", 50},
                                          {ResourceType::Currency, "DM", 1}};
    for (const char* id : {"booster_1", "booster_2", "booster_3", "power_1"})
        State().LastSeasonUnclaimedRewards.push_back({ResourceType::Item, id, 1});
    EXPECT_TRUE(dialog.OpenDialog());
    Engine::RunFor(1);
    ShowScreen("more than fit into a row");
}

// Whatever has been seen before: the meter at once and when it has climbed, where the ladder stands, the
// steps that are reached, and what is heard.
TEST_F(StarPassAtHomeTest, TheLadderStandsWhereThePlayerIs) {
    ComeHome();
    Dialogs::CloseAll();
    Engine::RunFor(1);
    SeasonalDialog& ladder = The<SeasonalDialog>();
    const Season& season = *Player::Instance.GetCurrentSeason();
    // The test writes down what it sees as lines of text and compares them as a whole, so a change
    // in the ladder's movement shows up as a changed line.
    std::string ways, heard;
    Tracked ear;
    SoundMixer::Get().Heard.Add(ear, [&](const AudioSource&, const AudioClip& clip) {
        // Other sounds, such as those of buttons, are left out; just the ones of the steps belong
        // to the climb.
        if (clip.Name.starts_with("ui/tier"))
            heard += " " + clip.Name;
    });
    // The width of the meter, the place of the ladder and the number of unlocked steps. The
    // lengths are rounded, so that tiny differences don't matter. Hidden steps aren't counted, as
    // the ladder may hold more than the season needs.
    auto look = [&] {
        int reached = 0;
        for (const auto& step : ladder.Rewards)
            reached += step->Object().IsActive() && step->IsUnlocked();
        return Format(" {0} at {1}, {2} reached", int(std::lround(ladder.BarFill->Size().X)),
                      int(std::lround(ladder.Track->Content->AnchoredPosition().X)), reached);
    };
    const int last = season.GetMaximumStarsPoints(), second = season.Tiers[1].Amount,
              third = season.Tiers[2].Amount;
    // Stars seen before and stars now: the first star, a step passed by one, a step hit exactly,
    // nothing new, fewer than were seen, nearly the whole way, the last star, and the end with
    // nothing new.
    for (auto [seen, now] : {std::pair(0, 1),
                             {0, second + 1},
                             {0, third},
                             {third, third},
                             {third + 1, third - 1},
                             {1, last - 1},
                             {last - 1, last},
                             {last, last}}) {
        Player::GetLocalSaveData().LastSeenStarPassProgress = seen;
        State().Progress = now;
        ways += Format("from {0} to {1}:", seen, now);
        EXPECT_TRUE(ladder.OpenDialog());
        // Looked at twice, at once and after the climb. The sounds are cleared after being
        // written, so they stay with their own line.
        ways += look() + ";";
        Engine::RunFor(4);
        ways += look() + heard + "\n";
        heard.clear();
        // Also when there are fewer stars than before: what was seen follows the player's stars
        // downwards, too.
        EXPECT_EQ(Player::GetLocalSaveData().LastSeenStarPassProgress, now);
        ladder.CloseDialog();
        Engine::RunFor(0.7);
    }
    // The fifth and the second step, so that the ladder is sent to either side. A step without a
    // free reward is looked for by that of the pass.
    for (int step : {4, 1}) {
        const SeasonTier& tier = season.Tiers[std::size_t(step)];
        ladder.OpenDialogForUpgrade(
            (tier.FreeRewards.empty() ? tier.StarPassRewards : tier.FreeRewards)[0].ID);
        Engine::RunFor(2);
        ways += Format("looking for step {0}:", step + 1) + look() + "\n";
        ladder.CloseDialog();
        Engine::RunFor(0.7);
    }
    // An ordinary opening must not remember the step that was looked for the last time.
    ladder.OpenDialog();
    Engine::RunFor(1);
    ways += "looking for nothing more:" + look() + "\n";
    Input::MoveTo(Camera::Main()->WorldToScreen(ladder.Track->Object().Position()));
    Input::Wheel(1);
    Engine::RunFor(0.2);
    ways += "the wheel turns back:" + look() + "\n";
    ladder.Rewards[0]->OnRewardClick(true);
    Engine::Frame();
    // One frame after the click the check mark is still next to nothing in size, as it grows once
    // the button has gone.
    EXPECT_LT(ladder.Rewards[0]->FreeReward.Checkbox->LocalScale().X, 0.1f) << "after the button";
    Engine::RunFor(1);
    EXPECT_FALSE(Player::Instance.GatheredStarPassRewards.Claimed.empty()) << "several are told together";
    Engine::RunFor(5);
    EXPECT_TRUE(Player::Instance.GatheredStarPassRewards.Claimed.empty()) << "also while the ladder is open";
    ladder.CloseDialog();
    Engine::RunFor(1);
    // The forgotten rewards have to be paid out whichever way the dialog is left. OpenDialog() of
    // the ladder gives true here although another dialog opens in its place.
    for (bool byBackKey : {false, true}) {
        State().LastSeasonUnclaimedRewards = {{ResourceType::Currency, "CN", 100}};
        EXPECT_TRUE(ladder.OpenDialog());
        EXPECT_TRUE(The<UnclaimedSeasonRewardsDialog>().Opened && !ladder.Opened) << "they come first";
        Engine::RunFor(1);
        if (byBackKey)
            Input::PressKey(Key::Escape);
        else
            EXPECT_TRUE(AutoPlayer::TapButton("DIALOGS/STAR_PASS/COLLECT"));
        Engine::RunFor(3);
        EXPECT_EQ(Player::Instance.Coins.GetDisplayValue(), Player::Instance.Coins.GetRealValue());
        EXPECT_TRUE(State().LastSeasonUnclaimedRewards.empty()) << byBackKey;
    }
    State().ShowSeasonStartDialog = true;
    EXPECT_TRUE(ladder.OpenDialog());
    EXPECT_TRUE(The<NewSeasonDialog>().Opened && !ladder.Opened) << "it is introduced first";
    The<NewSeasonDialog>().CloseDialog();
    // With the last star still unseen, the ladder opens on the visit; when it has been seen, it
    // stays closed.
    for (auto [seen, opens] : {std::pair(last - 1, true), {last, false}}) { // the last star is told, too
        Player::GetLocalSaveData().LastSeenStarPassProgress = seen;
        State().Progress = last;
        Load();
        Engine::RunFor(3);
        EXPECT_EQ(The<SeasonalDialog>().Opened, opens) << seen;
    }
    // What is still on its way to the backend has to arrive first, or it could add to the log
    // after it was cleared.
    ASSERT_TRUE(Engine::RunUntil([] { return BackendQueue::IsQueueEmpty(); }, 60));
    backendLog.clear(); // it knows nothing of the stars
    CompareWithKept("drawn", ways);
}

// At its top no more stars are promised. Its badge makes room for others once nothing is left to fetch.
TEST_F(StarPassAtHomeTest, ThereIsAnEndToIt) {
    ComeHome();
    const Season& season = *Player::Instance.GetCurrentSeason();
    // The badge is recognised by the component on its object, not by its place in the list, which
    // may change.
    auto badge = std::ranges::find_if(
        Display().LeftBadges, [](const WorldUI::Badge& one) { return one.Object->Get<SeasonalBadge>(); });
    ASSERT_NE(badge, Display().LeftBadges.end());
    EXPECT_FALSE(MedalShakes()) << "only at the last chance";
    const int top = season.GetMaximumStarsPoints();
    struct Case {
        const char* name;
        int stars;
        bool hasPass, freeFetched, passFetched, isDone;
    };
    // Being done takes the last star and the claims that are open to the player. With the free
    // side fetched and the other not, the badge stays for an owner of the pass and goes for
    // somebody without it.
    for (const Case& c : {Case{"a star is missing", top - 1, true, true, true, false},
                          Case{"nothing was fetched", top, true, false, false, false},
                          Case{"what is free was fetched", top, true, true, false, false},
                          Case{"what the pass brings was fetched", top, true, false, true, false},
                          Case{"all was fetched", top, true, true, true, true},
                          Case{"there is no pass", top, false, true, false, true}}) {
        SCOPED_TRACE(c.name);
        State().Progress = c.stars;
        State().StarPass = c.hasPass;
        // A side without rewards is never marked as claimed, because nobody can fetch anything
        // there. The badge must not wait for it.
        for (const SeasonTier& tier : season.Tiers)
            State().GetRewardClaimedState(tier.Amount) = {c.freeFetched && !tier.FreeRewards.empty(),
                                                          c.passFetched && !tier.StarPassRewards.empty()};
        EXPECT_EQ(badge->IsDone(), c.isDone);
        // Stars go on being counted as long as one is missing, whatever has or hasn't been
        // fetched.
        EXPECT_EQ(StarsCount(), c.stars < top);
    }
    backendLog.clear(); // it knows nothing of them
}

// A repair is fetched from the ladder, which makes way for it.
TEST_F(StarPassAtHomeTest, ARepairIsWonToo) {
    HolderBook holders;
    // Enough levels to reach the sixth step, whose pass reward is the blossoming tree.
    Win(37);
    Deeds::ShowStarPassScreen("SeasonStart");
    Player::Instance.AddSeenTutorial("star_pass_1");
    Load();
    Display().Visit->End();
    Engine::RunFor(2);
    ASSERT_TRUE(Dialogs::Open<SeasonalDialog>());
    Engine::RunFor(4);
    ShowScreen("60 a repair");
    EXPECT_FALSE(IsShown("tree-blossom"));
    The<SeasonalDialog>().Rewards[5]->OnRewardClick(false);
    Engine::RunFor(1.1);
    ShowScreen("61 it comes");
    // About a second after the click the ladder has closed by itself, because the repair happens
    // in the garden behind it.
    EXPECT_FALSE(WorldUI::IsAnyDialogOpened());
    Engine::RunFor(3);
    EXPECT_TRUE(IsShown("tree-blossom"));
    EXPECT_EQ(BusyCounter::AllHolders(), std::vector<std::string>());
    ExpectInStep();
    // The tree has to be there after a restart as well, so it was really stored and not just
    // shown.
    KillAndRestart();
    LogIn();
    Load();
    EXPECT_TRUE(IsShown("tree-blossom"));
}

// … and after the season, when it was forgotten there. The visit goes on once.
TEST_F(StarPassAtHomeTest, AForgottenRepairComesToo) {
    Win(37);
    // Both sides of the first five steps are claimed, which leaves the repair on the sixth to be
    // forgotten. Afterwards the claims are reported and Win(0) waits until they have arrived,
    // before the season ends.
    for (int tier = 0; tier < 5; ++tier)
        for (bool isFree : {true, false})
            Deeds::ClaimStarPassReward(*Player::Instance.GetCurrentSeason(), tier, isFree);
    Deeds::ReportStarPassRewards();
    Player::Instance.AddSeenTutorial("came anim_fountain");
    Win(0);
    SleepOverTheEnd();
    Load();
    ASSERT_TRUE(Opens<UnclaimedSeasonRewardsDialog>());
    int visitWentOn = 0;
    // The visit is ended before the counter is added, so what was still waiting in it doesn't come
    // between the repair and the count.
    Display().Visit->End();
    Display().Visit->Add(Visit::Event, [&] { return ++visitWentOn == 0; });
    Engine::RunFor(1);
    ShowScreen("70 a forgotten repair");
    ASSERT_TRUE(AutoPlayer::TapButton("DIALOGS/STAR_PASS/COLLECT"));
    Engine::RunFor(0.8);
    ShowScreen("71 on its way");
    // Less than a second after collecting, the repair is still on its way and the visit has to
    // wait for it.
    EXPECT_EQ(visitWentOn, 0);
    Engine::RunFor(4);
    EXPECT_EQ(visitWentOn, 1);
    EXPECT_TRUE(IsShown("tree-blossom"));
    EXPECT_EQ(BusyCounter::AllHolders(), std::vector<std::string>());
}

// The ladder stands there anew, and nobody explains it a second time.
TEST_F(StarPassAtHomeTest, TheNextSeasonBeginsLikeTheFirst) {
    for (const char* season : {"first", "second"}) {
        // Compared as a string, since two plain character pointers would be compared by their
        // address.
        const bool isFirst = season == std::string("first");
        Load();
        ASSERT_TRUE(OpensInTurn<NewSeasonDialog>());
        Engine::RunFor(0.7);
        ShowScreen(Format("the {0} season", season));
        ASSERT_TRUE(AutoPlayer::TapButton("DIALOGS/STAR_PASS/CONTINUE"));
        ASSERT_TRUE(Opens<SeasonalDialog>());
        Engine::RunFor(4);
        EXPECT_EQ(GameTutorials::Instance->IsShowingTutorial(), isFirst);
        ShowScreen(Format("its ladder, {0} season", season));
        // The lesson is cancelled and marked as seen by hand, which is why the second season may
        // not show it again.
        GameTutorials::Instance->CancelTutorial();
        Player::Instance.AddSeenTutorial("star_pass_1");
        The<SeasonalDialog>().Rewards[0]->OnRewardClick(true);
        Engine::RunFor(1);
        ShowScreen(Format("the first present, {0} season", season));
        The<SeasonalDialog>().CloseDialog();
        Engine::RunFor(1);
        Win(3);
        if (!isFirst)
            break;
        // Settles the first season completely before the second begins: the rewards are claimed,
        // the scene counts as shown and the backend has heard of it. A leftover would open a
        // dialog ahead of the new introduction.
        SleepOverTheEnd();
        Player::Instance.GetCurrentSeason();
        Deeds::ClaimPreviousSeasonRewards();
        Player::Instance.AddSeenTutorial("came anim_fountain");
        Win(0); // it has been told
        // Between two seasons there is none, and the pointer is null. The clock moves on day by
        // day until the next has begun.
        while (!Player::Instance.GetCurrentSeason())
            Clock::Advance(24 * 3600);
        KillAndRestart();
        LogIn();
        Player::Instance.DailyBonus.Claimed = true;
        IapStoreItemManager::MarkActiveSpecialOfferDealAsSeen();
    }
    // Three levels with three stars each. Had the stars of the first season been carried over,
    // there would be more.
    EXPECT_EQ(State().Progress, 9);
}
