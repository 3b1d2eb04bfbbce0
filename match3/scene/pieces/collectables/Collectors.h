#pragma once

namespace ORVO::Match3 {

class Block;

// Lawn mowers and table cloths collect the pieces of their colour. These say whether one takes the block,
// and have a picture of it fly there.
bool CollectForLawnMower(Block& block);
bool CollectForTableCloth(Block& block);

}
