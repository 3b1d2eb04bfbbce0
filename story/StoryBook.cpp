#include "story/StoryBook.h"

#include "base/Contains.h"
#include "platform/Engine.h"
#include "platform/Files.h"
#include "platform/Scenes.h"
#include "platform/services/Analytics.h"
#include "session/BackendSession.h"
#include "session/CurrentTitle.h"
#include "session/Deeds.h"
#include "session/Player.h"
#include "session/services/GameAnalytics.h"
#include "session/services/NotificationManager.h"
#include "story/book/StoryNotices.h"
#include "story/cutscene/StoryPopupAnimationDirector.h"

#include <algorithm>

namespace ORVO {

Signal<const StoryStage&, const Sprite*&> StoryStage::Photographed;
Signal<const StoryChapter&> StoryBook::ChapterStarted;
Signal<bool> StoryBook::Celebrates;
Signal<> StoryBook::StoryEnded, StoryBook::LastPageTurned, StoryBook::CantGoOn, StoryBook::NeedsDiamonds;
Signal<StoryTask&> StoryBook::TaskIntroduced, StoryBook::WaitStarted, StoryBook::TaskFinished;

static StoryProgress& Progress() { return Player::Instance.Story; }

const Sprite* StoryStage::Look() const {
    const Sprite* look = Picture;
    if (Distance > 0)
        Photographed.Raise(*this, look);
    return look;
}

// --- The book ---

StoryBook& StoryBook::Instance() {
    static StoryBook& book = *[] {
        auto* read = new StoryBook(Assets::Folder() + "/story");
        for (const std::string& problem : read->Problems)
            Log::Error("story/" + problem);
        return read;
    }();
    return book;
}

const StoryBookSettings& StoryBook::Settings() const {
    const StoryBookSettings& remote = CurrentTitle().StoryBook;
    return remote.ChapterOrder.empty() ? settings : remote;
}

StoryChapter* StoryBook::FindChapter(const std::string& name) const {
    for (const auto& chapter : Chapters)
        if (chapter->Name == name)
            return chapter.get();
    return nullptr;
}

StoryChapter* StoryBook::GetActiveChapter() const {
    StoryChapter* chapter = FindChapter(Progress().CurrentChapter);
    return chapter && !chapter->Damaged ? chapter : nullptr;
}

const StoryCharacter* StoryBook::GetStoryCharacter(const std::string& name) const {
    for (const StoryCharacter& character : StoryCharacters)
        if (character.InternalName == name)
            return &character;
    return nullptr;
}

// The tasks that a chapter begins with are new to the book.
static void StartChapter(const StoryBook& book, const std::string& name) {
    Deeds::StartChapter(book.Settings(), name);
    if (StoryChapter* chapter = book.GetActiveChapter())
        for (StoryTask* task : chapter->GetActiveTasks())
            task->New = true;
}

void StoryBook::FollowPlayer() {
    BackendSession::OnDataLoaded.Add(*this, &StoryBook::OnDataLoaded);
    NotificationManager::Leaving.Add(*this, &StoryBook::AnnounceTasks);
}

void StoryBook::OnDataLoaded() {
    const std::string& chapter = Progress().CurrentChapter;
    Player::Instance.CurrentChapterNotInGame = !chapter.empty() && !Chapters.empty() && !FindChapter(chapter);
    InitializeStory();
}

// The player is told when what takes its time is done.
void StoryBook::AnnounceTasks() {
    if (const StoryChapter* chapter = GetActiveChapter())
        for (const StoryTask* task : chapter->GetActiveTasks())
            if (std::int64_t left = task->GetWaitTimeLeft(); left > 1000)
                NotificationManager::ScheduleNotification("timed_task_completed", left,
                                                          task->TimedNotificationTerm);
}

void StoryBook::InitializeStory() {
    StoryProgress story = Progress();
    if (!story.StoryTaskProgress.Empty() || Settings().ChapterOrder.empty())
        return;
    StartChapter(*this,
                 story.CurrentChapter.empty() ? Settings().ChapterOrder.front() : story.CurrentChapter);
    Progress().CurrentChapterFinished = story.CurrentChapterFinished;
    Progress().CurrentChapterRewarded = story.CurrentChapterRewarded;
}

bool StoryBook::StartNextChapter() {
    const std::string* next = Settings().NextChapter(Progress().CurrentChapter);
    const StoryChapter* chapter = next ? FindChapter(*next) : nullptr;
    if (!Progress().CurrentChapterFinished || !chapter || chapter->Damaged)
        return false;
    StartChapter(*this, *next);
    int index = Player::Instance.CurrentChapter();
    CrashReporter::Get().Log(Format("Start Chapter: {0}", index));
    CrashReporter::Get().SetKey("current_chapter", ToText(index));
    ChapterStarted.Raise(*GetActiveChapter());
    return true;
}

void StoryBook::FinishChapter() {
    GameAnalytics::TrackCustomEvent("chapter_finish", {{"chapter", Progress().CurrentChapter}}, false);
    if (!StartNextChapter())
        ShowEnd();
}

bool StoryBook::HasEnded() const {
    const StoryProgress& story = Progress();
    const std::string* next =
        story.CurrentChapterFinished ? Settings().NextChapter(story.CurrentChapter) : &story.CurrentChapter;
    return !Chapters.empty() && !(next && FindChapter(*next));
}

void StoryBook::ShowEnd() { (HasEnded() ? StoryEnded : CantGoOn).Raise(); }

// --- A chapter ---

StoryTask* StoryChapter::GetStoryTask(int id) const {
    for (const auto& task : StoryTasks)
        if (task->UniqueId == id)
            return task.get();
    return nullptr;
}

std::vector<StoryTask*> StoryChapter::GetStartTasks() const {
    std::vector<StoryTask*> tasks;
    for (const auto& task : StoryTasks)
        if (task->Settings.Parents.empty())
            tasks.push_back(task.get());
    return tasks;
}

std::vector<StoryTask*> StoryChapter::GetActiveTasks() const {
    std::vector<StoryTask*> tasks;
    if (Progress().CurrentChapter == Name)
        for (const auto& [id, progress] : Progress().StoryTaskProgress)
            if (StoryTask* task = GetStoryTask(id); task && progress.State != StoryTaskState::Closed)
                tasks.push_back(task);
    return tasks;
}

std::vector<StoryTask*> StoryChapter::GetActiveTasksForCharacter(const std::string& name) const {
    std::vector<StoryTask*> tasks = GetActiveTasks();
    std::erase_if(tasks, [&](const StoryTask* task) { return task->Settings.Character != name; });
    return tasks;
}

std::vector<const StoryCharacter*> StoryChapter::GetCharactersInChapter() const {
    std::vector<const StoryCharacter*> characters;
    for (const auto& task : StoryTasks) {
        const StoryCharacter* character = StoryBook::Instance().GetStoryCharacter(task->Settings.Character);
        if (character && !Contains(characters, character))
            characters.push_back(character);
    }
    return characters;
}

int StoryChapter::GetTaskCountForCharacter(const std::string& name) const {
    const StoryChapterSettings* settings = StoryBook::Instance().Settings().Chapters.Find(Name);
    return settings ? settings->CountTasks(name) : 0;
}

int StoryChapter::GetCompletedTaskCountForCharacter(const std::string& name) const {
    return int(std::count_if(StoryTasks.begin(), StoryTasks.end(), [&](const auto& task) {
        return task->State() == StoryTaskState::Closed && (name.empty() || task->Settings.Character == name);
    }));
}

bool StoryChapter::HasNotification() const {
    if (Progress().CurrentChapterFinished)
        return false;
    for (const StoryTask* task : GetActiveTasks()) {
        bool isReward = task->Settings.IsChapterFinish && !Progress().CurrentChapterRewarded;
        if (task->CanBePaid() || (isReward && task->State() == StoryTaskState::Active))
            return true;
        if (task->Settings.IsTimed && task->HasWaited())
            return true;
    }
    return false;
}

bool StoryChapter::IsShortOfDiamonds() const {
    std::vector<StoryTask*> tasks = GetActiveTasks();
    return std::any_of(tasks.begin(), tasks.end(), [](const StoryTask* task) {
        return task->State() == StoryTaskState::Active && !task->CanBePaid();
    });
}

void StoryChapter::CloseTask(StoryTask& task) {
    CrashReporter::Get().Log(Format("Close Task: {0}", task.UniqueId));
    Deeds::CloseTask(StoryBook::Instance().Settings(), Name, task.UniqueId);
}

void StoryChapter::PlayIntroAnimation() {
    StoryPopupAnimationDirector* director = StoryPopupAnimationDirector::Instance.Get();
    if (!IntroAnimation.Empty() && director)
        director->StartChapterIntro(StoryBook::Instance().MakeScene(IntroAnimation));
    else
        OnIntroSeen();
}

// Only a new player may be in a chapter without having seen how it begins.
static constexpr const char* FirstIntro = "first_intro";
bool StoryChapter::HasSeenIntro() const { return Player::Instance.HasSeenTutorial(FirstIntro); }

void StoryChapter::OnIntroSeen() {
    Player::Instance.AddSeenTutorial(FirstIntro);
    Deeds::ReportChapter(Name);
    for (StoryTask* task : GetStartTasks())
        StoryBook::TaskIntroduced.Raise(*task);
}

// --- A task ---

const StoryTaskSettings& StoryTask::CurrentSettings() const {
    const StoryChapterSettings* chapterSettings =
        StoryBook::Instance().Settings().Chapters.Find(chapter->Name);
    const StoryTaskSettings* found = chapterSettings ? chapterSettings->Tasks.Find(UniqueId) : nullptr;
    return found ? *found : Settings;
}

StoryTaskTimeTier StoryTask::Tier() const {
    return StoryBook::Instance().Settings().GetTimeTier(CurrentSettings().TimeTier);
}

StoryTaskProgress* StoryTask::GetProgress() const {
    return Progress().CurrentChapter == chapter->Name ? Progress().StoryTaskProgress.Find(UniqueId) : nullptr;
}

StoryTaskState StoryTask::State() const {
    const StoryTaskProgress* progress = GetProgress();
    return progress ? progress->State : StoryTaskState::Locked;
}

int StoryTask::GetDiamondsRequired() const {
    const StoryTaskProgress* progress = GetProgress();
    return progress ? progress->Diamonds : CurrentSettings().Diamonds;
}

bool StoryTask::CanBePaid() const {
    return State() == StoryTaskState::Active &&
           GetDiamondsRequired() <= Player::Instance.Diamonds.GetRealValue();
}

int StoryTask::GetCompleteTimeInMinutes() const {
    const StoryTaskProgress* progress = GetProgress();
    return progress ? progress->CompleteTimeInMinutes : Tier().TimeInMinutes;
}

std::int64_t StoryTask::GetSortingTimeStamp() const {
    constexpr std::int64_t year = 31556952000; // in milliseconds: what is locked comes last
    const StoryTaskProgress* progress = GetProgress();
    if (!progress)
        return 0;
    return progress->AddedTimestamp + (progress->State == StoryTaskState::Locked ? year : 0);
}

std::int64_t StoryTask::GetWaitTimeLeft() const {
    const StoryTaskProgress* progress = GetProgress();
    bool waits = progress && progress->State == StoryTaskState::Waiting;
    return waits ? std::max<std::int64_t>(0, progress->CompleteTime - Now()) : 0;
}

int StoryTask::GetSpeedUpPrice() const {
    const StoryTaskProgress* progress = GetProgress();
    return Settings.IsTimed && progress ? Story::SpeedUpPrice(*progress, Now()) : 0;
}

const SceneText* StoryTask::GetAnimation() const {
    const StoryTaskProgress* progress = GetProgress();
    std::size_t step = progress ? std::size_t(progress->StepProgress) : 0;
    if (step >= StepSettings.size())
        return nullptr;
    bool begins = Settings.IsTimed && !(progress && progress->CompleteTime);
    const SceneText& scene =
        begins ? StepSettings[step].StartTimedAnimation : StepSettings[step].StepCompleteAnimation;
    return scene.Empty() ? nullptr : &scene;
}

// One scene at a time, and the intro of a chapter before its tasks.
static bool IsSceneDue() {
    const StoryPopupAnimationDirector* director = StoryPopupAnimationDirector::Instance.Get();
    return (director && director->IsPlaying()) || NextChapterDialog::IsShowing();
}

bool StoryTask::ExecuteTask() {
    if ((State() != StoryTaskState::Active && !HasWaited()) || IsSceneDue())
        return false;
    CrashReporter::Get().Log(Format("Start Task: {0}", UniqueId));
    booked.reset(); // its last scene may have been interrupted
    CrashReporter::Get().SetKey("most_recent_task_id", ToText(UniqueId));
    const SceneText* scene = Settings.IsChapterFinish ? nullptr : GetAnimation();
    StoryPopupAnimationDirector* director = StoryPopupAnimationDirector::Instance.Get();
    if (scene && director)
        director->StartAnimation(StoryBook::Instance().MakeScene(*scene), *this);
    else
        FinishTask();
    return true;
}

void StoryTask::BookTask() {
    CrashReporter::Get().Log(Format("Finish Task: {0}", UniqueId));
    booked = Deeds::FinishTask(StoryBook::Instance().Settings(), chapter->Name, UniqueId);
}

void StoryTask::FinishTask() {
    if (!booked)
        BookTask();
    const Story::Finish finish = *std::exchange(booked, {});
    if (finish.ChapterFinished)
        return StoryBook::Instance().FinishChapter();
    if (finish.WaitStarted)
        StoryBook::WaitStarted.Raise(*this);
    if (!finish.Finished)
        return;
    for (int id : finish.NewTasks)
        if (StoryTask* task = chapter->GetStoryTask(id)) {
            task->New = true;
            if (!task->DontShowNotification)
                StoryBook::TaskIntroduced.Raise(*task);
        }
    StoryBook::TaskFinished.Raise(*this);
}

bool StoryTask::SpeedUp() { return Deeds::SpeedUpTask(chapter->Name, UniqueId); }

SceneObject* StoryTask::GetTimedBalloonTarget() const {
    return TimedBalloonTarget.empty() ? nullptr : Scenes::FindActive(TimedBalloonTarget);
}

}
