/*
 * Leads the display of one level through its banner, menu, dialogs and winning sequence, at two
 * widths, and takes pictures for somebody to look at. It checks only that the level starts;
 * whether the pictures are right is for the eye. Without the environment variable the test is
 * skipped.
 */
#include "tests/match3/scene/BoardTest.h"

#include "app/AutoPlayer.h"
#include "app/Canvases.h"
#include "base/Text.h"
#include "match3/scene/controller/Match3GameData.h"
#include "match3/scene/dialogs/BoosterTipDialog.h"
#include "match3/scene/dialogs/BoosterUnlockedDialog.h"
#include "match3/scene/dialogs/LeavingAlreadyDialog.h"
#include "match3/scene/dialogs/LevelEndDialog.h"
#include "match3/scene/dialogs/OutOfMovesDialog.h"
#include "match3/scene/dialogs/StartLevelUI.h"
#include "match3/scene/ui/Match3UI.h"
#include "match3/scene/ui/MenuButtons.h"
#include "platform/Files.h"

#include <cstdlib>

using namespace ORVO;
using namespace ORVO::Match3;

// To look at the display, name a folder for its pictures:
//     DISPLAY_PICTURES=build/display build/test_match3_scene --gtest_filter=DisplayPictures.*
class DisplayPictures : public BoardTest {};

TEST_F(DisplayPictures, Page) {
    const char* folder = std::getenv("DISPLAY_PICTURES");
    if (!folder)
        GTEST_SKIP();
    for (int width : {1280, 960}) {
        // The fixture has already opened the engine, and the size is given at opening, so it is
        // closed and opened again for each width. With the folder build/display the pictures go to
        // build/display/1280 and build/display/960.
        Engine::Close();
        EngineOptions options;
        options.Headless = true;
        options.Width = width;
        options.ShotsFolder = Format("{0}/{1}", folder, width);
        Engine::Open(options);
        RegisterPersistentCanvases();
        YumbrelLife::Initialize(true);
        Player::Instance.CurrentLevel = 12;
        LevelView level = FromJson<LevelView>(Json::ParseOrThrow(Assets::Read("levels/Level_5.json")));
        Load(level);
        Engine::RunFor(0.8);
        Engine::Shoot("banner");
        // The banner has to be photographed before this wait, since the level takes input only
        // later.
        ASSERT_TRUE(Engine::RunUntil([&] { return Game().LevelStarted && Game().CanHaveInput(); }, 30));
        Match3UI& display = *Game().Match3UI;
        display.MenuButtons->OnToggleClick();
        Engine::RunFor(1);
        Engine::Shoot("board");
        display.MenuButtons->OnToggleClick();
        Engine::RunFor(0.6);
        // No move is played here, so the figures that a real game would have gathered are set by
        // hand.
        Match3GameData::Stats->MovesMade = 3;
        display.AskToLeave();
        Engine::RunFor(1);
        display.LeavingAlreadyDialog->CloseDialog();
        Engine::RunFor(0.5);
        Match3GameData::Stats->Fails = 1;
        display.OutOfMovesDialog->OpenDialog();
        Engine::RunFor(1);
        display.OutOfMovesDialog->CloseDialog();
        Engine::RunFor(0.5);
        display.OpenRetryLevelDialog();
        Engine::RunFor(1);
        display.RetryLevelDialog->CloseDialog();
        Engine::RunFor(0.5);
        // From here the steps of a won level are called in their order, without a win. Each pause
        // lets an animation reach the moment worth a picture.
        display.ShowAllGoalsComplete();
        Engine::RunFor(0.8);
        Engine::Shoot("goals");
        Engine::RunFor(1.5);
        display.GoalsToCoins();
        Engine::RunFor(1.5);
        display.SpawnBoosterCoin({3, 3}, 4);
        Engine::RunFor(0.3);
        Engine::Shoot("coins");
        Engine::RunFor(1);
        display.OnLevelEndSequenceEnd();
        Engine::RunFor(1);
        Engine::Shoot("won");
        Engine::RunFor(1);
        Engine::Shoot("won later");
        Engine::RunFor(1);
    }
}
