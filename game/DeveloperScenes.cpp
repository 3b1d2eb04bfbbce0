#include "game/DeveloperScenes.h"

#include "developer/Diagnostics.h"
#include "developer/RewardsTest.h"
#include "game/Match3Scene.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/dialogs/LevelEndDialog.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/Scenes.h"

void ORVO::RegisterDeveloperScenes() {
    Scenes::Register("TestScene-Rewards", [] {
        Match3::BuildMatch3Scene();
        Scenes::First<Match3::Match3Game>()->SetEnabled(false); // no level is played
        RewardsTestSceneController::Build(                      // in front of the dialogs
            *Match3::Match3UI::Instance->LevelEndDialog->Object().Parent());
    });
    Scenes::Register("Benchmark", Benchmark::Build);
    Scenes::Register("TestScene-Skins", SkinnableTest::Build);
}
