/*
 * Flies small pictures to a target, reports their landing and recycles them through a pool. A
 * caller takes a floater from GetUnusedFloater and starts a flight; landing hides the picture,
 * plays a sound and calls OnTargetReached, and after a pause Kill hands the floater back.
 * CurrencyFloater and Floater run on tween sequences, while FloaterGuidingMissile steers itself
 * frame by frame. A reused floater keeps its earlier Value and OnTargetReached, so callers set
 * them anew.
 */
#include "kit/currency/Floaters.h"

#include "kit/Kit.h"
#include "kit/audio/AudioManager.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/EngineRandom.h"
#include "platform/Interface.h"
#include "platform/Scenes.h"

#include <algorithm>

namespace ORVO {

void FloaterBase::Kill() {
    if (OnKill)
        OnKill(*this);
    else
        Object().Destroy();
}

// Undoes the last flight, which left the picture hidden and the scale at 0.8.
void CurrencyFloater::Appear(Vec3 at) {
    Object().SetPosition(at);
    FloaterImage->Object().SetActive(true);
    AudioManager::Play(FlyAudioAsset);
    Object().SetLocalScale(1.2f);
}

void CurrencyFloater::Fly(Sequence& flight, Vec3 to, float flyTime, Ease xEase, Ease yEase) {
    Vec3 target = Object().Parent()->WorldToLocal(to);
    flight.Append(MoveLocalXTo(Object(), target.X, flyTime).With(xEase))
        .Join(MoveLocalYTo(Object(), target.Y, flyTime).With(yEase))
        .Join(ScaleTo(Object(), 0.8f, flyTime).With(Ease::OutCubic))
        .Call([this] { Land(); })
        .Pause(FloaterParticle ? FloaterParticle->Settings.Duration : 0)
        .Call([this] { Kill(); });
}

void CurrencyFloater::FlyFromTo(Vec3 from, Vec3 to, float flyTime, Ease xEase, Ease yEase) {
    Appear(from);
    Sequence flight(*this);
    Fly(flight, to, flyTime, xEase, yEase);
}

// The throw is an offset in the parent's units, while from and to are places in the world. With
// wait 0.15 and flyTime 0.6 it lands after 0.2 + 0.25 + 0.6 = 1.05 seconds.
void CurrencyFloater::BurstAndFly(Vec3 from, Vec2 thrown, float wait, Vec3 to, float flyTime) {
    Appear(from);
    Vec3 place = Object().LocalPosition();
    Sequence flight(*this);
    flight.Append(MoveLocalXTo(Object(), place.X + thrown.X, 0.2).With(Ease::OutCubic))
        .Join(MoveLocalYTo(Object(), place.Y + thrown.Y, 0.2).With(Ease::OutCubic))
        .Pause(0.1 + wait);
    // Different eases for x and y bend the path: halfway through the time, x has covered half of
    // its way and y only an eighth.
    Fly(flight, to, flyTime, Ease::InOutSine, Ease::InCubic);
}

// The object stays active so its particles can fade, and it isn't in the pool yet, so the callback
// can't be handed this same floater.
void CurrencyFloater::Land() {
    AudioManager::Play(LandAudioAsset);
    FloaterImage->Object().SetActive(false);
    if (FloaterParticle)
        FloaterParticle->Stop();
    if (OnTargetReached)
        OnTargetReached(*this);
}

void Floater::PlaceOnTransform(const SceneObject& from) {
    Vec3 place = from.Position();
    Object().SetPosition(Vec3(place.X, place.Y, 0));
    Object().SetLocalRotation(from.LocalRotation());
    Object().SetLocalScale(from.LocalScale());
}

// Call it once the floater is in place, or the cleared trail would draw a line from the old spot.
// The stay is the longer of the two: a delay of 0.1 and a trail lasting 0.5 give 0.5.
float Floater::Depart() {
    float wait = DestroyDelay;
    Visuals->SetActive(true);
    if (TrailRenderer) {
        TrailRenderer->Clear();
        wait = std::max(wait, TrailRenderer->Lasts);
    }
    AudioManager::Play(FlyAudioClip);
    return wait;
}

void Floater::FlyFromTo(const SceneObject& from, const SceneObject& to) {
    PlaceOnTransform(from);
    float wait = Depart();
    float duration = Distance(from.Position(), to.Position()) * FlySpeed;
    Sequence flight(*this);
    flight.Append(JumpTo(Object(), to.Position(), JumpPower, 1, duration).With(Ease::InSine))
        .Join(TurnTo(Object(), to.Rotation(), duration).With(Ease::InOutSine))
        .Join(ScaleTo(Object(), to.LocalScale(), duration).With(Ease::InOutSine))
        .Call([this] { Land(); })
        .Pause(wait)
        .Call([this] { Kill(); });
}

void Floater::FlyFromTo(Vec3 from, Vec3 to, float flyTime) {
    Object().SetPosition(from);
    float wait = Depart();
    Sequence flight(*this);
    flight.Append(JumpTo(Object(), to, JumpPower, 1, flyTime).With(Ease::InSine))
        .Call([this] { Land(); })
        .Pause(wait)
        .Call([this] { Kill(); });
}

void Floater::Land() {
    Visuals->SetActive(false);
    AudioManager::Play(LandAudioClip);
    if (OnTargetReached)
        OnTargetReached(*this);
}

void FloaterGuidingMissile::OnCreate() {
    particleSystems = Object().GetAllInChildren<ParticleSystem>();
    trailRenderers = Object().GetAllInChildren<TrailRenderer>();
    images = Object().GetAllInChildren<Image>();
}

void FloaterGuidingMissile::FlyFromTo(const SceneObject& from, const SceneObject& to) {
    SceneObject& self = Object();
    const SceneObject& parent = *self.Parent();
    // Projects a world place through the camera onto the parent's rect; without a camera or rect,
    // or when that fails, it takes the parent's local x and y.
    auto onPlane = [&](Vec3 place) {
        Vec2 local;
        if (Camera::Main() && parent.Rect() &&
            parent.Rect()->ToLocal(Camera::Main()->WorldToScreen(place), local))
            return Vec3(local);
        return Vec3(parent.WorldToLocal(place).XY());
    };
    target = onPlane(to.Position());
    self.SetLocalRotation(Quat::AboutZ(EngineRandom::Real(MinStartRotation, MaxStartRotation)));
    self.SetLocalPosition(onPlane(from.Position()));
    speed = EngineRandom::Real(StartSpeedMin, StartSpeedMax);
    turnDelay = EngineRandom::Real(TurnDelayMin, TurnDelayMax);
    turnSpeed = EngineRandom::Real(StartTurnLerpSpeedMin, StartTurnLerpSpeedMax);
    onTarget = false;
    AudioManager::Play(FlyAudioClip);
    for (TrailRenderer* trail : trailRenderers)
        trail->Clear();
    for (Image* image : images)
        image->SetEnabled(true);
}

void FloaterGuidingMissile::OnUpdate() {
    if (onTarget)
        return;
    SceneObject& self = Object();
    float frame = Time::Frame();
    Vec3 way = target - self.LocalPosition();
    Quat heading = Quat::AboutZ(std::atan2(way.Y, way.X) * 180 / Pi);
    if (turnDelay > 0)
        turnDelay -= frame;
    else {
        turnSpeed = std::min(MaxTurnLerpSpeed, turnSpeed + frame * TurnLerpAcceleration);
        self.SetLocalRotation(Slerp(self.LocalRotation(), heading, frame * turnSpeed));
    }
    speed = std::min(MaxSpeed, speed + frame * Acceleration);

    // Distances count in canvas units, the speed in units of the world.
    float distance = way.Length();
    // Within this range it turns harder the closer it gets, so it doesn't circle the target. At
    // speed 25 the range is 250, and at distance 125 it turns by 1 - 0.25 = 0.75 of the angle
    // left.
    float near = 10 * speed;
    if (distance <= near)
        self.SetLocalRotation(Slerp(self.LocalRotation(), heading, 1 - distance * distance / (near * near)));
    // The world step in canvas units: speed 25, a frame of 0.02 and a scale of 0.01 give 50. The
    // floor avoids dividing by zero.
    float step = speed * frame / std::max(1e-6f, self.Parent()->WorldScale().X);
    // The second test lands it in a long frame that would otherwise carry it past the target.
    if (distance * distance <= speed * speed * 1.2f || distance <= step)
        OnTarget();
    else
        self.SetPosition(self.Position() + self.Right() * (speed * frame));
}

void FloaterGuidingMissile::OnTarget() {
    onTarget = true;
    Object().SetLocalPosition(target);
    AudioManager::Play(LandAudioClip);
    for (ParticleSystem* particles : particleSystems)
        particles->Stop();
    for (Image* image : images)
        image->SetEnabled(false);
    if (OnTargetReached)
        OnTargetReached(*this);
    After(*this, DestroyDelay, [this] { Kill(); });
}

FloaterManager& FloaterManager::Build(SceneObject& parent, const char* name, const Template& floater) {
    auto& pool = UI::Fill(parent, name).Add<FloaterManager>();
    pool.FloaterTemplate = &floater;
    return pool;
}

// Takes the floater that has waited longest, drops those destroyed meanwhile and copies the
// template when none is left. Kill must come once per flight, or the list would hold a floater
// twice.
FloaterBase& FloaterManager::GetUnusedFloater() {
    while (!unusedFloaters.empty()) {
        Ref<FloaterBase> floater = unusedFloaters.front();
        unusedFloaters.erase(unusedFloaters.begin());
        if (!floater)
            continue;
        floater->Object().SetActive(true);
        return *floater;
    }
    auto& floater = FloaterTemplate->Copy<FloaterBase>(&Object());
    // A Ref instead of this: a floater that outlives the pool is then just switched off.
    Ref<FloaterManager> pool = this;
    floater.OnKill = [pool](FloaterBase& killed) {
        killed.Object().SetActive(false);
        if (pool)
            pool->unusedFloaters.push_back(killed);
    };
    floater.Object().SetActive(true);
    return floater;
}

}
