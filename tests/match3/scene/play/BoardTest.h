#pragma once

#include "game/Startup.h"
#include "tests/match3/model/Board.h"
#include "tests/platform/EngineTest.h"

#include "base/Text.h"
#include "game/AutoPlayer.h"
#include "game/Match3Scene.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/MoveAdvice.h"
#include "player/LevelRecords.h"
#include "session/GameRoot.h"
#include "session/Player.h"

namespace ORVO::Match3 {

// A level in its scene, played as the editor tests one: nothing is booked, nobody else is there.
class BoardTest : public EngineTest {
protected:
    BoardTest() {
        [[maybe_unused]] static const bool once = (RegisterMatch3Scene(), true); // it outlives each test
        Scenes::Register("Editor", [] { Scenes::AddRoot("Editor"); });
        Startup::Initialize(true);
    }

    static void Load(const LevelView& level, int seed = 1) {
        if (MoveAdvice::AutoPlay && !Scenes::First<AutoPlayer>())
            AutoPlayer::Begin(); // closes the dialogs at the end
        LevelVisit::Random.Reseed(seed);
        Player::Instance.EditorLevel = std::make_shared<LevelViewEditor>(
            LevelViewEditor{.id = "test", .definition = level, .place = Player::Instance.CurrentLevel});
        Scenes::Load("Match3");
        Frames(2);
    }
    // Until the player may move.
    static void Play(const LevelView& level) {
        Load(level);
        ASSERT_TRUE(Engine::RunUntil(
            [&] { return Match3Game::Instance && Game().LevelStarted && Game().CanHaveInput(); }, 30));
    }

    static Match3Game& Game() { return *Match3Game::Instance; }

    // A board without any move is shuffled.
    static std::string BesideAMove(std::string board) {
        return Replace(std::move(board), " / ", " _ _ _ _ _ / ") + " _ P P W P";
    }
    static void MoveBeside() { // the one that is always there
        Grid& grid = Game().Board().Grid;
        Game().TryMoveTileInDirection(*grid.At(grid.Width() - 1, 0), {-1, 0});
    }
};

}
