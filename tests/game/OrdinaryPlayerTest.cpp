/*
 * Feeds the watcher behind "--best" with a game that is only pretended: the tests set levels,
 * tries and coins by hand, open dialogs and let the watcher look after each change. What it
 * reports is then compared with a kept text. A second test lets the automatic player loose on a
 * button that sells something. The watcher learns only from what it sees when it looks, so each
 * state has to be in place before the next look.
 */
#include "game/OrdinaryPlayer.h"
#include "base/Clock.h"
#include "game/AutoVisit.h"
#include "kit/Kit.h"
#include "kit/dialogs/Dialog.h"
#include "match3/scene/play/MoveAdvice.h"
#include "tests/KeptText.h"
#include "tests/session/GameTest.h"

using namespace ORVO;

// What "--best" says of a game that nobody has watched.
class OrdinaryPlayerTest : public GameTest {
protected:
    OrdinaryPlayerTest() { LogIn(); }

    // What the log says of this game's levels.
    static std::string Won() {
        // A win at level 1 begins a new game, so the lines gathered before it are dropped. Each
        // line is cut from "Level " on, which leaves out the time before it.
        std::string lines;
        for (const std::string& line : Log::Recent())
            if (const std::size_t level = line.find("Level "); line.find(": won at ") != line.npos)
                lines = (line.find("Level 1:") == level ? "" : lines) + line.substr(level) + "\n";
        return lines;
    }
    // Like the player that watches itself twice a second.
    static void Watch() {
        Clock::Advance(0.5);
        OrdinaryPlayer::Watch();
    }
    static void Show(const char* dialog) {
        SceneObject& canvas = Scenes::AddRoot("Canvas");
        canvas.Add<UiRect>();
        canvas.Add<Canvas>();
        UI::Fill(canvas, dialog).Add<Dialog>().OpenDialog();
        // The dialog stays open for two looks, which is one second, and is gone for the third. So
        // the watcher sees it come and go once, though it has looked at it twice.
        Engine::Frame();
        Watch();
        Watch();
        canvas.Destroy();
        Engine::Frame();
        Watch();
    }
};

TEST_F(OrdinaryPlayerTest, TellsHowItFared) {
    Player& player = Player::Instance;
    EXPECT_EQ(OrdinaryPlayer::Report(), "") << "somebody else plays";
    Clock::Advance(1000); // somebody has looked at the start screen
    OrdinaryPlayer::Begin(70);
    EXPECT_EQ(OrdinaryPlayer::Report(), "") << "nothing is won yet";
    Watch();
    struct Case {
        int Tries, Coins;
        std::vector<const char*> Dialogs;
    };
    // Three wins after 1, 7 and 2 tries, with 1, 3 and 1 dialogs before them.
    for (const Case& level : {Case{1, 900, {"StartLevelUI"}},
                              {7, 300, {"SalesDialog", "StartLevelUI", "SalesDialog"}},
                              {2, 500, {"LivesDialog"}}}) {
        for (const char* dialog : level.Dialogs)
            Show(dialog);
        // Each try after the first costs a life, so seven tries cost six. The look at the end of
        // each round lets the watcher see every number of tries.
        for (int attempt = 0; attempt < level.Tries; ++attempt) {
            if (attempt > 0)
                player.ReduceLives(1);
            while (OrdinaryPlayer::Rests()) { // until three minutes have passed, or the lives are back
                Engine::Frame();
                Watch();
            }
            player.CurrentLevelTries = attempt + 1;
            Watch();
        }
        // Coins first, then the level: the look that finds the new level must also find what the
        // player owns after the win.
        player.Coins = DisplayInt(level.Coins);
        ++player.CurrentLevel;
        player.CurrentLevelTries = 0;
        Watch();
        EXPECT_NE(OrdinaryPlayer::Report(), "") << "whoever stops it early wants to know, too";
    }
    CompareWithKept("kept", OrdinaryPlayer::Report() + "\n" + Won());
    OrdinaryPlayer::Begin(100);
    EXPECT_FALSE(OrdinaryPlayer::Plays()) << "nobody always finds the best move: that one only tries levels";
    backendLog.clear();
}

TEST_F(OrdinaryPlayerTest, BuysNothingThatIsOffered) {
    RegisterAutoVisit();
    Scenes::AddRoot<Camera>("Camera").Object().SetPosition({0, 0, -10});
    SceneObject& canvas = Scenes::AddRoot("Canvas");
    canvas.Add<UiRect>();
    canvas.Add<Canvas>();
    UI::KitButton& buy = UI::GreenButton(canvas, UI::Plain("Buy"), {0, 0});
    int bought = 0;
    buy.Clicked.Add(dialog, [&] { ++bought; });
    AutoPlayer::Begin();
    // The count is never set back, so the ordinary player must come first: it has to leave the
    // count at 0, and the other one has to raise it.
    for (bool isOrdinary : {true, false}) { // the other one tries whatever it finds
        OrdinaryPlayer::Begin(isOrdinary ? 70 : 100);
        Engine::RunFor(1.2);
        EXPECT_EQ(bought == 0, isOrdinary);
    }
    // This is shared by the whole program and would make later tests play by themselves.
    Match3::MoveAdvice::AutoPlay = false;
}
