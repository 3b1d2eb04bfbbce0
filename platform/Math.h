#pragma once

#include <cmath>

namespace ORVO {

constexpr float Pi = 3.14159265f;

struct Vec2 {
    float X = 0, Y = 0;

    friend Vec2 operator+(Vec2 a, Vec2 b) { return {a.X + b.X, a.Y + b.Y}; }
    friend Vec2 operator-(Vec2 a, Vec2 b) { return {a.X - b.X, a.Y - b.Y}; }
    friend Vec2 operator*(Vec2 a, float s) { return {a.X * s, a.Y * s}; }
    friend Vec2 operator*(Vec2 a, Vec2 b) { return {a.X * b.X, a.Y * b.Y}; }
    friend bool operator==(Vec2 a, Vec2 b) { return a.X == b.X && a.Y == b.Y; }
    float Length() const { return std::sqrt(X * X + Y * Y); }
};

// Positions, scales and directions. X goes right, Y up, Z away from the viewer.
struct Vec3 {
    float X = 0, Y = 0, Z = 0;

    constexpr Vec3() = default;
    constexpr Vec3(float x, float y, float z = 0) : X(x), Y(y), Z(z) {}
    constexpr Vec3(Vec2 v, float z = 0) : X(v.X), Y(v.Y), Z(z) {}

    Vec2 XY() const { return {X, Y}; }
    friend Vec3 operator+(Vec3 a, Vec3 b) { return {a.X + b.X, a.Y + b.Y, a.Z + b.Z}; }
    friend Vec3 operator-(Vec3 a, Vec3 b) { return {a.X - b.X, a.Y - b.Y, a.Z - b.Z}; }
    friend Vec3 operator*(Vec3 a, float s) { return {a.X * s, a.Y * s, a.Z * s}; }
    friend Vec3 operator*(Vec3 a, Vec3 b) { return {a.X * b.X, a.Y * b.Y, a.Z * b.Z}; }
    friend bool operator==(Vec3 a, Vec3 b) { return a.X == b.X && a.Y == b.Y && a.Z == b.Z; }
    float Length() const { return std::sqrt(Dot(*this, *this)); }
    Vec3 Normalised() const {
        float length = Length();
        return length > 1e-6f ? *this * (1 / length) : Vec3();
    }
    static float Dot(Vec3 a, Vec3 b) { return a.X * b.X + a.Y * b.Y + a.Z * b.Z; }
    static Vec3 Cross(Vec3 a, Vec3 b) {
        return {a.Y * b.Z - a.Z * b.Y, a.Z * b.X - a.X * b.Z, a.X * b.Y - a.Y * b.X};
    }
};

inline float Distance(Vec2 a, Vec2 b) { return (a - b).Length(); }
inline float Distance(Vec3 a, Vec3 b) { return (a - b).Length(); }
inline float Clamp(float value, float least, float most) {
    return value < least ? least : value > most ? most : value;
}
inline float Clamp01(float value) { return Clamp(value, 0, 1); }
inline float Mix(float a, float b, float t) { return a + (b - a) * t; }
inline Vec2 Mix(Vec2 a, Vec2 b, float t) { return a + (b - a) * t; }
inline Vec3 Mix(Vec3 a, Vec3 b, float t) { return a + (b - a) * t; }

// A rotation.
struct Quat {
    float X = 0, Y = 0, Z = 0, W = 1;

    // Degrees about each axis; Z turns against the clock on the screen.
    static Quat Euler(Vec3 degrees);
    Vec3 Euler() const; // each from 0 up to 360
    static Quat AboutZ(float degrees) { return Euler(Vec3(0, 0, degrees)); }
    static Quat LookingAlong(Vec3 forward); // +z turned into `forward`, upright
    Quat Inverse() const { return {-X, -Y, -Z, W}; }

    friend Quat operator*(Quat a, Quat b);
    friend Vec3 operator*(Quat q, Vec3 v);
};

// The shortest way, with the fraction clamped to 0..1; and the cheaper normalised linear blend.
Quat Slerp(Quat a, Quat b, float t);
Quat Nlerp(Quat a, Quat b, float t);

struct Color {
    float R = 1, G = 1, B = 1, A = 1;

    static Color Hex(unsigned rgb, float alpha = 1) {
        return {float(rgb >> 16 & 255) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, alpha};
    }
    static Color FromHsv(float hue, float saturation, float value); // all from 0 to 1
    Color WithAlpha(float alpha) const { return {R, G, B, alpha}; }
    friend Color operator*(Color a, Color b) { return {a.R * b.R, a.G * b.G, a.B * b.B, a.A * b.A}; }
    friend bool operator==(const Color&, const Color&) = default;
};
inline Color Mix(Color a, Color b, float t) {
    return {Mix(a.R, b.R, t), Mix(a.G, b.G, t), Mix(a.B, b.B, t), Mix(a.A, b.A, t)};
}

// A rectangle by its lower left corner.
struct Box {
    float X = 0, Y = 0, Width = 0, Height = 0;

    bool Contains(Vec2 p) const { return p.X >= X && p.Y >= Y && p.X <= X + Width && p.Y <= Y + Height; }
    Vec2 Centre() const { return {X + Width / 2, Y + Height / 2}; }
};

// Places and scales an object and everything below it: three axes and an origin.
struct Matrix {
    Vec3 AxisX = {1, 0, 0}, AxisY = {0, 1, 0}, AxisZ = {0, 0, 1}, Origin;

    static Matrix Place(Vec3 position, Quat rotation, Vec3 scale);
    Vec3 Point(Vec3 p) const { return Origin + Direction(p); }
    Vec3 Direction(Vec3 d) const { return AxisX * d.X + AxisY * d.Y + AxisZ * d.Z; }
    Matrix Inverse() const; // an axis scaled to 0 stays 0
    friend Matrix operator*(const Matrix& a, const Matrix& b) {
        return {a.Direction(b.AxisX), a.Direction(b.AxisY), a.Direction(b.AxisZ), a.Point(b.Origin)};
    }
    friend bool operator==(const Matrix&, const Matrix&) = default;
};

struct Ray {
    Vec3 From, Direction;
    Vec3 At(float distance) const { return From + Direction * distance; }
    // Whether it meets the plane through a point ahead of it, and where.
    bool Meets(Vec3 planePoint, Vec3 planeNormal, Vec3& where) const;
};

}
