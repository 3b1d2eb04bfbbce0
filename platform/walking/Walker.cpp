/*
 * Moves walkers along the corners of a path over the ground. `SetDestination` stores the corners,
 * and each `Walk` uses up those it passes, until the stopping distance is reached and the path is
 * reset. Enabling puts a walker in the shared list that the stage goes through; disabling takes it
 * out and drops its path.
 */
#include "base/Contains.h"
#include "platform/Stages.h"
#include "platform/Walking.h"

#include <algorithm>
#include <cmath>

namespace ORVO {

constexpr float UpToSpeed = 0.15f; // seconds
constexpr float TurnsBy = 12;      // the part of the way that is left shrinks so quickly

static std::vector<Ref<Walker>> walkers;

bool Walker::SetDestination(Vec3 destination) {
    corners.clear();
    if (!Enabled())
        return false;
    Ground::Path path = Ground::FindPath(Object().Position(), destination);
    if (path.Kind == Ground::PathKind::Invalid)
        return false;
    corners = std::move(path.Corners);
    // Being there already still counts as success, only without a path.
    if (RemainingDistance() <= StoppingDistance + 0.001f)
        ResetPath();
    return true;
}

void Walker::ResetPath() {
    corners.clear();
    velocity = {};
}

void Walker::Warp(Vec3 position) {
    ResetPath();
    Vec3 there = position;
    // With no ground within 5, `there` stays the position that was asked for.
    if (Enabled())
        Ground::Nearest(position, 5, there);
    Object().SetPosition(there);
}

float Walker::RemainingDistance() const {
    float distance = 0;
    Vec3 from = Object().Position();
    for (Vec3 corner : corners) {
        distance += Distance(from, corner);
        from = corner;
    }
    return distance;
}

void Walker::OnEnable() {
    if (!Contains(walkers, this))
        walkers.push_back(this);
    Warp(Object().Position());
}

void Walker::OnDisable() {
    ResetPath();
    std::erase(walkers, Ref<Walker>(this));
}

void Walker::Walk(float seconds) {
    if (corners.empty() || seconds <= 0)
        return;
    // At a speed of 3 the pace grows by 1 in 0.05 seconds.
    float pace = std::min(velocity.Length() + Speed / UpToSpeed * seconds, Speed), way = pace * seconds;
    way = std::min(way, std::max(RemainingDistance() - StoppingDistance, 0.0f));
    Vec3 place = Object().Position(), direction;
    while (!corners.empty()) {
        float next = Distance(place, corners.front());
        // The first corner is usually where the walker stands; dividing by that distance would
        // give no usable direction.
        if (next > 0.0001f)
            direction = (corners.front() - place) * (1 / next);
        if (way < next) {
            place = place + direction * way;
            break;
        }
        way -= next;
        place = corners.front();
        corners.erase(corners.begin());
    }
    Object().SetPosition(place);
    velocity = direction * pace;
    // Independent of the frame rate: after 0.1 seconds about 70% of the turn is done, in one step
    // or several.
    if (direction.Length() > 0)
        Object().SetRotation(
            Slerp(Object().Rotation(), Quat::LookingAlong(direction), 1 - std::exp(-TurnsBy * seconds)));
    if (RemainingDistance() <= StoppingDistance + 0.001f)
        ResetPath();
}

void Stages::Walk(float seconds) {
    // A copy, because the list may change when walkers are enabled or disabled during the loop.
    std::vector<Ref<Walker>> now = walkers;
    for (const Ref<Walker>& walker : now)
        if (walker)
            walker->Walk(seconds);
}

}
