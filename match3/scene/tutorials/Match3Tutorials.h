#pragma once

#include "platform/SceneObject.h"

#include <string>

namespace ORVO::Match3 {

class Booster;
class ColorBooster;
class Tile;
struct ScoreMove;

// Teaches the player inside a level: dims the board but for what matters, speaks in a bubble, and lets only
// the shown move through. The scene tells it what happens and, while something shows, holds back what would
// disturb it.
class Match3Tutorials : public Component {
public:
    static Ref<Match3Tutorials> Instance;

    bool ShowingTutorial() const { return false; }

    void OnLevelStart() { AfterLevelTutorials(); } // the player has got the board
    void AfterLevelTutorials() {}                  // what the events and the shuffle button have to say
    void OnValidMove() {}                          // also when a tool has been used
    void InvalidMoveTutorial(Tile& /*from*/, Tile& /*to*/) {}
    void ShowHintTutorial(const ScoreMove& /*hint*/, const std::string& /*term*/, Vec2 /*position*/) {}
    // Where a bubble about a tile of that row doesn't cover it.
    static Vec2 GetTutorialPositionForRandomTile(int row) { return {0, row >= 5 ? -800.0f : -200.0f}; }

    void BoosterAppeared(Booster& /*booster*/) {}
    void FireFlyTutorial(ColorBooster& /*booster*/) {} // one has landed
    void FireFlyChargeTutorial() {}                    // the colour bar is full
    void TutorialRocksCracked() {}

    void ShearsOverlay(bool /*active*/) {} // a tool is selected
    void HideHandAndArrowHint() {}
    void AddTileToOverlay(Tile& /*tile*/) {} // the rake is taught, and goes there

protected:
    void OnCreate() override { Instance = this; }
};

}
