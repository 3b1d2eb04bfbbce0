#pragma once

#include <initializer_list>
#include <utility>
#include <vector>

namespace ORVO {

// A value over time: cubic pieces between keys, constant outside them. It may leave 0 to 1.
struct Curve {
    struct Key {
        float Time = 0, Value = 0, In = 0, Out = 0; // slopes before and after the key
        friend bool operator==(const Key&, const Key&) = default;
    };
    std::vector<Key> Keys;

    Curve() = default;
    Curve(std::initializer_list<Key> keys) : Keys(keys) {}
    float At(float time) const;
    float Length() const { return Keys.empty() ? 0 : Keys.back().Time; }
    friend bool operator==(const Curve&, const Curve&) = default;

    static Curve Linear(float from = 0, float to = 1);
    static Curve EaseInOut(); // level at both ends
    // Through all points, with slopes that keep it smooth and never overshoot.
    static Curve Through(const std::vector<std::pair<float, float>>& points);
};

enum class Ease {
    Linear,
    InSine,
    OutSine,
    InOutSine,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InBack,
    OutBack,
    InOutBack, // overshoot by a tenth
    OutBounce,
};
float Eased(Ease ease, float fraction);

}
