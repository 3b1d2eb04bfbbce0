#pragma once

#include "platform/Curve.h"
#include "platform/Math.h"
#include "platform/SceneObject.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace ORVO {

struct AnimatorPlan; // platform/scene/AnimatorPlan.h

// An animation as data: curves that drive values of an object and those below it, and events that call
// a method of a component at a moment. Game logic waits for these events, so they fire once in each
// pass, whatever the frame rate, also unseen.
//
//     Clip("dialog/open", 0.35f)
//         .Scale("Panel", {{0, 0.7f}, {0.22f, 1.06f}, {0.35f, 1}})
//         .Fade("", {{0, 0}, {0.15f, 1}})
//         .At(0.35f, "OnDialogOpened")
//
// A path names an object below the animator's own, "" is that object itself. Keys are time and value,
// joined smoothly.
class Clip {
public:
    using Keys = std::vector<std::pair<float, float>>;

    Clip(std::string name, float length, bool loops = false);

    Clip& Scale(std::string path, Keys keys); // x and y alike
    Clip& ScaleX(std::string path, Keys keys);
    Clip& ScaleY(std::string path, Keys keys);
    Clip& MoveX(std::string path, Keys keys); // local position, or anchored position of a rectangle
    Clip& MoveY(std::string path, Keys keys);
    Clip& Turn(std::string path, Keys keys);  // degrees about z
    Clip& Width(std::string path, Keys keys); // of a rectangle
    Clip& Height(std::string path, Keys keys);
    Clip& Fade(std::string path, Keys keys); // the canvas group's alpha, else the picture's
    Clip& Tint(std::string path, std::initializer_list<std::pair<float, Color>> keys);
    Clip& Material(std::string path, std::string value, Keys keys);
    Clip& Field(std::string path, std::string name, Keys keys); // `Component::AnimatedField`
    Clip& Active(std::string path, std::initializer_list<std::pair<float, bool>> keys);
    Clip& Picture(std::string path,
                  std::initializer_list<std::pair<float, const char*>> keys); // sprites by name

    // Calls a method at a moment; the end is `Length`.
    Clip& At(float time, std::string method, std::string text = "");

    const std::string& Name() const { return name; }
    float Length() const { return length; }
    bool Loops() const { return loops; }

    enum class Target {
        ScaleX,
        ScaleY,
        MoveX,
        MoveY,
        Turn,
        Width,
        Height,
        Alpha,
        Red,
        Green,
        Blue,
        Material,
        Field,
        Active,
        Picture
    };
    struct Track {
        std::string Path;
        Target Drives;
        std::string Value; // the material's value or the component's field
        Curve Values;
        std::vector<std::pair<float, const char*>> Pictures;
    };
    struct Event {
        float Time;
        std::string Method;
        std::string Text;
    };
    const std::vector<Track>& Tracks() const { return tracks; }
    const std::vector<Event>& Events() const { return events; } // by time

private:
    Clip& Add(std::string path, Target target, Keys keys, std::string value = "");
    std::string name;
    float length;
    bool loops;
    std::vector<Track> tracks;
    std::vector<Event> events;
};

// Which clips follow on which: states, and the ways between them. Shared by all copies of an object.
//
//     AnimatorController doors = AnimatorController("doors")
//         .Trigger("Open").Trigger("Close")
//         .State("Closed")                    // the first state is entered at activation
//         .State("Open", openClip)
//         .State("Close", closeClip)
//         .OnAny("Open", "Open").OnAny("Close", "Close")
//         .AtEnd("Close", "Closed");
class AnimatorController {
public:
    enum class Kind { Trigger, Bool, Int, Float };
    enum class Test { IsSet, IsNot, Equals, Differs, Greater, Less };
    struct Condition {
        std::string Parameter;
        Test Comparison = Test::IsSet;
        float Value = 0;
    };
    struct Transition {
        std::string From; // "" = any state
        std::string To;
        std::vector<Condition> Conditions;
        float Fade = 0;
        bool AfterClip = false; // waits for the clip's end
    };
    struct AnimatorState {
        std::string Name;
        std::shared_ptr<const Clip> Plays; // none: nothing moves
    };

    explicit AnimatorController(std::string name) : name(std::move(name)) {}

    AnimatorController& Trigger(std::string name) { return Parameter(std::move(name), Kind::Trigger, 0); }
    AnimatorController& Bool(std::string name) { return Parameter(std::move(name), Kind::Bool, 0); }
    AnimatorController& Int(std::string name, int value = 0) {
        return Parameter(std::move(name), Kind::Int, float(value));
    }
    AnimatorController& Float(std::string name) { return Parameter(std::move(name), Kind::Float, 0); }

    AnimatorController& State(std::string name);
    AnimatorController& State(std::string name, Clip clip);

    AnimatorController& OnAny(std::string trigger, std::string to); // from wherever it is
    AnimatorController& On(std::string from, std::string trigger, std::string to);
    AnimatorController& AtEnd(std::string from, std::string to); // when its clip has ended
    AnimatorController& When(std::string from, Condition condition, std::string to); // "" = any state
    AnimatorController& Way(Transition transition);

    struct ParameterInfo {
        std::string Name;
        Kind Type;
        float Initial;
    };
    const std::string& Name() const { return name; }
    const std::vector<ParameterInfo>& Parameters() const { return parameters; }
    const std::vector<AnimatorState>& States() const { return states; }
    const std::vector<Transition>& Transitions() const { return transitions; }

private:
    friend class Animator;
    AnimatorController& Parameter(std::string name, Kind kind, float value);
    std::string name;
    std::vector<ParameterInfo> parameters;
    std::vector<AnimatorState> states;
    std::vector<Transition> transitions;
    // What all animators that use it share; worked out by the first of them.
    mutable std::shared_ptr<const AnimatorPlan> plan;
};

// Plays a controller on its object. Activation enters the first state and puts every driven value
// back to what it was built with, before any other hook. Unknown parameters are ignored, and on an
// inactive object all of them. A clip that has ended leaves its values alone; those that the next
// state's clip does not drive go back to what they were built with.
class Animator : public Component {
public:
    void Use(std::shared_ptr<const AnimatorController> newController); // none: ignores everything
    void Use(const AnimatorController& newController) {
        Use(std::make_shared<AnimatorController>(newController));
    }
    const AnimatorController* Controller() const { return controller.get(); }

    void SetTrigger(std::string_view name);
    void ResetTrigger(std::string_view name);
    void SetBool(std::string_view name, bool value);
    void SetInt(std::string_view name, int value);
    void SetFloat(std::string_view name, float value);
    bool HasParameter(std::string_view name) const;

    float Speed = 1;                   // 0 holds
    void Play(std::string_view state); // at once
    void CrossFade(std::string_view state, float seconds);
    void Rebind();               // to how it was after activation
    void Advance(float seconds); // at once, without events
    const std::string& CurrentState() const;
    float ClipLength(std::string_view clip) const; // 0 when there is none of that name
    void ReplaceClip(std::string_view clip, std::shared_ptr<const Clip> with); // for this object

    Animator();
    ~Animator() override;

private:
    friend class AnimatorStage; // steps all animators of the frame
    friend class SceneTree;
    void OnEnable() override;
    void OnDisable() override;

    void Restart(); // at each activation
    void Bind();
    void Enter(int state, double fade);
    bool TakeWay();
    void Step(double seconds, bool silent);
    void Pass(double seconds);
    void ShowPose();
    void Call(const Clip::Event& event);
    float* Parameter(std::string_view name) const;
    void SetParameter(std::string_view name, float value);

    std::shared_ptr<const AnimatorController> controller;
    struct Playback; // platform/scene/Animator.cpp
    std::unique_ptr<Playback> playback;
};

// For each registered template the events that a component of it needs and that no clip of its
// animators calls: "template: component: event". The game would wait for them for ever.
std::vector<std::string> MissingClipEvents();

// How a component answers the events of clips. It lists them once, and the list serves both for
// calling them and for a test that checks the clips of every template:
//
//     void Door::ListClipEvents(ClipEvents& events) {
//         events.Needs("DisableObject", [this] { Object().SetActive(false); });
//         events.Knows("PlayBlinkSound", [this] { … });
//     }
class ClipEvents {
public:
    // Without this one the game would wait for ever: some clip of the object has to call it.
    void Needs(std::string_view method, const std::function<void()>& call) { Offer(method, true, call); }
    void Knows(std::string_view method, const std::function<void()>& call) { Offer(method, false, call); }
    void KnowsText(std::string_view method, const std::function<void(const std::string&)>& call) {
        Offer(method, false, [&] { call(event->Text); });
    }

    // Calls the method of that event, or, without an event, only lists the names.
    explicit ClipEvents(const Clip::Event* event = nullptr) : event(event) {}
    bool Called() const { return called; }
    const std::vector<std::pair<std::string, bool>>& Listed() const { return listed; } // name, needed

private:
    void Offer(std::string_view method, bool needed, const std::function<void()>& call);
    const Clip::Event* event;
    bool called = false;
    std::vector<std::pair<std::string, bool>> listed;
};

}
