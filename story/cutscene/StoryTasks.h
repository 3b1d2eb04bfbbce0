#pragma once

#include "platform/Math.h"
#include "story/cutscene/Task.h"
#include "story/people/Character.h"
#include "story/popup/StoryPopupCharacter.h"

namespace ORVO {

class StoryPopup;
struct AudioAsset;
struct Sprite;
struct StoryStage;

// The steps that play on the stage of the story popup. Skipping one shows what it leaves behind.

enum class StoryPopupAction { OpenPopup, ClosePopup, ShowBalloon, HideBalloon, AddObject, RemoveObject };

class StoryPopupTask : public Task {
public:
    StoryPopupAction Action = StoryPopupAction::OpenPopup;
    std::string SceneName;
    const Template* ObjectPrefab = nullptr;
    StoryPopupCharacterSide ObjectSide = StoryPopupCharacterSide::Left;
    Vec3 ObjectOffset = {200, 0, 0};
    Vec3 ObjectRotation;
    Vec3 ObjectScale = {1, 1, 1};
    float ObjectDuration = 0.5f;
    std::string ObjectName; // by which it is removed

    bool OnStart() override;
    bool OnUpdate() override;
    void OnSkip() override;

private:
    void Act(StoryPopup& popup, bool animated);
    float timer = 0;
};

enum class StoryCharacterAction {
    AddCharacter,
    RemoveCharacter,
    MoveCharacter,
    AddProp,
    RemoveProp,
    AnimateProp
};

class StoryCharacterTask : public Task {
public:
    StoryCharacterAction Action = StoryCharacterAction::AddCharacter;
    std::string CharacterName;
    StoryPopupCharacterSide Side = StoryPopupCharacterSide::Left;
    StoryPopupCharacterEntranceSide EntranceSide = StoryPopupCharacterEntranceSide::Left;
    std::string Outfit;        // "" keeps the one they wear
    Vec3 Offset = {200, 0, 0}; // from the middle, height, depth
    Vec3 Scale = {1, 1, 1};
    Vec3 Rotation = {0, -25, 0};
    float Duration = 0.5f;
    std::string Socket;
    const Template* PropPrefab = nullptr;
    std::string PropName; // "" means whatever is there
    std::string PropAnimationTriggerName;
    bool HoldTask = true;          // the next step waits for the move
    bool RemoveCustomSide = false; // leaves to `Side`, not to where they came from

    bool OnStart() override;
    bool OnUpdate() override;
    void OnSkip() override { Act(false); }

private:
    void Act(bool animated);
    float timer = 0;
};

// A line in the balloon. It is done when the player has tapped, or after its time.
class StoryMessageTask : public Task {
public:
    std::string CharacterName;
    std::string Message; // a term
    float Time = 0;      // 0: until the player taps

    bool OnStart() override;
    void OnSkip() override;
};

// Something that somebody on the stage does with body and face.
class StoryAnimationTask : public Task {
public:
    std::string CharacterName;
    ClipPointer BodyAnimationClip, FaceAnimationClip;
    float BodyCrossFadeTime = 0.25f, FaceCrossFadeTime = 0.25f;
    bool HoldTask = true; // the next step waits for the longer of both

    bool OnStart() override;
    bool OnUpdate() override;
    void OnSkip() override;

protected:
    virtual Character* GetCharacter() const;

private:
    float waitTime = 0;
};

// A full-screen picture between two scenes: "later that day".
class SceneTransitionTask : public Task {
public:
    enum class Show { ShowTransition, HideTransition } Action = Show::ShowTransition;
    float FadeTime = 0.5f, CrossFadeTime = 1;
    const Sprite* StartingSprite = nullptr;
    const Sprite* EndSprite = nullptr;
    const StoryStage* StartingStage = nullptr; // as it looks by then, in place of a picture
    const StoryStage* EndStage = nullptr;
    std::string Text; // a term

    bool OnStart() override;
    bool OnUpdate() override;
    void OnSkip() override;

private:
    float timer = 0;
};

class SoundTask : public Task {
public:
    enum class Play { Start, Stop } Action = Play::Start;
    AudioAsset* SoundAsset = nullptr;

    bool OnStart() override;
    void OnSkip() override;
};

class WaitTask : public Task {
public:
    float WaitTime = 1;

    bool OnStart() override;
    bool OnUpdate() override;

private:
    float timer = 0;
};

// Shows the banner of a story task.
class IntroduceStoryTask : public Task {
public:
    int StoryTaskId = 0; // of the present chapter

    bool OnStart() override;
};

}
