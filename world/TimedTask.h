#pragma once

#include "kit/dialogs/Dialog.h"

namespace ORVO {

class Image;
class Label;
class Localiser;
class StoryTask;
class UiRect;

// What is being waited for, how long it still takes, and what it costs to have it now.
class TimedTaskDialog : public Dialog {
public:
    Ref<Localiser> TaskTitleLocalize, TaskDescriptionLocalize;
    Ref<Label> TimeText, PriceText;
    Ref<UiRect> TimeBarMask;
    Ref<SceneObject> PurchaseCoinTarget;
    Ref<Image> PortraitImage;

    void OpenDialogForTask(StoryTask& task);
    bool CloseDialog() override;
    void OnSpeedUpClick();

    static TimedTaskDialog& Build(SceneObject& canvas);

protected:
    void OnUpdate() override;

private:
    StoryTask* openedTask = nullptr;
    bool taskEnded = true;
    BusyCounter::Guard bars;
};

// A clock that hangs in the world over what is being waited for. When it has run down a tap completes the
// task.
class StoryTaskTimerBalloon : public Component {
public:
    Ref<SceneObject> TimeState, DoneState;
    Ref<UiRect> TimerBarMask;
    Ref<SceneObject> SmallHand, LargeHand;

    void Setup(StoryTask& task);
    const StoryTask* LinkedStoryTask() const { return linkedStoryTask; }
    void OnClick();

    static StoryTaskTimerBalloon& Build(SceneObject& parent);

protected:
    void OnUpdate() override;
    void OnLateUpdate() override;

private:
    void Show(bool isDone);
    StoryTask* linkedStoryTask = nullptr;
    bool done = false;
    Vec3 place;
};

}
