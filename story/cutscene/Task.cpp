/*
 * Plays a graph of steps. A step that finishes starts its children, and a child begins only when
 * the last of its parents is done. UpdateTask goes in at the root and is handed down through
 * finished steps to those under way. Walks through the graph mark the steps with one shared
 * counter, so a step with two parents is looked at once, and no marks have to be cleared between
 * walks.
 */
#include "story/cutscene/Task.h"

#include "base/Contains.h"
#include "platform/Signal.h"

#include <algorithm>
#include <utility>

namespace ORVO {

unsigned Task::walks = 0;

Task& Task::AddChild(Task& child) {
    if (!Contains(children, &child)) {
        children.push_back(&child);
        child.parents.push_back(this);
    }
    return child;
}

bool Task::AllParentsFinished() const {
    // True without parents, so the root can start.
    return std::all_of(parents.begin(), parents.end(), [](const Task* parent) { return parent->finished; });
}

// Calls `look` with each step from one on, once, and goes on below it when that says true.
template<class Look> void Task::Walk(Task& from, Look look) {
    // Counted up before the first look: a new step has 0 as its mark and would else pass for
    // visited.
    ++walks;
    std::vector<Task*> open = {&from};
    while (!open.empty()) {
        Task& task = *open.back();
        open.pop_back();
        if (std::exchange(task.visit, walks) != walks && look(task))
            open.insert(open.end(), task.children.rbegin(), task.children.rend());
    }
}

void Task::StartTask() {
    if (started || !AllParentsFinished())
        return;
    started = true;
    bool done = false;
    if (!Guarded(Where.c_str(), [&] { done = OnStart(); }) || done)
        FinishTask();
}

void Task::FinishTask() {
    if (finished)
        return;
    // Set before the children are started, since each of them asks AllParentsFinished. It also
    // ends a second call that comes out of OnFinish.
    finished = true;
    Guarded(Where.c_str(), [&] { OnFinish(); });
    StartChildren();
}

void Task::StartChildren() {
    for (Task* child : children)
        child->StartTask();
}

void Task::UpdateTask(int cycle) {
    if (!started || cycle == lastUpdateCycle)
        return;
    lastUpdateCycle = cycle;
    if (finished) {
        for (Task* child : children)
            child->UpdateTask(cycle);
        return;
    }
    bool done = false;
    if (!Guarded(Where.c_str(), [&] { done = OnUpdate(); }) || done)
        FinishTask(); // what it starts is asked from the next cycle on
}

void Task::SkipTask() {
    // Set first, so that a FinishTask from within OnSkip returns at once and starts no children.
    finished = true;
    Guarded(Where.c_str(), [&] { OnSkip(); });
    started = true;
}

void Task::CancelTask() {
    std::vector<Task*> underWay;
    Walk(*this, [&](Task& task) {
        if (task.IsActive())
            underWay.push_back(&task);
        return task.started && task.finished;
    });
    // Called after the walk, since an OnCancel that begins another walk would change the counter
    // that this one compares with.
    for (Task* task : underWay)
        Guarded(task->Where.c_str(), [&] { task->OnCancel(); });
}

void Task::ResetTask() {
    started = finished = false;
    lastUpdateCycle = 0;
}

void Task::GetActiveTasks(std::vector<Task*>& active) {
    Walk(*this, [&](Task& task) {
        if (task.IsActive())
            active.push_back(&task);
        return true;
    });
}

// --- The whole scene ---

void TaskAnimation::ResetTasks() {
    for (const auto& task : tasks)
        task->ResetTask();
}

bool TaskAnimation::IsFinished() const {
    bool finished = true;
    if (RootTask)
        Task::Walk(*RootTask, [&](Task& task) { return finished = finished && task.finished; });
    return finished;
}

void TaskAnimation::Skip(bool force) {
    if (!RootTask)
        return;
    std::vector<Task*> open = {RootTask};
    RootTask->visit = ++Task::walks;
    for (std::size_t looked = 0; looked < open.size();) {
        Task& task = *open[looked];
        if (!task.finished && !task.AllParentsFinished()) {
            ++looked; // its turn comes with the last of them
            continue;
        }
        if (!task.finished && !force && !task.CanSkip())
            break;
        if (!task.finished)
            task.SkipTask();
        open.erase(open.begin() + long(looked));
        for (Task* child : task.children)
            if (std::exchange(child->visit, Task::walks) != Task::walks)
                open.push_back(child);
        // From the front again. Say C waits for A and B, and B stands behind C in the list: C is
        // passed over, B is skipped, and the new look finds C ready.
        looked = 0;
    }
    // What has become ready on other ways begins too: nothing else would ever start it.
    for (Task* task : open)
        task->StartTask();
}

}
