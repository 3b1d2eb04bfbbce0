/*
 * Plays the particle bursts of the board from one set of systems per kind. Build creates them all
 * below one object, and Play moves the set of the wanted kind to the place, colours it and starts
 * it.
 */
#include "match3/scene/pieces/board/BoardEffects.h"

#include "kit/Effects.h"
#include "kit/Layers.h"
#include "platform/Drawing.h"

#include <algorithm>

namespace ORVO::Match3 {

// In the order of the enum, which serves as the index here and in systems.
static constexpr const char* Names[BoardEffects::Kinds] = {
    "pop", "splinters", "shards", "pebbles", "grass", "threads", "honey", "sparkle", "blast", "wave", "warp"};

// As strong as it can be, and in the dark.
static Color Deep(Color color, float light) {
    float most = std::max({color.R, color.G, color.B});
    // Pushes the weaker channels further down and leaves the strongest alone, apart from the
    // light. With light 1, (1, 0.5, 0) gives 0.5 - 0.175 = 0.325 for green, and blue falls to
    // -0.35, which is cut to 0.
    auto channel = [&](float value) { return (value - (most - value) * 0.35f) * light; };
    return {std::max(0.0f, channel(color.R)), std::max(0.0f, channel(color.G)),
            std::max(0.0f, channel(color.B)), color.A};
}

// A pop mixes three shades of the piece's colour. For other kinds the main system takes the colour
// as it is, and the parts below it one mixed a quarter of the way to the default.
void BoardEffects::Play(Kind kind, Vec3 place, Color color, float size) {
    ParticleSystem& system = *systems[kind];
    system.Object().SetPosition(place);
    system.Object().SetLocalScale(size);
    // Those that are out keep their colours.
    for (ParticleSystem* part : system.Object().GetAllInChildren<ParticleSystem>())
        if (kind == Pop)
            part->Settings.Colors = {color, Deep(color, 1), Deep(color, 0.8f)};
        else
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
