#pragma once

#include "player/events/LiveOpsEvents.h"

#include <functional>

namespace ORVO {

class Tracked;

namespace Calls {
struct LevelPlayed;
}

// What a player does that counts. Each deed changes the records by the rule that the backend follows, too,
// and reports it, in one function.
namespace Deeds {

// --- A level ---

// Fetches the player's level, a `LevelView`, and hands it to the owner; null when there is none. Whether
// lives are unlimited now counts for the whole try.
void LoadLevel(Tracked& owner, std::function<void(const Json& level)> loaded);
// At the first move: counts the try and takes the chosen boosters.
void StartLevel(int levelVersion);
void QuitLevel(int levelVersion); // before it
// At the end, won or lost: events, piggy bank, coins and the next level, or a life. Star points come with the
// answer. The report says what happened on the board; what the profile knows is added here. Returns the event
// tiers that the level has reached.
OrderedMap<int, EventRewardTier> FinishLevel(Calls::LevelPlayed level);

}

}
