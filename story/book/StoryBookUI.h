#pragma once

#include "kit/dialogs/Dialog.h"
#include "platform/Tween.h"

#include <vector>

namespace ORVO {

class Company;
class Image;
class Label;
class ParticleSystem;
class RewardsPresent;
class ScrollView;
class StoryBookUICharacter;
class StoryChapter;
class TooltipBalloon;
class UiRect;
class UnpackPresentDialog;

// The book in which the player sees what needs doing, and does it. Each time it opens it first catches up:
// cards of finished tasks leave, bars fill, new cards come, and a complete chapter gives its present.
class StoryBookUI : public Dialog {
public:
    Ref<UiRect> CharactersContent; // holds a row for each character
    Ref<ScrollView> TaskScrollRect;
    Ref<Image> ProgressFill;
    Ref<UiRect> ProgressBarTip;
    Ref<Label> ProgressText;
    Ref<RewardsPresent> Present;
    Ref<Image> PresentOpenedImage;
    Ref<SceneObject> CloseButton;
    Ref<TooltipBalloon> LifeHint; // what the bars below the portraits are for
    AudioAsset* ProgressBarFill = nullptr;
    AudioAsset* ProgressBarFull = nullptr;

    bool AllowInput = true; // buttons count

    bool OpenDialog() override;
    bool CloseDialog() override;
    void OnCloseClick();

    static StoryBookUI& Build(SceneObject& canvas);

protected:
    void OnUpdate() override { LayoutCharacters(); }
    void OnLateUpdate() override;

private:
    void AddCharacters();
    std::vector<StoryBookUICharacter*> Shown() const; // from top to bottom
    void ReOrderCharacters(bool animate);
    void LayoutCharacters();
    void SetProgress(int progress, bool animated);
    void PlayTaskAnimations();
    void AfterTaskAnimations();
    void UpdateCloseButton();
    void ShowRewardTutorial();
    void CheckIfChapterFinished();
    void Celebrate(UnpackPresentDialog& unpacking);
    bool IsChapterComplete() const;

    StoryChapter* chapter = nullptr;
    std::vector<Ref<StoryBookUICharacter>> characters;
    bool layoutCharacters = true;
    BusyCounter::Guard bars;
    Sequence catchingUp;
    Ref<Company> company; // at the end of a chapter
    Ref<ParticleSystem> confetti;
};

}
