#include "session/Match3GameData.h"

#include "match3/model/BlockInternal.h"

namespace ORVO::Match3 {

std::shared_ptr<Match3GameStats> Match3GameData::Stats = std::make_shared<Match3GameStats>();

void Match3GameData::ResetData() { Stats = std::make_shared<Match3GameStats>(); }

void Match3GameStats::CountSpawned(const BlockInternal& block) {
    if (block.IsColorBlock() && block.Color)
        ++ColorsSpawned[int(*block.Color)];
    else if (block.IsChestnut())
        ++ColorsSpawned[int(BlockColor::Brown)];
    else if (block.IsFallingObject())
        ++FallingObjectSpawned;
    else if (block.IsColorBooster())
        ++FireFlySpawned;
    else if (block.IsBooster() && block.Layers > 0 && block.Layers < int(BoostersSpawned.size()))
        ++BoostersSpawned[block.Layers];
}

}
