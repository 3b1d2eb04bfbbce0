#pragma once

#include "platform/SceneObject.h"
#include "story/cutscene/Task.h"

namespace ORVO {

// Plays a cutscene, one at a time. People who walk about have one each, for what they do all day.
class TaskAnimationDirector : public Component {
public:
    std::shared_ptr<TaskAnimation> Animation; // set before a start

    virtual void StartAnimation();
    virtual void Cancel();
    virtual void Skip();
    virtual bool IsPlaying() const { return Started && !Finished; }

protected:
    void OnUpdate() override;
    virtual void Finish() { Finished = true; }

    bool Started = false, Finished = false;

private:
    int updateCycleCount = 0;
};

}
