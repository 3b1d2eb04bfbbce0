/*
 * Story tasks that hand over to the rest of the game. OnStart returns true when the task is done
 * at once, and false when it stays open until FinishTask is called.
 */
#include "world/story/cutscene/WorldTasks.h"

#include "app/YumbrelLife.h"
#include "app/profile/Player.h"
#include "app/start/NameInputDialog.h"
#include "world/WorldUI.h"
#include "world/story/StoryBook.h"
#include "world/story/book/StoryNotices.h"

namespace ORVO {

void WorldMessageTask::AddCharactersToList(std::vector<std::string>& names) const {
    AddOnce(names, CharacterName);
}

void WorldCharacterTask::AddCharactersToList(std::vector<std::string>& names) const {
    AddOnce(names, CharacterName);
}

// The player needs a life to go straight into the match; with none left, the start dialog opens
// instead, if there is a world display.
bool GameTask::OnStart() {
    if (Player::Instance.GetRealLives() > 0)
        YumbrelLife::Instance->LoadScene("Match3", false);
    else if (WorldUI::Instance)
        WorldUI::Instance->OpenStartLevelDialog();
    return true;
}

bool NameInputTask::OnStart() {
    if (Player::Instance.GetPlayerName() || !WorldUI::Instance || !WorldUI::Instance->NameInputDialog)
        return true;
    // An opened dialog gives false, so the task waits for the callback. The reference is tested
    // there because the task may be gone before the player answers.
    return !WorldUI::Instance->NameInputDialog->OpenDialog([self = Ref<Task>(this)] {
        if (self)
            self->FinishTask();
    });
}

// Without a chapter or a matching task nothing is shown. The story goes on either way and does not
// wait for the popup.
bool IntroduceStoryTask::OnStart() {
    StoryChapter* chapter = StoryBook::Instance().GetActiveChapter();
    StoryTask* task = chapter ? chapter->GetStoryTask(StoryTaskId) : nullptr;
    if (task && WorldUI::Instance && WorldUI::Instance->NewTaskPopup)
        WorldUI::Instance->NewTaskPopup->IntroduceTask(*task);
    return true;
}

}
