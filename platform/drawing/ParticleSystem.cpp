/*
 * Emits, moves and draws particles. `Play` starts a system and those below it with a burst,
 * `OnUpdate` ages and moves what lives and then emits what the rate and loops ask for, and `Draw`
 * turns each particle with a picture into a face. `played` is the time in the current round, or -1
 * when nothing more is emitted; particles already born still live out their time. With a `space`,
 * places and speeds are kept relative to it and brought into the world only in `Draw`.
 */
#include "platform/Engine.h"
#include "platform/EngineRandom.h"
#include "platform/drawing/DrawList.h"
#include "platform/drawing/Space.h"

#include <algorithm>

namespace ORVO {

constexpr std::size_t MostParticles = 2000;

void ParticleSystem::OnEnable() {
    if (Settings.PlayOnEnable)
        Play();
}

void ParticleSystem::OnDisable() {
    particles.clear();
    played = -1;
}

void ParticleSystem::Play() {
    for (ParticleSystem* system : Object().GetAllInChildren<ParticleSystem>()) {
        system->space = SpaceOf(*system);
        system->played = system->owed = 0;
        system->Emit(system->Settings.Burst);
    }
}

void ParticleSystem::Stop() {
    for (ParticleSystem* system : Object().GetAllInChildren<ParticleSystem>())
        system->played = -1;
}

bool ParticleSystem::Alive() const {
    for (const ParticleSystem* system : Object().GetAllInChildren<ParticleSystem>())
        if (system->played >= 0 || !system->particles.empty())
            return true;
    return false;
}

void ParticleSystem::Emit(int count) {
    using EngineRandom::Real;
    Matrix place = Object().ToWorld();
    if (space)
        place = space->ToWorld().Inverse() * place;
    float scale = place.AxisX.Length();
    // What doesn't fit is dropped, not made up for later.
    for (; count > 0 && particles.size() < MostParticles; --count) {
        float angle = (Settings.Direction + Real(-Settings.Spread / 2, Settings.Spread / 2)) * Pi / 180;
        Vec3 speed = place.Direction({std::cos(angle), std::sin(angle)}) *
                     Real(Settings.SpeedLeast, Settings.SpeedMost);
        Particle born = {place.Point(EngineRandom::InCircle() * Settings.Radius), speed};
        // Never 0, as `Draw` divides by it.
        born.Life = std::max(0.01f, Real(Settings.LifeLeast, Settings.LifeMost));
        born.Size = Real(Settings.SizeLeast, Settings.SizeMost) * scale;
        born.Turn = Real(Settings.TurnLeast, Settings.TurnMost);
        born.Angle = born.Turn != 0 ? Real(0, 360) : 0;
        born.Tint = Settings.Colors.empty() ? Color() : EngineRandom::Pick(Settings.Colors);
        born.Picture = Settings.Pictures.empty() ? nullptr : EngineRandom::Pick(Settings.Pictures);
        particles.push_back(born);
    }
}

void ParticleSystem::OnUpdate() {
    float seconds = Time::Frame();
    // Speeds are in units of `space`: an object scaled by 2 in a space scaled by 4 falls at half
    // its `Gravity` there.
    float fall = Settings.Gravity * Object().WorldScale().Y / (space ? space->WorldScale().Y : 1) * seconds;
    // The exponent makes two short frames slow a particle as much as one long one.
    float slower = std::exp(-Settings.Drag * seconds);
    for (Particle& particle : particles) {
        particle.Age += seconds;
        particle.Speed = particle.Speed * slower;
        particle.Speed.Y -= fall;
        particle.Place = particle.Place + particle.Speed * seconds;
        particle.Angle += particle.Turn * seconds;
    }
    std::erase_if(particles, [](const Particle& particle) { return particle.Age >= particle.Life; });

    if (played < 0)
        return;
    float before = played;
    played += seconds;
    // Without loops, only the part of the frame before the end counts: from 0.9, 0.2 seconds with
    // a Duration of 1 stream for 0.1.
    float streams = std::min(played, Settings.Loops ? played : Settings.Duration) - before;
    owed += std::max(0.0f, streams) * Settings.Rate;
    // The fraction waits for later frames, so low rates work too: 2.5 owed emits 2 and keeps 0.5.
    int due = int(owed);
    owed -= float(due);
    Emit(due);
    if (played < Settings.Duration)
        return;
    if (Settings.Loops) {
        // The rest goes into the next round: 2.1 of 2 seconds starts it at 0.1. The lower bound
        // keeps `fmod` from dividing by 0.
        played = std::fmod(played, std::max(0.01f, Settings.Duration));
        Emit(Settings.Burst);
    } else {
        played = -1;
    }
}

void ParticleSystem::Draw(DrawList& list, Color color) {
    float scale = space ? space->WorldScale().X : 1;
    for (const Particle& particle : particles) {
        if (!particle.Picture)
            continue;
        float age = particle.Age / particle.Life;
        float size = particle.Size * scale * Settings.SizeOverLife.At(age);
        if (size <= 0)
            continue;
        Color tint = color * particle.Tint;
        tint.A *= Settings.AlphaOverLife.At(age);
        list.Face(space ? space->ToWorld().Point(particle.Place) : particle.Place, size, particle.Angle);
        float height = particle.Picture->Height / particle.Picture->Width;
        list.Picture(*particle.Picture, {-0.5f, -height / 2, 1, height}, tint);
    }
}

}
