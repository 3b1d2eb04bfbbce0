/*
 * Drives the story without a player. On each update one of four things happens: a pause is counted
 * down, the component switches itself off because there is no world, a story scene that is playing
 * is pushed forward, or the next task is begun. Beginning a task may start a scene, and once that
 * has ended the search for a task comes round again. Toggle switches it on and off through the one
 * shared Instance.
 */
#include "developer/AutoPlayStory.h"

#include "kit/dialogs/Dialogs.h"
#include "kit/dialogs/NameInputDialog.h"
#include "kit/tutorials/GameTutorials.h"
#include "platform/Controls.h"
#include "platform/Engine.h"
#include "platform/Scenes.h"
#include "session/Player.h"
#include "story/StoryBook.h"
#include "story/cutscene/StoryPopupAnimationDirector.h"
#include "story/popup/StoryPopup.h"
#include "world/World.h"
#include "world/WorldTasks.h"
#include "world/WorldUI.h"
#include "world/objects/UpgradeDialog.h"

namespace ORVO {

Ref<AutoPlayStory> AutoPlayStory::Instance;

void AutoPlayStory::Toggle() {
    if (Instance) {
        // Instance is cleared at once, so that the next Toggle makes a new player and doesn't
        // destroy this one again.
        Instance->Object().Destroy();
        Instance = nullptr;
    } else
        Scenes::Persist(Scenes::AddRoot<AutoPlayStory>("AutoPlayer").Object());
}

void AutoPlayStory::OnUpdate() {
    if (timeOutTimer > 0)
        timeOutTimer -= Time::Frame();
    else if (!World::Instance)
        Toggle();
    else if (StoryPopupAnimationDirector::Instance->IsPlaying())
        SkipStuff();
    else
        FindNewTask();
}

void AutoPlayStory::FindNewTask() {
    Player& player = Player::Instance;
    if (player.Coins.GetRealValue() < 10000)
        player.AddVirtualCurrency(Currency::Coins, 100000, true);
    if (player.Diamonds.GetRealValue() < 100)
        player.AddVirtualCurrency(Currency::Diamonds, 1000, true);

    StoryChapter* chapter = StoryBook::Instance().GetActiveChapter();
    // The next chapter is asked for only when the current one is finished, as starting it is a
    // step in the story and no mere question.
    if (!chapter || (player.Story.CurrentChapterFinished && !StoryBook::Instance().StartNextChapter()))
        return; // the story has been told
    for (StoryTask* task : chapter->GetActiveTasks()) {
        if (task->State() == StoryTaskState::Finished)
            chapter->CloseTask(*task);
        else if (task->State() == StoryTaskState::Waiting && task->GetWaitTimeLeft() > 0)
            task->SpeedUp();
    }
    // The list is fetched anew, because closing and speeding up tasks may have changed it. One
    // task is begun at a time; the others wait for a later update.
    for (StoryTask* task : chapter->GetActiveTasks())
        if (task->State() == StoryTaskState::Active || task->State() == StoryTaskState::Waiting) {
            task->ExecuteTask();
            return;
        }
}

void AutoPlayStory::SkipStuff() {
    if (StoryPopup::Instance)
        StoryPopup::Instance->SkipCallbackTask(0.2f);
    // Gathered first and finished afterwards, so that finishing a task can't disturb the walk
    // through the tree. Only messages are cut short; other tasks run their course.
    std::vector<Task*> active;
    if (const auto& scene = StoryPopupAnimationDirector::Instance->Animation; scene && scene->RootTask)
        scene->RootTask->GetActiveTasks(active);
    for (Task* task : active)
        if (dynamic_cast<WorldMessageTask*>(task))
            task->FinishTask();
    if (WorldUI::Instance->IsChooserOpen()) {
        WorldUI::Instance->UpgradeDialog->OnAcceptClick();
        // OnUpdate does nothing else until this has run out, which keeps the accept button from
        // being pressed again on the next frame.
        timeOutTimer = 0.4f;
    }
    if (auto* question = Dialogs::Find<NameInputDialog>(); question && question->Interactable) {
        question->InputField->SetAndNotify("Tester"); // no scene goes on without a name
        question->OnSubmitClick();
    }
    if (GameTutorials::Instance && GameTutorials::Instance->IsShowingTutorial())
        GameTutorials::Instance->CancelTutorial();
}

}
