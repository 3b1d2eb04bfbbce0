#pragma once

#include "app/dialogs/Dialog.h"
#include "platform/Tween.h"

#include <vector>

namespace ORVO {

class Button;
class Image;
class Label;
class RewardsPresent;
class ScrollView;
class StoryBookUICharacter;
class StoryBookUITask;
class StoryChapter;
class Template;
class UiRect;
struct AudioAsset;

// The book in which the player sees what needs doing, and does it. Each time it opens it first catches up:
// cards of finished tasks leave, bars fill, new cards come, and a complete chapter gives its present.
class StoryBookUI : public Dialog {
public:
    const Template* CharacterTemplate = nullptr;
    Ref<UiRect> CharactersContent; // holds a column for each character
    Ref<Image> ProgressFill;
    Ref<UiRect> ProgressBar, ProgressBarTip;
    Ref<Label> ProgressText, TitleText;
    Ref<RewardsPresent> Present;
    Ref<Image> PresentOpenedImage;
    Ref<SceneObject> CloseButton;
    Ref<ScrollView> TaskScrollRect;
    AudioAsset* ProgressBarFill = nullptr;
    AudioAsset* ProgressBarFull = nullptr;

    bool AllowInput = true; // buttons count
    int FinishedTasks = 0;  // cards that leave this time

    bool OpenDialog() override;
    bool CloseDialog() override;
    void GoBack() override;
    void OnCloseClick();
    void UpdateProgress();

    static StoryBookUI& Build(SceneObject& canvas);

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    void AddCharacters();
    void ReOrderCharacters(bool animate);
    void LayoutCharacters();
    void SetProgress(int progress, bool animated);
    void PlayTaskAnimations();
    void AfterTaskAnimations();
    void ShowRewardTutorial();
    void CheckIfChapterFinished();

    StoryChapter* chapter = nullptr;
    std::vector<Ref<StoryBookUICharacter>> characters;
    int totalTasks = 0;
    bool layoutCharacters = true;
    bool hidesBars = false;
    Sequence catchingUp;
};

}
