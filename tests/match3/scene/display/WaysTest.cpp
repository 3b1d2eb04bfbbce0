/*
 * Walks through levels of the match-3 game by tapping buttons, pressing Escape and letting engine
 * time run, and looks at the screen, the player's goods or the game's state after each step. Begin
 * sets up a player at a level, StartLevel or the start dialog leads to the board, and Level() and
 * Display() then reach the rules and the interface of the running level. Steps build on one
 * another: each wait gives animations and scene changes time to finish before the next tap. Some
 * tests set values directly or call WinLevel, so that a rare moment is reached without playing up
 * to it.
 */
#include "tests/Drawn.h"
#include "tests/KeptText.h"
#include "tests/match3/scene/Film.h"
#include "tests/match3/scene/display/LevelGameTest.h"
#include "tests/seen/Look.h"
#include "tests/session/GameBook.h"

#include "events/firsttry/FirstTryEventProgressPanel.h"
#include "events/starpass/StarPassBalloon.h"
#include "kit/InputLocks.h"
#include "kit/Kit.h"
#include "kit/audio/AudioManager.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/dialogs/NavigationManager.h"
#include "match3/scene/display/bars/Match3GUIBar.h"
#include "match3/scene/display/bars/Match3UIPowerUp.h"
#include "match3/scene/display/bars/MenuButtons.h"
#include "match3/scene/display/bars/PowerUpsGUI.h"
#include "match3/scene/display/dialogs/BoosterTipDialog.h"
#include "match3/scene/display/dialogs/BoosterUnlockedDialog.h"
#include "match3/scene/display/dialogs/DontGiveUpNowDialog.h"
#include "match3/scene/display/dialogs/LeavingAlreadyDialog.h"
#include "match3/scene/display/dialogs/LevelBanners.h"
#include "match3/scene/display/dialogs/LevelEndDialog.h"
#include "match3/scene/display/dialogs/OutOfMovesDialog.h"
#include "match3/scene/display/dialogs/StartLevelBoosterButton.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3WeatherControl.h"
#include "match3/scene/play/MoveAdvice.h"
#include "match3/scene/play/Tools.h"
#include "match3/scene/play/moves/MoveService.h"
#include "platform/Audio.h"
#include "platform/Input.h"
#include "platform/Localisation.h"
#include "platform/Stages.h"
#include "player/LevelRecords.h"
#include "session/CurrentTitle.h"
#include "session/GameValues.h"
#include "story/people/Character.h"

#include <map>

using namespace ORVO;
using namespace ORVO::Match3;

// Whole ways through a level: what stands on the screen, what is heard, and what the player has.
class WaysTest : public LevelGameTest {
protected:
    // Puts a calendar with a single FirstTry event on disk before a test body runs. Its one tier
    // stands at 2 and pays 50 of CN, so a player whose progress is 1 reaches the chest with the
    // next win at the first try; WinTheSecondInARow counts on that number.
    WaysTest() {
        PlannedEvent event;
        event.Id = 1;
        event.EventType = LiveOpsEventType::FirstTry;
        event.Tiers = {{2, {{ResourceType::Currency, "CN", 50}}}};
        event.Returns = {14, 3, 336};
        EventCalendar calendar;
        calendar.Events = {event};
        // The stream is a temporary, so it is flushed and closed at the end of this statement, and
        // the file is whole by the time a test calls Begin.
        std::ofstream(folder / "assets/data/Events.json") << ToJson(calendar).Dump();
    }

    // The backend knows neither of the player's level nor of the coins.
    void TearDown() override { backendLog.clear(); }

    // One line with what the player owns, for the caption of a screen. Coins, diamonds and lives
    // are read as real values, so a counter that is still running up on the screen doesn't change
    // the text. Boosters of {2, 0, 0} read as "2 0 0".
    static std::string Goods() {
        Player& player = Player::Instance;
        auto list = [](const std::array<int, 3>& amounts) {
            return Format("{0} {1} {2}", amounts[0], amounts[1], amounts[2]);
        };
        return Format("level {0}, try {1}: {2} coins, {3} diamonds, {4} lives, boosters {5}, tools {6}",
                      player.CurrentLevel, player.CurrentLevelTries, player.Coins.GetRealValue(),
                      player.Diamonds.GetRealValue(), player.GetRealLives(), list(player.BoosterAmount),
                      list(player.PowerAmount));
    }
    // Time runs first and Goods is read afterwards, so the caption tells what the player has at
    // the moment of the picture, not at the tap before it. A longer wait is given where a
    // purchase, a finale or a scene change has to end first.
    static void Look(const std::string& moment, double seconds = 1) {
        Engine::RunFor(seconds);
        ShowScreen(moment + ": " + Goods());
    }
    // At the first try: that has a chest.
    void WinTheSecondInARow() {
        // The progress has to be set between Begin, which sets up the player, and the win, which
        // raises it from 1 to the 2 of the only tier. It returns with the prize on the screen and
        // its entrance over, so callers can press the button to go on at once.
        Begin(30);
        Player::Instance.Match3Events.Find(LiveOpsEventType::FirstTry)->Progress = 1;
        StartLevel();
        Level().Visit->WinLevel();
        ASSERT_TRUE(Engine::RunUntil([] { return Display().LevelEndDialog->Object().IsActive(); }, 60));
        Engine::RunFor(3);
    }
    // A failed ASSERT inside a helper leaves only the helper, not the test that called it, so the
    // steps after a missing button still run. The first failure in the log is the one to look at;
    // it names the button.
    static void Press(const char* button) { ASSERT_TRUE(AutoPlayer::TapButton(button)) << button; }
    static void Tap(const Component& button) { ASSERT_TRUE(AutoPlayer::Tap(&button.Object())); }
    // Makes the first move that the advice has found, through MoveService as a swap of two tiles.
    // The list must not be empty, so the board has to be at rest and hold a possible match when
    // this is called.
    static void Move() {
        const ScoreMove& move = Level().Advice->PossibleMatches.front();
        EXPECT_TRUE(MoveService::AttemptToMakeMove(Level(), *Level().Board().Grid.At(move.TileFrom->Location),
                                                   *Level().Board().Grid.At(move.TileTo->Location)));
    }
    // Waits for a level that was asked for through a button. Instance is tested before
    // LevelStarted because there may be no game while scenes change.
    static void AwaitBoard() {
        // On a retry the level just left may still be there with LevelStarted set. Without this
        // second the condition below could be true at once, for the wrong level.
        Engine::RunFor(1);
        ASSERT_TRUE(
            Engine::RunUntil([] { return Match3Game::Instance && Match3Game::Instance->LevelStarted; }, 30));
        Engine::RunFor(1);
    }
    // A name for captions and failures, and a way to open one dialog over a running level. The
    // lambdas in the table capture nothing, so they convert to plain function pointers and the
    // table can be constexpr; whatever they need they reach through Display() and Player.
    struct DialogCase {
        const char* name;
        void (*open)();
    };
    static constexpr DialogCase AllDialogs[] = {
        {"leaving", [] { Display().AskToLeave(); }},
        {"out of moves",
         [] {
             Match3GameData::Stats->Fails = 1;
             Display().OfferMoves();
         }},
        {"giving up", [] { Display().DontGiveUpNowDialog->Warn(); }},
        {"a tool", [] { Player::NeedsItem("power_3"); }},
        {"a booster", [] { Player::NeedsItem("booster_1"); }},
    };
    // Checks each tile of the grid: its view has to be in sight, and its position, turned from
    // world into screen coordinates, has to lie outside the panel of the offer. A position is one
    // point, so the edge of a piece may still touch the panel. The window's name goes into the
    // message because callers run this for several sizes.
    static void ExpectTheBoardBesideTheOffer(const std::string& window) {
        const Camera& camera = *Camera::Main();
        const UiRect& offer = *Display().OutOfMovesDialog->Object().FindChild("Panel")->Rect();
        for (const TileInternal& tile : Level().Board().Grid) {
            const SceneObject& view = ViewOf(tile).Object();
            EXPECT_TRUE(IsInSight(view) && !offer.Contains(camera.WorldToScreen(view.Position())))
                << window << ": one doesn't see " << tile.Location.X << " " << tile.Location.Y;
        }
    }
};

// One long way in a fixed order: boosters and tools are used and bought, the try is given up, a
// booster is bought for the next one, and that one is won. Each Look depends on all the steps
// before it, so a step put in between changes the goods in the captions that follow.
TEST_F(WaysTest, ATryIsLostAndTheNextOneWon) {
    Begin(30);
    Player& player = Player::Instance;
    // The result is dropped; the call is made for what it does to the player's season, and it
    // stays ahead of the line that sets the progress.
    player.GetCurrentSeason();
    player.StarPassState.Progress = 99999; // its medal would stand in the chest's place
    player.Coins.AddRealAndDisplay(9000);
    // One kind is in stock and the next is not, for boosters as for tools. A tap on the first one
    // takes it, while a tap on the second opens the shop, where Press finds its "Buy".
    player.BoosterAmount = {2, 0, 0};
    player.PowerAmount = {1, 0, 0};
    OpenStartDialog();
    Look("start");
    auto& boosters = Scenes::First<StartLevelUI>()->BoosterButtons;
    Tap(*boosters[0]);
    Look("a sweet is chosen");
    Tap(*boosters[1]);
    Look("there is no firefly");
    Press("Buy");
    Look("fireflies are bought", 3);
    Press("LEVEL/START/PLAY");
    AwaitBoard();
    Look("the first try");

    auto& tools = Display().PowerUpsGUI->Buttons;
    Tap(*tools[0]);
    Look("shears in the hand");
    // With the shears in hand, choosing a tile uses them on it instead of beginning a swap.
    Level().SelectTile(*Level().Board().Grid.At(0, 0));
    Look("shears were used", 2);
    player.PowerAmount[1] = 0; // whatever came with the fireflies
    Tap(*tools[1]);
    Look("there is no rake");
    Press("Buy");
    Look("rakes are bought", 4);
    // After the purchase the rake is already in hand, so this tap on the same button lets go of it
    // and the move below is an ordinary one.
    Tap(*tools[1]);
    Look("the rake is put back");

    Move();
    Look("a move", 3);
    Input::PressKey(Key::Escape);
    Look("leaving");
    Press("LEVEL/LEAVE/LEAVE");
    Engine::RunFor(0.3);
    // The result is left unchecked on purpose, since 0.3 seconds after the question the button may
    // not take a tap yet. The dialog has to outlast this tap: the Press after the next Look fails
    // if it is gone.
    AutoPlayer::TapButton("DIALOGS/GIVE_UP/QUIT"); // a hasty tap, meant for the one before
    Look("what is at stake", 1.5);
    Press("DIALOGS/GIVE_UP/QUIT");
    Look("lost", 3);
    // The last booster is emptied so that the tap below leads to the shop from the dialog for a
    // lost level too, and not just from the one before a level.
    Player::Instance.BoosterAmount[2] = 0;
    Tap(*Display().RetryLevelDialog->BoosterButtons[2]);
    Look("no duo is left");
    Press("Buy");
    Look("duos are bought", 3);
    Press("LEVEL/START/PLAY");
    AwaitBoard();
    Look("the second try");
    Level().Visit->WinLevel();
    Look("won", 14);
    Press("LEVEL/WON/CONTINUE");
    ReachWorld();
    Look("in the house again", 3);
}

// Twice each: the second time shows nothing else than the first, and then the level goes on.
TEST_F(WaysTest, EachDialogOpensAgain) {
    Film film{1, Film::Tells::Interface};
    Begin(40);
    Player& player = Player::Instance;
    player.BoosterAmount = {1, 1, 1};
    StartLevel();
    // A move is made and the pieces come to rest before the first dialog, so that CanHaveInput at
    // the end of each round speaks of the dialog and not of a board still at work.
    Move();
    Engine::RunFor(4);
    for (const DialogCase& c : AllDialogs)
        for (bool again : {false, true}) {
            SCOPED_TRACE(c.name);
            if (!again)
                film.Cut(c.name);
            c.open();
            // Only the first opening is filmed, but both run for the same second, so the two
            // pictures show the dialog at the same moment after it was opened.
            again ? Engine::RunFor(1) : film.Roll(1);
            ShowScreen(c.name + std::string(again ? ", again" : ""));
            // One entry while the dialog stands and none once Escape has closed it. A second
            // opening that registered twice, or a lock on input or on the back key left over from
            // closing, would be caught in this round instead of disturbing the next dialog.
            EXPECT_EQ(NavigationManager::Count(), 1);
            Input::PressKey(Key::Escape);
            Engine::RunFor(1);
            EXPECT_FALSE(Dialogs::AnyOpen());
            EXPECT_FALSE(IsInputBlocked() || IsBackKeyBlocked());
            EXPECT_EQ(NavigationManager::Count(), 0);
            EXPECT_TRUE(Level().CanHaveInput());
        }
}

// Those that lead on to something else.
TEST_F(WaysTest, BannersAndQuestionsLookAsTheyShould) {
    Film film{1, Film::Tells::Interface};
    LevelView level = EasyLevel();
    level.Difficulty = LevelDifficulty::Hard;
    Begin(30, level);
    Player& player = Player::Instance;
    player.BoosterAmount = {1, 0, 2};
    // An hour from now, as the time is in milliseconds: 3600000 is 60 times 60 times 1000.
    player.Buffs.UnlimitedBooster2 = BackendSession::GetServerTimeMilliseconds() + 3600000;
    SceneChange::Instance->LoadScene("World Environment", true);
    Engine::RunFor(3);
    film.Cut("before the level");
    Scenes::First<StartLevelUI>()->OpenDialog();
    film.Roll(1);
    StartLevel();
    Move();
    Engine::RunFor(5);
    struct Case {
        const char* name;
        void (*open)();
    };
    // These cases are a chain and can't be reordered. The tip first hides the banner that the last
    // life has left, Escape then answers the tip, and the last case closes the dialog for the next
    // try before it shows the new tool.
    for (const Case& c : {
             Case{"the goals", [] { Display().LevelStartDialog->Object().SetActive(true); }},
             {"the last life", [] { Level().Visit->LastLifeLost(); }},
             {"a tip",
              [] {
                  Display().NoLivesBanner->SetActive(false);
                  // Both have to go: the boosters given above and the unlimited one would each
                  // leave the player with something to use, while the tip is wanted for someone
                  // who has none.
                  Player::Instance.BoosterAmount = {};
                  Player::Instance.Buffs = {};
                  Display().BoosterTipDialog->OpenDialog();
              }},
             {"no, thanks", [] { Input::PressKey(Key::Escape); }},
             {"a new tool",
              [] {
                  Display().RetryLevelDialog->CloseDialog();
                  Player::Instance.CurrentLevel = 28;
                  Display().BoosterUnlockDialog->OpenOrContinue();
              }},
         }) {
        film.Cut(c.name);
        c.open();
        film.Roll(1);
        Engine::RunFor(1.5);
    }
}

TEST_F(WaysTest, MovesCostMoreEachTime) {
    LevelView level = EasyLevel();
    // So high a goal keeps the level from being won by the one move, so that each round below ends
    // for want of moves and not for want of work.
    level.Goals = {{GoalType::Red, 500}};
    Begin(40, level);
    Player& player = Player::Instance;
    player.Coins.AddRealAndDisplay(20000);
    StartLevel();
    Move();
    Engine::RunFor(4);
    for (int time = 1; time <= 8; ++time) {
        // Taking away just as many moves as are left brings the count to 0, whatever the last
        // purchase has added. The captions of the rounds, read one after another, show the coins
        // sinking by the price of each offer.
        Level().Level->AmountOfMoves.ReduceValues(Level().MovesLeft());
        Look(Format("out of moves, {0}", time), 4);
        ASSERT_TRUE(AutoPlayer::Tap(Display().OutOfMovesDialog->PlayOnButton.Get()));
        Look("played on", 4);
    }
}

// It also closes what asks whether to give up.
TEST_F(WaysTest, TheOfferOfMovesStandsAlone) {
    Begin(40);
    StartLevel();
    Move();
    Engine::RunFor(4);
    Input::PressKey(Key::Escape);
    Engine::RunFor(1);
    // This leads from the question about leaving to the one about giving up, which is therefore
    // open when the moves are offered below.
    Press("LEVEL/LEAVE/LEAVE");
    Engine::RunFor(1);
    Match3GameData::Stats->Fails = 1;
    Display().OfferMoves();
    Look("out of moves");
    CurrencyUI::Instance->Show(false);
    Look("the shop's counters take the place of its own");
}

// What giving up would cost, the most important first. A short streak counts for less than a season.
TEST_F(WaysTest, WhatIsAtStakeIsNamed) {
    Begin(40);
    Player& player = Player::Instance;
    StartLevel();
    Move();
    Engine::RunFor(4);
    const std::int64_t now = BackendSession::GetServerTimeMilliseconds();
    // One row sets up everything that the warning weighs. An empty message means that no question
    // is asked at all. The three flags at the end have defaults, so only the rows that differ name
    // them.
    struct Case {
        const char* name;
        LiveOpsEventType event;
        int streak, tries;
        bool season, running;
        int points;
        const char* message;
        bool hasAllStars = false, completed = false, pointsCount = true;
    };
    using enum LiveOpsEventType;
    // Rows next to each other differ in little, so each pair shows one rule. With a season
    // running, a streak of 2 is named before it but a streak of 1 is not; without the season a
    // streak of 1 is enough. Seven points are named only when neither season nor event has
    // anything to lose, and not when points don't count.
    for (const Case& c : {
             Case{"a season", FirstTry, 0, 1, true, true, 0, "STAR_PASS"},
             Case{"a long streak in a season", Stacker, 2, 1, true, true, 0, "STACKER"},
             Case{"a short streak in a season", Stacker, 1, 1, true, true, 0, "STAR_PASS"},
             Case{"a season without more to win", FirstTry, 0, 1, true, true, 0, "FIRST_TRY", true},
             Case{"… and nothing else", FirstTry, 0, 2, true, true, 0, "", true},
             Case{"a short streak", Stacker, 1, 1, false, true, 0, "STACKER"},
             Case{"the first try", FirstTry, 0, 1, false, true, 7, "FIRST_TRY"},
             Case{"the second try", FirstTry, 0, 2, false, true, 7, "LEADERBOARD"},
             Case{"all its chests are won", FirstTry, 0, 1, false, true, 7, "LEADERBOARD", false, true},
             Case{"the event is over", FirstTry, 0, 1, false, false, 7, "LEADERBOARD"},
             Case{"a streak that is over", Stacker, 2, 1, false, false, 7, "LEADERBOARD"},
             Case{"points that don't count", FirstTry, 0, 2, false, true, 7, "", false, false, false},
             Case{"nothing", FirstTry, 0, 2, false, true, 0, ""},
         }) {
        CurrentTitle().Globals.FeatureToggles.Set("StarPass", c.season);
        // The season is asked for only in rows with all stars. Those rows have the season switched
        // on, and the toggle is set just above, so there is one to ask; a new row with all stars
        // needs the season too.
        player.StarPassState.Progress =
            c.hasAllStars ? player.GetCurrentSeason()->GetMaximumStarsPoints() : 0;
        player.CurrentLevelTries = c.tries;
        PlayerEvent event;
        event.LiveOpsEvent.EventType = c.event;
        // A running event ends an hour after now, which leaves ample room for the seconds that the
        // loop takes. One that is over ended a single millisecond before.
        event.LiveOpsEvent.EndTime = now + (c.running ? 3600000 : -1);
        event.LiveOpsEvent.Tiers = {{1, {}}, {2, {}}, {3, {}}};
        event.Progress = c.streak;
        event.Completed = c.completed;
        // The whole list is replaced, so the event from the calendar file and that of the previous
        // row can't add a message of their own.
        player.Match3Events.Events = {event};
        Match3GameData::Stats->CanCollectLeaderboardPoints = c.pointsCount;
        Match3GameData::Stats->ColorBoosterTilesHit = c.points;
        DontGiveUpNowDialog& dialog = *Display().DontGiveUpNowDialog;
        dialog.Warn();
        // The first character of the message decides: it is the closing zero when the text is
        // empty, and then the dialog must have stayed shut. In that case the level is simply given
        // up, which the check of Finished after the loop confirms.
        EXPECT_EQ(dialog.Opened, *c.message != 0) << c.name;
        if (*c.message) {
            EXPECT_EQ(dialog.Message->Term(), std::string("DIALOGS/GIVE_UP/") + c.message) << c.name;
        }
        dialog.CloseDialog();
        Engine::RunFor(1);
    }
    EXPECT_TRUE(Level().Finished) << "it costs nothing more, so nobody asks";
}

// A medal beside the goals, for whoever can still win it.
TEST_F(WaysTest, OnlyWhatCanBeWonIsPromised) {
    Begin(30);
    Player& player = Player::Instance;
    player.GetCurrentSeason();
    const std::int64_t now = BackendSession::GetServerTimeMilliseconds();
    // The medal is written as the word the check below makes of the bar: "stars", "chest", or
    // nothing.
    struct Case {
        const char* name;
        int stars, tries;
        std::int64_t end;
        bool completed;
        const char* medal;
    };
    // The tries are set before the level starts, so 0 stands for the first try and 1 for the
    // second, whereas the table about giving up sets them within a level, where the first try is
    // already 1. The chest shows only once all stars are won; each later row takes away one more
    // reason for it.
    for (const Case& c : {
             Case{"a season", 0, 0, now + 3600000, false, "stars"},
             Case{"all its stars", 99999, 0, now + 3600000, false, "chest"},
             Case{"the second try", 99999, 1, now + 3600000, false, ""},
             Case{"the event has ended", 99999, 0, now - 1, false, ""},
             Case{"the event is won", 99999, 0, now + 3600000, true, ""},
         }) {
        player.StarPassState.Progress = c.stars;
        player.CurrentLevelTries = c.tries;
        // The event comes from the calendar that the constructor wrote. It is the same one in all
        // rows, so its end, its completion and its paid tiers are set anew each time, also back to
        // 0.
        PlayerEvent& event = *player.Match3Events.Find(LiveOpsEventType::FirstTry);
        event.LiveOpsEvent.EndTime = c.end;
        event.Completed = c.completed;
        event.TiersPaid = c.completed ? event.NumberOfTiers() : 0;
        StartLevel();
        const Match3GUIBar& bar = *Display().GUIBar;
        // The balloon is looked at first, so a row that expects a chest or nothing also shows that
        // there is no balloon.
        EXPECT_STREQ(bar.StarPassBalloon ? "stars" : bar.FirstTryProgress ? "chest" : "", c.medal) << c.name;
    }
}

TEST_F(WaysTest, TheMenuOpensAndCloses) {
    Film film{0.3, Film::Tells::Interface};
    Begin(40);
    StartLevel();
    Engine::RunFor(5);
    film.Cut("opened");
    MenuButtons& menu = *Display().MenuButtons;
    Tap(*menu.ToggleButton);
    film.Roll(0.9);
    // Both switches are tapped once in each round, so they go off together and come on together.
    // As they begin alike, they have to be alike after each round, and the volumes of the mixer
    // are noted beside the pictures.
    for (const char* moment : {"off", "on again"}) {
        Tap(*menu.SoundButton);
        Tap(*menu.MusicButton);
        Engine::RunFor(0.1);
        film.Note(Format("== {0}: sounds {1} dB, music {2} dB", moment, int(Mixer::Get("effectsVol")),
                         int(Mixer::Get("musicVol"))));
        film.Roll(0.3);
        EXPECT_EQ(Player::GetSettings().SoundOn, Player::GetSettings().MusicOn);
    }
    // Now each switch on its own. Reading the local data again stands for a new start of the game:
    // the choice has to have been saved by the tap itself. The second tap brings the old setting
    // back for the steps below.
    for (const Ref<UI::KitButton>& button : {menu.MusicButton, menu.SoundButton}) {
        auto switches = [] {
            return std::pair(Player::GetSettings().SoundOn, Player::GetSettings().MusicOn);
        };
        const auto before = switches();
        Tap(*button);
        Engine::RunFor(0.1);
        const auto now = switches();
        EXPECT_NE(now, before);
        Player::LoadLocalData();
        EXPECT_EQ(switches(), now) << "the next evening";
        Tap(*button);
        Engine::RunFor(0.1);
    }
    film.Cut("it opens again while it folds");
    // The menu is still open here. This tap begins to fold it, and the next one comes after 0.2
    // seconds, less than the 0.6 that the other steps allow for folding, so it meets a menu on its
    // way.
    Tap(*menu.ToggleButton);
    Engine::RunFor(0.2);
    Tap(*menu.ToggleButton);
    film.Roll(0.9);
    film.Cut("it stays open for a tool, but opens for none");
    // The shears are chosen while the menu is open, and it stays so. The first tap then folds it;
    // the second finds the shears still in hand and must open nothing. Only after the tool is put
    // away does a tap open the menu again.
    Level().Tools->SelectPowerUp(Tools::Shears);
    Tap(*menu.ToggleButton);
    Engine::RunFor(0.6);
    Tap(*menu.ToggleButton);
    film.Roll(0.6);
    Level().Tools->SelectPowerUp(Tools::None);
    Tap(*menu.ToggleButton);
    Engine::RunFor(0.6);
    // One pair of shears is needed, or the tap below would not take a tool. The single frame lets
    // the interface see the new number first.
    Player::Instance.PowerAmount[0] = 1;
    Engine::Frame();
    film.Cut("whoever takes a tool closes it, and puts the tool back");
    // The first round takes the shears, which folds the menu; the second puts them back.
    for (int i = 0; i < 2; ++i) {
        Tap(*Display().PowerUpsGUI->Buttons[0]);
        film.Roll(0.6);
    }
    Tap(*menu.ToggleButton);
    Engine::RunFor(0.6);
    film.Cut("a move closes it");
    Move();
    film.Roll(0.9);

    for (bool on : {false, true}) { // the next level knows
        Player::GetSettings().SoundOn = on;
        StartLevel();
        // The sprite marks a sound that is off, so it has to be active exactly when the setting is
        // false. The music was left on by the steps above, and its sprite stays hidden both times.
        EXPECT_NE(Display().MenuButtons->SoundToggleSprite->Object().IsActive(), on);
        EXPECT_FALSE(Display().MenuButtons->MusicToggleSprite->Object().IsActive());
    }
}

// Two taps with a tenth of a second between them count as one, so the shears must still be chosen
// at the end. A slower second tap is meant to put a tool back, as the other tests do.
TEST_F(WaysTest, ADoubleTapTakesAToolOnce) {
    Begin(30);
    Player::Instance.PowerAmount = {1, 1, 1};
    StartLevel();
    Engine::RunFor(4);
    for (int tap = 0; tap < 2; ++tap) {
        Tap(*Display().PowerUpsGUI->Buttons[0]);
        Engine::RunFor(0.1);
    }
    Engine::RunFor(1);
    EXPECT_EQ(Level().Tools->SelectedPowerup, Tools::Shears);
}

// The number of moves beats from the fifth last on, and the shears beat when one hit would do.
TEST_F(WaysTest, TheEndIsInSight) {
    Film film{0.15, Film::Tells::Interface};
    Begin(30);
    Player::Instance.PowerAmount = {1, 1, 1};
    StartLevel();
    Engine::RunFor(5);
    // Brings the level to a given state before its end. With 9 moves left and 6 wanted, 3 are
    // taken away. All goals are filled first, so that afterwards just the first one lacks the
    // given number. TurnEnded then lets the level react as it would after a move.
    auto leave = [](int moves, int missing) {
        Level().Level->AmountOfMoves.ReduceValues(Level().MovesLeft() - moves);
        for (Goal& goal : Level().Board().Goals)
            goal.Collected = goal.Needed;
        Level().Board().Goals[0].Collected -= missing;
        Level().TurnEnded();
    };
    // The moves may only go down from pair to pair, as they are reached by taking some away. At 6
    // nothing beats, at 5 the number does, at 3 with one piece missing the shears join in, and at
    // 2 with two missing they rest again.
    for (auto [moves, missing] : {std::pair{6, 2}, {5, 2}, {3, 1}, {2, 2}}) {
        leave(moves, missing);
        Engine::RunFor(0.5);
        film.Cut(Format("{0} moves, {1} missing", moves, missing));
        film.Roll(1.5);
    }
    // From 2 moves back up to 9, which is beyond the last five, so the beating has to stop.
    Level().Level->AmountOfMoves.AddRealAndDisplay(7);
    Engine::RunFor(1);
    film.Cut("more moves");
    film.Roll(1.5);
}

TEST_F(WaysTest, LivesGoOneByOne) {
    Begin(5);
    while (Player::Instance.GetRealLives() > 3)
        PlayLevel(false);
    // Any value but 0 would do: the loss of lives has to set it back to 0, and that could not be
    // seen if it were 0 from the start.
    Player::Instance.Inbox.AskedAt = 1;
    StartLevel();
    // Starts with three lives and gives up three tries. The dialog offers another try after the
    // first two only; with the last life gone there is nothing to press and the loop ends.
    for (int lives = 2; lives >= 0; --lives) {
        Move();
        Level().Visit->GiveUp();
        Look(Format("{0} left", lives), lives > 0 ? 3 : 1.5);
        if (lives > 0) {
            Press("LEVEL/START/PLAY");
            AwaitBoard();
        }
    }
    EXPECT_EQ(Player::Instance.Inbox.AskedAt, 0) << "friends may have sent some";
    ReachWorld();
    Look("in the house");

    // The player has no life left at this point, so the next level can be played and given up only
    // because of the hour without counting.
    Player::Instance.Buffs.UnlimitedLives = BackendSession::GetServerTimeMilliseconds() + 3600000;
    StartLevel();
    Move();
    Level().Visit->GiveUp();
    Look("they don't count for an hour", 3);
}

TEST_F(WaysTest, TheTuneOfALostTryStaysBehind) {
    Begin(5);
    StartLevel();
    Move();
    Level().Visit->GiveUp();
    Engine::RunFor(2);
    // The tune is looked up while it plays and kept, because after the button its volume is what
    // matters: within 0.8 seconds it has to be faded out completely. The pointer is checked first,
    // as it is followed below.
    const AudioPlayer* tune = AudioManager::Instance->GetOldestInstance(AudioAsset::Get("level/lose"));
    ASSERT_TRUE(tune);
    Press("LEVEL/START/PLAY");
    Engine::RunFor(0.8);
    EXPECT_EQ(tune->Source().Volume, 0);
}

// Tools to their button, coins and diamond to their counters.
TEST_F(WaysTest, WhatWasBoughtOrWonFliesToItsPlace) {
    Begin(30);
    Player::Instance.Coins.AddRealAndDisplay(1000);
    StartLevel();
    Engine::RunFor(4);
    Film flights{0.3, Film::Tells::Interface};
    Player::NeedsItem("power_2");
    Engine::RunFor(1);
    flights.Cut("rakes are bought");
    Press("Buy");
    flights.Roll(3);
    Level().Visit->WinLevel();
    ASSERT_TRUE(Engine::RunUntil([] { return Display().LevelEndDialog->Object().IsActive(); }, 60));
    Engine::RunFor(0.5);
    flights.Cut("won");
    flights.Roll(3);
    Press("LEVEL/WON/ADVERT");
    // The button goes away once the advert has been paid out, and the diamonds or coins are on
    // their way at that moment, so the filming starts right here.
    ASSERT_TRUE(Engine::RunUntil([] { return !Display().LevelEndDialog->AdButton->IsActive(); }, 60));
    flights.Cut("an advert was watched");
    flights.Roll(1.5);
    Player::Instance.Coins.AddRealAndDisplay(1000);
    OpenStartDialog();
    Player::NeedsItem("booster_1");
    Engine::RunFor(1);
    flights.Cut("sweets are bought before a level");
    Press("Buy");
    flights.Roll(3);
}

// Beside the next try: the life that it has cost, and a kind word about what was missing.
TEST_F(WaysTest, ALostLifeIsSeen) {
    Film comfort{0.3, Film::Tells::Interface};
    // The second round differs only in the hour of unlimited lives. Begin is called within the
    // loop so that it starts from a fresh player and not from the one who has just lost.
    for (bool unlimited : {false, true}) {
        Begin(5);
        if (unlimited)
            Player::Instance.Buffs.UnlimitedLives = BackendSession::GetServerTimeMilliseconds() + 3600000;
        StartLevel();
        Move();
        Engine::RunFor(2);
        std::vector<Goal>& goals = Level().Board().Goals;
        // If 10 are needed of each, the first goal holds 12 and the second 9. The dialog has to
        // cope with the surplus and find the one that is missing in the other. The level has to
        // have two goals at least.
        goals[0].Collected = goals[0].Needed + 2; // the last one brought more
        goals[1].Collected = goals[1].Needed - 1;
        Level().Visit->GiveUp();
        ASSERT_TRUE(Engine::RunUntil([] { return Display().RetryLevelDialog->Opened; }, 10));
        Engine::RunFor(0.5);
        comfort.Cut(unlimited ? "it costs none" : "it costs one");
        comfort.Roll(2.1);
    }
}

TEST_F(WaysTest, TheBackendHearsHowEachTryEnds) {
    Begin(1);
    GameBook book(backend, between);
    book.WithLevels = true;
    // The first wait lets the last move come to rest before the moves are taken away, and the
    // second gives the offer time to appear, so that the caller can press its button or give up.
    auto loseAllMoves = [] {
        Engine::RunFor(3);
        Level().Level->AmountOfMoves.ReduceValues(Level().MovesLeft());
        Engine::RunFor(4);
    };
    book.Say("== left before a move");
    StartLevel();
    Level().Visit->EndLevel();
    ReachWorld();
    book.Say("== given up");
    StartLevel();
    Move();
    Engine::RunFor(3);
    Level().Visit->GiveUp();
    Engine::RunFor(3);
    book.Say("== lost, with moves that were bought");
    Press("LEVEL/START/PLAY");
    AwaitBoard();
    Move();
    loseAllMoves();
    // This buys more moves, and the call below uses them up as well, so the try ends with a
    // purchase in it.
    ASSERT_TRUE(AutoPlayer::Tap(Display().OutOfMovesDialog->PlayOnButton.Get()));
    loseAllMoves();
    Level().Visit->GiveUp();
    Engine::RunFor(3);
    book.Say("== won, with an advert");
    Press("LEVEL/START/PLAY");
    AwaitBoard();
    Move();
    Engine::RunFor(3);
    Level().Visit->WinLevel();
    Engine::RunFor(0.3);
    // Escape comes in the middle of the win, when no question may appear any more.
    Input::PressKey(Key::Escape);
    Engine::RunFor(0.3);
    EXPECT_FALSE(Dialogs::AnyOpen()) << "a win can't be left";
    // Together with the two waits of 0.3 this makes 8 seconds since the win, the time that the
    // rounds with a lent level take as well.
    Engine::RunFor(7.4);
    Press("LEVEL/WON/ADVERT");
    Engine::RunFor(20);
    Press("LEVEL/WON/CONTINUE");
    ReachWorld();
    Engine::RunFor(3);
    // The plus signs turn the lambdas into function pointers. Without them each would have a type
    // of its own and the three pairs would not fit into one list.
    for (const auto& [end, comes] : {std::pair{"left before a move", +[] { Level().Visit->EndLevel(); }},
                                     {"given up",
                                      +[] {
                                          Move();
                                          Engine::RunFor(3);
                                          Level().Visit->GiveUp();
                                      }},
                                     {"won", +[] { Level().Visit->WinLevel(); }}}) {
        book.Say(std::string("== only lent, and ") + end);
        // The level has to be set before the scene is loaded, so that the scene starts with it in
        // place of the player's own.
        Player::Instance.EditorLevel =
            std::make_shared<LevelViewEditor>(LevelViewEditor{.id = "qa_cupcake", .definition = EasyLevel()});
        SceneChange::Instance->LoadScene("Match3", true);
        AwaitBoard();
        comes();
        Engine::RunFor(8);
    }
}

// Nothing new comes in, and no two pieces are alike.
TEST_F(WaysTest, TheBackendHearsOfABoardThatNothingCouldMix) {
    // Changing the G of the first row with the R to its right lines up three R, far from the nine
    // of the goal. The test takes no moves away and gives nothing up: after that one move the
    // dialog for the next try has to open by itself.
    LevelView level = View("R R G R / # # # # / B G # P");
    level.Goals = {{GoalType::Red, 9}};
    Begin(5, level);
    GameBook book(backend, between);
    book.WithLevels = true;
    StartLevel();
    Move();
    ASSERT_TRUE(Engine::RunUntil([] { return Display().RetryLevelDialog->Opened; }, 20));
    Engine::RunFor(3);
}

// Whatever the player looks at: one step back, and the game goes on from there.
TEST_F(WaysTest, TheBackKeyAlwaysKnowsWhereToGo) {
    LevelView level = EasyLevel();
    level.Goals = {{GoalType::Red, 500}};
    Begin(40, level);
    Player::Instance.PowerAmount = {1, 1, 1};
    std::string text;
    // Puts into words what stands on the screen: the scene, each open dialog, the panels and the
    // banner that are known by being active, a tool in hand and the open menu. A board with shears
    // in hand would read "Match3, a tool".
    auto where = [] {
        std::string things = Scenes::ActiveName();
        for (const Dialog* dialog : Scenes::All<Dialog>())
            if (dialog->Opened)
                things += ", " + dialog->Object().Name;
        // Outside a level there is neither game nor interface, and Display() and Level() may not
        // be used, so all that belongs to the board is asked for behind this test.
        if (Match3Game::Instance && Match3UI::Instance) {
            for (const SceneObject* object :
                 {&Display().LevelEndDialog->Object(), &Display().BoosterUnlockDialog->Object(),
                  &Display().LevelStartDialog->Object(), Display().NoLivesBanner.Get()})
                things += object->IsActive() ? ", " + object->Name : "";
            if (Level().Tools->SelectedPowerup != Tools::None)
                things += ", a tool";
            if (Display().MenuButtons->ExitButton->Object().IsActive())
                things += ", the menu";
        }
        return things + (IsBackKeyBlocked() ? " (blocked)" : "");
    };
    // Writes one line: the moment, what stood there before Escape, and what stands there after the
    // given time. A short time is used where the next step must catch the game before it has moved
    // on.
    auto back = [&](const char* moment, double seconds = 1) {
        text += Format("{0}: {1} -> ", moment, where());
        Input::PressKey(Key::Escape);
        Engine::RunFor(seconds);
        text += where() + "\n";
    };
    OpenStartDialog();
    back("before the level");
    OpenStartDialog();
    Press("LEVEL/START/PLAY");
    Engine::RunFor(0.5);
    back("on the way", 0.3);
    AwaitBoard();
    back("nothing has happened yet");
    back("the question", 0.6);
    Tap(*Display().MenuButtons->ToggleButton);
    Engine::RunFor(0.6);
    back("the menu");
    back("the question", 0.6);
    Tap(*Display().PowerUpsGUI->Buttons[0]);
    Engine::RunFor(0.6);
    back("shears in the hand");
    Player::NeedsItem("power_2");
    Engine::RunFor(1);
    back("the shop for tools");
    Move();
    // Only 0.2 seconds after a move the pieces are still falling. The key has to bring up the
    // question even then, because the step after it presses a button of that question.
    Engine::RunFor(0.2);
    back("while pieces fall", 0.6);
    Press("LEVEL/LEAVE/LEAVE");
    Engine::RunFor(1);
    back("what is at stake", 0.6);
    back("the question", 4);
    Level().Level->AmountOfMoves.ReduceValues(Level().MovesLeft());
    Engine::RunFor(4);
    back("out of moves");
    back("the offer was put away");
    back("the question");
    Level().Visit->GiveUp();
    Engine::RunFor(3);
    back("lost", 4);

    for (bool hasFinale : {false, true}) {
        Begin(hasFinale ? 27 : 1);
        StartLevel();
        Move();
        Engine::RunFor(3);
        Level().Visit->WinLevel();
        Engine::RunFor(0.5);
        back(hasFinale ? "the finale" : "won");
        ASSERT_TRUE(Engine::RunUntil([] { return Display().LevelEndDialog->Object().IsActive(); }, 60));
        Engine::RunFor(2.5);
        back("the prize", 2);
        // A new tool is shown only after some levels. Where there is none, the game has already
        // left the board after the prize, and a further Escape would belong to the world.
        if (Scenes::ActiveName() == "Match3")
            back("a new tool", 3);
    }

    // Nobody can pass by its chest.
    WinTheSecondInARow();
    Press("LEVEL/WON/CONTINUE");
    for (const char* moment : {"an event pays", "its chest", "it opens", "what was in it", "on we go"}) {
        back(moment);
        // Escape alone doesn't lead through the chest. A tap in the middle of the window after
        // each attempt takes the player one step on, and the text shows what the key did at each
        // of them.
        Input::Tap(Stages::WindowSize() * 0.5f);
    }
    ReachWorld();

    // Whoever tries a level in the editor loses nothing, and is warned of nothing.
    Scenes::Register("Editor", [] { Scenes::AddRoot("Editor"); });
    Begin(40);
    // Plays a trial of the level from the editor up to its first move. It is called twice, because
    // each trial ends by leaving for the Editor scene, which is registered above as a bare root so
    // that there is somewhere to go.
    auto tryLevel = [&] {
        Player::Instance.EditorLevel =
            std::make_shared<LevelViewEditor>(LevelViewEditor{.id = "trial", .definition = level});
        SceneChange::Instance->LoadScene("Match3", true);
        AwaitBoard();
        Move();
        Engine::RunFor(4);
    };
    tryLevel();
    back("a trial", 3);
    tryLevel();
    Level().Level->AmountOfMoves.ReduceValues(Level().MovesLeft());
    Engine::RunFor(4);
    Press("Close");
    Engine::RunFor(4);
    back("a trial is lost", 4);
    // The whole way is compared at once with the text that was kept, so a step that leads
    // elsewhere shows together with the steps that it changes after it.
    CompareWithKept("screens", text);
}

// Whoever has won sees the prize go, and Nora with it; whoever doesn't play now the window and its badges.
TEST_F(WaysTest, APrizeIsPutAway) {
    Film film{0.1, Film::Tells::Interface};
    // The level at which the rake is unlocked is taken from the game's values, so the test follows
    // when that number is changed.
    Begin(GameValues::Instance().PowerUnlockLevels[Tools::Rake]);
    StartLevel();
    // A tool in hand and goals marked as complete are set before the win, so that the check below
    // can show that no hint is left standing over a finished board.
    Level().Tools->SelectPowerUp(Tools::Shears);
    Level().Board().Attempt->AllGoalsCompleted = true;
    Level().Visit->WinLevel();
    EXPECT_FALSE(Level().Advice->ActiveHint()) << "there is nothing left to do";
    ASSERT_TRUE(Engine::RunUntil([] { return Display().LevelEndDialog->Object().IsActive(); }, 60));
    Engine::RunFor(3);
    film.Cut("on");
    Press("LEVEL/WON/CONTINUE");
    film.Roll(0.5);
    OpenStartDialog();
    film.Cut("not now");
    Press("Close");
    film.Roll(0.5);
}

// The second win in a row at the first try has a chest.
TEST_F(WaysTest, AnEventPaysAtTheEndOfALevel) {
    Film film{1, Film::Tells::Interface};
    WinTheSecondInARow();
    ShowScreen("won");
    film.Cut("a chest is full");
    Press("LEVEL/WON/CONTINUE");
    film.Roll(1);
    ShowScreen("on");
    film.Roll(3);
}

// A tablet, a phone, and a phone held upright.
TEST_F(WaysTest, EachScreenHasRoomForAll) {
    Film film{2.5, Film::Tells::Interface};
    Begin(30);
    EngineOptions options = Engine::Options();
    for (auto [width, height] : {std::pair(1024, 768), {1560, 720}, {540, 960}}) {
        options.Width = width;
        options.Height = height;
        // The window is opened before the level starts, so that the board and the dialogs are laid
        // out for this size from the beginning and not moved there afterwards.
        Stages::OpenWindow(options);
        StartLevel();
        Engine::RunFor(1);
        film.Cut(Format("{0} x {1}, the place behind the board {2}%", width, height,
                        int(Level().WeatherControl->Object().LocalScale().X * 100)));
        Match3GameData::Stats->Fails = 1;
        Display().OfferMoves();
        film.Roll(2.5);
        ExpectTheBoardBesideTheOffer(Format("{0} x {1}", width, height));
        Level().Visit->WinLevel();
        ASSERT_TRUE(Engine::RunUntil([] { return Display().LevelEndDialog->Object().IsActive(); }, 60));
        film.Cut("won");
        film.Roll(2.5);
        StartLevel();
        Move();
        Engine::RunFor(3);
        Level().Visit->GiveUp();
        ASSERT_TRUE(Engine::RunUntil([] { return Display().RetryLevelDialog->Opened; }, 10));
        film.Cut("lost");
        film.Roll(2.5);
    }
    // The last window was 540 x 960, so this one is 960 x 540. No new level is started: the dialog
    // of the lost try is open and has to find its place in the turned window.
    std::swap(options.Width, options.Height);
    Stages::OpenWindow(options);
    film.Cut("the phone is turned");
    film.Roll(2.5);
}

// Whoever turns the phone finds the offer, and what asks whether to give up, beside the board again.
TEST_F(WaysTest, TheOfferOfMovesTurnsWithThePhone) {
    LevelView wide = View("Entry+R Entry+G Entry+B Entry+G Entry+P Entry+R Entry+G Entry+B / G B R P B G B R / "
                          "B R G R P B R G / R G B P G R G B");
    wide.Id = "wide";
    wide.AmountOfMoves = 12;
    wide.Goals = {{GoalType::Red, 6}};
    Begin(30, wide);
    StartLevel();
    Display().MenuButtons->OnToggleClick();
    Engine::RunFor(1);
    EXPECT_TRUE(Display().MenuButtons->ExitButton->Object().IsActive());
    Match3GameData::Stats->Fails = 1;
    Display().OfferMoves();
    Engine::RunFor(2);
    // The menu was opened above and nobody closed it, so the offer itself has to have done that.
    EXPECT_FALSE(Display().MenuButtons->ExitButton->Object().IsActive());
    // Putting the offer away leads to the question whether to give up, and that has to stand
    // exactly where the offer stood.
    Press("Close");
    Engine::RunFor(1);
    // Both are references to the live rectangles, so the loop below reads where the panels are
    // after each change of the window and not where they were here.
    const UiRect& offer = *Display().OutOfMovesDialog->Object().FindChild("Panel")->Rect();
    const UiRect& warning = *Display().DontGiveUpNowDialog->Object().FindChild("Panel")->Rect();
    EXPECT_EQ(warning.AnchoredPosition(), offer.AnchoredPosition());
    EngineOptions options = Engine::Options();
    // Goes from wide to upright, from one upright size to another, and back to the first window,
    // so a place that was worked out only once would be found out. Beside the board the question
    // shares the offer's place; in the upright windows it has no offset at all.
    for (auto [width, height, beside] : {std::tuple(1560, 720, true),
                                         {1024, 768, true},
                                         {540, 960, false},
                                         {540, 1000, false},
                                         {1560, 720, true}}) {
        options.Width = width;
        options.Height = height;
        Stages::OpenWindow(options);
        Engine::RunFor(1);
        const std::string window = Format("{0} x {1}", width, height);
        ExpectTheBoardBesideTheOffer(window);
        EXPECT_EQ(warning.AnchoredPosition(), beside ? offer.AnchoredPosition() : Vec2()) << window;
        EXPECT_FALSE(Display().DontGiveUpNowDialog->Character->Object().IsActiveInScene())
            << window << ": Nora stands before the board";
    }
}

// Each then stands as if it had been opened there.
TEST_F(WaysTest, EachDialogTurnsWithThePhone) {
    // Opens a window of the wanted shape and gives the interface a second to arrange itself.
    auto hold = [](bool upright) {
        EngineOptions options = Engine::Options();
        options.Width = upright ? 540 : 1560;
        options.Height = upright ? 960 : 720;
        Stages::OpenWindow(options);
        Engine::RunFor(1);
    };
    // For each shape the dialogs are first opened in that very window and what is drawn is kept.
    // Then they are opened in the other shape and turned. For upright the second round holds the
    // phone wide, opens, and turns it upright; the result has to equal the first.
    for (bool upright : {false, true}) {
        std::map<std::string, std::string> drawn;
        for (bool turns : {false, true}) {
            Begin(40);
            StartLevel();
            Move();
            Engine::RunFor(4);
            for (const DialogCase& c : AllDialogs) {
                hold(upright != turns);
                c.open();
                Engine::RunFor(1);
                hold(upright);
                // The camera's place goes into the text, so the board has to come to rest at the
                // same spot as well, not just the dialog.
                const Vec3 board = Camera::Main()->Object().Position();
                const std::string now = DrawnBelow(
                    Format("{0}, {1} {2}", c.name, Tenth(board.X), Tenth(board.Y)), Display().Object());
                // In the first round the entry is new and is compared with itself. In the second
                // try_emplace leaves the kept text as it is and returns it, so the turned dialog
                // is measured against the one opened in place.
                EXPECT_EQ(drawn.try_emplace(c.name, now).first->second, now);
                Input::PressKey(Key::Escape);
                Engine::RunFor(1);
            }
        }
    }
}

TEST_F(WaysTest, TheBoardStaysHiddenAfterAWinWhenThePhoneTurns) {
    Begin(30);
    StartLevel();
    Level().Visit->WinLevel();
    ASSERT_TRUE(Engine::RunUntil([] { return Display().LevelEndDialog->Object().IsActive(); }, 60));
    // The cover in front of the board shows the same picture as the background behind it, which is
    // why a gap in it would let the pieces be seen.
    EXPECT_EQ(Display().BackgroundFadeIn->Picture, Level().WeatherControl->BackgroundImage->Picture);
    EngineOptions options = Engine::Options();
    for (auto [width, height] : {std::pair(540, 960), {1560, 720}}) {
        options.Width = width;
        options.Height = height;
        Stages::OpenWindow(options);
        Engine::RunFor(0.1);
        const UiRect& place = *Display().BackgroundFadeIn->Object().Rect();
        // Two opposite corners are tested, one pixel inside the window: (1, 1) and (539, 959) for
        // the upright phone. A rectangle that holds both covers all that lies between them.
        EXPECT_TRUE(place.Contains({1, 1}) && place.Contains({float(width) - 1, float(height) - 1}))
            << width << " x " << height;
    }
}

// A small screen makes the window smaller: that isn't one that is still popping up.
TEST_F(WaysTest, WhoeverTriesTheGameGetsOnInAnyWindow) {
    Begin(30);
    EngineOptions options = Engine::Options();
    options.Width = 540;
    options.Height = 960;
    Stages::OpenWindow(options);
    StartLevel();
    Display().OfferMoves();
    Engine::RunFor(2);
    // The tap has to succeed in the narrow window, two seconds after the offer came up; if the
    // smaller size were taken for a dialog still growing, the button would be passed over. The
    // same is asked of the dialog after the win, which may take its time to appear.
    EXPECT_TRUE(AutoPlayer::TapButton("Close"));
    Level().Visit->WinLevel();
    EXPECT_TRUE(TapWhenThere("LEVEL/WON/CONTINUE"));
}
