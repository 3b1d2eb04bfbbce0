#include "story/people/Gestures.h"

#include "platform/Animator.h"

#include <map>

namespace ORVO {

namespace {

// --- Bodies ---

// The joints that every figure has, and how they hang when nobody moves them. Figures are drawn facing us and
// a little to the right; turns are degrees against the clock, so that the right arm rises with them.
enum Joint { Lift, Stretch, Torso, Head, ArmLeft, ForearmLeft, ArmRight, ForearmRight, LegLeft, LegRight };
struct JointInfo {
    const char* Name;
    float Rest;
};
constexpr JointInfo Joints[] = {{"Lift", 0},     {"Torso", 1},        {"Torso", 0},    {"Head", 0},
                                {"ArmLeft", -9}, {"ForearmLeft", 16}, {"ArmRight", 9}, {"ForearmRight", -16},
                                {"LegLeft", 0},  {"LegRight", 0}};

struct Move {
    Joint Moves;
    Clip::Keys Keys;
};

// Each clip moves every joint, so that none keeps something from the one before.
ClipPointer Gesture(const char* name, float length, std::initializer_list<Move> moves, bool loops = false) {
    auto clip = std::make_shared<Clip>(std::string("body/") + name, length, loops);
    for (int joint = Lift; joint <= LegRight; ++joint) {
        const JointInfo& info = Joints[joint];
        auto add = [&](Clip::Keys keys) {
            if (joint == Lift)
                clip->MoveY(info.Name, keys);
            else if (joint == Stretch)
                clip->ScaleY(info.Name, keys);
            else
                clip->Turn(info.Name, keys);
        };
        const Move* found = nullptr;
        for (const Move& move : moves)
            if (move.Moves == joint)
                found = &move;
        if (found)
            add(found->Keys);
        else
            add({{0, info.Rest}});
    }
    return clip;
}

using Clips = std::map<std::string, ClipPointer, std::less<>>;

const Clips& Bodies() {
    static const Clips clips = {
        {"waits", Gesture("waits", 3.2f,
                          {{Stretch, {{0, 1}, {1.6f, 1.014f}, {3.2f, 1}}},
                           {Head, {{0, 0}, {1.7f, 1.6f}, {3.2f, 0}}},
                           {ArmLeft, {{0, -9}, {1.6f, -11}, {3.2f, -9}}},
                           {ArmRight, {{0, 9}, {1.6f, 11}, {3.2f, 9}}}},
                          true)},
        {"talks",
         Gesture("talks", 1.8f,
                 {{ArmRight, {{0, 9}, {0.3f, 26}, {1.4f, 24}, {1.8f, 9}}},
                  {ForearmRight, {{0, -16}, {0.3f, 62}, {0.6f, 44}, {0.9f, 66}, {1.3f, 48}, {1.8f, -16}}},
                  {Head, {{0, 0}, {0.35f, -3}, {0.8f, 2}, {1.2f, -2}, {1.8f, 0}}},
                  {Torso, {{0, 0}, {0.5f, -1.5f}, {1.8f, 0}}}})},
        {"waves", Gesture("waves", 1.9f,
                          {{ArmRight, {{0, 9}, {0.3f, 112}, {1.5f, 112}, {1.9f, 9}}},
                           {ForearmRight,
                            {{0, -16},
                             {0.3f, 62},
                             {0.5f, 24},
                             {0.7f, 64},
                             {0.9f, 24},
                             {1.1f, 64},
                             {1.4f, 34},
                             {1.9f, -16}}},
                           {Head, {{0, 0}, {0.4f, -5}, {1.4f, -4}, {1.9f, 0}}}})},
        {"cheers",
         Gesture("cheers", 1.6f,
                 {{Lift,
                   {{0, 0}, {0.15f, -0.08f}, {0.4f, 0.42f}, {0.65f, 0}, {0.9f, 0.3f}, {1.15f, 0}, {1.6f, 0}}},
                  {ArmRight, {{0, 9}, {0.35f, 146}, {1.15f, 140}, {1.6f, 9}}},
                  {ForearmRight, {{0, -16}, {0.35f, 16}, {1.15f, 16}, {1.6f, -16}}},
                  {ArmLeft, {{0, -9}, {0.35f, -146}, {1.15f, -140}, {1.6f, -9}}},
                  {ForearmLeft, {{0, 16}, {0.35f, -16}, {1.15f, -16}, {1.6f, 16}}}})},
        {"thinks", Gesture("thinks", 2.4f,
                           {{ArmRight, {{0, 9}, {0.35f, 22}, {2, 22}, {2.4f, 9}}},
                            {ForearmRight, {{0, -16}, {0.35f, -148}, {1.1f, -143}, {2, -148}, {2.4f, -16}}},
                            {ArmLeft, {{0, -9}, {0.35f, -4}, {2, -4}, {2.4f, -9}}},
                            {ForearmLeft, {{0, 16}, {0.35f, 78}, {2, 78}, {2.4f, 16}}},
                            {Head, {{0, 0}, {0.5f, 6}, {2, 5}, {2.4f, 0}}}})},
        {"shrugs", Gesture("shrugs", 1.5f,
                           {{Lift, {{0, 0}, {0.25f, 0.05f}, {1, 0.05f}, {1.5f, 0}}},
                            {ArmRight, {{0, 9}, {0.25f, 24}, {1, 24}, {1.5f, 9}}},
                            {ForearmRight, {{0, -16}, {0.25f, 72}, {1, 70}, {1.5f, -16}}},
                            {ArmLeft, {{0, -9}, {0.25f, -24}, {1, -24}, {1.5f, -9}}},
                            {ForearmLeft, {{0, 16}, {0.25f, -72}, {1, -70}, {1.5f, 16}}},
                            {Head, {{0, 0}, {0.3f, 7}, {1, 6}, {1.5f, 0}}}})},
        {"starts", Gesture("starts", 1.1f,
                           {{Lift, {{0, 0}, {0.14f, 0.24f}, {0.3f, 0}, {1.1f, 0}}},
                            {Torso, {{0, 0}, {0.14f, 6}, {0.7f, 4}, {1.1f, 0}}},
                            {ArmRight, {{0, 9}, {0.14f, 52}, {0.7f, 44}, {1.1f, 9}}},
                            {ForearmRight, {{0, -16}, {0.14f, 58}, {0.7f, 50}, {1.1f, -16}}},
                            {ArmLeft, {{0, -9}, {0.14f, -52}, {0.7f, -44}, {1.1f, -9}}},
                            {ForearmLeft, {{0, 16}, {0.14f, -58}, {0.7f, -50}, {1.1f, 16}}}})},
        {"points", Gesture("points", 1.9f,
                           {{ArmRight, {{0, 9}, {0.3f, 84}, {0.5f, 78}, {0.7f, 84}, {1.5f, 82}, {1.9f, 9}}},
                            {ForearmRight, {{0, -16}, {0.3f, 6}, {1.5f, 6}, {1.9f, -16}}},
                            {Torso, {{0, 0}, {0.3f, -4}, {1.5f, -4}, {1.9f, 0}}},
                            {Head, {{0, 0}, {0.3f, -3}, {1.5f, -3}, {1.9f, 0}}}})},
        {"nods", Gesture("nods", 1,
                         {{Head, {{0, 0}, {0.2f, -7}, {0.4f, 1}, {0.6f, -6}, {1, 0}}},
                          {Stretch, {{0, 1}, {0.2f, 0.985f}, {0.4f, 1}, {0.6f, 0.985f}, {1, 1}}}})},
        {"bows", Gesture("bows", 1.7f,
                         {{Torso, {{0, 0}, {0.45f, -20}, {1, -20}, {1.7f, 0}}},
                          {Head, {{0, 0}, {0.45f, -8}, {1, -8}, {1.7f, 0}}},
                          {ArmRight, {{0, 9}, {0.45f, 2}, {1, 2}, {1.7f, 9}}},
                          {ForearmRight, {{0, -16}, {0.45f, -96}, {1, -96}, {1.7f, -16}}}})},
        {"laughs", Gesture("laughs", 1.7f,
                           {{Stretch,
                             {{0, 1},
                              {0.15f, 0.975f},
                              {0.3f, 1.01f},
                              {0.45f, 0.975f},
                              {0.6f, 1.01f},
                              {0.75f, 0.975f},
                              {0.9f, 1.01f},
                              {1.7f, 1}}},
                            {Torso, {{0, 0}, {0.3f, 4}, {1.1f, 4}, {1.7f, 0}}},
                            {Head, {{0, 0}, {0.3f, 6}, {1.1f, 6}, {1.7f, 0}}},
                            {ArmLeft, {{0, -9}, {0.3f, -14}, {1.2f, -14}, {1.7f, -9}}},
                            {ForearmLeft, {{0, 16}, {0.3f, 92}, {1.2f, 92}, {1.7f, 16}}}})},
        {"whispers", Gesture("whispers", 1.9f,
                             {{Torso, {{0, 0}, {0.35f, -9}, {1.5f, -9}, {1.9f, 0}}},
                              {ArmRight, {{0, 9}, {0.35f, 46}, {1.5f, 46}, {1.9f, 9}}},
                              {ForearmRight, {{0, -16}, {0.35f, 116}, {1.5f, 116}, {1.9f, -16}}},
                              {Head, {{0, 0}, {0.35f, -4}, {1.5f, -4}, {1.9f, 0}}}})},
        {"works", Gesture("works", 2.1f,
                          {{ArmRight,
                            {{0, 9},
                             {0.25f, 96},
                             {0.42f, 52},
                             {0.75f, 98},
                             {0.92f, 52},
                             {1.25f, 98},
                             {1.42f, 52},
                             {2.1f, 9}}},
                           {ForearmRight,
                            {{0, -16},
                             {0.25f, 62},
                             {0.42f, 18},
                             {0.75f, 64},
                             {0.92f, 18},
                             {1.25f, 64},
                             {1.42f, 18},
                             {2.1f, -16}}},
                           {Torso,
                            {{0, 0},
                             {0.25f, 3},
                             {0.42f, -4},
                             {0.75f, 3},
                             {0.92f, -4},
                             {1.25f, 3},
                             {1.42f, -4},
                             {2.1f, 0}}}})},
        {"waters", Gesture("waters", 2.6f,
                           {{ArmRight, {{0, 9}, {0.4f, 92}, {1.3f, 84}, {2.1f, 92}, {2.6f, 9}}},
                            {ForearmRight, {{0, -16}, {0.4f, 8}, {2.1f, 8}, {2.6f, -16}}},
                            {Torso, {{0, 0}, {0.4f, -7}, {2.1f, -7}, {2.6f, 0}}}})},
        {"sweeps",
         Gesture(
             "sweeps", 2.4f,
             {{ArmRight, {{0, 9}, {0.3f, 40}, {0.7f, 12}, {1.1f, 42}, {1.5f, 12}, {1.9f, 40}, {2.4f, 9}}},
              {ForearmRight, {{0, -16}, {0.3f, 18}, {1.9f, 18}, {2.4f, -16}}},
              {ArmLeft, {{0, -9}, {0.3f, 14}, {0.7f, -8}, {1.1f, 16}, {1.5f, -8}, {1.9f, 14}, {2.4f, -9}}},
              {ForearmLeft, {{0, 16}, {0.3f, 58}, {1.9f, 58}, {2.4f, 16}}},
              {Torso, {{0, 0}, {0.3f, -7}, {0.7f, -2}, {1.1f, -7}, {1.5f, -2}, {1.9f, -7}, {2.4f, 0}}}})},
        {"reads", Gesture("reads", 3,
                          {{ArmRight, {{0, 14}, {1.5f, 16}, {3, 14}}},
                           {ForearmRight, {{0, -112}, {3, -112}}},
                           {ArmLeft, {{0, -14}, {1.5f, -12}, {3, -14}}},
                           {ForearmLeft, {{0, 112}, {3, 112}}},
                           {Head, {{0, -5}, {1, -3}, {2, -6}, {3, -5}}}},
                          true)},
        {"sits", Gesture("sits", 3.2f,
                         {{Lift, {{0, -0.86f}}},
                          {LegLeft, {{0, 62}}},
                          {LegRight, {{0, 70}}},
                          {Stretch, {{0, 1}, {1.6f, 1.014f}, {3.2f, 1}}},
                          {ForearmLeft, {{0, 44}}},
                          {ForearmRight, {{0, -40}}}},
                         true)},
        {"dances", Gesture("dances", 1.2f,
                           {{Lift,
                             {{0, 0},
                              {0.15f, 0.13f},
                              {0.3f, 0},
                              {0.45f, 0.13f},
                              {0.6f, 0},
                              {0.75f, 0.13f},
                              {0.9f, 0},
                              {1.05f, 0.13f},
                              {1.2f, 0}}},
                            {Torso, {{0, -6}, {0.6f, 6}, {1.2f, -6}}},
                            {Head, {{0, 5}, {0.6f, -5}, {1.2f, 5}}},
                            {ArmRight, {{0, 58}, {0.6f, 122}, {1.2f, 58}}},
                            {ForearmRight, {{0, 56}, {0.6f, 18}, {1.2f, 56}}},
                            {ArmLeft, {{0, -122}, {0.6f, -58}, {1.2f, -122}}},
                            {ForearmLeft, {{0, -18}, {0.6f, -56}, {1.2f, -18}}},
                            {LegLeft, {{0, 9}, {0.6f, -3}, {1.2f, 9}}},
                            {LegRight, {{0, 3}, {0.6f, -9}, {1.2f, 3}}}},
                           true)},
        {"walks", Gesture("walks", 0.8f,
                          {{Lift, {{0, 0}, {0.2f, 0.07f}, {0.4f, 0}, {0.6f, 0.07f}, {0.8f, 0}}},
                           {LegLeft, {{0, 24}, {0.4f, -24}, {0.8f, 24}}},
                           {LegRight, {{0, -24}, {0.4f, 24}, {0.8f, -24}}},
                           {ArmLeft, {{0, -26}, {0.4f, 14}, {0.8f, -26}}},
                           {ArmRight, {{0, 26}, {0.4f, -14}, {0.8f, 26}}},
                           {Torso, {{0, -2}, {0.4f, -3}, {0.8f, -2}}}},
                          true)},
    };
    return clips;
}

// --- Faces ---

constexpr const char* Mouths[] = {"Smile", "Open", "Flat", "Sad", "Round"};

struct Mood {
    const char* Name;
    const char* Mouth;
    float Brows;                   // up
    float Frown;                   // degrees by which they fall towards the nose
    float Eyes = 1;                // how wide they are
    float Look = 0;                // to the right
    const char* Settles = nullptr; // nobody stays like this for long
};
constexpr Mood Moods[] = {
    {"calm", "Smile", 0, 0},
    {"happy", "Open", 0.05f, -4},
    {"amused", "Open", 0.07f, -6, 0.55f, 0, "happy"},
    {"proud", "Smile", 0.08f, -3, 0.8f},
    {"sad", "Sad", 0, -16, 0.9f},
    {"worried", "Flat", 0.05f, -18, 1.05f},
    {"surprised", "Round", 0.13f, -4, 1.16f, 0, "calm"},
    {"cross", "Flat", -0.06f, 18, 0.85f},
    {"thoughtful", "Flat", 0.05f, 3, 1, 0.05f, "calm"},
};

// Speaking, the mouth opens and shuts for a while; then it keeps the mood.
ClipPointer MakeFace(const Mood& mood, bool speaking) {
    const float length = speaking ? (mood.Settles ? 3 : 1.6f) : 3.7f;
    auto clip = std::make_shared<Clip>(std::string(speaking ? "speaking/" : "face/") + mood.Name, length,
                                       !speaking && !mood.Settles);
    const std::string talks = std::string(mood.Mouth) == "Open" ? "Smile" : "Open"; // what the mood isn't
    for (const char* mouth : Mouths) {
        bool on = std::string(mouth) == mood.Mouth;
        if (speaking && (on || mouth == talks))
            clip->Active(mouth, {{0, !on},
                                 {0.12f, on},
                                 {0.24f, !on},
                                 {0.4f, on},
                                 {0.5f, !on},
                                 {0.66f, on},
                                 {0.76f, !on},
                                 {0.86f, on},
                                 {1.02f, !on},
                                 {1.16f, on},
                                 {1.26f, !on},
                                 {1.4f, on}});
        else
            clip->Active(mouth, {{0, on}});
    }
    clip->MoveY("Brows", {{0, mood.Brows}})
        .Turn("BrowLeft", {{0, -mood.Frown}})
        .Turn("BrowRight", {{0, mood.Frown}});
    clip->MoveX("Pupils", {{0, mood.Look}});
    float open = mood.Eyes;
    if (speaking)
        clip->ScaleY("Eyes", {{0, open}, {0.7f, open}, {0.76f, 0.08f}, {0.86f, open}, {length, open}});
    else
        clip->ScaleY("Eyes", {{0, open}, {2.3f, open}, {2.37f, 0.08f}, {2.47f, open}, {length, open}});
    return clip;
}

const Clips& Faces(bool speaking) {
    static const auto make = [](bool speaks) {
        Clips clips;
        for (const Mood& mood : Moods)
            clips.emplace(mood.Name, MakeFace(mood, speaks));
        return clips;
    };
    static const Clips silent = make(false), talking = make(true);
    return speaking ? talking : silent;
}

ClipPointer Find(const Clips& clips, std::string_view name) {
    auto found = clips.find(name);
    return found == clips.end() ? nullptr : found->second;
}

}

ClipPointer Gestures::Body(std::string_view name) { return Find(Bodies(), name); }
ClipPointer Gestures::Face(std::string_view name) { return Find(Faces(false), name); }
ClipPointer Gestures::Speaking(std::string_view face) { return Find(Faces(true), face); }

ClipPointer Gestures::Afterwards(const Clip& clip) {
    for (const char* lasting : {"dances", "waits"}) // who dances goes on after each word, until they wait
        if (Body(lasting).get() == &clip)
            return Body(lasting);
    for (const Mood& mood : Moods)
        if (Speaking(mood.Name).get() == &clip || (mood.Settles && Face(mood.Name).get() == &clip))
            return Face(mood.Settles ? mood.Settles : mood.Name);
    return nullptr;
}

std::vector<std::string> Gestures::Names() {
    std::vector<std::string> names;
    for (const Clips* clips : {&Bodies(), &Faces(false)})
        for (const auto& [name, clip] : *clips)
            names.push_back(name);
    return names;
}

const std::shared_ptr<const AnimatorController>& Gestures::Controller() {
    using Way = AnimatorController::Transition;
    static const auto controller =
        std::make_shared<const AnimatorController>(AnimatorController("people")
                                                       .Bool("SecondAnim")
                                                       .State("Animation1", Clip("Anim1", 1))
                                                       .State("Animation2", Clip("Anim2", 1))
                                                       .State("Rest", Clip("Afterwards", 1))
                                                       .Way(Way{"Animation1", "Rest", {}, 0.25f, true})
                                                       .Way(Way{"Animation2", "Rest", {}, 0.25f, true}));
    return controller;
}

}
