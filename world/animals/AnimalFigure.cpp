#include "world/animals/AnimalFigure.h"

#include "base/Reading.h"
#include "base/Text.h"
#include "kit/audio/AudioAsset.h"
#include "platform/Animator.h"
#include "platform/Audio.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/EngineRandom.h"
#include "platform/Tween.h"
#include "platform/Walking.h"
#include "story/people/Figures.h"
#include "world/scene/Shadows.h"

#include <algorithm>

namespace ORVO {

static constexpr float Unit = 0.01f;     // of a drawing, in the world
static constexpr float TurnTime = 0.18f; // from one side to the other
static constexpr float HeardWithin = 13;

// --- Reading ---

// "Head 0 5, 1 -5" turns a joint by degrees, "Head up 0 3" moves it; one that moves has its place in common
// with what it hangs on.
static void ReadTrack(Clip& clip, const Outline& line, AnimalDrawing& drawing) {
    std::string joint = line.FirstWord(), text = line.Rest();
    if (joint == "shows") {
        clip.Active(text, {{0, true}});
        drawing.Hidden.push_back(text);
        return;
    }
    if (joint == "sound") {
        std::vector<std::string> words = Words(text);
        if (words.size() != 2 || !AudioAsset::Get(words[1]))
            throw Error("a sound has its moment and its name, like \"sound 0.5 world/cat\"");
        clip.At(ToNumber(words[0]), "Sound", words[1]);
        return;
    }
    std::string how = Words(text).empty() ? "" : Words(text)[0];
    float rest = how == "tall" || how == "wide" ? 1 : 0, unit = how == "up" || how == "aside" ? Unit : 1;
    bool named = unit != 1 || rest == 1;
    Clip::Keys keys = ToPoints(named ? text.substr(how.size()) : text);
    if (keys.front().first > 0) {
        keys.insert(keys.begin(), {0, rest});
        if (keys.back().first < clip.Length())
            keys.emplace_back(clip.Length(), rest);
    }
    for (auto& [time, value] : keys)
        value *= unit;
    how == "up"      ? clip.MoveY(joint, keys)
    : how == "aside" ? clip.MoveX(joint, keys)
    : how == "tall"  ? clip.ScaleY(joint, keys)
    : how == "wide"  ? clip.ScaleX(joint, keys)
                     : clip.Turn(joint, keys);
}

bool AnimalDrawing::IsMove(const Outline& line) {
    return line.FirstWord() == "loop" || line.FirstWord() == "once";
}

AnimalDrawing AnimalDrawing::Read(const Outline& figure, float stride, const std::string& shadow) {
    using Test = AnimatorController::Test;
    AnimalDrawing drawing;
    drawing.Source = std::make_shared<Outline>(figure);
    drawing.Stride = stride;
    drawing.Shadow = shadow;
    if (!shadow.empty() && !Sprites::Find("world/shade/" + shadow))
        throw Error(Format("there is no shadow of a \"{0}\"", shadow));
    auto moves = std::make_shared<AnimatorController>("animal");
    moves->Float("WalkSpeed").Trigger("OnClick");
    for (const Outline& line : figure.Below) {
        if (!IsMove(line))
            continue;
        std::vector<std::string> words = Words(line.Rest());
        if (words.size() != 2 || ToNumber(words[1]) <= 0)
            throw Error("what an animal does has a name and a length, like \"loop sits 3\"");
        Clip clip(words[0], ToNumber(words[1]), line.FirstWord() == "loop");
        for (const Outline& track : line.Below)
            ReadTrack(clip, track, drawing);
        moves->State(words[0], std::move(clip));
    }
    if (moves->States().empty() || moves->States().front().Name != "stands")
        throw Error("the first thing that an animal does is \"stands\"");
    auto way = [&](std::string from, std::string to, AnimatorController::Condition when, float fade) {
        moves->Way({std::move(from), std::move(to), {std::move(when)}, fade});
    };
    for (const AnimatorController::AnimatorState& state : std::vector(moves->States())) {
        const std::string& name = state.Name;
        if (name == "walks") {
            way("stands", name, {"WalkSpeed", Test::Greater, 0.05f}, 0.12f);
            way(name, "stands", {"WalkSpeed", Test::Less, 0.05f}, 0.15f);
        } else if (name == "touched") {
            way("", name, {"OnClick"}, 0.05f);
            moves->AtEnd(name, "stands");
        } else if (name != "stands") {
            moves->Bool(name);
            way("stands", name, {name}, 0.45f);
            way(name, "stands", {name, Test::IsNot}, 0.35f);
        }
    }
    drawing.Moves = std::move(moves);
    return drawing;
}

bool AnimalDrawing::Does(std::string_view move) const {
    const auto& states = Moves->States();
    return std::any_of(states.begin(), states.end(), [&](const auto& state) { return state.Name == move; });
}

// --- In the world ---

AnimalFigure& AnimalFigure::Build(SceneObject& animal, const AnimalDrawing& drawing) {
    animal.Add<SortingGroup>();
    auto& figure = animal.Add<AnimalFigure>();
    SceneObject& body = animal.AddChild("Figure");
    for (const Outline& line : drawing.Source->Below)
        if (!AnimalDrawing::IsMove(line))
            Figures::AddJoint(body, line);
    Figures::PutInOrder(body);
    for (const std::string& part : drawing.Hidden)
        if (SceneObject* hidden = body.FindBelow(part))
            hidden->SetActive(false);
    if (!drawing.Shadow.empty())
        Shadows::Follow(animal, drawing.Shadow);
    figure.stride = drawing.Stride;
    figure.animator = body.Add<Animator>();
    figure.animator->Use(drawing.Moves);
    figure.voice = animal.Add<AudioSource>();
    figure.voice->HeardWithin = HeardWithin;
    return figure;
}

void AnimalFigure::SetMove(std::string_view move, bool on) { animator->SetBool(move, on); }
void AnimalFigure::React() { animator->SetTrigger("OnClick"); }
float AnimalFigure::ReactionLength() const { return animator->ClipLength("touched"); }

void AnimalFigure::PopUp() {
    animator->Object().SetLocalScale(0);
    ScaleTo(animator->Object(), 1, 0.3).With(Ease::OutBack);
}

void AnimalFigure::OnStart() {
    walker = Object().Get<Walker>();
    animator->Advance(EngineRandom::Real(0, 3)); // no two of them in step
}

void AnimalFigure::OnUpdate() {
    float speed = walker ? walker->Velocity().Length() : 0;
    animator->SetFloat("WalkSpeed", speed);
    float rounds = stride > 0 ? speed / (stride * Object().LocalScale().Y) : 1;
    animator->Speed = animator->CurrentState() == "walks" ? std::max(rounds, 0.3f) : 1;
}

void AnimalFigure::OnLateUpdate() {
    const Camera* camera = Camera::Main();
    if (!camera)
        return;
    if (float aside = Object().Forward().X; std::abs(aside) > 0.25f)
        left = aside < 0;
    float change = 2 / TurnTime * Time::Frame();
    side = Clamp(side + (left ? -change : change), -1, 1);
    SceneObject& body = animator->Object();
    body.SetRotation(camera->Object().Rotation());
    Vec3 scale = body.LocalScale();
    scale.X = std::copysign(scale.Y * std::max(std::abs(side), 0.35f), side);
    body.SetLocalScale(scale);
}

void AnimalFigure::ListClipEvents(ClipEvents& events) {
    events.KnowsText("Sound", [this](const std::string& sound) {
        AudioAsset* asset = AudioAsset::Get(sound);
        voice->Pitch = asset->Pitch.Value();
        voice->PlayOnce(asset->GetAudioClip(), asset->Volume.Value());
    });
}

}
