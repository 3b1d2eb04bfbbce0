#pragma once

#include "match3/model/LevelInternal.h"
#include "player/DisplayInt.h"

namespace ORVO::Match3 {

// The level on the screen: the board of the rules, whose tiles and blocks know their views, and the moves
// that are left. Extra moves fly to their counter, and moves that are won or bought are added only here.
struct Level {
    explicit Level(std::shared_ptr<Match3::LevelInternal> level)
        : LevelInternal(std::move(level)), AmountOfMoves(LevelInternal->AmountOfMoves) {}

    std::shared_ptr<Match3::LevelInternal> LevelInternal;
    DisplayInt AmountOfMoves;
};

}
