#pragma once

#include "platform/Animator.h"
#include "platform/Audio.h"

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace ORVO {

// Steers the clock of the timeline that it lies on, in each frame in which the head is on it and its
// condition holds: so a timeline runs in a circle until the player taps, or stands until somebody lets it
// go on.
struct TimeControlClip {
    enum class ActionType { Marker, JumpToTime, JumpToMarker, JumpToFrame, Pause };
    enum class ConditionType { Always, Never, ConditionIsTrue, ConditionIsFalse };

    float Start = 0, End = 0;
    ActionType Action = ActionType::Marker;
    ConditionType Condition = ConditionType::Always;
    std::string ConditionName;  // asked of the `TimeControlConditionResponder`
    std::string MarkerLabel;    // a marker's own; of two that are called the same the first counts
    std::string MarkerToJumpTo; // or to a time, or to a frame
    float TimeToJumpTo = 0;
    unsigned FrameToJumpTo = 0;
};

// Answers the conditions of a timeline, on the object of its director or above it.
class TimeControlConditionResponder : public Component {
public:
    std::function<bool(const std::string& condition)> ConditionCheckerMethod;
    bool ConditionMet(const std::string& condition) const {
        return ConditionCheckerMethod && ConditionCheckerMethod(condition);
    }
};

// A scene of several objects that move together, as data. Tracks have a name, by which a director knows the
// object that each of them is about.
//
//     Timeline(3, 60)
//         .Show("Chest", 0, 2.5f)                        // the object is on in between, and off outside
//         .Animate("Chest", 0.2f, Clip("fly in", 0.8f)…) // keeps its last pose until the next one
//         .Sound("Chest", 0.2f, "rewards/chest-open")
//         .Signal(1, "SignalWaitForTapToOpen")           // calls a method, as clips do
//         .Control({.Start = 1.2f, .End = 1.3f, …})
class Timeline {
public:
    explicit Timeline(float length, float frameRate = 60) : length(length), frameRate(frameRate) {}

    Timeline& Show(std::string track, float from, float to);
    Timeline& Animate(std::string track, float start, Clip clip);
    Timeline& Sound(std::string track, float time, std::string audioClip);
    Timeline& Signal(float time, std::string method);
    Timeline& Control(TimeControlClip clip);

    const std::vector<Clip::Event>& Signals() const { return signals; } // by time

private:
    friend class PlayableDirector;
    struct Track {
        std::vector<std::pair<float, float>> Shown;
        std::vector<float> Starts; // of the controller's clips, from its second state on
        std::shared_ptr<AnimatorController> Clips;
        std::vector<std::pair<float, std::string>> Sounds;
    };
    float Marker(const std::string& label) const; // an `Error` when there is none

    float length, frameRate;
    std::map<std::string, Track, std::less<>> tracks;
    std::vector<Clip::Event> signals;
    std::vector<TimeControlClip> controls;
};

// Plays a timeline. It stops when its object is switched off.
class PlayableDirector : public Component {
public:
    double Time = 0; // seconds; what is set counts from the next frame on
    float Speed = 1; // 0 holds, as a pause on the timeline does: whoever waits for that sets it back

    void Use(const Timeline& newTimeline);
    const Timeline* Uses() const { return timeline.get(); }
    void Bind(std::string_view track, SceneObject& object); // the last one counts
    void Evaluate();                                        // shows the moment of `Time` at once
    void Play();
    void Stop();
    bool IsPlaying() const { return playing; }

private:
    friend class TimelineStage; // platform/scene/Timeline.cpp
    void OnEnable() override;
    void OnDisable() override;

    struct Bound {
        Ref<SceneObject> Object;
        Ref<Animator> Mover; // for this track alone; the object may have one of its own
        double Passed = 0;   // of the clip that it shows
    };
    void Step(double seconds);
    void Steer();
    bool Holds(const TimeControlClip& clip) const;

    std::shared_ptr<const Timeline> timeline;
    std::map<std::string, Bound, std::less<>> bindings;
    std::vector<bool> executed; // the pauses that have been
    std::uint64_t since = 0;    // the picture before which it began: it counts from then on
    bool playing = false;
};

}
