#include "story/book/StoryBookUITask.h"

#include "base/Text.h"
#include "kit/InputLocks.h"
#include "kit/StringUtils.h"
#include "kit/audio/AudioManager.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/tutorials/GameTutorials.h"
#include "platform/Controls.h"
#include "platform/Localisation.h"
#include "session/Deeds.h"
#include "session/Player.h"
#include "story/StoryBook.h"
#include "story/book/StoryBookUI.h"
#include "story/book/StoryNotices.h"

#include <algorithm>

namespace ORVO {

static constexpr float CardHeight = 180, StepsWidth = 333, SlideWidth = 1300;

void StoryBookUITask::Setup(StoryTask& newTask) {
    task = &newTask;
    const StoryTaskProgress& progress = *task->GetProgress();
    IconImage->Picture = task->Icon;
    TitleLocalizer->SetTerm(task->TitleTerm);
    DescriptionLocalizer->SetTerm(task->DescriptionTerm);

    bool active = progress.State == StoryTaskState::Active,
         waiting = progress.State == StoryTaskState::Waiting;
    const int price = task->GetDiamondsRequired();
    LockedState->SetActive(progress.State == StoryTaskState::Locked);
    DoButton->Object().SetActive(active);
    DoButton->Object().SetLocalScale(1);
    DoDiamondPriceText->SetText(price > 0 ? ToText(price) : "");
    DoDiamondImage->Object().SetActive(price > 0);
    DoButton->Object().GetInChildren<Label>()->Object().Rect()->SetAnchoredPosition(
        {0, price > 0 ? 32.0f : 8.0f});
    DoneState->SetActive(progress.State == StoryTaskState::Finished);
    DoneState->SetLocalScale(0);
    CompleteButton->Object().SetActive(false);
    SpeedUpButton->Object().SetActive(waiting);
    TimeBar->SetActive(waiting);
    SpeedUpPriceText->SetText(StringUtils::GetNumberString(task->GetSpeedUpPrice()));

    const int steps = int(task->StepSettings.size());
    ProgressBar->SetActive(active && task->Settings.HasSteps);
    Words->SetAnchoredPosition(
        {Words->AnchoredPosition().X, waiting || ProgressBar->IsActive() ? 16.0f : 0.0f});
    ProgressText->SetText(Format("{0}/{1}", progress.StepProgress, steps));
    ProgressMask->SetWidth(steps > 0 ? StepsWidth * float(progress.StepProgress) / float(steps) : StepsWidth);
}

void StoryBookUITask::RemoveTask() {
    task = nullptr;
    Object().SetActive(false);
}

float StoryBookUITask::Layout(float height) {
    UiRect& place = *Object().Rect();
    place.SetAnchoredPosition({place.AnchoredPosition().X, -height});
    return Object().IsActive() ? CardHeight : 0;
}

void StoryBookUITask::ShowTime() {
    if (!task || task->State() != StoryTaskState::Waiting)
        return;
    const std::int64_t left = task->GetWaitTimeLeft();
    CompleteButton->Object().SetActive(left == 0);
    SpeedUpButton->Object().SetActive(left > 0);
    TimeBar->SetActive(left > 0);
    SpeedUpPriceText->SetText(StringUtils::GetNumberString(task->GetSpeedUpPrice()));
    const std::int64_t total = std::int64_t(task->GetCompleteTimeInMinutes()) * 60000;
    TimeFill->Fill = total > 0 ? float(total - left) / float(total) : 1;
    TimeText->SetText(StringUtils::MilisecondsToTimeString(left, 2));
}

void StoryBookUITask::PlayIntroduceAnimation(Sequence& animation) {
    UiRect& place = *Object().Rect();
    place.SetAnchoredPosition({-SlideWidth, place.AnchoredPosition().Y});
    animation
        .Call([this] {
            if (!task)
                return;
            task->New = false;
            Object().SetActive(true);
            AudioManager::Play("world/task");
        })
        .Pause(0.2)
        .Append(AnchorXTo(place, 0, 0.5).With(Ease::OutSine))
        .Pause(0.2);
}

void StoryBookUITask::ShowDoItTutorial() {
    GameTutorials* tutorials = GameTutorials::Instance.Get();
    SceneObject& button = DoButton->Object();
    if (!tutorials || !task->IsInsistedOn() || !button.IsActiveInScene())
        return;
    const std::string& words = task->DoItTutorialTextID;
    const std::string tag = GameTutorials::TagOf(words);
    const bool speaks = !words.empty() && !Player::Instance.HasSeenTutorial(tag);
    if (speaks) { // below the first card, or below all if there is more to do: that stays in view
        const std::vector<StoryTask*> active = task->Chapter().GetActiveTasks();
        const bool isAlone = std::count_if(active.begin(), active.end(),
                                           [](const StoryTask* one) { return one->CanBePaid(); }) == 1;
        const float height = tutorials->TutorialRectTransform->Size().Y;
        tutorials->ShowTextTutorial(words,
                                    {0, isAlone ? -160 - height / 2 : GameTutorials::InStrip - height});
        tutorials->OnTutorialFinished = [tag] { Player::Instance.AddSeenTutorial(tag); };
    }
    tutorials->AddCircleToOverlay(button.Position(), {300, 190, 1}, {500, 300, 1});
    tutorials->ShowButtonTutorial(button, !speaks);
    tutorials->ShowHintArrow(button);
}

// --- Buttons ---

// Nothing begins while a scene plays, or when the task has moved on meanwhile. The book makes room anyhow: it
// is as new when it opens again.
static bool Execute(StoryBookUI& book, StoryTask& task) {
    bool begun = task.ExecuteTask();
    book.AllowInput = false;
    book.CloseDialog();
    return begun;
}

void StoryBookUITask::OnCompleteClick() {
    if (Book->AllowInput && task)
        Execute(*Book, *task);
}

void StoryBookUITask::OnDoClick() {
    if (!Book->AllowInput || !task)
        return;
    const int price = task->GetDiamondsRequired();
    if (!Deeds::PayTask(price))
        return StoryBook::NeedsDiamonds.Raise();
    Book->AllowInput = false;
    auto input = BlockInput("payment of a task");
    if (CurrencyUI::Instance && price > 0)
        CurrencyUI::Instance->CreateFloatersFromCurrency(CurrencyType::Diamond, price, 1,
                                                         DoDiamondImage->Object().Position(), 0.75f, 20);
    AudioManager::Play("world/do-it");
    Sequence paying(*Book);
    paying.Pause(0.75)
        .Append(ScaleTo(DoButton->Object(), 0, 0.3))
        .Pause(0.2)
        .Call([book = Book, paid = task] {
            if (!Execute(*book, *paid))
                Deeds::RefundTask();
        })
        .Pause(0.5)
        .Call([input]() mutable { input.Release(); });
}

void StoryBookUITask::OnSpeedUpClick() {
    if (!Book->AllowInput || !task)
        return;
    const int price = task->GetSpeedUpPrice();
    if (!task->SpeedUp())
        return;
    Book->AllowInput = false;
    if (CurrencyUI::Instance)
        CurrencyUI::Instance->CreateFloatersFromCurrency(CurrencyType::Coin, price, 100,
                                                         SpeedUpCoinImage->Object().Position(), 0.6f, 8);
    // Until then the player may have completed it elsewhere.
    After(*Book, 1, [book = Book, sped = task, input = BlockInput("payment of a task")] {
        if (sped->State() == StoryTaskState::Waiting)
            Execute(*book, *sped);
    });
}

}
