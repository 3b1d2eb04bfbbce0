/*
 * Registers test scenes by name, each with a builder; the two for rewards first build the whole
 * match-3 scene and then put their own controls into it.
 */
#include "game/DeveloperScenes.h"

#include "developer/Diagnostics.h"
#include "developer/RewardsTest.h"
#include "game/Match3Scene.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/dialogs/LevelEndDialog.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/Scenes.h"

void ORVO::RegisterDeveloperScenes() {
    // In front of the level's dialogs, and without a level.
    auto rewards = [](const char* name, auto build) {
        Scenes::Register(name, [build] {
            Match3::BuildMatch3Scene();
            // Without a level the game component has nothing to run on, so it is switched off
            // before the test is built.
            Scenes::First<Match3::Match3Game>()->SetEnabled(false);
            build(*Match3::Match3UI::Instance->LevelEndDialog->Object().Parent());
        });
    };
    rewards("TestScene-Rewards", RewardsTestSceneController::Build);
    rewards("TestScene-RewardsSolo", RewardsTestSceneControllerSolo::Build);
    Scenes::Register("Benchmark", Benchmark::Build);
    Scenes::Register("TestScene-Skins", SkinnableTest::Build);
}
