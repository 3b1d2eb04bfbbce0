#pragma once

#include <string>

namespace ORVO {

// The game that plays itself makes the best moves and buys whatever it likes. With `--best 70` it plays like
// an ordinary person: 30 of 100 moves are just any, a level takes three minutes, no money is paid, and
// whoever has no life left comes back when all of them are there again. What that was like is written down,
// for those who set prices, lives and levels: a line in the log for each level, and a summary.
namespace OrdinaryPlayer {

void Begin(int bestMoves);
bool Plays();

// Before the next level: true as long as the person is still busy with the last one, or waits for lives.
bool Rests();
// Some more moves for coins, when only a little is missing.
bool BuyMoves();

void Watch(); // now and then, while it plays
std::string Report();

}

}
