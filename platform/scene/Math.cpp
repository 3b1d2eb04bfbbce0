/*
 * Holds the arithmetic of rotations, colours, placing matrices and rays. Angles come in and go out
 * in degrees, and become radians inside. Quaternions are combined so that the right-hand factor
 * turns first, and the blends bring their result back to length one. Matrices keep their axes as
 * columns, which both Place and Inverse build on.
 */
#include "platform/Math.h"

#include <algorithm>

namespace ORVO {

constexpr float Degrees = 180 / Pi;

// About z first, then x, then y, so that y turns a person on the ground and x lets them nod.
Quat Quat::Euler(Vec3 degrees) {
    Vec3 half = degrees * (0.5f / Degrees);
    Quat x = {std::sin(half.X), 0, 0, std::cos(half.X)};
    Quat y = {0, std::sin(half.Y), 0, std::cos(half.Y)};
    Quat z = {0, 0, std::sin(half.Z), std::cos(half.Z)};
    return y * x * z;
}

Vec3 Quat::Euler() const {
    Vec3 right = *this * Vec3(1, 0, 0), up = *this * Vec3(0, 1, 0), forward = *this * Vec3(0, 0, 1);
    Vec3 angles;
    // Turning by y and z leaves forward.Y alone, so it gives x by itself; the clamp keeps rounding
    // from pushing it out of asin's range.
    angles.X = std::asin(Clamp(-forward.Y, -1, 1));
    if (std::abs(forward.Y) < 0.99999f) {
        angles.Y = std::atan2(forward.X, forward.Z);
        angles.Z = std::atan2(right.Y, up.Y);
    } else // straight up or down: y and z turn about the same axis
        angles.Y = std::atan2(-right.Z, right.X);
    auto positive = [](float radians) {
        float degrees = radians * Degrees;
        // Brings angles into 0 up to 360: -90 becomes 270, and a tiny negative one, which would
        // round up to 360, becomes 0.
        if (degrees < 0)
            degrees += 360;
        return degrees > 359.9999f ? 0 : degrees;
    };
    return {positive(angles.X), positive(angles.Y), positive(angles.Z)};
}

Quat Quat::LookingAlong(Vec3 forward) {
    float ground = std::sqrt(forward.X * forward.X + forward.Z * forward.Z);
    // Looking straight up, (0, 1, 0), has ground 0 and gives x = -90, as positive x tilts the view
    // down.
    return Euler(Vec3(-std::atan2(forward.Y, ground) * Degrees, std::atan2(forward.X, forward.Z) * Degrees));
}

Quat operator*(Quat a, Quat b) {
    return {a.W * b.X + a.X * b.W + a.Y * b.Z - a.Z * b.Y, a.W * b.Y + a.Y * b.W + a.Z * b.X - a.X * b.Z,
            a.W * b.Z + a.Z * b.W + a.X * b.Y - a.Y * b.X, a.W * b.W - a.X * b.X - a.Y * b.Y - a.Z * b.Z};
}

Vec3 operator*(Quat q, Vec3 v) {
    Vec3 axis = {q.X, q.Y, q.Z};
    Vec3 twice = Vec3::Cross(axis, v) * 2;
    return v + twice * q.W + Vec3::Cross(axis, twice);
}

static Quat Blend(Quat a, float partOfA, Quat b, float partOfB) {
    Quat sum = {a.X * partOfA + b.X * partOfB, a.Y * partOfA + b.Y * partOfB, a.Z * partOfA + b.Z * partOfB,
                a.W * partOfA + b.W * partOfB};
    float length = std::sqrt(sum.X * sum.X + sum.Y * sum.Y + sum.Z * sum.Z + sum.W * sum.W);
    return length > 0 ? Quat{sum.X / length, sum.Y / length, sum.Z / length, sum.W / length} : a;
}

static float Dot(Quat a, Quat b) { return a.X * b.X + a.Y * b.Y + a.Z * b.Z + a.W * b.W; }

Quat Slerp(Quat a, Quat b, float t) {
    t = Clamp01(t);
    float cosine = Dot(a, b), side = cosine < 0 ? -1 : 1; // b and -b are the same rotation
    cosine = std::min(std::abs(cosine), 1.0f);
    if (cosine > 0.9995f)
        return Blend(a, 1 - t, b, t * side);
    float angle = std::acos(cosine);
    // The usual division by sin(angle) is left out because Blend normalises anyway. For nearly
    // equal rotations both weights would shrink towards 0, so those took the linear way above.
    return Blend(a, std::sin((1 - t) * angle), b, std::sin(t * angle) * side);
}

Quat Nlerp(Quat a, Quat b, float t) {
    t = Clamp01(t);
    return Blend(a, 1 - t, b, Dot(a, b) < 0 ? -t : t);
}

Color Color::FromHsv(float hue, float saturation, float value) {
    auto part = [&](float n) {
        // For hue 0 the three k are 5, 3 and 1, which give red the full value and, at saturation
        // 1, green and blue 0.
        float k = std::fmod(n + hue * 6, 6.0f);
        return value - value * saturation * Clamp01(std::min(k, 4 - k));
    };
    return {part(5), part(3), part(1), 1};
}

Matrix Matrix::Place(Vec3 position, Quat rotation, Vec3 scale) {
    return {rotation * Vec3(scale.X, 0, 0), rotation * Vec3(0, scale.Y, 0), rotation * Vec3(0, 0, scale.Z),
            position};
}

Matrix Matrix::Inverse() const {
    Vec3 axes[3] = {AxisX, AxisY, AxisZ};
    bool flat[3];
    for (int i = 0; i < 3; ++i)
        flat[i] = axes[i].Length() < 1e-9f;
    for (int i = 0; i < 3; ++i)
        if (flat[i]) { // stands in at a right angle to the others, and counts for nothing in the end
            Vec3 a = axes[(i + 1) % 3], b = axes[(i + 2) % 3];
            axes[i] = Vec3::Cross(a, b).Normalised();
            // The other two are parallel or have no length, so the cross product gives no
            // direction.
            if (axes[i] == Vec3())
                axes[i] = i == 0 ? Vec3(1, 0, 0) : i == 1 ? Vec3(0, 1, 0) : Vec3(0, 0, 1);
        }
    float volume = Vec3::Dot(axes[0], Vec3::Cross(axes[1], axes[2]));
    // Rows of flat axes stay zero, so the inverse squashes that direction instead of dividing by
    // nothing.
    Vec3 rows[3];
    for (int i = 0; i < 3; ++i)
        if (!flat[i] && volume != 0)
            rows[i] = Vec3::Cross(axes[(i + 1) % 3], axes[(i + 2) % 3]) * (1 / volume);
    Matrix inverse;
    inverse.AxisX = {rows[0].X, rows[1].X, rows[2].X};
    inverse.AxisY = {rows[0].Y, rows[1].Y, rows[2].Y};
    inverse.AxisZ = {rows[0].Z, rows[1].Z, rows[2].Z};
    inverse.Origin = inverse.Direction(Origin) * -1;
    return inverse;
}

bool Ray::Meets(Vec3 planePoint, Vec3 planeNormal, Vec3& where) const {
    float towards = Vec3::Dot(Direction, planeNormal);
    if (std::abs(towards) < 1e-9f)
        return false;
    // Counted in lengths of Direction; negative means the plane lies behind From, and where stays
    // untouched.
    float distance = Vec3::Dot(planePoint - From, planeNormal) / towards;
    if (distance < 0)
        return false;
    where = At(distance);
    return true;
}

}
