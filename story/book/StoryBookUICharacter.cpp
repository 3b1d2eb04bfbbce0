#include "story/book/StoryBookUICharacter.h"

#include "base/Text.h"
#include "kit/audio/AudioManager.h"
#include "kit/currency/CurrencyUI.h"
#include "platform/Interface.h"
#include "platform/Label.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "session/Player.h"
#include "story/StoryBook.h"
#include "story/book/StoryBookUI.h"
#include "story/book/StoryBookUITask.h"

#include <algorithm>
#include <limits>

namespace ORVO {

namespace {

constexpr float PortraitHeight = 220;
constexpr float MaskWidth = 155;
constexpr float Beside = 1300; // out of sight

bool IsFirstChapter() { return Player::Instance.CurrentChapter() == 0; }

}

// The book leads to what it insists on, so that comes first, where it can be seen.
static std::int64_t OrderInBook(const StoryTask& task) {
    return task.IsInsistedOn() ? std::numeric_limits<std::int64_t>::min() : task.GetSortingTimeStamp();
}

std::vector<StoryTask*> StoryBookUICharacter::ActiveTasks() const {
    std::vector<StoryTask*> tasks = chapter->GetActiveTasksForCharacter(character->InternalName);
    std::stable_sort(tasks.begin(), tasks.end(), [](const StoryTask* a, const StoryTask* b) {
        return OrderInBook(*a) < OrderInBook(*b);
    });
    return tasks;
}

std::vector<StoryBookUITask*> StoryBookUICharacter::Cards() const {
    std::vector<StoryBookUITask*> showing;
    for (const auto& card : cards)
        if (card->GetTask())
            showing.push_back(card.Get());
    return showing;
}

void StoryBookUICharacter::Setup(StoryChapter& newChapter, const StoryCharacter& newCharacter) {
    chapter = &newChapter;
    character = &newCharacter;
    totalTasks = chapter->GetTaskCountForCharacter(character->InternalName);
    const int completed = chapter->GetCompletedTaskCountForCharacter(character->InternalName);
    AddTasks();
    PortraitImage->Picture = character->CharacterPortrait;
    Rests->SetTerm(character->LabelName + "_RESTS");

    std::vector<StoryTask*> tasks = ActiveTasks();
    bool onlyEnd = tasks.size() == 1 && tasks[0]->Settings.IsChapterFinish;
    bool pays = !IsFirstChapter() && !onlyEnd;
    RewardImage->Object().SetActive(pays && completed < totalTasks);
    ProgressBar->SetActive(pays);
    PortraitImage->Object().SetLocalScale(IsVisible() ? 1 : 0);
    if (!IsFirstChapter())
        SetProgress(completed, false);

    // Somebody new keeps behind a lock until their first card comes.
    bool allNew = std::all_of(tasks.begin(), tasks.end(), [](const StoryTask* task) { return task->New; });
    bool locked = allNew && completed == 0 && (chapter->GetCompletedTaskCount() > 0 || tasks.empty());
    Lock->Object().SetLocalScale(1);
    Lock->Tint = Color();
    Lock->Object().SetActive(locked);
    EmptyPlace->Object().FindChild("ToCome")->SetActive(locked);
}

// The card that ends a chapter comes after the chapter's present, also when the game was closed meanwhile.
static bool AwaitsPresent(const StoryTask& task) {
    return task.Settings.IsChapterFinish && task.State() == StoryTaskState::Active &&
           !Player::Instance.Story.CurrentChapterRewarded;
}

void StoryBookUICharacter::AddTasks() {
    std::vector<StoryTask*> tasks = ActiveTasks();
    for (std::size_t i = 0; i < std::max(tasks.size(), cards.size()); ++i) {
        if (i == cards.size()) {
            auto& added = StoryBookUITask::Look().Copy<StoryBookUITask>(Tasks.Get());
            added.Book = Book;
            cards.push_back(added);
        }
        StoryBookUITask& card = *cards[i];
        if (i >= tasks.size()) {
            card.RemoveTask();
            continue;
        }
        card.Object().Rect()->SetAnchoredPosition({0, -250 * float(i)});
        card.Setup(*tasks[i]);
        if (tasks[i]->State() == StoryTaskState::Finished)
            tasks[i]->New = false; // done before the book has shown it
        else if (AwaitsPresent(*tasks[i]))
            tasks[i]->New = true;
        card.Object().SetActive(!tasks[i]->New); // its entrance comes later
    }
}

bool StoryBookUICharacter::IsVisible() const {
    return chapter->GetCompletedTaskCountForCharacter(character->InternalName) < totalTasks ||
           !ActiveTasks().empty();
}

std::int64_t StoryBookUICharacter::GetOldestTaskTime() const {
    std::vector<StoryTask*> tasks =
        Object().IsActive() && chapter ? ActiveTasks() : std::vector<StoryTask*>();
    return tasks.empty() ? std::numeric_limits<std::int64_t>::max() : OrderInBook(*tasks[0]);
}

float StoryBookUICharacter::Layout() {
    float height = 0;
    bool isTaken = false; // not yet by a card that is only on its way
    for (StoryBookUITask* card : Cards()) {
        height += card->Layout(height);
        const float away = std::abs(card->Object().Rect()->AnchoredPosition().X);
        isTaken |= card->Object().IsActive() && away < Beside / 2;
    }
    const bool locked = Lock->Object().IsActive();
    Rests->Object().SetActive(Cards().empty() && !locked && IsVisible());
    const float size = PortraitImage->Object().LocalScale().X; // 1, unless they are leaving
    EmptyPlace->Object().SetActive(locked || (!isTaken && IsVisible() && size == 1));
    return std::max(height, PortraitHeight * size);
}

void StoryBookUICharacter::SetProgress(int progress, bool animated) {
    ProgressText->SetText(Format("{0} / {1}", progress, totalTasks));
    Vec2 size = {totalTasks > 0 ? MaskWidth * float(progress) / float(totalTasks) : MaskWidth,
                 ProgressMask->Size().Y};
    if (!animated)
        return ProgressMask->SetSize(size);
    SizeTo(*ProgressMask, size, 0.5);
    AudioManager::Play("ui/sprinkles");
}

// --- Catching up ---

int StoryBookUICharacter::RemoveFinishedTasks(Sequence& animation) {
    int finished = 0;
    for (StoryBookUITask* card : Cards()) {
        StoryTask* task = card->GetTask();
        if (task->State() != StoryTaskState::Finished || !card->Object().IsActive())
            continue;
        ++finished;
        UiRect& place = *card->Object().Rect();
        animation.Call([] { AudioManager::Play("world/task-done"); })
            .Append(ScaleTo(*card->DoneState, 1, 0.3).With(Ease::OutBack))
            .Call([this, task] {
                chapter->CloseTask(*task);
                if (!IsFirstChapter())
                    SetProgress(chapter->GetCompletedTaskCountForCharacter(character->InternalName), true);
            })
            .Append(AnchorXTo(place, Beside, 0.5).With(Ease::InSine))
            .Call([card = Ref<StoryBookUITask>(card)] { card->RemoveTask(); });
    }
    int completed = chapter->GetCompletedTaskCountForCharacter(character->InternalName);
    if (finished > 0 && finished + completed == totalTasks)
        animation.Call([this] { // the next card doesn't wait for them to leave
            FinishCharacter();
            Sequence leaving(*this);
            leaving.Pause(1).Append(ScaleTo(PortraitImage->Object(), 0, 0.5).With(Ease::InSine));
        });
    return finished;
}

// The life was theirs as soon as the last task was closed; here it flies to the others.
void StoryBookUICharacter::FinishCharacter() {
    if (IsFirstChapter())
        return;
    AudioManager::Play("ui/full");
    RewardImage->Object().SetActive(false);
    if (CurrencyUI::Instance)
        CurrencyUI::Instance->CreateFloatersToCurrency(CurrencyType::Life, 1, 1,
                                                       RewardImage->Object().Position(), 0.75f, 1);
}

void StoryBookUICharacter::IntroduceNewTasks(Sequence& animation) {
    if (Lock->Object().IsActive() && !Cards().empty()) {
        animation.Call([] { AudioManager::Play("world/somebody"); })
            .Append(ScaleTo(Lock->Object(), 1.5f, 0.3))
            .Join(FadeTo(*Lock, 0, 0.3))
            .Call([this] { Lock->Object().SetActive(false); });
    }
    for (StoryBookUITask* card : Cards()) {
        const StoryTask& task = *card->GetTask();
        if (task.New && !AwaitsPresent(task))
            card->PlayIntroduceAnimation(animation);
    }
}

void StoryBookUICharacter::ShowDoItTutorials() {
    for (StoryBookUITask* card : Cards())
        card->ShowDoItTutorial();
}

}
