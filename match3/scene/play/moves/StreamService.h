#pragma once

namespace ORVO::Match3 {

class Match3Game;

// The water of a level carries everything on it one tile on, at the end of each turn.
namespace StreamService {

void MoveStreams(Match3Game& game);

}

}
