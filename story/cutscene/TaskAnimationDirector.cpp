/*
 * Plays one scene: a start resets its steps and begins with the root, and each update hands a new
 * cycle number to the root until the steps are done.
 */
#include "story/cutscene/TaskAnimationDirector.h"

namespace ORVO {

void TaskAnimationDirector::StartAnimation() {
    std::shared_ptr<TaskAnimation> playing = Animation; // a step may start another scene
    updateCycleCount = 0;
    Started = true;
    Finished = false;
    if (!playing)
        return;
    playing->ResetTasks();
    if (playing->RootTask)
        playing->RootTask->StartTask();
}

void TaskAnimationDirector::OnUpdate() {
    if (!Started || Finished)
        return;
    std::shared_ptr<TaskAnimation> playing = Animation;
    if (playing && playing->RootTask)
        playing->RootTask->UpdateTask(updateCycleCount++);
    // A step may have begun another scene, or ended this one.
    if (Started && !Finished && playing == Animation && (!playing || playing->IsFinished()))
        Finish();
}

void TaskAnimationDirector::Cancel() {
    std::shared_ptr<TaskAnimation> playing = Animation;
    // Cleared before the steps hear of it, so that a scene which an OnCancel starts keeps its own
    // flags.
    Started = Finished = false;
    if (playing && playing->RootTask)
        playing->RootTask->CancelTask();
}

void TaskAnimationDirector::Skip() {
    std::shared_ptr<TaskAnimation> playing = Animation;
    // Sets no flag here; the next OnUpdate sees whether the scene is over.
    if (playing)
        playing->Skip(false);
}

}
