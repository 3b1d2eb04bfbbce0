#include "match3/scene/pieces/board/MoveSwapEffect.h"

#include "kit/audio/AudioManager.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "platform/Drawing.h"

namespace ORVO::Match3 {

void MoveSwapEffect::PlaySwapEffect(const Tile& tile1, const Tile& tile2) {
    if (&tile1 == &tile2)
        return;
    Vec3 one = tile1.Object().Position(), other = tile2.Object().Position();
    ParticleSystem& effect = *(one.Y == other.Y ? HorizontalEffect : VerticalEffect);
    effect.Object().SetPosition(Mix(one, other, 0.5f));
    effect.Play();
    AudioManager::Play("board/swap");
}

MoveSwapEffect& MoveSwapEffect::Build(SceneObject& parent) {
    auto& swap = parent.AddChild<MoveSwapEffect>("MoveSwapEffect");
    auto add = [](SceneObject& parent, const char* name, float direction) -> ParticleSystem& {
        auto& wind = parent.AddChild<ParticleSystem>(name);
        wind.Layer = Layer::Match3Effects;
        wind.Set.Pictures = {Sprites::Get("particle/sparkle")};
        wind.Set.Burst = 4;
        wind.Set.Duration = 0.1f;
        wind.Set.Direction = direction;
        wind.Set.Spread = 40;
        wind.Set.SpeedLeast = 1;
        wind.Set.SpeedMost = 2.5f;
        wind.Set.SizeLeast = 0.08f;
        wind.Set.SizeMost = 0.2f;
        wind.Set.Radius = 0.3f;
        return wind;
    };
    // To both sides of the way that the two pieces take.
    auto addBoth = [&](const char* name, float direction) {
        ParticleSystem& one = add(swap.Object(), name, direction);
        add(one.Object(), "Opposite", direction + 180);
        return Ref<ParticleSystem>(one);
    };
    swap.HorizontalEffect = addBoth("Horizontal", 90);
    swap.VerticalEffect = addBoth("Vertical", 0);
    return swap;
}

}
