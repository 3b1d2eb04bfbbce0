#include "story/book/StoryBookUI.h"

#include "base/Text.h"
#include "kit/DisplayLocks.h"
#include "kit/Effects.h"
#include "kit/InputLocks.h"
#include "kit/audio/AudioManager.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/rewards/RewardsPresent.h"
#include "kit/rewards/UnpackPresentDialog.h"
#include "kit/tutorials/GameTutorials.h"
#include "platform/Controls.h"
#include "platform/Drawing.h"
#include "platform/Scenes.h"
#include "session/Deeds.h"
#include "session/GameValues.h"
#include "session/Player.h"
#include "story/StoryBook.h"
#include "story/book/StoryBookUICharacter.h"
#include "story/people/Company.h"

#include <algorithm>

namespace ORVO {

namespace {

constexpr float BarHeight = 432;
constexpr const char* ChapterCompletedTag = "chapter_completed";
}

bool StoryBookUI::IsChapterComplete() const {
    return chapter->GetCompletedTaskCount() == chapter->GetTaskCountForCharacter("");
}

// --- Opening ---

bool StoryBookUI::OpenDialog() {
    if (Player::Instance.Story.CurrentChapterFinished)
        StoryBook::Instance().StartNextChapter();
    StoryChapter* active = StoryBook::Instance().GetActiveChapter();
    if (!active || Player::Instance.Story.CurrentChapterFinished) {
        StoryBook::Instance().ShowEnd();
        return false;
    }
    if (!Dialog::OpenDialog())
        return false;
    chapter = active;
    bars = HideBars("story book");
    layoutCharacters = true;
    AddCharacters();
    ReOrderCharacters(false);
    Present->Object().SetActive(true);
    ProgressText->Object().SetActive(Player::Instance.CurrentChapter() > 0);
    SetProgress(chapter->GetCompletedTaskCount(), false);
    PlayTaskAnimations();
    AllowInput = false;
    UpdateCloseButton();
    return true;
}

// The first time it leads on only through its task, if that can be done.
void StoryBookUI::UpdateCloseButton() {
    CloseButton->SetActive(Player::Instance.CurrentLevel > GameValues::Instance().LastOpenBookLevel ||
                           !chapter->HasNotification());
}

bool StoryBookUI::CloseDialog() {
    if (!Dialog::CloseDialog())
        return false;
    bars.Release();
    return true;
}

void StoryBookUI::OnCloseClick() {
    if (AllowInput)
        CloseDialog();
}

// --- Rows ---

void StoryBookUI::AddCharacters() {
    std::vector<const StoryCharacter*> people = chapter->GetCharactersInChapter();
    for (std::size_t i = 0; i < std::max(people.size(), characters.size()); ++i) {
        if (i == characters.size()) {
            auto& added =
                StoryBookUICharacter::Look().Copy<StoryBookUICharacter>(&CharactersContent->Object());
            added.Book = *this;
            characters.push_back(added);
        }
        characters[i]->Object().SetActive(i < people.size());
        if (i < people.size())
            characters[i]->Setup(*chapter, *people[i]);
    }
}

std::vector<StoryBookUICharacter*> StoryBookUI::Shown() const {
    std::vector<StoryBookUICharacter*> shown;
    for (const auto& character : characters)
        if (character->Object().IsActive())
            shown.push_back(character.Get());
    return shown;
}

void StoryBookUI::ReOrderCharacters(bool animate) {
    std::stable_sort(characters.begin(), characters.end(), [](const auto& a, const auto& b) {
        return a->GetOldestTaskTime() < b->GetOldestTaskTime();
    });
    if (!animate)
        return;
    layoutCharacters = false;
    float height = 0;
    for (StoryBookUICharacter* character : Shown()) {
        AnchorTo(*character->Object().Rect(), {0, -height}, 0.3).With(Ease::InOutSine);
        height += character->Layout();
    }
    After(*this, 0.3, [this] { layoutCharacters = true; });
}

void StoryBookUI::LayoutCharacters() {
    if (!layoutCharacters)
        return;
    float height = 0;
    for (StoryBookUICharacter* character : Shown()) {
        character->Object().Rect()->SetAnchoredPosition({0, -height});
        height += character->Layout();
    }
    CharactersContent->SetHeight(height);
}

// --- Catching up ---

void StoryBookUI::PlayTaskAnimations() {
    catchingUp.Kill(); // of an opening that was cut short
    catchingUp = Sequence(*this);
    Sequence& animation = catchingUp;
    animation.Pause(0.2);
    int finished = 0;
    for (StoryBookUICharacter* character : Shown())
        finished += character->RemoveFinishedTasks(animation);
    if (finished > 0)
        animation.Call([this] { SetProgress(chapter->GetCompletedTaskCount(), true); });
    // The next card comes in while the bar still fills and the rows find their places: the page is never
    // empty.
    animation.Call([this] { ReOrderCharacters(true); });
    for (StoryBookUICharacter* character : Shown())
        character->IntroduceNewTasks(animation);
    animation.Call([this] { AfterTaskAnimations(); });
}

void StoryBookUI::AfterTaskAnimations() {
    if (!Opened)
        return;
    if (Object().LocalScale().X != 1) { // it still grows: lessons point where its buttons come to rest
        catchingUp = Sequence(*this);
        catchingUp.Call([this] { AfterTaskAnimations(); });
        return;
    }
    AllowInput = true;
    UpdateCloseButton(); // what was finished is closed now
    TaskScrollRect->SetPosition({0, 1});
    for (StoryBookUICharacter* character : Shown())
        character->ShowDoItTutorials();
}

// While cards come in, and while a lesson points at one, no hand moves the list: the only way on would slip
// from under the lesson.
void StoryBookUI::OnLateUpdate() {
    const GameTutorials* tutorials = GameTutorials::Instance.Get();
    if (catchingUp.Running() || (tutorials && tutorials->IsShowingTutorial()))
        TaskScrollRect->SetPosition({0, 1});
}

void StoryBookUI::SetProgress(int progress, bool animated) {
    if (!Object().IsActiveInScene())
        return;
    const int total = chapter->GetTaskCountForCharacter("");
    const float part = total > 0 ? float(progress) / float(total) : 1;
    const float tip = part * BarHeight - BarHeight / 2;
    const bool seen = Player::Instance.HasSeenTutorial(ChapterCompletedTag);
    const bool rewarded = Player::Instance.Story.CurrentChapterRewarded;
    ProgressText->SetText(Format("{0}/{1}", progress, total));
    if (animated) {
        if (part != ProgressFill->Fill)
            AudioManager::Play(ProgressBarFill);
        Sequence filling(*this);
        filling.Append(FillTo(*ProgressFill, part, 1).With(Ease::InOutSine))
            .Join(AnchorYTo(*ProgressBarTip, tip, 1).With(Ease::InOutSine));
        if (!seen && IsChapterComplete())
            ShowRewardTutorial();
        else
            filling.Call([this, input = BlockInput("progress of the chapter")] { CheckIfChapterFinished(); });
        return;
    }
    ProgressFill->Fill = part;
    ProgressBarTip->SetAnchoredPosition({0, tip});
    Present->Object().SetActive(!(IsChapterComplete() && rewarded));
    PresentOpenedImage->Object().SetActive(IsChapterComplete() && rewarded);
    if (IsChapterComplete() && !rewarded) { // it was left before the present came
        After(*this, 0.55, [this, seen, input = BlockInput("present of the chapter")] {
            seen ? CheckIfChapterFinished() : ShowRewardTutorial();
        });
    }
}

void StoryBookUI::ShowRewardTutorial() {
    GameTutorials* tutorials = GameTutorials::Instance.Get();
    if (!tutorials)
        return CheckIfChapterFinished();
    tutorials->ClearCircleMasks();
    tutorials->ShowTextTutorial("TUTORIALS/TUTORIAL_STORYBOOK_CHAPTER_COMPLETE", {-100, -500});
    tutorials->AddCircleToOverlay(ProgressFill->Object().Position(), {170, 450, 1}, {400, 1000, 1});
    tutorials->AddCircleToOverlay(Present->Object().Position(), {250, 250, 1}, {500, 500, 1});
    tutorials->OnTutorialFinished = [self = Ref<StoryBookUI>(this)] {
        Player::Instance.AddSeenTutorial(ChapterCompletedTag);
        if (self)
            self->CheckIfChapterFinished();
    };
}

void StoryBookUI::CheckIfChapterFinished() {
    if (!Opened || Player::Instance.Story.CurrentChapterRewarded || !IsChapterComplete())
        return;
    CloseDialog();
    AudioManager::Play(ProgressBarFull);
    Present->Rewards = Deeds::TakeChapterPresent(StoryBook::Instance().Settings());
    auto readOn = [self = Ref<StoryBookUI>(this)] {
        StoryBook::Celebrates.Raise(false);
        if (self)
            self->OpenDialog();
    };
    Present->Open("DIALOGS/STORYBOOK/CHAPTER_COMPLETE", readOn, true);
    Present->Object().SetActive(false);
    if (auto* unpacking = Dialogs::Find<UnpackPresentDialog>(); unpacking && unpacking->Opened)
        Celebrate(*unpacking);
}

// Everybody is there, and a chapter ends louder than a level.
void StoryBookUI::Celebrate(UnpackPresentDialog& unpacking) {
    if (!company) {
        company = Company::Build(*unpacking.Company, {0, -685}, 360, 1.1f);
        unpacking.GaveWay.Add(*company, &Company::ComeUpInTheMiddle);
        Building build;
        confetti = Effects::Add(*unpacking.Company, "confetti");
        confetti->Object().SetLocalScale(100);
    }
    StoryBook::Celebrates.Raise(true);
    company->ComeUp();
    for (double again : {0.3, 1.2, 2.1})
        After(*confetti, again, [this] { confetti->Play(); });
    AudioManager::Play("story/cheer");
}

}
