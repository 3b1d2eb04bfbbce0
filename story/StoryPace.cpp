#include "story/StoryPace.h"

#include "base/Clock.h"
#include "base/Text.h"
#include "story/StoryBook.h"

#include <algorithm>
#include <map>
#include <set>

namespace ORVO {

namespace {

constexpr std::int64_t Level = 3 * Clock::Minute;

struct Moment {
    StoryProgress Story;
    int Diamonds = 0;
    std::int64_t Time = Clock::Minute;

    // What tells it from others: the same tasks are open, and the same time is left.
    std::string Name() const {
        std::string name = ToText(Diamonds);
        for (const auto& [id, task] : Story.StoryTaskProgress)
            name += Format(" {0}:{1},{2},{3}", id, int(task.State), task.StepProgress,
                           task.CompleteTime ? task.CompleteTime - Time : 0);
        return name;
    }
};

class Walk {
public:
    Walk(const StoryBook& book, const StoryChapter& chapter) : book(book), chapter(chapter) {
        Moment start;
        Story::StartChapter(book.OwnSettings(), start.Story, chapter.Name, start.Time);
        GoOn(std::move(start));
    }

    std::map<const StoryTask*, std::int64_t> Stops; // the waits, and for how long nothing else is left

private:
    void Finish(Moment& moment, int id) const {
        if (Story::FinishTask(book.OwnSettings(), moment.Story, id, moment.Time).Finished)
            Story::CloseTask(book.OwnSettings(), moment.Story, id);
    }

    void GoOn(Moment moment) {
        std::vector<const StoryTask*> open, waiting;
        for (const auto& task : chapter.StoryTasks) {
            const StoryTaskProgress* progress = moment.Story.StoryTaskProgress.Find(task->UniqueId);
            if (!progress)
                continue;
            if (progress->State == StoryTaskState::Waiting && progress->CompleteTime <= moment.Time) {
                Finish(moment, task->UniqueId);
                return GoOn(std::move(moment));
            }
            if (progress->State == StoryTaskState::Waiting)
                waiting.push_back(task.get());
            else if (progress->State == StoryTaskState::Active && !task->Settings.IsChapterFinish)
                open.push_back(task.get());
        }
        if (!seen.insert(moment.Name()).second || (open.empty() && waiting.empty()))
            return;
        auto canBePaid = [&](const StoryTask* task) { return task->Settings.Diamonds <= moment.Diamonds; };
        if (std::none_of(open.begin(), open.end(), canBePaid)) {
            moment.Time += Level;
            ++moment.Diamonds;
            for (const StoryTask* task : waiting)
                if (std::int64_t left =
                        moment.Story.StoryTaskProgress.At(task->UniqueId).CompleteTime - moment.Time;
                    open.empty() && left > 0)
                    Stops[task] = std::max(Stops[task], left + Level);
            return GoOn(std::move(moment));
        }
        bool insists = std::any_of(open.begin(), open.end(),
                                   [&](const StoryTask* task) { return task->ForceDoIt && canBePaid(task); });
        for (const StoryTask* task : open) {
            if (!canBePaid(task) || (insists && !task->ForceDoIt))
                continue;
            Moment next = moment;
            next.Diamonds -= task->Settings.Diamonds;
            Finish(next, task->UniqueId);
            GoOn(std::move(next));
        }
    }

    const StoryBook& book;
    const StoryChapter& chapter;
    std::set<std::string> seen;
};

}

std::vector<std::string> StandsStill(const StoryBook& book) {
    std::vector<std::string> problems;
    for (const auto& chapter : book.Chapters)
        if (!chapter->Damaged)
            for (const auto& [task, time] : Walk(book, *chapter).Stops)
                problems.push_back(
                    Format("{0}: {1}: the story stands still for {2} of its minutes: whoever does "
                           "the others first has nothing left to do",
                           task->Place, task->Name, time / Clock::Minute));
    return problems;
}

}
