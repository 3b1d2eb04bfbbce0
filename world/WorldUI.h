#pragma once

#include "platform/SceneObject.h"

#include <string>
#include <vector>

namespace ORVO {

class Dialog;
class MessageBalloon;
class NameInputDialog;
class NewTaskPopup;
class NextChapterDialog;
class PlayForDiamondsDialog;
class SceneTransition;
class StoryBookUI;
class StoryTask;
class UnpackPresentDialog;

// What stands around the picture of the world: bars, buttons, and the registry of its dialogs.
class WorldUI : public Component {
public:
    static Ref<WorldUI> Instance;

    std::vector<Ref<Dialog>> AllDialogs;

    // Any of these may be absent, and is passed over then.
    Ref<ORVO::StoryBookUI> StoryBookUI;
    Ref<ORVO::NewTaskPopup> NewTaskPopup;
    Ref<ORVO::NextChapterDialog> NextChapterDialog;
    Ref<PlayForDiamondsDialog> NotEnoughDiamondsDialog;
    Ref<ORVO::UnpackPresentDialog> UnpackPresentDialog;
    Ref<ORVO::NameInputDialog> NameInputDialog;
    Ref<ORVO::SceneTransition> SceneTransition;
    Ref<Dialog> StoryEndDialog;
    Ref<SceneObject> StoryBookButton; // new tasks fly there

    void CloseAllDialogs();
    // Each of these is given back once: what two have hidden is shown when both have let go.
    void HideBars(bool animated);
    void ShowBars();
    void HideElements();
    void ShowElements();

    void OnPlayClick();
    void OpenStartLevelDialog();
    void OpenStoryBookDialog();
    void UpdateStoryExclamation();
    void ShowPlayButtonTutorial();
    void ShowStoryBookTutorial(const std::string& term);
    bool InChoiceTutorial = false; // the first choice of a decoration explains itself
    void ShowCancelPreviewButton(const std::string& term);
    void AwaitGuestBook(); // its first room is on the way: nothing else counts until it is there

    MessageBalloon& GetUnusedMessageBalloon();
    void StoreMessageBalloon(MessageBalloon& balloon);
    void CreateTimerBalloonForTask(StoryTask& task);
    void RemoveTimerBalloonForTask(StoryTask& task);
    void OpenTimedTaskDialog(StoryTask& task);

    bool HasSentLives() const { return false; }
    bool HasLiveRequests() const { return false; }

protected:
    int CreateOrder() const override { return -3; }
    void OnCreate() override { Instance = this; }

private:
    int barLocks = 0;
    std::vector<Ref<MessageBalloon>> unusedMessageBalloons;
};

}
