#pragma once

#include "match3/model/BlockInternal.h"

namespace ORVO {

// What the developers' menu and keys do to the running level. Without one they do nothing.
namespace BoardCheats {

void AutoPlay(); // or no longer
void AddMoves();
void OneMove();
void WinLevel();
void Shuffle();
void MakeBestMoveHint();
void PlayAgain();
void PlayAgainWithSeed(int change); // the board as it stands now, with other chances
void PlaceUnderPointer(const Match3::BlockInternal& made);

// Boards as they were before the last moves, the last one first.
constexpr int KeptBoards = 5;
void KeepBoards(); // every frame
void GoToPreviousGridState(int index);

// Colours the cells of the floor: 1 by the block that lies there, 2 by the one on its way there, 3 whether
// one is on its way, and what falls is red, 4 whether the cell is locked.
void ShowTileColours(int mode);

}

}
