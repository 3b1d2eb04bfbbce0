#pragma once

#include "platform/Busy.h"
#include "platform/SceneObject.h"
#include "platform/Tween.h"

#include <vector>

namespace ORVO {

class Camera;

// Looks down at the house, always from the same side. The player pushes the ground about with one finger and
// zooms with two; it glides on, and comes back when it has left its bounds. Cutscenes and dialogs take it
// from the player, or fix it on a place. What happens is per frame, at the world's 30 frames a second.
class WorldCamera : public Component {
public:
    Vec3 CameraBoundsCenter, CameraBoundsSize; // where it may be

    // The player has it back when nobody holds it any more.
    BusyCounter::Guard Hold(const char* holder) { return holders.Take(holder); }
    void HoldForScene(bool hold); // a scene has it from its beginning, and may lend it to the player
    bool IsUserControlled() const { return userControlled && !IsHeld(); }
    // Holds it, and moves it there. The last place counts.
    BusyCounter::Guard FixOnPosition(const char* holder, Vec3 point, float distance,
                                     const std::vector<Vec3>& people = {});

    // Where it has to be to look at the point from that distance.
    Vec3 GetFocusPosition(Vec3 point, float distance) const;
    // As far as that, or further: an upright window sees as much beside the point as a wide one above it.
    float DistanceInWindow(float distance) const;
    // The same in such a window, moved aside and back until these people are in the picture, too.
    Vec3 GetPositionToSee(Vec3 point, float distance, const std::vector<Vec3>& people) const;
    void SetFocusPoint(Vec3 point, float distance); // at once
    Vec3 GetWorldFocusPoint() const;                // on the ground; its own place when it doesn't look there
    // The same with the distance from which a wide window shows as much: it holds when the window turns.
    struct View {
        Vec3 Point;
        float Distance = 0;
    };
    View GetView() const;
    Vec3 GetWorldEdgePoint() const; // the same at the upper left corner
    bool IsPointInView(Vec3 point, float margin) const;

    ORVO::Camera& Camera() const;

protected:
    int StartOrder() const override { return -5; }
    void OnStart() override;
    void OnUpdate() override;

private:
    void HandleTouches();
    void MoveWithOneFinger(Vec2 finger);
    void MoveWithTwoFingers(Vec2 first, Vec2 second);
    void PullBack(Vec3 from, float strength);
    Vec3 GetWorldPosition(Vec2 screenPoint) const;
    Vec3 TowardsCamera(Vec2 screenPoint) const;
    Vec3 GetClampedPosition(Vec3 position) const;
    bool IsOutOfBounds(Vec3 position) const;
    Vec3 MinBounds() const { return CameraBoundsCenter - CameraBoundsSize * 0.5f; }
    Vec3 MaxBounds() const { return CameraBoundsCenter + CameraBoundsSize * 0.5f; }
    void ReleaseFingers();
    bool IsHeld() const { return holders.Busy() || fixing.Busy(); }
    void TakeControl();
    void ReturnControl();

    mutable Ref<ORVO::Camera> camera;
    BusyCounter holders{"Camera"}, fixing{"Place of the camera"};
    BusyCounter::Guard scene;
    bool userControlled = true;
    float shape = 0; // of the window in which it stands there
    struct Aim {
        Vec3 Point;
        float Distance = 0;
        std::vector<Vec3> People;
    } fixed; // the window may change its shape meanwhile

    bool dragging = false;
    int mainTouchId = -1, secondTouchId = -1;
    Vec3 mainAnchor, secondAnchor; // what the fingers hold
    Vec3 velocity;                 // units a frame
    Tween returning;
};

}
