/*
 * Moves a player through a graph of story tasks, chapter by chapter. `Complete` has to run on a
 * book first, because it works out the parents and counts that the rules read. StartChapter makes
 * the first records in the player's progress, FinishTask takes a task through its waits and steps
 * and lets its children appear, and CloseTask settles what a finished one brings. The other rules
 * fit the progress to a changed book or clock, or put a price on a wait.
 */
#include "player/Story.h"

#include "base/Contains.h"

#include <algorithm>

namespace ORVO {

int StoryChapterSettings::CountTasks(const std::string& character) const {
    // A worklist that grows while it is walked, hence the index: push_back may move the elements.
    // It begins with the tasks without parents, so `Parents` must be filled in before.
    std::vector<int> open;
    for (const auto& [id, task] : Tasks)
        if (task.Parents.empty())
            open.push_back(id);
    int count = 0;
    // Every task once, along the unlock children. What is only shown by others doesn't count.
    for (std::size_t i = 0; i < open.size(); ++i) {
        const StoryTaskSettings* task = Tasks.Find(open[i]);
        if (!task)
            continue;
        // The task that ends the chapter is left out: FinishTask never sets it to finished, so it
        // can't be closed, and counting it would keep the chapter from ever being complete.
        if (!task->IsChapterFinish && (character.empty() || task->Character == character))
            ++count;
        // The check keeps a task with two parents from counting twice, and tasks that lead in a
        // circle from going round for ever.
        for (int child : task->UnlockChildren)
            if (!Contains(open, child))
                open.push_back(child);
    }
    return count;
}

void StoryBookSettings::Complete() {
    for (auto& [name, chapter] : Chapters) {
        // All lists are emptied before one is filled, since a task writes into those of its
        // children, which may stand before or after it.
        for (auto& [id, task] : chapter.Tasks)
            task.Parents.clear();
        for (auto& [id, task] : chapter.Tasks)
            for (const std::vector<int>* children : {&task.UnlockChildren, &task.ShowChildren})
                for (int child : *children)
                    if (StoryTaskSettings* found = chapter.Tasks.Find(child))
                        found->Parents.push_back(id);
        chapter.Characters.Clear();
        for (auto& [id, task] : chapter.Tasks)
            chapter.Characters[task.Character].TasksToComplete = chapter.CountTasks(task.Character);
        chapter.TasksToComplete = chapter.CountTasks("");
    }
}

StoryTaskTimeTier StoryBookSettings::GetTimeTier(int tier) const {
    // Without tiers the default holds, and clamp needs a range that isn't empty. With three tiers,
    // 7 gives the last and -1 the first.
    if (TimeTiers.empty())
        return {};
    return TimeTiers[std::clamp(tier, 0, int(TimeTiers.size()) - 1)];
}

int StoryBookSettings::ChapterIndex(const std::string& chapter) const {
    auto found = std::find(ChapterOrder.begin(), ChapterOrder.end(), chapter);
    return found == ChapterOrder.end() ? 0 : int(found - ChapterOrder.begin());
}

const std::string* StoryBookSettings::NextChapter(const std::string& chapter) const {
    auto found = std::find(ChapterOrder.begin(), ChapterOrder.end(), chapter);
    return found == ChapterOrder.end() || found + 1 == ChapterOrder.end() ? nullptr : &found[1];
}

namespace Story {

namespace {

constexpr std::int64_t YearOneTo1970 = 62135596800000; // in milliseconds

const StoryChapterSettings* CurrentChapter(const StoryBookSettings& book, const StoryProgress& story) {
    return book.Chapters.Find(story.CurrentChapter);
}

bool AreParentsDone(const StoryProgress& story, const StoryTaskSettings& task) {
    return std::all_of(task.Parents.begin(), task.Parents.end(), [&](int parent) {
        const StoryTaskProgress* progress = story.StoryTaskProgress.Find(parent);
        return progress && progress->IsDone();
    });
}

// True when the task wasn't there before. One that is there may only turn from locked to active: a
// task that the player is at, or has done, stays as it is.
bool StartTask(const StoryBookSettings& book, const StoryChapterSettings& chapter, StoryProgress& story,
               int id, bool show, std::int64_t now) {
    const StoryTaskSettings* task = chapter.Tasks.Find(id);
    if (!task)
        return false;
    bool doable = AreParentsDone(story, *task);
    if (!doable && !show)
        return false;
    StoryTaskProgress* progress = story.StoryTaskProgress.Find(id);
    bool isNew = !progress;
    if (isNew)
        progress = &AddTask(book, *task, story, id, now);
    if (doable && progress->State == StoryTaskState::Locked)
        progress->State = StoryTaskState::Active;
    return isNew;
}

// Of everybody, when no character is named.
int CountClosed(const StoryChapterSettings& chapter, const StoryProgress& story,
                const std::string& character = "") {
    int closed = 0;
    // Records of tasks that aren't in the chapter are passed over, so they can't push the count
    // past its goal.
    for (const auto& [id, progress] : story.StoryTaskProgress)
        if (const StoryTaskSettings* task = chapter.Tasks.Find(id))
            closed += progress.State == StoryTaskState::Closed &&
                      (character.empty() || task->Character == character);
    return closed;
}

// What it brings, once.
const Resources* CompleteChapter(const StoryChapterSettings& chapter, StoryProgress& story) {
    if (story.CurrentChapterRewarded || CountClosed(chapter, story) != chapter.TasksToComplete)
        return nullptr;
    story.CurrentChapterRewarded = true;
    return &chapter.Rewards;
}

}

StoryTaskProgress& AddTask(const StoryBookSettings& book, const StoryTaskSettings& task, StoryProgress& story,
                           int id, std::int64_t now) {
    StoryTaskTimeTier tier = book.GetTimeTier(task.TimeTier);
    StoryTaskProgress& progress = story.StoryTaskProgress[id];
    progress.UID = id;
    progress.AddedTimestamp = now + YearOneTo1970;
    progress.CompleteTimeInMinutes = tier.TimeInMinutes;
    progress.CoinsToSpeedup = tier.SpeedUpPrice;
    progress.Diamonds = task.Diamonds;
    return progress;
}

void StartChapter(const StoryBookSettings& book, StoryProgress& story, const std::string& name,
                  std::int64_t now) {
    story = {};
    story.CurrentChapter = name;
    if (const StoryChapterSettings* chapter = CurrentChapter(book, story))
        for (const auto& [id, task] : chapter->Tasks)
            if (task.Parents.empty())
                StartTask(book, *chapter, story, id, false, now);
}

Finish FinishTask(const StoryBookSettings& book, StoryProgress& story, int id, std::int64_t now) {
    Finish result;
    const StoryChapterSettings* chapter = CurrentChapter(book, story);
    const StoryTaskSettings* task = chapter ? chapter->Tasks.Find(id) : nullptr;
    StoryTaskProgress* progress = story.StoryTaskProgress.Find(id);
    if (!task || !progress)
        return result;
    if (task->IsChapterFinish) {
        result.ChapterFinished = story.CurrentChapterFinished = true;
        return result;
    }
    // A timed task takes two calls for each step: the first starts the wait, the second ends it if
    // the time is up. With two steps that makes four: wait, step 1, wait, finished.
    if (task->IsTimed) {
        if (progress->CompleteTime == 0) {
            progress->State = StoryTaskState::Waiting;
            progress->CompleteTime = now + progress->WaitingTime();
            result.WaitStarted = true;
            return result;
        }
        if (now < progress->CompleteTime) {
            result.StillWaiting = true;
            return result;
        }
        // Back to 0, so that the next step starts a wait of its own.
        progress->CompleteTime = 0;
    }
    if (task->HasSteps && ++progress->StepProgress < task->Steps) {
        progress->State = StoryTaskState::Active;
        return result;
    }
    // Has to be set before the children are looked at, because AreParentsDone reads this state
    // too. A child that was shown before and only turns active now isn't listed in `NewTasks`.
    progress->State = StoryTaskState::Finished;
    result.Finished = true;
    for (int child : task->UnlockChildren)
        if (StartTask(book, *chapter, story, child, false, now))
            result.NewTasks.push_back(child);
    for (int child : task->ShowChildren)
        if (StartTask(book, *chapter, story, child, true, now))
            result.NewTasks.push_back(child);
    return result;
}

void FollowBook(const StoryBookSettings& book, StoryProgress& story, std::int64_t now) {
    const StoryChapterSettings* chapter = CurrentChapter(book, story);
    if (!chapter || story.StoryTaskProgress.Empty() || story.CurrentChapterFinished)
        return;
    // StartTask itself passes over tasks with a parent still to be done. One pass is enough, as a
    // record that is added here isn't done and can't open another.
    for (const auto& [id, task] : chapter->Tasks)
        StartTask(book, *chapter, story, id, false, now);
    CompleteChapter(*chapter, story); // nothing may be left to do in it
}

int LackingDiamonds(const StoryBookSettings& book, const StoryProgress& story, int diamonds, int wonLevels,
                    int levelsToWin) {
    if (!CurrentChapter(book, story)) // it hasn't begun, or is told in another version
        return 0;
    int all = 0, toPay = 0, ahead = 0; // of chapters that haven't begun
    bool isBehind = true;
    for (const std::string& name : book.ChapterOrder) {
        const bool isCurrent = name == story.CurrentChapter;
        for (const auto& [id, task] : book.Chapters.At(name).Tasks) {
            const int steps = task.HasSteps ? task.Steps : 1;
            all += steps * task.Diamonds;
            const StoryTaskProgress* begun = isCurrent ? story.StoryTaskProgress.Find(id) : nullptr;
            if (begun && !begun->IsDone() && !story.CurrentChapterFinished) {
                // A step whose wait runs counts as paid: of 3 steps with one done and one waiting,
                // one is left. Its price is that of the player's record, not the book's.
                const int paid = begun->StepProgress + (begun->State == StoryTaskState::Waiting);
                toPay += std::max(0, steps - paid) * begun->Diamonds;
            } else if (!begun && !(isCurrent ? story.CurrentChapterFinished : isBehind)) {
                toPay += steps * task.Diamonds;
                ahead += isCurrent ? 0 : steps * task.Diamonds;
            }
        }
        isBehind = isBehind && !isCurrent;
    }
    // Each level counts as one diamond. Levels beyond those still to win pay for later chapters,
    // but for no more than these cost. With `all` 100, 60 won and 20 to win, 20 levels remain; if
    // `ahead` is 15, only 15 count. With 45 to pay and 5 owned, 45 - 5 - 20 - 15 leaves 5 lacking.
    const int levelsToCome = std::clamp(all - wonLevels - levelsToWin, 0, ahead);
    return std::max(0, toPay - diamonds - levelsToWin - levelsToCome);
}

Resources LeftInHouse(const StoryBookSettings& book, const StoryProgress& story) {
    Resources left;
    auto add = [&](const Resources& scene) { left.insert(left.end(), scene.begin(), scene.end()); };
    // Without this check a chapter that the book doesn't have would never reach the break below,
    // and the whole story would count as seen.
    if (!CurrentChapter(book, story))
        return left;
    for (const std::string& name : book.ChapterOrder) {
        const StoryChapterSettings& chapter = book.Chapters.At(name);
        const bool isCurrent = name == story.CurrentChapter;
        add(chapter.Intro);
        for (const auto& [id, task] : chapter.Tasks) {
            std::size_t seen = task.Scenes.size();
            if (isCurrent && !story.CurrentChapterFinished) {
                const StoryTaskProgress progress = story.StoryTaskProgress.Get(id);
                // A timed step has two scenes, one before its wait and one after: with one step
                // done and the next waiting, 1 * 2 + 1 makes 3 seen. The minimum keeps the end
                // within the list when the task has fewer.
                if (!progress.IsDone())
                    seen = std::min(seen, std::size_t(progress.StepProgress * (task.IsTimed ? 2 : 1) +
                                                      (progress.State == StoryTaskState::Waiting)));
            }
            std::for_each(task.Scenes.begin(), task.Scenes.begin() + long(seen), add);
        }
        if (isCurrent)
            break;
    }
    return left;
}

void LimitWaits(StoryProgress& story, std::int64_t now) {
    // The minimum leaves 0, which means no wait, and a wait that has partly run; only an end too
    // far ahead is moved.
    for (auto& [id, task] : story.StoryTaskProgress)
        task.CompleteTime = std::min(task.CompleteTime, now + task.WaitingTime());
}

int SpeedUpPrice(const StoryTaskProgress& task, std::int64_t now) {
    std::int64_t left = task.State == StoryTaskState::Waiting ? task.CompleteTime - now : 0;
    if (left <= 0)
        return 5;
    std::int64_t minutes = (left + 59999) / 60000;
    int perMinute = task.CompleteTimeInMinutes > 0 ? task.CoinsToSpeedup / task.CompleteTimeInMinutes : 0;
    // Rounds down to a multiple of 5, though 1 to 4 become 5. At 3 coins a minute, 7 minutes cost
    // 21, and (21 - 5) / 5 * 5 + 5 is 20.
    return int((perMinute * minutes - 5) / 5 * 5 + 5);
}

Close CloseTask(const StoryBookSettings& book, StoryProgress& story, int id) {
    Close result;
    const StoryChapterSettings* chapter = CurrentChapter(book, story);
    const StoryTaskSettings* task = chapter ? chapter->Tasks.Find(id) : nullptr;
    StoryTaskProgress* progress = story.StoryTaskProgress.Find(id);
    if (!task || !progress || progress->State != StoryTaskState::Finished)
        return result;
    // Set before the counting below, which has to include this task. As only a finished task gets
    // here, a second call brings nothing.
    progress->State = StoryTaskState::Closed;
    result.Closed = true;

    // The first chapter pays no lives: everything in it is quick.
    result.CharacterDone =
        book.ChapterIndex(story.CurrentChapter) > 0 &&
        CountClosed(*chapter, story, task->Character) == chapter->CountTasks(task->Character);
    result.Rewards = CompleteChapter(*chapter, story);
    return result;
}

}

}
