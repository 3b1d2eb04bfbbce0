/*
 * Bursts sparkles halfway between two tiles that trade places and plays the swap sound. Build
 * hangs two particle systems under one object, alike but for name and direction, and
 * PlaySwapEffect picks one of them by how the tiles lie to each other.
 */
#include "match3/scene/moves/MoveSwapEffect.h"

#include "app/audio/AudioManager.h"
#include "match3/scene/tiles/Tile.h"
#include "platform/Drawing.h"

namespace ORVO::Match3 {

void MoveSwapEffect::PlaySwapEffect(const Tile& tile1, const Tile& tile2) {
    if (&tile1 == &tile2)
        return;
    Vec3 one = tile1.Object().Position(), other = tile2.Object().Position();
    // Tiles at (2, 5) and (3, 5) have equal Y and take the horizontal one; any difference in Y,
    // however small, takes the vertical one.
    ParticleSystem& effect = *(one.Y == other.Y ? HorizontalEffect : VerticalEffect);
    effect.Object().SetPosition(Mix(one, other, 0.5f));
    effect.Play();
    AudioManager::Play("board/swap");
}

MoveSwapEffect& MoveSwapEffect::Build(SceneObject& parent) {
    auto& swap = parent.AddChild<MoveSwapEffect>("MoveSwapEffect");
    auto add = [&](const char* name, float direction) {
        auto& wind = swap.Object().AddChild<ParticleSystem>(name);
        wind.Layer = Layer::Match3Effects;
        wind.Set.Pictures = {Sprites::Get("particle/sparkle")};
        wind.Set.Burst = 7;
        wind.Set.Duration = 0.1f;
        wind.Set.Direction = direction;
        wind.Set.Spread = 40;
        wind.Set.SpeedLeast = 1;
        wind.Set.SpeedMost = 2.5f;
        wind.Set.SizeLeast = 0.08f;
        wind.Set.SizeMost = 0.2f;
        wind.Set.Radius = 0.3f;
        return Ref<ParticleSystem>(wind);
    };
    swap.HorizontalEffect = add("Horizontal", 90);
    swap.VerticalEffect = add("Vertical", 0);
    return swap;
}

}
