#pragma once

namespace ORVO::Match3 {

class BoardHost;
class Match3TileGrid;

// Makes the views of the host's board: its floor, tiles and everything on, under and over them.
void BuildBoard(BoardHost& game, Match3TileGrid& floor);
void ClearBoard(BoardHost& game);

}
