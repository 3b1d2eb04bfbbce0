/*
 * Plays random scenes of four kinds, for tweens, the lives of objects, animators and timelines,
 * and compares the text that comes out with a kept one. Narrators, callbacks and the sound mixer
 * push into one global list of notes, which each test empties into its line as the frames go by.
 * The same draws choose the actions and their description, so a draw that is added, removed or
 * moved shifts the chance for everything after it, and the kept text with it. Each sketch has to
 * clear away its objects and notes before the next one begins.
 */
#include "tests/platform/EngineTest.h"

#include "base/Text.h"
#include "platform/Animator.h"
#include "platform/EngineRandom.h"
#include "platform/Interface.h"
#include "platform/Timeline.h"
#include "platform/Tween.h"
#include "platform/sound/SoundMixer.h"
#include "tests/KeptText.h"

// Small scenes by chance, a line each: what happens in it, and what comes of it frame by frame.

using namespace ORVO;
using EngineRandom::Below, EngineRandom::Real;

namespace {

// Shared by the narrators and the callbacks of all sketches, in the order in which things happen.
// Notes() empties it, so a note shows up only once, in the frame that brought it.
std::vector<std::string> notes;
std::string Notes() { return Join(std::exchange(notes, {}), " "); }

class Narrator : public Component {
public:
    void Say(const std::string& what) { notes.push_back(Object().Name + what); }

protected:
    void OnCreate() override { Say("+"); }
    void OnEnable() override { Say(" on"); }
    void OnStart() override { Say(" starts"); }
    void OnDisable() override { Say(" off"); }
    void OnDestroy() override { Say("-"); }
    void ListClipEvents(ClipEvents& events) override {
        // `name` is captured as a pointer, which is enough here because the literals last as long
        // as the program.
        for (const char* name : {"one", "two"})
            events.Knows(name, [this, name] { Say(std::string(" ") + name); });
    }

private:
    void OnUpdate() override { Say("."); }
};

std::string Short(float value) { return Fixed(value, 1); }

// What a frame has brought; nothing when it is as the one before.
void Add(std::string& line, std::string& before, const std::string& frame) {
    // The bar is written even when nothing has changed, so the frames can still be counted: "
    // 1.0", " 1.0", " 2.0" becomes " | 1.0 | | 2.0".
    line += " |" + (frame == before ? "" : frame);
    before = frame;
}

class Sketches : public EngineTest {
protected:
    Sketches() {
        // A frame now lasts 0.1 seconds, which the times in the sketches are built around:
        // multiples of 0.1 end on a frame, the others between two of them.
        Engine::SetTargetFrameRate(10);
        notes.clear();
    }

    // One part of a sequence, with its name.
    Tween Part(std::string& name) {
        const int which = Below(2);
        SceneObject& object = *things[which];
        // From 0.07 to 0.6 seconds. The 0.03 taken off half of the time moves the end away from a
        // frame, so that what is left over has to go to the next part.
        const double time = 0.1 * (1 + Below(6)) - 0.03 * Below(2);
        const float to = float(1 + Below(9));
        name += Format("{0} {1} in {2}", which ? "b" : "a", to, Fixed(time, 2));
        switch (Below(17)) {
        case 0: name = "move " + name; return MoveTo(object, {to, 1, 2 * to}, time);
        case 1: name = "x " + name; return MoveLocalXTo(object, to, time).With(Ease::Linear);
        case 2: name = "y " + name; return MoveYTo(object, to, time).With(Ease::OutBack);
        case 3: name = "scale " + name; return ScaleTo(object, to, time);
        case 4: name = "turn " + name; return RotateTo(object, {0, 0, 40 * to}, time);
        case 5: name = "jump " + name; return JumpTo(object, {to, 0}, 3, 2, time);
        case 6: name = "punch " + name; return PunchPosition(object, {to, 0}, time, 3);
        // Captures by value, as the call comes long after this function has returned.
        case 7: name = "call " + name; return After(*owner, time, [=] { notes.push_back("!" + ToText(to)); });
        case 8:
            name = "value " + name;
            return ValueTo(*owner, 0, to, time, [this](float value) { number = value; }).With(Ease::InSine);
        case 9: name = "width " + name; return ScaleXTo(object, to, time);
        case 10: name = "height " + name; return ScaleYTo(object, to, time);
        case 11: name = "local move " + name; return MoveLocalTo(object, {1, to, to}, time);
        case 12: name = "local y " + name; return MoveLocalYTo(object, to, time).With(Curve::EaseInOut());
        case 13: name = "local jump " + name; return JumpLocalTo(object, {to, to}, -2, 1, time);
        case 14: name = "shake " + name; return PunchRotation(object, {0, 0, 10 * to}, time, 4, 0.5f);
        // Reached with 15 and 16, so two draws in seventeen become a sequence inside the sequence.
        // Each of them draws two further parts, on average 4/17 of a nested one, so the recursion
        // dies out by itself. The names are put together only after both parts have filled them
        // in.
        default: {
            std::string first, second;
            Sequence inner(*owner);
            inner.Append(Part(first)).Append(Part(second));
            name = "(" + first + ", " + second + ")";
            return inner;
        }
        }
    }

    Ref<Narrator> owner;
    Ref<SceneObject> things[2];
    float number = 0;
};

}

TEST_F(Sketches, OfWhatMoves) {
    std::string text;
    for (int sketch = 0; sketch < 70; ++sketch) {
        owner = Scenes::AddRoot<Narrator>("owner");
        for (Ref<SceneObject>& thing : things)
            thing = Scenes::AddRoot("thing");
        things[1]->SetParent(things[0].Get());
        number = 0;
        std::string line, before;
        Sequence sequence(*owner);
        // Counts down, and the number goes into the note of the Call behind each part: with three
        // parts the notes are #3, #2, #1 in the order of adding, and #1 belongs to the last one.
        for (int part = 1 + Below(4); part > 0; --part) {
            std::string name;
            Tween tween = Part(name);
            switch (Below(5)) {
            case 0: sequence.Join(tween), line += "with " + name; break;
            case 1: sequence.Insert(0.15, tween), line += "at 0.15 " + name; break;
            case 2: sequence.Pause(0.1).Append(tween), line += "pause, " + name; break;
            default: sequence.Append(tween), line += name;
            }
            sequence.Call([=] { notes.push_back("#" + ToText(part)); });
            line += "; ";
        }
        switch (Below(6)) {
        case 0: sequence.Repeat(), line += "again and again"; break;
        case 1: sequence.BackAndForth(), line += "there and back"; break;
        case 2: sequence.With(Ease::InOutBack), line += "with a swing"; break;
        case 3: sequence.Then(*owner, [] { notes.push_back("done"); }); break;
        }
        // The disturbance comes once, before one of the frames 1 to 8, when at least one frame has
        // already run. With 8 and 9 nothing is done, so about a fifth of the sketches run through
        // undisturbed.
        const int frame = 1 + Below(8), what = Below(10);
        for (int i = 0; i < 16; ++i) {
            if (i == frame)
                switch (what) {
                case 0: line += " KILLED", sequence.Kill(); break;
                case 1: line += " COMPLETED", sequence.Complete(); break;
                case 2: line += " KILLED ON a", KillTweens(*things[0]); break;
                case 3: line += " COMPLETED ON b", CompleteTweens(*things[1]); break;
                case 4: line += " b GONE", things[1]->Destroy(); break;
                case 5: line += " OWNER GONE", owner->Object().Destroy(); break;
                case 6: line += " a OFF", things[0]->SetActive(false); break;
                case 7: line += " ANOTHER ON a", MoveXTo(*things[0], -5, 0.3).With(Ease::Linear); break;
                }
            Frames();
            // The owner is a Narrator only to have a component that the tweens can belong to; its
            // own life would fill every frame.
            std::erase_if(notes, [](const std::string& said) { return said.starts_with("owner"); });
            std::string now;
            for (const Ref<SceneObject>& thing : things)
                if (thing) {
                    // Only x is always told; the others appear when they differ from their rest
                    // value by enough to show with one decimal. A place of (2, 1, 4) with scale 1
                    // and no turn reads " 2.0y1.0z4.0". The height rests at the width, so even
                    // scaling gives an "s" and no "h".
                    const Vec3 at = thing->LocalPosition();
                    now += " " + Short(at.X);
                    for (auto [sign, value, rest] : {std::tuple{"y", at.Y, 0.f},
                                                     {"z", at.Z, 0.f},
                                                     {"s", thing->LocalScale().X, 1.f},
                                                     {"h", thing->LocalScale().Y, thing->LocalScale().X},
                                                     {"r", thing->LocalRotation().Euler().Z, 0.f}})
                        if (std::abs(value - rest) >= 0.05f)
                            now += sign + Short(value);
                }
            Add(line, before,
                now + (number != 0 ? " =" + Short(number) : "") + (notes.empty() ? "" : " " + Notes()));
        }
        text += ToText(sketch) + ": " + line + "\n";
        // Stops the callbacks before the objects go. The roots are walked in a copy, so that the
        // loop doesn't depend on a list that destroying may change. The frame has to come before
        // notes.clear(), since the objects say their last words in it, which would otherwise begin
        // the next sketch.
        sequence.Kill();
        for (SceneObject* root : std::vector(Scenes::Roots()))
            root->Destroy();
        Frames();
        notes.clear();
    }
    CompareWithKept("kept", text);
}

TEST_F(Sketches, OfLives) {
    std::string text;
    Scenes::Register("next", [] { Scenes::AddRoot<Narrator>("next"); });
    for (int sketch = 0; sketch < 60; ++sketch) {
        std::vector<Ref<SceneObject>> all;
        std::string line;
        {
            // The notes are read only after this block, so the line also holds whatever the end of
            // the building sets off.
            Building building;
            for (int i = 0; i < 5; ++i) {
                const std::string name(1, char('A' + i));
                // The first is always a root, the others are in three cases of four below one made
                // earlier. Since Below(i) is smaller than i, the parent already exists and no ring
                // can arise. In the line "AB" means B below A.
                SceneObject* parent = i && Below(4) ? all[std::size_t(Below(i))].Get() : nullptr;
                SceneObject& object = parent ? parent->AddChild(name) : Scenes::AddRoot(name);
                object.Add<Narrator>();
                object.SetActive(Below(5));
                // A second switch while still building: in one case of four the first choice is
                // turned round again.
                if (!Below(4))
                    object.SetActive(!object.IsActive());
                all.push_back(object);
                line += (parent ? parent->Name : "") + name + (object.IsActive() ? " " : "° ");
            }
        }
        line += ": " + Notes();
        for (int i = 0; i < 5; ++i) {
            const Ref<SceneObject> one = all[std::size_t(Below(5))], other = all[std::size_t(Below(5))];
            // Objects destroyed in an earlier turn leave an empty Ref, so this turn is left out
            // and nothing is written.
            if (!one || !other)
                continue;
            line += " | " + one->Name;
            switch (Below(12)) {
            case 0: line += " OFF:", one->SetActive(false); break;
            case 1:
            case 2: line += " ON:", one->SetActive(true); break;
            case 3: line += " GOES:", one->Destroy(); break;
            // At 0.1 seconds a frame this lasts beyond the next frame, so later turns can still
            // pick the object while its end is already set.
            case 4: line += " GOES SOON:", one->Destroy(0.15); break;
            case 5:
                // Putting an object below one of its own descendants would close a ring. In that
                // case the line holds just the name, with no action behind it.
                if (!other->IsBelow(*one)) {
                    line += " BELOW " + other->Name + ":";
                    one->SetParent(other.Get(), Below(2));
                }
                break;
            case 6: line += " ALONE:", one->SetParent(nullptr); break;
            case 7: line += " FIRST:", one->SetIndex(0); break;
            case 8: line += " LAST:", one->MoveToEnd(); break;
            case 9:
                line += " DULL:", one->Get<Narrator>()->SetEnabled(!one->Get<Narrator>()->Enabled());
                break;
            case 10: line += " STAYS:", Scenes::Persist(*one); break;
            case 11: line += " NEXT SCENE:", Scenes::Load("next"); break;
            }
            // What stands before the slash happened within the call itself, what stands behind it
            // came with the frame. A change that moves a message from one to the other is
            // therefore seen.
            if (!notes.empty())
                line += " " + Notes();
            Frames();
            line += " / " + Notes();
            line += " =";
            for (const SceneObject* root : Scenes::Roots()) {
                // Goes down the tree depth first and gives each object its index among its
                // siblings: a root A with the children B and C reads "A0B0C1". It is a
                // std::function because it has to call itself.
                std::function<void(const SceneObject&)> tell = [&](const SceneObject& object) {
                    line += object.Name + ToText(object.Index());
                    for (const SceneObject* child : object.Children())
                        tell(*child);
                };
                line += " ", tell(*root);
            }
        }
        text += ToText(sketch) + ": " + line + "\n";
        for (SceneObject* root : std::vector(Scenes::Roots()))
            root->Destroy();
        Frames(2);
        notes.clear();
    }
    CompareWithKept("kept", text);
}

TEST_F(Sketches, OfAnimations) {
    std::string text;
    const char* const names[] = {"A", "B", "C"};
    for (int sketch = 0; sketch < 60; ++sketch) {
        SceneObject& root = Scenes::AddRoot<Narrator>("a").Object();
        SceneObject& part = root.AddChild("part");
        // A resting place that no clip below leads to, so it can be seen whether a property that
        // the current clip leaves alone goes back to its rest or keeps a foreign value.
        part.SetLocalPosition({-1, -2});
        const bool isOfInterface = sketch % 2;
        if (isOfInterface)
            part.Add<UiRect>().Centre({-1, -2}, {3, 4});
        // Both kinds are handled as a Drawable from here on. The cast gives the two branches a
        // common type, which the conditional operator can't find between two sibling classes.
        Drawable& picture =
            isOfInterface ? static_cast<Drawable&>(part.Add<Image>()) : part.Add<SpriteRenderer>();
        AnimatorController controller("sketch");
        controller.Trigger("go").Bool("is").Int("number");
        std::string line, before;
        for (const char* name : names) {
            if (!Below(6)) {
                controller.State(name);
                line += std::string(name) + " rests, ";
                continue;
            }
            // From 0.15 to 0.55 in steps of 0.1, so each clip ends halfway between two frames and
            // what is left of the frame matters.
            const float length = 0.15f + 0.1f * float(Below(5));
            Clip clip(name, length, !Below(3));
            line += Format("{0} {1}{2}", name, Fixed(length, 2), clip.Loops() ? " again" : "");
            if (Below(3))
                clip.MoveX("part", {{0, 0}, {length, 10}}), line += " x";
            if (Below(2))
                clip.MoveY("part", {{0, 5}, {length / 2, 9}, {length, 5}}), line += " y";
            if (!Below(3))
                clip.Turn("part", {{0, 30}, {length, 90}}), line += " r";
            if (!Below(3))
                clip.Fade("part", {{0, 0.5f}, {length, 0}}), line += " a";
            if (!Below(3))
                clip.Active("part", {{0, false}, {length / 2, true}}), line += " on";
            if (isOfInterface && Below(2))
                clip.Width("part", {{0, 1}, {length, 7}}).Height("part", {{0, 9}}), line += " size";
            if (!Below(4))
                clip.Material("part", "_FlashAmount", {{0, 0}, {length, 1}}), line += " flash";
            if (Below(2))
                clip.At(length * 0.6f, "one"), line += " one";
            // Lies exactly on the end, where a repeating clip begins again and a single one stops.
            if (!Below(3))
                clip.At(length, "two"), line += " two";
            controller.State(name, std::move(clip));
            line += ", ";
        }
        for (int way = 0; way < 3; ++way) {
            AnimatorController::Transition to;
            to.From = Below(3) ? names[Below(3)] : "";
            to.To = names[Below(3)];
            to.Fade = Below(2) ? 0.25f : 0;
            line += to.From + ">" + to.To + (to.Fade > 0 ? "~" : "");
            using Test = AnimatorController::Test;
            switch (Below(7)) {
            case 5: to.Conditions = {{"number", Test::Less, 1}}, line += " number<1, "; break;
            case 6: to.Conditions = {{"number", Test::Differs, 2}, {"go"}}, line += " not 2 and go, "; break;
            case 0: to.AfterClip = true, line += " at its end, "; break;
            case 1: to.Conditions = {{"is"}}, line += " is, "; break;
            case 2: to.Conditions = {{"is", Test::IsNot}, {"go"}}, line += " isn't and go, "; break;
            case 3: to.Conditions = {{"number", Test::Greater, 1}}, line += " number>1, "; break;
            default: to.Conditions = {{"go"}}, line += " go, ";
            }
            // A way at the end of a clip gets a certain state to start from. The line was written
            // before this, so it still shows such a way with nothing before the ">".
            if (to.AfterClip && to.From.empty())
                to.From = "A";
            controller.Way(std::move(to));
        }
        Animator& animator = root.Add<Animator>();
        animator.Use(controller);
        for (int i = 0; i < 16; ++i) {
            // Acts before the frames 2, 5, 8, 11 and 14, which leaves three frames to see each
            // effect. Numbers from 10 to 13 also set the trigger, so that the ways waiting for it
            // are taken often enough.
            if (i % 3 == 2)
                switch (Below(14)) {
                case 0: line += " PLAY C", animator.Play("C"); break;
                case 1: line += " FADE TO B", animator.CrossFade("B", 0.3f); break;
                case 2: line += " IS", animator.SetBool("is", true); break;
                case 3: line += " ISN'T", animator.SetBool("is", false); break;
                case 4: line += " 2", animator.SetInt("number", 2); break;
                case 5: line += " TWICE AS FAST", animator.Speed = 2; break;
                case 6: line += " OFF AND ON", root.SetActive(false), root.SetActive(true); break;
                case 7: line += " ADVANCED", animator.Advance(0.13f); break;
                // Set and taken back before a frame has run, so no way that waits for "go" may be
                // taken.
                case 8: line += " GO, NO", animator.SetTrigger("go"), animator.ResetTrigger("go"); break;
                case 9:
                    line += " NOD FOR B",
                        animator.ReplaceClip("B", std::make_shared<Clip>(
                                                      Clip("nod", 0.3f).Turn("part", {{0, 5}, {0.3f, 15}})));
                    break;
                default: line += " GO", animator.SetTrigger("go");
                }
            Frames();
            // Drops only what each frame or each start would repeat. Clip events and the notes of
            // OFF AND ON stay in.
            std::erase_if(notes, [](const std::string& said) { return said == "a." || said == "a starts"; });
            const Vec3 at = part.LocalPosition();
            std::string now = " " + animator.CurrentState() + (part.IsActive() ? "" : "°") + Short(at.X) +
                              " " + Short(at.Y);
            if (const float turned = part.LocalRotation().Euler().Z; turned > 0.05f)
                now += " r" + Short(turned);
            if (const float alpha = picture.Tint.A; alpha < 0.95f)
                now += " a" + Short(alpha);
            if (const float flash = picture.MaterialValue("_FlashAmount"); flash > 0.05f)
                now += " f" + Short(flash);
            if (isOfInterface && part.Rect()->Size() != Vec2{3, 4})
                now += " " + Short(part.Rect()->Size().X) + "x" + Short(part.Rect()->Size().Y);
            Add(line, before, now + (notes.empty() ? "" : " " + Notes()));
        }
        text += ToText(sketch) + ": " + line + "\n";
        root.Destroy();
        Frames();
        notes.clear();
    }
    CompareWithKept("kept", text);
}

TEST_F(Sketches, OfTimelines) {
    using Action = TimeControlClip::ActionType;
    using Condition = TimeControlClip::ConditionType;
    std::string text;
    // The ears own the handler, so they must outlive all sketches. That is why each sketch here
    // destroys only its own root and not all of them, and why notes that begin with "ears" are
    // dropped below.
    SoundMixer::Get().Heard.Add(
        Scenes::AddRoot<Narrator>("ears"),
        [](const AudioSource&, const AudioClip& clip) { notes.push_back(clip.Name); });
    for (int sketch = 0; sketch < 50; ++sketch) {
        SceneObject& root = Scenes::AddRoot<Narrator>("a").Object();
        SceneObject &lid = root.AddChild("lid"), &lamp = root.AddChild("lamp");
        lid.SetLocalPosition({-1, -2});
        bool is = false;
        // Answers for any name with the local `is`, which it holds by reference. The root is
        // destroyed and a frame run before the end of the loop body, so the responder is gone
        // before the variable is.
        root.Add<TimeControlConditionResponder>().ConditionCheckerMethod = [&](const std::string&) {
            return is;
        };
        // Gives multiples of 0.05, so about half of the moments lie between two frames. moment(4)
        // reaches from 0 to 0.35.
        auto moment = [](int before) { return 0.1f * float(Below(before)) + 0.05f * float(Below(2)); };
        Timeline timeline(1.2f, 20);
        std::string line, before;
        float start = 0;
        for (int clip = Below(3); clip >= 0; --clip) {
            // Counts from the beginning of the clip before, not from its end, so a clip can begin
            // while the last one is still running and the two overlap.
            start += 0.1f + moment(4);
            const float length = 0.2f + moment(3), to = float(1 + Below(9));
            timeline.Animate("lid", start,
                             Clip("move", length).MoveX("", {{0, 0}, {length, to}}).At(length / 2, "one"));
            line += Format("to {0} at {1} in {2}, ", to, Fixed(start, 2), Fixed(length, 2));
        }
        const bool hasLamp = Below(3);
        for (int show = hasLamp ? 1 + Below(2) : 0; show > 0; --show) {
            const float from = moment(10), to = from + 0.1f + moment(4);
            timeline.Show("lamp", from, to);
            line += Format("lamp {0}-{1}, ", Fixed(from, 2), Fixed(to, 2));
        }
        if (Below(2)) {
            const float at = moment(12);
            timeline.Sound("lid", at, "ui/click");
            line += "click at " + Fixed(at, 2) + ", ";
        }
        for (int signal = Below(3); signal > 0; --signal) {
            // Reaches up to 1.25 and thus past the length of 1.2, so a signal beyond the end
            // occurs too.
            const float at = moment(13);
            timeline.Signal(at, "two");
            line += "two at " + Fixed(at, 2) + ", ";
        }
        // The target of the jump to a marker: "here" begins at 0.35, which is the time given in
        // `actions` below.
        timeline.Control({.Start = 0.35f, .End = 0.4f, .MarkerLabel = "here"});
        TimeControlClip control = {
            .Start = 0.6f + moment(3), .ConditionName = "is", .MarkerToJumpTo = "here"};
        control.End = control.Start + 0.15f;
        // All targets are set whatever the action, and the action picks the one it needs. The
        // frame 16 at 20 frames a second is 0.80. The texts below are looked up by the number of
        // the enum value, so their order has to follow that of the enums.
        control.Action = Action(Below(5)), control.Condition = Condition(Below(4));
        control.TimeToJumpTo = 0.2f, control.FrameToJumpTo = 16;
        const char* const actions[] = {"nothing", "jumps to 0.20", "jumps to 0.35", "jumps to 0.80", "holds"};
        const char* const conditions[] = {"", " never", " if", " if not"};
        line += Format("{0} {1}{2}: ", Fixed(control.Start, 2), actions[int(control.Action)],
                       conditions[int(control.Condition)]);
        timeline.Control(control);

        auto& director = root.Add<PlayableDirector>();
        director.Use(timeline);
        director.Bind("lid", lid);
        if (hasLamp)
            director.Bind("lamp", lamp);
        director.Play();
        // The 2.2 seconds are longer than the timeline, which leaves room for jumping back. From
        // frame 14 on the condition holds, which can end one loop or begin another; at frame 17
        // the speed of 1 lets a held timeline go on.
        for (int i = 0; i < 22; ++i) {
            if (i == 14)
                is = true, line += " IS";
            if (i == 17)
                director.Speed = 1, line += " GOES ON";
            Frames();
            std::erase_if(notes, [](const std::string& said) {
                return said == "a." || said == "a starts" || said.starts_with("ears");
            });
            Add(line, before,
                " " + Fixed(director.Time, 2) + " " + Short(lid.LocalPosition().X) +
                    (lamp.IsActive() ? " lamp" : "") + (director.IsPlaying() ? "" : " ended") +
                    (notes.empty() ? "" : " " + Notes()));
        }
        text += ToText(sketch) + ": " + line + "\n";
        root.Destroy();
        Frames();
        notes.clear();
    }
    CompareWithKept("kept", text);
}
