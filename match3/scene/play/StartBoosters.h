#pragma once

#include "platform/Routine.h"
#include "platform/Signal.h"
#include "player/events/LiveOpsEvents.h"

#include <optional>
#include <vector>

namespace ORVO::Match3 {

class Match3Game;

struct LevelStartBoosters {
    std::vector<int> BoostersToSpawn; // their radii
    int ColorBoostersToSpawn = 0;

    bool HasAnythingToSpawn() const { return !BoostersToSpawn.empty() || ColorBoostersToSpawn > 0; }
};

// The boosters that the player brings along: chosen before the level, won in an event, or bought with extra
// moves. They come to the board one after the other. Those for which there is no room, or that would be in
// the way of a lesson, stay due.
class StartBoosters {
public:
    explicit StartBoosters(Match3Game& game) : game(game) {}

    Routine SpawnLevelStartBoosters(); // then the player gets the board
    void SpawnBoosters(LevelStartBoosters boosters);
    bool AreDue() const;
    void SpawnBoostersAfterTutorial(); // those that are due

    Signal<> AllPlaced;

private:
    Routine PlaceBoosters(LevelStartBoosters boosters);
    Routine PlaceBoostersStillDue();

    Match3Game& game;
    LevelStartBoosters levelStartBoostersStillNeedToSpawn;
    std::optional<PlayerEvent> spawningStackerEvent; // its boosters are still to come
    bool placingBoostersStillDue = false;
};

}
