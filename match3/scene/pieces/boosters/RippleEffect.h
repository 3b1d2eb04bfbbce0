#pragma once

#include "platform/Curve.h"
#include "platform/SceneObject.h"

#include <array>

namespace ORVO::Match3 {

// Bends the finished picture in rings around up to three places, as if drops had fallen into water. It sits
// on the camera, and without a young ring the picture passes unchanged.
class RippleEffect : public Component {
public:
    static Ref<RippleEffect> Instance;

    Curve Waveform = Curve::Through({{0, 0.5f},
                                     {0.05f, 1},
                                     {0.15f, 0.1f},
                                     {0.25f, 0.8f},
                                     {0.35f, 0.3f},
                                     {0.45f, 0.6f},
                                     {0.55f, 0.4f},
                                     {0.65f, 0.55f},
                                     {0.75f, 0.46f},
                                     {0.85f, 0.52f},
                                     {0.99f, 0.5f}});
    float WaveSpeed = 1.25f;

    void SpawnRipple(Vec3 place, float radius, float strength);
    bool ShouldRender() const;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    struct Droplet {
        Vec2 Position; // on the screen, from 0 to 1
        float Time = 1000;
        float Radius = 0.5f, Strength = 0.5f;
    };
    void UpdateShaderParameters();
    std::array<Droplet, 3> droplets;
    int dropCount = 0; // the one that the next ripple takes
};

}
