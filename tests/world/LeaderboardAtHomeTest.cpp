/*
 * Plays the leaderboard event from its gate to the prize, as the player meets it at home in the
 * world. Levels are won by direct calls instead of play, the clock is moved to reach the end of
 * the cup, and loading the world then shows what has changed. The first test goes the whole way
 * and compares what is drawn with kept texts. The others take up lost connections, restarts,
 * missing boards and prizes already taken. Places in the data count from 0, while the last place
 * seen, as saved, counts from 1.
 */
#include "tests/Drawn.h"
#include "tests/seen/Ears.h"
#include "tests/session/GameBook.h"
#include "tests/world/HolderBook.h"
#include "tests/world/WorldTest.h"

#include "events/LiveOpsEventsUI.h"
#include "events/leaderboard/LeaderboardBadge.h"
#include "events/leaderboard/LeaderboardCupDialog.h"
#include "events/leaderboard/LeaderboardDialog.h"
#include "events/leaderboard/LeaderboardDialogPlayer.h"
#include "events/leaderboard/LeaderboardDialogs.h"
#include "game/AutoPlayer.h"
#include "kit/dialogs/ConnectionErrorDialog.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/rewards/ResourceItemUI.h"
#include "kit/rewards/RewardsBalloon.h"
#include "kit/rewards/UnpackPresentDialog.h"
#include "kit/widgets/ProgressBar.h"
#include "platform/Stages.h"
#include "player/calls/LevelCalls.h"
#include "shop/IapStoreItemManager.h"
#include "story/people/Character.h"
#include "story/people/Gestures.h"

#include <fstream>

using namespace ORVO;

// A player before the gate, which takes 30 tiles. With EVENT_PICTURES=DIR, EVENT_SIZE=1560x720, it takes
// pictures.
class LeaderboardAtHomeTest : public WorldTest {
protected:
    static constexpr double Hour = 3600;

    // The events are written before the restart, so that the game begins with them. The gate takes
    // 30 tiles and gives one booster, which the tests find in BoosterAmount[1]. The first levels
    // are played because the event asks for level 5.
    LeaderboardAtHomeTest() {
        TellOf("LeftBar");
        std::ofstream(folder / "assets/data/Events.json") << R"({"Events": [{
            "Id": 7, "EventType": 5, "SkinId": "leaderboard_1", "MinLevel": 5,
            "Returns": {"Every": 14, "First": 1, "Hours": 48},
            "Tiers": [{"Amount": 30, "Rewards": [{"ResourceType": 2, "ID": "booster_2", "Amount": 1}]}]}]})";
        OpenForPictures("EVENT_PICTURES", "EVENT_SIZE");
        KillAndRestart();
        LogIn();
        PlayFirstLevels();
        Calm();
    }
    // Nothing else opens by itself.
    static void Calm() {
        // These belong to the player's state, so the tests call this again after a login or
        // restart, before they load the world.
        Player::Instance.DailyBonus.Claimed = true;
        Deeds::DeclineSocialConnect();
        IapStoreItemManager::MarkActiveSpecialOfferDealAsSeen();
    }

    // Wins a level without its board: loads, starts and finishes it by calls, then waits up to 60
    // seconds until the queue to the backend is empty. The tiles are also saved as collected last,
    // and the display values are brought up to date, so that the next Load begins from there. A
    // failed wait ends only this method, not the test.
    void Win(int tiles) {
        Deeds::LoadLevel(*GameRoot::Instance, [](const Json&) {});
        Deeds::StartLevel(Player::Instance.CurrentLevelVersion);
        Deeds::FinishLevel({.Won = true, .CoinsGained = 50, .ColorBoosterTilesHit = tiles});
        Player::GetLocalSaveData().LastLeaderboardScoreCollected = tiles;
        BackendSession::LoadNextLevelInformation();
        ASSERT_TRUE(Engine::RunUntil([] { return BackendQueue::IsQueueEmpty(); }, 60));
        Player::Instance.SyncDisplayValues();
    }
    // 30 tiles are just what the gate takes. When this returns, the gate has opened and its
    // present has been unpacked, and the board may be about to open.
    void EnterTheCup() {
        Win(30);
        Load();
        ASSERT_TRUE(Opens<UnpackPresentDialog>());
        TapUntilClosed(The<UnpackPresentDialog>());
    }
    // Moves the clock and then goes through a login. The new login has to be asked for before the
    // sync, and the frame lets the game act on it. Quiet is restored at the end, so a test can
    // load the world right away.
    void Sleep(double hours) {
        Clock::Advance(hours * Hour);
        BackendSession::ForceNewLogin = true;
        BackendSession::ReSync();
        Engine::Frame();
        LogIn();
        Calm();
    }

    // The dialog must exist, since Find's result is used at once; it needn't be open.
    template<class T> static T& The() { return *Dialogs::Find<T>(); }
    // Waits up to 12 seconds of game time, so dialogs may follow one another without exact pauses
    // in the tests.
    template<class T> static bool Opens() {
        return Engine::RunUntil([] { return Dialogs::Find<T>() && The<T>().Opened; }, 12);
    }
    // Takes a picture and then lets a step pass, so 1.25 seconds make five pictures a quarter
    // apart. The tests also count on the time that passes here.
    static void Film(const char* name, double seconds, double step = 0.25) {
        for (double time = 0; time < seconds; time += step) {
            Engine::Shoot(name);
            Engine::RunFor(step);
        }
    }
    // Presents may take several taps. Half a second lies between them, and after 40 taps, or 20
    // seconds, a dialog that is still open is a failure.
    static void TapUntilClosed(const Dialog& dialog) {
        for (int i = 0; i < 40 && dialog.Opened; ++i) {
            Input::Tap(Stages::WindowSize() * 0.5f);
            Engine::RunFor(0.5);
        }
        EXPECT_FALSE(dialog.Opened);
    }
    // Throws if there is no badge, so ask only where one must exist.
    static LeaderboardBadge& Badge() { return *Scenes::All<LeaderboardBadge>(true).at(0); }
    // The player's own entry in the data, not the row on the screen. The board must be there and
    // hold the player.
    static const LeaderBoardPlayer& Me() {
        return *Player::Instance.LeaderBoard->Find(BackendSession::PlayerId);
    }
    // But for those with the same points.
    static bool HasPlaceAlone() {
        // Compares the rows as shown, which move during the climb, and skips those that are
        // inactive.
        const LeaderboardDialogPlayer& mine = *The<LeaderboardDialog>().PlayerEntry;
        for (const LeaderboardDialogPlayer* other : Scenes::All<LeaderboardDialogPlayer>())
            if (other != &mine && other->Object().IsActive() && other->Position() == mine.Position())
                return false;
        return true;
    }
};

TEST_F(LeaderboardAtHomeTest, FromTheGateToThePrize) {
    GameBook book(backend, between);
    // Begins before the first step and compares its text as it is destroyed, at the end of the
    // test.
    HolderBook holders;
    std::string drawn;
    // 12 of the 30 tiles: the gate shows them and stays closed.
    Win(12);
    Load();
    ASSERT_TRUE(Opens<LeaderboardEventDialog>());
    Engine::RunFor(1.5);
    EXPECT_EQ(The<LeaderboardEventDialog>().ProgressBar->CurrentAmount, 12);
    ShowScreen("gate");
    drawn += DrawnBelow("gate", The<LeaderboardEventDialog>().Object());
    ASSERT_TRUE(AutoPlayer::TapButton("Close"));
    Engine::RunFor(3);
    ShowScreen("badge of the gate");
    drawn += DrawnBelow("badge of the gate", Badge().Object());
    EXPECT_FALSE(WorldUI::IsAnyDialogOpened());

    // It opens, and leads to the board.
    Win(25);
    // Counted before the gate opens, to tell that its present is paid exactly once.
    const int fireflies = Player::Instance.BoosterAmount[1];
    Load();
    ASSERT_TRUE(Opens<LeaderboardEventDialog>());
    Input::PressKey(Key::Escape); // nobody misses what is behind it
    Film("gate opens", 1.25);
    // Drawn in the middle of the opening, after the first 1.25 seconds of film.
    drawn += DrawnBelow("the gate opens", *The<LeaderboardEventDialog>().Gate);
    Film("gate opens", 1.25);
    ASSERT_TRUE(Opens<UnpackPresentDialog>());
    // The booster is already there when the present shows, before anybody taps it.
    EXPECT_EQ(Player::Instance.BoosterAmount[1], fireflies + 1);
    Film("reward", 2, 0.5);
    TapUntilClosed(The<UnpackPresentDialog>());
    ASSERT_TRUE(Opens<LeaderboardDialog>());
    EXPECT_LT(The<LeaderboardDialog>().PlayerEntry->Position(),
              int(Player::Instance.LeaderBoard->Bucket.Players.size()));
    Engine::RunFor(1);
    ShowScreen("entered");
    Film("first look", 7, 1);
    ASSERT_TRUE(AutoPlayer::Tap(The<LeaderboardDialog>().InfoButton.Get()));
    Engine::RunFor(1);
    ShowScreen("what it is about");
    drawn += DrawnBelow("what it is about", The<LeaderboardEnteredDialog>().Object());
    ASSERT_TRUE(AutoPlayer::TapButton("DIALOGS/EVENTS/LEADERBOARD/TO_BOARD"));
    ASSERT_TRUE(Opens<LeaderboardDialog>());
    Engine::RunFor(1);
    ASSERT_TRUE(AutoPlayer::TapButton("Close"));
    Engine::RunFor(2);
    // The visits to the board and its explanation haven't paid the present again.
    EXPECT_EQ(Player::Instance.BoosterAmount[1], fireflies + 1);
    ExpectInStep();

    // Two days later the others are ahead; a good level, and the player climbs past some of them.
    Sleep(40);
    Load();
    Engine::RunFor(3);
    Badge().OnClick();
    ASSERT_TRUE(Opens<LeaderboardDialog>());
    Engine::RunFor(1);
    EXPECT_FALSE(The<LeaderboardDialog>().IsClimbing());
    // Kept for the climb below. It counts from 0 and the saved place from 1, so position 20 is
    // saved as 21.
    const int before = Me().Position;
    EXPECT_EQ(Player::GetLocalSaveData().LastSeenLeaderboardPosition, before + 1);
    ShowScreen("last");
    drawn += DrawnBelow("the last place", The<LeaderboardDialog>().Object());
    ASSERT_TRUE(AutoPlayer::TapButton("Close"));
    Engine::RunFor(1);
    Win(900);
    Load();
    Film("points", 3, 0.5);
    EXPECT_LT(Me().Position, before - 5);
    EXPECT_TRUE(Badge().Notification->IsActive());
    std::string climb;
    // The climb is played twice and written down each time. The second must equal the first, which
    // shows that nothing is left over in the rows from the time before.
    for (bool isFirst : {true, false}) {
        // Put back to the place before the win; otherwise the board would have nothing to climb.
        Player::GetLocalSaveData().LastSeenLeaderboardPosition = before + 1;
        Badge().OnClick();
        ASSERT_TRUE(Opens<LeaderboardDialog>());
        Engine::RunFor(0.5);
        EXPECT_TRUE(The<LeaderboardDialog>().IsClimbing());
        std::string places, list;
        Ears ears;
        // 30 steps of 0.2 seconds cover six seconds. In each the player's place must be their own,
        // and no more than two sounds may start, however many rows go by.
        for (int step = 0; step < 30; ++step) {
            Engine::Shoot("climb");
            EXPECT_TRUE(HasPlaceAlone()) << "step " << step;
            Engine::RunFor(0.2);
            EXPECT_LE(ears.Listen().size(), 2u) << "however many are passed, step " << step;
            places += ToText(The<LeaderboardDialog>().PlayerEntry->Position() + 1) + " ";
            // At step 10, after 2.2 seconds, the list is drawn once in the middle of the climb.
            if (step == 10)
                list = DrawnBelow("the climb", The<LeaderboardDialog>().PlayerScrollRect->Object());
        }
        list += places + "\n" + DrawnBelow("its end", The<LeaderboardDialog>().PlayerScrollRect->Object());
        EXPECT_FALSE(The<LeaderboardDialog>().IsClimbing());
        // Only the first board is closed, to be opened again. The second stays open for the checks
        // and taps that follow.
        if (isFirst) {
            climb = list;
            ASSERT_TRUE(AutoPlayer::TapButton("Close"));
            Engine::RunFor(1);
        }
        EXPECT_EQ(list, climb) << "the next one is like the first";
    }
    drawn += climb;
    EXPECT_EQ(The<LeaderboardDialog>().PlayerEntry->Position(), Me().Position);
    // Having watched the climb, the player has seen the new place, which the badge relies on
    // below.
    EXPECT_EQ(Player::GetLocalSaveData().LastSeenLeaderboardPosition, Me().Position + 1);
    ExpectInStep();

    ASSERT_TRUE(AutoPlayer::Tap(&The<LeaderboardDialog>().PlayerEntry->Present->Object()));
    Engine::RunFor(0.5);
    EXPECT_TRUE(The<LeaderboardDialog>().RewardsBalloon->IsOpen());
    // The balloon must show what the title's rewards give for this very place.
    EXPECT_EQ(The<LeaderboardDialog>()
                  .RewardsBalloon->Object()
                  .GetInChildren<ResourceItemUI>()
                  ->CurrentResource()
                  .Amount,
              CurrentTitle().LeaderBoardRewards.GetRewards(Me().Position)->front().Amount);
    // Asks the badge to look again, so that the check needn't wait for it.
    Badge().ShowOrHide();
    EXPECT_FALSE(Badge().Notification->IsActive()) << "it has been seen";
    ShowScreen("what the place wins");
    drawn += DrawnBelow("what the place wins", The<LeaderboardDialog>().RewardsBalloon->Object());

    // The end comes while it is open.
    Win(1500);
    // The clock runs on without a login here, so the open board itself has to notice the end.
    Clock::Advance(32.5 * Hour);
    ASSERT_TRUE(Opens<LeaderboardCalculatingResultsDialog>());
    Engine::RunFor(1);
    ShowScreen("counting");
    drawn += DrawnBelow("counting", The<LeaderboardCalculatingResultsDialog>().Object());
    ASSERT_TRUE(AutoPlayer::TapButton("Close"));
    Engine::RunFor(1);
    Dialogs::Open<LeaderboardDialog>(); // by whoever was reading what it is about
    // While the results are counted, asking for the board must lead to the counting and not open
    // the board beside it.
    EXPECT_TRUE(The<LeaderboardCalculatingResultsDialog>().Opened && !The<LeaderboardDialog>().Opened);
    Input::PressKey(Key::Escape);
    Engine::RunFor(1);
    ShowScreen("badge of the results");
    drawn += DrawnBelow("badge of the results", Badge().Object());

    Sleep(2);
    // Read before the world is loaded, as the prize is paid during this visit.
    const int coins = Player::Instance.Coins.GetRealValue();
    Load();
    ASSERT_TRUE(Opens<LeaderboardDialog>());
    Film("results", 6, 1);
    drawn += DrawnBelow("the results", The<LeaderboardDialog>().Object());
    const Vec2 list =
        Camera::Main()->WorldToScreen(The<LeaderboardDialog>().PlayerScrollRect->Object().Position());
    // A press that moves by 100 is a drag through the list. Unlike a tap on the board, it must not
    // close the results.
    Input::Press(list);
    Input::MoveTo(list + Vec2{0, 100});
    Engine::RunFor(0.2);
    Input::Release();
    Engine::RunFor(0.5);
    ASSERT_TRUE(The<LeaderboardDialog>().Opened) << "until they have been read, and looked through";
    ASSERT_TRUE(AutoPlayer::TapButton("Close"));
    ASSERT_TRUE(Opens<LeaderboardCupDialog>());
    Film("cup", 0.75);
    // Drawn once while the cup is on its way up, and again below when it stands.
    drawn += DrawnBelow("the cup rises", The<LeaderboardCupDialog>().Object());
    Film("cup", 3.25);
    ShowScreen("the cup");
    drawn += DrawnBelow("the cup", The<LeaderboardCupDialog>().Object());
    ASSERT_TRUE(AutoPlayer::TapButton("Close"));
    Film("prize", 2.4, 0.3);
    ASSERT_TRUE(Opens<UnpackPresentDialog>());
    const int prize = CurrentTitle().LeaderBoardRewards.GetRewards(Me().Position)->front().Amount;
    // The real coins have the prize as soon as the present shows. The display follows later, which
    // is why it is checked only after the present is closed.
    EXPECT_EQ(Player::Instance.Coins.GetRealValue(), coins + prize);
    Film("prize", 2, 0.4);
    ShowScreen("the prize");
    TapUntilClosed(The<UnpackPresentDialog>());
    Engine::RunFor(3);
    EXPECT_EQ(Player::Instance.Coins.GetDisplayValue(), coins + prize);
    ExpectInStep();
    // On a second visit the results must not come up again.
    Load();
    Engine::RunFor(3);
    EXPECT_FALSE(The<LeaderboardDialog>().Opened);
    EXPECT_EQ(BusyCounter::AllHolders(), std::vector<std::string>());
    // All drawings of the way are compared as one text, so a failure before this leaves them
    // uncompared.
    CompareWithKept("drawn", drawn);
}

// The board waits for the backend, and keeps everybody from touching anything. Without a connection the
// player can still answer the error, and the prize comes later.
TEST_F(LeaderboardAtHomeTest, ThePrizeWaitsForAConnection) {
    EnterTheCup();
    Sleep(74);
    const int coins = Player::Instance.Coins.GetRealValue();
    Load();
    // The connection goes after the world has begun to load and before the board is open, so the
    // board asks in vain.
    Http::SetOffline(true);
    ASSERT_TRUE(Opens<LeaderboardDialog>());
    Engine::RunFor(8);
    ShowScreen("no answer yet");
    // The error comes only after the calls have been given time, up to two minutes; until then the
    // board keeps waiting.
    ASSERT_TRUE(Engine::RunUntil([] { return Dialogs::Find<ConnectionErrorDialog>()->Opened; }, 120));
    Engine::RunFor(1);
    ShowScreen("no connection");
    Http::SetOffline(false);
    ASSERT_TRUE(AutoPlayer::TapButton("DIALOGS/CONNECTION_ERROR/BUTTON"));
    // The error's button leads back to the Welcome scene, and the whole way to the board is taken
    // again from there.
    ASSERT_TRUE(Engine::RunUntil([] { return Scenes::ActiveName() == "Welcome" && IsReady(); }, 60));
    Calm();
    Load();
    ASSERT_TRUE(Opens<LeaderboardDialog>());
    ASSERT_TRUE(Engine::RunUntil([] { return The<LeaderboardDialog>().ResultsRead->IsActive(); }, 10));
    EXPECT_EQ(The<LeaderboardDialog>().Character->BodyAnimation(), Gestures::Body("waves"));
    Input::PressKey(Key::Escape);
    ASSERT_TRUE(Opens<UnpackPresentDialog>());
    TapUntilClosed(The<UnpackPresentDialog>());
    Engine::RunFor(3);
    // The prize has come in spite of the interruption; how much it is gets checked in the first
    // test.
    EXPECT_GT(Player::Instance.Coins.GetRealValue(), coins);
    EXPECT_EQ(BusyCounter::AllHolders(), std::vector<std::string>());
    ExpectInStep();
}

// The first three are handed a cup, and looked at for as long as they like. The others get on soon.
TEST_F(LeaderboardAtHomeTest, EachPlaceIsCelebratedAsItDeserves) {
    Load();
    // Ends what the world shows on arrival and closes its dialogs, so that only the cup is seen
    // and drawn.
    Display().Visit->End();
    Engine::RunFor(1);
    Dialogs::CloseAll();
    Engine::RunFor(1);
    std::string drawn;
    // The fourth place comes between two with a cup, so the same dialog must put the cup away and
    // bring it back.
    for (int place : {1, 4, 3}) {
        LeaderboardCupDialog& dialog = The<LeaderboardCupDialog>();
        const bool hasCup = place <= LeaderboardCupDialog::Cups;
        // Takes the place counted from 0, and the prize to hand out.
        dialog.Celebrate(place - 1, {{ResourceType::Currency, "CN", 50}});
        Engine::RunFor(1.5);
        EXPECT_EQ(dialog.Friends[0]->BodyAnimation(), Gestures::Body(hasCup ? "cheers" : "waves"));
        Engine::RunFor(1);
        ShowScreen(Format("place {0}", place));
        drawn += DrawnBelow(Format("place {0}", place), dialog.Object());
        Engine::RunFor(3);
        // 5.5 seconds after the start, a dialog with a cup still stands and waits. One without has
        // closed by itself.
        EXPECT_EQ(dialog.Opened, hasCup);
        EXPECT_EQ(dialog.Friends[0]->BodyAnimation(), Gestures::Body(hasCup ? "dances" : "waves"));
        // Called in both cases, even where the dialog has already closed; the present must come
        // either way.
        dialog.GoOn();
        ASSERT_TRUE(Opens<UnpackPresentDialog>());
        TapUntilClosed(The<UnpackPresentDialog>());
        Engine::RunFor(1);
    }
    CompareWithKept("drawn", drawn);
}

TEST_F(LeaderboardAtHomeTest, TheBadgeLeadsToWhatThereIs) {
    Load();
    Display().Visit->End();
    Engine::RunFor(1);
    Dialogs::CloseAll();
    Engine::RunFor(1);
    Badge().OnClick();
    EXPECT_TRUE(The<LeaderboardEventDialog>().Opened) << "the gate";
    Dialogs::CloseAll();
    Engine::RunFor(1);

    // Who has filled the gate may pass it after its end, too.
    Win(30);
    PlayerEvent& gate = Player::Instance.Match3Events.Events.at(0);
    // An end long past is put in for a moment and the real one kept, to be given back below.
    const std::int64_t end = std::exchange(gate.LiveOpsEvent.EndTime, 1);
    Engine::RunFor(0.1);
    EXPECT_TRUE(Badge().ResultsText->IsActive()) << "not a clock at 0";
    gate.LiveOpsEvent.EndTime = end;

    // The board may be on its way yet when the gate opens.
    Load();
    ASSERT_TRUE(Opens<UnpackPresentDialog>());
    // A copy of the real board, for the steps after the present; the player's own is replaced by
    // an old one that has been rewarded.
    std::optional<LeaderBoard> board = Player::Instance.LeaderBoard;
    Player::Instance.LeaderBoard = LeaderBoard{.Rewarded = true}; // that of last time
    TapUntilClosed(The<UnpackPresentDialog>());
    Engine::RunFor(1);
    ShowScreen("behind the gate");
    Dialogs::CloseAll();
    Engine::RunFor(1);

    const std::int64_t now = BackendSession::GetServerTimeMilliseconds();
    // Puts the player between the end, a second ago, and the results, eight seconds from now.
    board->EndTime = now - 1000;
    board->CalculationEndTime = now + 8000;
    Player::Instance.LeaderBoard = board;
    // Place 99 would promise a climb, but after the end the badge must not call for one.
    Player::GetLocalSaveData().LastSeenLeaderboardPosition = 99;
    Badge().ShowOrHide();
    EXPECT_FALSE(Badge().Notification->IsActive()) << "nobody climbs any more";
    The<LeaderboardEnteredDialog>().OpenDialog();
    Engine::RunFor(1);
    ShowScreen("read once more");
    ASSERT_TRUE(AutoPlayer::TapButton("Close"));
    Engine::RunFor(1);
    EXPECT_TRUE(The<LeaderboardCalculatingResultsDialog>().Opened) << "it leads on";
    Dialogs::CloseAll();
    Engine::RunFor(1);
    Badge().OnClick();
    Engine::RunFor(1);
    EXPECT_TRUE(The<LeaderboardCalculatingResultsDialog>().Opened);
    // Four seconds have been run through since the times were set, when the counting was still
    // open. These six pass the eighth second, and it has to close by itself.
    Engine::RunFor(6);
    EXPECT_FALSE(The<LeaderboardCalculatingResultsDialog>().Opened) << "they are there";
    // The second round shows that rows from the first aren't left standing while the backend is
    // asked.
    for (bool isFirst : {true, false}) {
        Player::Instance.LeaderBoard = board;
        Badge().OnClick();
        EXPECT_TRUE(Scenes::All<LeaderboardDialogPlayer>(true).empty()) << "until the backend has answered";
        Engine::RunFor(2);
        EXPECT_FALSE(Scenes::All<LeaderboardDialogPlayer>(true).empty()) << isFirst;
        Dialogs::CloseAll();
        Engine::RunFor(1);
    }
}

// It can be asked for again, and the next gate is closed like the first.
TEST_F(LeaderboardAtHomeTest, ABoardThatDidNotComeIsAskedForAgain) {
    EnterTheCup();
    Engine::RunFor(2);
    Dialogs::CloseAll();
    // Takes the board away after the gate has been passed, as if it had never arrived.
    Player::Instance.LeaderBoard.reset();
    Engine::RunFor(1.5);
    ShowScreen("there is none");
    Badge().OnClick();
    Engine::RunFor(1.5);
    ShowScreen("the player is told");
    // The tap on the badge has fetched it again.
    EXPECT_TRUE(Player::Instance.LeaderBoard);
    Dialogs::CloseAll();
    Engine::RunFor(1.5);
    ShowScreen("there it is");
    auto hasBadge = [] { return !Scenes::All<LeaderboardBadge>(true).empty(); };
    // Takes away both the event and the board, since either would be a reason for a badge. The
    // board is kept as Json, the form that UpdateLeaderBoard takes.
    const PlayerEvents events = std::exchange(Player::Instance.Match3Events, {});
    const Json board = ToJson(std::exchange(Player::Instance.LeaderBoard, std::nullopt));
    Frames(2);
    EXPECT_FALSE(hasBadge());
    Player::Instance.UpdateLeaderBoard(board);
    Frames(2);
    // The board alone is enough, as the events are still gone here.
    EXPECT_TRUE(hasBadge()) << "as soon as it comes";
    Player::Instance.Match3Events = events;

    PlayerEvent next = *Player::Instance.Match3Events.Find(LiveOpsEventType::Leaderboard);
    next.Completed = false;
    // Each gate must start from an empty bar and an unopened wing, whatever the one before it
    // showed. The amounts go down and up again so that a leftover would be seen.
    for (int tiles : {20, 0, 10}) {
        next.Progress = tiles;
        LiveOpsEventsUI::Instance->OpenDialogForPlayerEvent(next, false);
        EXPECT_EQ(The<LeaderboardEventDialog>().ProgressBar->CurrentAmount, 0) << "since the last look";
        Engine::RunFor(2);
        ShowScreen(Format("the next gate, {0} tiles", tiles));
        EXPECT_EQ(The<LeaderboardEventDialog>().LeftWing->LocalScale().X, 1);
        Dialogs::CloseAll();
        Engine::RunFor(0.7);
    }
}

// Among a few the list has nearly nowhere to go, and stands still before the player does.
TEST_F(LeaderboardAtHomeTest, TheListIsFreeAfterTheClimb) {
    EnterTheCup();
    Engine::RunFor(2);
    Dialogs::CloseAll();
    Engine::RunFor(1);
    Win(900);
    // This has to hold before the list is cut: only the first seven stay, and the player must be
    // among them to be found.
    ASSERT_EQ(Me().Position, 0);
    BackendSession::PlayerProfile.DisplayName = "Robin"; // has just been changed
    Player::Instance.LeaderBoard->Bucket.Players.resize(7);
    // The last of seven, so the climb goes through the whole short list.
    Player::GetLocalSaveData().LastSeenLeaderboardPosition = 7;
    Badge().OnClick();
    ASSERT_TRUE(Opens<LeaderboardDialog>());
    // During the climb the list is held by a blocker that can't be seen. After three seconds it
    // must be gone, or nobody could scroll.
    EXPECT_TRUE(The<LeaderboardDialog>().ScrollViewInputBlocker->IsActive());
    EXPECT_EQ(The<LeaderboardDialog>().ScrollViewInputBlocker->Get<Image>()->Tint.A, 0) << "one sees it all";
    Engine::RunFor(3);
    EXPECT_FALSE(The<LeaderboardDialog>().ScrollViewInputBlocker->IsActive());
    EXPECT_EQ(The<LeaderboardDialog>().PlayerEntry->NameText->Text(), "Robin");
}

// The session may end at any moment, and takes the board with it.
TEST_F(LeaderboardAtHomeTest, TheGameMayStartOverDuringTheClimb) {
    EnterTheCup();
    Engine::RunFor(2);
    Dialogs::CloseAll();
    // So few tiles leave somebody ahead, so the player ends the climb below the top, which the
    // rows' positions are checked for.
    Win(8); // not up to the first
    Player::GetLocalSaveData().LastSeenLeaderboardPosition = 30;
    Engine::RunFor(1);
    Badge().OnClick();
    ASSERT_TRUE(Opens<LeaderboardDialog>());
    Engine::RunFor(0.5);
    // Makes sure that the session really ends in the middle of the climb.
    ASSERT_TRUE(The<LeaderboardDialog>().IsClimbing());
    ASSERT_GT(Me().Position, 0);
    for (const LeaderboardDialogPlayer* row : Scenes::All<LeaderboardDialogPlayer>(true))
        EXPECT_GE(row->Position(), 0) << "who is out of reach stays the first";
    BackendSession::ReSync();
    Engine::RunFor(1);
    // Back at the start within a minute, without a climb that still reaches for the old board.
    EXPECT_TRUE(Engine::RunUntil([] { return IsReady(); }, 60));
}

// Another device has taken it meanwhile.
TEST_F(LeaderboardAtHomeTest, WhoWinsNothingCanLeave) {
    Win(30);
    // The whole 48 hours of the event pass between the win and the visit, so the gate is over when
    // the world loads.
    Clock::Advance(48 * Hour);
    Load();
    ASSERT_TRUE(Opens<UnpackPresentDialog>()) << "a gate opens, too, when it was filled at the last moment";
    TapUntilClosed(The<UnpackPresentDialog>());
    Sleep(74);
    Load();
    ASSERT_TRUE(Opens<LeaderboardDialog>());
    Engine::RunFor(0.3);
    // Takes the prize behind the open board's back, so the board finds nothing left to give. It
    // must still let the player close it.
    Deeds::TakeLeaderBoardPrize();
    Engine::RunFor(3);
    EXPECT_TRUE(AutoPlayer::TapButton("Close"));
    Engine::RunFor(1);
    EXPECT_FALSE(The<LeaderboardDialog>().Opened);
}

// Killed at any moment, the game loses nothing, and pays nothing twice.
TEST_F(LeaderboardAtHomeTest, SurvivesItsEnds) {
    Win(30);
    const int fireflies = Player::Instance.BoosterAmount[1];
    Load();
    ASSERT_TRUE(Opens<LeaderboardEventDialog>());
    // The game is killed just after the gate appears, before its opening can be watched to the
    // end.
    Engine::RunFor(0.1);
    KillAndRestart();
    LogIn();
    Calm();
    Load();
    Engine::RunFor(7);
    // Exactly one: the present is neither lost with the killed game nor paid again by the next.
    EXPECT_EQ(Player::Instance.BoosterAmount[1], fireflies + 1);
    ExpectInStep();

    // 720 hours, or thirty days, so the cup is long over at the next login.
    Sleep(30 * 24);
    // Read before the first visit that shows the results, so a prize paid by either the killed
    // game or the next one counts.
    const int coins = Player::Instance.Coins.GetRealValue();
    Load();
    ASSERT_TRUE(Opens<LeaderboardDialog>());
    Engine::RunFor(1.5);
    KillAndRestart();
    LogIn();
    Calm();
    Load();
    Engine::RunFor(8);
    ExpectInStep();
    // The tap is on the results' own button, and the celebration follows from closing them.
    ASSERT_TRUE(AutoPlayer::TapButton("Close")); // the results have been read
    ASSERT_TRUE(Opens<LeaderboardCupDialog>());
    Film("no cup", 2);
    ShowScreen("no cup");
    // The cup dialog isn't tapped here; without a cup it makes way for the present by itself.
    ASSERT_TRUE(Opens<UnpackPresentDialog>()) << "nobody is kept long";
    Engine::RunFor(2);
    ShowScreen("for everybody");
    TapUntilClosed(The<UnpackPresentDialog>());
    // The player's place has no prize of its own and gets the one for all others, once, though the
    // results were shown in two runs of the game.
    EXPECT_EQ(Player::Instance.Coins.GetRealValue(),
              coins + Shipped().LeaderBoardRewards.Rewards.Get("other").front().Amount);
    Engine::RunFor(3);
    EXPECT_EQ(BusyCounter::AllHolders(), std::vector<std::string>());
}
