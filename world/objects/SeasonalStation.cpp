#include "world/objects/SeasonalStation.h"

#include "platform/Drawing.h"

namespace ORVO {

void SeasonalGrower::SetGrowthFraction(float fraction) {
    if (!GrowSprites.empty())
        Object().Get<SpriteRenderer>()->Picture =
            GrowSprites[std::size_t(float(GrowSprites.size() - 1) * Clamp01(fraction))];
}

void SeasonalStation::SetChoice(int index, bool instant) {
    UpgradeGroup::SetChoice(index, instant);
    growing.Kill();
    if (instant)
        return UpdateGrowers(1);
    growing = ValueTo(*this, 0, 1, 0.9, [this](float grown) { UpdateGrowers(grown); }).With(Ease::Linear);
}

void SeasonalStation::UpdateGrowers(float fraction) {
    for (SeasonalGrower* plant : Object().GetAllInChildren<SeasonalGrower>())
        plant->SetGrowthFraction(fraction);
}

}
