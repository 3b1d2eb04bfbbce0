/*
 * Works out values between keys, and easing by formula. Through turns plain points into a curve by
 * giving each key a slope, and At then reads a cubic that meets the values and slopes of the two
 * keys around a time. Eased needs no keys: it builds the out and in-out forms from functions that
 * begin slowly.
 */
#include "platform/Curve.h"

#include "platform/Math.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace ORVO {

float Curve::At(float time) const {
    if (Keys.empty())
        return 0;
    if (time <= Keys.front().Time)
        return Keys.front().Value;
    if (time >= Keys.back().Time)
        return Keys.back().Value;
    // The returns above make sure that a key lies on either side. The one before is at or earlier
    // than the time and this one is later, so the length is above 0 even where two keys share a
    // time.
    auto after = std::upper_bound(Keys.begin(), Keys.end(), time,
                                  [](float time, const Key& key) { return time < key.Time; });
    const Key &a = after[-1], &b = *after;
    float length = b.Time - a.Time, t = (time - a.Time) / length;
    // Slopes are in value per unit of time, hence the factor of length below. Between level keys
    // of 0 and 1, t = 0.25 gives 3 * 0.0625 - 2 * 0.015625 = 0.15625.
    float t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * a.Value + (t3 - 2 * t2 + t) * length * a.Out +
           (3 * t2 - 2 * t3) * b.Value + (t3 - t2) * length * b.In;
}

Curve Curve::Linear(float from, float to) {
    return {{0, from, to - from, to - from}, {1, to, to - from, to - from}};
}

Curve Curve::EaseInOut() { return {{0, 0}, {1, 1}}; }

// A key between a rise and a fall is level; elsewhere the slope is the harmonic mean of the slopes
// around it, which never overshoots.
Curve Curve::Through(const std::vector<std::pair<float, float>>& points) {
    Curve curve;
    for (auto [time, value] : points)
        curve.Keys.push_back({time, value});
    auto slope = [&](std::size_t i) {
        const Key &a = curve.Keys[i], &b = curve.Keys[i + 1];
        // Two keys at the same time count as level, which avoids a division by zero.
        return b.Time > a.Time ? (b.Value - a.Value) / (b.Time - a.Time) : 0;
    };
    for (std::size_t i = 0; i < curve.Keys.size(); ++i) {
        bool first = i == 0, last = i + 1 == curve.Keys.size();
        float before = first ? 0 : slope(i - 1), after = last ? 0 : slope(i);
        // The ends take the one slope they have, and a single key is level. Slopes of 1 and 3 give
        // 2 * 3 / 4 = 1.5, nearer the gentler one.
        float here = first                ? after
                     : last               ? before
                     : before * after > 0 ? 2 * before * after / (before + after)
                                          : 0;
        curve.Keys[i].In = curve.Keys[i].Out = here;
    }
    return curve;
}

// An ease that begins slowly, as it is, turned round, or one after the other.
template<class In> static float Out(In in, float t) { return 1 - in(1 - t); }
// For the quad, t = 0.25 gives 0.25 / 2 = 0.125 and t = 0.75 gives 1 - 0.125 = 0.875.
template<class In> static float InOut(In in, float t) {
    return t < 0.5f ? in(t * 2) / 2 : 1 - in(2 - t * 2) / 2;
}

float Eased(Ease ease, float t) {
    // Progress outside the range is held at the ends, which are exactly 0 and 1 for every ease.
    if (t <= 0 || t >= 1)
        return t <= 0 ? 0 : 1;
    auto sine = [](float t) { return 1 - std::cos(t * Pi / 2); };
    auto quad = [](float t) { return t * t; };
    auto cubic = [](float t) { return t * t * t; };
    // Each goes a tenth of the whole way too far.
    auto back = [](float t) { return t * t * (2.70158f * t - 1.70158f); };
    // Dips a fifth below 0, which InOut halves to a tenth.
    auto twiceBack = [](float t) { return t * t * (3.59491f * t - 2.59491f); };
    switch (ease) {
    case Ease::Linear: return t;
    case Ease::InSine: return sine(t);
    case Ease::OutSine: return Out(sine, t);
    case Ease::InOutSine: return InOut(sine, t);
    case Ease::InQuad: return quad(t);
    case Ease::OutQuad: return Out(quad, t);
    case Ease::InOutQuad: return InOut(quad, t);
    case Ease::InCubic: return cubic(t);
    case Ease::OutCubic: return Out(cubic, t);
    case Ease::InOutCubic: return InOut(cubic, t);
    case Ease::InBack: return back(t);
    case Ease::OutBack: return Out(back, t);
    case Ease::InOutBack: return InOut(twiceBack, t);
    case Ease::OutBounce: {
        // Four hops, each on the same parabola: its middle, and the height from which it falls.
        constexpr float steep = 7.5625f;
        // The first hop whose end lies after t is taken. At t = 0.5 that is the second: 7.5625 *
        // 0.04545² + 0.75 is about 0.766.
        for (auto [end, middle, height] :
             {std::array{1 / 2.75f, 0.0f, 0.0f}, std::array{2 / 2.75f, 1.5f / 2.75f, 0.75f},
              std::array{2.5f / 2.75f, 2.25f / 2.75f, 0.9375f}})
            if (t < end)
                return steep * (t - middle) * (t - middle) + height;
        float last = t - 2.625f / 2.75f;
        return steep * last * last + 0.984375f;
    }
    }
    return t;
}

}
