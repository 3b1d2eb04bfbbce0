#include "platform/drawing/Lamplight.h"

#include "platform/Drawing.h"
#include "platform/Lamp.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace ORVO {

static const Color Warm = Color::Hex(0xfff0d0);
constexpr float Beside = 1.3f; // so much farther than the ground is lit what stands upright
constexpr float Behind =
    0.6f;                 // we see the lit side of what stands behind the lamp: there it fades so much slower
constexpr float High = 8; // units: up there nothing of it is left

static std::vector<const Lamp*> lamps; // those that are on

void Lamp::OnEnable() { lamps.push_back(this); }
void Lamp::OnDisable() { std::erase(lamps, this); }

void Lamplight::Collect() {
    pools.clear();
    for (const Lamp* lamp : lamps) {
        const SceneObject& object = lamp->Object();
        const auto* pool = object.Get<SpriteRenderer>();
        const Vec3 at = object.Position(), away = object.Forward(), size = object.WorldScale();
        if (!pool || !pool->Picture || away.Y >= 0)
            continue;
        // The picture stands upright like all others. On the ground it lies where it is seen.
        const Vec3 seen = at - away * (at.Y / away.Y);
        const Vec2 reach =
            Vec2{pool->Picture->Width * size.X, pool->Picture->Height * size.Y / -away.Y} * (0.005f * Beside);
        pools.push_back({{seen.X, seen.Z}, {std::abs(reach.X), reach.Y}, pool->Tint.A});
    }
}

static Vec3 FootOf(Vec3 place, Vec3 up) { return place - up * (place.Y / up.Y); }

bool Lamplight::Reaches(Vec3 middle, float around, Vec3 up) const {
    const Vec3 foot = FootOf(middle, up);
    return std::any_of(pools.begin(), pools.end(), [&](const Pool& pool) {
        return std::abs(foot.X - pool.Middle.X) < pool.Reach.X + around &&
               std::abs(foot.Z - pool.Middle.Y) < pool.Reach.Y / Behind + around;
    });
}

Color Lamplight::At(Vec3 place, Vec3 up) const {
    const float height = place.Y / up.Y;
    const Vec3 foot = FootOf(place, up);
    float dark = 1;
    for (const Pool& pool : pools) {
        float x = (foot.X - pool.Middle.X) / pool.Reach.X, z = (foot.Z - pool.Middle.Y) / pool.Reach.Y;
        z *= z > 0 ? Behind : 1;
        float near = Clamp01(1.5f - 1.5f * (x * x + z * z));
        dark *= 1 - near * (2 - near) * pool.Strength;
    }
    const float above = Clamp01(height / High);
    return Warm.WithAlpha((1 - dark) * (1 - above * above) * 0.9f);
}

}
