/*
 * Moves values of scene objects along keyed clips, while a state machine chooses the clip. A
 * controller is first turned into an AnimatorPlan, where names become indexes and tracks for the
 * same value share one field; each Animator then binds those fields to its own objects.
 * AnimatorStage steps the animators that have joined it, and a step takes open ways, passes time,
 * writes the pose and calls the clip's events. Such a call may change the animator, so the
 * Takeovers count tells the running step to stop. The values found at binding are kept, for fields
 * that the current state doesn't drive.
 */
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/Interface.h"
#include "platform/Signal.h"
#include "platform/scene/AnimatorPlan.h"
#include "platform/scene/Loop.h"
#include "platform/scene/SceneTree.h"

#include <algorithm>
#include <cmath>

namespace ORVO {

using Target = Clip::Target;

// --- Plans ---

template<class List> static int IndexOf(const List& list, std::string_view name) {
    for (std::size_t i = 0; i < list.size(); ++i)
        if (list[i].Name == name)
            return int(i);
    return -1;
}

AnimatorPlan::AnimatorPlan(const AnimatorController& controller, const Replacements& replaced) {
    for (const AnimatorController::AnimatorState& state : controller.States()) {
        State& planned = States.emplace_back();
        planned.Plays = state.Plays;
        // Replacements go by the name of the controller's own clip, not by that of an earlier
        // replacement, so the same clip can be exchanged again and again.
        for (const auto& [name, clip] : replaced)
            if (state.Plays && state.Plays->Name() == name)
                planned.Plays = clip;
        // A state without a clip drives nothing; Enter treats it as ended from the start.
        if (!planned.Plays)
            continue;
        for (const Clip::Track& track : planned.Plays->Tracks()) {
            auto same = [&](const Field& field) {
                return field.Drives == track.Drives && field.Path == track.Path && field.Value == track.Value;
            };
            auto field = std::find_if(Fields.begin(), Fields.end(), same);
            // Taken before the push: with two fields known, a new track gives end - begin = 2, the
            // very index that push_back then fills. The list runs parallel to the clip's tracks,
            // and ShowPose relies on that.
            planned.Fields.push_back(int(field - Fields.begin()));
            if (field == Fields.end())
                Fields.push_back({track.Path, track.Drives, track.Value});
        }
    }
    // Needs a second pass, because the number of fields is known only after the last state.
    for (State& state : States) {
        state.Driven.resize(Fields.size());
        for (int field : state.Fields)
            state.Driven[field] = true;
    }

    auto find = [&](const auto& list, const std::string& name) {
        int index = IndexOf(list, name);
        if (index < 0)
            throw Error("The animator '" + controller.Name() + "' has no '" + name + "'");
        return index;
    };
    for (const AnimatorController::Transition& transition : controller.Transitions()) {
        // -1 stands for a way that starts from whichever state is current.
        Way way = {transition.From.empty() ? -1 : find(controller.States(), transition.From),
                   find(controller.States(), transition.To),
                   {},
                   transition.Fade,
                   transition.AfterClip,
                   false};
        for (const AnimatorController::Condition& condition : transition.Conditions) {
            int parameter = find(controller.Parameters(), condition.Parameter);
            bool trigger = controller.Parameters()[parameter].Type == AnimatorController::Kind::Trigger;
            way.Conditions.push_back({parameter, trigger, condition.Comparison, condition.Value});
            // Remembered for the whole way, since TakeWay lets a way from anywhere enter the
            // current state again only by a trigger.
            way.ByTrigger = way.ByTrigger || trigger;
        }
        Ways.push_back(std::move(way));
    }
}

// --- Driven values ---

namespace {

// An end counts as reached this much early, as in the timed list.
constexpr double JustBefore = 0.0001;
constexpr int MostWays = 16; // in one step: two states that follow each other at once would never end

// A value that clips drive, on its object.
struct Bound {
    Ref<SceneObject> Object;
    Ref<Component> Part;
    float* Number = nullptr; // of the component
    float Built = 0;
    const Sprite* BuiltPicture = nullptr;
    bool OfPart = false; // it belongs to a component, which may have been removed
    bool Moved = false;  // by a clip, and not put back yet

    // `Number` points into the component, so it may be used only while this holds.
    bool Lives() const { return Object && (!OfPart || Part); }
};

bool IsOfPart(Target drives) {
    switch (drives) {
    case Target::Alpha:
    case Target::Red:
    case Target::Green:
    case Target::Blue:
    case Target::Material:
    case Target::Field:
    case Target::Picture: return true;
    default: return false;
    }
}

SceneObject* FindPath(SceneObject& from, std::string_view path) {
    SceneObject* object = &from;
    while (object && !path.empty()) {
        std::size_t end = std::min(path.find('/'), path.size());
        // For "a/b" the first round looks for "a" and cuts two characters, the second looks for
        // "b" and empties the path. An empty path is the starting object itself.
        object = object->FindBelow(path.substr(0, end));
        path.remove_prefix(std::min(end + 1, path.size()));
    }
    return object;
}

// Gives the address of the picture, so that one lookup serves both reading and writing; null for
// components that show none.
const Sprite** PictureOf(Component* part) {
    if (auto image = dynamic_cast<Image*>(part))
        return &image->Picture;
    if (auto sprite = dynamic_cast<SpriteRenderer*>(part))
        return &sprite->Picture;
    return nullptr;
}

void FindPart(Bound& bound, SceneObject& object, Target drives) {
    if (drives == Target::Picture) {
        for (const auto& component : object.Components())
            if (const Sprite** picture = PictureOf(component.get())) {
                bound.Part = component.get();
                bound.BuiltPicture = *picture;
                return;
            }
        return;
    }
    auto group = object.Get<CanvasGroup>();
    auto drawable = object.Get<Drawable>();
    // A CanvasGroup comes before the drawable's own tint, so that alpha fades the group. Without
    // either of them `Part` stays empty and the value doesn't live.
    if (drives == Target::Alpha && group) {
        bound.Part = group;
        bound.Number = &group->Alpha;
    } else if (drawable) {
        bound.Part = drawable;
        Color& tint = drawable->Tint;
        // A material value is reached by its name through the drawable, so it has a part but no
        // number.
        if (drives != Target::Material)
            bound.Number = drives == Target::Red     ? &tint.R
                           : drives == Target::Green ? &tint.G
                           : drives == Target::Blue  ? &tint.B
                                                     : &tint.A;
    }
}

float Read(const Bound& bound, const AnimatorPlan::Field& field) {
    SceneObject& object = *bound.Object;
    UiRect* rect = object.Rect();
    switch (field.Drives) {
    case Target::ScaleX: return object.LocalScale().X;
    case Target::ScaleY: return object.LocalScale().Y;
    case Target::MoveX: return rect ? rect->AnchoredPosition().X : object.LocalPosition().X;
    case Target::MoveY: return rect ? rect->AnchoredPosition().Y : object.LocalPosition().Y;
    case Target::Turn: {
        float degrees = object.LocalRotation().Euler().Z;
        // 350 degrees reads as -10, so that a fade to 10 takes the short way through 0.
        return degrees > 180 ? degrees - 360 : degrees;
    }
    case Target::Width: return rect ? rect->Size().X : 0;
    case Target::Height: return rect ? rect->Size().Y : 0;
    case Target::Material: return static_cast<Drawable&>(*bound.Part).MaterialValue(field.Value);
    case Target::Active: return object.IsActive();
    default: return bound.Number ? *bound.Number : 0;
    }
}

void Write(const Bound& bound, const AnimatorPlan::Field& field, float value) {
    SceneObject& object = *bound.Object;
    UiRect* rect = object.Rect();
    Vec3 scale = object.LocalScale();
    auto move = [&](float Vec2::*onRect, float Vec3::*otherwise) {
        if (rect) {
            // Only one axis is replaced, because X and Y are separate tracks and may be driven by
            // different clips.
            Vec2 position = rect->AnchoredPosition();
            position.*onRect = value;
            rect->SetAnchoredPosition(position);
        } else {
            Vec3 position = object.LocalPosition();
            position.*otherwise = value;
            object.SetLocalPosition(position);
        }
    };
    switch (field.Drives) {
    case Target::ScaleX: object.SetLocalScale({value, scale.Y, scale.Z}); break;
    case Target::ScaleY: object.SetLocalScale({scale.X, value, scale.Z}); break;
    case Target::MoveX: move(&Vec2::X, &Vec3::X); break;
    case Target::MoveY: move(&Vec2::Y, &Vec3::Y); break;
    case Target::Turn: object.SetLocalRotation(Quat::AboutZ(value)); break;
    case Target::Width:
        if (rect)
            rect->SetWidth(value);
        break;
    case Target::Height:
        if (rect)
            rect->SetHeight(value);
        break;
    case Target::Material: static_cast<Drawable&>(*bound.Part).SetMaterialValue(field.Value, value); break;
    case Target::Active: object.SetActive(value > 0.5f); break;
    default:
        if (bound.Number)
            *bound.Number = value;
    }
}

// What counts from a key on until the next one.
template<class Keys, class Time> auto KeyAt(const Keys& keys, Time timeOf, double time) {
    // Needs at least one key, in order of time. With keys at 0, 1 and 2, a time of 0.99995 already
    // gives the one at 1; a time before the first key gives the first.
    auto key = keys.begin();
    while (std::next(key) != keys.end() && timeOf(*std::next(key)) <= time + JustBefore)
        ++key;
    return key;
}

// These switch at their keys and have nothing in between, so fades leave them out.
bool IsStepped(Target drives) { return drives == Target::Active || drives == Target::Picture; }

void PutBack(Bound& bound, const AnimatorPlan::Field& field) {
    if (!bound.Lives())
        return;
    if (field.Drives == Target::Picture)
        *PictureOf(bound.Part.Get()) = bound.BuiltPicture;
    else
        Write(bound, field, bound.Built);
    // From here on the value is left alone until a clip moves it again.
    bound.Moved = false;
}

float ValueAt(const Clip::Track& track, double time) {
    // The key's own value is taken, without the curve between keys, so that an object doesn't
    // switch halfway to the next key.
    if (track.Drives == Target::Active)
        return KeyAt(
                   track.Values.Keys, [](const Curve::Key& key) { return key.Time; }, time)
            ->Value;
    return track.Values.At(float(time));
}

}

// --- Playing ---

struct Animator::Playback {
    // Shared with other animators of the same controller until ReplaceClip makes one for this
    // animator alone.
    std::shared_ptr<const AnimatorPlan> Plan;
    AnimatorPlan::Replacements Replaced;
    std::vector<Bound> Fields;
    std::vector<float> Parameters;
    unsigned Activation = 0; // of the object, for which it was started
    unsigned Takeovers = 0;  // by code, while a step may be under way

    int State = 0;
    double Time = 0;
    std::size_t NextEvent = 0;
    bool Ended = false;      // the state's clip
    bool Resting = false;    // nothing to do until a parameter changes
    std::uint64_t Since = 0; // the picture before which the state was entered: it counts from then on

    // Cross-fading, from a clip that goes on or from the values of that moment.
    double Fade = 0, Faded = 0; // seconds
    // The state whose clip goes on during the fade; -1 when the fade starts from still values.
    int From = -1;
    double FromTime = 0;
    // One for each field, by the same index as `Fields`.
    std::vector<float> FromValues;
};

Animator::Animator() : playback(std::make_unique<Playback>()) {}
Animator::~Animator() = default;

void Animator::Use(std::shared_ptr<const AnimatorController> newController) {
    Playback& p = *playback;
    // Comes first, so that a step whose handler exchanges the controller stops after that handler.
    ++p.Takeovers;
    controller = std::move(newController);
    p.Plan = nullptr;
    p.Replaced.clear();
    p.Fields.clear();
    if (!controller)
        return;
    // Built while `Replaced` is empty, so the plan kept at the controller holds its own clips and
    // can serve other animators.
    if (!controller->plan)
        controller->plan = std::make_shared<AnimatorPlan>(*controller, p.Replaced);
    p.Plan = controller->plan;
    if (object && object->IsActiveInScene())
        Restart();
}

// Finds the values that clips drive, and what they were built with.
void Animator::Bind() {
    Playback& p = *playback;
    p.Fields.resize(p.Plan->Fields.size());
    for (std::size_t i = 0; i < p.Fields.size(); ++i) {
        Bound& bound = p.Fields[i];
        const AnimatorPlan::Field& field = p.Plan->Fields[i];
        // A value that still lives keeps what it was built with; reading it again would take a
        // clip's pose for the original. One that isn't found is looked for again at the next Bind.
        SceneObject* found = bound.Lives() ? nullptr : FindPath(Object(), field.Path);
        if (!found)
            continue;
        bound = {};
        bound.OfPart = IsOfPart(field.Drives);
        if (field.Drives == Target::Field) {
            // The first component that offers a field of this name gets it.
            for (const auto& component : found->Components())
                if (!bound.Number && (bound.Number = component->AnimatedField(field.Value)))
                    bound.Part = component.get();
        } else if (bound.OfPart)
            FindPart(bound, *found, field.Drives);
        bound.Object = found;
        if (bound.Lives())
            bound.Built = Read(bound, field);
    }
}

// How it is right after the object has been activated.
void Animator::Restart() {
    Playback& p = *playback;
    // Noted so that OnEnable can tell a new activation of the object from the component merely
    // being switched on again.
    p.Activation = Object().activations;
    ++p.Takeovers;
    if (!p.Plan)
        return;
    Bind();
    // This includes values that no clip has moved, so what other code wrote to a driven value
    // since the binding is replaced too. Bind has to run before, as it finds the values to put
    // back.
    for (std::size_t i = 0; i < p.Fields.size(); ++i)
        PutBack(p.Fields[i], p.Plan->Fields[i]);
    p.Parameters.clear();
    for (const AnimatorController::ParameterInfo& parameter : controller->Parameters())
        p.Parameters.push_back(parameter.Initial);
    p.Fade = 0;
    Enter(0, 0);
    // The stage gives an animator no time in the picture noted here, so its first clip is seen
    // from 0.
    p.Since = Loop::PictureNumber();
}

void Animator::OnEnable() {
    if (playback->Activation != Object().activations)
        Restart();
    AnimatorStage::Get().Join(*this);
}

void Animator::OnDisable() {
    // Ends a running step when a handler switches the animator off.
    ++playback->Takeovers;
    AnimatorStage::Get().Leave(*this);
}

void Animator::Enter(int state, double fade) {
    Playback& p = *playback;
    if (p.Plan->States.empty())
        return;
    if (fade > 0) {
        // The values are read from the objects before the state changes, so a fade starts at what
        // is on show, even in the middle of another fade.
        p.FromValues.resize(p.Fields.size());
        for (std::size_t i = 0; i < p.Fields.size(); ++i)
            p.FromValues[i] = p.Fields[i].Lives() ? Read(p.Fields[i], p.Plan->Fields[i]) : 0;
        // The old clip goes on only if it was still running and not itself fading in; otherwise
        // the values just read stand still. A state without a clip counts as ended, so `From`
        // never names one here, and ShowPose and Pass use its clip unchecked.
        p.From = p.Fade > 0 || p.Ended ? -1 : p.State;
        p.FromTime = p.Time;
        p.Faded = 0;
    }
    p.Fade = fade;
    p.State = state;
    p.Time = 0;
    p.NextEvent = 0;
    p.Ended = !p.Plan->States[state].Plays;
    p.Resting = false;
    const std::vector<bool>& driven = p.Plan->States[state].Driven;
    // Without a fade, values that only the old state drove go back at once. With one, just the
    // stepped ones do; ShowPose brings the others back gradually and Pass finishes them.
    for (std::size_t i = 0; i < p.Fields.size(); ++i)
        if (!driven[i] && p.Fields[i].Moved && (fade <= 0 || IsStepped(p.Plan->Fields[i].Drives)))
            PutBack(p.Fields[i], p.Plan->Fields[i]);
}

// Goes the first way that is open. Says whether there was one.
bool Animator::TakeWay() {
    Playback& p = *playback;
    // The order in the controller is the order of precedence: the first open way is taken and
    // later ones aren't looked at.
    for (const AnimatorPlan::Way& way : p.Plan->Ways) {
        // Without the test on `To`, a way from anywhere whose condition stays true would enter its
        // own state again and again. A trigger is used up by the way, so there it may start the
        // state afresh.
        bool here = way.From == p.State || (way.From < 0 && (way.To != p.State || way.ByTrigger));
        if (!here || (way.AfterClip && !p.Ended))
            continue;
        auto holds = [&](const AnimatorPlan::Condition& condition) {
            float value = p.Parameters[condition.Parameter];
            switch (condition.Comparison) {
            case AnimatorController::Test::IsSet: return value != 0;
            case AnimatorController::Test::IsNot: return value == 0;
            case AnimatorController::Test::Equals: return value == condition.Value;
            case AnimatorController::Test::Differs: return value != condition.Value;
            case AnimatorController::Test::Greater: return value > condition.Value;
            case AnimatorController::Test::Less: return value < condition.Value;
            }
            return false;
        };
        // A way without conditions is open at once, as all_of is true for none.
        if (!std::all_of(way.Conditions.begin(), way.Conditions.end(), holds))
            continue;
        // Only the way that is taken uses up its triggers; one that fails on another condition
        // leaves them set.
        for (const AnimatorPlan::Condition& condition : way.Conditions)
            if (condition.IsTrigger)
                p.Parameters[condition.Parameter] = 0;
        Enter(way.To, way.Fade);
        return true;
    }
    return false;
}

void Animator::ShowPose() {
    Playback& p = *playback;
    const AnimatorPlan::State& state = p.Plan->States[p.State];
    bool fading = p.Fade > 0;
    float part = fading ? float(p.Faded / p.Fade) : 1;
    // Renews the values to fade from at the old clip's own time. Fields that clip doesn't drive
    // keep what Enter read.
    if (fading && p.From >= 0) {
        const AnimatorPlan::State& from = p.Plan->States[p.From];
        for (std::size_t i = 0; i < from.Fields.size(); ++i)
            if (const Clip::Track& track = from.Plays->Tracks()[i]; !IsStepped(track.Drives))
                p.FromValues[from.Fields[i]] = ValueAt(track, p.FromTime);
    }
    // Without a clip the list is empty, so `Plays` isn't touched.
    for (std::size_t i = 0; i < state.Fields.size(); ++i) {
        int index = state.Fields[i];
        Bound& bound = p.Fields[index];
        const Clip::Track& track = state.Plays->Tracks()[i];
        if (!bound.Lives())
            continue;
        bound.Moved = true;
        if (track.Drives == Target::Picture) {
            auto key = KeyAt(
                track.Pictures, [](const auto& key) { return key.first; }, p.Time);
            *PictureOf(bound.Part.Get()) = Sprites::Get(key->second);
            continue;
        }
        // 0.1 seconds into a fade of 0.4, `part` is 0.25, so the new clip's value has a quarter of
        // the weight.
        float value = ValueAt(track, p.Time);
        if (fading && !IsStepped(track.Drives))
            value = Mix(p.FromValues[index], value, part);
        Write(bound, p.Plan->Fields[index], value);
    }
    if (fading) // what this clip doesn't drive goes back bit by bit
        for (std::size_t i = 0; i < p.Fields.size(); ++i)
            if (Bound& bound = p.Fields[i]; bound.Moved && !state.Driven[i] && bound.Lives())
                Write(bound, p.Plan->Fields[i], Mix(p.FromValues[i], bound.Built, part));
}

// Time passes for the pose; a fade may end.
void Animator::Pass(double seconds) {
    Playback& p = *playback;
    p.Time += seconds;
    if (p.Fade <= 0)
        return;
    p.Faded += seconds;
    p.FromTime += seconds;
    // A looping clip goes round while it fades out: at length 1, a time of 1.3 becomes 0.3. The
    // test for length keeps fmod from dividing by nothing.
    if (p.From >= 0)
        if (const Clip& from = *p.Plan->States[p.From].Plays; from.Loops() && from.Length() > JustBefore)
            p.FromTime = std::fmod(p.FromTime, from.Length());
    if (p.Faded + JustBefore < p.Fade)
        return;
    // With the fade at 0, the next ShowPose writes the clip's values unmixed. Values the new state
    // doesn't drive are then set exactly to what they were built with.
    p.Fade = 0;
    for (std::size_t i = 0; i < p.Fields.size(); ++i)
        if (p.Fields[i].Moved && !p.Plan->States[p.State].Driven[i])
            PutBack(p.Fields[i], p.Plan->Fields[i]);
}

// Goes from event to event and from state to state, so that each finds the pose of its moment.
void Animator::Step(double seconds, bool silent) {
    Playback& p = *playback;
    if (!p.Plan || p.Plan->States.empty() || p.Resting)
        return;
    std::shared_ptr<const AnimatorPlan> plan = p.Plan; // a handler may exchange it
    const unsigned takeovers = p.Takeovers;
    const float speed = Speed;
    // Counted in the clip's time: each part that is used up below is taken off, and the rest goes
    // to the next event, round or state.
    double left = seconds * speed;
    // Tells a way taken because the clip ran out in this step, where the remaining time goes on
    // into the next state, from one taken on demand.
    bool endedNow = false;
    for (int ways = 0;;) {
        if (ways < MostWays && TakeWay()) {
            ++ways;
            if (!endedNow) { // entered on demand: it counts once it has been seen
                p.Since = Loop::PictureNumber();
                // Advance keeps its time and goes straight on into the new state.
                left = silent ? left : 0;
            }
            continue;
        }
        const Clip* clip = plan->States[p.State].Plays.get();
        const std::vector<Clip::Event> none, &events = clip ? clip->Events() : none;
        // Events are looked at before the end of the clip, so one at the very end is called before
        // the clip goes round.
        if (!silent && p.NextEvent < events.size() &&
            events[p.NextEvent].Time <= p.Time + left + JustBefore) {
            const Clip::Event& event = events[p.NextEvent++];
            // At time 0.4 with 0.2 left, an event at 0.5 uses 0.1 and leaves 0.1. The clamp is for
            // events let in by the tolerance and for those already behind.
            double before = std::clamp(event.Time - p.Time, 0.0, left);
            left -= before;
            // A way that the handler opens now counts as on demand, not as the clip's end.
            endedNow = false;
            Pass(before);
            ShowPose();
            Call(event);
            if (takeovers != p.Takeovers || speed != Speed) // whoever does that there ends this step
                return;
            continue;
        }
        // Reached only when no way was open, so a way after the clip comes before another round. A
        // clip of no length is kept out, because it would go round forever without using up time.
        if (p.Ended && clip && clip->Loops() && clip->Length() > JustBefore) {
            p.Ended = false;
            p.Time = 0;
            p.NextEvent = 0;
            continue;
        }
        // The pose stands still now, but a fade into it still has to finish.
        if (p.Ended) {
            if (p.Fade > 0) {
                Pass(left);
                ShowPose();
            }
            // An event that Advance left waiting keeps the animator from resting, so that the next
            // step calls it.
            p.Resting = p.Fade <= 0 && p.NextEvent == events.size();
            return;
        }
        // There is a clip here, as Enter marks a state without one as ended.
        double rest = clip->Length() - p.Time;
        p.Ended = endedNow = left + JustBefore >= rest;
        Pass(p.Ended ? rest : left);
        ShowPose();
        // Advance passes over events without calling them, so they mustn't come up in a later step
        // either.
        while (silent && p.NextEvent < events.size() && events[p.NextEvent].Time < p.Time - JustBefore)
            ++p.NextEvent; // one that stands right here comes with the next step
        if (!p.Ended)
            return;
        // In a clip of 1 second at 0.9, a step of 0.25 uses 0.1 and carries 0.15 into the next
        // round or state, so no time is lost at the seam.
        left = std::max(0.0, left - rest);
    }
}

void Animator::Call(const Clip::Event& event) { CallClipEvent(Object(), event); }

void CallClipEvent(SceneObject& from, const Clip::Event& event) {
    // Goes from the object up through its parents and stops at the first component that has the
    // method.
    for (SceneObject* object = &from; object; object = object->Parent())
        for (std::size_t i = 0; i < object->Components().size(); ++i) {
            ClipEvents events(&event);
            Component& component = *object->Components()[i];
            Guarded(event.Method.c_str(), [&] { SceneTree::ListClipEvents(component, events); });
            if (events.Called())
                return;
        }
    Log::Error("A clip on '" + from.Name + "' calls '" + event.Method + "', which nobody there has");
}

void ClipEvents::Offer(std::string_view method, bool needed, const std::function<void()>& call) {
    // Without an event the object only collects the names on offer. With one it calls the first
    // method of that name and no second.
    if (!event)
        listed.emplace_back(method, needed);
    else if (!called && event->Method == method) {
        // Set before the call, so that a handler that throws still counts as found.
        called = true;
        call();
    }
}

// --- What code can do with it ---

float* Animator::Parameter(std::string_view name) const {
    int index = controller ? IndexOf(controller->Parameters(), name) : -1;
    // The controller may know the name while the values don't exist yet, because Restart fills
    // them.
    bool known = index >= 0 && index < int(playback->Parameters.size());
    return known ? &playback->Parameters[index] : nullptr;
}

void Animator::SetParameter(std::string_view name, float value) {
    // On an inactive object nothing is stored, and an unknown name is passed over without an
    // error.
    float* parameter = object->IsActiveInScene() ? Parameter(name) : nullptr;
    if (!parameter || *parameter == value)
        return;
    *parameter = value;
    // Wakes the animator, as the new value may open a way.
    playback->Resting = false;
}

void Animator::SetTrigger(std::string_view name) { SetParameter(name, 1); }
void Animator::ResetTrigger(std::string_view name) { SetParameter(name, 0); }
void Animator::SetBool(std::string_view name, bool value) { SetParameter(name, value); }
void Animator::SetInt(std::string_view name, int value) { SetParameter(name, float(value)); }
void Animator::SetFloat(std::string_view name, float value) { SetParameter(name, value); }

bool Animator::HasParameter(std::string_view name) const {
    return controller && IndexOf(controller->Parameters(), name) >= 0;
}

void Animator::Play(std::string_view state) { CrossFade(state, 0); }

void Animator::CrossFade(std::string_view state, float seconds) {
    if (!playback->Plan || !object->IsActiveInScene())
        return;
    int index = IndexOf(controller->States(), state);
    if (index < 0)
        throw Error("The animator '" + controller->Name() + "' has no '" + std::string(state) + "'");
    // When a handler calls this, the step it was called from stops and doesn't go on with the new
    // state.
    ++playback->Takeovers;
    Enter(index, seconds);
    playback->Since = Loop::PictureNumber();
    // Shown at once, without waiting for the stage, which gives this animator no time in the
    // current picture.
    ShowPose();
}

void Animator::Rebind() {
    if (!playback->Plan || !object->IsActiveInScene())
        return;
    Restart();
    ShowPose();
}

void Animator::Advance(float seconds) {
    // Silent: events are passed over, and a change of state doesn't cut the time short.
    if (object->IsActiveInScene())
        Step(seconds, true);
}

const std::string& Animator::CurrentState() const {
    static const std::string none;
    // The plan's states stand in the controller's order, so the index fits both.
    return playback->Plan && !controller->States().empty() ? controller->States()[playback->State].Name
                                                           : none;
}

// Asked by the name of the controller's own clip, but the length is that of the clip now played in
// its place.
float Animator::ClipLength(std::string_view clip) const {
    if (playback->Plan)
        for (std::size_t i = 0; i < controller->States().size(); ++i)
            if (const auto& original = controller->States()[i].Plays; original && original->Name() == clip)
                return playback->Plan->States[i].Plays->Length();
    return 0;
}

// State, time and next event stay as they are, so a replaced clip goes on from the same moment.
// Without a clip in `with` the controller's own one comes back.
void Animator::ReplaceClip(std::string_view clip, std::shared_ptr<const Clip> with) {
    Playback& p = *playback;
    if (!p.Plan)
        return;
    std::erase_if(p.Replaced, [&](const auto& replaced) { return replaced.first == clip; });
    if (with)
        p.Replaced.emplace_back(clip, std::move(with));
    std::shared_ptr<const AnimatorPlan> before = p.Plan;
    p.Plan = std::make_shared<AnimatorPlan>(*controller, p.Replaced);

    // What was known about a value stays known; what no clip drives any more goes back.
    std::vector<Bound> fields(p.Plan->Fields.size());
    std::vector<float> fromValues(fields.size());
    for (std::size_t i = 0; i < p.Fields.size(); ++i) {
        // The new plan may number its fields differently, so what is known moves over by equality
        // of the field and not by index.
        auto same = std::find(p.Plan->Fields.begin(), p.Plan->Fields.end(), before->Fields[i]);
        std::size_t index = same - p.Plan->Fields.begin();
        if (index == fields.size()) {
            if (p.Fields[i].Moved)
                PutBack(p.Fields[i], before->Fields[i]);
            continue;
        }
        fields[index] = p.Fields[i];
        if (i < p.FromValues.size())
            fromValues[index] = p.FromValues[i];
    }
    p.Fields = std::move(fields);
    p.FromValues = std::move(fromValues);
    // The clip being faded from has been exchanged, so the fade goes on from the values last known
    // instead of following the new clip.
    if (p.From >= 0 && p.Plan->States[p.From].Plays != before->States[p.From].Plays)
        p.From = -1;
    ++p.Takeovers;
    p.Resting = false;
    // Before the first start there is nothing to bind; Restart does it then. Otherwise only fields
    // that are new or no longer live are looked up.
    if (p.Activation)
        Bind();
}

// --- All of them ---

AnimatorStage& AnimatorStage::Get() {
    // Never deleted, so that animators destroyed while the program ends can still leave it.
    static AnimatorStage& stage = *new AnimatorStage;
    return stage;
}

void AnimatorStage::Join(Animator& animator) { animators.push_back(&animator); }

void AnimatorStage::Leave(Animator& animator) {
    auto place = std::find(animators.begin(), animators.end(), &animator);
    // Emptied and not erased, because a handler may cause this while Step goes through the list by
    // index; the next Step clears the gaps.
    if (place != animators.end())
        *place = nullptr;
}

void AnimatorStage::Step(double seconds) {
    std::erase(animators, nullptr);
    const std::size_t count = animators.size(); // those that they make are shown below
    // An animator started in this picture gets 0 seconds, but its ways and events at the start are
    // still dealt with.
    for (std::size_t i = 0; i < count; ++i)
        if (Animator* animator = animators[i])
            animator->Step(animator->playback->Since == Loop::PictureNumber() ? 0 : seconds, false);
    shown = count;
}

void AnimatorStage::Step(Animator& held, double seconds) {
    // A speed of 0 would let no time pass, so it is lifted for this one step; afterwards the
    // animator is held again.
    held.Speed = 1;
    held.Step(seconds, false);
    held.Speed = 0;
}

void AnimatorStage::ShowFirstPoses() {
    // Animators that joined since the last Step get their pose at time 0. The step is silent, so
    // events at the start wait for the next real one.
    for (; shown < animators.size(); ++shown)
        if (Animator* animator = animators[shown])
            animator->Step(0, true);
}

}
