/*
 * Fits a picture to the rectangle of tiles it lies under and, once uncovered, flies it to the goal
 * and reports its arrival. SetOnTiles stores the tiles and links them back; PlayDestroyAnimation
 * undoes those links before anything moves.
 */
#include "match3/scene/pieces/overlays/HiddenObject.h"

#include "kit/Layers.h"
#include "kit/audio/AudioManager.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "platform/Drawing.h"
#include "platform/Tween.h"

#include <algorithm>

namespace ORVO::Match3 {

// The list must hold at least one tile, as the first one starts the bounds.
void HiddenObject::SetOnTiles(const std::vector<Ref<Tile>>& covered) {
    tiles = covered;
    Vec3 least = tiles.front()->Object().Position(), most = least;
    for (const Ref<Tile>& tile : tiles) {
        tile->HiddenObject = this;
        Vec3 place = tile->Object().Position();
        least = {std::min(least.X, place.X), std::min(least.Y, place.Y)};
        most = {std::max(most.X, place.X), std::max(most.Y, place.Y)};
    }
    // Positions are those of the middles, so a whole tile is added: middles at 2 and 3 span 2
    // units.
    float width = most.X - least.X + 1, height = most.Y - least.Y + 1;
    vertical = width < height;
    // The picture lies on its side, so a place taller than wide needs it turned. For the scale,
    // short side goes with height and long side with width: 6 by 3 on 2 by 1 tiles gives a third.
    if (vertical)
        Object().SetLocalRotation(Quat::AboutZ(90));
    // As large as its place, and no part of it beyond.
    Object().SetLocalScale(
        std::min(std::min(width, height) / Picture->Size.Y, std::max(width, height) / Picture->Size.X));
    Object().SetPosition(Mix(least, most, 0.5f));
}

void HiddenObject::PlayDestroyAnimation() {
    for (const Ref<Tile>& tile : tiles)
        if (tile)
            tile->HiddenObject = nullptr;
    Ref<SceneObject> goal = Host().HiddenObjectGoal;
    if (!goal)
        return Object().Destroy();
    AudioManager::Play("elements/found");
    SceneObject& self = Object();
    Vec3 here = self.Position(), there = goal->Position();
    // 0.08 seconds for each unit: 5 units take 0.4.
    double flight = Distance(here.XY(), there.XY()) * 0.08;
    BusyCounter::Guard busy = Host().Collecting.Take("hidden object"); // the end of the level waits for it
    Sequence found(*this);
    found.Pause(0.3).Call([this] { Picture->Layer = Layers::UIEffects; });
    found.Append(ScaleTo(self, self.LocalScale() * 1.2f, 0.5).With(Ease::InOutSine));
    // An upright one has been at 90 degrees since SetOnTiles.
    if (!vertical)
        found.Join(RotateTo(self, {0, 0, 90}, 0.5).With(Ease::OutBack));
    found.Join(MoveTo(self, here + Vec3(0.5f, 0.5f), 0.5).With(Ease::InOutSine));
    found.Pause(0.3)
        .Append(JumpTo(self, there, 2, 1, flight).With(Ease::InSine))
        .Join(ScaleTo(self, 0.2f, flight).With(Ease::InSine))
        .Call([this, busy]() mutable {
            busy.Release();
            Host().HiddenObjectArrived();
            AudioManager::Play("elements/found-arrives");
            Object().Destroy();
        });
}

}
