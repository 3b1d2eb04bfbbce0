#pragma once

// What a lost level costs the player, by the rule that books it. Whoever warns of that asks in every frame:
// the shop may bring an hour of lives without end, and that may be over in the middle of something.
namespace ORVO::Deeds {

bool LossCostsLife();     // of the try that runs
bool NextLossCostsLife(); // of one that would begin now

}
