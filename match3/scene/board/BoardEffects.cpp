/*
 * Builds one particle system for each kind of effect and plays it on demand. Build fills the table
 * from SettingsOf, and Play looks a system up by its kind, moves it, colours it and starts it. As
 * a kind has a single system, each call overwrites the place and colours of the call before. Build
 * must have run before the first Play.
 */
#include "match3/scene/board/BoardEffects.h"

#include "platform/Drawing.h"

namespace ORVO::Match3 {

namespace {

using Settings = ParticleSystem::Settings;

// The base of all the looks: speeds spread from 40% to 100% of the given one, sizes from half to
// full. With speed 4 and size 0.24, pieces start at 1.6 to 4 and measure 0.12 to 0.24.
Settings Burst(std::initializer_list<const char*> pictures, int count, float speed, float size) {
    Settings set;
    for (const char* picture : pictures)
        set.Pictures.push_back(Sprites::Get(picture));
    set.Burst = count;
    set.Duration = 0.1f;
    set.SpeedLeast = speed * 0.4f;
    set.SpeedMost = speed;
    set.SizeLeast = size * 0.5f;
    set.SizeMost = size;
    set.Drag = 2;
    set.SizeOverLife = Curve::Through({{0, 1}, {0.6f, 0.9f}, {1, 0}});
    return set;
}

// They fly off, turn, and fall.
Settings Chips(const char* picture) {
    Settings set = Burst({picture}, 8, 4.5f, 0.3f);
    set.Gravity = 12;
    set.Drag = 0.5f;
    set.TurnLeast = -360;
    set.TurnMost = 360;
    return set;
}

Settings SettingsOf(BoardEffects::Kind kind) {
    Settings set;
    switch (kind) {
    case BoardEffects::Pop:
        set = Burst({"particle/crumb", "particle/light"}, 9, 4, 0.24f);
        set.Gravity = 7;
        set.LifeLeast = 0.35f;
        set.LifeMost = 0.6f;
        break;
    case BoardEffects::Splinters: return Chips("particle/splinter");
    case BoardEffects::Shards: return Chips("particle/shard");
    case BoardEffects::Pebbles: return Chips("particle/pebble");
    case BoardEffects::Grass: return Chips("particle/grass");
    case BoardEffects::Threads: return Chips("particle/thread");
    case BoardEffects::Honey: return Chips("particle/honey");
    case BoardEffects::Sparkle:
        set = Burst({"particle/sparkle", "particle/star"}, 12, 3, 0.35f);
        set.TurnLeast = -120;
        set.TurnMost = 120;
        break;
    case BoardEffects::Blast:
        set = Burst({"particle/sparkle", "particle/star", "particle/light"}, 26, 9, 0.4f);
        set.LifeLeast = 0.4f;
        set.LifeMost = 0.9f;
        set.Drag = 3;
        break;
    case BoardEffects::Warp: return Burst({"particle/sparkle"}, 8, 2, 0.25f);
    // Kinds is only the number of effects; the loop in Build stops before it.
    case BoardEffects::Kinds: break;
    }
    return set;
}

}

void BoardEffects::Play(Kind kind, Vec3 place, Color color) {
    ParticleSystem& system = *systems[kind];
    system.Object().SetPosition(place);
    // Two tints: the colour itself, and one taken 35% of the way to the default colour.
    system.Set.Colors.assign({color, Mix(color, Color(), 0.35f)});
    system.Play();
}

BoardEffects& BoardEffects::Build(SceneObject& parent) {
    auto& effects = parent.AddChild<BoardEffects>("Effects");
    for (int kind = 0; kind < Kinds; ++kind) {
        auto& system = effects.Object().AddChild<ParticleSystem>("Particles");
        system.Layer = Layer::Match3Effects;
        system.Set = SettingsOf(Kind(kind));
        effects.systems[kind] = system;
    }
    return effects;
}

}
