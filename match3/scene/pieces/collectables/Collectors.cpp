#include "match3/scene/pieces/collectables/Collectors.h"

#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/pieces/collectables/LawnMower.h"
#include "match3/scene/pieces/overlays/TableCloth.h"
#include "match3/scene/play/Match3Game.h"

namespace ORVO::Match3 {

bool CollectForLawnMower(Block& block) {
    Match3Game& game = *Match3Game::Instance;
    if (!block.BlockInternal->IsColorBlock() || !block.BlockInternal->Color)
        return false;
    for (const BlockInternal* mower : game.Board().LawnMowers)
        if (mower->Block && mower->IsSameColor(*block.BlockInternal->Color) &&
            mower->GetCollected() < mower->Needed) {
            static_cast<LawnMower*>(mower->Block)->Expect();
            game.Match3UI->FlyToLawnMower(static_cast<LawnMower&>(*mower->Block), block);
            return true;
        }
    return false;
}

bool CollectForTableCloth(Block& block) {
    Match3Game& game = *Match3Game::Instance;
    const BlockInternal& model = *block.BlockInternal;
    if (!model.IsChestnut() && !(model.IsColorBlock() && model.Color))
        return false;
    BlockColor color = model.IsChestnut() ? BlockColor::Brown : *model.Color;
    for (const TableClothInternal* cloth : game.Board().TableCloths)
        if (cloth->TableCloth && cloth->IsSameColor(color) && cloth->Collected < cloth->Needed) {
            game.Match3UI->FlyToTableCloth(static_cast<TableCloth&>(*cloth->TableCloth), block);
            return true;
        }
    return false;
}

}
