/*
 * Feeds a full-screen shader with the place and age of up to three rings. SpawnRipple fills a
 * slot, OnUpdate ages all slots, and UpdateShaderParameters copies them to the camera's effect.
 */
#include "match3/scene/pieces/boosters/RippleEffect.h"

#include "platform/Drawing.h"
#include "platform/Engine.h"

#include <algorithm>

namespace ORVO::Match3 {

Ref<RippleEffect> RippleEffect::Instance;

void RippleEffect::OnCreate() {
    Instance = this;
    Camera::Effect& effect = Get<Camera>()->ScreenEffect;
    constexpr int samples = 2048;
    for (int i = 0; i < samples; ++i)
        effect.Curve.push_back(Waveform.At(float(i) / samples));
}

// A ring counts as young for two seconds; the starting age of 1000 marks an unused slot.
bool RippleEffect::ShouldRender() const {
    return std::any_of(droplets.begin(), droplets.end(),
                       [](const Droplet& droplet) { return droplet.Time < 2; });
}

void RippleEffect::SpawnRipple(Vec3 place, float radius, float strength) {
    // The slots are taken in turn, so a fourth ripple replaces the oldest.
    droplets[dropCount] = {Get<Camera>()->WorldToViewport(place), 0, radius, strength};
    dropCount = (dropCount + 1) % int(droplets.size());
    UpdateShaderParameters();
}

void RippleEffect::OnUpdate() {
    // Asked before the ages grow: when the last ring goes from 1.99 to 2.01, the parameters are
    // still updated once, which takes the shader off.
    bool shown = ShouldRender();
    for (Droplet& droplet : droplets)
        droplet.Time += Time::Frame();
    if (shown)
        UpdateShaderParameters();
}

void RippleEffect::UpdateShaderParameters() {
    static constexpr const char* names[] = {"_Drop1", "_Drop2", "_Drop3"};
    Camera& camera = *Get<Camera>();
    Camera::Effect& effect = camera.ScreenEffect;
    effect.Shader = ShouldRender() ? "ripple" : "";
    float aspect = camera.Aspect();
    effect.Vectors["_Params1"] = {aspect, 1, 1 / WaveSpeed, 0};
    for (std::size_t i = 0; i < droplets.size(); ++i) {
        const Droplet& droplet = droplets[i];
        effect.Vectors[names[i]] = {droplet.Position.X * aspect, droplet.Position.Y, droplet.Time,
                                    droplet.Radius};
    }
    effect.Vectors["_DropStrength"] = {droplets[0].Strength, droplets[1].Strength, droplets[2].Strength, 0};
}

}
