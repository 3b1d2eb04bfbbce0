#pragma once

#include "match3/model/ScoreMove.h"
#include "match3/scene/pieces/tiles/TileLock.h"

#include <memory>
#include <vector>

namespace ORVO::Match3 {

class Match3Game;

// So long a swap is shown, and then it comes to its matches: only what stands can be hit.
inline constexpr float SwapTime = 0.2f, SwapWait = SwapTime + 0.02f;

// One for each line of a move: its tiles stay as they are until what they held has gone.
using MatchLocks = std::vector<TileLock>;

// Plays matches out on the board: hits what they hit, leaves boosters where the larger ones were, and lets
// everything fall.
namespace MatchService {

MatchLocks LockMatches(const ScoreMove& move);
// A move of the player, or of the end of a level.
void MakeMatches(Match3Game& game, std::shared_ptr<ScoreMove> move, MatchLocks locks);

// Plays out the lines that stand on the board. False when there are none.
bool PlayStandingMatches(Match3Game& game);

// Each cascade sounds a step higher; the next move begins again.
void RewindComboSound();

}

}
