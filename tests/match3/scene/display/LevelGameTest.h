#pragma once

#include "kit/SceneChange.h"
#include "tests/match3/model/Board.h"
#include "tests/match3/scene/Film.h"
#include "tests/session/GameTest.h"

#include "game/AutoPlayer.h"
#include "game/Canvases.h"
#include "game/Match3Scene.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/dialogs/StartLevelUI.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/Interface.h"
#include "session/Match3GameData.h"

#include <fstream>

namespace ORVO::Match3 {

// The whole way of a level, with everything around it and the backend behind it: from the start dialog in the
// world, which is nothing but that here, over the board, and back.
class LevelGameTest : public GameTest {
protected:
    LevelGameTest() {
        RegisterPersistentCanvases();
        [[maybe_unused]] static const bool once = (RegisterMatch3Scene(), true); // it outlives each test
        Scenes::Register("World Environment", [] {
            Scenes::AddRoot<Camera>("Camera").Object().SetPosition({0, 0, -10});
            SceneObject& canvas = Scenes::AddRoot<Canvas>("Canvas").Object();
            StartLevelUI::Build(canvas);
        });
    }

    // Begins anew, with a level in place of all others.
    void Begin(const LevelView& level) {
        for (const auto& file : std::filesystem::directory_iterator(folder / "assets/levels"))
            if (file.path().extension() == ".json")
                std::ofstream(file.path()) << ToJson(level).Dump();
        KillAndRestart();
        LogIn();
    }
    // …and an ordinary player before it, who knows it all.
    void Begin(int number, LevelView level = EasyLevel()) {
        level.ColorBoosterNeeded = 100;
        Begin(level);
        LevelVisit::Random.Reseed(1);
        Player& player = Player::Instance;
        player.CurrentLevel = player.BoosterDoubleTapLastLevel = number;
        const std::int64_t over = BackendSession::GetServerTimeMilliseconds() - 1; // bought long ago
        player.Buffs = {over, over, over, over};
        player.TutorialTags = {"booster_use_0",    "booster_use_1",    "booster_use_2", "firefly_charge",
                               "power_2_unlocked", "power_3_unlocked", "firefly",       "booster4",
                               "shuffle_skill",    "invalid_move"};
    }
    static LevelView EasyLevel() {
        LevelView level =
            View("Entry+R Entry+G Entry+B Entry+G Entry+P / G B R P B / B R G R P / R G B P G / P B G R B");
        level.Id = "easy";
        level.AmountOfMoves = 12;
        level.Goals = {{GoalType::Red, 6}, {GoalType::Green, 6}};
        return level;
    }

    static bool TapWhenThere(const char* button) {
        return Engine::RunUntil([button] { return AutoPlayer::TapButton(button); }, 60);
    }
    void OpenStartDialog() {
        SceneChange::Instance->LoadScene("World Environment", true);
        Engine::RunFor(3);
        Scenes::First<StartLevelUI>()->OpenDialog();
        Engine::RunFor(0.5);
    }
    void StartLevel() {
        OpenStartDialog();
        ASSERT_TRUE(TapWhenThere("LEVEL/START/PLAY"));
        ASSERT_TRUE(
            Engine::RunUntil([] { return Match3Game::Instance && Match3Game::Instance->LevelStarted; }, 30));
    }
    static void ReachWorld() {
        ASSERT_TRUE(Engine::RunUntil([] { return Scenes::ActiveName() == "World Environment"; }, 30));
        Frames(2);
    }

    static Match3Game& Level() { return *Match3Game::Instance; }
    static Match3UI& Display() { return *Match3UI::Instance; }
};

}
