#include "story/cutscene/StoryPopupAnimationDirector.h"

#include "kit/audio/AudioManager.h"
#include "session/BackendSession.h"
#include "session/Deeds.h"
#include "session/HouseDeeds.h"
#include "story/StoryBook.h"
#include "story/popup/StoryPopup.h"

namespace ORVO {

Ref<StoryPopupAnimationDirector> StoryPopupAnimationDirector::Instance;

void StoryPopupAnimationDirector::OnCreate() {
    Instance = this;
    // The house stays for one more frame, when the player's records have gone: what a scene brings then would
    // be booked without the repairs that belong to it.
    BackendSession::StartsOver.Add(*this, [this] { SetEnabled(false); });
}

void StoryPopupAnimationDirector::Prepare(std::shared_ptr<TaskAnimation> animation) {
    Animation = std::move(animation);
    starterStoryTask = nullptr;
    isChapterIntro = false;
    finishAction = brought = nullptr;
    previewMessageTerm.clear();
    PreviewMode = false;
}

void StoryPopupAnimationDirector::StartAnimation(std::shared_ptr<TaskAnimation> animation,
                                                 StoryTask& storyTask) {
    Prepare(std::move(animation));
    starterStoryTask = &storyTask;
    StartAnimation();
}

void StoryPopupAnimationDirector::StartAnimation(std::shared_ptr<TaskAnimation> animation,
                                                 std::function<void()> then) {
    Prepare(std::move(animation));
    finishAction = std::move(then);
    StartAnimation();
}

void StoryPopupAnimationDirector::StartReward(std::shared_ptr<TaskAnimation> animation,
                                              std::function<void()> hasBrought, std::function<void()> then) {
    Prepare(std::move(animation));
    brought = std::move(hasBrought);
    finishAction = std::move(then);
    StartAnimation();
}

void StoryPopupAnimationDirector::StartChapterIntro(std::shared_ptr<TaskAnimation> animation) {
    Prepare(std::move(animation));
    isChapterIntro = true;
    StartAnimation();
}

void StoryPopupAnimationDirector::StartPreviewAnimation(std::shared_ptr<TaskAnimation> animation,
                                                        std::function<void()> then,
                                                        const std::string& messageTerm) {
    Prepare(std::move(animation));
    finishAction = std::move(then);
    previewMessageTerm = messageTerm;
    PreviewMode = true;
    StartAnimation();
}

void StoryPopupAnimationDirector::StartAnimation() {
    counts = false;
    TakeWorld();
    TaskAnimationDirector::StartAnimation();
}

// One scene may begin while another one plays; the world is taken and given back once.
void StoryPopupAnimationDirector::TakeWorld() {
    if (holdsWorld)
        return;
    holdsWorld = true;
    HouseDeeds::SetLockState(true);
    NavigationManager::AddToStack(*this);
    HoldsWorld.Raise(true);
}

void StoryPopupAnimationDirector::ReleaseWorld() {
    if (!holdsWorld)
        return;
    holdsWorld = false;
    HouseDeeds::SetLockState(false);
    NavigationManager::Remove(*this);
    if (StoryPopup::Instance)
        StoryPopup::Instance->Close(true);
    if (AudioManager::Instance)
        AudioManager::Instance->PlayThemeMusic(1);
    HoldsWorld.Raise(false);
}

void StoryPopupAnimationDirector::OnUpdate() {
    TaskAnimationDirector::OnUpdate();
    if ((starterStoryTask || brought) && !counts && HasBrought())
        Book();
}

// What the player mustn't miss: what is repaired stands, and its look is chosen.
bool StoryPopupAnimationDirector::HasBrought() const {
    bool brings = false, isMissing = false;
    for (const auto& step : Animation->Tasks()) {
        brings |= !step->CanSkip();
        isMissing |= !step->CanSkip() && !step->HasBrought();
    }
    return brings && !isMissing;
}

// It is the player's, whatever is still said about it; and so is what the rest of the scene is going to
// change.
void StoryPopupAnimationDirector::Book() {
    counts = true;
    for (const auto& step : Animation->Tasks())
        if (!step->IsFinished())
            step->Foretell();
    HouseDeeds::SetLockState(false);
    starterStoryTask ? starterStoryTask->BookTask() : brought();
    HouseDeeds::SetLockState(true);
}

void StoryPopupAnimationDirector::Finish() {
    TaskAnimationDirector::Finish();
    if (!PreviewMode)
        EndAnimation();
    else
        PreviewShown.Raise(previewMessageTerm);
}

void StoryPopupAnimationDirector::EndPreview() {
    if (!PreviewMode)
        return;
    PreviewEnds.Raise();
    PreviewEnds.Clear();
    PreviewMode = false;
    EndAnimation();
}

void StoryPopupAnimationDirector::EndAnimation() {
    // What follows may begin the next scene at once.
    std::string ended = Animation ? Animation->Name : "";
    StoryTask* storyTask = std::exchange(starterStoryTask, nullptr);
    bool wasIntro = std::exchange(isChapterIntro, false);
    auto then = std::exchange(finishAction, nullptr);
    auto reward = std::exchange(brought, nullptr);

    ReleaseWorld();
    if (reward && !counts)
        reward();
    if (then)
        Guarded("after the cutscene", then);
    if (storyTask)
        storyTask->FinishTask();
    SceneEnded.Raise(ended);
    if (wasIntro)
        if (StoryChapter* chapter = StoryBook::Instance().GetActiveChapter())
            chapter->OnIntroSeen();
}

void StoryPopupAnimationDirector::Skip() {
    TaskAnimationDirector::Skip();
    if (StoryPopup::Instance)
        StoryPopup::Instance->OnSkip();
}

void StoryPopupAnimationDirector::GoBack() {
    if (PreviewMode && !TaskAnimationDirector::IsPlaying())
        EndPreview();
    else if (StoryPopup::Instance)
        StoryPopup::Instance->GoBack();
}

// The scene has led out of the world, or the game is closed. What belongs to the story or was won plays
// again, unless it counts already: a task costs nothing yet, and the house is as it was before.
void StoryPopupAnimationDirector::OnDestroy() {
    Deeds::RefundTask();
    if (!std::exchange(holdsWorld, false))
        return;
    if (starterStoryTask || isChapterIntro || brought)
        HouseDeeds::TakeBack();
    HouseDeeds::SetLockState(false);
}

}
