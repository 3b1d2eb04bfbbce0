#pragma once

namespace ORVO::Calls {

struct LevelPlayed;

}

namespace ORVO {

// A level counts as soon as it is won, though it is booked only when everything on the board has paid its
// coins. The report is kept in a file meanwhile: when the game ends before that, the next login books it.
namespace WonLevel {

void Remember(const Calls::LevelPlayed& report);
void BookIfForgotten(); // the profile has just come

}

}
