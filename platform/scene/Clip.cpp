/*
 * Builds clips and animator controllers through chained calls that return the object itself. The
 * clip calls append tracks, each with a path, a target and its keys, or put events into a list
 * ordered by time. The controller calls append parameters, states and transitions that refer to
 * each other by name. The shorter forms for transitions all end in Way.
 */
#include "platform/Animator.h"

#include <algorithm>

namespace ORVO {

Clip::Clip(std::string name, float length, bool loops)
    : name(std::move(name)), length(length), loops(loops) {}

Clip& Clip::Add(std::string path, Target target, Keys keys, std::string value) {
    // Nothing sorts the keys here, and Curve::At searches them by halves, so they must be given in
    // rising order of time.
    tracks.push_back({std::move(path), target, std::move(value), Curve::Through(keys), {}});
    return *this;
}

Clip& Clip::Scale(std::string path, Keys keys) { return ScaleX(path, keys).ScaleY(path, keys); }
Clip& Clip::ScaleX(std::string path, Keys keys) { return Add(std::move(path), Target::ScaleX, keys); }
Clip& Clip::ScaleY(std::string path, Keys keys) { return Add(std::move(path), Target::ScaleY, keys); }
Clip& Clip::MoveX(std::string path, Keys keys) { return Add(std::move(path), Target::MoveX, keys); }
Clip& Clip::MoveY(std::string path, Keys keys) { return Add(std::move(path), Target::MoveY, keys); }
Clip& Clip::Turn(std::string path, Keys keys) { return Add(std::move(path), Target::Turn, keys); }
Clip& Clip::Width(std::string path, Keys keys) { return Add(std::move(path), Target::Width, keys); }
Clip& Clip::Height(std::string path, Keys keys) { return Add(std::move(path), Target::Height, keys); }
Clip& Clip::Fade(std::string path, Keys keys) { return Add(std::move(path), Target::Alpha, keys); }
Clip& Clip::Material(std::string path, std::string value, Keys keys) {
    return Add(std::move(path), Target::Material, keys, std::move(value));
}
Clip& Clip::Field(std::string path, std::string name, Keys keys) {
    return Add(std::move(path), Target::Field, keys, std::move(name));
}

Clip& Clip::Tint(std::string path, std::initializer_list<std::pair<float, Color>> keys) {
    // A track drives a single value, so a colour becomes four tracks with the same times. The last
    // has the target that Fade uses, so Tint and Fade on one path make two tracks for one value.
    for (auto [target, part] : {std::pair{Target::Red, &Color::R}, std::pair{Target::Green, &Color::G},
                                std::pair{Target::Blue, &Color::B}, std::pair{Target::Alpha, &Color::A}}) {
        std::vector<std::pair<float, float>> values;
        for (const auto& [time, color] : keys)
            values.emplace_back(time, color.*part);
        tracks.push_back({path, target, "", Curve::Through(values), {}});
    }
    return *this;
}

Clip& Clip::Active(std::string path, std::initializer_list<std::pair<float, bool>> keys) {
    Track track{std::move(path), Target::Active, "", {}, {}};
    // On is stored as 1 and off as 0, without the slopes that Through would work out.
    for (auto [time, active] : keys)
        track.Values.Keys.push_back({time, float(active)});
    tracks.push_back(std::move(track));
    return *this;
}

Clip& Clip::Picture(std::string path, std::initializer_list<std::pair<float, const char*>> keys) {
    // The names go into the track's own list and its curve stays empty.
    tracks.push_back({std::move(path), Target::Picture, "", {}, keys});
    return *this;
}

Clip& Clip::At(float time, std::string method, std::string text) {
    events.push_back({time, std::move(method), std::move(text)});
    // Stable, so events at the same time keep the order in which they were added: a at 0.5, b at
    // 0.2 and c at 0.5 end up as b, a, c.
    std::stable_sort(events.begin(), events.end(),
                     [](const Event& a, const Event& b) { return a.Time < b.Time; });
    return *this;
}

// --- Controllers ---

AnimatorController& AnimatorController::Parameter(std::string name, Kind kind, float value) {
    parameters.push_back({std::move(name), kind, value});
    // A plan worked out earlier no longer fits the changed lists, so it is dropped here and in the
    // other calls that append.
    plan = nullptr;
    return *this;
}

AnimatorController& AnimatorController::State(std::string name) {
    // A state without a clip has a null Plays, which readers must test for.
    states.push_back({std::move(name), nullptr});
    plan = nullptr;
    return *this;
}

AnimatorController& AnimatorController::State(std::string name, Clip clip) {
    // The clip was taken by value, so later changes to the caller's own clip don't reach this
    // state.
    states.push_back({std::move(name), std::make_shared<Clip>(std::move(clip))});
    plan = nullptr;
    return *this;
}

AnimatorController& AnimatorController::Way(Transition transition) {
    transitions.push_back(std::move(transition));
    plan = nullptr;
    return *this;
}

AnimatorController& AnimatorController::OnAny(std::string trigger, std::string to) {
    return On("", std::move(trigger), std::move(to));
}
AnimatorController& AnimatorController::On(std::string from, std::string trigger, std::string to) {
    return When(std::move(from), Condition{std::move(trigger)}, std::move(to));
}
AnimatorController& AnimatorController::When(std::string from, Condition condition, std::string to) {
    return Way({std::move(from), std::move(to), {std::move(condition)}});
}
AnimatorController& AnimatorController::AtEnd(std::string from, std::string to) {
    // No conditions and no fade: the end of the clip alone decides.
    return Way({std::move(from), std::move(to), {}, 0, true});
}

}
