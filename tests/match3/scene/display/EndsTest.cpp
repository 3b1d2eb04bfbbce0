#include "tests/match3/scene/display/LevelGameTest.h"
#include "tests/seen/Ears.h"

#include "kit/InputLocks.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/dialogs/GenericErrorDialog.h"
#include "kit/dialogs/NavigationManager.h"
#include "kit/rewards/RewardsPresent.h"
#include "kit/tutorials/GameTutorials.h"
#include "match3/scene/display/bars/Match3UIPowerUp.h"
#include "match3/scene/display/bars/PowerUpsGUI.h"
#include "match3/scene/display/dialogs/DontGiveUpNowDialog.h"
#include "match3/scene/display/lessons/Match3Tutorials.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/MoveAdvice.h"
#include "match3/scene/play/Tools.h"
#include "match3/scene/play/Turn.h"
#include "match3/scene/play/moves/MoveService.h"
#include "platform/Input.h"
#include "player/LevelRecords.h"

using namespace ORVO;
using namespace ORVO::Match3;

// Moments that end otherwise than planned.
class EndsTest : public LevelGameTest {
protected:
    void TearDown() override { backendLog.clear(); } // these players stand at levels that it doesn't know of

    static std::string Open() {
        std::string names;
        for (const Dialog* dialog : Scenes::All<Dialog>(true))
            if (dialog->Opened)
                names += (names.empty() ? "" : ", ") + dialog->Object().Name;
        return names;
    }
};

// Whatever the player opens while the last pieces still fall.
TEST_F(EndsTest, ALevelThatEndsClosesWhatLiesAboveIt) {
    enum End { Won, OutOfMoves, Stuck, LastLife };
    struct Case {
        const char* name;
        End end;
        const char* open; // a moment later
    };
    struct Thing {
        const char* name;
        void (*open)();
    };
    for (const Case& c : {Case{"won", Won, ""}, Case{"out of moves", OutOfMoves, "OutOfMovesDialog"},
                          Case{"stuck", Stuck, "StartLevelUI"}, Case{"the last life", LastLife, ""}}) {
        LevelView board = View("R R G R / # # # # / B G # P");
        board.Id = "ends";
        board.AmountOfMoves = c.end == OutOfMoves ? 1 : 9;
        board.Goals = {{GoalType::Red, c.end == Won ? 3 : 60}};
        if (c.end == OutOfMoves) {
            board = EasyLevel();
            board.AmountOfMoves = 1;
            board.Goals = {{GoalType::Red, 500}};
        }
        Begin(board);
        for (const Thing& thing : {
                 Thing{"the question", [] { Display().AskToLeave(); }},
                 {"the warning", [] { Display().DontGiveUpNowDialog->OpenDialog(); }},
                 {"tools", [] { Player::NeedsItem("power_2"); }},
                 {"boosters", [] { Player::NeedsItem("booster_1"); }},
                 {"coins", [] { Player::NeedsCoins("currency_bar"); }},
                 {"tools, and coins for them",
                  [] {
                      Player::NeedsItem("power_2");
                      Player::NeedsCoins("purchase_powerup");
                  }},
                 {"a present",
                  [] {
                      auto& present = RewardsPresent::Small().Copy<RewardsPresent>(&Display().Object());
                      present.Rewards = {{ResourceType::Currency, "CN", 200}};
                      present.Open("", {});
                  }},
             }) {
            SCOPED_TRACE(std::string(c.name) + ", " + thing.name);
            Player& player = Player::Instance;
            player.CurrentLevel = player.BoosterDoubleTapLastLevel = 30;
            player.TutorialTags = {"lessons_until_1000", "power_2_unlocked", "power_3_unlocked",
                                   "firefly_charge"};
            player.CurrentLevelTriesWithoutBooster = 0; // no tip takes the next try's place
            player.Lives.AddRealAndDisplay(5);
            if (c.end == LastLife)
                player.ReduceLives(player.GetRealLives() - 1);
            StartLevel();
            const ScoreMove& move = Level().Advice->PossibleMatches.front();
            ASSERT_TRUE(MoveService::AttemptToMakeMove(Level(),
                                                       *Level().Board().Grid.At(move.TileFrom->Location),
                                                       *Level().Board().Grid.At(move.TileTo->Location)));
            Engine::RunFor(0.1);
            thing.open();
            EXPECT_NE(Open(), "");
            if (c.end == LastLife)
                ReachWorld();
            else
                ASSERT_TRUE(Engine::RunUntil(
                    [] { return Level().Finished || Level().Visit->Leaving != LevelVisit::PlaysOn; }, 20));
            Engine::RunFor(1.2);
            EXPECT_EQ(Open(), c.open);
            EXPECT_EQ(NavigationManager::Count(), *c.open ? 1 : 0);
        }
    }
}

TEST_F(EndsTest, ALevelThatCantBePlayedLeadsHome) {
    for (bool isReadable : {true, false}) {
        LevelView broken = EasyLevel();
        broken.Streams = {{{{1, 1}}}}; // on dry land
        Begin(30, broken);
        OpenStartDialog();
        if (!isReadable)
            for (const auto& file : std::filesystem::directory_iterator(folder / "assets/levels"))
                if (file.path().extension() == ".json")
                    std::ofstream(file.path()) << "nothing";
        ASSERT_TRUE(TapWhenThere("LEVEL/START/PLAY"));
        Engine::RunFor(1);
        ReachWorld();
        Engine::RunFor(2);
        ExpectedErrors = 1 + !isReadable;
        EXPECT_EQ(Open(), "GenericErrorDialog");
        EXPECT_FALSE(IsInputBlocked() || SceneChange::AreDoorsShut());
        EXPECT_TRUE(AutoPlayer::TapButton("DIALOGS/GENERIC_ERROR/BUTTON"));
    }
}

// Servers may send a level as a text, and this one breaks off.
TEST_F(EndsTest, ALevelThatArrivesInPiecesLeadsHome) {
    struct Broken : GameService {
        explicit Broken(GameService& real) : real(real) {}
        CallReply Call(const std::string& endpoint, const Json& arguments,
                       const std::string& ticket) override {
            CallReply reply = real.Call(endpoint, arguments, ticket);
            if (arguments.Dump().find(Calls::LoadLevel::Name) != std::string::npos)
                reply.Result = ToJson(Calls::ExecuteFunction::Answer{
                    .FunctionResult = ToJson(Calls::LoadLevel::Answer{Json("{\"Layout\": [")})});
            return reply;
        }
        void Deliver(const Purchase& purchase) override { real.Deliver(purchase); }
        void FailNext(const std::string& name, const Fault& fault) override { real.FailNext(name, fault); }
        GameService& real;
    };
    Begin(30);
    Broken broken(*backend);
    OpenStartDialog();
    GameBackend::Connect(&broken);
    ASSERT_TRUE(TapWhenThere("LEVEL/START/PLAY"));
    Engine::RunFor(1);
    GameBackend::Connect(backend.get());
    ReachWorld();
    Engine::RunFor(2);
    ExpectedErrors = 1;
    EXPECT_EQ(Open(), "GenericErrorDialog");
    EXPECT_FALSE(IsInputBlocked() || SceneChange::AreDoorsShut());
}

// Testers look at one in the middle of a game, which then goes on with its own.
TEST_F(EndsTest, ALevelThatWasOnlyLentIsGivenBack) {
    Begin(30);
    for (auto leave : {+[] { Level().Visit->EndLevel(); }, +[] { Display().AskToLeave(); },
                       +[] {
                           Level().Visit->WinLevel();
                           EXPECT_TRUE(TapWhenThere("LEVEL/WON/CONTINUE"));
                       }}) {
        Player::Instance.EditorLevel =
            std::make_shared<LevelViewEditor>(LevelViewEditor{.id = "qa_cupcake", .definition = EasyLevel()});
        SceneChange::Instance->LoadScene("Match3", true);
        ASSERT_TRUE(Engine::RunUntil(
            [] { return Match3Game::Instance && Level().Level && Level().LevelStarted; }, 30));
        leave();
        ReachWorld();
        EXPECT_FALSE(Player::Instance.EditorLevel);
    }
}

TEST_F(EndsTest, ATestedLevelLeadsBackToTheEditor) {
    Scenes::Register("Editor", [] { Scenes::AddRoot<Camera>("Editor"); });
    Begin(30);
    for (bool wins : {true, false}) {
        Player::Instance.EditorLevel =
            std::make_shared<LevelViewEditor>(LevelViewEditor{.id = "test", .definition = EasyLevel()});
        SceneChange::Instance->LoadScene("Match3", true);
        ASSERT_TRUE(Engine::RunUntil(
            [] { return Match3Game::Instance && Level().Level && Level().LevelStarted; }, 30));
        if (wins) {
            Level().Visit->WinLevel();
            EXPECT_TRUE(TapWhenThere("LEVEL/WON/CONTINUE"));
        } else
            Level().Visit->EndLevel();
        ASSERT_TRUE(Engine::RunUntil([] { return Scenes::ActiveName() == "Editor"; }, 30));
        Engine::RunFor(2);
        EXPECT_FALSE(SceneChange::AreDoorsShut());
    }
    LevelView broken = EasyLevel();
    broken.Streams = {{{{1, 1}}}}; // on dry land
    Player::Instance.EditorLevel =
        std::make_shared<LevelViewEditor>(LevelViewEditor{.id = "test", .definition = broken});
    SceneChange::Instance->LoadScene("Match3", true);
    EXPECT_TRUE(Engine::RunUntil([] { return !Player::Instance.EditorLevel->error.empty(); }, 5))
        << "the designer wants to know why";
    Engine::RunFor(2);
    EXPECT_EQ(Scenes::ActiveName(), "Editor");
    ExpectedErrors = 1;
}

TEST_F(EndsTest, WhoLosesNoLifeIsNotWarnedOfIt) {
    for (bool unlimited : {true, false}) {
        Begin(30);
        StartLevel();
        if (unlimited)
            Player::Instance.Buffs.UnlimitedLives = BackendSession::GetServerTimeMilliseconds() + 3600000;
        Level().Visit->StartLevel();
        Level().Visit->GiveUp();
        ASSERT_TRUE(Engine::RunUntil([] { return Level().Finished; }, 5));
        EXPECT_NE(Player::Instance.HasSeenTutorial(LevelVisit::LifeLostTag), unlimited);
    }
}

TEST_F(EndsTest, TheGameThatPlaysItselfWaitsForDialogs) {
    Begin(30);
    StartLevel();
    const int moves = Level().MovesLeft();
    GenericErrorDialog::Tell("LEVEL/DAMAGED");
    MoveAdvice::AutoPlay = true;
    Level().Advice->CalculateAutoMove();
    Engine::RunFor(3);
    EXPECT_EQ(Level().MovesLeft(), moves);
    EXPECT_TRUE(AutoPlayer::TapButton("DIALOGS/GENERIC_ERROR/BUTTON"));
    EXPECT_TRUE(Engine::RunUntil([moves] { return Level().MovesLeft() < moves; }, 5));
}

// The last win may still be on its way to the backend, which then has another level for the player.
TEST_F(EndsTest, ALevelWaitsUntilTheBackendKnowsThePlayer) {
    Begin(30);
    OpenStartDialog();
    BackendSession::Synced = false;
    ASSERT_TRUE(TapWhenThere("LEVEL/START/PLAY"));
    Engine::RunFor(4);
    ASSERT_TRUE(Match3Game::Instance);
    EXPECT_FALSE(Level().Level);
    Player::Instance.CurrentLevel = 31;
    BackendSession::Synced = true;
    EXPECT_TRUE(Engine::RunUntil([] { return Level().LevelStarted; }, 30));
    EXPECT_EQ(Level().Visit->CurrentLevel, 31);
}

TEST_F(EndsTest, TheFirstFirefliesComeOneAtATime) {
    Begin(30);
    StartLevel();
    for (bool isKnown : {true, false}) {
        const int before = Level().QueuedFireFlies();
        if (!isKnown)
            std::erase(Player::Instance.TutorialTags, "firefly");
        for (int i = 0; i < 2; ++i)
            Level().AddSpawnFireFlies();
        EXPECT_EQ(Level().QueuedFireFlies() - before, isKnown ? 2 : 0) << "one is due already";
    }
}

// It would be gone for nothing.
TEST_F(EndsTest, NoToolIsTakenAsTheLevelEnds) {
    Begin(30);
    StartLevel();
    Engine::RunFor(1);
    Player::Instance.PowerAmount = {3, 3, 3};
    auto isTaken = [] {
        Display().PowerUpsGUI->Buttons[0]->OnPowerClick();
        const bool taken = Level().Tools->SelectedPowerup != Tools::None;
        Level().Tools->SelectPowerUp(Tools::None);
        return taken;
    };
    const int moves = Level().MovesLeft();
    Level().Level->AmountOfMoves.ReduceValues(moves);
    Ears ears;
    EXPECT_FALSE(isTaken()) << "the last move plays out";
    const std::vector<Ears::Sound> heard = ears.Listen();
    EXPECT_TRUE(heard.size() == 1 && heard[0].Name == "tools/put-back");
    Level().Level->AmountOfMoves.AddRealAndDisplay(moves);
    Level().Visit->Leaving = LevelVisit::Offered;
    EXPECT_FALSE(isTaken()) << "more moves are offered";
    Level().Visit->Leaving = LevelVisit::PlaysOn;
    Level().Board().Attempt->AllGoalsCompleted = true;
    EXPECT_FALSE(isTaken()) << "it is won";
    Level().Board().Attempt->AllGoalsCompleted = false;
    EXPECT_TRUE(isTaken());
    Engine::RunFor(1);
    for (int tap : {1, 2}) {
        Display().PowerUpsGUI->Buttons[0]->OnPowerClick();
        Engine::RunFor(0.1);
        EXPECT_EQ(Level().Tools->SelectedPowerup, Tools::Shears) << "tap " << tap << " of a hasty finger";
    }
    Level().Tools->SelectPowerUp(Tools::None);
    for (int tool : {Tools::Glove, Tools::Shears}) {
        Engine::RunFor(1);
        Display().PowerUpsGUI->Buttons[std::size_t(tool)]->OnPowerClick();
    }
    EXPECT_EQ(Level().Tools->SelectedPowerup, Tools::Glove) << "one at a time";
}

// Interrupted, it comes again; answered, never.
TEST_F(EndsTest, ALessonIsLearnedWhenItWasAnswered) {
    std::filesystem::copy("assets/levels", folder / "assets/levels",
                          std::filesystem::copy_options::overwrite_existing |
                              std::filesystem::copy_options::recursive);
    auto speaks = [] {
        return Match3Tutorials::Instance->ShowingTutorial() || GameTutorials::Instance->IsShowingTutorial();
    };
    struct Case {
        int level;
        const char *first, *rest; // what is told, and what is left of it after the first answer
    };
    for (const Case& c : {Case{1, "LEVEL1_1 LEVEL1_2 ", "LEVEL1_2 "},
                          {2, "LEVEL2_1 LEVEL2_2 ", "LEVEL2_1 LEVEL2_2 "},
                          {4, "LEVEL4_1 ", ""},
                          {7, "LEVEL7 LEVEL7_2 ", "LEVEL7 LEVEL7_2 "},
                          {11, "LEVEL11_1 ", ""}}) {
        SCOPED_TRACE(c.level);
        KillAndRestart();
        LogIn();
        Player& player = Player::Instance;
        player.CurrentLevel = player.BoosterDoubleTapLastLevel = c.level;
        player.TutorialTags = {"booster_use_0", "booster_use_1", "booster_use_2"};
        // Answers so many of them, and says what was heard.
        auto follow = [&](int answers) {
            std::string said;
            for (int quiet = 0; quiet < 3;) {
                Engine::RunFor(1);
                if (!speaks()) {
                    ++quiet;
                    continue;
                }
                quiet = 0;
                for (const TutorialLayer* layer : {(const TutorialLayer*)Match3Tutorials::Instance.Get(),
                                                   (const TutorialLayer*)GameTutorials::Instance.Get()})
                    if (layer->TextDialog->Object().IsActive()) {
                        std::string term = layer->TutorialTextLocalizer->Term();
                        term = term.substr(term.find("LEVEL")) + " ";
                        if (!said.ends_with(term))
                            said += term;
                    }
                if (answers-- <= 0)
                    break;
                Match3Tutorials::Instance->PlayAlong();
                Engine::RunFor(1.5);
            }
            return said;
        };
        StartLevel();
        const std::string begins = follow(0);
        StartLevel(); // the game was closed there
        EXPECT_EQ(follow(1).substr(0, begins.size()), begins);
        Level().Visit->GiveUp();
        Engine::RunFor(1);
        StartLevel();
        EXPECT_EQ(follow(9), c.rest) << "after the first answer";
        StartLevel();
        EXPECT_EQ(follow(9), "") << "all is known";
    }
}
