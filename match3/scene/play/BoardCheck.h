#pragma once

#include <string>
#include <vector>

namespace ORVO::Match3 {

class Match3Game;

// Compares the board that the player sees with that of the rules, once it has come to rest: every view stands
// where its record says and looks like it, nothing is left over, and nobody holds anything. And the rules'
// own board is sound. Returns what isn't so. A game that plays itself asks after every turn.
std::vector<std::string> FindBoardDifferences(const Match3Game& game);
void ReportBoardDifferences();

}
