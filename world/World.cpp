/*
 * Sets up the house when the scene starts and carries out what is won there. OnStart places the
 * camera, and once the session is synced it brings in the people, applies the shown and hidden
 * objects and hands the openings to the visit, which asks them later. CollectReward sends each
 * kind of reward to its own way of being shown. Harvested stations gather in a queue that is
 * reported by a timer, by its size, on pause or when the world is destroyed. Guards held by
 * delayed callbacks keep the camera and the input for as long as a step needs them.
 */
#include "world/World.h"

#include "kit/InputLocks.h"
#include "kit/SceneChange.h"
#include "kit/audio/AudioManager.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/tutorials/GameTutorials.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/Interface.h"
#include "platform/Scenes.h"
#include "player/calls/StoryCalls.h"
#include "session/BackendQueue.h"
#include "session/BackendSession.h"
#include "session/GameRoot.h"
#include "session/HouseDeeds.h"
#include "session/Player.h"
#include "story/StoryBook.h"
#include "story/cutscene/StoryPopupAnimationDirector.h"
#include "world/BottomBar.h"
#include "world/Visit.h"
#include "world/VisitLessons.h"
#include "world/WorldCamera.h"
#include "world/WorldTasks.h"
#include "world/WorldUI.h"
#include "world/objects/AnimationRewardCatalog.h"
#include "world/objects/DecorationLesson.h"
#include "world/objects/RewardScenes.h"
#include "world/objects/SeasonalStation.h"
#include "world/objects/UnlockUpgradeLaterDialog.h"
#include "world/objects/UpgradeDialog.h"
#include "world/objects/UpgradeGroup.h"
#include "world/people/WorldCharacterController.h"

#include <algorithm>

namespace ORVO {

Ref<World> World::Instance;

bool World::IsPlayingStory() {
    return StoryPopupAnimationDirector::Instance && StoryPopupAnimationDirector::Instance->IsPlaying();
}

const std::shared_ptr<const Material>& World::Material() {
    // Made at the first call and shared from then on. Inside the class the plain name means this
    // method, so the struct has to be named with its namespace.
    static const auto material = [] {
        auto made = std::make_shared<ORVO::Material>();
        made->Kind = ORVO::Material::Look::World;
        return std::shared_ptr<const ORVO::Material>(made);
    }();
    return material;
}

void World::OnCreate() {
    Instance = this;
    CurrencyUI::Instance->Diamonds.Bar->SetActive(true);
    Player::RepairRewarded.Add(*this, &World::OnRepairRewarded);
}

void World::OnStart() {
    Engine::SetTargetFrameRate(30);
    if (AudioManager::Instance)
        AudioManager::Instance->PlayThemeMusic(1);
    CurrencyUI::Instance->ShowWorldElements();
    CurrencyUI::Instance->Show(true);
    auto& people = *WorldCharacterController::Instance;
    // Coming from the scene "Welcome", the view of the latest home task is left aside and the
    // camera starts at the point where people enter.
    const std::optional<HomeTask::View> home =
        SceneChange::Instance->PreviousScene == "Welcome" ? std::nullopt : HomeTask::Latest();
    if (home)
        WorldCamera->SetFocusPoint(home->Place, home->Distance);
    else
        WorldCamera->SetFocusPoint(people.GetWorldEnterCameraFocusPoint(), 30);
    SceneChange::Instance->MeasureFPS(2);
    // Without synced records there is nothing to apply and nothing to decide on, so no visit
    // begins. The camera and the music are already set by then.
    if (!BackendSession::Synced)
        return;

    people.SpawnWorldCharacters();
    ApplyWorldObjectStates();
    WorldUI& display = *WorldUI::Instance;
    if (display.ChapterTeasers)
        display.ChapterTeasers->SetActive(true);
    // The openings have to be in the queue before the visit starts to ask.
    AddOpenings(*display.Visit);
    display.Visit->Begin();
}

void World::OnUpdate() {
    CheckSeasonStationQueue();
    // The exchange clears the flag as it is read, so one finished load opens the loading screen
    // once and not in each frame.
    if (std::exchange(GameRoot::Instance->FinishedLoadStartLevel, false))
        SceneChange::Instance->OpenLoadingScreen();
}

// --- What begins at the start of a visit ---

static bool ShowArrival() {
    const StoryBook& book = StoryBook::Instance();
    const Player& player = Player::Instance;
    // Diamonds tell a player at level 1 who has just come from one who has already earned some:
    // with any at all there is no arrival scene.
    if (book.WelcomeAnimation.Empty() || player.CurrentLevel != 1 || player.Diamonds.GetRealValue() != 0)
        return false;
    constexpr const char* seen = "arrival";
    // Who has seen the arrival and is still at level 1 without diamonds gets the return scene, or
    // the welcome again when there is no return scene.
    bool returns = player.HasSeenTutorial(seen) && !book.ReturnAnimation.Empty();
    StoryPopupAnimationDirector::Instance->StartAnimation(
        book.MakeScene(returns ? book.ReturnAnimation : book.WelcomeAnimation),
        [] { Player::Instance.AddSeenTutorial(seen); });
    return true;
}

// None when the player isn't at the level of this lesson.
static StoryChapter* ChapterAtLevel(int level) {
    return Player::Instance.CurrentLevel == level ? StoryBook::Instance().GetActiveChapter() : nullptr;
}

// Meant for the first chapter alone, while its first start task is active and not yet introduced.
// An unseen intro is played. A seen one isn't repeated: the step after it is taken directly, and
// the player is led to the book.
static bool ShowFirstIntro() {
    const StoryBook& book = StoryBook::Instance();
    StoryChapter* chapter = ChapterAtLevel(book.Lessons.Intro);
    if (!chapter || chapter != book.Chapters.front().get())
        return false;
    std::vector<StoryTask*> first = chapter->GetStartTasks();
    if (first.empty() || first[0]->State() != StoryTaskState::Active || first[0]->Introduced)
        return false;
    if (!chapter->HasSeenIntro()) {
        chapter->PlayIntroAnimation();
        return true;
    }
    chapter->OnIntroSeen(); // its task is still to be done
    VisitLessons::Instance->LeadToStoryBook(*chapter);
    return true;
}

// The first repair is done, and the game ended before anybody said what comes next.
static bool PointAtPlayButton() {
    StoryChapter* chapter = ChapterAtLevel(StoryBook::Instance().Lessons.Intro);
    if (!chapter || VisitLessons::KnowsHowToPlayOn())
        return false;
    for (const auto& task : chapter->StoryTasks)
        if (const StoryTaskProgress* progress = task->GetProgress();
            progress && progress->IsDone() && task->HintPlayButtonAfterFinish) {
            // Three seconds instead of the usual half, as the player has only just come in and
            // wants to look round.
            VisitLessons::Instance->ShowPlayButtonTutorial(3);
            return true;
        }
    return false;
}

static bool PointAtStoryBook() {
    const StoryLessons& lessons = StoryBook::Instance().Lessons;
    StoryChapter* chapter = ChapterAtLevel(lessons.Book);
    if (!chapter)
        return false;
    std::vector<StoryTask*> active = chapter->GetActiveTasks();
    // One active task is enough, but it has to be both forced and payable, or the book would have
    // nothing for the player to do.
    if (std::none_of(active.begin(), active.end(),
                     [](const StoryTask* task) { return task->ForceDoIt && task->CanBePaid(); }))
        return false;
    return VisitLessons::Instance->ShowStoryBookTutorial(lessons.BookTerm);
}

// Within a turn the order of these calls is the order of asking, and the first opening that
// returns true clears all the others from the queue. An opening must therefore return false when
// it has shown nothing, or it would cost the player the whole visit.
void World::AddOpenings(Visit& visit) {
    visit.Add(Visit::Opening, &ShowArrival);
    visit.Add(Visit::Opening, &ShowFirstIntro);
    visit.Add(Visit::Opening, &PointAtPlayButton);
    visit.Add(Visit::Opening, &PointAtStoryBook);
    visit.Add(Visit::Opening, [] { return DecorationLesson::Instance->Begin(); });
    visit.Add(Visit::Opening, [] {
        // The next chapter is started only behind the check, since the call itself does the work
        // and isn't just a question.
        return Player::Instance.Story.CurrentChapterFinished && StoryBook::Instance().StartNextChapter();
    });
    visit.Add(Visit::Opening, [] { return WorldUI::Instance->BottomBar->UnlockGuestBook(); });
    visit.Add(Visit::Opening, [this] { return ShowHarvestFieldsTutorial(); });
    visit.Add(Visit::Opening, [] { return RewardScenes::Instance->PlayInterrupted(); });
    visit.Add(Visit::Won, [] { return VisitLessons::Instance->ExplainWait(); });
}

// Where a place of the world is on the sheet of the tutorials.
Vec3 World::OnTutorialCanvas(Vec3 place) const {
    const UiRect& sheet = *GameTutorials::Instance->TutorialRectTransform;
    Vec2 local;
    // Goes from the world to the screen, from there into the sheet's own coordinates, and then out
    // to where that point of the sheet lies, which is what the overlay takes for its circles.
    sheet.ToLocal(WorldCamera->Camera().WorldToScreen(place), local);
    return sheet.Object().ToWorld().Point(local);
}

// --- What the story has shown and hidden ---

void World::ApplyWorldObjectStates() {
    std::vector<WorldStateObject*> objects = WorldTransform->GetAllInChildren<WorldStateObject>();
    // Records are matched by name alone: objects that share a name are all switched, and a record
    // without an object is passed over.
    for (const auto& [name, active] : Player::Instance.WorldState.WorldObjectStates)
        for (WorldStateObject* object : objects)
            if (object->Object().Name == name)
                object->Object().SetActive(active);
}

void World::SetWorldObjectState(SceneObject& object, bool state) {
    HouseDeeds::SetWorldObjectState(object, state);
}

// Gives the first of that name, or null when none is found, which callers have to check.
template<class Group> static Group* FindGroup(const std::string& name) {
    for (Group* group : Scenes::All<Group>())
        if (group->Object().Name == name)
            return group;
    return nullptr;
}

UpgradeGroup* World::GetUpgradeGroup(const std::string& name) { return FindGroup<UpgradeGroup>(name); }
FixGroup* World::GetFixGroup(const std::string& name) { return FindGroup<FixGroup>(name); }

// --- Rewards ---

// The backend has given the step itself.
void World::OnRepairRewarded(const Resource& reward) {
    if (FixGroup* group = GetFixGroup(reward.ID))
        group->FixStep(reward.Amount, false, false);
}

const Sprite* World::GetRewardIcon(const Resource& reward) {
    if (reward.ResourceType == ResourceType::Animation) {
        const AnimationReward* scene = AnimationRewardCatalog::Instance().GetReward(reward.ID);
        return scene ? scene->RewardIcon : nullptr;
    }
    if (reward.ResourceType == ResourceType::Fix)
        if (const FixGroup* group = GetFixGroup(reward.ID);
            group && reward.Amount >= 0 && reward.Amount < int(group->FixSteps.size()))
            return group->FixSteps[reward.Amount].SeasonRewardUnlockIcon;
    if (reward.ResourceType == ResourceType::Upgrade)
        for (const UpgradeGroup* group : Scenes::All<UpgradeGroup>())
            for (const UpgradeChoice& choice : group->UpgradeChoices)
                if (choice.UnlockId == reward.ID)
                    return choice.SeasonRewardUnlockIcon;
    return nullptr;
}

// True says that the kind of reward belongs here, not that something was shown: an unknown
// animation or repair also gives true.
bool World::CollectReward(const Resource& reward, const Sprite* icon, Vec3 from) {
    switch (reward.ResourceType) {
    case ResourceType::Upgrade: CollectUpgrade(reward, icon, from); return true;
    case ResourceType::Fix: CollectRepair(reward); return true;
    case ResourceType::Animation:
        if (AnimationRewardCatalog::Instance().GetReward(reward.ID)) {
            // Open dialogs would cover the scene, so they go first.
            Dialogs::CloseAll();
            RewardScenes::Instance->Play({reward}, [] {});
        }
        return true;
    default: return false;
    }
}

void World::CollectUpgrade(const Resource& reward, const Sprite* icon, Vec3 from) {
    WorldUI& display = *WorldUI::Instance;
    for (UpgradeGroup* group : Scenes::All<UpgradeGroup>())
        for (const UpgradeChoice& choice : group->UpgradeChoices) {
            if (choice.UnlockId != reward.ID)
                continue;
            // A group that stands in the scene can show the new look at once, and this ends the
            // search.
            if (group->Object().IsActiveInScene())
                return display.UpgradeDialog->OpenForUpgradeUnlock(*group, reward);
            // The group isn't to be seen yet, so the picture flies off and half a second later a
            // dialog tells that the look comes later.
            CurrencyUI::Instance->CreateUpgradeFloater(icon, from, 0.6f);
            After(display, 0.5, [picture = choice.SeasonRewardUnlockIcon] {
                Dialogs::Find<UnlockUpgradeLaterDialog>()->OpenWithIcon(picture);
            });
        }
}

void World::CollectRepair(const Resource& reward) {
    FixGroup* group = GetFixGroup(reward.ID);
    if (!group)
        return;
    Dialogs::CloseAll();
    // Both are given back then.
    auto view = WorldCamera->FixOnPosition("new repair", group->GetFocusPointForFix(reward.Amount), 25);
    // The callback does nothing itself. What it captures keeps the camera and the input held for
    // 0.8 seconds; without it both guards would end with this method.
    After(*this, 0.8, [view, input = BlockInput("new repair")] {});
}

// --- Harvests ---

static constexpr const char* HarvestTutorial = "seasonal_dialog";
// The limit is passed, not reached: the 15th station sends the queue without waiting for the
// timer.
static constexpr std::size_t MostStations = 14;

void World::AddSeasonStationCollectToQueue(const std::string& station) {
    seasonStationCollectQueue.push_back(station);
    // The whole queue is handed over each time, not just the new station.
    BackendQueue::Gather(Calls::CollectStations{seasonStationCollectQueue});
    // Each harvest starts the 5 seconds anew: harvests at 0, 3 and 6 seconds go out together at
    // 11.
    seasonStationQueueTimer = 5;
    if (seasonStationCollectQueue.size() > MostStations)
        SendSeasonStationQueue();
}

void World::CheckSeasonStationQueue() {
    if (seasonStationQueueTimer <= 0 || seasonStationCollectQueue.empty())
        return;
    // Unscaled time, so that a slowed or halted game doesn't hold the report back.
    seasonStationQueueTimer -= Time::UnscaledFrame();
    if (seasonStationQueueTimer <= 0)
        SendSeasonStationQueue();
}

void World::SendSeasonStationQueue() {
    if (seasonStationCollectQueue.empty())
        return;
    // The exchange empties the queue in the same step, so a station can't be reported twice. The
    // timer may run on, as an empty queue stops the check.
    BackendQueue::Report(Calls::CollectStations{std::exchange(seasonStationCollectQueue, {})});
}

void World::OnPause(bool paused) {
    // A paused game may not come back, and what is still in the queue would be lost with it.
    if (paused)
        SendSeasonStationQueue();
}

// The tap that it waits for is the first harvest.
bool World::ShowHarvestFieldsTutorial() {
    if (Player::Instance.HasSeenTutorial(HarvestTutorial))
        return false;
    Ref<SeasonalStation> garden;
    // There is no break, so of several beds that teach the last one found is taken.
    for (SeasonalStation* bed : Scenes::All<SeasonalStation>(true))
        if (bed->TeachesHarvest)
            garden = *bed;
    if (!garden)
        return false;
    auto view = WorldCamera->FixOnPosition("hint at the harvest", garden->Object().Position(), 25);
    // The input is blocked only until the callback has run, but the camera guard is passed on to
    // the next callback and stays until the lesson is finished.
    After(*this, 1, [this, view, garden, input = BlockInput("hint at the harvest")] {
        GameTutorials& tutorials = *GameTutorials::Instance;
        tutorials.ShowTextTutorial("TUTORIALS/TUTORIAL_SEASONAL_SPECIALS_6", {0, -850});
        tutorials.AddCircleToOverlay(OnTutorialCanvas(garden->Object().Position() + Vec3(1, 0.5f, 0)),
                                     {500, 500, 1}, {1000, 1000, 1});
        tutorials.OnTutorialFinished = [view, garden]() mutable {
            view.Release();
            // Noted before the harvest, and also when the garden has gone meanwhile, so the lesson
            // doesn't come again.
            Player::Instance.AddSeenTutorial(HarvestTutorial);
            if (garden)
                garden->Harvest();
        };
    });
    // The lesson is only planned here, but true already lets the visit drop its other openings.
    return true;
}

}
