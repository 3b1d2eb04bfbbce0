#pragma once

namespace ORVO {

struct PlayerEvent;

}

namespace ORVO::Match3 {

class Match3Game;

// Players who win level after level in the stacker event begin with its boosters. They drop out of a cup,
// and then the level starts or, if it has started already, goes on.
void SpawnStackerEventBoosters(Match3Game& game, const PlayerEvent& event);

}
