#pragma once

#include "platform/Math.h"
#include "story/cutscene/Scene.h"
#include "story/cutscene/Task.h"

#include <initializer_list>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace ORVO {

class StoryAnimationTask;
class StoryBook;
class Template;

// Turns the lines of a scene into its steps. What happens on the stage it knows itself; the words for what
// happens in the house and its garden are the world's.
class SceneReader {
public:
    using Ends = std::vector<Task*>; // what has to be done before the next step begins

    // The parts of a line between its commas, as words.
    struct Clause {
        std::vector<std::string> Words;
        mutable std::size_t Read = 0; // so many words have been asked for
        const std::string& operator[](std::size_t i) const;
        std::string From(std::size_t i) const;
        std::string Between(std::size_t i, std::size_t end) const;
    };

    // Makes the steps of a clause.
    using Word = void (*)(SceneReader& reader, const Clause& clause, Ends& ends);
    struct Vocabulary {
        std::map<std::string, Word> Lines;  // that begin with the word: "repair Sign"
        std::map<std::string, Word> People; // what they do behind the curtain: "Nora goes to Gate"
        StoryAnimationTask& (*Act)(SceneReader& reader, Ends& ends) = nullptr;
        void (*Say)(SceneReader& reader, const std::string& term, float time, Ends& ends) = nullptr;
    };
    static Vocabulary& OfTheWorld();

    const StoryBook& Book;
    std::string Person; // whose line it is
    Ends Unseen;        // what ends before the last curtain: what follows these, nobody sees beginning
    std::set<std::string> Made; // objects that the scene brings itself
    bool LeadsAway = false;     // into a level

    template<class T> T& Add(Ends& ends) {
        T& task = animation->Add<T>();
        Follow(task, ends);
        return task;
    }
    const std::vector<Clause>& Clauses() const { return clauses; } // of the line
    void Complain(const std::string& problem);
    void Expect(const std::string& word, std::initializer_list<std::string_view> known); // one of them
    float Number(const std::string& text);
    float Option(std::string_view word, float otherwise); // "in 2s", "distance 12" behind the first clause
    Vec3 Place(const Clause& clause, std::size_t first);
    const Template* Prop(const std::string& name);
    const std::string& Outfit(const std::string& name);
    std::string Spot(const std::string& name); // something of the world
    // "takes prop/hammer" · "takes prop/letter in left hand" · "drops prop/letter from left hand"
    template<class T> void Hold(T& task, const Clause& clause) {
        task.PropPrefab = Prop(clause[1]);
        task.PropName = clause[1];
        task.Socket = "right hand";
        if (clause.Words.size() < 3)
            return;
        Expect(clause[2], {"in", "from"});
        task.Socket = clause.From(3);
        Expect(task.Socket, {"left hand", "right hand"});
    }

protected:
    SceneReader(const StoryBook& book, const SceneText& scene, std::vector<std::string>& problems)
        : Book(book), scene(scene), problems(problems) {}

    const SceneText& scene;
    std::vector<std::string>& problems;
    std::shared_ptr<TaskAnimation> animation = std::make_shared<TaskAnimation>();
    int line = 0;
    std::vector<Clause> clauses;

private:
    void Follow(Task& task, Ends& ends);
};

}
