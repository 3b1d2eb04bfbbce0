#include "match3/scene/pieces/board/BoardEffects.h"

#include "platform/Drawing.h"

namespace ORVO::Match3 {

namespace {

using Settings = ParticleSystem::Settings;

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
Settings Chips(const char* picture, int count = 8, float size = 0.3f) {
    Settings set = Burst({picture}, count, 4.5f, size);
    set.Gravity = 12;
    set.Drag = 0.5f;
    set.TurnLeast = -360;
    set.TurnMost = 360;
    return set;
}

// One picture that spreads and fades.
Settings Spread(const char* picture, float from, float to, float seconds) {
    Settings set = Burst({picture}, 1, 0, to);
    set.SizeLeast = to;
    set.LifeLeast = set.LifeMost = seconds;
    set.SizeOverLife = Curve::Through({{0, from / to}, {0.5f, 0.85f}, {1, 1}});
    set.AlphaOverLife = Curve::Through({{0, 0.9f}, {0.4f, 0.7f}, {1, 0}});
    return set;
}

Settings Stars(int count, float speed, float size) {
    Settings set = Burst({"particle/sparkle", "particle/star"}, count, speed, size);
    set.TurnLeast = -120;
    set.TurnMost = 120;
    return set;
}

// From back to front.
std::vector<Settings> PartsOf(BoardEffects::Kind kind) {
    switch (kind) {
    case BoardEffects::Pop: {
        Settings bits = Chips("particle/confetti", 7, 0.34f);
        bits.LifeLeast = 0.3f;
        bits.LifeMost = 0.55f;
        return {Spread("particle/light", 0.8f, 1.7f, 0.25f), Spread("particle/ring", 0.3f, 1, 0.3f), bits,
                Stars(3, 3, 0.26f)};
    }
    case BoardEffects::Splinters: return {Chips("particle/splinter")};
    case BoardEffects::Shards: return {Chips("particle/shard")};
    case BoardEffects::Pebbles: return {Chips("particle/pebble")};
    case BoardEffects::Grass: return {Chips("particle/grass")};
    case BoardEffects::Threads: return {Chips("particle/thread")};
    case BoardEffects::Honey: return {Chips("particle/honey")};
    case BoardEffects::Sparkle: return {Stars(12, 3, 0.35f)};
    case BoardEffects::Blast: {
        Settings stars = Stars(14, 9, 0.5f), smoke = Burst({"particle/smoke"}, 8, 4, 1.1f);
        stars.Drag = smoke.Drag = 3;
        smoke.AlphaOverLife = Curve::Through({{0, 0.7f}, {1, 0}});
        return {smoke, Spread("effect/flash", 1, 3.2f, 0.35f), Spread("effect/blast", 0.6f, 2.2f, 0.28f),
                stars};
    }
    case BoardEffects::Wave: return {Spread("effect/wave", 0.15f, 1, 0.4f)};
    case BoardEffects::Warp: return {Burst({"particle/sparkle"}, 8, 2, 0.25f)};
    case BoardEffects::Kinds: break;
    }
    return {};
}

}

void BoardEffects::Play(Kind kind, Vec3 place, Color color, float size) {
    ParticleSystem& system = *systems[kind];
    system.Object().SetPosition(place);
    system.Object().SetLocalScale(size);
    // Those that are out keep their colours.
    for (ParticleSystem* part : system.Object().GetAllInChildren<ParticleSystem>())
        part->Set.Colors.assign(1, part == &system ? color : Mix(color, Color(), 0.25f));
    system.Play();
}

BoardEffects& BoardEffects::Build(SceneObject& parent) {
    auto& effects = parent.AddChild<BoardEffects>("Effects");
    for (int kind = 0; kind < Kinds; ++kind) {
        SceneObject* above = &effects.Object();
        for (const Settings& set : PartsOf(Kind(kind))) {
            auto& part = above->AddChild<ParticleSystem>("Particles");
            part.Layer = Layer::Match3Effects;
            part.Set = set;
            if (!effects.systems[kind]) {
                effects.systems[kind] = part;
                above = &part.Object(); // they play together
            }
        }
    }
    return effects;
}

}
