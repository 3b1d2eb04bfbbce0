/*
 * Turns the layout's lines about animals and people into components on scene objects, and notes a
 * bad line as a problem so that reading can go on. A figure is read first and kept by name;
 * animals, hens, mice and hives are then built from such a drawing. People get places to appear,
 * places to act and habits, and their habits and remarks pass through shared readers. Checks on
 * repairs and looks wait in the list of later work, since the thing a remark names may be read
 * afterwards.
 */
#include "base/Error.h"
#include "base/Text.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "platform/Walking.h"
#include "story/StoryBook.h"
#include "story/people/Figures.h"
#include "story/people/Gestures.h"
#include "world/World.h"
#include "world/animals/Animals.h"
#include "world/objects/UpgradeGroup.h"
#include "world/people/WorldAnimationSocket.h"
#include "world/people/WorldCharacterController.h"
#include "world/scene/WorldLayout.h"

#include <algorithm>
#include <cmath>

// Who lives in the world.

namespace ORVO {

// --- Animals ---

void WorldLayout::AddFigure(Line& line) {
    float stride = line.Number("stride", 0);
    std::string shadow;
    line.Take("casts", &shadow);
    // The count is a mark: if it has grown by the end, something about this figure was wrong.
    const std::size_t before = Problems.size();
    std::set<std::string> joints = {"sound"}; // belongs to none
    // Joints are gathered before a move is looked at, so a move may stand above the joints it
    // uses.
    for (const Outline& below : line.Source->Below)
        if (!AnimalDrawing::IsMove(below))
            joints.merge(Figures::CheckJoint(below, file, Problems));
    try {
        AnimalDrawing drawing = AnimalDrawing::Read(*line.Source, stride, shadow);
        // A track begins with its joint, except that "shows beak" names it after the first word;
        // both are looked up as plain joint names.
        for (const Outline& move : line.Source->Below)
            if (AnimalDrawing::IsMove(move))
                for (const Outline& track : move.Below)
                    if (const std::string joint =
                            track.FirstWord() == "shows" ? track.Rest() : track.FirstWord();
                        !joints.contains(joint))
                        Complain(track, Format("the figure has no joint \"{0}\"", joint));
        // A figure with a new problem is not kept, so AddFigureOf will also report whoever asks
        // for it.
        if (Problems.size() == before)
            animals.Set(line.Name, std::move(drawing));
    } catch (const Error& error) {
        Complain(*line.Source, error.what());
    }
}

// The drawing is looked up at once, so AddFigure must have read it before. When this returns null
// the problem is already noted and the caller only has to give up.
AnimalFigure* WorldLayout::AddFigureOf(const std::string& animal, Line& line, SceneObject& object) {
    if (const AnimalDrawing* drawing = animals.Find(animal))
        return &AnimalFigure::Build(object, *drawing);
    Complain(*line.Source, Format("there is no figure \"{0}\"", animal));
    return nullptr;
}

void WorldLayout::AddAnimal(Line& line, SceneObject& object) {
    AnimalFigure* figure = AddFigureOf(line.Name, line, object);
    if (!figure)
        return;
    auto& walker = object.Add<Walker>();
    walker.Speed = line.Number("speed", 1);
    auto& animal = object.Add<Animal>();
    animal.NavMeshAgent = walker;
    animal.Figure = *figure;
    animal.Speed = walker.Speed;
    // The drawing goes along so that each place can check its actions against it. Find succeeds
    // here, since AddFigureOf has just found the same name.
    for (const Outline& below : line.Source->Below)
        AddAnimalArea(below, animal, *animals.Find(line.Name));
}

void WorldLayout::AddHen(Line& line, SceneObject& object) {
    if (!AddFigureOf(line.Name, line, object))
        return;
    auto& walker = object.Add<Walker>();
    walker.Speed = line.Number("speed", 1);
    object.Add<Chicken>().NavMeshAgent = walker;
}

void WorldLayout::AddMouse(Line& line, SceneObject& object) {
    // The mice share one drawing, so the line's name is free to be a number: "3" gives Id 3.
    AnimalFigure* figure = AddFigureOf("mouse", line, object);
    if (!figure)
        return;
    auto& mouse = object.Add<Mouse>();
    mouse.Id = int(line.Real(line.Name));
    mouse.Figure = *figure;
    // The list of mice sits on the world and is made with the first mouse; later ones join it.
    auto* all = world.WorldTransform->Get<Mice>();
    (all ? *all : world.WorldTransform->Add<Mice>()).All.push_back(mouse);
    MakeTouchable(object);
}

void WorldLayout::AddHive(Line& line, SceneObject& object) {
    AnimalFigure* figure = AddFigureOf("hive", line, object);
    if (!figure)
        return;
    object.Add<ClickableBeeHive>().Figure = *figure;
    MakeTouchable(object);
}

// "likes 399 381, within 2, stays 20 40, pauses 1 4", and below it what the animal does there.
void WorldLayout::AddAnimalArea(const Outline& outline, Animal& animal, const AnimalDrawing& drawing) {
    Line line(outline);
    // The place hangs on the world and not on the animal, or it would move along whenever the
    // animal walks.
    auto& area = world.WorldTransform->AddChild<AnimalArea>(animal.Object().Name + " Place");
    const std::optional<Vec2> at = ReadPair(line.Name);
    if (line.Kind != "likes" || !at)
        return Complain(outline, "an animal likes a place, like \"likes 399 381\"");
    // The two numbers lie on the ground as X and Z: "likes 399 381" puts the place at 399, 0, 381.
    area.Object().SetPosition({at->X, 0, at->Y});
    area.Object().SetRotation(Quat::Euler({0, line.Number("looks", 90), 0}));
    area.Range = line.Number("within", 0);
    line.Pair("stays", area.MinAreaTime, area.MaxAreaTime);
    line.Pair("pauses", area.MinIdleTime, area.MaxIdleTime);
    CheckOptions(line);
    // "sits 5 9" becomes a trigger "sits" with 5 and 9, provided the drawing does that. A line
    // that fails is left out, and the place keeps its other triggers.
    for (const Outline& below : outline.Below) {
        const std::optional<Vec2> lasts = ReadPair(below.Rest());
        if (!drawing.Does(below.FirstWord()) || !lasts)
            Complain(below, "it does something for so many seconds, like \"sits 5 9\"");
        else
            area.Triggers.push_back({below.FirstWord(), lasts->X, lasts->Y});
    }
    animal.Areas.push_back(area);
}

// --- People ---

void WorldLayout::ExpectPerson(const Outline& outline, const std::string& name) {
    // This only notes the problem. Callers carry on with the unknown name, so one reading can
    // bring up further problems.
    if (!StoryBook::Instance().GetStoryCharacter(name))
        Complain(outline, Format("story/book.txt knows no \"{0}\"", name));
}

void WorldLayout::AddSpawn(Line& line, SceneObject& object) {
    auto& spawn = object.Add<WorldCharacterSpawn>();
    spawn.WorksInView = line.Take("door");
    if (std::string people; line.Take("for", &people))
        spawn.CharacterList = Words(people);
    for (const std::string& name : spawn.CharacterList)
        ExpectPerson(*line.Source, name);
}

void WorldLayout::AddSocket(Line& line, SceneObject& object) {
    auto& socket = object.Add<WorldAnimationSocket>();
    socket.Range = line.Number("within", 0);
    socket.CooldownTime = line.Number("rests", 10);
    line.Pair("seat", socket.Seat.Height, socket.Seat.Behind);
    object.SetLocalRotation(Quat::Euler({0, line.Number("looks", 180), 0}));
    for (const Outline& below : line.Source->Below) {
        WorldAnimationSocket::Served served;
        served.CharacterName = below.FirstWord();
        ExpectPerson(below, served.CharacterName);
        // A person may have several lines under one socket. They share one entry, found by name,
        // so a second habit of tom joins his first.
        auto known =
            std::find_if(socket.CharactersList.begin(), socket.CharactersList.end(),
                         [&](const auto& other) { return other.CharacterName == served.CharacterName; });
        // Inserting can move the entries and leave the old iterator invalid, so known is taken
        // from what insert returns.
        if (known == socket.CharactersList.end())
            known = socket.CharactersList.insert(known, served);
        // The bare word "plays" makes a scene from the lines below it, and a second one for the
        // same person replaces the first. Otherwise "tom waters happy, lasts 6 12" reaches
        // ReadHabit as "waters happy, lasts 6 12".
        if (below.Rest() == "plays") {
            known->Scene = {object.Name + " " + served.CharacterName, "WORLD/SPEECH/", file, below.Below};
            StoryBook::Instance().MakeScene(known->Scene, &Problems);
        } else
            ReadHabit(below, known->Animations, below.Rest());
    }
}

void WorldLayout::AddPerson(Line& line) {
    // The controller has to be in place above the world before people are read, because its habits
    // are filled in directly.
    auto& people = *world.WorldTransform->GetInParents<WorldCharacterController>();
    ExpectPerson(*line.Source, line.Name);
    auto& habits = people.CharacterHabits[line.Name];
    std::vector<SpeechLine> remarks; // made whatever they do
    for (const Outline& below : line.Source->Below)
        if (below.FirstWord() == "begins" || below.FirstWord() == "does")
            ReadHabit(below, below.FirstWord() == "begins" ? habits.Start : habits.Anywhere, below.Rest());
        else if (below.FirstWord() == "says")
            remarks.push_back(ReadRemark(below));
        else
            Complain(below, "people do something, begin with it, or say something");
    // Done after the last line, so a remark reaches habits above and below it. With one "begins",
    // two "does" and one "says", all three habits get that remark after their own.
    for (WorldCharacterAnimations* some : {&habits.Start, &habits.Anywhere})
        for (WorldCharacterAnimationSet& set : some->Animations)
            set.SpeechLines.insert(set.SpeechLines.end(), remarks.begin(), remarks.end());
}

// "says tom ducks, after Pond": once that is repaired. "says edda roof, with Roof 2": while it looks like
// that.
SpeechLine WorldLayout::ReadRemark(const Outline& outline) {
    Line line(outline);
    SpeechLine remark = {"WORLD/SPEECH/" + TermOf(line.Name)};
    if (!Localisation::Has(remark.Term))
        Complain(outline, Format("there is no text {0}", remark.Term));
    const bool isLook = line.Take("with", &remark.About);
    if (isLook) {
        // "Roof 2" is cut at its last space into the name Roof and Look 1, as looks count from 1
        // in the text and from 0 in the code. Without a space Look is -1 and the whole text stays
        // the name, which is then sought among the repairs.
        std::size_t last = remark.About.rfind(' ');
        remark.Look = last == std::string::npos ? -1 : int(ParseReal(remark.About.substr(last))) - 1;
        remark.About = remark.About.substr(0, last);
    }
    // "after" is taken only when there is no "with". The remark is copied into the check, but the
    // outline is held by reference and has to live until the check has run.
    if (isLook || line.Take("after", &remark.About))
        later.push_back([this, &outline, remark, in = file] {
            // Look 1 needs a group with at least two choices. The last test asks for a Look below
            // 0 so that a repair of the same name cannot stand in for a missing look.
            const UpgradeGroup* look = remark.Look >= 0 ? World::GetUpgradeGroup(remark.About) : nullptr;
            if (look ? remark.Look < int(look->UpgradeChoices.size())
                     : remark.Look < 0 && World::GetFixGroup(remark.About))
                return;
            // Another file may be current by the time this runs, so the one the remark came from
            // is put back for the complaint.
            file = in;
            Complain(outline, Format("there is nothing like \"{0}\" to speak of", remark.About));
        });
    CheckOptions(line);
    return remark;
}

// "waters happy, lasts 6 12, holds prop/watering-can"
void WorldLayout::ReadHabit(const Outline& outline, WorldCharacterAnimations& habits,
                            const std::string& text) {
    WorldCharacterAnimationSet& set = habits.Animations.emplace_back();
    // Takes a body and then a face. Any other number of words leaves the clips unset, which ends
    // in the same complaint as an unknown gesture.
    auto clips = [&](const Outline& where, const std::string& words) {
        std::vector<std::string> both = Words(words);
        WorldCharacterAnimationSet::Clips read;
        if (both.size() == 2)
            read = {Gestures::Body(both[0]), Gestures::Face(both[1])};
        if (!read.Complete())
            Complain(where, Format("\"{0}\" is no gesture with a face, like \"waves happy\"", words));
        return read;
    };
    Line line(outline);
    // The gestures stand before the first comma: "waters happy, lasts 6 12" gives "waters" and
    // "happy". Without a comma find returns npos and the whole text is used.
    set.Main = clips(outline, text.substr(0, text.find(',')));
    line.Pair("lasts", set.MinDuration, set.MaxDuration);
    // Reaching the draw is enough, so the last habit would never have its turn with a weight of 1.
    constexpr int fine = 10;
    // Weights become whole tenths: 1 gives 10, and 0.25 gives 3, because lround takes 2.5 away
    // from zero.
    set.Weight = int(std::lround(line.Number("weight", 1) * fine));
    set.FaceCamera = !line.Take("anyhow");
    std::string prop;
    if (line.Take("holds", &prop)) {
        // "right hand" has to be one of the socket names that Figures gives to its joints, or the
        // prop has no joint to match.
        set.Props.push_back({"right hand", Figures::Prop(prop)});
        if (!set.Props.back().Prefab)
            Complain(outline, Format("there is no \"{0}\" to hold", prop));
    }
    // "first" and "then" hold one pair of clips each, so a repeat replaces the earlier one, while
    // each "says" adds a remark.
    for (const Outline& below : outline.Below) {
        std::string word = below.FirstWord();
        if (word == "first")
            set.Intro = clips(below, below.Rest());
        else if (word == "then")
            set.Outro = clips(below, below.Rest());
        else if (word == "says")
            set.SpeechLines.push_back(ReadRemark(below));
        else
            Complain(below, Format("\"{0}\" is nothing that people do", word));
    }
    CheckOptions(line);
}

}
