#pragma once

#include "platform/SceneObject.h"
#include "platform/Tween.h"

#include <functional>
#include <vector>

namespace ORVO {

class Image;
class ParticleSystem;
class Template;
class TrailRenderer;
struct AudioAsset;

// Something small that flies to where it is counted, and goes back to its pool when it has landed.
class FloaterBase : public Component {
public:
    std::function<void(FloaterBase&)> OnTargetReached;
    std::function<void(FloaterBase&)> OnKill; // set by its pool
    float Value = 0;

    void Kill();
};

enum class CurrencyType { Coin, Diamond, Life };

// A coin, diamond or heart on its curved way to or from the currency bar. Its value is negative on the
// way from the bar.
class CurrencyFloater : public FloaterBase {
public:
    Ref<Image> FloaterImage;
    Ref<ParticleSystem> FloaterParticle;
    CurrencyType Type = CurrencyType::Coin;
    AudioAsset* FlyAudioAsset = nullptr;
    AudioAsset* LandAudioAsset = nullptr;

    void FlyFromTo(Vec3 from, Vec3 to, float flyTime, Ease xEase, Ease yEase);
    // One of many that burst out, hang in the air for a moment, and then set off one after the other.
    void BurstAndFly(Vec3 from, Vec2 thrown, float wait, Vec3 to, float flyTime);

private:
    void Appear(Vec3 at);
    void Fly(Sequence& flight, Vec3 to, float flyTime, Ease xEase, Ease yEase);
    void Land();
};

// An icon that hops onto its target, with a trail if it has one.
class Floater : public FloaterBase {
public:
    Ref<ORVO::Image> Image;
    Ref<ORVO::TrailRenderer> TrailRenderer;
    Ref<SceneObject> Visuals;
    AudioAsset* FlyAudioClip = nullptr;
    AudioAsset* LandAudioClip = nullptr;
    float FlySpeed = 1; // seconds for each unit of the way
    float JumpPower = 1;
    float DestroyDelay = 2;

    // Takes place, turn and size of one object and ends with those of the other.
    void FlyFromTo(const SceneObject& from, const SceneObject& to);
    void FlyFromTo(Vec3 from, Vec3 to, float flyTime);

protected:
    void PlaceOnTransform(const SceneObject& from);

private:
    float Depart(); // how long it stays after landing
    void Land();
};

// Steers towards its target, faster and more surely the longer it flies.
class FloaterGuidingMissile : public FloaterBase {
public:
    float StartSpeedMin = 3, StartSpeedMax = 5;
    float Acceleration = 15, MaxSpeed = 25;
    float TurnDelayMin = 0.05f, TurnDelayMax = 0.2f;
    float StartTurnLerpSpeedMin = 2, StartTurnLerpSpeedMax = 2;
    float TurnLerpAcceleration = 10, MaxTurnLerpSpeed = 12;
    float MinStartRotation = -180, MaxStartRotation = 180;
    float DestroyDelay = 2;
    AudioAsset* FlyAudioClip = nullptr;
    AudioAsset* LandAudioClip = nullptr;

    void FlyFromTo(const SceneObject& from, const SceneObject& to);

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    void OnTarget();

    std::vector<ParticleSystem*> particleSystems;
    std::vector<TrailRenderer*> trailRenderers;
    std::vector<Image*> images;
    float speed = 0, turnDelay = 0, turnSpeed = 0;
    bool onTarget = true;
    Vec3 target;
};

// A pool of floaters: the first is made when it is needed, and none is ever thrown away.
class FloaterManager : public Component {
public:
    static FloaterManager& Build(SceneObject& parent, const char* name, const Template& floater);

    const Template* FloaterTemplate = nullptr;
    FloaterBase& GetUnusedFloater();

private:
    std::vector<Ref<FloaterBase>> unusedFloaters;
};

}
