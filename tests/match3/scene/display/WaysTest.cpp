#include "tests/match3/scene/Film.h"
#include "tests/match3/scene/display/LevelGameTest.h"

#include "kit/InputLocks.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/dialogs/NavigationManager.h"
#include "match3/scene/display/bars/Match3UIPowerUp.h"
#include "match3/scene/display/bars/PowerUpsGUI.h"
#include "match3/scene/display/dialogs/DontGiveUpNowDialog.h"
#include "match3/scene/display/dialogs/LeavingAlreadyDialog.h"
#include "match3/scene/display/dialogs/LevelEndDialog.h"
#include "match3/scene/display/dialogs/OutOfMovesDialog.h"
#include "match3/scene/display/dialogs/StartLevelBoosterButton.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/MoveAdvice.h"
#include "match3/scene/play/Tools.h"
#include "match3/scene/play/moves/MoveService.h"
#include "platform/Input.h"

using namespace ORVO;
using namespace ORVO::Match3;

// Whole ways through a level: what stands on the screen, what is heard, and what the player has.
class WaysTest : public LevelGameTest {
protected:
    WaysTest() {
        Planned<LiveOpsEvent> event;
        event.Id = 1;
        event.EventType = LiveOpsEventType::FirstTry;
        event.Tiers = {{2, {{ResourceType::Currency, "CN", 50}}}};
        event.Returns = {14, 3, 336};
        EventCalendar calendar;
        calendar.Events = {event};
        std::ofstream(folder / "assets/data/Events.json") << ToJson(calendar).Dump();
    }

    // The backend knows neither of the player's level nor of the coins.
    void TearDown() override { backendLog.clear(); }

    // An ordinary player, who knows it all.
    void Begin(int level, LevelView view = EasyLevel()) {
        view.ColorBoosterNeeded = 100;
        LevelGameTest::Begin(view);
        LevelVisit::Random.Reseed(1);
        Player& player = Player::Instance;
        player.CurrentLevel = player.BoosterDoubleTapLastLevel = level;
        player.TutorialTags = {"booster_use_0",    "booster_use_1",    "booster_use_2", "firefly_charge",
                               "power_2_unlocked", "power_3_unlocked", "firefly",       "booster4",
                               "shuffle_skill",    "invalid_move"};
    }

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
    void Look(const std::string& moment, double seconds = 1) {
        film.Roll(seconds);
        film.Note("== " + moment + ": " + Goods());
        ShowScreen(moment);
    }
    void Press(const char* button) { ASSERT_TRUE(AutoPlayer::TapButton(button)) << button; }
    static void Tap(const Component& button) { ASSERT_TRUE(AutoPlayer::Tap(&button.Object())); }
    static void Move() {
        const ScoreMove& move = Level().Advice->PossibleMatches.front();
        EXPECT_TRUE(MoveService::AttemptToMakeMove(Level(), *Level().Board().Grid.At(move.TileFrom->Location),
                                                   *Level().Board().Grid.At(move.TileTo->Location)));
    }
    void AwaitBoard() {
        for (int i = 0; i < 100 && !(Match3Game::Instance && Match3Game::Instance->LevelStarted); ++i)
            film.Roll(0.2);
        film.Roll(1);
    }

    Film film{1, Film::Tells::Sounds};
};

TEST_F(WaysTest, ATryIsLostAndTheNextOneWon) {
    Begin(30);
    Player& player = Player::Instance;
    player.GetCurrentSeason();
    player.StarPassState.Progress = 99999; // its medal would stand in the chest's place
    player.Coins.AddRealAndDisplay(9000);
    player.BoosterAmount = {2, 0, 0};
    player.PowerAmount = {1, 0, 0};
    OpenStartDialog();
    film.Cut("in the house");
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
    Level().SelectTile(*Level().Board().Grid.At(0, 0));
    Look("shears were used", 2);
    Tap(*tools[1]);
    Look("there is no rake");
    Press("Buy");
    Look("rakes are bought", 4);
    Tap(*tools[1]);
    Look("the rake is put back");

    Move();
    Look("a move", 3);
    Input::PressKey(Key::Escape);
    Look("leaving");
    Press("LEVEL/LEAVE/LEAVE");
    Look("what is at stake", 1.5);
    Press("DIALOGS/GIVE_UP/QUIT");
    Look("lost", 3);
    Press("LEVEL/START/PLAY");
    Engine::RunFor(1);
    AwaitBoard();
    Look("the second try");
    Level().Visit->WinLevel();
    Look("won", 12);
    Press("LEVEL/WON/CONTINUE");
    ReachWorld();
    Look("in the house again", 3);
}

// Twice each: the second time shows nothing else than the first, and then the level goes on.
TEST_F(WaysTest, EachDialogOpensAgain) {
    Begin(40);
    Player& player = Player::Instance;
    player.BoosterAmount = {1, 1, 1};
    StartLevel();
    Move();
    Engine::RunFor(4);
    film.Cut("in a level");
    struct Case {
        const char* name;
        void (*open)();
    };
    for (const Case& c : {
             Case{"leaving", [] { Display().AskToLeave(); }},
             {"out of moves", [] { Display().OfferMoves(); }},
             {"giving up", [] { Display().DontGiveUpNowDialog->Warn(); }},
             {"a tool", [] { Player::NeedsItem("power_3"); }},
             {"a booster", [] { Player::NeedsItem("booster_1"); }},
         })
        for (const char* again : {"", ", again"}) {
            SCOPED_TRACE(c.name);
            c.open();
            Look(c.name + std::string(again));
            EXPECT_EQ(NavigationManager::Count(), 1);
            Input::PressKey(Key::Escape);
            film.Roll(1);
            EXPECT_FALSE(Dialogs::AnyOpen());
            EXPECT_FALSE(IsInputBlocked() || IsBackKeyBlocked());
            EXPECT_EQ(NavigationManager::Count(), 0);
            EXPECT_TRUE(Level().CanHaveInput());
        }
}

TEST_F(WaysTest, MovesCostMoreEachTime) {
    LevelView level = EasyLevel();
    level.Goals = {{GoalType::Red, 500}};
    Begin(40, level);
    Player& player = Player::Instance;
    player.Coins.AddRealAndDisplay(20000);
    StartLevel();
    Move();
    Engine::RunFor(4);
    film.Cut("in a level");
    for (int time = 1; time <= 8; ++time) {
        Level().Level->AmountOfMoves.ReduceValues(Level().MovesLeft());
        Look(Format("out of moves, {0}", time), 4);
        ASSERT_TRUE(AutoPlayer::Tap(Display().OutOfMovesDialog->PlayOnButton.Get()));
        Look("played on", 4);
    }
}

TEST_F(WaysTest, LivesGoOneByOne) {
    Begin(5);
    while (Player::Instance.GetRealLives() > 3)
        PlayLevel(false);
    StartLevel();
    film.Cut("in a level");
    for (int lives = 2; lives >= 0; --lives) {
        Move();
        Level().Visit->GiveUp();
        Look(Format("{0} left", lives), lives > 0 ? 3 : 1.5);
        if (lives > 0) {
            Press("LEVEL/START/PLAY");
            Engine::RunFor(1);
            AwaitBoard();
        }
    }
    ReachWorld();
    Look("in the house");

    Player::Instance.Buffs.UnlimitedLives = BackendSession::GetServerTimeMilliseconds() + 3600000;
    StartLevel();
    Move();
    Level().Visit->GiveUp();
    Look("they don't count for an hour", 3);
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
    ASSERT_TRUE(Engine::RunUntil([] { return !Display().LevelEndDialog->AdButton->IsActive(); }, 60));
    flights.Cut("an advert was watched");
    flights.Roll(1.5);
}

// Beside the next try: the life that it has cost, and a kind word about what was missing.
TEST_F(WaysTest, ALostLifeIsSeen) {
    Film comfort{0.3, Film::Tells::Interface};
    for (bool unlimited : {false, true}) {
        Begin(5);
        if (unlimited)
            Player::Instance.Buffs.UnlimitedLives = BackendSession::GetServerTimeMilliseconds() + 3600000;
        StartLevel();
        Move();
        Engine::RunFor(2);
        std::vector<Goal>& goals = Level().Board().Goals;
        goals[0].Collected = goals[0].Needed + 2; // the last one brought more
        goals[1].Collected = goals[1].Needed - 1;
        Level().Visit->GiveUp();
        ASSERT_TRUE(Engine::RunUntil([] { return Display().RetryLevelDialog->Opened; }, 10));
        Engine::RunFor(0.5);
        comfort.Cut(unlimited ? "it costs none" : "it costs one");
        comfort.Roll(2.1);
    }
}
