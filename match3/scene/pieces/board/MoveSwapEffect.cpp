/*
 * Plays a gust and a sound halfway between two tiles that are swapped. Build makes two copies of
 * the same effect, one of them turned upright, and has to run before the first swap, which picks
 * one by whether the tiles lie in a row.
 */
#include "match3/scene/pieces/board/MoveSwapEffect.h"

#include "kit/Effects.h"
#include "kit/Layers.h"
#include "kit/audio/AudioManager.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "platform/Drawing.h"

namespace ORVO::Match3 {

void MoveSwapEffect::PlaySwapEffect(const Tile& tile1, const Tile& tile2) {
    if (&tile1 == &tile2)
        return;
    Vec3 one = tile1.Object().Position(), other = tile2.Object().Position();
    ParticleSystem& effect = *(one.Y == other.Y ? HorizontalEffect : VerticalEffect);
    // Tiles at X 2 and X 3 of one row put it at X 2.5.
    effect.Object().SetPosition(Mix(one, other, 0.5f));
    effect.Play();
    AudioManager::Play("board/swap");
}

MoveSwapEffect& MoveSwapEffect::Build(SceneObject& parent) {
    auto& swap = parent.AddChild<MoveSwapEffect>("MoveSwapEffect");
    auto add = [&](const char* name, float turned) {
        ParticleSystem& wind = Effects::Add(swap.Object(), "wind");
        wind.Object().Name = name;
        wind.Object().SetLocalRotation(Quat::AboutZ(turned));
        // An effect can consist of several particle systems, and each has its own layer.
        for (ParticleSystem* part : wind.Object().GetAllInChildren<ParticleSystem>())
            part->Layer = Layers::Match3Effects;
        return Ref<ParticleSystem>(wind);
    };
    swap.HorizontalEffect = add("Horizontal", 0);
    swap.VerticalEffect = add("Vertical", -90);
    return swap;
}

}
