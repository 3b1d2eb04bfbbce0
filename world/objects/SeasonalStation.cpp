/*
 * Draws a bed's plants at a stage of growth between 0 and 1 and moves them through those stages
 * after a change or a harvest. `growing` holds the running tween: SetChoice completes it before it
 * changes the bed, and Harvest refuses to start while it runs.
 */
#include "world/objects/SeasonalStation.h"

#include "kit/audio/AudioManager.h"
#include "platform/Drawing.h"
#include "platform/Input.h"
#include "world/World.h"

namespace ORVO {

void SeasonalGrower::SetGrowthFraction(float fraction) {
    if (!GrowSprites.empty())
        Object().Get<SpriteRenderer>()->Picture =
            GrowSprites[std::size_t(float(GrowSprites.size() - 1) * Clamp01(fraction))];
}

void SeasonalStation::SetChoice(int index, bool instant) {
    const bool changes = index != GetCurrentChoice();
    growing.Complete(); // a harvest has hidden some of the plants
    UpgradeGroup::SetChoice(index, instant);
    if (instant || !changes)
        UpdateGrowers(1);
    else
        growing = Grow(0.9);
}

Tween SeasonalStation::Grow(double seconds) {
    return ValueTo(*this, 0, 1, seconds, [this](float grown) { UpdateGrowers(grown); }).With(Ease::Linear);
}

void SeasonalStation::UpdateGrowers(float fraction) {
    for (SeasonalGrower* plant : Object().GetAllInChildren<SeasonalGrower>())
        plant->SetGrowthFraction(fraction);
}

// A finger that is still down moves the picture.
void SeasonalStation::OnPointerRelease(float) {
    if (Input::Touches().empty())
        Harvest();
}

void SeasonalStation::Harvest() {
    int choice = GetCurrentChoice();
    if (growing.Running() || choice < 0)
        return;
    SceneObject& bed = *UpgradeChoices[choice].Object;
    AudioManager::Play("world/harvest");
    Sequence picking = FixGroup::PlayChildrenRemove(bed, FixRemoveAnimation::UpShrink);
    picking.Pause(0.4)
        .Call([this, &bed] {
            // The plants go back to seedlings before they are shown again, or they would flash up
            // fully grown.
            UpdateGrowers(0);
            for (SceneObject* plant : bed.Children())
                plant->SetActive(true);
        })
        .Append(Grow(2.5));
    // Covers picking, pause and regrowth together, so a second tap has to wait for all of it.
    growing = picking;
    World::Instance->AddSeasonStationCollectToQueue(Object().Name);
}

}
