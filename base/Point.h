#pragma once

namespace ORVO {

// A cell of a grid. Y grows upwards.
struct Point {
    int X = 0;
    int Y = 0;

    friend bool operator==(Point a, Point b) { return a.X == b.X && a.Y == b.Y; }
    friend Point operator+(Point a, Point b) { return {a.X + b.X, a.Y + b.Y}; }
    friend Point operator-(Point a, Point b) { return {a.X - b.X, a.Y - b.Y}; }

    template<class Archive> void Fields(Archive& a) { a("X", X)("Y", Y); }
};
}
