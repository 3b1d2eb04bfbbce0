#pragma once

#include "platform/Curve.h"
#include "platform/Math.h"
#include "platform/Ref.h"

#include <cstdint>
#include <functional>
#include <string>

namespace ORVO {

class AudioSource;
class CanvasGroup;
class Drawable;
class Image;
class SceneObject;
class ScrollView;
class UiRect;

// An entry of the one timed list: a value on its way, a delayed call, or a whole sequence. This is a
// handle; the entry goes on without it, also while its object is switched off, and starts to count in
// the next frame. A start value is read when the tween begins; target and duration are fixed here.
// When the target is destroyed the tween counts as done. Of two tweens on one property the younger
// one writes it.
class Tween {
public:
    Tween() = default;

    // Without one: quadratic out. A curve is used as it is and may leave 0 to 1.
    Tween& With(Ease ease);
    Tween& With(const Curve& curve);
    // Endless, from the start again or there and back.
    Tween& Repeat();
    Tween& BackAndForth();
    // Called once at its end, unless the owner has been destroyed by then.
    Tween& Then(Tracked& owner, std::function<void()> call);

    bool Running() const;
    void Kill();     // stays where it is, without callbacks
    void Complete(); // to its end, with them

protected:
    friend class TimedList;
    explicit Tween(std::uint64_t number) : number(number) {}
    std::uint64_t number = 0;
};

// Tweens one after another. The owner is whoever's state the callbacks change: when it is destroyed
// they are dropped. Until its first step a sequence may be handed on and added to.
class Sequence : public Tween {
public:
    Sequence() = default;
    explicit Sequence(Tracked& owner);

    Sequence& Append(Tween part);
    Sequence& Join(Tween part); // begins with the part appended last
    Sequence& Pause(double seconds);
    Sequence& Call(std::function<void()> call);
    Sequence& Insert(double at, Tween part);
    Sequence& InsertCall(double at, std::function<void()> call);
    double Length() const; // so far
    bool Empty() const;
};

// A call after some game time.
Tween After(Tracked& owner, double seconds, std::function<void()> call);

// --- Ways to move things ---

Tween MoveTo(SceneObject& object, Vec3 position, double seconds);
Tween MoveXTo(SceneObject& object, float x, double seconds);
Tween MoveYTo(SceneObject& object, float y, double seconds);
Tween MoveLocalTo(SceneObject& object, Vec3 position, double seconds);
Tween MoveLocalXTo(SceneObject& object, float x, double seconds);
Tween MoveLocalYTo(SceneObject& object, float y, double seconds);
Tween AnchorTo(UiRect& rect, Vec2 position, double seconds);
Tween AnchorXTo(UiRect& rect, float x, double seconds);
Tween AnchorYTo(UiRect& rect, float y, double seconds);
Tween SizeTo(UiRect& rect, Vec2 size, double seconds);

Tween ScaleTo(SceneObject& object, Vec3 scale, double seconds);
Tween ScaleTo(SceneObject& object, float scale, double seconds);
Tween ScaleXTo(SceneObject& object, float scale, double seconds);
Tween ScaleYTo(SceneObject& object, float scale, double seconds);
Tween RotateTo(SceneObject& object, Vec3 degrees, double seconds); // local, each angle as a number
Tween TurnTo(SceneObject& object, Quat rotation, double seconds);  // the shortest way, in the world

// The straight way under the ease, plus `count` hops of the height, which may be negative.
Tween JumpTo(SceneObject& object, Vec3 position, float height, int count, double seconds);
Tween JumpLocalTo(SceneObject& object, Vec3 position, float height, int count, double seconds);
// Swings about the start value, first along the vector, falling to 0, and ends exactly on it.
Tween PunchPosition(SceneObject& object, Vec3 by, double seconds, int vibrato = 10, float elasticity = 1);
Tween PunchScale(SceneObject& object, Vec3 by, double seconds, int vibrato = 10, float elasticity = 1);
Tween PunchRotation(SceneObject& object, Vec3 by, double seconds, int vibrato = 10, float elasticity = 1);

Tween FadeTo(Drawable& drawable, float alpha, double seconds);
Tween FadeTo(CanvasGroup& group, float alpha, double seconds);
Tween MaterialTo(Drawable& drawable, const std::string& value, float to, double seconds);
Tween FillTo(Image& image, float amount, double seconds);
Tween ScrollTo(ScrollView& view, Vec2 position, double seconds); // from 0 to 1
Tween VolumeTo(AudioSource& source, float volume, double seconds);

// Any number, through a setter that is dropped with its owner.
Tween ValueTo(Tracked& owner, float from, float to, double seconds, std::function<void(float)> set);

// Everything that runs on one object; of sequences that also move others, its own parts.
void KillTweens(const SceneObject& object);
void CompleteTweens(const SceneObject& object);

}
