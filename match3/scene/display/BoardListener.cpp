#include "match3/scene/display/BoardListener.h"

#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/lessons/Match3Tutorials.h"
#include "match3/scene/pieces/boosters/Booster.h"
#include "match3/scene/pieces/boosters/ColorBooster.h"
#include "match3/scene/pieces/collectables/LawnMower.h"
#include "match3/scene/pieces/overlays/TableCloth.h"
#include "match3/scene/play/Match3Game.h"

namespace ORVO::Match3 {

void ListenToBoard(Match3Game& board, Match3UI& display, Match3Tutorials& lessons) {
    board.BoosterAppeared.Add(lessons, &Match3Tutorials::BoosterAppeared);
    board.ColorBoosterLanded.Add(display, [&](ColorBooster&) { display.OnColorBoosterSpawned(); });
    board.ColorBoosterLanded.Add(lessons, &Match3Tutorials::FireFlyTutorial);
    board.RockCracked.Add(lessons, [&] {
        if (board.CurrentLevel == 101) // the first level with rocks
            lessons.TutorialRocksCracked();
    });

    // Boosters get words while the level is played, and coins once it is won.
    board.BoosterSetOff.Add(display, [&](Booster& booster) {
        if (!board.CollectingCoins)
            display.ShowBoosterFloater(booster);
    });
    board.ColorBoostersMet.Add(display, &Match3UI::ShowDoubleColorBoosterFloater);
    board.BoosterSpent.Add(display, [&](Vec3 place, int coins) {
        if (board.CollectingCoins)
            display.SpawnBoosterCoin(place, coins);
    });

    board.LawnMowerCollects.Add(display, &Match3UI::FlyToLawnMower);
    board.TableClothCollects.Add(display, &Match3UI::FlyToTableCloth);
    board.HiddenObjectArrived.Add(display, &Match3UI::FoundHiddenObject);
    board.MovesArrived.Add(display, [&](int moves) {
        board.Level->AmountOfMoves.AddDisplay(moves);
        display.PunchMoveAmount();
        display.ShowMovesFloater(moves);
    });
}

}
