#pragma once

#include "match3/model/LevelView.h"

namespace ORVO::Match3 {

// A level as its file has it: a line for each setting and for each row of the board, from the top, so that a
// change shows where it was made. Nothing stands there twice: further boards have only the cells that differ
// from `Layout`, and difficulties what differs from the level itself, which is the medium one.
//
// What says the same as `before`, the file until now, keeps its form, whatever the order of its words and
// fields; a level that wasn't changed at all is `before`, byte by byte.
std::string LevelText(const LevelView& level, const std::string& before = "");

// The level of such a file, with all its boards and difficulties. An `Error` names what can't be read.
LevelView ReadLevelText(const std::string& text);
// Throws it for a goal, a colour or the like that there isn't: lists are looked up by these numbers.
void CheckPlayed(const LevelView& level);
void CheckKinds(const LevelView& level); // also in what only the editor reads
void CheckKind(int number, int count, const std::string& where);

// Puts back what the file leaves out. One that says it all the same may contradict itself since somebody has
// changed it by hand: what is played counts.
void Complete(LevelView& level);

// The editor fills the boards of a level and its difficulties, the game plays one of each. This gives the
// level that one too: its first board, and what is of medium difficulty.
void MakePlayable(LevelView& level);

}
