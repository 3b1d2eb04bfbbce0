/*
 * Drives the developers' menu over the running game with keys, clicks and fingers, and compares
 * what the game, the screen and the stored account then say. CheatsTest puts one known board into
 * the level files, starts the game and waits until the player's data has come. On top of it,
 * EachCheat tries the entries one at a time and writes down what changed, and CheatsStorm presses
 * them at random while scenes load. SkinsTest checks the shipped looks without the whole game.
 * Static state such as the time scale, remote content and served hosts outlives a scene, so tests
 * that change it put it back.
 */
#include "tests/Content.h"
#include "tests/Drawn.h"
#include "tests/KeptText.h"
#include "tests/backend/AccountBook.h"
#include "tests/match3/model/Board.h"
#include "tests/seen/Look.h"
#include "tests/session/GameTest.h"
#include "tests/session/Weather.h"

#include "backend/Assets.h"
#include "backend/levels/LevelService.h"
#include "base/ReadFile.h"
#include "developer/AutoPlayStory.h"
#include "developer/CheatTree.h"
#include "developer/Cheats.h"
#include "developer/RewardsTest.h"
#include "editor/grid/LevelSettings.h"
#include "editor/service/LevelMappingNetworkService.h"
#include "events/LiveOpsEventStatusBadge.h"
#include "events/LiveOpsEventsBadgesPanel.h"
#include "game/AutoPlayer.h"
#include "game/DeveloperScenes.h"
#include "game/EditorScene.h"
#include "game/Game.h"
#include "game/OrdinaryPlayer.h"
#include "game/WelcomeScreen.h"
#include "kit/InputLocks.h"
#include "kit/SceneChange.h"
#include "kit/SkinsService.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/dialogs/ConnectionErrorDialog.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/tutorials/GameTutorials.h"
#include "match3/model/GridCopy.h"
#include "match3/model/MoveRanking.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/bars/Match3UIPowerUp.h"
#include "match3/scene/display/bars/MenuButtons.h"
#include "match3/scene/display/bars/PowerUpsGUI.h"
#include "match3/scene/display/dialogs/OutOfMovesDialog.h"
#include "match3/scene/display/dialogs/StartLevelUI.h"
#include "match3/scene/pieces/board/Match3TileGrid.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/play/ExtraMoves.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/MoveAdvice.h"
#include "match3/scene/play/Turn.h"
#include "match3/scene/play/moves/MoveService.h"
#include "platform/Animator.h"
#include "platform/Controls.h"
#include "platform/Files.h"
#include "platform/Localisation.h"
#include "platform/drawing/DrawList.h"
#include "platform/services/RemoteContent.h"
#include "player/LevelRecords.h"
#include "player/title/Catalog.h"
#include "session/CurrentTitle.h"
#include "session/services/NotificationManager.h"
#include "world/BottomBar.h"
#include "world/WorldUI.h"
#include "world/objects/WeatherControl.h"

#include <fstream>

using namespace ORVO;
using namespace ORVO::Match3;

// The whole game with the developers' menu over it. CHEAT_PICTURES=folder takes pictures.
class CheatsTest : public GameTest {
protected:
    CheatsTest() {
        EngineOptions options = PictureOptions("CHEAT_PICTURES");
        // The engine takes its options when it opens, so the one that is open already has to go
        // first.
        Engine::Close();
        Engine::Open(options);
        // Six rows of five cells hold 30 pieces, so a goal of 90 red ones isn't reached by the few
        // moves a test makes, and the level stays open until a cheat ends it.
        LevelView level =
            View("Entry+R Entry+G Entry+B Entry+G Entry+P / G B R P B / B R G R P / R G B P G / "
                 "P B G R B / R G B P G");
        level.Id = "test";
        level.AmountOfMoves = 20;
        level.Goals = {{GoalType::Red, 90}};
        // Done before the game starts. Whichever level a test goes to, it finds the same pieces,
        // moves and goal.
        for (const auto& file : std::filesystem::directory_iterator(folder / "assets/levels"))
            if (file.path().extension() == ".json")
                std::ofstream(file.path()) << ToJson(level).Dump();
        Game::Start({});
        Cheats::Begin();
        StartProcess();
        Player::GetLocalSaveData().AcceptedPrivacyPolicy = true;
        Player::GetSettings() = {};
        Scenes::Load("Welcome");
        Engine::RunUntil([] { return BackendSession::Synced; }, 20);
        Engine::RunFor(2);
    }

    static void Press(Key key) {
        Input::PressKey(key);
        Frames(2);
    }
    // Clicks through the menu, as its buttons say.
    static void Choose(std::initializer_list<const char*> way) {
        // The assertion leaves this function alone: after a missing button the calling test goes
        // on with its next line, so a later failure may only follow from the first.
        for (const char* label : way) {
            ASSERT_TRUE(AutoPlayer::TapButton(label)) << label;
            Frames(3);
        }
    }
    static std::vector<std::string> Column(int column) {
        std::vector<std::string> labels;
        SceneObject& menu = *Cheats::Instance->Object().FindChild("Menu");
        // The column is the button's place divided by its width, cut to a whole number: 410 with a
        // width of 200 gives 2. The labels keep the order of the children, so comparing a column
        // also checks the order of its entries.
        for (SceneObject* button : menu.Children())
            if (int(button->Rect()->AnchoredPosition().X / button->Rect()->Size().X) == column)
                labels.push_back(button->Name);
        return labels;
    }
    static bool SaysThatItIsOver() {
        for (const Label* label : Scenes::All<Label>())
            if (label->Text() == "End game sequence complete!" && label->Object().IsActiveInScene())
                return true;
        return false;
    }
    static Match3Game& Level() { return *Match3Game::Instance; }
    // Polled while scenes come and go, so it asks for the instance before it looks at the level.
    static bool CanMove() {
        return Match3Game::Instance && Level().LevelStarted && Level().CanHaveInput() &&
               Level().Turn->IsPlayers();
    }
};

TEST_F(CheatsTest, ActsOnTheRunningLevel) {
    Press(Key::C);
    EXPECT_EQ(Column(0), (std::vector<std::string>{"Game >", "Player >", "Editor >", "QA >", "Close"}));
    Choose({"Player >", "Add Coins"});
    // The stored account is the measure here: the 10000 are on top of it, so the cheat has changed
    // the player in the game and not what is stored.
    EXPECT_EQ(Player::Instance.Coins.GetRealValue(), 10000 + Stored().Coins.GetRealValue());
    Choose({"Unlimited >", "Unlim Lives", "Unlim Boost3"});
    const auto& buffs = Player::Instance.Buffs;
    const std::int64_t minute = 60000, now = BackendSession::GetServerTimeMilliseconds();
    // These are points in time in milliseconds, 240 and 30 minutes from now. A minute of tolerance
    // covers the time that the clicks take. Boosters count from 0, so number 2 is the one the menu
    // calls Boost3.
    EXPECT_NEAR(double(buffs.UnlimitedLives - now), double(240 * minute), double(minute));
    EXPECT_NEAR(double(buffs.UnlimitedBooster(2) - now), double(30 * minute), double(minute));

    Player::Instance.BoosterDoubleTapLastLevel = 9; // nobody needs to be told how
    // Page up goes to the level after the current one, so this leads to level 10.
    Player::Instance.SetCurrentLevel(9);
    Press(Key::PageUp); // from anywhere
    ASSERT_TRUE(Engine::RunUntil([] { return CanMove(); }, 30));
    EXPECT_EQ(Level().Visit->CurrentLevel, 10);
    EXPECT_EQ(NavigationManager::Count(), 1) << "a press is still meant for the menu";
    EXPECT_EQ(Column(0),
              (std::vector<std::string>{"Match3 >", "Game >", "Player >", "Editor >", "QA >", "Close"}));
    Choose({"Match3 >", "Debugging >", "Current Block", "Previous >"});
    Engine::RunFor(0.2);
    Engine::Shoot("menu");
    Engine::Frame();

    int moves = Level().MovesLeft();
    Choose({"Add moves"});
    EXPECT_EQ(Level().MovesLeft(), moves + 5);

    // A booster under the pointer goes off, and the board comes back.
    Choose({"Close"});
    EXPECT_EQ(NavigationManager::Count(), 0) << "the back key is for the level again";
    // There is no break, so the last fitting piece is taken. It must be a plain coloured one
    // without blockers, as the key is about to turn it into a booster.
    TileInternal* tile = nullptr;
    for (TileInternal& each : Level().Board().Grid)
        if (each.HasBlock() && each.GetBlock()->IsColorBlock() && !each.HasBlockers())
            tile = &each;
    ASSERT_TRUE(tile);
    // Kept as a place, because the piece there changes: the booster goes off and is put back
    // later, and the board is asked again each time.
    Point place = tile->Location;
    Input::MoveTo(Level().MainCamera->WorldToScreen(ViewOf(*tile).Object().Position()));
    Press(Key::F2);
    ASSERT_TRUE(Level().Board().Grid.At(place)->GetBlock()->IsBooster());
    Engine::RunFor(1);
    // A booster goes off by a move from its tile to the same tile. It costs one move, so of the
    // five added ones four are left.
    ASSERT_TRUE(MoveService::AttemptToMakeMove(Level(), *tile, *tile));
    ASSERT_TRUE(Engine::RunUntil([] { return CanMove(); }, 30));
    EXPECT_EQ(Level().MovesLeft(), moves + 4);
    // While only one move is allowed, Z takes nothing back and the count stays at four more than
    // at first. Without the limit the same key gives the move back, and the booster returns to its
    // place.
    Level().OnlyMove = {tile, tile}; // a lesson waits for it
    Press(Key::Z);
    EXPECT_EQ(Level().MovesLeft(), moves + 4);
    Level().OnlyMove.reset();
    Press(Key::Z);
    EXPECT_EQ(Level().MovesLeft(), moves + 5);
    EXPECT_TRUE(Level().Board().Grid.At(place)->GetBlock()->IsBooster());

    Press(Key::N);
    EXPECT_EQ(Level().MovesLeft(), 1);
    // A lesson that waits for a press on a power-up is put up on purpose, to see that winning
    // takes it away.
    GameTutorials::Instance->ShowButtonTutorial(Match3UI::Instance->PowerUpsGUI->Buttons[0]->Object(), true);
    Press(Key::C);
    Choose({"Match3 >", "Win Level"});
    EXPECT_TRUE(Level().AllGoalsCompleted());
    EXPECT_EQ(Level().Board().Goals[0].Collected, 90) << "the bar says so, too";
    EXPECT_FALSE(GameTutorials::Instance->IsShowingTutorial()) << "nobody can do any more what it waits for";
    backendLog.clear(); // it has noticed that the level isn't the player's own
}

// On a phone there is no key for it.
TEST_F(CheatsTest, FourFingersOpenTheMenu) {
    // Puts the fingers down one after another, holds them for three frames and lifts them. The
    // answer is whether the menu is open afterwards, not whether this press opened it.
    auto press = [](int fingers) {
        for (int finger = 0; finger < fingers; ++finger)
            Input::Press({300.0f + 100 * float(finger), 700}, finger);
        Frames(3);
        for (int finger = 0; finger < fingers; ++finger)
            Input::Release(finger);
        Frames(3);
        return !Column(0).empty();
    };
    EXPECT_FALSE(press(3));
    EXPECT_TRUE(press(4));
    Choose({"Player >"});
    // Four fingers work as a switch: this press closes the menu and the next one opens it again
    // with its second column still there. The Close button, in contrast, makes it forget the way.
    EXPECT_FALSE(press(4));
    EXPECT_TRUE(press(4));
    EXPECT_FALSE(Column(1).empty()) << "as it was left";
    Choose({"Close"});
    Press(Key::C);
    EXPECT_TRUE(Column(1).empty()) << "whoever has done with it begins anew";
}

TEST_F(CheatsTest, PlaysByItselfFromRestAndTakesMovesBack) {
    Player::Instance.BoosterDoubleTapLastLevel = 9;
    Player::Instance.SetCurrentLevel(9);
    Press(Key::PageUp);
    ASSERT_TRUE(Engine::RunUntil([] { return CanMove(); }, 30));
    int moves = Level().MovesLeft();
    Press(Key::C);
    Choose({"Match3 >", "Auto Play"});
    // Waits for exactly six moves at a moment of rest. The next press on the same entry turns the
    // playing off, so that no seventh move disturbs the counts below.
    EXPECT_TRUE(Engine::RunUntil([&] { return Level().MovesLeft() == moves - 6 && CanMove(); }, 60));
    Choose({"Auto Play"});
    auto isMove = [](const TileInternal& a, const TileInternal& b) {
        return std::ranges::any_of(Level().Advice->PossibleMatches, [&](const ScoreMove& move) {
            return (move.TileFrom == &a && move.TileTo == &b) || (move.TileFrom == &b && move.TileTo == &a);
        });
    };
    // Two neighbours whose exchange matches nothing. The assertion below makes sure of that, since
    // a move that counts would shift the steps back by one.
    TileInternal &first = *Level().Board().Grid.At(0, 0), &second = *Level().Board().Grid.At(0, 1);
    ASSERT_FALSE(isMove(first, second));
    MoveService::AttemptToMakeMove(Level(), first,
                                   second); // which is refused, and leaves nothing to take back
    Engine::RunFor(1);
    // Of 20 moves 14 are left after six. Going back three boards gives 17. Z then has to give 18,
    // the board before that one; if the undone moves were still remembered, it could lead to one
    // of them.
    Choose({"Debugging >", "Previous >", "3 Back"});
    EXPECT_EQ(Level().MovesLeft(), moves - 3);
    Choose({"Close"});
    Engine::RunFor(1);
    Press(Key::Z);
    EXPECT_EQ(Level().MovesLeft(), moves - 2) << "the ones after it are gone";
    Engine::RunFor(1);
    // One move is made, so that there would be something to take back, and then the level is
    // started again.
    const ScoreMove move = Level().Advice->PossibleMatches.front();
    MoveService::AttemptToMakeMove(Level(), *move.TileFrom, *move.TileTo);
    Press(Key::R);
    Engine::RunFor(2);
    ASSERT_TRUE(Engine::RunUntil([] { return CanMove(); }, 30));
    // A number that none of the earlier boards has. If Z brought back a board from the try before,
    // the count would not be 7.
    Level().Level->AmountOfMoves = DisplayInt(7);
    Press(Key::Z);
    EXPECT_EQ(Level().MovesLeft(), 7) << "another try has boards of its own";
    backendLog.clear();
}

TEST_F(CheatsTest, PointsAtTheBestMoveOfABoardAtRest) {
    Player::Instance.BoosterDoubleTapLastLevel = 9;
    Player::Instance.SetCurrentLevel(9);
    Press(Key::PageUp);
    for (int moves = 0; moves < 15; ++moves) {
        ASSERT_TRUE(Engine::RunUntil([] { return CanMove(); }, 30));
        Press(Key::B);
        const ScoreMove* best = Level().Advice->ActiveHint();
        ASSERT_TRUE(best) << moves;
        // The ranking is worked out on a copy while the hint points into the real board, so the
        // ends can be compared by their places and not by their addresses.
        const std::shared_ptr<LevelInternal> copy = GetGridCopy(Level().Board());
        const ScoreMove wanted = GetPossibleMovesAndCalculateScore(*copy, false).front();
        // The two ends may come in either order, as exchanging a with b is the same move as
        // exchanging b with a.
        for (const TileInternal* end : {best->TileFrom, best->TileTo})
            EXPECT_TRUE(end->Location == wanted.TileFrom->Location ||
                        end->Location == wanted.TileTo->Location);
        MoveService::AttemptToMakeMove(Level(), *best->TileFrom, *best->TileTo);
        Frames(10);
        // Ten frames after the move the pieces are still moving. A hint given now would point at
        // tiles whose contents are about to change.
        Press(Key::B);
        EXPECT_FALSE(Level().Advice->ActiveHint()) << "the pieces are on their way";
    }
    ASSERT_TRUE(Engine::RunUntil([] { return CanMove(); }, 30));
    Press(Key::C);
    Choose({"Match3 >", "Shear Hint"});
    Engine::RunFor(0.2);
    EXPECT_EQ(Match3UI::Instance->PowerUpsGUI->Buttons[0]->ButtonAnimator->CurrentState(), "Hint");
    backendLog.clear();
}

// Who plays by itself for "--best" thinks twice before it pays.
TEST_F(CheatsTest, AnOrdinaryPlayerBuysMovesForTheLastPieces) {
    Player& player = Player::Instance;
    player.BoosterDoubleTapLastLevel = 9;
    OrdinaryPlayer::Begin(70);
    const OutOfMovesDialog* dialog = nullptr;
    // How many pieces are missing, how many coins there are beyond the price, and whether it buys.
    // Four missing pieces are too many even with enough coins, one coin too few stops it at three,
    // and the exact price is enough.
    struct Case {
        int Missing, CoinsLeft;
        bool Buys;
    };
    for (const Case& c : {Case{4, 0, false}, {3, -1, false}, {3, 0, true}}) {
        player.SetCurrentLevel(9);
        Press(Key::PageUp);
        ASSERT_TRUE(Engine::RunUntil([] { return CanMove(); }, 30));
        // Leaves a single move, so that the one below uses it up and brings the dialog.
        Press(Key::N);
        const ScoreMove move = Level().Advice->PossibleMatches.front();
        MoveService::AttemptToMakeMove(Level(), *move.TileFrom, *move.TileTo);
        dialog = Match3UI::Instance->OutOfMovesDialog.Get();
        ASSERT_TRUE(Engine::RunUntil([&] { return dialog->Opened; }, 30));
        // The goal is set after the dialog has opened, so that the number of missing pieces
        // doesn't depend on what the last move happened to collect.
        Goal& goal = Level().Board().Goals[0];
        goal.Collected = goal.Needed - c.Missing;
        if (c.Buys)
            player.AddVirtualCurrency(Currency::Coins, 10000, true);
        const int price = ExtraMoves::GetBundle()->VirtualCurrencyPrices.Get(Currency::Coins);
        player.Coins = DisplayInt(price + c.CoinsLeft);
        // The first call answers true and buys nothing yet. Two seconds later the second call
        // gives the decision: true if it bought, false if it gives up.
        EXPECT_TRUE(OrdinaryPlayer::BuyMoves()) << "it reads first";
        EXPECT_TRUE(dialog->Opened);
        Engine::RunFor(2);
        EXPECT_EQ(OrdinaryPlayer::BuyMoves(), c.Buys) << c.Missing << " " << c.CoinsLeft;
        Engine::RunFor(1);
        EXPECT_EQ(Level().MovesLeft() > 0, c.Buys);
    }
    OrdinaryPlayer::Begin(100);
    backendLog.clear();
}

TEST_F(CheatsTest, HidesTheDisplayAndLeadsToAnyLevel) {
    // This level gets a goal of its own. The dialog that opens for it can then be known by the 77,
    // which the common board doesn't have.
    std::string file = folder / "assets/levels/level_0003.json";
    auto level = FromJson<LevelView>(Json::ParseOrThrow(ReadFile(file)));
    level.Goals = {{GoalType::Blue, 77}};
    std::ofstream(file) << ToJson(level).Dump();
    Player::Instance.SetCurrentLevel(0);
    Press(Key::PageDown);
    EXPECT_EQ(Player::Instance.CurrentLevel, 0) << "there is none before it";
    Press(Key::PageUp);
    ASSERT_TRUE(Engine::RunUntil([] { return CanMove(); }, 30));
    Press(Key::C);
    Choose({"Game >", "Toggle UI"});
    EXPECT_FALSE(Match3UI::Instance->Get<CanvasGroup>()->TakesHits) << "nobody sees what a click would open";
    Press(Key::C);
    for (const Label* label : Cheats::Instance->Object().GetAllInChildren<Label>())
        EXPECT_EQ(label->Text(), "") << "it would stand in the picture";
    Press(Key::R);
    // The reference becomes empty when its display is destroyed. Waiting for that first keeps the
    // check below from looking at the old display, which is hidden anyway.
    const Ref<Match3UI> before = Match3UI::Instance;
    ASSERT_TRUE(Engine::RunUntil([&] { return !before && Match3UI::Instance && CanMove(); }, 30));
    const auto* display = Match3UI::Instance->Get<CanvasGroup>();
    EXPECT_TRUE(display && display->Alpha == 0) << "nor does that of the next level";
    Press(Key::C);
    Choose({"Toggle UI", "Match3 >", "Level Select"});
    const Ref<SceneObject> question = *TextField::Focused()->Object().Parent();
    EXPECT_TRUE(Input::Tap(*question->FindBelow("Close")));
    Frames(3);
    EXPECT_FALSE(question) << "this level will do";
    Press(Key::C);
    Choose({"Match3 >", "Level Select"});
    TextField& number = *TextField::Focused();
    const std::string drawn = DrawnBelow("any level", *number.Object().Parent());
    const int current = Player::Instance.CurrentLevel;
    EXPECT_TRUE(AutoPlayer::TapButton("Go"));
    Frames(2);
    ASSERT_EQ(Player::Instance.CurrentLevel, current) << "no number has been typed yet";
    // Typing goes to the field that has the focus, so it is tapped before the number is typed.
    EXPECT_TRUE(Input::Tap(number.Object()));
    Frames(2);
    Input::Type("3");
    Frames(2);
    EXPECT_TRUE(AutoPlayer::TapButton("Go"));
    auto* start = Dialogs::Find<StartLevelUI>();
    ASSERT_TRUE(Engine::RunUntil([&] { return start->Opened; }, 10));
    Engine::Shoot("any level");
    Engine::Frame();
    std::string said;
    for (Label* label : start->Object().GetAllInChildren<Label>())
        said += label->Text() + "|";
    EXPECT_NE(said.find("77"), std::string::npos) << said;
    EXPECT_TRUE(Column(0).empty()) << "the menu makes room for it";
    start->CloseDialog();
    Engine::RunFor(2);
    EXPECT_FALSE(start->Opened) << "once is enough";

    Scenes::Load("World Environment");
    Engine::RunFor(2);
    Press(Key::C);
    const int last = CurrentTitle().AmountOfLevels;
    // A number beyond the last level leads to the last one. The dialog and the button in the bar
    // at the bottom have to agree on the level, as both are offered to the player.
    for (const auto& [typed, level] : {std::pair{"2", 2}, {"99999", last}}) {
        Choose({"World >", "Level Select"});
        Input::Type(typed);
        Frames(2);
        Input::PressKey(Key::Enter);
        Frames(2);
        start = Dialogs::Find<StartLevelUI>();
        ASSERT_TRUE(Engine::RunUntil([&] { return start->Opened; }, 10));
        EXPECT_EQ(Player::Instance.CurrentLevel, level);
        const std::string offered = WorldUI::Instance->BottomBar->PlayButtonLevelText->Text();
        EXPECT_NE(offered.find(ToText(level)), std::string::npos) << offered;
        start->CloseDialog();
        Engine::RunFor(1);
        Press(Key::C);
    }
    backendLog.clear();
    CompareWithKept("drawn", drawn);
}

TEST_F(CheatsTest, ASeasonBringsItsOwnLook) {
    RegisterDeveloperScenes();
    Scenes::Load("TestScene-Skins");
    Engine::RunFor(1);
    EXPECT_NE(Join(Log::Recent(), "\n").find("The skins are there"), std::string::npos)
        << "a press before that has no effect";
    EXPECT_TRUE(AutoPlayer::TapButton("Show dialog"));
    Frames(3);
    EXPECT_TRUE(Scenes::First<SkinnableAsset>());
    Engine::Shoot("skin");
    Engine::Frame();
    // A copy that was damaged in its place comes anew.
    std::string copy = Files::Folder() + "/content/SeasonPassCard.png", bytes = ReadFile(copy);
    // The damaged copy is as long as the good one, so comparing sizes would not be enough to
    // notice it.
    std::ofstream(copy) << std::string(bytes.size(), 'x');
    Scenes::Load("TestScene-Skins");
    Engine::RunFor(1);
    EXPECT_TRUE(ReadFile(copy) == bytes);
    RemoteContent::Use(nullptr);
}

// What is wrong with the looks in `content/`, which a server would send.
static std::vector<std::string> ProblemsOfSkins(const std::string& content) {
    std::vector<std::string> problems;
    // Adds a problem when the first argument is false, so the calls below read as a list of what
    // has to hold.
    auto expect = [&](bool sound, const std::string& where, const std::string& problem) {
        if (!sound)
            problems.push_back(Format("skins/SkinsConfig.json: {0} {1}", where, problem));
    };
    try {
        const std::string file = content + "/skins/SkinsConfig.json";
        SkinsConfig config;
        problems = ReadAssetParts(file, [&](const Json& json) { config = FromJson<SkinsConfig>(json); });
        std::vector<std::string> unread;
        // Writes the record back and looks for entries of the file that don't appear in it. This
        // is done after a clean read only: a record with parts left out would make good entries
        // look unknown.
        if (problems.empty())
            FindUnread(ReadAsset(file), {ToJson(config)}, "", unread);
        for (const std::string& way : unread)
            expect(false, way, "means nothing here");
        for (std::size_t i = 0; i < config.Skins.size(); ++i) {
            const SkinGroup& skin = config.Skins[i];
            const std::string where = Format("Skins[{0}]", int(i));
            expect(Localisation::Has("DIALOGS/STAR_PASS/" + TermOf(skin.SkinId)), where + ".SkinId",
                   Format("is \"{0}\", which is no season", skin.SkinId));
            for (std::size_t j = 0; j < skin.SkinReferencesList.size(); ++j) {
                // The first name has to be a template of the game, since it is what gets replaced.
                // The second has to be one too, and must have a SkinnableAsset somewhere in it;
                // any other template would load but show no look.
                const auto& [base, other] = skin.SkinReferencesList[j];
                const std::string entry = Format("{0}.SkinReferencesList[{1}]", where, int(j));
                const Template* look = Template::Find(other);
                expect(Template::Find(base), entry + ".BasePrefab",
                       Format("is \"{0}\", which the game doesn't have", base));
                expect(look && look->Prototype().GetInChildren<SkinnableAsset>(),
                       entry + ".ReplaceablePrefab",
                       Format("is \"{0}\", which is no look of anything", other));
            }
        }
    } catch (const Error& error) {
        // An error that gets this far means that the file couldn't be gone through to the end, so
        // it stands alone in place of a partial list.
        problems = {error.what()};
    }
    // Line numbers are put in last, so the checks above need to know nothing but the way to an
    // entry.
    for (std::string& problem : problems)
        problem = WithLine(content, problem);
    return problems;
}

// Needs the engine and the developer scene, but no player or account. The content source is shared
// by the whole process, so it is let go again for the next test.
struct SkinsTest : EngineTest {
    SkinsTest() {
        RegisterDeveloperScenes();
        Scenes::Load("TestScene-Skins"); // which has what they are about
        Frames(2);
    }
    ~SkinsTest() override { RemoteContent::Use(nullptr); }
};

TEST_F(SkinsTest, TheShippedOnesStandInForWhatIsThere) {
    ExpectSound("content", ProblemsOfSkins("assets/content"));
}

TEST_F(SkinsTest, MistakesAreNamedByFileAndLine) {
    TemporaryFolder content;
    std::filesystem::create_directory(content / "skins");
    const std::string whole = ReadFile("assets/content/skins/SkinsConfig.json");
    // A piece of the shipped file, what to put in its place, and the one problem that should come
    // of it.
    struct Case {
        const char *Text, *With, *Problem;
    };
    for (const Case& c : {
             Case{"with its own picture", "with a hat",
                  "6: Skins[0].SkinReferencesList[0].ReplaceablePrefab is \"SeasonPassCard with a hat\", "
                  "which "
                  "is no look of anything"},
             Case{
                 "\"SeasonPassCard\"", "\"PassCard\"",
                 "6: Skins[0].SkinReferencesList[0].BasePrefab is \"PassCard\", which the game doesn't have"},
             Case{"\"SeasonPassCard\"", "7",
                  "6: Skins[0].SkinReferencesList[0].BasePrefab is a number in place of a text"},
             Case{"\"SkinId\": \"season_2\",", "", "3: Skins[0].SkinId is \"\", which is no season"},
             Case{"ReferencesList", "ReferenceList", "5: Skins[0].SkinReferenceList means nothing here"},
         }) {
        const std::string changed = Replace(whole, c.Text, c.With);
        // If the shipped file changes and no longer has the text, the case would check nothing, so
        // it stops here.
        ASSERT_NE(changed, whole) << c.Text;
        std::ofstream(content / "skins/SkinsConfig.json") << changed;
        EXPECT_EQ(Join(ProblemsOfSkins(content.Path()), "\n"),
                  "skins/SkinsConfig.json:" + std::string(c.Problem));
    }
}

TEST_F(CheatsTest, LeadsFromTheWorldToAClearTable) {
    RegisterEditorScene();
    Scenes::Load("World Environment");
    Engine::RunFor(1);
    CurrencyUI::Instance->Show(false); // as it is between two cutscenes
    // Set to something other than 0, so that the 0 at the end shows that loading the editor has
    // put it back.
    Cheats::Instance->TileDebugMode = 1;
    Press(Key::C);
    Choose({"Editor >", "Load Editor", "Close"});
    ASSERT_TRUE(Engine::RunUntil([] { return Scenes::ActiveName() == "Editor"; }, 20));
    Engine::RunFor(3);
    Engine::Shoot("editor");
    Engine::Frame();
    EXPECT_FALSE(CurrencyUI::Instance->IsShowing()) << "it would lie over the panel";
    EXPECT_EQ(Cheats::Instance->TileDebugMode, 0) << "or test plays would be coloured";
}

TEST_F(CheatsTest, ShowsTheRewardsOfAnEventWithoutALevel) {
    RegisterDeveloperScenes();
    // The scene borrows the level's display for its rewards. Skills, menu buttons and the
    // selection mark belong to a level that is being played and have to stay hidden.
    auto expectNoLevel = [] {
        const Match3UI& display = *Match3UI::Instance;
        for (const SceneObject* part : {&display.SkillsBar->Object(), &display.MenuButtons->Object(),
                                        Match3Game::Instance->SelectionIndicator.Get()})
            EXPECT_FALSE(part->IsActiveInScene()) << part->Name;
    };
    BackendSession::Synced = false; // as when the game begins with it
    Scenes::Load("TestScene-Rewards");
    Engine::RunFor(1);
    EXPECT_FALSE(Scenes::FindActive("Reload")) << "nothing is known yet";
    std::string drawn;
    auto draw = [&](const char* moment) {
        drawn += DrawnBelow(moment, RewardsTestSceneController::Instance->Object());
    };
    draw("connecting");
    // The scene was loaded while nothing was synchronised and has to notice by itself that the
    // data has come.
    BackendSession::SyncAllData();
    auto& events = Player::Instance.Match3Events.Events;
    // The first time round adds another event and reloads. The second time has to show a single
    // badge again, although the player now has two events.
    for (int time = 0; time < 2; ++time) {
        Engine::RunFor(3);
        expectNoLevel();
        EXPECT_EQ(std::ranges::count_if(Scenes::All<LiveOpsEventStatusBadge>(),
                                        [](const auto* badge) { return badge->Object().IsActiveInScene(); }),
                  1)
            << "no other event comes in between";
        if (time == 0) {
            PlayerEvent other = events.front();
            other.Id = other.LiveOpsEvent.Id = 77;
            other.LiveOpsEvent.EventType = LiveOpsEventType::Grower;
            events.push_back(other);
        }
        Engine::Shoot("rewards");
        Engine::Frame();
        EXPECT_EQ(Level().Visit->EventRewardTiers.Count(), 1);
        // The reference is empty after the tap only if the scene was really built anew, and not
        // just refreshed.
        Ref<Match3Game> before = Match3Game::Instance;
        EXPECT_TRUE(Input::Tap(*Scenes::FindActive("Reload"))) << "nothing lies over it";
        Frames(3);
        EXPECT_FALSE(before);
    }
    Engine::RunFor(3);
    ASSERT_TRUE(Player::Instance.Match3Events.Find(LiveOpsEventType::FirstTry));
    PlayerEvent& event = *Player::Instance.Match3Events.Find(LiveOpsEventType::FirstTry);
    // Goes on step by step until the amount of the second tier is reached. The panel is closed
    // before each step, so that the step itself has to open it again.
    while (event.Progress < event.LiveOpsEvent.Tiers[1].Amount) {
        Match3UI::Instance->LiveOpsEventsBadgesPanel->Close(); // as the rewards do
        Engine::RunFor(1);
        // Buttons are found by label wherever they are, so this also presses the scene's own
        // buttons and not just the menu's.
        Choose({"Next step"});
        EXPECT_TRUE(Match3UI::Instance->LiveOpsEventsBadgesPanel->Object().IsActive());
    }
    EXPECT_EQ(Level().Visit->EventRewardTiers[event.Id].Amount, event.LiveOpsEvent.Tiers[1].Amount);
    Engine::RunFor(2);
    Engine::Shoot("next tier");
    Engine::Frame();
    EXPECT_TRUE(AutoPlayer::TapButton("LEVEL/WON/CONTINUE"));
    Engine::RunFor(3);
    Engine::Shoot("chest");
    Engine::Frame();
    // Taps the middle of the picture again and again, as a player would to get through the
    // rewards, until the closing words appear or 20 seconds are over.
    EXPECT_TRUE(Engine::RunUntil(
        [] {
            Input::Press({640, 360});
            Frames(2);
            Input::Release();
            return SaysThatItIsOver();
        },
        20));
    draw("over");
    Engine::Shoot("over");
    Engine::Frame();
    EXPECT_TRUE(AutoPlayer::TapButton("Reload"));
    Engine::RunFor(3);
    EXPECT_FALSE(SaysThatItIsOver());
    RewardsTestSceneController::Instance->EventProgress = 2;
    EXPECT_TRUE(AutoPlayer::TapButton("Reload"));
    Engine::RunFor(3);
    EXPECT_EQ(Player::Instance.Match3Events.Find(LiveOpsEventType::FirstTry)->Progress, 3)
        << "one step from where somebody wants to look";

    Scenes::Load("TestScene-RewardsSolo"); // waits until it is asked
    Engine::RunFor(1);
    expectNoLevel();
    draw("a step of its own");
    Engine::Shoot("solo");
    Engine::Frame();
    EXPECT_TRUE(AutoPlayer::TapButton("Connect"));
    Engine::RunFor(2);
    EXPECT_EQ(Level().Visit->EventRewardTiers.Count(), 1) << "there is something to see at once";
    EXPECT_TRUE(AutoPlayer::TapButton("Reload"));
    Engine::RunFor(1);
    EXPECT_TRUE(Scenes::FindActive("Connect")) << "it waits again";
    CompareWithKept("drawn", drawn);
    // The account behind the game must not learn of the events and progress that the scene made
    // up.
    EXPECT_TRUE(Stored().Match3Events.Events.empty()) << "it was only a look";
    EXPECT_EQ(Stored().CurrentLevel, 1);
}

TEST_F(CheatsTest, BringsTroubleThatCostsNothing) {
    auto& error = *Dialogs::Find<ConnectionErrorDialog>();
    // Closes the dialog and waits for the session to be synchronised again. The half second in
    // between lets the restart begin, so that the state from before the trouble isn't taken for
    // the new one.
    auto startsOver = [&] {
        error.CloseDialog();
        Engine::RunFor(0.5);
        return Engine::RunUntil([] { return BackendSession::Synced; }, 20);
    };
    Press(Key::C);
    Choose({"QA >", "Trouble >", "Next is refused"});
    // Any change that has to be stored will do. This one makes a call, and the call meets the
    // trouble ordered above.
    Player::Instance.AddSeenTutorial("refused");
    ASSERT_TRUE(Engine::RunUntil([&] { return error.Opened; }, 5));
    ASSERT_TRUE(startsOver());

    Choose({"Offline"});
    Player::Instance.AddSeenTutorial("late");
    // A refusal is known within 5 seconds, but a missing connection is given up to 60 before the
    // dialog has to be there.
    ASSERT_TRUE(Engine::RunUntil([&] { return error.Opened; }, 60));
    Engine::RunFor(0.5);
    Engine::Shoot("offline");
    Engine::Frame();
    Choose({"Back online"});
    ASSERT_TRUE(startsOver());
    // The change that was refused is gone after the fresh start. The one made offline has
    // outlasted it and is still there once the connection is back.
    EXPECT_FALSE(Player::Instance.HasSeenTutorial("refused"));
    EXPECT_TRUE(Player::Instance.HasSeenTutorial("late"));
}

TEST_F(CheatsTest, TheStoryPlaysItself) {
    Player::Instance.SetCurrentLevel(12);
    Scenes::Load("World Environment");
    Engine::RunFor(2);
    Press(Key::C);
    Choose({"QA >", "Auto Story", "Close"});
    // Three times the usual speed shortens the waiting for the story. It is put back to 1 below,
    // as the scale holds for the whole engine and not for this scene.
    Time::SetScale(3);
    const std::string first = Player::Instance.Story.CurrentChapter;
    EXPECT_TRUE(Engine::RunUntil([&] { return Player::Instance.Story.CurrentChapter != first; }, 120))
        << "nobody waits minutes for the flowers to grow";
    Time::SetScale(1);
    Engine::Shoot("story");
    Scenes::Load("Match3"); // it ends with the world
    Engine::RunFor(1);
    EXPECT_FALSE(AutoPlayStory::Instance);
    backendLog.clear();
}

// Each of them once, in a scene at rest, and what is otherwise afterwards.
class EachCheat : public CheatsTest, GameService {
protected:
    EachCheat() : book(backend) {
        RegisterEditorScene();
        GameBackend::Connect(this);
    }
    ~EachCheat() override { GameBackend::Connect(nullptr); }

    CallReply Call(const std::string& endpoint, const Json& arguments, const std::string& ticket) override {
        return backend->Call(endpoint, arguments, ticket);
    }
    // What is ordered is written down, and doesn't come.
    void FailNext(const std::string&, const Fault& fault) override {
        book.Say(Format("    the next call: {0}{1}{2}", fault.Code, fault.Delay > 0 ? " late" : "",
                        fault.Lost ? " lost" : ""));
    }

    // Gives null when the display or its group isn't there, which keeps "absent" apart from
    // "invisible". A display that is hidden and takes no clicks reads "0 untouchable".
    template<class Display> static Json SeenOf(const Ref<Display>& display) {
        const CanvasGroup* group = display ? display->template Get<CanvasGroup>() : nullptr;
        return group ? Json(Format("{0}{1}", group->Alpha, group->TakesHits ? "" : " untouchable")) : Json();
    }
    // The colours of the board's cells: how many have each.
    static Json TileColours() {
        // Draws into a list that is not shown on the screen and counts corners by colour. White
        // corners are left out, as they mean a cell without a tint.
        DrawList list;
        list.Clear({}, 5, {1280, 720}, false);
        Level().TileGrid->TileTilemap->Draw(list, {1, 1, 1, 1});
        std::map<std::uint32_t, int> corners;
        for (const DrawList::Vertex& vertex : list.Vertices())
            ++corners[vertex.Tint];
        // Each cell has four corners, so the counts are divided by four. The lowest byte of a tint
        // is red, then come green and blue: 0xFF0000FF is written as "255 0 0".
        Json colours;
        for (const auto& [tint, count] : corners)
            if (tint != 0xFFFFFFFF)
                colours[Format("{0} {1} {2}", int(tint & 255), int(tint >> 8 & 255), int(tint >> 16 & 255))] =
                    count / 4;
        return colours;
    }
    // Takes down whatever a cheat could change, as one record. Do compares two of them as text, so
    // anything put in here must not change by itself between two looks, or it would be blamed on
    // the cheat in between.
    static Json Now() {
        Json now;
        now["scene"] = Scenes::ActiveName();
        now["speed"] = Fixed(Time::Scale(), 2);
        now["language"] = Localisation::Current().Code;
        now["offline"] = Http::IsOffline();
        now["plays itself"] = MoveAdvice::AutoPlay;
        now["plays the story"] = bool(AutoPlayStory::Instance);
        now["notifies"] = NotificationManager::scheduleTestNotification;
        now["player"] = Json::ParseOrThrow(Describe(Player::Instance));
        now["unlimited"] = ToJson(Player::Instance.Buffs);
        now["remembered"] = ToJson(Player::GetLocalSaveData());
        now["house"] = SeenOf(WorldUI::Instance);
        now["bars"] = SeenOf(Match3UI::Instance);
        now["currencies"] = SeenOf(CurrencyUI::Instance);
        now["counters"] =
            CurrencyUI::Instance->Coins.Amount->Text() + " " + CurrencyUI::Instance->Diamonds.Amount->Text();
        if (const WeatherControl* weather = WeatherControl::Instance.Get())
            now["weather"] =
                Format("{0} {1}", int(weather->GetCurrentSeason()), int(weather->GetCurrentTime()));
        now["asks for a level"] = bool(TextField::Focused());
        // What follows is read from the board, and outside a level there is none.
        if (!Match3Game::Instance || !Level().Level)
            return now;
        now["level"] = Level().Board().Settings->Id;
        now["seed"] = Player::Instance.EditorLevel ? Player::Instance.EditorLevel->definition.RandomSeed : 0;
        now["moves"] = Level().MovesLeft();
        now["won"] = Level().AllGoalsCompleted();
        Json::List rows;
        for (const std::string& row : Split(Show(Level().Board()), '/'))
            rows.push_back(Trim(row));
        now["board"] = rows;
        now["cells"] = TileColours();
        return now;
    }
    // Once, from a scene that has come to rest.
    template<class Action> void Do(const std::string& name, Action press) {
        if (!isReady())
            enter();
        ASSERT_TRUE(Engine::RunUntil(isReady, 30)) << name;
        const std::string before = Now().Dump();
        const Ref<Match3Game> level = Match3Game::Instance;
        // Entering the scene asks services, too. Forgetting those calls leaves the ones that the
        // press has caused.
        ServiceCalls::Forget();
        press();
        Frames(2);
        // A press may load a scene or play something that blocks the input. The result isn't
        // checked, since some cheats leave it blocked on purpose and that is worth writing down as
        // well.
        Engine::RunUntil([] { return !IsInputBlocked(); }, 20);
        Engine::RunFor(0.2);
        book.Say(name);
        book.SayChanges("then", before, Now().Dump());
        // A restarted level can look the same as before, so the object itself is compared, too.
        if (Match3Game::Instance && Match3Game::Instance.Get() != level.Get())
            book.Say("    a new board");
        if (name.ends_with("Best Hint") || name == "key B") // another one comes to whoever waits
            if (const ScoreMove* hint = Level().Advice->ActiveHint())
                book.Say(Format("    points at {0},{1} and {2},{3}", hint->TileFrom->Location.X,
                                hint->TileFrom->Location.Y, hint->TileTo->Location.X,
                                hint->TileTo->Location.Y));
        // These three report nearly everything that happens and would bury the calls that matter
        // here.
        for (const ServiceCalls::Entry& asked : ServiceCalls::All())
            if (!asked.Call.starts_with("Analytics") && !asked.Call.starts_with("Attribution") &&
                !asked.Call.starts_with("CrashReporter"))
                book.Say("    asks " + asked.Call);
        // After the state was taken, so that the book still says the game was offline, but before
        // the next cheat, which needs the connection.
        Http::SetOffline(false);
    }
    // From the first column on.
    void Choose(
        const std::vector<std::string>& way, const std::function<bool()>& isDone = [] { return true; }) {
        // Closing forgets the columns that were open, so the way begins at the first column again.
        // This version hides the simpler one of the base class: it also writes into the book, and
        // it can wait for something that takes longer.
        Do(Join(way, " "), [&] {
            Cheats::Instance->Close();
            Press(Key::C);
            for (const std::string& label : way) // an advert may still lie over it
                EXPECT_TRUE(Engine::RunUntil([&] { return AutoPlayer::TapButton(label); }, 15)) << label;
            Frames(2);
            EXPECT_TRUE(Engine::RunUntil(isDone, 10));
        });
    }
    // Goes through the tree depth first, with the labels pressed so far in way: "Player >" and
    // then "Add Coins" is written as "Player > Add Coins". An entry with children isn't tried by
    // itself, but is pressed on the way to each of them.
    void DoAll(const std::vector<Cheat>& cheats, std::vector<std::string> way = {}) {
        for (const Cheat& cheat : cheats) {
            // Asked at the top of the tree alone; what lies below belongs to the scene of its top
            // entry. Entries without a scene are counted to the world, so they are tried once and
            // not again in the level.
            if (way.empty() && (cheat.SceneName ? cheat.SceneName : "World Environment") != scene)
                continue;
            way.push_back(cheat.Label);
            // Switches are pressed twice, so that the book shows both directions and the next
            // cheat finds them as they were.
            const bool isSwitch = cheat.Label == "Toggle UI" || cheat.Label.starts_with("Auto ") ||
                                  cheat.Label.starts_with("Game speed");
            for (int press = 0; press < (isSwitch ? 2 : 1) && cheat.Children.empty(); ++press)
                Choose(way);
            DoAll(cheat.Children, way);
            way.pop_back();
        }
    }
    // To be set together before DoAll: the scene whose entries are tried, how to get into it, and
    // how to tell that it is at rest. If enter can't make isReady true within 30 seconds, Do fails
    // and skips its press.
    std::string scene;
    std::function<void()> enter;
    std::function<bool()> isReady;
    AccountBook book;
};

TEST_F(EachCheat, DoesItsOwn) {
    scene = "World Environment";
    enter = [] {
        // The question for a level's number stays open after its cheat. While its field has the
        // focus isReady is false, so it is taken away before the scene is loaded again.
        if (TextField* field = TextField::Focused()) // for the number of a level
            field->Object().Parent()->Destroy();
        SceneChange::Instance->LoadScene("World Environment", true);
        Engine::RunFor(4); // it measures how fast it is
    };
    isReady = [] {
        return Scenes::ActiveName() == "World Environment" && !IsInputBlocked() && WorldUI::Instance &&
               !TextField::Focused();
    };
    Choose({"Player >", "Star Pass >", "Goto Season >", "2082 >", "2082901"}); // or no points count
    DoAll(MakeCheats());

    scene = "Match3";
    // Has more kinds of pieces and cells than the board of the other tests, so that cheats which
    // change or remove something special find it here.
    LevelView view = View("Entry+R Entry+G Entry+B Entry+G Entry+P / G B Brown_2 P B / B R+Chain_1 W O P / "
                          "R G B P G / Box_1 B # R B / R G B P G");
    view.Id = "varied";
    view.AmountOfMoves = 20;
    view.Goals = {{GoalType::Red, 90}};
    LevelEditor::CompleteSettings(view);
    Player::Instance.BoosterDoubleTapLastLevel = 9; // nobody needs to be told how
    enter = [&view] {
        if (TextField* field = TextField::Focused())
            field->Object().Parent()->Destroy();
        // Made anew each time, since cheats may change the level they are played on.
        auto level = std::make_shared<LevelViewEditor>(); // without lessons
        level->id = view.Id;
        level->definition = view;
        Player::Instance.SetEditorLevel(level, DifficultyLevel::Medium);
        SceneChange::Instance->LoadScene("Match3", true);
        ASSERT_TRUE(Engine::RunUntil(CanMove, 30));
        // Two moves are made at once, so that the entries and keys that take moves back have
        // something to take back.
        for (int moves = 0; moves < 2; ++moves) {
            const ScoreMove& move = Level().Advice->PossibleMatches.front();
            MoveService::AttemptToMakeMove(Level(), *move.TileFrom, *move.TileTo);
            Engine::RunUntil(CanMove, 30);
        }
    };
    isReady = [] { return CanMove() && !TextField::Focused(); };
    DoAll(MakeCheats());
    // Held just for the drawing, so that the menu has a name to show. It is released before the
    // keys are tried, because those need a level at rest.
    BusyCounter::Guard holds = Level().Acting.Take("somebody"); // who is told at the right edge
    Frames(1);
    const std::string menu = DrawnBelow("menu", Cheats::Instance->Object());
    holds.Release();
    const std::pair<const char*, Key> keys[] = {{"1", Key::Digit1},
                                                {"2", Key::Digit2},
                                                {"3", Key::Digit3},
                                                {"4", Key::Digit4},
                                                {"0", Key::Digit0},
                                                {"+", Key::Plus},
                                                {"-", Key::Minus},
                                                {"F1", Key::F1},
                                                {"F2", Key::F2},
                                                {"F3", Key::F3},
                                                {"F4", Key::F4},
                                                {"F5", Key::F5},
                                                {"F6", Key::F6},
                                                {"F7", Key::F7},
                                                {"F12", Key::F12},
                                                {"Z", Key::Z},
                                                {"B", Key::B},
                                                {"N", Key::N},
                                                {"S", Key::S},
                                                {"R", Key::R},
                                                {"up", Key::Up},
                                                {"down", Key::Down},
                                                {"page up", Key::PageUp},
                                                {"page down", Key::PageDown}};
    for (const auto& [name, key] : keys)
        Do(std::string("key ") + name, [key = key] {
            // Several keys act on the tile under the pointer. The place is worked out inside the
            // action, after Do has brought the level to rest, because entering it again makes a
            // new board and a new camera.
            Input::MoveTo(Level().MainCamera->WorldToScreen(
                ViewOf(*Level().Board().Grid.At(3, 2)).Object().Position()));
            Frames(2);
            Press(key);
        });
    // Behind the editor's door there are levels for a look at something rare.
    LevelService service({folder / "service", folder / "levels", "", {}});
    LevelView rare = view;
    // Moves the only layout into the list of layouts and leaves the single one empty, so these
    // levels are of the kind that has several to choose from.
    rare.Layouts = {{std::exchange(rare.Layout, {})}};
    for (const char* id : {"qa_booster_4", "qa_test_case"}) {
        rare.Id = id;
        RecordFolder(folder / "levels/playground").Write(id, ToJson(rare).Dump());
    }
    // Answers requests to this host within the process, from the folders filled above. The
    // designer is added before the login below, which needs the password it returns.
    Http::Serve(LevelServiceHost, service.Requests());
    LevelEditor::LevelMappingNetworkService::Instance.LoginUser(
        dialog, "designer", service.AddFirstDesigner("designer"),
        [](const std::vector<std::string>& roles) {
            LevelEditor::EditorSession::Instance.LoggedIn = true;
            LevelEditor::EditorSession::Instance.UserRoles = roles;
        },
        [](const std::string& reason) { FAIL() << reason; });
    Frames(5);
    // The level comes over the service, so pressing isn't the end of it: each entry waits until
    // the level with the expected id is the one to be played.
    for (const auto& [entry, level] : {std::pair{"Cup Cake", "qa_booster_4"}, {"Test Case", "qa_test_case"}})
        Choose({"QA >", entry}, [level = level] { return Player::Instance.EditorLevel->id == level; });
    Choose({"Editor >", "Copy Levels"}, [] { return Files::Exists("Levels/LevelMapping.json"); });
    EXPECT_NE(Join(Log::Recent(), "\n").find("copied to " + Files::Folder()), std::string::npos);

    // Whoever turns round at the door and logs in later comes to build, not to play.
    LevelEditor::EditorSession::Instance.LoggedIn = false;
    Http::Serve(LevelServiceHost, [](const HttpRequest&) { return HttpResponse{503, {}, ""}; }); // no way in
    // Nobody is logged in, so the entry for the level ends at the editor's door. The wish for that
    // level must not be remembered once the door is left again.
    Choose({"QA >", "Cup Cake"}, [] { return Scenes::ActiveName() == "Editor"; });
    SceneChange::Instance->LoadScene("World Environment", true);
    EXPECT_TRUE(Engine::RunUntil([] { return Scenes::ActiveName() == "World Environment"; }, 20));
    Engine::RunFor(1);
    Http::Serve(LevelServiceHost, service.Requests());
    LevelEditor::EditorSession::Instance.LoggedIn = true;
    SceneChange::Instance->LoadScene("Editor", true);
    // Long enough for a remembered wish to lead away to the level, which would show as another
    // scene below.
    Engine::RunFor(3);
    EXPECT_EQ(Scenes::ActiveName(), "Editor");
    // Session and host are shared by the whole process, so both are emptied for the tests that
    // follow.
    LevelEditor::EditorSession::Instance = {};
    Http::Serve(LevelServiceHost, nullptr);
    backendLog.clear(); // it has noticed
    CompareWithKept("kept", book.Text());
    CompareWithKept("drawn", menu);
}

// Scenes to try things in, as they come up and after each of their buttons.
TEST_F(CheatsTest, DeveloperScenesShowWhatTheySay) {
    RegisterDeveloperScenes();
    std::string text;
    // Writes the canvas as text and then sums up the pictures outside it by name: how many there
    // are, the span of their places and their turn. Sorting by name keeps the text the same when
    // objects are made in another order.
    auto show = [&](const std::string& moment) {
        Engine::RunFor(0.5);
        text += DrawnBelow(moment, *Scenes::FindActive("Canvas"));
        struct Group {
            int Count = 0;
            // Starts inside out, so that the first picture sets both corners. This holds for
            // places between -99 and 99, which is far more than a scene shows.
            Vec3 Least = {99, 99}, Most = {-99, -99};
            float Turn = 0;
        };
        std::map<std::string, Group> pictures; // in the scene itself
        for (const Thing& thing : LookAround())
            if (!thing.Canvas && !thing.Name.empty()) {
                Group& group = pictures[thing.Name];
                const Vec3 at = thing.Object->Position();
                ++group.Count;
                group.Least = {std::min(group.Least.X, at.X), std::min(group.Least.Y, at.Y)};
                group.Most = {std::max(group.Most.X, at.X), std::max(group.Most.Y, at.Y)};
                // Taken from the last one of that name, so it speaks for the group only where its
                // pictures are turned alike.
                group.Turn = thing.Object->LocalRotation().Euler().Z;
            }
        for (const auto& [name, group] : pictures)
            text += Format("{0} {1} from {2},{3} to {4},{5}, turned by {6}\n", group.Count, name,
                           Tenth(group.Least.X), Tenth(group.Least.Y), Tenth(group.Most.X),
                           Tenth(group.Most.Y), int(std::lround(group.Turn)));
    };
    auto press = [&](const char* button) {
        EXPECT_TRUE(AutoPlayer::TapButton(button)) << button;
        show(button);
    };
    Scenes::Load("Benchmark");
    show("speed");
    press("Switch");
    press("Switch");
    // The button goes to mode 1 and then back to 0, so the quality is left as it was.
    for (int mode : {1, 0}) {
        EXPECT_TRUE(AutoPlayer::TapButton("Shadow"));
        Engine::RunFor(0.2);
        EXPECT_EQ(Engine::Quality().ShadowMode, mode);
    }
    // What takes up memory, in a file.
    Press(Key::C);
    Choose({"Game >", "List Objects"});
    std::map<std::string, int> listed;
    // Counts lines by what stands before the colon; a line without one counts as a whole. A class
    // with twelve lines in the list therefore has to have twelve objects in the scene.
    for (const std::string& line : Split(Files::Read("object-list.txt"), '\n'))
        ++listed[line.substr(0, line.find(':'))];
    EXPECT_EQ(listed["<Image>"], int(Scenes::All<Image>().size()));
    EXPECT_EQ(listed["<Sprite>"], int(Sprites::All().size()));
    EXPECT_EQ(listed["<Texture>"], int(Sprites::Pages().size()));
    Choose({"Close"});
    EXPECT_TRUE(AutoPlayer::TapButton("Back"));
    Engine::RunFor(0.5);
    EXPECT_EQ(Scenes::ActiveName(), "World Environment");
    Scenes::Load("TestScene-Skins");
    show("skins");
    press("Without skin");
    press("Show dialog");
    RemoteContent::Use(nullptr);
    CompareWithKept("drawn", text);
}

// Every entry and key, while scenes load, levels are won and dialogs are open. STORM_SEEDS=1-100 for other
// hands.
class CheatsStorm : public CheatsTest {
protected:
    using Action = std::pair<const char*, std::function<void()>>; // with its scene
    // Flattens the tree into a list of actions. A child without a scene of its own takes over that
    // of its parent; if there is none up to the top, it stays null, and the action may run
    // anywhere.
    void Collect(const std::vector<Cheat>& cheats, const char* scene) {
        for (const Cheat& cheat : cheats) {
            if (cheat.Label == "Trouble >") // leads back to the start screen
                continue;
            const char* itsScene = cheat.SceneName ? cheat.SceneName : scene;
            Collect(cheat.Children, itsScene);
            if (cheat.Action)
                actions.push_back({itsScene, cheat.Action});
        }
    }
    void PressAnything(SharedRandom random);
    // Has to be filled by Collect before PressAnything, which draws an index into it and expects
    // at least one entry.
    std::vector<Action> actions;
};

// Takes the random numbers by value, so a seed gives the same presses whatever ran before it. That
// makes a failure repeatable from the seed in its trace.
void CheatsStorm::PressAnything(SharedRandom random) {
    constexpr Key keys[] = {Key::F1, Key::F5, Key::F7,   Key::R,      Key::N,        Key::B,     Key::Z,
                            Key::S,  Key::Up, Key::Down, Key::PageUp, Key::PageDown, Key::Escape};
    // Three scenes take turns, and each fourth round doesn't wait for its scene to load. As 3 and
    // 4 share no factor, the 36 rounds give nine such starts, three for each scene, with presses
    // falling into the loading.
    for (int round = 0; round < 36; ++round) {
        const char* scene = std::array{"World Environment", "Match3", "Editor"}[std::size_t(round % 3)];
        SceneChange::Instance->LoadScene(scene, true);
        if (round % 4 > 0)
            Engine::RunUntil([&] { return Scenes::ActiveName() == scene; }, 20);
        for (int press = 0; press < 20; ++press) {
            // The upper end isn't drawn, so the size of the list is the right limit.
            const auto& [itsScene, action] = actions[std::size_t(random.Draw(0, int(actions.size())))];
            // An action bound to a scene is skipped elsewhere, as the menu doesn't offer it there.
            // While a scene loads, the name is still asked anew for each press.
            if (!itsScene || itsScene == Scenes::ActiveName())
                action();
            // One press in five is followed by a key, whatever the scene.
            if (random.Draw(0, 5) == 0)
                Press(keys[random.Draw(0, int(std::size(keys)))]);
            // Three times in four there are 0 to 3 frames before the next press, so that presses
            // overlap. Otherwise there are up to 89, time enough for something to finish or for a
            // dialog to open.
            Frames(random.Draw(0, random.Draw(0, 4) ? 4 : 90));
        }
        // Some cheats change the speed, which would stretch or shorten the waiting in later
        // rounds.
        Time::SetScale(1);
    }
    // After all that, the game still has to find its way back to the world within 20 seconds.
    // Crashes aside, this is what the storm checks.
    SceneChange::Instance->LoadScene("World Environment", true);
    EXPECT_TRUE(Engine::RunUntil([] { return Scenes::ActiveName() == "World Environment"; }, 20));
}

TEST_F(CheatsStorm, AnythingCanBePressedAtAnyMoment) {
    RegisterEditorScene();
    // The editor's service answers each request with a failure, so the storm also goes through the
    // paths for a service that is down.
    Http::Serve(LevelServiceHost, [](const HttpRequest&) { return HttpResponse{503, {}, ""}; });
    Collect(MakeCheats(), nullptr);
    for (int seed : StormSeeds(1)) {
        SCOPED_TRACE(seed);
        PressAnything(SharedRandom(seed));
    }
    Http::Serve(LevelServiceHost, nullptr);
    // Static, so it would outlive the scenes and go on playing in the next test.
    MoveAdvice::AutoPlay = false;
    backendLog.clear(); // it has noticed a lot
}
