#include "story/cutscene/StoryTasks.h"

#include "kit/audio/AudioManager.h"
#include "platform/Animator.h"
#include "platform/Engine.h"
#include "story/StoryBook.h"
#include "story/cutscene/SceneTransition.h"
#include "story/popup/StoryPopup.h"

#include <algorithm>

namespace ORVO {

static StoryPopup& Popup() {
    if (StoryPopup* popup = StoryPopup::Instance.Get())
        return *popup;
    throw Error("There is no stage for the story here");
}

// --- The stage ---

void StoryPopupTask::Act(StoryPopup& popup, bool animated) {
    switch (Action) {
    case StoryPopupAction::OpenPopup:
        popup.Open(animated);
        popup.SetScene(SceneName);
        break;
    case StoryPopupAction::ClosePopup: popup.Close(animated); break;
    case StoryPopupAction::ShowBalloon: popup.OpenBalloon(animated); break;
    case StoryPopupAction::HideBalloon: popup.CloseBalloon(animated); break;
    case StoryPopupAction::AddObject:
        if (ObjectPrefab)
            popup.AddObject(*ObjectPrefab, ObjectName, ObjectSide, ObjectOffset, ObjectScale, ObjectRotation,
                            animated ? ObjectDuration : 0);
        break;
    case StoryPopupAction::RemoveObject: popup.ClearObject(ObjectName, animated ? ObjectDuration : 0); break;
    }
}

bool StoryPopupTask::OnStart() {
    timer = 0;
    Act(Popup(), true);
    switch (Action) {
    case StoryPopupAction::ShowBalloon:
    case StoryPopupAction::HideBalloon: return true;
    case StoryPopupAction::AddObject:
    case StoryPopupAction::RemoveObject: return ObjectDuration <= 0;
    default: return false;
    }
}

bool StoryPopupTask::OnUpdate() {
    switch (Action) {
    case StoryPopupAction::OpenPopup: return Popup().PopupState == StoryPopup::State::Opened;
    case StoryPopupAction::ClosePopup:
        Popup().Close(true);
        return Popup().PopupState == StoryPopup::State::Closed;
    case StoryPopupAction::AddObject: return (timer += Time::Frame()) >= ObjectDuration;
    default: return true;
    }
}

void StoryPopupTask::OnSkip() { Act(Popup(), false); }

// --- People ---

void StoryCharacterTask::Act(bool animated) {
    StoryPopup& popup = Popup();
    if (Action == StoryCharacterAction::AddCharacter) {
        StoryPopupCharacter* character = popup.AddCharacter(CharacterName, Side, EntranceSide);
        if (!character)
            return;
        SceneObject& object = character->Object();
        object.SetLocalPosition({object.LocalPosition().X, Offset.Y, Offset.Z});
        object.SetLocalScale(Scale);
        popup.MoveCharacter(CharacterName, Offset, Rotation, Duration, animated);
        if (!Outfit.empty())
            character->ChangeOutfit(Outfit);
        return;
    }
    if (Action == StoryCharacterAction::MoveCharacter)
        return popup.MoveCharacter(CharacterName, Offset, Rotation, Duration, animated);
    if (Action == StoryCharacterAction::RemoveCharacter) {
        if (RemoveCustomSide && animated)
            return popup.RemoveCharacter(CharacterName, Duration, Side, animated);
        return popup.RemoveCharacter(CharacterName, Duration, animated);
    }
    StoryPopupCharacter* character = popup.GetPopupCharacter(CharacterName);
    if (!character)
        return;
    if (Action == StoryCharacterAction::AddProp && PropPrefab)
        character->AddProp(Socket, *PropPrefab, PropName);
    else if (Action == StoryCharacterAction::RemoveProp)
        character->RemoveProp(Socket, PropName);
    else if (Action == StoryCharacterAction::AnimateProp)
        character->AnimateProp(Socket, PropAnimationTriggerName, PropName);
}

bool StoryCharacterTask::OnStart() {
    timer = 0;
    Act(true);
    return !HoldTask || Action >= StoryCharacterAction::AddProp;
}

bool StoryCharacterTask::OnUpdate() { return (timer += Time::Frame()) >= Duration; }

// --- Talking ---

bool StoryMessageTask::OnStart() {
    Popup().ShowMessage(*this);
    return false;
}

void StoryMessageTask::OnSkip() { Popup().OpenBalloon(false); }

// --- Acting ---

Character* StoryAnimationTask::GetCharacter() const {
    StoryPopupCharacter* character = Popup().GetPopupCharacter(CharacterName);
    if (!character)
        Log::Error("Character: " + CharacterName +
                   " is not in the storypopup. Make sure you add the character before using it!");
    return character;
}

bool StoryAnimationTask::OnStart() {
    // It ends with the gesture: the face goes on by itself.
    const ClipPointer& lasts = BodyAnimationClip ? BodyAnimationClip : FaceAnimationClip;
    waitTime = lasts ? lasts->Length() : 0;
    Character* character = GetCharacter();
    if (character && BodyAnimationClip)
        character->PlayBodyAnimation(BodyAnimationClip, BodyCrossFadeTime);
    if (character && FaceAnimationClip)
        character->PlayFaceAnimation(FaceAnimationClip, FaceCrossFadeTime);
    return waitTime == 0 || !HoldTask;
}

bool StoryAnimationTask::OnUpdate() { return (waitTime -= Time::Frame()) <= 0; }

void StoryAnimationTask::OnSkip() {
    constexpr float toTheEnd = 10; // seconds: longer than any of them
    Character* character = GetCharacter();
    if (!character)
        return;
    if (BodyAnimationClip) {
        character->PlayBodyAnimation(BodyAnimationClip, 0);
        if (character->BodyAnimator)
            character->BodyAnimator->Advance(toTheEnd);
    }
    if (FaceAnimationClip) {
        character->PlayFaceAnimation(FaceAnimationClip, 0);
        if (character->FaceAnimator)
            character->FaceAnimator->Advance(toTheEnd);
    }
}

// --- Pictures, sounds, pauses ---

bool SceneTransitionTask::OnStart() {
    timer = 0;
    SceneTransition* transition = SceneTransition::Instance.Get();
    if (!transition)
        return true;
    if (Action == Show::ShowTransition)
        transition->ShowTransition(StartingStage ? StartingStage->Look() : StartingSprite,
                                   EndStage ? EndStage->Look() : EndSprite, Text, FadeTime, CrossFadeTime);
    else
        transition->HideTransition(FadeTime);
    return Action == Show::HideTransition;
}

bool SceneTransitionTask::OnUpdate() { return (timer += Time::Frame()) >= FadeTime + CrossFadeTime; }

// What an earlier step has put on the screen must not stay there.
void SceneTransitionTask::OnSkip() {
    SceneTransition* transition = SceneTransition::Instance.Get();
    if (transition && Action == Show::HideTransition)
        transition->HideTransition(0);
}

bool SoundTask::OnStart() {
    AudioManager* audio = AudioManager::Instance.Get();
    if (!audio || !SoundAsset)
        return true;
    bool starts = Action == Play::Start;
    if (starts && SoundAsset->Name.starts_with("music/")) // in place of the theme, until the scene ends
        audio->CrossFadeMusic(SoundAsset->GetAudioClip(), 1, 1);
    else
        starts ? void(audio->PlayEffect(SoundAsset)) : audio->StopEffect(SoundAsset);
    return true;
}

void SoundTask::OnSkip() {
    if (Action == Play::Stop)
        OnStart();
}

bool WaitTask::OnStart() {
    timer = WaitTime;
    return WaitTime <= 0;
}

bool WaitTask::OnUpdate() { return (timer -= Time::Frame()) <= 0; }

// --- The game ---

bool IntroduceStoryTask::OnStart() {
    StoryChapter* chapter = StoryBook::Instance().GetActiveChapter();
    if (StoryTask* task = chapter ? chapter->GetStoryTask(StoryTaskId) : nullptr)
        StoryBook::TaskIntroduced.Raise(*task);
    return true;
}

}
