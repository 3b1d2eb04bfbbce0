#pragma once

namespace ORVO::Match3 {

class Match3Game;

// Makes the views of the running level: its floor, tiles and everything on, under and over them.
void BuildBoard(Match3Game& game);
void ClearBoard(Match3Game& game);

}
