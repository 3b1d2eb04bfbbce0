#include "world/WorldUI.h"

#include "app/currency/CurrencyUI.h"
#include "app/profile/Player.h"
#include "platform/Scenes.h"
#include "world/story/StoryBook.h"
#include "world/story/book/StoryBookUI.h"
#include "world/story/people/MessageBalloon.h"

namespace ORVO {

Ref<WorldUI> WorldUI::Instance;

void WorldUI::CloseAllDialogs() {
    std::vector<Ref<Dialog>> dialogs = AllDialogs; // closing one may open another
    for (const auto& dialog : dialogs)
        if (dialog && dialog->Object().IsActiveInScene() && dialog->Opened)
            dialog->CloseDialog();
}

void WorldUI::HideBars(bool) { ++barLocks; }

void WorldUI::ShowBars() {
    if (barLocks > 0)
        --barLocks;
}

void WorldUI::HideElements() {
    HideBars(true);
    if (CurrencyUI::Instance)
        CurrencyUI::Instance->Hide(true);
}

void WorldUI::ShowElements() {
    ShowBars();
    if (CurrencyUI::Instance)
        CurrencyUI::Instance->Show(true, false);
}

void WorldUI::OpenStoryBookDialog() {
    bool ended = Player::Instance.Story.CurrentChapterFinished && !StoryBook::Instance().StartNextChapter();
    if (ended && StoryEndDialog)
        StoryEndDialog->OpenDialog();
    else if (!ended && StoryBookUI)
        StoryBookUI->OpenDialog();
}

MessageBalloon& WorldUI::GetUnusedMessageBalloon() {
    if (unusedMessageBalloons.empty()) {
        Building build;
        return MessageBalloon::Build(Object());
    }
    MessageBalloon& balloon = *unusedMessageBalloons.back();
    unusedMessageBalloons.pop_back();
    balloon.Object().SetActive(true);
    return balloon;
}

void WorldUI::StoreMessageBalloon(MessageBalloon& balloon) { unusedMessageBalloons.push_back(balloon); }

void WorldUI::OnPlayClick() {}
void WorldUI::OpenStartLevelDialog() {}
void WorldUI::UpdateStoryExclamation() {}
void WorldUI::ShowPlayButtonTutorial() {}
void WorldUI::ShowStoryBookTutorial(const std::string&) {}
void WorldUI::ShowCancelPreviewButton(const std::string&) {}
void WorldUI::AwaitGuestBook() {}
void WorldUI::CreateTimerBalloonForTask(StoryTask&) {}
void WorldUI::RemoveTimerBalloonForTask(StoryTask&) {}
void WorldUI::OpenTimedTaskDialog(StoryTask&) {}

}
