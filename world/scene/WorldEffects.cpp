/*
 * Holds a fixed table of particle effects, in which a name goes with a function that fills in the
 * settings of a particle system. Adding an effect looks for its name from the top of the table,
 * hangs a new particle system below the given object and lets the function found write into that
 * system's own settings. Dust, sparks, petals and splash set a burst; smoke, rain and butterflies
 * set a rate instead and loop from the moment they are enabled. What a function leaves alone keeps
 * the value that the settings start with.
 */
#include "world/scene/WorldEffects.h"

#include "platform/Drawing.h"

namespace ORVO {

namespace {

struct Effect {
    const char* Name;
    // A plain function pointer, so the lambdas in the table must not capture anything.
    void (*Set)(ParticleSystem::Settings& set);
};

void Use(ParticleSystem::Settings& set, std::initializer_list<const char*> pictures) {
    for (const char* picture : pictures)
        set.Pictures.push_back(Sprites::Get(picture));
}

// Names have to differ, as the search stops at the first match and a second entry of the same name
// would not be reached.
const Effect Effects[] = {
    {"dust", // something heavy has come down, or goes
     [](ParticleSystem::Settings& set) {
         Use(set, {"particle/dust", "particle/smoke"});
         set.Burst = 22;
         set.LifeLeast = 0.5f, set.LifeMost = 1.1f;
         set.SpeedLeast = 0.4f, set.SpeedMost = 2.2f;
         set.Direction = 90, set.Spread = 200;
         set.Drag = 1.6f;
         set.SizeLeast = 0.5f, set.SizeMost = 1.3f;
         set.SizeOverLife = Curve::Through({{0, 0.5f}, {1, 1.3f}});
         set.AlphaOverLife = Curve::Through({{0, 0.9f}, {0.5f, 0.6f}, {1, 0}});
         set.TurnLeast = -60, set.TurnMost = 60;
         set.Radius = 0.9f;
         set.Colors = {Color::Hex(0xF4E6C8), Color::Hex(0xE3D0AC), Color::Hex(0xFFFFFF)};
     }},
    {"sparks", // something is finished, and beautiful
     [](ParticleSystem::Settings& set) {
         Use(set, {"particle/sparkle", "particle/star"});
         set.Burst = 18;
         set.LifeLeast = 0.6f, set.LifeMost = 1.2f;
         set.SpeedLeast = 1, set.SpeedMost = 3;
         set.Gravity = 1.5f;
         set.SizeLeast = 0.15f, set.SizeMost = 0.4f;
         set.TurnLeast = -120, set.TurnMost = 120;
         set.Radius = 0.8f;
     }},
    {"petals",
     [](ParticleSystem::Settings& set) {
         Use(set, {"particle/petal", "particle/petal-white", "particle/leaf"});
         set.Burst = 20;
         set.LifeLeast = 0.9f, set.LifeMost = 1.8f;
         set.SpeedLeast = 0.8f, set.SpeedMost = 2.4f;
         set.Gravity = 1.2f, set.Drag = 0.8f;
         set.SizeLeast = 0.15f, set.SizeMost = 0.32f;
         set.TurnLeast = -200, set.TurnMost = 200;
         set.Radius = 0.8f;
     }},
    {"splash",
     [](ParticleSystem::Settings& set) {
         Use(set, {"particle/drop"});
         set.Burst = 26;
         set.LifeLeast = 0.5f, set.LifeMost = 0.9f;
         set.SpeedLeast = 1.5f, set.SpeedMost = 3.5f;
         set.Direction = 90, set.Spread = 70;
         set.Gravity = 7;
         set.SizeLeast = 0.1f, set.SizeMost = 0.24f;
         set.Radius = 0.5f;
     }},
    {"smoke", // from a chimney, as long as it is there
     [](ParticleSystem::Settings& set) {
         Use(set, {"particle/smoke"});
         // With lives of 2.6 to 3.6, this keeps about four to six puffs in the air.
         set.Rate = 1.6f;
         set.Loops = set.PlayOnEnable = true;
         set.LifeLeast = 2.6f, set.LifeMost = 3.6f;
         set.SpeedLeast = 0.35f, set.SpeedMost = 0.6f;
         set.Direction = 75, set.Spread = 24;
         set.SizeLeast = 0.4f, set.SizeMost = 0.6f;
         set.SizeOverLife = Curve::Through({{0, 0.5f}, {1, 2}});
         // Starts from nothing, so that a new puff fades in above the chimney instead of popping
         // up.
         set.AlphaOverLife = Curve::Through({{0, 0}, {0.15f, 0.7f}, {1, 0}});
         set.TurnLeast = -20, set.TurnMost = 20;
     }},
    {"rain", // over the whole garden
     [](ParticleSystem::Settings& set) {
         Use(set, {"particle/drop"});
         // Drops live for 0.4 to 0.6, so about 400 of them are there at a time. A longer life
         // raises that number in proportion.
         set.Rate = 800;
         set.Loops = set.PlayOnEnable = true;
         set.LifeLeast = 0.4f, set.LifeMost = 0.6f;
         set.SpeedLeast = 14, set.SpeedMost = 18;
         set.Direction = 262, set.Spread = 3;
         set.SizeLeast = 0.14f, set.SizeMost = 0.26f;
         set.AlphaOverLife = Curve::Through({{0, 0}, {0.2f, 0.8f}, {0.8f, 0.8f}, {1, 0}});
         set.Radius = 15;
     }},
    {"butterflies", // petals that take their time
     [](ParticleSystem::Settings& set) {
         Use(set, {"particle/petal", "particle/petal-white"});
         // One in two seconds, living for 3 to 5, makes about two at a time.
         set.Rate = 0.5f;
         set.Loops = set.PlayOnEnable = true;
         set.LifeLeast = 3, set.LifeMost = 5;
         set.SpeedLeast = 0.2f, set.SpeedMost = 0.5f;
         set.Direction = 60, set.Spread = 120;
         set.SizeLeast = 0.12f, set.SizeMost = 0.2f;
         set.AlphaOverLife = Curve::Through({{0, 0}, {0.2f, 1}, {0.8f, 1}, {1, 0}});
         set.TurnLeast = -90, set.TurnMost = 90;
         set.Radius = 1;
     }},
};

}

std::vector<std::string> WorldEffects::Names() {
    std::vector<std::string> names;
    for (const Effect& effect : Effects)
        names.push_back(effect.Name);
    return names;
}

ParticleSystem* WorldEffects::Add(SceneObject& parent, std::string_view name) {
    // The name is compared by its letters, not by its address, so a text built at run time finds
    // its effect too.
    for (const Effect& effect : Effects)
        if (effect.Name == name) {
            auto& particles = parent.AddChild<ParticleSystem>(std::string(name));
            particles.Order = 1; // before whatever it rises from
            // Writes into the settings of this one system, so a caller may change them afterwards
            // without touching other effects of that name.
            effect.Set(particles.Set);
            return &particles;
        }
    // By now nothing has been added to the parent, so an unknown name leaves the scene as it was.
    return nullptr;
}

}
