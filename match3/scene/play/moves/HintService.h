#pragma once

#include "match3/model/ScoreMove.h"
#include "platform/Ref.h"

#include <vector>

namespace ORVO::Match3 {

class Block;
using HintedBlocks = std::vector<Ref<Block>>;

// Points out a move to a player who hesitates: its blocks wiggle.
namespace HintService {

// Two colour boosters before everything, then the longest line, a colour booster, the largest booster. None
// when there is no move.
const ScoreMove* GetHintMatch(const std::vector<ScoreMove>& moves);

// Wherever the blocks are when it ends, they come to rest.
HintedBlocks ActiveHintEffect(const ScoreMove& hint);
void DeactivateHintEffect(const HintedBlocks& blocks);

}

}
