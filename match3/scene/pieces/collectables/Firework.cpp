/*
 * Launches rockets from a destroyed firework and steers each to its tile. PlayDestroyAnimation
 * chooses the targets and calls Fire, OnUpdate flies the rocket, and Explode hits the tile. The
 * host's TriggeredFireworks lists the tiles that rockets are heading for: Fire adds one and
 * Explode takes it out again.
 */
#include "match3/scene/pieces/collectables/Firework.h"

#include "kit/audio/AudioManager.h"
#include "match3/model/Fireworks.h"
#include "match3/model/Hits.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/board/AssetTemplates.h"
#include "match3/scene/pieces/board/BoardEffects.h"
#include "match3/scene/pieces/board/Match3AssetsList.h"
#include "match3/scene/pieces/board/PieceColors.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"

#include <algorithm>

namespace ORVO::Match3 {

void Firework::PlayDestroyAnimation() {
    AudioManager::Play("elements/firework-start");
    const Template* asset = Match3AssetsList::Instance().GetAsset("FireworkRocket");
    TileList targets = SelectTargets(Host().Board(), Host().TriggeredFireworks);
    for (int i = 0; asset && i < int(targets.size()); ++i) {
        FireworkRocket& rocket = asset->Copy<FireworkRocket>(Host().BlockObjectParent.Get());
        // Fanned out: three rockets start at -0.1, 0 and 0.1 beside the middle, turned by 30, 15
        // and 0 degrees.
        rocket.Object().SetPosition(Object().Position() + Vec3(0.1f * float(i - 1), 0));
        rocket.Object().SetLocalRotation(Quat::AboutZ(30 - 15 * float(i)));
        ShowPicture(*rocket.Object().GetInChildren<SpriteRenderer>(),
                    Sprites::Get(InColor("block/rocket", *BlockInternal->Color)));
        rocket.Fire(ViewOf(*targets[i]));
    }
    StartDestroyAnimation("Destroy");
}

void FireworkRocket::Fire(Tile& tile) {
    target = tile;
    spawning = Host().LockedForSpawning.Take("rocket");
    Host().TriggeredFireworks.push_back(tile.TileInternal);
}

void FireworkRocket::OnUpdate() {
    // True before Fire and again after Explode, while the object waits for its end.
    if (!target)
        return;
    constexpr float acceleration = 18, maxVelocity = 12, aimAcceleration = 3, explodeDistance = 0.45f;
    float frame = Time::Frame();
    // Full speed is reached after 12 / 18, about 0.67 seconds.
    velocity = std::min(maxVelocity, velocity + acceleration * frame);
    // From hardly at all to straight on within a second.
    angularVelocity = std::min(angularVelocity * (aimAcceleration * frame + 1) + 12 * frame, 60.0f);
    SceneObject& self = Object();
    Vec3 way = target->Object().Position() - self.Position();
    // The rocket flies along its own Y axis, hence the 90 degrees: a target straight to the right
    // gives 0 - 90 = -90.
    Quat heading = Quat::AboutZ(std::atan2(way.Y, way.X) * 180 / Pi - 90);
    self.SetRotation(Slerp(self.Rotation(), heading, std::min(1.0f, frame * angularVelocity)));
    float step = velocity * frame;
    // The step counts too, so that a long frame can't carry it past: at speed 12, a frame of 0.05
    // seconds moves it 0.6, more than 0.45.
    if (way.Length() < std::max(explodeDistance, step))
        return Explode();
    self.SetPosition(self.Position() + self.Rotation() * Vec3(0, step, 0));
}

void FireworkRocket::Explode() {
    BoardHost& host = Host();
    // Emptying the target stops OnUpdate from flying on or exploding twice.
    TileInternal& tile = *std::exchange(target, nullptr)->TileInternal;
    AudioManager::Play("elements/firework");
    host.Effects->Play(BoardEffects::Blast, ViewOf(tile).Object().Position());
    auto& targets = host.TriggeredFireworks;
    // Takes out one entry only, so another rocket on its way to the same tile keeps its own.
    if (auto found = std::find(targets.begin(), targets.end(), &tile); found != targets.end())
        targets.erase(found);
    spawning.Release();
    TakeHit(tile, host.Board());
    host.UpdateGrid();
    // Only the sprites vanish at once; the trail gets another second before the object goes.
    for (SpriteRenderer* picture : Object().GetAllInChildren<SpriteRenderer>())
        picture->SetEnabled(false);
    Object().Destroy(1);
}

}
