#include "game/DeveloperScenes.h"

#include "developer/Diagnostics.h"
#include "developer/RewardsTest.h"
#include "game/Match3Scene.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/Interface.h"
#include "platform/Scenes.h"

void ORVO::RegisterDeveloperScenes() {
    Scenes::Register("TestScene-Rewards", [] {
        Match3::BuildMatch3Scene();
        Scenes::First<Match3::Match3Game>()->SetEnabled(false); // no level is played
        RewardsTestSceneController::Build(Scenes::First<Canvas>()->Object());
    });
    Scenes::Register("Benchmark", Benchmark::Build);
    Scenes::Register("TestScene-Skins", SkinnableTest::Build);
}
