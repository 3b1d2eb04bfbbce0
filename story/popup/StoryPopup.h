#pragma once

#include "platform/Math.h"
#include "platform/SceneObject.h"
#include "platform/Tween.h"
#include "story/popup/StoryPopupCharacter.h"

#include <string>
#include <vector>

namespace ORVO {

class Button;
class Image;
class Label;
class StoryMessageTask;
class Template;
class UiRect;
struct Sprite;
struct StoryStage;

// Where the people of the story talk.
struct StoryPopupScene {
    std::string Name;
    const Sprite* BackgroundImage = nullptr;
    const Sprite* BalloonImage = nullptr;
    const Sprite* BalloonTipImage = nullptr;
    const Sprite* SkipButtonImage = nullptr;
    Color SkipTextColor;
    const Sprite* ContinueArrowImage = nullptr;
    const StoryStage* Stage = nullptr;  // its picture may have to be taken first
    Ref<ORVO::SceneObject> SceneObject; // stands there while the scene is shown
    Color Light;
};

// The stage over the world: bars slide in, people walk on from the sides and talk, letter by letter. A tap
// goes on, the skip button goes on to what the player must not miss. The steps of the cutscenes drive it.
class StoryPopup : public Component {
public:
    static Ref<StoryPopup> Instance;

    enum class State { Closing, Closed, Opening, Opened };
    State PopupState = State::Closed;

    std::vector<StoryPopupScene> StoryScenes;
    Ref<Image> TopBlackBar, BottomBlackBar, BackgroundImage;
    Ref<UiRect> Balloon; // with all that follows
    Ref<Image> TextBalloon, ContinueArrow, SkipButton;
    Ref<Button> ContinueLayer; // all of the screen
    Ref<Label> SkipButtonText, BalloonText;
    Ref<ORVO::SceneObject> LeftCharacterBox, RightCharacterBox, CenterCharacterBox;
    Ref<ORVO::SceneObject> LeftObjectBox, RightObjectBox, CenterObjectBox;
    const Template* NameTagTemplate = nullptr;
    Ref<ORVO::SceneObject> NameTags; // where they are put

    void Open(bool animated);
    void Close(bool animated);
    void SetScene(const std::string& name);

    // --- Talking ---
    void OpenBalloon(bool animated);
    void CloseBalloon(bool animated);
    void ClearBalloon();
    void ShowMessage(StoryMessageTask& message); // finishes it when it has been read
    void OnContinueClick();
    void OnSkipClick();
    void GoBack(); // the back key: offers to skip, and skips when it is pressed again
    void OnSkip(); // the scene has been skipped
    void SkipCallbackTask(float afterTime); // as if the player had read it, for a game that plays itself
    bool BalloonOpened = false;
    bool HasSpoken() const { return callbackTask && messagePointer >= messageLength; } // the whole line

    // --- People. Whoever has left stands behind the scenes and can be called again ---
    StoryPopupCharacter* AddCharacter(const std::string& name, StoryPopupCharacterSide side,
                                      StoryPopupCharacterEntranceSide entranceSide);
    void RemoveCharacter(const std::string& name, float duration, bool animated);
    void RemoveCharacter(const std::string& name, float duration, StoryPopupCharacterSide side,
                         bool animated);
    void MoveCharacter(const std::string& name, Vec3 offset, Vec3 rotation, float duration, bool animated);
    StoryPopupCharacter* GetPopupCharacter(const std::string& name) const;

    // --- Things ---
    void AddObject(const Template& object, const std::string& name, StoryPopupCharacterSide side, Vec3 offset,
                   Vec3 scale, Vec3 rotation, float duration);
    void ClearObject(const std::string& name, float duration);
    void ClearObjects(bool animated);

    static StoryPopup& Build(ORVO::SceneObject& canvas);

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    void FinishClosing();
    void RemoveCharacter(StoryPopupCharacter& character, float distance, float duration, bool animated);
    void ClearObject(ORVO::SceneObject& thing, float duration);
    void PointTag(StoryPopupCharacter& character);
    void FinishMessage();
    void SlideBalloon(bool in);

    std::vector<Ref<StoryPopupCharacter>> activeCharacters;
    const StoryPopupScene* activeScene = nullptr;
    bool skippable = false;                    // once the balloon is all out
    int messageLength = 0, messagePointer = 0; // characters, and how many of them are typed
    float messageTimer = 0;
    bool balloonIsIn = false; // it leaves while nobody speaks
    float silence = 0;        // so far
    Ref<StoryMessageTask> callbackTask;
    Sequence openAnimation, closeAnimation, balloonAnimation;
    Sequence skipOffer;
};

}
