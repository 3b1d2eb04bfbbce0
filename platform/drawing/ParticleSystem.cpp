#include "platform/Engine.h"
#include "platform/EngineRandom.h"
#include "platform/drawing/DrawList.h"
#include "platform/drawing/Space.h"

#include <algorithm>

namespace ORVO {

constexpr std::size_t MostParticles = 2000;

void ParticleSystem::OnEnable() {
    if (Set.PlayOnEnable)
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
        system->Emit(system->Set.Burst);
    }
}

void ParticleSystem::Stop() {
    for (ParticleSystem* system : Object().GetAllInChildren<ParticleSystem>())
        system->played = -1;
}

void ParticleSystem::Clear() {
    for (ParticleSystem* system : Object().GetAllInChildren<ParticleSystem>())
        system->particles.clear();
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
    for (; count > 0 && particles.size() < MostParticles; --count) {
        float angle = (Set.Direction + Real(-Set.Spread / 2, Set.Spread / 2)) * Pi / 180;
        Vec3 speed =
            place.Direction({std::cos(angle), std::sin(angle)}) * Real(Set.SpeedLeast, Set.SpeedMost);
        Particle born = {place.Point(EngineRandom::InCircle() * Set.Radius), speed};
        born.Life = std::max(0.01f, Real(Set.LifeLeast, Set.LifeMost));
        born.Size = Real(Set.SizeLeast, Set.SizeMost) * scale;
        born.Turn = Real(Set.TurnLeast, Set.TurnMost);
        born.Angle = born.Turn != 0 ? Real(0, 360) : 0;
        born.Tint = Set.Colors.empty() ? Color() : EngineRandom::Pick(Set.Colors);
        born.Picture = Set.Pictures.empty() ? nullptr : EngineRandom::Pick(Set.Pictures);
        particles.push_back(born);
    }
}

void ParticleSystem::OnUpdate() {
    float seconds = Time::Frame();
    float fall = Set.Gravity * Object().WorldScale().Y / (space ? space->WorldScale().Y : 1) * seconds;
    float slower = std::exp(-Set.Drag * seconds);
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
    float streams = std::min(played, Set.Loops ? played : Set.Duration) - before;
    owed += std::max(0.0f, streams) * Set.Rate;
    int due = int(owed);
    owed -= float(due);
    Emit(due);
    if (played < Set.Duration)
        return;
    if (Set.Loops) {
        played = std::fmod(played, std::max(0.01f, Set.Duration));
        Emit(Set.Burst);
    } else {
        played = -1;
    }
}

void ParticleSystem::Draw(DrawList& list, Color color) {
    float scale = space ? space->WorldScale().X : 1;
    color = color * StartColor;
    for (const Particle& particle : particles) {
        if (!particle.Picture)
            continue;
        float age = particle.Age / particle.Life;
        float size = particle.Size * scale * Set.SizeOverLife.At(age);
        if (size <= 0)
            continue;
        Color tint = color * particle.Tint;
        tint.A *= Set.AlphaOverLife.At(age);
        list.Face(space ? space->ToWorld().Point(particle.Place) : particle.Place, size, particle.Angle);
        float height = particle.Picture->Height / particle.Picture->Width;
        list.Picture(*particle.Picture, {-0.5f, -height / 2, 1, height}, tint);
    }
}

}
