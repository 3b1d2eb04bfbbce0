/*
 * Finds a collector for a block that is being taken. Both functions go through the board's list,
 * choose the first collector that has a view, the same colour and room left, and hand the block to
 * the host.
 */
#include "match3/scene/pieces/collectables/Collectors.h"

#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/collectables/LawnMower.h"
#include "match3/scene/pieces/overlays/TableCloth.h"

namespace ORVO::Match3 {

bool CollectForLawnMower(Block& block) {
    BoardHost& host = Host();
    // The colour may be missing, so it is tested before it is read below.
    if (!block.BlockInternal->IsColorBlock() || !block.BlockInternal->Color)
        return false;
    for (const BlockInternal* mower : host.Board().LawnMowers)
        if (mower->Block && mower->IsSameColor(*block.BlockInternal->Color) &&
            mower->GetCollected() < mower->Needed) {
            // Announced to the mower before the host sends the picture on its way.
            static_cast<LawnMower*>(mower->Block)->Expect();
            host.LawnMowerCollects(static_cast<LawnMower&>(*mower->Block), block);
            return true;
        }
    return false;
}

bool CollectForTableCloth(Block& block) {
    BoardHost& host = Host();
    const BlockInternal& model = *block.BlockInternal;
    if (!model.IsChestnut() && !(model.IsColorBlock() && model.Color))
        return false;
    // A chestnut counts as brown, whatever its own colour says.
    BlockColor color = model.IsChestnut() ? BlockColor::Brown : *model.Color;
    for (const TableClothInternal* cloth : host.Board().TableCloths)
        if (cloth->TableCloth && cloth->IsSameColor(color) && cloth->Collected < cloth->Needed) {
            host.TableClothCollects(static_cast<TableCloth&>(*cloth->TableCloth), block);
            return true;
        }
    return false;
}

}
