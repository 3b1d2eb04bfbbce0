#pragma once

#include "platform/SceneObject.h"
#include "platform/Tween.h"

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace ORVO {

// Up to four numbers of something in the scene that can be moved, together or one by one.
struct Movable {
    // Two tweens on one object's values of the same kind exclude each other, axis by axis.
    enum class Kind { Place, Scale, Rotation, Size, Tint, Alpha, Material, Fill, Scroll, Volume };
    enum Axis : unsigned { X = 1, Y = 2, Z = 4, XY = X | Y, XYZ = XY | Z, Alpha = 8, RGBA = 15 };
    Kind Type;
    unsigned Axes; // all of them
    using Values = std::array<float, 4>;
    Values (*Read)(Tracked& target, const std::string& name);
    void (*Write)(Tracked& target, const std::string& name, const Values& values);
};

// What runs over game time: a value on its way, a wait, a call, or a sequence of these. An entry stands
// in the timed list itself or is part of a sequence.
struct TimedEntry {
    std::uint64_t Number = 0; // grows with each new entry; 0: free to be used again
    std::uint64_t Frame = 0;  // in which it was made: it counts from the next one on
    double Length = 0;
    double Time = 0; // passed, of `Length`
    bool Begun = false;
    bool Ended = false;
    bool Completed = false; // by hand: its own callbacks may ask for that again
    bool Finished = false;  // as a part: its callbacks have run
    bool Orphaned = false;  // the owner has gone, and with it the callbacks

    TimedEntry* Whole = nullptr; // the sequence it is part of
    double Begins = 0;           // within that

    enum class Repeats { Never, Again, ThereAndBack } Repeat = Repeats::Never;
    ORVO::Ease Ease = ORVO::Ease::Linear;
    Curve Along; // in place of the ease, when it has keys

    Ref<Tracked> Owner;
    struct Callback {
        Ref<Tracked> Owner;
        std::function<void()> Call;
    };
    std::vector<Callback> Calls; // at its end
    std::uint64_t Routine = 0;   // that waits for its end

    // A value on its way.
    const Movable* Moves = nullptr;
    std::function<void(float)> Set; // or through this
    Ref<Tracked> Target;
    const void* Object = nullptr; // that the target belongs to
    std::string Name;
    unsigned Axes = 0;   // that it was made for
    unsigned Writes = 0; // without those that a younger tween has taken over
    bool Known = false;  // its start value has been read
    Movable::Values From = {}, To = {};
    enum class Way { Straight, Angles, Turn, Jump, Punch } Path = Way::Straight;
    float Height = 0; // of a jump; of a punch, how far it swings to the other side
    int Count = 0;
    bool Linked = false; // with the others that move a value right now
    TimedEntry *Next = nullptr, *Previous = nullptr;

    // A sequence.
    bool IsSequence = false;
    std::vector<TimedEntry*> Parts; // by the time at which they begin, then as they were added
    std::size_t NextPart = 0;       // the first that hasn't begun
    double Position = 0;            // `Time` along the curve
    double LastAppended = 0;
};

class TimedList {
public:
    static TimedList& Get();

    void Reserve(int entries);
    TimedEntry& Add(Tracked* owner, double seconds);
    Tween AddMove(const Movable& what, unsigned axes, Tracked& target, const void* object, Movable::Values to,
                  double seconds);
    std::uint64_t AddWait(std::uint64_t routine, double seconds);
    static Tween Handle(const TimedEntry& entry) { return Tween(entry.Number); }
    TimedEntry* Find(std::uint64_t number) const;
    TimedEntry* Find(const Tween& tween) const { return Find(tween.number); }
    void Take(TimedEntry& sequence, TimedEntry& part, double at);

    void Step(double seconds);
    void Kill(std::uint64_t number);
    void Complete(std::uint64_t number);
    std::vector<std::uint64_t> RunningOn(const void* object) const;
    void SceneEnded(); // leaves what belongs to persistent owners
    void Clear();
    int Count() const; // entries that stand in the list itself

private:
    void StepEntry(TimedEntry& entry, double seconds);
    bool Play(TimedEntry& entry, double time);
    bool PlaySequence(TimedEntry& sequence, double until);
    void PlayBack(TimedEntry& sequence, double position);
    void Rewind(TimedEntry& sequence);
    void Begin(TimedEntry& entry);
    void Show(TimedEntry& entry, double fraction);
    void Write(TimedEntry& entry, Movable::Values values);
    void LetGo(TimedEntry& entry); // of its value
    void DropCalls(TimedEntry& entry);
    void RunCalls(TimedEntry& entry);
    void Finish(TimedEntry& entry);
    void Free(TimedEntry& entry);
    static bool OnlyOn(const TimedEntry& entry, const void* object);
    static void CollectOn(const TimedEntry& entry, const void* object, std::vector<std::uint64_t>& found);
    TimedEntry*& Moving(const void* object) { return moving[(std::uintptr_t(object) >> 6) % moving.size()]; }

    std::vector<std::unique_ptr<TimedEntry>> entries;
    std::vector<std::uint32_t> unused;
    std::vector<std::uint64_t> list; // in the order in which they were made; some may be gone
    std::uint64_t made = 0;
    std::array<TimedEntry*, 256> moving = {}; // by object
};

}
