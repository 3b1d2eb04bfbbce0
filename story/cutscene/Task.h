#pragma once

#include "platform/Ref.h"

#include <memory>
#include <string>
#include <vector>

namespace ORVO {

// One step of a cutscene: somebody enters, says a line, the camera moves. It starts when all steps that lead
// to it are done. It may be done at once; else it is asked in every frame, or waits until somebody outside
// says `FinishTask`, as the player does by a tap. A step that fails is logged and counts as done, so that the
// scene goes on.
class Task : public Tracked {
public:
    // --- What kinds of steps do ---
    virtual bool OnStart() { return false; } // true: done already
    virtual bool OnUpdate() { return false; }
    virtual void OnFinish() {}
    virtual void OnSkip() {}   // shows at once how things are afterwards; it may have been started or not
    virtual void OnCancel() {} // it was under way
    virtual bool CanSkip() const { return true; }
    virtual void Foretell() {} // enters into the player's records what it is going to change in the house

    // What the player mustn't miss is theirs, though the step may still go on.
    virtual bool HasBrought() const { return finished; }

    // --- The graph ---
    Task& AddChild(Task& child); // returns the child
    bool AllParentsFinished() const;

    // --- Playing ---
    void StartTask(); // nothing when it has been started, or when a step before it isn't done
    void FinishTask();
    void SkipTask();
    void CancelTask();
    void UpdateTask(int cycle); // a finished step hands it on; each is asked once in a cycle
    void ResetTask();
    bool IsFinished() const { return finished; }
    bool IsActive() const { return started && !finished; }
    // Those under way, from here on.
    void GetActiveTasks(std::vector<Task*>& active);

    std::string Where; // "chapter-1.txt:42", for the log

private:
    friend class TaskAnimation;
    void StartChildren();
    template<class Look> static void Walk(Task& from, Look look);

    std::vector<Task*> children, parents;
    bool started = false;
    bool finished = false;
    int lastUpdateCycle = 0;
    unsigned visit = 0; // the last walk through a graph that came by
    static unsigned walks;
};

// A cutscene: its steps, and the one that it begins with.
class TaskAnimation {
public:
    std::string Name;
    Task* RootTask = nullptr; // none: it ends as soon as it begins

    // The first one added becomes the root.
    template<class T> T& Add(std::unique_ptr<T> task) {
        T& added = *task;
        if (!RootTask)
            RootTask = &added;
        tasks.push_back(std::move(task));
        return added;
    }
    template<class T> T& Add() { return Add(std::make_unique<T>()); }
    const std::vector<std::unique_ptr<Task>>& Tasks() const { return tasks; }

    void ResetTasks();
    bool IsFinished() const;
    // Goes on to the next step that the player must not miss, and starts it with all that is ready by then.
    void Skip(bool force);

private:
    std::vector<std::unique_ptr<Task>> tasks;
};

}
