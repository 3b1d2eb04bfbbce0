/*
 * Builds a timeline as data and plays it on scene objects through a director. Enabled directors
 * stand in one shared list, which the game loop steps. A step moves Time, lets Evaluate bring the
 * bound objects to that time, plays sounds, calls signals and last obeys the control clips, which
 * may change Time or Speed for the next step. Use has to come before Bind, since it drops the
 * bindings and Bind looks its tracks up in the director's timeline.
 */
#include "platform/Timeline.h"

#include "base/Text.h"
#include "platform/scene/AnimatorPlan.h"
#include "platform/scene/Loop.h"

#include <algorithm>

namespace ORVO {

using Action = TimeControlClip::ActionType;
using When = TimeControlClip::ConditionType;

// --- As data ---

Timeline& Timeline::Show(std::string track, float from, float to) {
    tracks[std::move(track)].Shown.emplace_back(from, to);
    return *this;
}

Timeline& Timeline::Animate(std::string track, float start, Clip clip) {
    Track& moved = tracks[track];
    // State "0" has no clip and stands for the time before the first one; clip n becomes state
    // "n", so the number of clips begun is also the index of the state.
    if (!moved.Clips)
        moved.Clips = std::make_shared<AnimatorController>(AnimatorController(track).State("0"));
    // Evaluate searches the starts by halves, so they have to rise; of two equal ones the earlier
    // would never be seen.
    if (!moved.Starts.empty() && start <= moved.Starts.back())
        throw Error("The clips of the track '" + track + "' have to be given in their order");
    moved.Starts.push_back(start);
    moved.Clips->State(ToText(int(moved.Starts.size())), std::move(clip));
    return *this;
}

Timeline& Timeline::Sound(std::string track, float time, std::string audioClip) {
    tracks[std::move(track)].Sounds.emplace_back(time, std::move(audioClip));
    return *this;
}

Timeline& Timeline::Signal(float time, std::string method) {
    // A new signal goes behind those of the same time, so these are called in the order in which
    // they were added.
    auto later = [](float time, const Clip::Event& signal) { return time < signal.Time; };
    signals.insert(std::upper_bound(signals.begin(), signals.end(), time, later), {time, std::move(method)});
    return *this;
}

Timeline& Timeline::Control(TimeControlClip clip) {
    controls.push_back(std::move(clip));
    return *this;
}

float Timeline::Marker(const std::string& label) const {
    for (const TimeControlClip& clip : controls)
        if (clip.Action == Action::Marker && clip.MarkerLabel == label)
            return clip.Start;
    throw Error("The timeline has no marker '" + label + "'");
}

// --- Playing ---

class TimelineStage {
public:
    static std::vector<PlayableDirector*>& All() {
        static std::vector<PlayableDirector*> on; // some have left
        return on;
    }
    // Directors that leave during the pass become null and are erased at the next one, so the
    // indices hold; those that join wait for the next pass. One that began to play in this very
    // picture steps by 0 and so shows its first moment.
    static void Step(double seconds) {
        std::erase(All(), nullptr);
        for (std::size_t i = 0, count = All().size(); i < count; ++i)
            if (PlayableDirector* director = All()[i]; director && director->playing)
                director->Step(director->since == Loop::PictureNumber() ? 0 : seconds);
    }
};

void Loop::StepTimelines(double seconds) { TimelineStage::Step(seconds); }

void PlayableDirector::OnEnable() { TimelineStage::All().push_back(this); }
void PlayableDirector::OnDisable() {
    Stop();
    std::replace(TimelineStage::All().begin(), TimelineStage::All().end(), this,
                 static_cast<PlayableDirector*>(nullptr));
}

static AudioSource& SourceOf(SceneObject& object) {
    AudioSource* source = object.Get<AudioSource>();
    return source ? *source : object.Add<AudioSource>();
}

void PlayableDirector::Use(const Timeline& newTimeline) {
    Stop();
    // A missing marker throws here, while the former timeline is still in place, and not in the
    // middle of playing.
    for (const TimeControlClip& clip : newTimeline.controls)
        if (clip.Action == Action::JumpToMarker)
            newTimeline.Marker(clip.MarkerToJumpTo); // there has to be one
    timeline = std::make_shared<Timeline>(newTimeline);
    executed.assign(timeline->controls.size(), false);
    bindings.clear();
    Time = 0;
}

void PlayableDirector::Bind(std::string_view track, SceneObject& object) {
    auto known = timeline ? timeline->tracks.find(track) : decltype(timeline->tracks.end())();
    if (!timeline || known == timeline->tracks.end())
        throw Error("There is no track '" + std::string(track) + "' to bind");
    Bound& bound = bindings[std::string(track)];
    if (bound.Object == &object)
        return;
    if (Animator* former = bound.Mover.Get())
        former->Rebind();
    bound = {object};
    if (!known->second.Clips)
        return;
    // Copies of a timeline share their controllers, so an animator from an earlier binding is
    // recognised by its controller and no second one is added.
    for (const auto& component : object.Components()) // it may have been bound before
        if (auto* mover = dynamic_cast<Animator*>(component.get());
            mover && mover->Controller() == known->second.Clips.get())
            bound.Mover = mover;
    if (!bound.Mover) {
        Animator& mover = object.Add<Animator>();
        mover.Speed = 0;
        mover.Use(known->second.Clips);
        bound.Mover = mover;
    }
}

void PlayableDirector::Play() {
    if (!timeline || !Object().IsActiveInScene())
        return;
    playing = true;
    since = Loop::PictureNumber();
}

void PlayableDirector::Stop() { playing = false; }

void PlayableDirector::Evaluate() {
    for (auto& [name, bound] : bindings) {
        const Timeline::Track& track = timeline->tracks.find(name)->second;
        if (!bound.Object)
            continue;
        // A span includes its start but not its end: one from 1 to 3 shows the object at 1 and
        // hides it at 3.
        auto isNow = [&](const auto& span) { return span.first <= Time && Time < span.second; };
        if (!track.Shown.empty())
            bound.Object->SetActive(std::any_of(track.Shown.begin(), track.Shown.end(), isNow));

        Animator* mover = bound.Mover.Get();
        if (!mover || !bound.Object->IsActiveInScene())
            continue;
        // With clips that start at 1 and 4, the time 6 gives state "2" with 2 passed; the time 0.5
        // gives state "0" with 0 passed.
        auto next = std::upper_bound(track.Starts.begin(), track.Starts.end(), Time);
        double passed = next == track.Starts.begin() ? 0 : Time - *std::prev(next);
        const std::string& state = track.Clips->States()[next - track.Starts.begin()].Name;
        // The animator is only moved forward, by the difference to the last time. If the time went
        // back within a clip, say from 2 to 0.5, the state starts anew and is stepped by 0.5.
        if (mover->CurrentState() != state || passed < bound.Passed) {
            mover->Play(state);
            bound.Passed = 0;
        }
        AnimatorStage::Get().Step(*mover, passed - bound.Passed);
        bound.Passed = passed;
    }
}

void PlayableDirector::Step(double seconds) {
    double from = Time, to = from + seconds * Speed;
    if (to + 0.0001 > timeline->length) // a hair early counts as there, as in the timed list
        to = timeline->length;
    // A long frame ends at a clip that it would jump over: the timeline might have waited there.
    for (const TimeControlClip& clip : timeline->controls)
        if (clip.Action != Action::Marker && clip.Start > from && clip.End <= to)
            to = clip.Start;
    // From 1 towards 3 with a control clip from 1.5 to 2, the time is 1.5 now. The next step
    // begins at that start and may go past it.
    Time = to;
    Evaluate();

    bool atEnd = to == timeline->length;
    // What lies exactly at `to` is left to the next step, except at the end, where none may
    // follow. A step that doesn't move passes nothing.
    auto passed = [&](double time) { return from <= time && (time < to || (atEnd && from < to)); };
    for (auto& [name, bound] : bindings)
        for (const auto& [time, clip] : timeline->tracks.find(name)->second.Sounds)
            if (passed(time) && bound.Object)
                SourceOf(*bound.Object).PlayOnce(AudioClips::Find(clip));
    std::shared_ptr<const Timeline> played = timeline; // a method may exchange it
    for (const Clip::Event& signal : played->signals)
        if (passed(signal.Time)) {
            CallClipEvent(Object(), signal);
            // The method may have stopped the director, or called Use and then Play, which only
            // the second test notices. The remaining signals and Steer no longer apply then.
            if (!playing || timeline != played)
                return;
        }
    Steer();
    // With Speed at 0 after a pause, or below 0, the director stays playing even at the end.
    if (Time == timeline->length && Speed > 0)
        Stop();
}

bool PlayableDirector::Holds(const TimeControlClip& clip) const {
    if (clip.Condition == When::Always || clip.Condition == When::Never)
        return clip.Condition == When::Always;
    // Without a responder the condition counts as not met, so a clip that waits for it to be false
    // holds.
    const auto* responder = Object().GetInParents<TimeControlConditionResponder>();
    return (responder && responder->ConditionMet(clip.ConditionName)) ==
           (clip.Condition == When::ConditionIsTrue);
}

void PlayableDirector::Steer() {
    // Clips are judged by the time that the step reached, so a jump doesn't set off those at its
    // target in the same pass. Of several jumps the last one counts.
    const double now = Time;
    for (std::size_t i = 0; i < executed.size(); ++i) {
        const TimeControlClip& clip = timeline->controls[i];
        if (now < clip.Start || now >= clip.End || executed[i] || !Holds(clip))
            continue;
        switch (clip.Action) {
        case Action::Marker: break;
        case Action::JumpToTime: Time = clip.TimeToJumpTo; break;
        case Action::JumpToMarker: Time = timeline->Marker(clip.MarkerToJumpTo); break;
        case Action::JumpToFrame: Time = float(clip.FrameToJumpTo) / timeline->frameRate; break;
        // Marked as executed until the next Use, or the director would pause again inside the same
        // clip once its Speed is restored. Jumps aren't marked and may happen again.
        case Action::Pause: Speed = 0; executed[i] = true;
        }
    }
}

}
