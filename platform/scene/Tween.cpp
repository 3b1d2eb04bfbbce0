/*
 * Gives out handles to entries of the timed list and builds sequences and the tweens of scene
 * objects. A handle works by its entry's number, which is looked up at each use; once the entry is
 * gone, the calls that shape a tween do nothing. Object tweens pair a Movable, which reads and
 * writes the value, with a goal and the axes concerned, and set a special path on the new entry. A
 * sequence takes entries as parts, each with its start within the whole, until its first step.
 */
#include "platform/Tween.h"

#include "platform/SceneObject.h"
#include "platform/scene/TimedList.h"

#include <algorithm>

namespace ORVO {

// --- Handles ---

Tween& Tween::With(Ease ease) {
    if (TimedEntry* entry = TimedList::Get().Find(number)) {
        // A curve with keys goes before the ease, so choosing an ease has to empty the curve as
        // well.
        entry->Ease = ease;
        entry->Along = {};
    }
    return *this;
}

Tween& Tween::With(const Curve& curve) {
    // A curve without keys leaves the ease in force.
    if (TimedEntry* entry = TimedList::Get().Find(number))
        entry->Along = curve;
    return *this;
}

Tween& Tween::Repeat() {
    if (TimedEntry* entry = TimedList::Get().Find(number))
        entry->Repeat = TimedEntry::Repeats::Again;
    return *this;
}

// Shares one field with Repeat, so the later of the two calls decides.
Tween& Tween::BackAndForth() {
    if (TimedEntry* entry = TimedList::Get().Find(number))
        entry->Repeat = TimedEntry::Repeats::ThereAndBack;
    return *this;
}

Tween& Tween::Then(Tracked& owner, std::function<void()> call) {
    // Calls add up in the order given, and each is kept with its own owner, which may differ from
    // the owner of the tween.
    if (TimedEntry* entry = TimedList::Get().Find(number))
        entry->Calls.push_back({owner, std::move(call)});
    return *this;
}

bool Tween::Running() const {
    const TimedEntry* entry = TimedList::Get().Find(number);
    // An entry that has ended may still be found, so its flag has to be looked at too.
    return entry && !entry->Ended;
}

void Tween::Kill() { TimedList::Get().Kill(number); }

void Tween::Complete() { TimedList::Get().Complete(number); }

void KillTweens(const SceneObject& object) {
    for (std::uint64_t number : TimedList::Get().RunningOn(&object))
        TimedList::Get().Kill(number);
}

void CompleteTweens(const SceneObject& object) {
    // Goes through a list of numbers made beforehand, since completing one may run calls that
    // change the timed list.
    for (std::uint64_t number : TimedList::Get().RunningOn(&object))
        TimedList::Get().Complete(number);
}

// --- Sequences ---

Sequence::Sequence(Tracked& owner) {
    TimedEntry& entry = TimedList::Get().Add(&owner, 0);
    entry.IsSequence = true;
    number = entry.Number;
}

// The sequence, as long as it can be added to.
static TimedEntry& StillOpen(const Sequence& sequence) {
    TimedEntry* entry = TimedList::Get().Find(sequence);
    // Also throws for a sequence that has gone altogether, as its number is no longer found.
    if (!entry || !entry->IsSequence || entry->Begun)
        throw Error("A sequence can be added to only until its first step");
    return *entry;
}

static void AddPart(TimedEntry& sequence, const Tween& part, double at) {
    TimedEntry* entry = TimedList::Get().Find(part);
    // A sequence can't contain itself, and an entry has room for one whole only; such parts are
    // passed over without an error.
    if (entry && entry != &sequence && !entry->Whole) // what has ended already is no part any more
        TimedList::Get().Take(sequence, *entry, at);
}

static void AddPause(TimedEntry& sequence, double at, double seconds, std::function<void()> call) {
    // If the owner has gone, the call is dropped but the pause still takes its place, so the
    // timing of the other parts stays the same.
    Tracked* owner = sequence.Owner.Get();
    // Adding may grow the list of entries, but `sequence` stays valid because the entries are
    // allocated one by one.
    TimedEntry& pause = TimedList::Get().Add(owner, seconds);
    if (call && owner)
        pause.Calls.push_back({owner, std::move(call)});
    TimedList::Get().Take(sequence, pause, at);
}

Sequence& Sequence::Append(Tween part) {
    TimedEntry& entry = StillOpen(*this);
    // Kept before the part is added, while Length is still the place where it begins. In a
    // sequence of length 2 the part begins at 2, and a Join after it begins at 2 as well, however
    // long the part is.
    entry.LastAppended = entry.Length;
    AddPart(entry, part, entry.Length);
    return *this;
}

Sequence& Sequence::Join(Tween part) {
    TimedEntry& entry = StillOpen(*this);
    AddPart(entry, part, entry.LastAppended);
    return *this;
}

Sequence& Sequence::Pause(double seconds) {
    TimedEntry& entry = StillOpen(*this);
    // A pause counts as appended, so a Join after it begins together with the pause and not behind
    // it.
    entry.LastAppended = entry.Length;
    AddPause(entry, entry.Length, seconds, {});
    return *this;
}

Sequence& Sequence::Call(std::function<void()> call) {
    TimedEntry& entry = StillOpen(*this);
    entry.LastAppended = entry.Length;
    // A call is a pause of length 0 that carries the function.
    AddPause(entry, entry.Length, 0, std::move(call));
    return *this;
}

Sequence& Sequence::Insert(double at, Tween part) {
    // A time below 0 becomes 0. LastAppended stays as it is, so a later Join still goes by the
    // last Append, Pause or Call.
    AddPart(StillOpen(*this), part, std::max(0.0, at));
    return *this;
}

Sequence& Sequence::InsertCall(double at, std::function<void()> call) {
    AddPause(StillOpen(*this), std::max(0.0, at), 0, std::move(call));
    return *this;
}

double Sequence::Length() const {
    const TimedEntry* entry = TimedList::Get().Find(number);
    return entry ? entry->Length : 0;
}

bool Sequence::Empty() const {
    // A sequence that has gone counts as empty, just as its Length is 0.
    const TimedEntry* entry = TimedList::Get().Find(number);
    return !entry || entry->Parts.empty();
}

Tween After(Tracked& owner, double seconds, std::function<void()> call) {
    TimedEntry& entry = TimedList::Get().Add(&owner, seconds);
    // A wait without a value: all it does is make the call at its end. The handle can end it
    // early.
    entry.Calls.push_back({owner, std::move(call)});
    return TimedList::Handle(entry);
}

// --- Objects ---

namespace {

using Values = Movable::Values;
using enum Movable::Axis;

// The cast isn't checked. It holds because Move, through which the Movables below are used, takes
// nothing but a SceneObject.
SceneObject& Object(Tracked& target) { return static_cast<SceneObject&>(target); }
Values From(Vec3 v) { return {v.X, v.Y, v.Z}; }
Vec3 ToVec3(const Values& v) { return {v[0], v[1], v[2]}; }
Values From(Quat q) { return {q.X, q.Y, q.Z, q.W}; }

const Movable Place = {
    Movable::Kind::Place, XYZ,
    [](Tracked& target, const std::string&) { return From(Object(target).Position()); },
    [](Tracked& target, const std::string&, const Values& v) { Object(target).SetPosition(ToVec3(v)); }};
// The same kind as Place, so a tween of the local position and one of the world position exclude
// each other on the axes they share.
const Movable LocalPlace = {
    Movable::Kind::Place, XYZ,
    [](Tracked& target, const std::string&) { return From(Object(target).LocalPosition()); },
    [](Tracked& target, const std::string&, const Values& v) { Object(target).SetLocalPosition(ToVec3(v)); }};
const Movable Scale = {
    Movable::Kind::Scale, XYZ,
    [](Tracked& target, const std::string&) { return From(Object(target).LocalScale()); },
    [](Tracked& target, const std::string&, const Values& v) { Object(target).SetLocalScale(ToVec3(v)); }};
const Movable Angles = {
    Movable::Kind::Rotation, XYZ,
    [](Tracked& target, const std::string&) { return From(Object(target).LocalRotation().Euler()); },
    [](Tracked& target, const std::string&, const Values& v) {
        Object(target).SetLocalRotation(Quat::Euler(ToVec3(v)));
    }};
// Carries the four numbers of a quaternion, yet has the axes XYZ like Angles, so that the two
// exclude each other on the whole rotation.
const Movable Rotation = {Movable::Kind::Rotation, XYZ,
                          [](Tracked& target, const std::string&) { return From(Object(target).Rotation()); },
                          [](Tracked& target, const std::string&, const Values& v) {
                              Object(target).SetRotation(Quat{v[0], v[1], v[2], v[3]});
                          }};

Tween Move(const Movable& what, unsigned axes, SceneObject& object, Values to, double seconds) {
    return TimedList::Get().AddMove(what, axes, object, &object, to, seconds);
}

Tween Jump(const Movable& what, unsigned axes, SceneObject& object, Vec3 to, float height, int count,
           double seconds) {
    Tween tween = Move(what, axes, object, From(to), seconds);
    // The entry has just been made, so Find can't fail here.
    TimedEntry& entry = *TimedList::Get().Find(tween);
    entry.Path = TimedEntry::Way::Jump;
    entry.Height = height;
    // A count of 0 or less becomes one jump.
    entry.Count = std::max(1, count);
    return tween;
}

Tween Punch(const Movable& what, SceneObject& object, Vec3 by, double seconds, int vibrato,
            float elasticity) {
    // The fields get other meanings: the goal is the push `by` and no place to arrive at, Height
    // holds the elasticity and Count the vibrato, at least 1.
    Tween tween = Move(what, XYZ, object, From(by), seconds);
    TimedEntry& entry = *TimedList::Get().Find(tween);
    entry.Path = TimedEntry::Way::Punch;
    entry.Height = elasticity;
    entry.Count = std::max(1, vibrato);
    return tween;
}

}

Tween MoveTo(SceneObject& object, Vec3 to, double seconds) {
    return Move(Place, XYZ, object, From(to), seconds);
}
Tween MoveXTo(SceneObject& object, float x, double seconds) { return Move(Place, X, object, {x}, seconds); }
Tween MoveYTo(SceneObject& object, float y, double seconds) {
    // Numbers stand at the index of their axis. The 0 only fills the place of X, which isn't among
    // the axes and so isn't moved.
    return Move(Place, Y, object, {0, y}, seconds);
}
Tween MoveLocalTo(SceneObject& object, Vec3 to, double seconds) {
    return Move(LocalPlace, XYZ, object, From(to), seconds);
}
Tween MoveLocalXTo(SceneObject& object, float x, double seconds) {
    return Move(LocalPlace, X, object, {x}, seconds);
}
Tween MoveLocalYTo(SceneObject& object, float y, double seconds) {
    return Move(LocalPlace, Y, object, {0, y}, seconds);
}

Tween ScaleTo(SceneObject& object, Vec3 to, double seconds) {
    return Move(Scale, XYZ, object, From(to), seconds);
}
Tween ScaleTo(SceneObject& object, float to, double seconds) {
    return ScaleTo(object, Vec3(to, to, to), seconds);
}
Tween ScaleXTo(SceneObject& object, float to, double seconds) {
    return Move(Scale, X, object, {to}, seconds);
}
Tween ScaleYTo(SceneObject& object, float to, double seconds) {
    return Move(Scale, Y, object, {0, to}, seconds);
}

Tween RotateTo(SceneObject& object, Vec3 degrees, double seconds) {
    Tween tween = Move(Angles, XYZ, object, From(degrees), seconds);
    TimedList::Get().Find(tween)->Path = TimedEntry::Way::Angles;
    return tween;
}
Tween TurnTo(SceneObject& object, Quat rotation, double seconds) {
    Tween tween = Move(Rotation, XYZ, object, From(rotation), seconds);
    // The four numbers need a path of their own: blended in a straight line, a quaternion between
    // two different rotations would lose its length of 1.
    TimedList::Get().Find(tween)->Path = TimedEntry::Way::Turn;
    return tween;
}

Tween JumpTo(SceneObject& object, Vec3 to, float height, int count, double seconds) {
    return Jump(Place, XYZ, object, to, height, count, seconds);
}
Tween JumpLocalTo(SceneObject& object, Vec3 to, float height, int count, double seconds) {
    return Jump(LocalPlace, XYZ, object, to, height, count, seconds);
}
Tween PunchPosition(SceneObject& object, Vec3 by, double seconds, int vibrato, float elasticity) {
    // Works on the local position, so the swing stays relative to the parent while that moves.
    return Punch(LocalPlace, object, by, seconds, vibrato, elasticity);
}
Tween PunchScale(SceneObject& object, Vec3 by, double seconds, int vibrato, float elasticity) {
    return Punch(Scale, object, by, seconds, vibrato, elasticity);
}
Tween PunchRotation(SceneObject& object, Vec3 by, double seconds, int vibrato, float elasticity) {
    return Punch(Angles, object, by, seconds, vibrato, elasticity);
}

Tween ValueTo(Tracked& owner, float from, float to, double seconds, std::function<void(float)> set) {
    TimedEntry& entry = TimedList::Get().Add(&owner, seconds);
    // Replaces the default Linear; With can still choose another ease on the returned handle.
    entry.Ease = Ease::OutQuad;
    entry.Target = owner;
    // A component's tween is filed under its scene object, so that KillTweens and CompleteTweens
    // for that object reach it. Another owner stands for itself.
    if (auto component = dynamic_cast<Component*>(&owner))
        entry.Object = &component->Object();
    else
        entry.Object = &owner;
    entry.From = {from};
    entry.To = {to};
    entry.Set = std::move(set);
    return TimedList::Handle(entry);
}

}
