/*
 * Turns story/gestures.txt into animation clips on first use and hands them out by name. The text
 * is read twice: first resting poses, faces and everybody's gestures, then the figures, whose own
 * versions are checked against everybody's. One copy of the result, behind All(), serves the
 * lookups until the program ends. Clips are told apart by address or by the prefix of their name,
 * so IsWork and Afterwards need the very clips that Body, Face and Speaking gave out. Problems
 * runs the same reader on another text and leaves that copy alone.
 */
#include "story/people/Gestures.h"

#include "base/Contains.h"
#include "base/Reading.h"
#include "base/Text.h"
#include "platform/Animator.h"
#include "platform/Engine.h"
#include "platform/Files.h"
#include "platform/Math.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>

namespace ORVO {

namespace {

// One unit of the figures' drawings, in which gestures are written, on the figure itself.
constexpr float Unit = 0.01f;

using Clips = std::map<std::string, ClipPointer, std::less<>>;

constexpr std::array<const char*, 6> Mouths = {"Smile", "Open", "Flat", "Sad", "Round", "Talk"};

// Seen from before or behind, a thigh is short when its knee is up, and an arm when it swings.
struct Limb {
    // Middle is the word gestures.txt uses, where 1 is full length; Upper and Lower are the joints
    // that MakeClip scales for it.
    const char *Middle, *Upper, *Lower;
};
constexpr Limb Limbs[] = {{"KneeLeft", "LegLeft", "ShinLeft"},
                          {"KneeRight", "LegRight", "ShinRight"},
                          {"ElbowLeft", "ArmLeft", "ForearmLeft"},
                          {"ElbowRight", "ArmRight", "ForearmRight"}};

struct Mood {
    std::string Name, Mouth;
    float Brows = 0, Frown = 0; // up, and degrees by which they fall towards the nose
    float Eyes = 1;             // how wide they are
    float Look = 0;             // to the right
    std::string Settles;        // what follows, when nobody stays like this for long
};

// Speaking, the mouth opens and shuts for a while; then it keeps the mood.
ClipPointer MakeFace(const Mood& mood, bool speaking) {
    const float length = speaking ? (mood.Settles.empty() ? 1.6f : 3) : 3.7f;
    // Just a silent face that stays may loop. The others have to end, since what follows them, by
    // Afterwards, comes when a clip has ended.
    auto clip = std::make_shared<Clip>(std::string(speaking ? "speaking/" : "face/") + mood.Name, length,
                                       !speaking && mood.Settles.empty());
    for (const char* mouth : Mouths) {
        bool on = mouth == mood.Mouth;
        // Two mouths take turns: at 0 Talk is on and the mood's own off, at 0.12 they swap, and so
        // on until 1.4, when the mood's own stays. The other mouths are off from the start.
        if (speaking && (on || mouth == std::string("Talk")))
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
    // The lids come down in 0.05 seconds and are up again after 0.16. With eyes at 0.55 the scale
    // drops to 0.33 before the open eyes are switched off, and they come back while it grows.
    const float open = mood.Eyes, blink = speaking ? 0.7f : 2.3f;
    clip->ScaleY(
        "Eyes",
        {{0, open}, {blink, open}, {blink + 0.05f, open * 0.6f}, {blink + 0.16f, open}, {length, open}});
    // Below them the eyes are shut.
    clip->Active("Eyes", {{0, true}, {blink + 0.05f, false}, {blink + 0.13f, true}});
    return clip;
}

using Joints = std::map<std::string, float, std::less<>>;

// Knees doesn't count: it lowers the body over feet that stay where they are, so whoever bends
// them hasn't left their place.
bool IsLeg(std::string_view joint) {
    return joint.starts_with("Leg") || joint.starts_with("Shin") ||
           (joint.starts_with("Knee") && joint != "Knees");
}

// Everybody's version and a figure's own carry the same name, by which Own finds one from the
// other. Faces start with face/ or speaking/, so NameOf finds no gesture in them.
const std::string ClipName = "body/"; // and then the gesture's
std::string NameOf(const Clip& clip) {
    return clip.Name().starts_with(ClipName) ? clip.Name().substr(ClipName.size()) : "";
}

struct Gesture {
    std::string Name;
    float Length = 0;
    bool Loops = false, IsWork = false;
    std::map<std::string, Clip::Keys, std::less<>> Moves; // by joint

    ClipPointer MakeClip(const Joints& rests) const;
};

// Each clip moves every joint, so that none keeps something from the one before.
ClipPointer Gesture::MakeClip(const Joints& rests) const {
    auto clip = std::make_shared<Clip>(ClipName + Name, Length, Loops);
    // Gives a joint's keys, converted by value. The joint must be in rests, for the lookup isn't
    // checked; ReadJoints lets a gesture bring in no other names, and those used below are in
    // Rests from the start.
    auto follow = [&](const std::string& joint, auto value) {
        const float rest = rests.find(joint)->second;
        Clip::Keys keys = {{0, rest}};
        if (auto moves = Moves.find(joint); moves != Moves.end())
            keys = moves->second;
        // With a length of 2 and keys at 0.5 and 1.5 there are then keys at -1, 0, 0.5, 1.5, 2 and
        // 3. The equal pairs outside keep the joint still at both ends. A last key right at the
        // end stays the end pose.
        if (keys.front().first > 0) { // it comes from where the joint rests, and goes back there, at rest
            keys.insert(keys.begin(), {{-1, rest}, {0, rest}});
            if (keys.back().first < Length)
                keys.insert(keys.end(), {{Length, rest}, {Length + 1, rest}});
        } else if (Loops && keys.size() > 2 && keys.back().first == Length) { // it goes round smoothly
            // Copies, since inserting moves the keys. With a length of 2 and keys at 0, 0.5, 1.5
            // and 2, the one at 1.5 is repeated at -0.5 and the one at 0.5 at 2.5, so the curve
            // has the same neighbours on both sides of the seam.
            const auto last = keys[keys.size() - 2], first = keys[1];
            keys.insert(keys.begin(), {last.first - Length, last.second});
            keys.emplace_back(first.first + Length, first.second);
        }
        for (auto& [time, to] : keys)
            to = value(to);
        return keys;
    };
    auto same = [](float value) { return value; };
    auto inUnits = [](float value) { return value * Unit; };
    // Above feet that stay where they are the legs follow the hips.
    constexpr float thigh = 74;
    // Degrees by which a thigh of 74 must lean to make up for hips shifted aside: 37 gives
    // asin(0.5), 30 degrees. Shifts have to stay within 74 either way, as asin has no answer
    // beyond.
    auto slant = [](float aside) { return std::asin(aside / thigh) * 180 / Pi; };
    // Knees says how far the body sinks, and the thighs get shorter to match. Where Lift is
    // written too, it decides the height alone and Knees has no effect.
    const bool bends = Moves.contains("Knees") && !Moves.contains("Lift");
    clip->MoveX("Lift", follow("Hips", inUnits));
    clip->MoveY("Lift",
                bends ? follow("Knees", [](float low) { return -low * Unit; }) : follow("Lift", inUnits));
    clip->ScaleY("Torso", follow("Stretch", same));
    for (const char* joint : {"Torso", "Head", "ArmLeft", "ForearmLeft", "ArmRight", "ForearmRight"})
        clip->Turn(joint, follow(joint, same));
    for (const char* side : {"Left", "Right"})
        for (const char* part : {"Leg", "Shin"}) {
            const std::string joint = std::string(part) + side;
            // The thigh turns against the hips and the shin back by as much: at 30 degrees the leg
            // gets -30 and the shin 30, which keeps the shin as upright as it rested. A joint with
            // keys of its own doesn't follow.
            const float way = part[0] == 'L' ? -1.0f : 1.0f, rest = rests.find(joint)->second;
            clip->Turn(joint, Moves.contains(joint) ? follow(joint, same) : follow("Hips", [&](float aside) {
                           return rest + way * slant(aside);
                       }));
        }
    for (const Limb& limb : Limbs) {
        const bool asBoth = bends && std::string_view(limb.Middle).starts_with("Knee");
        // With Knees at 18.5 the body sinks by 0.185, the thighs shrink to 0.75 and the shins get
        // 1 / 0.75, which undoes the scale they inherit. The result must not reach 0, because of
        // that division.
        auto seen = [&](float value) { return asBoth ? 1 - value / thigh : value; };
        const std::string joint = asBoth ? "Knees" : limb.Middle;
        clip->ScaleY(limb.Upper, follow(joint, seen));
        // What hangs on it keeps its length.
        clip->ScaleY(limb.Lower, follow(joint, [&](float value) { return 1 / seen(value); }));
    }
    return clip;
}

// What assets/story/gestures.txt says.
struct Drawn {
    Clips Bodies, Faces, Speaking;
    std::map<std::string, Clips, std::less<>> Own; // bodies, by figure
    // Points at clips that Bodies owns. They stay valid when the whole Drawn is moved, because the
    // clips themselves don't move.
    std::vector<const Clip*> Work;
    std::vector<Mood> Moods;
    std::vector<std::string> Problems;

    // Figures wait for a second pass, since ReadFigure compares them with Bodies and starts from
    // the finished Rests. So a figure may stand above the gestures it does in its own way.
    explicit Drawn(const std::string& text) {
        const Outline all = Outline::Read(text);
        std::vector<Gesture> gestures;
        ReadEach(all.Below, "gestures.txt", Problems, [&](const Outline& line) {
            std::string word = line.FirstWord();
            if (word == "rests")
                ReadRests(line, Rests);
            else if (word == "face")
                Moods.push_back(ReadMood(line));
            else if (word != "figure")
                Add(gestures, ReadGesture(line));
        });
        for (const Gesture& gesture : gestures) {
            const ClipPointer& clip = Bodies[gesture.Name] = gesture.MakeClip(Rests);
            if (gesture.IsWork)
                Work.push_back(clip.get());
        }
        ReadEach(all.Below, "gestures.txt", Problems, [&](const Outline& line) {
            if (line.FirstWord() == "figure")
                ReadFigure(line, gestures);
        });
        for (const Mood& mood : Moods) {
            Faces.emplace(mood.Name, MakeFace(mood, false));
            Speaking.emplace(mood.Name, MakeFace(mood, true));
        }
        for (const Mood& mood : Moods)
            if (!mood.Settles.empty() && !Faces.count(mood.Settles))
                Problems.push_back(Format("gestures.txt: after \"{0}\" follows \"{1}\", which is no face",
                                          mood.Name, mood.Settles));
        // These the game asks for by itself.
        for (const char* name : {"waits", "talks", "walks", "approaches", "recedes", "cheers"})
            if (!Bodies.count(name))
                Problems.push_back(Format("gestures.txt: there is no gesture \"{0}\"", name));
        for (const char* name : {"calm", "happy"})
            if (!Faces.count(name))
                Problems.push_back(Format("gestures.txt: there is no face \"{0}\"", name));
    }

private:
    // Every figure has them. They hang at 0 when nobody moves them, if nothing else is said.
    Joints Rests = {{"Lift", 0.0f},      {"Hips", 0.0f},         {"Knees", 0.0f},    {"Stretch", 1.0f},
                    {"Torso", 0.0f},     {"Head", 0.0f},         {"ArmLeft", 0.0f},  {"ForearmLeft", 0.0f},
                    {"ArmRight", 0.0f},  {"ForearmRight", 0.0f}, {"LegLeft", 0.0f},  {"LegRight", 0.0f},
                    {"ShinLeft", 0.0f},  {"ShinRight", 0.0f},    {"KneeLeft", 1.0f}, {"KneeRight", 1.0f},
                    {"ElbowLeft", 1.0f}, {"ElbowRight", 1.0f}};

    template<class Read> void ReadJoints(const Outline& header, Read read) {
        ReadEach(header.Below, "gestures.txt", Problems, [&](const Outline& line) {
            if (!Rests.count(line.FirstWord()))
                throw Error(Format("nobody has a joint \"{0}\"", line.FirstWord()));
            read(line.FirstWord(), line.Rest());
        });
    }
    void ReadRests(const Outline& header, Joints& rests) {
        ReadJoints(header, [&](const std::string& joint, const std::string& value) {
            rests[joint] = ToNumber(value);
        });
    }

    Gesture ReadGesture(const Outline& header) {
        const std::string kind = header.FirstWord();
        if (kind != "gesture" && kind != "loop" && kind != "work")
            throw Error(Format("\"{0}\" means nothing here", kind));
        std::vector<std::string> words = Words(header.Rest());
        if (words.size() != 2 || ToNumber(words[1]) <= 0)
            throw Error("a gesture has a name and a length, like \"gesture waves 1.9\"");
        // "work saws 2" loops and counts as work, "loop saws 2" just loops, and "gesture saws 2"
        // ends after 2 seconds.
        Gesture gesture = {words[0], ToNumber(words[1]), kind != "gesture", kind == "work", {}};
        ReadJoints(header, [&](const std::string& joint, const std::string& text) {
            Clip::Keys keys = ToPoints(text);
            if (keys.front().first < 0 || keys.back().first > gesture.Length)
                throw Error(Format("{0} lasts from 0 to {1}", gesture.Name, gesture.Length));
            gesture.Moves[joint] = keys;
        });
        return gesture;
    }

    static void Add(std::vector<Gesture>& all, Gesture gesture) {
        if (std::any_of(all.begin(), all.end(), [&](const Gesture& one) { return one.Name == gesture.Name; }))
            throw Error(Format("there are two gestures \"{0}\"", gesture.Name));
        all.push_back(std::move(gesture));
    }

    // How one of them stands, and what they do in their own way.
    void ReadFigure(const Outline& header, const std::vector<Gesture>& everybodys) {
        // A copy, so that one figure's pose doesn't reach everybody. Clips are made after the last
        // line is read, so rests may also stand below a gesture.
        Joints rests = Rests;
        std::vector<Gesture> own;
        ReadEach(header.Below, "gestures.txt", Problems, [&](const Outline& line) {
            if (line.FirstWord() == "rests")
                return ReadRests(line, rests);
            Gesture gesture = ReadGesture(line);
            auto known = Bodies.find(gesture.Name);
            if (known == Bodies.end())
                throw Error(Format("nobody else \"{0}\"", gesture.Name));
            // A figure's version takes the place of everybody's, so it has to end when that one
            // does. Loops may differ in length, since they have no end to agree on.
            if (known->second->Loops() != gesture.Loops ||
                (!gesture.Loops && known->second->Length() != gesture.Length))
                throw Error(Format("{0} lasts as long as everybody's", gesture.Name));
            Add(own, std::move(gesture));
        });
        Clips& clips = Own[header.Rest()];
        for (const Gesture& gesture : own)
            clips[gesture.Name] = gesture.MakeClip(rests);
        for (const Gesture& gesture : everybodys) {
            // Who goes somewhere, or sits, has left the place where they leaned.
            const bool leaves = std::any_of(gesture.Moves.begin(), gesture.Moves.end(),
                                            [](const auto& move) { return IsLeg(move.first); });
            // The figure's own clips are in already, and emplace keeps them. The rest of
            // everybody's gestures are made anew on this figure's pose, or on everybody's where a
            // leg moves.
            clips.emplace(gesture.Name, gesture.MakeClip(leaves ? Rests : rests));
        }
    }

    // face amused Open, brows 7 -6, eyes 0.55, then happy
    Mood ReadMood(const Outline& line) {
        std::vector<std::string> parts = Parts(line.Rest());
        std::vector<std::string> names = Words(parts.empty() ? "" : parts[0]);
        if (names.size() != 2 || !Contains(Mouths, names[1]))
            throw Error(
                Format("a face has a name and a mouth: {0}", Join({Mouths.begin(), Mouths.end()}, ", ")));
        // The example above becomes name amused, mouth Open, Brows 0.07, Frown -6, Eyes 0.55 and
        // Settles happy.
        Mood mood = {names[0], names[1]};
        for (std::size_t i = 1; i < parts.size(); ++i) {
            // Without a blank, find gives npos, for which substr would throw; the size of the part
            // gives an empty rest instead.
            std::size_t blank = std::min(parts[i].find(' '), parts[i].size());
            std::string word = parts[i].substr(0, blank), rest = Trim(parts[i].substr(blank));
            if (word == "brows") {
                std::vector<float> brows = ToNumbers(rest, 2);
                mood.Brows = brows[0] * Unit, mood.Frown = brows[1];
            } else if (word == "eyes")
                mood.Eyes = ToNumber(rest);
            else if (word == "looks")
                mood.Look = ToNumber(rest) * Unit;
            else if (word == "then")
                mood.Settles = rest;
            else
                throw Error(Format("\"{0}\" means nothing for a face", word));
        }
        return mood;
    }
};

const Drawn& All() {
    // Read at the first call and kept until the program ends, so its problems are logged once and
    // changes to the file show after a restart.
    static const Drawn drawn = [] {
        Drawn read(Assets::TryRead("story/gestures.txt"));
        for (const std::string& problem : read.Problems)
            Log::Error("story/" + problem);
        return read;
    }();
    return drawn;
}

ClipPointer Find(const Clips& clips, std::string_view name) {
    auto found = clips.find(name);
    return found == clips.end() ? nullptr : found->second;
}

}

std::vector<std::string> Gestures::Names() {
    std::vector<std::string> names;
    for (const auto& [name, clip] : All().Bodies)
        names.push_back(name);
    return names;
}

ClipPointer Gestures::Body(std::string_view name) { return Find(All().Bodies, name); }
// Falls back on the clip it was given: for an unknown figure, for a face, and for none at all.
ClipPointer Gestures::Own(const std::string& figure, const ClipPointer& clip) {
    auto clips = All().Own.find(figure);
    ClipPointer own = clip && clips != All().Own.end() ? Find(clips->second, NameOf(*clip)) : nullptr;
    return own ? own : clip;
}

// Compares addresses, so a figure's own version from Own isn't recognised; ask with the clip that
// Body gives.
bool Gestures::IsWork(const Clip& clip) { return Contains(All().Work, &clip); }

ClipPointer Gestures::Face(std::string_view name) { return Find(All().Faces, name); }
ClipPointer Gestures::Speaking(std::string_view face) { return Find(All().Speaking, face); }

ClipPointer Gestures::Afterwards(const Clip& clip) {
    // Who dances goes on after each word, until they wait.
    for (const char* lasting : {"dances", "beams", "sits", "walks", "approaches", "recedes", "waits"})
        if (Body(lasting).get() == &clip)
            return Body(lasting);
    if (IsWork(clip))
        return Find(All().Bodies, NameOf(clip));
    // Both versions of a face lead to a silent one: after amused comes happy, and after a spoken
    // calm, if nothing follows it, calm again.
    for (const Mood& mood : All().Moods)
        if (Speaking(mood.Name).get() == &clip || Face(mood.Name).get() == &clip)
            return Face(mood.Settles.empty() ? mood.Name : mood.Settles);
    return nullptr;
}

std::vector<std::string> Gestures::Problems(const std::string& text) { return Drawn(text).Problems; }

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
