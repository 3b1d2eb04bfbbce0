#pragma once

#include "kit/dialogs/Dialog.h"
#include "platform/Busy.h"
#include "platform/Signal.h"
#include "platform/Tween.h"

#include <vector>

namespace ORVO {

class Button;
class Image;
class Localiser;
class StoryChapter;
class StoryTask;

// Shows each new task of the story for a moment and flies it into the button of the story book.
class NewTaskPopup : public Component {
public:
    Ref<Image> TaskIcon;
    Ref<SceneObject> BookButton; // they end there, wherever it hangs
    float ShowTime = 1.5f;
    AudioAsset* PopupAudio = nullptr;

    void IntroduceTask(StoryTask& task); // once for each

    static NewTaskPopup& Build(SceneObject& canvas);

protected:
    void OnStart() override;
    void OnUpdate() override;

private:
    void ShowNext();
    void FlyToBook();
    void TryLater();
    void MakeWay(bool covered); // it lies over no scene and no dialog, and comes again afterwards
    std::vector<StoryTask*> waiting;
    Sequence flight;
    bool showing = false;
};

// The card at the beginning of a chapter. Its intro follows.
class NextChapterDialog : public Component {
public:
    Ref<Localiser> ChapterLocalizer, TitleLocalizer;
    AudioAsset* OpenAudioAsset = nullptr;

    static bool IsShowing();
    void Show(const StoryChapter& chapter);
    void OnAnimationEnd();

    static NextChapterDialog& Build(SceneObject& canvas);

protected:
    void ListClipEvents(ClipEvents& events) override;

private:
    static Ref<NextChapterDialog> instance;
    BusyCounter::Guard backKey, display;
};

// Levels bring diamonds: for who has too few of them, or wants some more.
class PlayForDiamondsDialog : public Dialog {
public:
    Ref<Localiser> Title, Advice;
    Ref<Button> PlayButton; // while there is a level
    Signal<> Continued;     // on to the next level

    bool OpenDialog() override;
    void OnContinueClick();

    static PlayForDiamondsDialog& Build(SceneObject& canvas);
};

}
