#pragma once

namespace ORVO {

struct PlayerEvent;

}

namespace ORVO::Match3 {

class Match3Game;
struct LevelStartBoosters;

// Players who win level after level in the stacker event begin with its boosters. They drop out of a cup, and
// then the level starts or, if it has started already, goes on. Those that find no room are added to `due`.
void SpawnStackerEventBoosters(Match3Game& game, const PlayerEvent& event, LevelStartBoosters& due);

}
