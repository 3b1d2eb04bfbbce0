#pragma once

#include "platform/SceneObject.h"
#include "platform/Tween.h"

namespace ORVO {

class Button;
class Image;
class Label;
class Localiser;
class StoryBookUI;
class StoryTask;
class Template;
class UiRect;

// The card of a task, with the button that moves it on.
class StoryBookUITask : public Component {
public:
    Ref<StoryBookUI> Book;
    Ref<Image> IconImage, DoDiamondImage, SpeedUpCoinImage, TimeFill;
    Ref<Localiser> TitleLocalizer, DescriptionLocalizer;
    Ref<Button> DoButton, CompleteButton, SpeedUpButton;
    Ref<Label> DoDiamondPriceText, SpeedUpPriceText, ProgressText, TimeText;
    Ref<SceneObject> LockedState, DoneState, ProgressBar, TimeBar;
    Ref<UiRect> Words, ProgressMask; // the words make room for what stands below them

    void Setup(StoryTask& newTask);
    void RemoveTask();
    StoryTask* GetTask() const { return task; }
    float Layout(float height); // what it adds to the height above it

    void PlayIntroduceAnimation(Sequence& animation);
    void ShowDoItTutorial();

    void OnDoClick();
    void OnCompleteClick();
    void OnSpeedUpClick();

    static const Template& Look();

protected:
    void OnUpdate() override { ShowTime(); }

private:
    void ShowTime();
    StoryTask* task = nullptr;
};

}
