#include "match3/scene/pieces/board/BoardEffects.h"

#include "kit/Effects.h"
#include "kit/Layers.h"
#include "platform/Drawing.h"

namespace ORVO::Match3 {

static constexpr const char* Names[BoardEffects::Kinds] = {
    "pop", "splinters", "shards", "pebbles", "grass", "threads", "honey", "sparkle", "blast", "wave", "warp"};

void BoardEffects::Play(Kind kind, Vec3 place, Color color, float size) {
    ParticleSystem& system = *systems[kind];
    system.Object().SetPosition(place);
    system.Object().SetLocalScale(size);
    // Those that are out keep their colours.
    for (ParticleSystem* part : system.Object().GetAllInChildren<ParticleSystem>())
        part->Settings.Colors.assign(1, part == &system ? color : Mix(color, Color(), 0.25f));
    system.Play();
}

BoardEffects& BoardEffects::Build(SceneObject& parent) {
    auto& effects = parent.AddChild<BoardEffects>("Effects");
    for (int kind = 0; kind < Kinds; ++kind) {
        effects.systems[kind] = Effects::Add(effects.Object(), Names[kind]);
        for (ParticleSystem* part : effects.systems[kind]->Object().GetAllInChildren<ParticleSystem>())
            part->Layer = Layers::Match3Effects;
    }
    return effects;
}

}
