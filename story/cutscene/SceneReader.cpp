#include "base/Contains.h"
#include "base/Text.h"
#include "kit/audio/AudioAsset.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/Localisation.h"
#include "story/StoryBook.h"
#include "story/people/Figures.h"
#include "story/people/Gestures.h"
#include "world/WorldTasks.h"

#include <algorithm>
#include <map>
#include <set>

namespace ORVO {

namespace {

// "1.5s", "20"
bool ReadNumber(std::string text, float& number) {
    if (text.ends_with('s'))
        text.pop_back();
    char* end = nullptr;
    number = std::strtof(text.c_str(), &end);
    return !text.empty() && !*end;
}

// Reads the lines of one scene. It keeps track of who is on the stage and whether the curtain is up: behind
// the curtain people speak and act in the world.
class SceneReader {
public:
    SceneReader(const StoryBook& book, const SceneText& scene, std::vector<std::string>& problems)
        : book(book), scene(scene), problems(problems) {}

    std::shared_ptr<TaskAnimation> Read() {
        animation->Name = scene.Name;
        auto& beginning = animation->Add<WaitTask>();
        beginning.WaitTime = 0;
        Ends ends = {&beginning};
        ReadLines(scene.Lines, ends);
        if (curtainUp && !leadsAway)
            Complain("the curtain is still up at the end");
        return animation;
    }

private:
    using Ends = std::vector<Task*>; // what has to be done before the next step begins

    // The parts of a line between its commas, as words.
    struct Clause {
        std::vector<std::string> Words;
        const std::string& operator[](std::size_t i) const {
            static const std::string none;
            return i < Words.size() ? Words[i] : none;
        }
        std::string From(std::size_t i) const {
            return i < Words.size() ? Join({Words.begin() + long(i), Words.end()}, " ") : "";
        }
        std::string Between(std::size_t i, std::size_t end) const {
            return Join({Words.begin() + long(i), Words.begin() + long(end)}, " ");
        }
    };

    void Complain(const std::string& problem) {
        problems.push_back(Format("{0}:{1}: {2}: {3}", scene.File, line, scene.Name, problem));
    }

    // --- The order of things ---

    void ReadLines(const std::vector<Outline>& lines, Ends& ends) {
        Ends before = ends;
        for (const Outline& outline : lines) {
            bool together = outline.Text.starts_with("+ "); // begins with the line before
            if (!together)
                before = ends;
            Ends own = before;
            line = outline.Line;
            ReadLine(together ? outline.Text.substr(2) : outline.Text, own);
            ReadLines(outline.Below, own);
            if (!together)
                ends.clear();
            for (Task* last : own)
                if (!Contains(ends, last))
                    ends.push_back(last);
        }
    }

    template<class T> T& Add(Ends& ends) {
        T& task = animation->Add<T>();
        task.Where = Format("{0}:{1}", scene.File, line);
        for (Task* end : ends)
            end->AddChild(task);
        ends = {&task};
        return task;
    }

    void ReadLine(const std::string& text, Ends& ends) {
        std::size_t colon = text.find(": ");
        cue = colon == std::string::npos ? "" : Trim(text.substr(colon + 2));
        clauses.clear();
        for (const std::string& part : Parts(text.substr(0, colon)))
            clauses.push_back({Words(part)});
        if (clauses.empty())
            return Complain("nobody says this");
        std::string first = clauses[0][0];
        if (book.GetStoryCharacter(first))
            return ReadPerson(first, ends);
        static const std::map<std::string, void (SceneReader::*)(const Clause&, Ends&), std::less<>> verbs = {
            {"stage", &SceneReader::Stage},     {"curtain", &SceneReader::Curtain},
            {"balloon", &SceneReader::Balloon}, {"put", &SceneReader::Put},
            {"remove", &SceneReader::Remove},   {"picture", &SceneReader::Picture},
            {"sound", &SceneReader::Sound},     {"silence", &SceneReader::Sound},
            {"wait", &SceneReader::Wait},       {"camera", &SceneReader::Camera},
            {"repair", &SceneReader::Repair},   {"unlock", &SceneReader::Unlock},
            {"show", &SceneReader::Switch},     {"hide", &SceneReader::Switch},
            {"trigger", &SceneReader::Trigger}, {"move", &SceneReader::Move},
            {"make", &SceneReader::Make},       {"destroy", &SceneReader::Destroy},
            {"season", &SceneReader::Weather},  {"time", &SceneReader::Weather},
            {"thunder", &SceneReader::Weather}, {"ask", &SceneReader::AskName},
            {"play", &SceneReader::PlayLevel},  {"introduce", &SceneReader::Introduce},
        };
        auto verb = verbs.find(first);
        if (verb == verbs.end())
            return Complain(Format("\"{0}\" is nobody and nothing that a scene can do", first));
        (this->*verb->second)(clauses[0], ends);
    }

    // --- Small things ---

    std::string Term(const std::string& words) {
        std::string term = scene.Terms + TermOf(words);
        if (!Localisation::Has(term))
            Complain(Format("texts/en/story.txt lacks {0}", term));
        return term;
    }

    float Number(const std::string& text) {
        float number = 0;
        if (!ReadNumber(text, number))
            Complain(Format("\"{0}\" is no number", text));
        return number;
    }

    // "in 2s", "distance 12" among the clauses behind the first
    float Option(std::string_view word, float otherwise) {
        for (std::size_t i = 1; i < clauses.size(); ++i)
            if (clauses[i][0] == word)
                return Number(clauses[i][1]);
        return otherwise;
    }

    Vec3 Place(const Clause& clause, std::size_t first) {
        return {Number(clause[first]), Number(clause[first + 1]), Number(clause[first + 2])};
    }

    const Template* Prop(const std::string& name) {
        const Template* prop = Figures::Prop(name);
        if (!prop)
            Complain(Format("there is no thing and no picture \"{0}\"", name));
        return prop;
    }

    // Something of the world.
    std::string Spot(const std::string& name) {
        const StoryPlaces& places = book.Places;
        if (!Contains(places.Spots, name) && !Contains(places.Looks, name) && !places.Repairs.Contains(name))
            Complain(Format("book.txt knows no place \"{0}\"", name));
        return name;
    }

    StoryPopupCharacterSide Side(const std::string& word) {
        if (word == "right")
            return StoryPopupCharacterSide::Right;
        if (word == "middle")
            return StoryPopupCharacterSide::Center;
        if (word != "left")
            Complain(Format("\"{0}\" is no side of the stage", word));
        return StoryPopupCharacterSide::Left;
    }

    void NeedsStage(const char* what) {
        if (!curtainUp)
            Complain(Format("{0} needs a stage: the curtain is down", what));
    }

    // --- The stage ---

    void Stage(const Clause& clause, Ends& ends) {
        auto& open = Add<StoryPopupTask>(ends);
        open.SceneName = clause.From(1);
        if (std::none_of(book.Stages.begin(), book.Stages.end(),
                         [&](const StoryStage& stage) { return stage.Name == open.SceneName; }))
            Complain(Format("book.txt knows no stage \"{0}\"", open.SceneName));
        curtainUp = true;
    }

    void Curtain(const Clause&, Ends& ends) {
        NeedsStage("the end of a scene");
        Add<StoryPopupTask>(ends).Action = StoryPopupAction::ClosePopup;
        curtainUp = false;
        onStage.clear();
    }

    void Balloon(const Clause& clause, Ends& ends) {
        NeedsStage("the balloon");
        Add<StoryPopupTask>(ends).Action =
            clause[1] == "away" ? StoryPopupAction::HideBalloon : StoryPopupAction::ShowBalloon;
    }

    // put icon/gift middle 0 -100, size 2, in 0.5s
    void Put(const Clause& clause, Ends& ends) {
        NeedsStage("a thing");
        auto& put = Add<StoryPopupTask>(ends);
        put.Action = StoryPopupAction::AddObject;
        put.ObjectName = clause[1];
        put.ObjectPrefab = Prop(clause[1]);
        put.ObjectSide = Side(clause[2]);
        if (clause.Words.size() > 3)
            put.ObjectOffset = {Number(clause[3]), Number(clause[4]), 0};
        float size = 100 * Option("size", 1); // a picture's pixel is a canvas unit
        put.ObjectScale = {size, size, 1};
        put.ObjectDuration = Option("in", put.ObjectDuration);
        things.insert(clause[1]);
    }

    void Remove(const Clause& clause, Ends& ends) {
        auto& remove = Add<StoryPopupTask>(ends);
        remove.Action = StoryPopupAction::RemoveObject;
        remove.ObjectName = clause[1];
        remove.ObjectDuration = Option("in", remove.ObjectDuration);
        if (!things.erase(clause[1]))
            Complain(Format("there is no \"{0}\" on the stage", clause[1]));
    }

    // picture story/evening story/morning, in 0.5s, over 1s: the next day
    void Picture(const Clause& clause, Ends& ends) {
        auto& transition = Add<SceneTransitionTask>(ends);
        transition.FadeTime = Option("in", transition.FadeTime);
        if (clause[1] == "away") {
            transition.Action = SceneTransitionTask::Show::HideTransition;
            return;
        }
        for (std::size_t i : {1, 2})
            if (!clause[i].empty() && !Sprites::Find(clause[i]))
                Complain(Format("there is no picture \"{0}\"", clause[i]));
        transition.StartingSprite = Sprites::Find(clause[1]);
        transition.EndSprite = Sprites::Find(clause[2].empty() ? clause[1] : clause[2]);
        transition.CrossFadeTime = Option("over", transition.CrossFadeTime);
        if (!cue.empty())
            transition.Text = Term(cue);
    }

    void Sound(const Clause& clause, Ends& ends) {
        auto& sound = Add<SoundTask>(ends);
        sound.Action = clause[0] == "silence" ? SoundTask::Play::Stop : SoundTask::Play::Start;
        sound.SoundAsset = AudioAsset::Get(clause[1]);
        if (!sound.SoundAsset)
            Complain(Format("there is no sound \"{0}\"", clause[1]));
    }

    void Wait(const Clause& clause, Ends& ends) { Add<WaitTask>(ends).WaitTime = Number(clause[1]); }

    // --- The world ---

    void Camera(const Clause& clause, Ends& ends) {
        if (clause[1] == "free" || clause[1] == "held") {
            Add<CameraUserControlTask>(ends).UserControlled = clause[1] == "free";
            return;
        }
        auto& focus = Add<CameraFocusTask>(ends);
        if (clause[1] == "at")
            focus.FreePoint = Place(clause, 2);
        else
            focus.TargetName = Spot(clause.From(2));
        focus.TargetOffset.Y = Option("above", 0);
        focus.Distance = Option("distance", focus.Distance);
        focus.Duration = Option("in", focus.Duration);
    }

    void Repair(const Clause& clause, Ends& ends) {
        auto& fix = Add<FixTask>(ends);
        int steps = 0;
        std::size_t words = clause.Words.size();
        bool numbered = words > 2 && TryParseInt(clause.Words.back(), fix.FixLevel);
        fix.FixGroupName = numbered ? clause.Between(1, words - 1) : clause.From(1);
        steps = book.Places.Repairs.Get(fix.FixGroupName);
        if (fix.FixLevel >= steps || fix.FixLevel < 0)
            Complain(Format("book.txt knows no repair {0} of \"{1}\"", fix.FixLevel, fix.FixGroupName));
    }

    // unlock sign_gold of Sign
    void Unlock(const Clause& clause, Ends& ends) {
        auto& unlock = Add<UnlockUpgradeTask>(ends);
        unlock.UnlockId = clause[1];
        unlock.UpgradeGroupName = clause.From(3);
        if (!Contains(book.Places.Looks, unlock.UpgradeGroupName))
            Complain(Format("book.txt knows no looks of \"{0}\"", unlock.UpgradeGroupName));
    }

    void Switch(const Clause& clause, Ends& ends) {
        auto& change = Add<WorldTask>(ends);
        change.State = clause[0] == "show";
        change.TargetName = Spot(clause.From(1));
    }

    // trigger Open of Gate
    void Trigger(const Clause& clause, Ends& ends) {
        auto& play = Add<WorldTask>(ends);
        play.Action = WorldTask::WorldTaskAction::PlayAnimation;
        play.AnimationTrigger = clause[1];
        play.TargetName = Spot(clause.From(3));
    }

    // move Cart to 402 0 385, in 2s · move Cart by 0 1 0
    void Move(const Clause& clause, Ends& ends) {
        auto& move = Add<TransformTask>(ends);
        std::size_t way = 1;
        while (way < clause.Words.size() && clause[way] != "to" && clause[way] != "by")
            ++way;
        if (way + 3 >= clause.Words.size())
            return Complain("where to?");
        move.TargetName = Spot(clause.Between(1, way));
        move.Scope = clause[way] == "by" ? TransformTask::TransformScope::Offset
                                         : TransformTask::TransformScope::World;
        move.Position = Place(clause, way + 1);
        move.TransformPosition = true;
        move.Duration = Option("in", 1);
    }

    // make prefab as Name
    void Make(const Clause& clause, Ends& ends) {
        auto& make = Add<InstantiateTask>(ends);
        make.Prefab = Prop(clause[1]);
        make.Name = clause.From(3);
        made.insert(make.Name);
    }

    void Destroy(const Clause& clause, Ends& ends) {
        std::string name = clause.From(1);
        Add<DestroyTask>(ends).Name = made.count(name) ? name : Spot(name);
    }

    void Weather(const Clause& clause, Ends& ends) {
        using Action = EnvironmentControlTask::WeatherControlTaskAction;
        auto& control = Add<EnvironmentControlTask>(ends);
        const std::string& word = clause[1];
        bool known = true;
        if (clause[0] == "season") {
            control.Season = word == "stormy" ? EnvironmentSeason::Stormy : EnvironmentSeason::Summer;
            known = word == "stormy" || word == "summer";
        } else if (clause[0] == "time") {
            control.Action = Action::ChangeTime;
            control.Time = word == "night" ? EnvironmentTime::Night : EnvironmentTime::Day;
            known = word == "night" || word == "day";
        } else {
            control.Action = Action::Thunder;
            control.ThunderStrength = word.empty() ? control.ThunderStrength : Number(word);
            control.ThunderTime = Option("in", control.ThunderTime);
        }
        if (!known)
            Complain(Format("\"{0}\" is no {1}", word, clause[0]));
    }

    // --- The game ---

    void AskName(const Clause&, Ends& ends) { Add<NameInputTask>(ends); }

    void PlayLevel(const Clause&, Ends& ends) {
        Add<GameTask>(ends);
        leadsAway = true;
    }

    void Introduce(const Clause& clause, Ends& ends) {
        auto& introduce = Add<IntroduceStoryTask>(ends);
        for (const auto& chapter : book.Chapters)
            for (const auto& task : chapter->StoryTasks)
                if (task->Name == clause.From(1))
                    introduce.StoryTaskId = task->UniqueId;
        if (!introduce.StoryTaskId)
            Complain(Format("there is no task \"{0}\"", clause.From(1)));
    }

    // --- People ---

    void ReadPerson(const std::string& name, Ends& ends) {
        ClipPointer body;
        std::string face;
        float time = 0;
        clauses[0].Words.erase(clauses[0].Words.begin());
        for (const Clause& clause : clauses) {
            const std::string& word = clause[0];
            if (word.empty())
                continue;
            if (ClipPointer gesture = Gestures::Body(word))
                body = gesture;
            else if (Gestures::Face(word))
                face = word;
            else if (word.ends_with('s') && ReadNumber(word, time))
                continue;
            else if (!Move(name, clause, ends))
                Complain(Format("{0} can't do \"{1}\"", name, clause.From(0)));
        }
        if (curtainUp && !onStage.count(name) && (body || !face.empty() || !cue.empty()))
            Complain(name + " isn't on the stage");
        Act(name, body, face, ends);
        if (!cue.empty())
            Say(name, time, ends);
    }

    void Act(const std::string& name, ClipPointer body, const std::string& face, Ends& ends) {
        bool speaks = !cue.empty();
        std::string& mood = moods.try_emplace(name, "calm").first->second;
        if (!face.empty())
            mood = face;
        if (!body && face.empty() && !speaks)
            return;
        auto& act = curtainUp ? Add<StoryAnimationTask>(ends) : Add<WorldAnimationTask>(ends);
        act.CharacterName = name;
        act.BodyAnimationClip = body || !speaks ? body : Gestures::Body("talks");
        act.FaceAnimationClip = speaks         ? Gestures::Speaking(mood)
                                : face.empty() ? nullptr
                                               : Gestures::Face(mood);
        act.HoldTask = !speaks && body && !body->Loops();
    }

    void Say(const std::string& name, float time, Ends& ends) {
        if (curtainUp) {
            auto& message = Add<StoryMessageTask>(ends);
            message.CharacterName = name;
            message.Message = Term(cue);
            message.Time = time;
            return;
        }
        auto& message = Add<WorldMessageTask>(ends);
        message.CharacterName = name;
        message.Message = Term(cue);
        message.Time = time;
        if (Localisation::Raw(message.Message).find("{[PLAYER]}") != std::string::npos)
            Complain("a line with the player's name is only shown on the stage");
    }

    bool Move(const std::string& name, const Clause& clause, Ends& ends) {
        return curtainUp ? MoveOnStage(name, clause, ends) : MoveInWorld(name, clause, ends);
    }

    // "takes prop/hammer" · "takes prop/letter in left hand" · "drops prop/letter from left hand"
    template<class T> void Hold(T& task, const Clause& clause) {
        task.PropPrefab = Prop(clause[1]);
        task.PropName = clause[1];
        task.Socket = clause.Words.size() > 3 ? clause.From(3) : "right hand";
    }

    bool MoveOnStage(const std::string& name, const Clause& clause, Ends& ends) {
        const std::string& word = clause[0];
        auto add = [&](StoryCharacterAction action) -> StoryCharacterTask& {
            auto& added = Add<StoryCharacterTask>(ends);
            added.Action = action;
            added.CharacterName = name;
            return added;
        };
        if (word == "enters") {
            auto& enter = add(StoryCharacterAction::AddCharacter);
            enter.Side = Side(clause[1]);
            if (enter.Side == StoryPopupCharacterSide::Center)
                enter.Offset.X = 0;
            if (clause[2] == "from" && clause[3] == "right")
                enter.EntranceSide = StoryPopupCharacterEntranceSide::Right;
            for (const Clause& other : clauses)
                if (other[0] == "wears")
                    enter.Outfit = other[1];
            onStage.insert(name);
            return true;
        }
        if (word == "wears")
            return true; // with "enters"
        if (!onStage.count(name))
            Complain(name + " isn't on the stage");
        if (word == "leaves") {
            auto& leave = add(StoryCharacterAction::RemoveCharacter);
            if (!clause[1].empty()) {
                leave.RemoveCustomSide = true;
                leave.Side = Side(clause[1]);
            }
            onStage.erase(name);
        } else if (word == "goes")
            add(StoryCharacterAction::MoveCharacter).Offset.X = Number(clause[2]);
        else if (word == "takes" || word == "drops")
            Hold(add(word == "takes" ? StoryCharacterAction::AddProp : StoryCharacterAction::RemoveProp),
                 clause);
        else
            return false;
        return true;
    }

    // "goes to Gate" · "stands beside Gate" · "arrives at Gate", from beyond the picture
    bool MoveInWorld(const std::string& name, const Clause& clause, Ends& ends) {
        using Action = WorldCharacterTask::WorldCharacterAction;
        const std::string& word = clause[0];
        auto add = [&](Action action) -> WorldCharacterTask& {
            auto& added = Add<WorldCharacterTask>(ends);
            added.Action = action;
            added.CharacterName = name;
            return added;
        };
        if (word == "goes" || word == "stands" || word == "arrives") {
            auto& move = add(word == "stands" ? Action::MoveCharacter : Action::WalkTo);
            move.TargetName = Spot(clause.From(2)) + (clause[1] == "beside" ? " Side" : "");
            move.FromEdgeOfView = word == "arrives";
        } else if (word == "wears")
            add(Action::SetOutfit).Outfit = clause[1];
        else if (word == "takes" || word == "drops")
            Hold(add(word == "takes" ? Action::AddProp : Action::RemoveProp), clause);
        else
            return false;
        return true;
    }

    const StoryBook& book;
    const SceneText& scene;
    std::vector<std::string>& problems;
    std::shared_ptr<TaskAnimation> animation = std::make_shared<TaskAnimation>();

    int line = 0;
    std::vector<Clause> clauses;
    std::string cue; // what is said, as a key of the text tables

    bool curtainUp = false;
    bool leadsAway = false; // into a level
    std::set<std::string> onStage, things, made;
    std::map<std::string, std::string> moods;
};

}

std::shared_ptr<TaskAnimation> StoryBook::MakeScene(const SceneText& scene,
                                                    std::vector<std::string>* problems) const {
    std::vector<std::string> found;
    auto animation = SceneReader(*this, scene, problems ? *problems : found).Read();
    for (const std::string& problem : found)
        Log::Error("story/" + problem);
    return animation;
}

}
