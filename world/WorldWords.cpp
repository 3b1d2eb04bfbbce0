/*
 * Teaches the scene reader the words for the house, the garden and its people, and checks that
 * book, world and scenes fit together. BringWorldIntoScenes hands over tables from a word to a
 * function; such a function adds a task to the scene, fills it from the words of the clause and
 * reports what it can't understand. Usually the task is added before the complaint, so the reading
 * goes on and one pass can find several mistakes. Ends is passed through to tell the reader where
 * a task joins the others. The last functions return lists of problems, empty when all is well.
 */
#include "base/Contains.h"
#include "base/Text.h"
#include "platform/Scenes.h"
#include "platform/Walking.h"
#include "player/StoryText.h"
#include "story/StoryBook.h"
#include "story/cutscene/SceneReader.h"
#include "story/people/Gestures.h"
#include "world/World.h"
#include "world/WorldTasks.h"
#include "world/objects/FixGroup.h"

#include <set>

namespace ORVO {

namespace {

using Ends = SceneReader::Ends;
using Clause = SceneReader::Clause;

// --- The house and its garden ---

void MoveCamera(SceneReader& reader, const Clause& clause, Ends& ends) {
    if (clause[1] == "free" || clause[1] == "held") {
        reader.Add<CameraUserControlTask>(ends).UserControlled = clause[1] == "free";
        return;
    }
    auto& focus = reader.Add<CameraFocusTask>(ends);
    if (clause[1] == "at")
        focus.FreePoint = reader.Place(clause, 2);
    else {
        // Only "on" or an unknown word gets this far. The list has all the words that may stand
        // here.
        reader.Expect(clause[1], {"on", "at", "free", "held"});
        focus.TargetName = reader.Spot(clause.From(2));
    }
    focus.TargetOffset.Y = reader.Option("above", 0);
    // An option that isn't written leaves the task's own value as it was, because that value is
    // passed as the default.
    focus.Distance = reader.Option("distance", focus.Distance);
    focus.Duration = reader.Option("in", focus.Duration);
}

using Action = WorldCharacterTask::WorldCharacterAction;

WorldCharacterTask& Lead(SceneReader& reader, Action action, Ends& ends) {
    auto& task = reader.Add<WorldCharacterTask>(ends);
    task.Action = action;
    // The name comes from the reader, so Person has to be set before this is called. The caller
    // fills in the rest through the reference.
    task.CharacterName = reader.Person;
    return task;
}

// Leaves the character open; Work, for one, sets the name itself.
StoryAnimationTask& Act(SceneReader& reader, Ends& ends) { return reader.Add<WorldAnimationTask>(ends); }

// "Tom digs happy with prop/spade". They are at it already when the curtain falls.
void Work(SceneReader& reader, const Clause& clause, FixTask& fix, Ends before) {
    // Must come before the calls of Lead below, which read it. Here the clause still begins with
    // the name.
    reader.Person = clause[0];
    if (!reader.Book.GetStoryCharacter(reader.Person))
        return reader.Complain(Format("\"{0}\" is nobody who could work there", clause[0]));
    // The face may be left out. In "Tom digs happy with prop/spade" the word "with" is number 3,
    // counted from 0; in "Tom digs with prop/spade" the second word is no face, and "with" is
    // looked for at 2.
    const ClipPointer does = Gestures::Body(clause[1]), looks = Gestures::Face(clause[2]);
    if (!does)
        return reader.Complain(Format("{0} can't do \"{1}\"", clause[0], clause[1]));
    Lead(reader, Action::Face, before).Beside = fix.FixGroupName;
    // The reference points into the vector and holds only until the next worker is added, so it
    // mustn't be kept beyond this call.
    FixTask::Worker& worker = fix.Workers.emplace_back(FixTask::Worker{reader.Person, does, ""});
    if (const std::size_t with = looks ? 3 : 2; with < clause.Words.size()) {
        reader.Expect(clause[with], {"with"});
        auto& take = Lead(reader, Action::AddProp, before);
        take.PropPrefab = reader.Prop(clause[with + 1]);
        // Prop and tool get the same name, so that the repair can refer to the thing in the
        // worker's hand.
        take.PropName = worker.Tool = clause[with + 1];
        take.Socket = FixTask::ToolHand;
    }
    StoryAnimationTask& act = Act(reader, before);
    act.CharacterName = reader.Person;
    act.BodyAnimationClip = does;
    act.FaceAnimationClip = looks;
    act.HoldTask = false;
}

// repair Fountain, Tom digs with prop/spade
void Repair(SceneReader& reader, const Clause& clause, Ends& ends) {
    // A copy, taken before the repair is added, because Add gets ends to change. The workers'
    // tasks start from here and not behind the repair; if the reader has ends for what happens
    // unseen, they are used instead.
    const Ends before = reader.Unseen.empty() ? ends : reader.Unseen;
    auto& fix = reader.Add<FixTask>(ends);
    const Resource repair = ReadRepair(clause.From(1));
    fix.FixGroupName = repair.ID;
    fix.FixLevel = repair.Amount;
    int steps = reader.Book.Places.Repairs.Get(fix.FixGroupName);
    // Steps count from 0: with 3 steps in the book, 0, 1 and 2 are good and 3 is refused.
    if (fix.FixLevel >= steps || fix.FixLevel < 0)
        reader.Complain(Format("book.txt knows no repair {0} of \"{1}\"", fix.FixLevel, fix.FixGroupName));
    // Clause 0 is the repair itself; those after it name one worker each.
    for (std::size_t i = 1; i < reader.Clauses().size(); ++i)
        Work(reader, reader.Clauses()[i], fix, before);
}

// unlock sign_gold of Sign
void Unlock(SceneReader& reader, const Clause& clause, Ends& ends) {
    auto& unlock = reader.Add<UnlockUpgradeTask>(ends);
    unlock.UnlockId = clause[1];
    reader.Expect(clause[2], {"of"});
    // Takes all the words that are left, so a name may contain spaces.
    unlock.UpgradeGroupName = clause.From(3);
    if (!Contains(reader.Book.Places.Looks, unlock.UpgradeGroupName))
        reader.Complain(Format("book.txt knows no looks of \"{0}\"", unlock.UpgradeGroupName));
}

void Switch(SceneReader& reader, const Clause& clause, Ends& ends) {
    auto& change = reader.Add<WorldTask>(ends);
    change.State = clause[0] == "show";
    change.TargetName = reader.Spot(clause.From(1));
}

// A place of the world, or what the scene has made.
std::string Thing(SceneReader& reader, const std::string& name) {
    // Made is filled while the scene is read, so a thing can be named only after the line that
    // makes it. Its name is taken as it stands; other names have to be spots of the world.
    return reader.Made.count(name) ? name : reader.Spot(name);
}

// trigger OnClick of cat
void Trigger(SceneReader& reader, const Clause& clause, Ends& ends) {
    auto& play = reader.Add<WorldTask>(ends);
    play.Action = WorldTask::WorldTaskAction::PlayAnimation;
    play.AnimationTrigger = clause[1];
    reader.Expect(clause[2], {"of"});
    play.TargetName = Thing(reader, clause.From(3));
}

// move Cart to 402 0 385, in 2s · move Cart by 0 1 0
void Move(SceneReader& reader, const Clause& clause, Ends& ends) {
    auto& move = reader.Add<TransformTask>(ends);
    std::size_t way = 1;
    // Names may have several words, so the end of the name is found by looking for "to" or "by";
    // neither can be part of it. In "move Lost Cup by 0 1 0" way becomes 3 and the name is words 1
    // and 2.
    while (way < clause.Words.size() && clause[way] != "to" && clause[way] != "by")
        ++way;
    // Three numbers must follow. This also catches a line without "to" or "by", where way has run
    // to the end.
    if (way + 3 >= clause.Words.size())
        return reader.Complain("where to?");
    move.TargetName = Thing(reader, clause.Between(1, way));
    move.Scope =
        clause[way] == "by" ? TransformTask::TransformScope::Offset : TransformTask::TransformScope::World;
    move.Position = reader.Place(clause, way + 1);
    move.TransformPosition = true;
    move.Duration = reader.Option("in", 1);
}

// make prop/cup as Lost Cup, at Bench
void Make(SceneReader& reader, const Clause& clause, Ends& ends) {
    auto& make = reader.Add<InstantiateTask>(ends);
    make.Prefab = reader.Prop(clause[1]);
    reader.Expect(clause[2], {"as"});
    make.Name = clause.From(3);
    reader.Made.insert(make.Name);
    // The place stands behind a comma and is therefore a clause of its own, not part of the name.
    for (const Clause& other : reader.Clauses())
        if (other[0] == "at")
            make.ParentName = Thing(reader, other.From(1));
    if (make.ParentName.empty())
        reader.Complain("where? \", at\" and a place is missing");
}

void Destroy(SceneReader& reader, const Clause& clause, Ends& ends) {
    reader.Add<DestroyTask>(ends).Name = Thing(reader, clause.From(1));
}

void Weather(SceneReader& reader, const Clause& clause, Ends& ends) {
    using Action = EnvironmentControlTask::WeatherControlTaskAction;
    auto& control = reader.Add<EnvironmentControlTask>(ends);
    const std::string& word = clause[1];
    bool known = true;
    if (clause[0] == "season") {
        // An unknown word still gives a task, here for summer, but known stays false and the
        // complaint below reports it. The same goes for the time of day.
        control.Season = word == "stormy" ? EnvironmentSeason::Stormy : EnvironmentSeason::Summer;
        known = word == "stormy" || word == "summer";
    } else if (clause[0] == "time") {
        control.Action = Action::ChangeTime;
        control.Time = word == "night" ? EnvironmentTime::Night : EnvironmentTime::Day;
        known = word == "night" || word == "day";
    } else {
        control.Action = Action::Thunder;
        // "thunder" may stand alone; the strength then stays as the task has it.
        control.ThunderStrength = word.empty() ? control.ThunderStrength : reader.Number(word);
        control.ThunderTime = reader.Option("in", control.ThunderTime);
    }
    if (!known)
        reader.Complain(Format("\"{0}\" is no {1}", word, clause[0]));
}

// home at 408 384, distance 36
void Home(SceneReader& reader, const Clause& clause, Ends& ends) {
    auto& home = reader.Add<HomeTask>(ends);
    reader.Expect(clause[1], {"at"});
    // Two numbers are given, for X and Z, and the height is 0: "home at 408 384" becomes 408, 0,
    // 384.
    home.Home.Place = {reader.Number(clause[2]), 0, reader.Number(clause[3])};
    home.Home.Distance = reader.Option("distance", home.Home.Distance);
}

// --- The game ---

void AskName(SceneReader& reader, const Clause& clause, Ends& ends) {
    reader.Add<NameInputTask>(ends);
    if (clause.From(1) != "name")
        reader.Complain("only the name can be asked");
}

void PlayLevel(SceneReader& reader, const Clause& clause, Ends& ends) {
    reader.Add<GameTask>(ends);
    if (clause.From(1) != "a level")
        reader.Complain("only a level can be played");
    reader.LeadsAway = true;
}

// --- People ---

// "goes to Gate" · "stands beside Gate" · "arrives at Gate", from beyond the picture
void Go(SceneReader& reader, const Clause& clause, Ends& ends) {
    reader.Expect(clause[1], {"to", "at", "beside"});
    auto& move = Lead(reader, clause[0] == "stands" ? Action::MoveCharacter : Action::WalkTo, ends);
    move.TargetName = reader.Spot(clause.From(2));
    // "stands beside Gate" gives Beside "Gate" and the target "Gate Side". The new target is put
    // together before the exchange, so it is still made from the plain name. MissingPlaces checks
    // that there is such a spot for the repairs.
    if (clause[1] == "beside")
        move.Beside = std::exchange(move.TargetName, move.TargetName + " Side");
    move.FromEdgeOfView = clause[0] == "arrives";
}

void Wear(SceneReader& reader, const Clause& clause, Ends& ends) {
    Lead(reader, Action::SetOutfit, ends).Outfit = reader.Outfit(clause[1]);
}

void Hold(SceneReader& reader, const Clause& clause, Ends& ends) {
    reader.Hold(Lead(reader, clause[0] == "takes" ? Action::AddProp : Action::RemoveProp, ends), clause);
}

void Say(SceneReader& reader, const std::string& term, float time, Ends& ends) {
    auto& message = reader.Add<WorldMessageTask>(ends);
    message.CharacterName = reader.Person;
    message.Message = term;
    message.Time = time;
}

}

std::vector<std::string> MissingPlaces(const StoryPlaces& places) {
    std::vector<std::string> problems;
    // The function below reads this to look up the line in the book, so it has to be set before
    // expect is called.
    std::string place; // "repairs Sign"
    auto expect = [&](bool found, const std::string& problem) {
        if (!found)
            problems.push_back(Format("book.txt:{0}: {1}", places.Lines.Get(place), problem));
    };
    for (const auto& [name, steps] : places.Repairs) {
        place = "repairs " + name;
        const FixGroup* repair = World::GetFixGroup(name);
        expect(repair, Format("../world has no repair \"{0}\"", name));
        // The steps can't be counted without the group, so its other checks are left out.
        if (!repair)
            continue;
        // The world may have more steps than the book asks for: 4 against 3 is fine, 2 against 3
        // is a problem.
        expect(int(repair->FixSteps.size()) >= steps,
               Format("../world has only {0} steps of \"{1}\"", int(repair->FixSteps.size()), name));
        const SceneObject* beside = Scenes::FindActive(name + " Side");
        Vec3 found;
        // Having the spot isn't enough: there must be walkable ground within 0.8 of it, or nobody
        // could get there.
        expect(beside && Ground::Nearest(beside->Position(), 0.8f, found),
               Format("nobody can stand beside \"{0}\" in ../world", name));
    }
    for (const std::string& name : places.Looks) {
        place = "looks " + name;
        expect(World::GetUpgradeGroup(name), Format("../world has no look \"{0}\"", name));
    }
    for (const std::string& name : places.Spots) {
        place = "spots " + name;
        expect(World::Instance->WorldTransform->FindBelow(name),
               Format("../world has no spot \"{0}\"", name));
    }
    return problems;
}

std::vector<std::string> ImpossibleSteps(const std::vector<const SceneText*>& scenes) {
    std::vector<std::string> problems;
    for (const SceneText* scene : scenes) {
        // The scene is put together as for playing but only looked at. It must live as long as its
        // tasks are read.
        const auto made = StoryBook::Instance().MakeScene(*scene);
        for (const auto& task : made->Tasks())
            if (const auto* change = dynamic_cast<const WorldTask*>(task.get()))
                if (std::string missing = change->WhatIsMissing(); !missing.empty())
                    problems.push_back(change->Where + ": " + missing);
    }
    return problems;
}

std::vector<std::string> NeverRepaired(const StoryPlaces& places,
                                       const std::vector<const SceneText*>& scenes) {
    // Pairs of name and step; a set, because several scenes may make the same repair.
    std::set<std::pair<std::string, int>> done;
    for (const SceneText* scene : scenes) {
        const auto made = StoryBook::Instance().MakeScene(*scene);
        for (const auto& task : made->Tasks())
            if (const auto* repair = dynamic_cast<const FixTask*>(task.get()))
                done.emplace(repair->FixGroupName, repair->FixLevel);
    }
    std::vector<std::string> problems;
    // If a fountain has 2 steps and the scenes repair only step 0, then step 1 is reported. With a
    // single step the number is left out of the message.
    for (const auto& [name, steps] : places.Repairs)
        for (int step = 0; step < steps; ++step)
            if (!done.contains({name, step}))
                problems.push_back(Format("book.txt:{0}: no scene says \"repair {1}{2}\"",
                                          places.Lines.Get("repairs " + name), name,
                                          steps > 1 ? " " + ToText(step) : ""));
    return problems;
}

void BringWorldIntoScenes() {
    // Replaces the whole table and has to run before scenes with these words are read. For people
    // the clause begins with the verb, as the name is already in reader.Person. Functions that
    // stand here for several words look at the first one again, so a new word may need a branch
    // there too.
    SceneReader::OfTheWorld() = {
        .Lines = {{"camera", MoveCamera},
                  {"repair", Repair},
                  {"unlock", Unlock},
                  {"show", Switch},
                  {"hide", Switch},
                  {"trigger", Trigger},
                  {"move", Move},
                  {"make", Make},
                  {"destroy", Destroy},
                  {"season", Weather},
                  {"time", Weather},
                  {"thunder", Weather},
                  {"home", Home},
                  {"ask", AskName},
                  {"play", PlayLevel}},
        .People = {{"goes", Go},
                   {"stands", Go},
                   {"arrives", Go},
                   {"wears", Wear},
                   {"takes", Hold},
                   {"drops", Hold}},
        .Act = Act,
        .Say = Say,
    };
}

}
