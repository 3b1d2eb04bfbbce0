#pragma once

namespace ORVO::Match3 {

class Match3Game;
class Match3Tutorials;
class Match3UI;

// What happens in a level is shown by the display and explained by the lessons.
void ListenToBoard(Match3Game& board, Match3UI& display, Match3Tutorials& lessons);

}
