#pragma once

namespace ORVO::Match3 {

class Match3Game;
struct TileInternal;

// Makes the player's moves: swaps two neighbours, or sets off a booster that was tapped twice.
namespace MoveService {

// For whoever has asked `Match3Game::CanHaveInput`. The same tile twice for a double tap. A swap that makes
// nothing is shown, undone and costs nothing. False when the move was refused.
bool AttemptToMakeMove(Match3Game& game, TileInternal& from, TileInternal& to);

}

}
