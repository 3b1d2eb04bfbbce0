#pragma once

namespace ORVO {

// What the game that plays itself does in the world: it follows the story, spends its diamonds, and goes to
// the next level when none are left.
void RegisterAutoVisit();

}
