/*
 * Moves the camera by the player's fingers, or to what a holder wants to show. OnUpdate settles
 * first who has it: while it is held the player loses control, and afterwards it glides back into
 * its bounds before the player gets it again. Touches hold on to points of the world, and the
 * camera is moved so that these stay under the fingers. A fixed target comes last in the frame and
 * so overrules the rest. The direction of view is not changed here, which the geometry relies on.
 */
#include "world/WorldCamera.h"

#include "kit/tutorials/GameTutorials.h"
#include "platform/Drawing.h"
#include "platform/Input.h"
#include "platform/Stages.h"
#include "story/cutscene/StoryPopupAnimationDirector.h"
#include "world/WorldUI.h"

#include <algorithm>

namespace ORVO {

static constexpr Vec3 Up = {0, 1, 0};

Camera& WorldCamera::Camera() const {
    if (!camera)
        camera = Get<ORVO::Camera>();
    return *camera;
}

void WorldCamera::OnStart() {
    shape = Camera().Aspect();
    StoryPopupAnimationDirector::Instance->HoldsWorld.Add(*this, &WorldCamera::HoldForScene);
}

void WorldCamera::OnUpdate() {
    if (const float now = Camera().Aspect(); now != shape) {
        // Taken before shape changes, because GetView has to reckon with the window that the
        // distance was chosen for.
        const View view = GetView();
        shape = now;
        if (holders.Busy() && !fixing.Busy()) // nobody can move it to what a scene shows
            Object().SetPosition(GetPositionToSee(view.Point, view.Distance, {}));
    }
    bool covered = (WorldUI::Instance && WorldUI::Instance->IsAnyDialogOpened()) ||
                   (GameTutorials::Instance && GameTutorials::Instance->IsShowingTutorial());
    // Control returns over several frames; asking for a running tween keeps the way back from
    // being started anew in each.
    if (IsHeld())
        TakeControl();
    else if (!userControlled && !returning.Running())
        ReturnControl();
    if (!userControlled || covered)
        ReleaseFingers();
    else {
        HandleTouches();
        if (!dragging) {
            Object().SetPosition(Object().Position() + velocity);
            // The glide after a drag loses a quarter per frame: a speed of 1 gives 1, 0.75, 0.56
            // and so on, about 4 in all.
            velocity = velocity * 0.75f;
        }
        Vec3 position = Object().Position();
        // Three tenths of the way back per frame, so the edge feels soft and not like a wall.
        Object().SetPosition(Mix(position, GetClampedPosition(position), 0.3f));
    }
    if (fixing.Busy())
        Object().SetPosition(
            Mix(Object().Position(), GetPositionToSee(fixed.Point, fixed.Distance, fixed.People), 0.15f));
}

void WorldCamera::ReleaseFingers() {
    dragging = false;
    mainTouchId = secondTouchId = -1;
}

// --- The player's fingers ---

void WorldCamera::HandleTouches() {
    const std::vector<Input::Touch>& touches = Input::Touches();
    if (touches.empty())
        return ReleaseFingers();
    dragging = true;
    auto hold = [&](const Input::Touch& touch, int& finger, Vec3& anchor) {
        // The anchor is set only when a new finger comes. Setting it in each frame would keep it
        // under the finger, and nothing would move.
        if (finger != touch.Finger) {
            finger = touch.Finger;
            anchor = GetWorldPosition(touch.Position);
        }
    };
    hold(touches[0], mainTouchId, mainAnchor);
    if (touches.size() >= 2) {
        hold(touches[1], secondTouchId, secondAnchor);
        MoveWithTwoFingers(touches[0].Position, touches[1].Position);
    } else if (secondTouchId == -1)
        MoveWithOneFinger(touches[0].Position);
    else // the other finger has just gone: this one takes hold anew
        mainTouchId = secondTouchId = -1;
}

// What lies under a screen point: something that can be touched, or the ground.
Vec3 WorldCamera::GetWorldPosition(Vec2 screenPoint) const {
    Ray ray = Camera().ScreenToRay(screenPoint);
    Vec3 where;
    for (const SceneObject* hit : Input::HitsAt(screenPoint))
        if (hit->Get<Collider>() && ray.Meets(hit->Position(), hit->Forward(), where))
            return where;
    return ray.Meets({}, Up, where) ? where : Vec3();
}

Vec3 WorldCamera::TowardsCamera(Vec2 screenPoint) const {
    return Camera().ScreenToRay(screenPoint).Direction * -1;
}

// The camera keeps its height and moves until the finger lies on what it holds.
void WorldCamera::MoveWithOneFinger(Vec2 finger) {
    Vec3 before = Object().Position(), there;
    // Going from the held point back along the finger's line of sight, the camera belongs where
    // this line meets its own height.
    Ray sight = {mainAnchor, TowardsCamera(finger)};
    if (sight.Meets(before, Up, there))
        Object().SetPosition(there);
    PullBack(before, 0.7f);
}

// Where the lines of sight of both fingers come closest, both lie on what they hold.
void WorldCamera::MoveWithTwoFingers(Vec2 first, Vec2 second) {
    Vec3 before = Object().Position();
    Vec3 u = TowardsCamera(first), v = TowardsCamera(second), r = mainAnchor - secondAnchor;
    float a = Vec3::Dot(u, u), b = Vec3::Dot(u, v), e = Vec3::Dot(v, v);
    // The usual closest points of two lines. With u = (1, 0, 0) from (0, 0, 0) and v = (0, 1, 0)
    // from (2, -3, 0), c is -2, f is 3 and d is 1. That gives 2 steps along u and 3 along v, and
    // both end at (2, 0, 0). When the lines miss each other, the middle between them is taken.
    float c = Vec3::Dot(u, r), f = Vec3::Dot(v, r), d = a * e - b * b;
    if (d > 1e-6f) // both on one point say nothing
        Object().SetPosition(
            (mainAnchor + u * ((b * f - e * c) / d) + secondAnchor + v * ((a * f - b * c) / d)) * 0.5f);
    PullBack(before, Object().Position().Y > MaxBounds().Y ? 0.95f : 0.7f);
}

// Inside the bounds the last step becomes the speed of the glide. Outside there is none, and with
// a strength of 0.7 only three tenths of the excess remain.
void WorldCamera::PullBack(Vec3 from, float strength) {
    Vec3 position = Object().Position();
    if (!IsOutOfBounds(position)) {
        velocity = position - from;
        return;
    }
    velocity = {};
    Object().SetPosition(Mix(position, GetClampedPosition(position), strength));
}

// --- Bounds ---

// Too low or too high it goes back along its view, as a zoom, and not straight up or down.
Vec3 WorldCamera::GetClampedPosition(Vec3 position) const {
    Vec3 least = MinBounds(), most = MaxBounds(), there;
    Vec3 forward = Object().Forward();
    if (position.Y < least.Y && Ray{Object().Position(), forward * -1}.Meets({0, least.Y, 0}, Up, there))
        position = there;
    if (position.Y > most.Y && Ray{Object().Position(), forward}.Meets({0, most.Y, 0}, Up, there))
        position = there;
    return {Clamp(position.X, least.X, most.X), position.Y, Clamp(position.Z, least.Z, most.Z)};
}

bool WorldCamera::IsOutOfBounds(Vec3 p) const {
    Vec3 least = MinBounds(), most = MaxBounds();
    return p.X < least.X || p.Y < least.Y || p.Z < least.Z || p.X > most.X || p.Y > most.Y || p.Z > most.Z;
}

// --- Who has it ---

void WorldCamera::HoldForScene(bool hold) {
    if (hold)
        scene = Hold("scene");
    else
        scene.Release();
}

BusyCounter::Guard WorldCamera::FixOnPosition(const char* holder, Vec3 point, float distance,
                                              const std::vector<Vec3>& people) {
    // There is one target for all holders: a later call replaces it, and releasing that one
    // doesn't bring the earlier target back.
    fixed = {point, distance, people};
    return fixing.Take(holder);
}

void WorldCamera::TakeControl() {
    // A way back that still runs would go on moving the camera and hand it to the player at its
    // end.
    returning.Kill();
    userControlled = false;
    velocity = {};
}

// It is back in its bounds before the player has it.
void WorldCamera::ReturnControl() {
    Vec3 position = Object().Position(), inBounds = GetClampedPosition(position);
    if (position == inBounds)
        userControlled = true;
    else {
        returning = MoveTo(Object(), inBounds, 0.5);
        returning.Then(*this, [this] { userControlled = true; });
    }
}

// --- What it looks at ---

Vec3 WorldCamera::GetFocusPosition(Vec3 point, float distance) const {
    return point - Object().Forward() * distance;
}

float WorldCamera::DistanceInWindow(float distance) const {
    constexpr float wholeGarden = 36; // beyond that there is nothing more to see
    // In a narrow window the camera goes further off, but not past 36: a distance of 25 becomes
    // 31.25 at an aspect of 0.8 and 36 at 0.5. A wide window leaves it, and so does a distance
    // already beyond 36.
    return std::max(distance, std::min(distance / Camera().Aspect(), wholeGarden));
}

Vec3 WorldCamera::GetPositionToSee(Vec3 point, float distance, const std::vector<Vec3>& people) const {
    constexpr float wide = 1.7f; // what is narrower, a tablet too, would cut them off
    if (Camera().Aspect() < wide) {
        constexpr float arms = 0.75f;
        const Vec3 head = {0, 2.6f, 0}; // with a hat; it is nearer than their feet
        // Half of the width seen per unit of distance; Pi / 360 halves the angle as it turns
        // degrees into radians. Upright windows count as square here, because DistanceInWindow
        // makes up for them later.
        const float slope = std::tan(Camera().FieldOfView * Pi / 360) * std::max(Camera().Aspect(), 1.f);
        float left = point.X - distance * slope, right = point.X + distance * slope;
        for (Vec3 person : people) { // the nearer, the less is seen beside them
            // With a slope of 0.5, a distance of 10 shows 5 to each side. A head 2 nearer at X = 4
            // needs 0.75 + 1 = 1.75 beside it, so the right edge moves to 5.75, the middle to
            // 0.375 and the distance to 10.75.
            const float room = arms - Vec3::Dot(person + head - point, Object().Forward()) * slope;
            left = std::min(left, person.X - room);
            right = std::max(right, person.X + room);
        }
        point.X = (left + right) / 2;
        distance = (right - left) / 2 / slope;
    }
    return GetFocusPosition(point, DistanceInWindow(distance));
}

void WorldCamera::SetFocusPoint(Vec3 point, float distance) {
    Object().SetPosition(GetFocusPosition(point, distance));
}

Vec3 WorldCamera::GetWorldFocusPoint() const {
    Vec3 where;
    // A view that doesn't meet the ground gives the camera's own position.
    return Ray{Object().Position(), Object().Forward()}.Meets({}, Up, where) ? where : Object().Position();
}

WorldCamera::View WorldCamera::GetView() const {
    const Vec3 point = GetWorldFocusPoint();
    // Undoes DistanceInWindow for upright windows: 15 at an aspect of 0.5 puts the camera at 30,
    // and 30 times 0.5 is 15 again. Where the limit of 36 has cut in, less comes back.
    return {point, Distance(Object().Position(), point) * std::min(shape, 1.f)};
}

Vec3 WorldCamera::GetWorldEdgePoint() const {
    Vec3 where;
    return Camera().ScreenToRay({0, Stages::WindowSize().Y - 1}).Meets({}, Up, where) ? where
                                                                                      : Object().Position();
}

bool WorldCamera::IsPointInView(Vec3 point, float margin) const {
    Vec2 seen = Camera().WorldToViewport(point);
    // The margin is a share of the window: 0.1 also accepts what lies up to a tenth of its size
    // outside.
    return seen.X >= -margin && seen.Y >= -margin && seen.X <= 1 + margin && seen.Y <= 1 + margin;
}

}
