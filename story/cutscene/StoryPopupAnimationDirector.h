#pragma once

#include "kit/dialogs/NavigationManager.h"
#include "platform/Signal.h"
#include "story/cutscene/TaskAnimationDirector.h"

#include <functional>

namespace ORVO {

class StoryTask;

// Plays the scenes of the story. Meanwhile the display around the world is hidden, the world keeps still, and
// what the scene changes in the house is reported in one go: when all that it repairs stands, or at its end.
class StoryPopupAnimationDirector : public TaskAnimationDirector, public INavigationHandler {
public:
    static Ref<StoryPopupAnimationDirector> Instance;

    using TaskAnimationDirector::StartAnimation;
    // The task is finished when the scene has ended.
    void StartAnimation(std::shared_ptr<TaskAnimation> animation, StoryTask& storyTask);
    void StartAnimation(std::shared_ptr<TaskAnimation> animation, std::function<void()> finishAction);
    // A scene that was won. `brought`: what it brings is the player's, though it may still go on.
    void StartReward(std::shared_ptr<TaskAnimation> animation, std::function<void()> brought,
                     std::function<void()> finishAction);
    void StartChapterIntro(std::shared_ptr<TaskAnimation> animation);
    // Shows a reward before it is won. It goes on playing until the player has pressed the button that ends
    // it.
    void StartPreviewAnimation(std::shared_ptr<TaskAnimation> animation, std::function<void()> finishAction,
                               const std::string& previewMessageTerm);
    void EndPreview();
    bool PreviewMode = false;
    // Whoever looks different during a preview goes back in this.
    Signal<> PreviewEnds;

    void StartAnimation() override;
    void Skip() override;
    void GoBack() override; // offers to skip what is on the stage, or ends a preview
    bool IsPlaying() const override { return PreviewMode || TaskAnimationDirector::IsPlaying(); }

    // True while a scene has the world: the display hides, the camera is taken from the player, people stop
    // what they are doing.
    Signal<bool> HoldsWorld;
    Signal<const std::string&> SceneEnded;   // by its name, when the world has been given back
    Signal<const std::string&> PreviewShown; // the player may end it now; a term that explains it

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override;
    void Finish() override;

private:
    void Prepare(std::shared_ptr<TaskAnimation> animation);
    void EndAnimation();
    bool HasBrought() const;
    void Book();
    void TakeWorld();
    void ReleaseWorld();

    StoryTask* starterStoryTask = nullptr;
    bool isChapterIntro = false;
    std::function<void()> brought;
    bool counts = false; // the task or reward, before the scene is over
    std::function<void()> finishAction;
    std::string previewMessageTerm;
    bool holdsWorld = false;
};

}
