/*
 * Runs tweens, sequences and timed waits, all kept as reusable TimedEntry slots that are known by
 * number. Step brings the outermost entries forward once a frame, and a sequence plays its own
 * parts from event to event. A tween reads its start value and claims its axes in Begin, shows
 * values through Show and Write, and leaves its object's chain in LetGo when it ends. Callbacks
 * may kill or complete entries, so the number is looked up again after they have run, before the
 * entry is used further.
 */
#include "platform/scene/TimedList.h"

#include "platform/Signal.h"
#include "platform/scene/Loop.h"
#include "platform/scene/Routines.h"

#include <algorithm>
#include <cmath>

namespace ORVO {

namespace {

// An end counts as reached this much early, so that sums of parts do not cost a frame.
constexpr double Early = 0.0001;
// The low 20 bits of a number are the slot, the bits above a running count. Count 3 in slot 5
// gives 3 << 20 | 5 = 3145733. A reused slot thus gets a new number, and the larger of two numbers
// belongs to the younger entry.
constexpr int IndexBits = 20;

TimedEntry& Outermost(TimedEntry& entry) {
    TimedEntry* whole = &entry;
    while (whole->Whole)
        whole = whole->Whole;
    return *whole;
}

float Along(const TimedEntry& entry, double fraction) {
    return entry.Along.Keys.empty() ? Eased(entry.Ease, float(fraction)) : entry.Along.At(float(fraction));
}

// Whether a part of an endless sequence still does anything.
bool HasWork(const TimedEntry* part) {
    if (part->IsSequence)
        return std::any_of(part->Parts.begin(), part->Parts.end(), HasWork);
    return part->Target || !part->Calls.empty();
}

// An object that has been turned by −10° may say 350°. Its tween starts with the number from which the
// way to the target is the one that is meant: the short one, unless the target is beyond half a turn.
float AngleBefore(float angle, float target) {
    // From 350 to 20 the start becomes −10, a way of 30°. From 200 to 170 it first becomes −160,
    // then 200 again, a way of −30°. A target of 270 leaves −10 as it is and turns by 280°.
    if (angle > 180)
        angle -= 360;
    if (std::abs(target) <= 180) {
        if (angle - target > 180)
            angle -= 360;
        if (target - angle > 180)
            angle += 360;
    }
    return angle;
}

}

TimedList& TimedList::Get() {
    static TimedList& list = *new TimedList;
    return list;
}

// --- Making entries ---

void TimedList::Reserve(int count) {
    while (int(entries.size()) < count) {
        unused.push_back(std::uint32_t(entries.size()));
        // Held by pointer, so references to entries and the links between them stay valid when the
        // vector grows.
        entries.push_back(std::make_unique<TimedEntry>());
    }
    list.reserve(count);
}

TimedEntry& TimedList::Add(Tracked* owner, double seconds) {
    if (unused.empty())
        Reserve(int(entries.size()) * 2 + 64);
    std::uint32_t index = unused.back();
    unused.pop_back();
    TimedEntry& entry = *entries[index];
    entry.Number = ++made << IndexBits | index;
    // Step passes over an entry in the frame that made it, so its time starts with the next one.
    entry.Frame = Loop::FrameNumber();
    entry.Length = std::abs(seconds);
    entry.Owner = owner;
    list.push_back(entry.Number);
    return entry;
}

Tween TimedList::AddMove(const Movable& what, unsigned axes, Tracked& target, const void* object,
                         Movable::Values to, double seconds) {
    TimedEntry& entry = Add(&target, seconds);
    entry.Ease = Ease::OutQuad;
    entry.Moves = &what;
    entry.Axes = axes;
    entry.Target = target;
    entry.Object = object;
    entry.To = to;
    return Handle(entry);
}

std::uint64_t TimedList::AddWait(std::uint64_t routine, double seconds) {
    TimedEntry& entry = Add(nullptr, seconds);
    entry.Routine = routine;
    return entry.Number;
}

TimedEntry* TimedList::Find(std::uint64_t number) const {
    // A slot that has been freed or reused carries another number, so an outdated number finds
    // nothing. Zero stands for no entry.
    std::size_t index = number & ((1u << IndexBits) - 1);
    return number && index < entries.size() && entries[index]->Number == number ? entries[index].get()
                                                                                : nullptr;
}

void TimedList::Take(TimedEntry& sequence, TimedEntry& part, double at) {
    part.Whole = &sequence;
    part.Begins = at;
    auto later = [](double at, const TimedEntry* part) { return at < part->Begins; };
    // Parts stay sorted by their begin, as PlaySequence needs; those with the same begin keep the
    // order in which they were added.
    sequence.Parts.insert(std::upper_bound(sequence.Parts.begin(), sequence.Parts.end(), at, later), &part);
    // A part of 2 seconds taken at 1.5 makes a sequence of 3 seconds 3.5 long.
    sequence.Length = std::max(sequence.Length, at + part.Length);
}

// --- A frame ---

void TimedList::Step(double seconds) {
    std::size_t count = list.size(); // what callbacks add counts from the next frame on
    std::uint64_t frame = Loop::FrameNumber();
    // Goes by index, because callbacks can append to the list and move its storage.
    for (std::size_t i = 0; i < count; ++i) {
        TimedEntry* entry = Find(list[i]);
        if (entry && !entry->Whole && entry->Frame != frame)
            StepEntry(*entry, seconds);
    }
    std::erase_if(list, [&](std::uint64_t number) {
        TimedEntry* entry = Find(number);
        return !entry || entry->Whole;
    });
}

void TimedList::StepEntry(TimedEntry& entry, double seconds) {
    DropCalls(entry);
    double time = entry.Time + seconds;
    // A repeating entry with next to no length plays once; the loop over rounds below would not
    // get anywhere with it.
    bool endless = entry.Repeat != TimedEntry::Repeats::Never && entry.Length > Early;
    if (!endless || !(entry.IsSequence || entry.Target)) {
        if (Play(entry, time) && entry.Ended)
            Finish(entry);
        return;
    }
    double round = entry.Length * (entry.Repeat == TimedEntry::Repeats::ThereAndBack ? 2 : 1);
    if (!entry.IsSequence) {
        if (!entry.Begun)
            Begin(entry);
        // With length 2, there and back, a round is 4: time 3 shows (4 − 3) / 2 = 0.5, and time 5
        // wraps to 1, which shows 0.5 as well.
        entry.Time = time = std::fmod(time, round);
        return Show(entry, (time > entry.Length ? round - time : time) / entry.Length);
    }
    // A long frame can cover several rounds. Each is played to its end, so that its callbacks run,
    // and then rewound. With rounds of 4, time 9 finishes two and leaves 1.
    while (time + Early >= round) {
        if (!Play(entry, entry.Length))
            return;
        Rewind(entry);
        time = std::max(0.0, time - round);
        if (std::none_of(entry.Parts.begin(), entry.Parts.end(), HasWork))
            return Free(entry);
    }
    if (!Play(entry, std::min(time, entry.Length)))
        return;
    if (time > entry.Length)
        PlayBack(entry, round - time);
    // Play has stored no more than Length, which would lose how far the way back has come.
    entry.Time = time;
}

// Brings an entry on to a time of its own. False when it has gone meanwhile.
bool TimedList::Play(TimedEntry& entry, double time) {
    // Kept apart because Show may run a setter that frees this entry; afterwards only the number
    // can tell.
    std::uint64_t number = entry.Number;
    if (!entry.Begun)
        Begin(entry);
    bool ends = time + Early >= entry.Length;
    if (entry.IsSequence) {
        double position = entry.Length;
        if (!ends) // callbacks can't be taken back, so a curve never leads back either
            position =
                std::clamp(Along(entry, time / entry.Length) * entry.Length, entry.Position, entry.Length);
        if (!PlaySequence(entry, position))
            return false;
        entry.Position = position;
    } else if (entry.Target) {
        Show(entry, ends ? 1 : time / entry.Length);
        if (!Find(number))
            return false;
    } else if (entry.Moves || entry.Set)
        ends = true; // its target is gone
    if (entry.Ended) // a callback has completed it
        return true;
    entry.Time = time;
    entry.Ended = ends;
    // An ended tween leaves the chain of its object, so later ones no longer settle axes with it.
    if (ends)
        LetGo(entry);
    return true;
}

// Goes from one moment at which a part begins or ends to the next. So each callback finds the values
// of its moment, and each part the start value that the one before has left.
bool TimedList::PlaySequence(TimedEntry& sequence, double until) {
    std::uint64_t number = sequence.Number;
    std::vector<TimedEntry*>& parts = sequence.Parts;
    // Both can run callbacks, which may end a part or everything.
    auto play = [&](TimedEntry& part, double moment) {
        if (!part.Ended)
            Play(part, moment - part.Begins);
        return Find(number) != nullptr;
    };
    auto finish = [&](TimedEntry& part) {
        // Finished lets the callbacks run once a round, whether the part ends here or through
        // Complete.
        if (part.Ended && !std::exchange(part.Finished, true))
            RunCalls(part);
        return Find(number) != nullptr;
    };
    // Take A from 0 to 1 and B from 1 to 2, with a first step to 1.5. The moments are 0, where A
    // begins, then 1, where A ends and B begins, and at last 1.5, where no event is due and B is
    // simply played to 0.5.
    for (bool more = true; more;) {
        double moment = until;
        more = false;
        auto consider = [&](double time) {
            if (time <= until + Early && (!more || time < moment)) {
                moment = time;
                more = true;
            }
        };
        std::size_t begun = sequence.NextPart;
        for (std::size_t i = 0; i < begun; ++i)
            if (!parts[i]->Ended)
                consider(parts[i]->Begins + parts[i]->Length);
        if (begun < parts.size())
            consider(parts[begun]->Begins);

        // The parts already begun all get their values for this moment before the first callback
        // runs in the next loop.
        for (std::size_t i = 0; i < begun; ++i)
            if (!play(*parts[i], moment))
                return false;
        for (std::size_t i = 0; i < begun; ++i)
            if (!finish(*parts[i]))
                return false;
        while (sequence.NextPart < parts.size() && parts[sequence.NextPart]->Begins <= moment) {
            // Counted up before the part plays, so a callback that completes the whole sequence
            // goes on with the part after this one.
            TimedEntry& part = *parts[sequence.NextPart++];
            if (!play(part, moment) || !finish(part))
                return false;
        }
    }
    return true;
}

// The way back shows values only; callbacks belong to the way there.
void TimedList::PlayBack(TimedEntry& sequence, double position) {
    // Last part first, so that where several parts move the same value, the earliest one still
    // under way is written last and stays visible.
    for (auto part = sequence.Parts.rbegin(); part != sequence.Parts.rend(); ++part) {
        double time = std::max(0.0, position - (*part)->Begins);
        // At this position the part is still at its end. This also skips parts of length zero
        // before the division below.
        if (time >= (*part)->Length)
            continue;
        if ((*part)->IsSequence)
            PlayBack(**part, time);
        else if ((*part)->Target)
            Show(**part, time / (*part)->Length);
    }
}

void TimedList::Rewind(TimedEntry& sequence) {
    // Backwards again, so the start value of the earliest part is the one that remains. Known
    // stays set, and the next round starts from the same From without reading it anew.
    for (auto part = sequence.Parts.rbegin(); part != sequence.Parts.rend(); ++part) {
        if ((*part)->IsSequence)
            Rewind(**part);
        else if ((*part)->Begun && (*part)->Target)
            Write(**part, (*part)->From);
        (*part)->Begun = (*part)->Ended = (*part)->Finished = (*part)->Completed = false;
        (*part)->Time = 0;
    }
    sequence.NextPart = 0;
    sequence.Position = 0;
    sequence.Ended = false;
}

// --- Values on their way ---

// Reads the start value, and settles who writes it: the younger entry.
void TimedList::Begin(TimedEntry& entry) {
    entry.Begun = true;
    if (!entry.Moves || !entry.Target)
        return;
    if (!std::exchange(entry.Known, true)) {
        entry.From = entry.Moves->Read(*entry.Target, entry.Name);
        if (entry.Path == TimedEntry::Way::Angles)
            for (int i = 0; i < 3; ++i)
                entry.From[i] = AngleBefore(entry.From[i], entry.To[i]);
    }
    entry.Writes = entry.Axes;
    TimedEntry*& first = Moving(entry.Object);
    for (TimedEntry* other = first; other; other = other->Next) {
        // Places are moved through the object and through its rectangle.
        bool ofObject = entry.Moves->Type <= Movable::Kind::Size;
        if (other->Object != entry.Object || other->Moves->Type != entry.Moves->Type ||
            other->Name != entry.Name || !(ofObject || other->Target == entry.Target))
            continue;
        // Settled axis by axis: if an older tween has axes 3 and a younger one takes 1, the older
        // keeps writing 2. Parts count with the age of their outermost sequence; within one
        // sequence the part that begins later wins. LetGo gives no axes back.
        if (Outermost(*other).Number > Outermost(entry).Number)
            entry.Writes &= ~other->Axes;
        else
            other->Writes &= ~entry.Axes;
    }
    entry.Next = first;
    if (first)
        first->Previous = &entry;
    first = &entry;
    entry.Linked = true;
}

void TimedList::LetGo(TimedEntry& entry) {
    // Makes a second call harmless, since both Play and Free let go of an entry.
    if (!std::exchange(entry.Linked, false))
        return;
    if (entry.Previous)
        entry.Previous->Next = entry.Next;
    else
        Moving(entry.Object) = entry.Next;
    if (entry.Next)
        entry.Next->Previous = entry.Previous;
    entry.Next = entry.Previous = nullptr;
}

void TimedList::Write(TimedEntry& entry, Movable::Values values) {
    if (!entry.Moves) {
        std::function<void(float)> set = entry.Set; // because it may end the tween
        Guarded("tween", [&] { set(values[0]); });
        return;
    }
    if (!entry.Writes)
        return;
    // Axes that belong to another tween, or that this one never had, are written back with their
    // present value. The callers have checked that Target lives.
    if (entry.Writes != entry.Moves->Axes) {
        Movable::Values now = entry.Moves->Read(*entry.Target, entry.Name);
        for (int i = 0; i < 4; ++i)
            if (!(entry.Writes >> i & 1))
                values[i] = now[i];
    }
    entry.Moves->Write(*entry.Target, entry.Name, values);
}

void TimedList::Show(TimedEntry& entry, double fraction) {
    using Way = TimedEntry::Way;
    Movable::Values values = entry.From;
    float along = Along(entry, fraction);
    switch (entry.Path) {
    case Way::Turn: {
        auto rotation = [](const Movable::Values& v) { return Quat{v[0], v[1], v[2], v[3]}; };
        Quat now = Slerp(rotation(entry.From), rotation(entry.To), along);
        values = {now.X, now.Y, now.Z, now.W};
        break;
    }
    case Way::Punch: {
        // To is the size of the swing here, not a goal. With Count 3, the middle gives sin(1.5π) ·
        // 0.5 = −0.5, which Height then scales because it is negative. The end shows From exactly.
        float swing = float(std::sin(Pi * entry.Count * fraction) * (1 - fraction));
        if (swing < 0)
            swing *= entry.Height;
        if (fraction < 1)
            for (int i = 0; i < 4; ++i)
                values[i] += entry.To[i] * swing;
        break;
    }
    case Way::Straight:
    case Way::Angles:
    case Way::Jump:
        // Takes To itself at the end, so no rounding is left in the final value.
        for (int i = 0; i < 4; ++i)
            values[i] = along == 1 ? entry.To[i] : Mix(entry.From[i], entry.To[i], along);
        if (entry.Path == Way::Jump && fraction < 1) {
            // Hops follow plain time, not the ease. With Count 2, fraction 0.25 gives hop 0.5 and
            // the full Height, and fraction 0.5 is back on the ground.
            double hop = fraction * entry.Count;
            hop -= std::floor(hop);
            values[1] += float(4 * entry.Height * hop * (1 - hop));
        }
        break;
    }
    Write(entry, values);
}

// --- Ends ---

// Callbacks whose owners are gone are dropped at once, with what they hold.
void TimedList::DropCalls(TimedEntry& entry) {
    std::erase_if(entry.Calls, [](const TimedEntry::Callback& call) { return !call.Owner; });
    // When the owner of a sequence is gone, its parts are searched too; Orphaned keeps that from
    // happening every frame.
    if (entry.IsSequence && !entry.Owner && !std::exchange(entry.Orphaned, true))
        for (TimedEntry* part : entry.Parts)
            DropCalls(*part);
}

void TimedList::RunCalls(TimedEntry& entry) {
    std::uint64_t number = entry.Number;
    // Taken out while they run, because a callback may free or replace this entry. They return
    // only if the number is still valid and the outermost entry repeats, since the next round
    // needs them.
    std::vector<TimedEntry::Callback> calls = std::exchange(entry.Calls, {});
    for (const TimedEntry::Callback& call : calls)
        if (call.Owner)
            Guarded("delayed call", call.Call);
    if (Find(number) && Outermost(entry).Repeat != TimedEntry::Repeats::Never)
        entry.Calls = std::move(calls);
}

// The entry is over before its callbacks run, so that they find it ended.
void TimedList::Finish(TimedEntry& entry) {
    std::vector<TimedEntry::Callback> calls = std::exchange(entry.Calls, {});
    std::uint64_t routine = entry.Routine;
    Free(entry);
    // Each owner is asked just before its call, as an earlier callback may have destroyed it. A
    // waiting routine goes on after all of them.
    for (const TimedEntry::Callback& call : calls)
        if (call.Owner)
            Guarded("delayed call", call.Call);
    if (routine)
        RoutineRunner::Get().Elapsed(routine);
}

void TimedList::Free(TimedEntry& entry) {
    LetGo(entry);
    for (TimedEntry* part : entry.Parts)
        Free(*part);
    // The slot is read from the number before the entry is emptied, which clears the number.
    unused.push_back(std::uint32_t(entry.Number & ((1u << IndexBits) - 1)));
    TimedEntry old = std::exchange(entry, {}); // what the callbacks hold goes last
}

void TimedList::Kill(std::uint64_t number) {
    TimedEntry* entry = Find(number);
    if (!entry)
        return;
    if (!entry->Whole)
        return Free(*entry);
    // The sequence goes on, with a pause in place of this part.
    LetGo(*entry);
    for (TimedEntry* part : entry->Parts)
        Free(*part);
    // The pause stays in the same slot, because the sequence points to it, but gets a new number,
    // so handles to the killed part find nothing. Begins and Length remain, so the other parts
    // keep their times.
    TimedEntry pause;
    pause.Number = ++made << IndexBits | (number & ((1u << IndexBits) - 1));
    pause.Whole = entry->Whole;
    pause.Begins = entry->Begins;
    pause.Length = entry->Length;
    pause.Begun = pause.Ended = pause.Finished = true;
    TimedEntry killed = std::exchange(*entry, std::move(pause));
}

void TimedList::Complete(std::uint64_t number) {
    TimedEntry* entry = Find(number);
    // Completed stops a callback from completing the same entry again while it is still being
    // played to its end.
    if (!entry || entry->Ended || std::exchange(entry->Completed, true))
        return;
    if (!entry->Whole)
        entry->Repeat = TimedEntry::Repeats::Never;
    if (!Play(*entry, entry->Length))
        return;
    if (!entry->Whole)
        Finish(*entry);
    else if (!std::exchange(entry->Finished, true))
        RunCalls(*entry);
}

// Parts without an object, such as waits and plain callbacks, don't count. A sequence made only of
// those is on no object.
bool TimedList::OnlyOn(const TimedEntry& entry, const void* object) {
    if (!entry.IsSequence)
        return entry.Object == object;
    bool any = false;
    for (const TimedEntry* part : entry.Parts)
        if (part->IsSequence || part->Object) {
            if (!OnlyOn(*part, object))
                return false;
            any = true;
        }
    return any;
}

// A sequence that moves this object alone is reported as one number. If it also moves others, only
// the matching parts are, so ending them leaves the rest running.
void TimedList::CollectOn(const TimedEntry& entry, const void* object, std::vector<std::uint64_t>& found) {
    if (OnlyOn(entry, object))
        found.push_back(entry.Number);
    else
        for (const TimedEntry* part : entry.Parts)
            CollectOn(*part, object, found);
}

std::vector<std::uint64_t> TimedList::RunningOn(const void* object) const {
    std::vector<std::uint64_t> found;
    for (std::uint64_t number : list)
        if (const TimedEntry* entry = Find(number); entry && !entry->Whole)
            CollectOn(*entry, object, found);
    return found;
}

void TimedList::SceneEnded() {
    // Goes over a copy, since freeing an entry releases what its callbacks hold. Waits of routines
    // stay, as does an entry while its owner or the owner of one of its callbacks lives.
    for (std::uint64_t number : std::vector<std::uint64_t>(list)) {
        TimedEntry* entry = Find(number);
        if (!entry || entry->Whole || entry->Routine || entry->Owner)
            continue;
        auto lives = [](const TimedEntry::Callback& call) { return bool(call.Owner); };
        if (std::none_of(entry->Calls.begin(), entry->Calls.end(), lives))
            Free(*entry);
    }
}

void TimedList::Clear() {
    // Parts are skipped because Free takes them along with their sequence. No callbacks run, and
    // waiting routines aren't told.
    for (std::uint64_t number : std::exchange(list, {}))
        if (TimedEntry* entry = Find(number); entry && !entry->Whole)
            Free(*entry);
}

int TimedList::Count() const {
    return int(std::count_if(list.begin(), list.end(), [&](std::uint64_t number) {
        const TimedEntry* entry = Find(number);
        return entry && !entry->Whole;
    }));
}

}
