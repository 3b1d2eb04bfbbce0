#pragma once

#include "platform/SceneObject.h"

#include <vector>

namespace ORVO {

namespace Stages {
void Walk(float seconds);
}

// Where people can walk: polygons on the ground of the world, at y = 0.
namespace Ground {

// Each polygon as x and z of its corners, in any order of turning; they may overlap.
void Set(const std::vector<std::vector<Vec2>>& walkable, const std::vector<std::vector<Vec2>>& holes = {});
void Clear();

enum class PathKind { Valid, Partial, Invalid };
struct Path {
    PathKind Kind = PathKind::Invalid;
    std::vector<Vec3> Corners;
};
Path FindPath(Vec3 from, Vec3 to);
bool Nearest(Vec3 point, float radius, Vec3& found);

}

// Walks its object to where it is sent, and turns it that way. Walkers pass through each other.
// Switched off it leaves the object where code puts it.
class Walker : public Component {
public:
    float Speed = 1;
    float StoppingDistance = 0;

    // An unreachable destination becomes the nearest point that can be reached.
    bool SetDestination(Vec3 destination);
    void ResetPath();
    void Warp(Vec3 position);
    bool HasPath() const { return !corners.empty(); }
    float RemainingDistance() const;
    Vec3 Velocity() const { return velocity; }

private:
    friend void Stages::Walk(float seconds);
    void OnEnable() override;
    void OnDisable() override;
    void Walk(float seconds);

    std::vector<Vec3> corners; // those still ahead
    Vec3 velocity;
};

}
