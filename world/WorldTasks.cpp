/*
 * Carries out the steps of a scene that act on the house, the garden and the people in them.
 * OnStart looks up what a step names and returns true when the step is over at once; otherwise
 * OnUpdate goes on, frame by frame, until it returns true. OnFinish sets the end state, and OnSkip
 * brings about the same end without the way there, even for a step that hasn't begun. Foretell
 * writes lasting results into the player's state ahead of the step. Some steps also read the
 * playing scene, to learn who is at work or in the picture.
 */
#include "world/WorldTasks.h"

#include "base/Contains.h"
#include "base/Text.h"
#include "kit/DisplayLocks.h"
#include "kit/SceneChange.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/dialogs/NameInputDialog.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/Input.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "platform/Walking.h"
#include "session/HouseDeeds.h"
#include "session/Player.h"
#include "story/StoryBook.h"
#include "story/StoryCheck.h"
#include "story/book/StoryNotices.h"
#include "story/cutscene/StoryPopupAnimationDirector.h"
#include "story/people/Figures.h"
#include "world/World.h"
#include "world/WorldCamera.h"
#include "world/WorldUI.h"
#include "world/objects/UpgradeDialog.h"
#include "world/objects/UpgradeGroup.h"
#include "world/objects/WeatherControl.h"
#include "world/people/MessageBalloon.h"
#include "world/people/WorldCharacter.h"
#include "world/people/WorldCharacterController.h"
#include "world/scene/Foreground.h"

#include <algorithm>

namespace ORVO {

// Only steps that have begun count, so somebody whose first step is still to come isn't in the
// scene yet. Whatever a WorldCharacterTask does counts, be it a walk or a change of outfit.
bool IsInScene(const std::string& person) {
    const auto* director = StoryPopupAnimationDirector::Instance.Get();
    if (!director || !director->IsPlaying())
        return false;
    const auto& steps = director->Animation->Tasks();
    return std::any_of(steps.begin(), steps.end(), [&](const auto& step) {
        if (!step->IsActive() && !step->IsFinished())
            return false;
        const auto* leads = dynamic_cast<const WorldCharacterTask*>(step.get());
        const auto* acts = dynamic_cast<const WorldAnimationTask*>(step.get());
        return (leads && leads->CharacterName == person) || (acts && acts->CharacterName == person);
    });
}

static WorldCamera* TheCamera() { return World::Instance ? World::Instance->WorldCamera.Get() : nullptr; }

// --- Moving things ---

bool TransformTask::OnStart() {
    target = Scenes::FindActive(TargetName);
    if (!target)
        return true;
    bool local = Scope == TransformScope::Local;
    Walker* walks = target->Get<Walker>();
    // Only a walker that was on is remembered, so LetWalk never switches on one that was off
    // before this step.
    walker = walks && walks->Enabled() ? walks : nullptr;
    if (walker)
        walker->SetEnabled(false);
    startPosition = local ? target->LocalPosition() : target->Position();
    startRotation = local ? target->LocalRotation() : target->Rotation();
    startScale = target->LocalScale();
    timer = 0;
    // Without a duration the step is over here, before OnUpdate would divide by it; OnFinish sets
    // the end state.
    return Duration == 0;
}

// Sets the state at a fraction of the way, always reckoned from the start values and not from the
// last frame, so no error adds up. With a start X of 10, a Position.X of 4 and a fraction of 0.5,
// World gives 7 and Offset gives 12.
void TransformTask::Show(float fraction) {
    bool offset = Scope == TransformScope::Offset, local = Scope == TransformScope::Local;
    if (TransformPosition) {
        Vec3 position = Mix(startPosition, offset ? startPosition + Position : Position, fraction);
        local ? target->SetLocalPosition(position) : target->SetPosition(position);
    }
    if (TransformRotation) {
        Quat end = Quat::Euler(Rotation);
        // The offset is multiplied on the right, so it turns the object about its own axes as they
        // stood at the start.
        Quat rotation = Nlerp(startRotation, offset ? startRotation * end : end, fraction);
        local ? target->SetLocalRotation(rotation) : target->SetRotation(rotation);
    }
    // Scale is local in every scope. Offset adds to it and doesn't multiply: a start of 1 with the
    // default Scale of 1 ends at 2.
    if (TransformScale)
        target->SetLocalScale(Mix(startScale, offset ? startScale + Scale : Scale, fraction));
}

bool TransformTask::OnUpdate() {
    if (!target)
        return true;
    // Cutting the timer off at Duration makes the comparison below exact: with a Duration of 1,
    // 0.98 and a frame of 0.033 become 1, not 1.013.
    timer = std::min(Duration, timer + Time::Frame());
    Show(EaseCurve.At(timer / Duration));
    return timer == Duration;
}

// Show(1) doesn't ask the curve, so the object ends exactly at its goal whatever the curve's last
// value is.
void TransformTask::OnFinish() {
    if (target)
        Show(1);
    LetWalk();
}

void TransformTask::LetWalk() {
    if (walker)
        walker->SetEnabled(true);
    // Forgotten once it is on again, so a second call does nothing.
    walker = nullptr;
}

// Offset needs the start values, which OnStart takes. A step that is under way keeps those it has;
// taking them again halfway would add the whole offset to a part of it.
void TransformTask::OnSkip() {
    if (!target) // it hasn't begun
        OnStart();
    OnFinish();
}

// --- The camera ---

bool CameraFocusTask::GetEndPosition(Vec3& position) const {
    const SceneObject* target = TargetName.empty() ? nullptr : Scenes::FindActive(TargetName);
    if (!TheCamera() || (!target && !TargetName.empty()))
        return false;
    // At a Distance of 25, people up to 11.25 units to the left or right of the free point are
    // taken into the picture; whoever is further off is left out.
    constexpr float wide = 0.45f; // of its distance such a window shows to either side
    std::vector<Vec3> people = FixTask::PeopleAtWork();
    if (!target) // it looks at them
        for (const WorldCharacter* person : Scenes::All<WorldCharacter>())
            if (Vec3 there = person->Object().Position();
                IsInScene(person->CharacterName) && std::abs(there.X - FreePoint.X) < Distance * wide)
                people.push_back(there);
    position = TheCamera()->GetPositionToSee(target ? target->Position() + TargetOffset : FreePoint, Distance,
                                             people);
    return true;
}

bool CameraFocusTask::OnStart() {
    Vec3 end;
    if (!GetEndPosition(end))
        return true;
    // Held from here until OnFinish or OnCancel, so the player's fingers don't pull against the
    // move.
    camera = TheCamera()->Hold("step of a scene");
    ClearForeground();
    startPosition = TheCamera()->Object().Position();
    timer = 0;
    return Duration == 0;
}

bool CameraFocusTask::OnUpdate() {
    Vec3 end;
    if (!GetEndPosition(end))
        return true;
    timer = std::min(Duration, timer + Time::Frame());
    // The start stays fixed while the end may shift, so the camera follows a moving target without
    // a jump at the end.
    TheCamera()->Object().SetPosition(Mix(startPosition, end, EaseCurve.At(timer / Duration)));
    return timer == Duration;
}

// Needs a world. Both callers come here only after GetEndPosition has succeeded, which it doesn't
// without one.
void CameraFocusTask::ClearForeground() const {
    const SceneObject* target = TargetName.empty() ? nullptr : Scenes::FindActive(TargetName);
    World::Instance->Get<Foreground>()->ShowInScene(target ? target->Position() : FreePoint, target,
                                                    Distance);
}

void CameraFocusTask::MoveToEnd() {
    Vec3 end;
    if (!GetEndPosition(end))
        return;
    TheCamera()->Object().SetPosition(end);
    ClearForeground(); // it may have been skipped
}

void CameraFocusTask::OnFinish() {
    // Moved before the hold is released, so the player takes the camera over at its final place.
    MoveToEnd();
    camera.Release();
    const FixGroup* work = TargetName.empty() ? nullptr : World::GetFixGroup(TargetName);
    // Only a repair with an entry in the player's state counts; a free point or any other target
    // leaves the people where they are.
    if (work && Player::Instance.WorldState.FixGroupStates.Contains(TargetName))
        work->MakeRoom(); // one last look at what is done, and nobody cut off at its edge
}

void CameraFocusTask::OnSkip() { OnFinish(); }

bool CameraUserControlTask::OnStart() {
    // The sense is turned round: a step that gives the player control ends the scene's hold, and
    // one that takes it away renews it.
    if (TheCamera())
        TheCamera()->HoldForScene(!UserControlled);
    return true;
}

// --- The house ---

bool WorldTask::OnStart() {
    if (Action == WorldTaskAction::PlayAnimation) {
        if (Animator* animator = FindAnimator())
            animator->SetTrigger(AnimationTrigger);
        return true;
    }
    WorldStateObject* thing = FindObject();
    // A foretold state is already kept, so the step only shows it. The mark goes when the last
    // foretold state is reached: with "show" and then "hide" foretold, it holds false, survives
    // the first step and is cleared by the second.
    if (thing && thing->Foretold) {
        thing->Object().SetActive(State);
        if (State == thing->Foretold)
            thing->Foretold.reset();
    } else if (thing)
        World::Instance->SetWorldObjectState(thing->Object(), State);
    return true;
}

// An animation leaves nothing to keep. The state before this step is what an earlier foretold step
// will leave, or else what is to be seen now, so several steps for one object follow on from each
// other.
void WorldTask::Foretell() {
    WorldStateObject* thing = Action == WorldTaskAction::PlayAnimation ? nullptr : FindObject();
    if (!thing)
        return;
    const SceneObject& object = thing->Object();
    HouseDeeds::KeepWorldObjectState(object.Name, thing->Foretold.value_or(object.IsActive()), State);
    thing->Foretold = State;
}

WorldStateObject* WorldTask::FindObject() const {
    if (World::Instance)
        for (WorldStateObject* object : World::Instance->WorldTransform->GetAllInChildren<WorldStateObject>())
            if (object->Object().Name == TargetName)
                return object;
    return nullptr;
}

// An animal's hangs below it.
Animator* WorldTask::FindAnimator() const {
    if (const SceneObject* target = Scenes::FindActive(TargetName))
        for (Animator* animator : target->GetAllInChildren<Animator>())
            if (animator->HasParameter(AnimationTrigger))
                return animator;
    return nullptr;
}

// Uses the same searches as OnStart, so what is reported here is what would make the step do
// nothing there.
std::string WorldTask::WhatIsMissing() const {
    if (Action == WorldTaskAction::SwitchActiveState)
        return FindObject() ? ""
                            : Format("\"{0}\" can't be shown or hidden: it isn't `remembered` in ../world",
                                     TargetName);
    return FindAnimator() ? "" : Format("nothing of \"{0}\" does \"{1}\"", TargetName, AnimationTrigger);
}

bool DestroyTask::OnStart() {
    if (SceneObject* object = Scenes::FindActive(Name))
        object->Destroy();
    return true;
}

bool InstantiateTask::OnStart() {
    if (!Prefab)
        return true;
    // A parent that isn't found counts as none, and the copy is made all the same.
    SceneObject& made = Prefab->Copy(ParentName.empty() ? nullptr : Scenes::FindActive(ParentName));
    // Later steps, such as a DestroyTask, find the copy by this name.
    made.Name = Name;
    if (const Camera* camera = Camera::Main()) // like all that stands there
        made.SetRotation(camera->Object().Rotation());
    for (SpriteRenderer* part : made.GetAllInChildren<SpriteRenderer>())
        part->UseMaterial(World::Material());
    return true;
}

std::optional<HomeTask::View> HomeTask::Latest() {
    const StoryBook& book = StoryBook::Instance();
    const std::vector<const SceneText*> scenes = ScenesOf(book);
    std::vector<std::string> repairs;
    for (const auto& [name, steps] : Player::Instance.WorldState.FixGroupStates)
        repairs.insert(repairs.begin(), "repair " + name);
    // Each name was put in front, so the last entry of FixGroupStates comes first: A, B, C are
    // tried as C, B, A. Repairs are the outer loop so that this order decides and not that of the
    // scenes. When the scene of C names no home, the search goes on with B.
    for (const std::string& repair : repairs)
        for (const SceneText* scene : scenes) {
            // The outline is enough to rule a scene out, which saves making its steps.
            if (std::none_of(scene->Lines.begin(), scene->Lines.end(),
                             [&](const Outline& line) { return line.Text.starts_with(repair); }))
                continue;
            const auto made = book.MakeScene(*scene);
            for (const auto& step : made->Tasks())
                if (const auto* home = dynamic_cast<const HomeTask*>(step.get()))
                    return home->Home;
        }
    return {};
}

bool EnvironmentControlTask::OnStart() {
    using Change = WeatherControlTaskAction;
    // Thunder is the one action that only exists while the scene plays. The others do the same
    // when played as when skipped, and a skipped thunder does nothing.
    if (WeatherControl::Instance && Action == Change::Thunder)
        WeatherControl::Instance->Thunder(ThunderStrength, ThunderTime);
    else
        OnSkip();
    return true;
}

void EnvironmentControlTask::OnSkip() {
    if (!WeatherControl::Instance)
        return;
    if (Action == WeatherControlTaskAction::ChangeEnvironment)
        WeatherControl::Instance->ChangeSeason(Season);
    else if (Action == WeatherControlTaskAction::ChangeTime)
        WeatherControl::Instance->ChangeTime(Time);
}

void EnvironmentControlTask::Foretell() {
    WorldState& house = Player::Instance.WorldState;
    if (Action == WeatherControlTaskAction::ChangeEnvironment)
        house.CurrentEnvironmentSeason = Season;
    else if (Action == WeatherControlTaskAction::ChangeTime)
        house.CurrentEnvironmentTime = Time;
    else
        return;
    // Reached only after a change of season or time, as thunder leaves nothing to save.
    HouseDeeds::SaveSeasonAndTime();
}

bool FixTask::OnStart() {
    FixGroup* group = World::GetFixGroup(FixGroupName);
    if (!group) {
        // Without a world no repair can be found, so only a name missing from an existing world is
        // logged. The scene goes on either way.
        if (World::Instance)
            Log::Error(Format("{0}: there is no repair \"{1}\"", Where, FixGroupName));
        return true;
    }
    repair = group->FixStep(FixLevel, false, true);
    return false;
}

// The look has been chosen, and the chooser is on its way out.
bool FixTask::HasBrought() const {
    // True earlier than the end of the step, which OnUpdate holds back for as long as the chooser
    // counts as open.
    return IsFinished() ||
           (IsActive() && !repair.Running() && WorldUI::Instance && WorldUI::Instance->UpgradeDialog &&
            WorldUI::Instance->UpgradeDialog->IsClosing());
}

std::vector<Vec3> FixTask::PeopleAtWork() {
    const auto* director = StoryPopupAnimationDirector::Instance.Get();
    auto* people = WorldCharacterController::Instance.Get();
    std::vector<Vec3> places;
    if (!director || !director->IsPlaying() || !people)
        return places;
    // The first repair that isn't finished decides, and a camera move still to come before it ends
    // the search. Focus (active), message, repair gives the workers of that repair; focus
    // (active), focus (to come), repair gives nobody, because the camera will have left by then.
    for (const auto& step : director->Animation->Tasks()) {
        if (step->IsFinished())
            continue;
        if (const auto* repair = dynamic_cast<const FixTask*>(step.get())) {
            for (const Worker& worker : repair->Workers)
                if (const WorldCharacter* person = people->GetWorldCharacter(worker.Name))
                    places.push_back(person->Object().Position());
            break;
        }
        if (dynamic_cast<const CameraFocusTask*>(step.get()) && !step->IsActive())
            break; // it leaves before
    }
    return places;
}

// Whoever had to step aside goes on where they stand then.
void FixTask::LetWork(const FixGroup& group) {
    auto* people = WorldCharacterController::Instance.Get();
    for (Worker& worker : Workers) {
        WorldCharacter* person = people ? people->GetWorldCharacter(worker.Name) : nullptr;
        // Whoever still has a path is walking, and a working animation would break into the walk.
        // Their turn comes in a later frame, as this runs in each one.
        if (!person || person->NavMeshAgent->HasPath())
            continue;
        // Compared with what the body does now, so an animation isn't started afresh every frame,
        // and at the end only the work is broken off and nothing else that they may be doing.
        const bool isAtIt = person->BodyAnimation() == worker.Does;
        if (group.IsUnderWay() && !isAtIt)
            person->PlayBodyAnimation(worker.Does, 0.25f);
        if (group.IsUnderWay())
            continue;
        if (isAtIt)
            person->PlayBodyAnimation(person->DefaultBodyAnimation, 0.25f);
        // The exchange hands over the old name and leaves "" behind, so the tool is taken away
        // once and not again in the next frame.
        if (!worker.Tool.empty())
            person->RemoveProp(ToolHand, std::exchange(worker.Tool, ""));
    }
}

// A repair that brings a new decoration lasts until its look is chosen.
bool FixTask::OnUpdate() {
    const FixGroup* group = World::GetFixGroup(FixGroupName);
    if (group)
        LetWork(*group);
    // The tween may end while the player is still choosing, so both have to be over.
    if (repair.Running() || (WorldUI::Instance && WorldUI::Instance->IsChooserOpen()))
        return false;
    if (group)
        group->MakeRoom(); // the words that follow may stay there for long
    return true;
}

void FixTask::OnSkip() {
    if (FixGroup* group = World::GetFixGroup(FixGroupName))
        group->FixStep(FixLevel, true, true);
}

bool UnlockUpgradeTask::OnStart() {
    Unlock(false);
    return true;
}

void UnlockUpgradeTask::Unlock(bool instant) {
    UpgradeGroup* group = World::GetUpgradeGroup(UpgradeGroupName);
    if (!group)
        return;
    // The group is set to the choice before the branches below, so a preview shows it, too.
    for (int i = 0; i < int(group->UpgradeChoices.size()); ++i)
        if (group->UpgradeChoices[i].UnlockId == UnlockId)
            group->SetChoice(i, instant);
    auto* director = StoryPopupAnimationDirector::Instance.Get();
    // A preview returns before UnlockedUpgrades and SaveChoice, so the player's own state stays as
    // it was.
    if (director && director->PreviewMode) {
        director->PreviewEnds.Add(*group, &UpgradeGroup::SetCurrentChoice);
        group->PlayFinalChoiceEffects();
        return;
    }
    std::vector<std::string>& unlocked = Player::Instance.UnlockedUpgrades;
    // The same scene may be played again; the list keeps each id once.
    if (!Contains(unlocked, UnlockId))
        unlocked.push_back(UnlockId);
    group->SaveChoice(false);
}

// --- People ---

bool WorldMessageTask::OnStart() {
    timer = 0;
    auto* people = WorldCharacterController::Instance.Get();
    // A message that can't be shown is passed over without holding up the scene: a solo one while
    // a dialog is open or when its turn hasn't come, and any whose text contains the player's
    // placeholder.
    if (!people || !WorldUI::Instance ||
        (SoloMessage && (WorldUI::IsAnyDialogOpened() || !people->CanShowSoloWorldMessage(Time))) ||
        Localisation::Raw(Message).find("{[PLAYER]}") != std::string::npos)
        return true;
    WorldCharacter* speaker = CharacterName.empty() ? nullptr : people->GetWorldCharacter(CharacterName);
    // A named speaker who isn't there silences the message; without a name the offset itself is
    // the place.
    if (!speaker && !CharacterName.empty())
        return true;
    balloon = WorldUI::Instance->GetUnusedMessageBalloon();
    // Lifts the balloon above what is held up: the default height of 2 becomes 2.8.
    const float umbrella = speaker && Figures::HoldsSomethingUp(speaker->Object()) ? 0.8f : 0;
    balloon->Open(Message, speaker ? &speaker->Object() : nullptr, BalloonOffset + Vec3(0, umbrella, 0),
                  Time == 0);
    // Only a balloon that waits for a tap goes on the stack, where GoBack ends it; a timed one
    // closes by itself.
    if (Time == 0)
        NavigationManager::AddToStack(*this);
    return false;
}

bool WorldMessageTask::OnUpdate() {
    // Before the two colons only a type can be meant, so this is the clock, while Time alone is
    // the member with the seconds to show.
    timer += Time::Frame();
    if (SoloMessage && WorldUI::IsAnyDialogOpened()) // nobody chats behind a window
        return true;
    // Taps in the first 0.2 seconds don't count, so one meant for the step before can't close the
    // balloon unread.
    return Time > 0 ? timer >= Time : timer > 0.2f && Input::PressedNow();
}

void WorldMessageTask::CloseBalloon() {
    NavigationManager::Remove(*this);
    if (balloon)
        balloon->Close();
    // Balloons are used again, so a second call mustn't close one that speaks for somebody else by
    // then.
    balloon = nullptr;
}

Character* WorldAnimationTask::GetCharacter() const {
    auto* people = WorldCharacterController::Instance.Get();
    return people ? people->GetWorldCharacter(CharacterName) : nullptr;
}

void WorldCharacterTask::SetWalkStuckTimeout(float seconds, std::function<void()> onStuck) {
    stuckTimeout = seconds;
    onWalkStuck = std::move(onStuck);
}

// Settles the goal at the moment of starting or skipping. A target that isn't found falls back to
// MovePosition and MoveRotation. The result tells only whether the person is there.
bool WorldCharacterTask::FindCharacter() {
    auto* people = WorldCharacterController::Instance.Get();
    character = people ? people->GetWorldCharacter(CharacterName) : nullptr;
    const SceneObject* target = TargetName.empty() ? nullptr : Scenes::FindActive(TargetName);
    position = target ? target->Position() : MovePosition;
    float turned = target ? target->Rotation().Euler().Y : MoveRotation.Y;
    // The thing beside them overrules any other heading. From a place at X 400, a thing at 398
    // gives -20 degrees, one at 402 or at 400 itself gives 20. Face measures from where the person
    // stands now, the other actions from the goal.
    if (const SceneObject* thing = Beside.empty() ? nullptr : Scenes::FindActive(Beside)) {
        const Vec3 here =
            character && Action == WorldCharacterAction::Face ? character->Object().Position() : position;
        turned = thing->Position().X < here.X ? -20.0f : 20.0f;
    }
    rotation = Quat::Euler({0, turned, 0});
    return bool(character);
}

void WorldCharacterTask::Foretell() {
    // Only people the story book knows are entered into the house.
    if (StoryBook::Instance().GetStoryCharacter(CharacterName))
        HouseDeeds::AddWorldCharacter(CharacterName);
}

void WorldCharacterTask::Place() {
    // While the walker is on, the move goes through it and not past it.
    if (character->NavMeshAgent->Enabled())
        character->NavMeshAgent->Warp(position);
    else
        character->Object().SetPosition(position);
    character->Object().SetRotation(rotation);
}

bool WorldCharacterTask::OnStart() {
    if (!FindCharacter())
        return true;
    if (Action != WorldCharacterAction::WalkTo) {
        Act();
        return true;
    }
    stuckTimer = 0;
    // Put there before WalkTo, so the way begins at the edge of the view.
    if (FromEdgeOfView)
        character->PlaceOutOfView();
    character->WalkTo(position, WalkSpeed);
    return false;
}

// Does the step in one go. OnStart uses it for all but walking, and OnSkip for everything.
void WorldCharacterTask::Act() {
    switch (Action) {
    case WorldCharacterAction::MoveCharacter:
        Place();
        WorldCharacterController::Instance->KeepApart(*character);
        if (const FixGroup* work = Beside.empty() ? nullptr : World::GetFixGroup(Beside))
            work->ClearTheWay(); // while nobody sees it
        return;
    // Comes only from OnSkip: a skipped walk puts the person at its goal.
    case WorldCharacterAction::WalkTo: return Place();
    case WorldCharacterAction::AddProp:
        if (PropPrefab)
            character->AddProp(Socket, *PropPrefab, PropName);
        return character->TakeLight();
    case WorldCharacterAction::RemoveProp: return character->RemoveProp(Socket, PropName);
    case WorldCharacterAction::SetNavMesh: return character->NavMeshAgent->SetEnabled(SetNavMesh);
    case WorldCharacterAction::SetOutfit: return character->ChangeOutfit(Outfit);
    case WorldCharacterAction::Face: return character->Object().SetRotation(rotation);
    }
}

bool WorldCharacterTask::OnUpdate() {
    if (!character)
        return true;
    const Walker& walker = *character->NavMeshAgent;
    // Only standing still without a break counts: with a timeout of 2, one frame at a speed of 0.5
    // or more starts the two seconds again.
    if (walker.Velocity().Length() >= 0.5f)
        stuckTimer = 0;
    else if (stuckTimeout > 0 && (stuckTimer += Time::Frame()) >= stuckTimeout) {
        // Cleared before the call, so it happens once, and a new timeout that the callback sets
        // isn't wiped out.
        stuckTimeout = 0;
        if (onWalkStuck)
            onWalkStuck();
        return false;
    }
    if (walker.RemainingDistance() >= 0.05f)
        return false;
    character->SetDefaultAnimations();
    SceneObject& object = character->Object();
    // Turns by about three tenths of what is left in each frame, fast at first and then gently. A
    // quarter turn takes roughly 11 frames to come within the two degrees asked for below.
    object.SetRotation(Nlerp(object.Rotation(), rotation, 0.3f));
    return Vec3::Dot(object.Forward(), rotation * Vec3(0, 0, 1)) > std::cos(2 * Pi / 180);
}

void WorldCharacterTask::OnFinish() {
    if (Action == WorldCharacterAction::WalkTo && character)
        character->PlayDefaultAnimations();
}

// Leaves the person where they are, unlike a skip. Without the reset they would walk on to a goal
// that nobody waits for.
void WorldCharacterTask::OnCancel() {
    if (Action != WorldCharacterAction::WalkTo || !character)
        return;
    character->NavMeshAgent->ResetPath();
    character->PlayDefaultAnimations();
}

void WorldCharacterTask::OnSkip() {
    if (FindCharacter())
        Act();
}

// --- Not on the stage and not in the garden ---

bool GameTask::OnStart() {
    if (Player::Instance.GetRealLives() > 0) {
        // Taken before the change of scene begins, and kept as long as this step exists.
        display = HideDisplay("way to a level");
        SceneChange::Instance->LoadScene("Match3", false);
    } else if (WorldUI::Instance)
        WorldUI::Instance->LevelOffered.Raise();
    return true;
}

bool NameInputTask::OnStart() {
    auto* dialog = Dialogs::Find<NameInputDialog>();
    if (Player::Instance.GetPlayerName() || !dialog)
        return true;
    // The result is turned round: when the dialog opens, the step waits for its callback, and when
    // it doesn't, the step is done. The callback holds a Ref because the scene may be gone before
    // the player has typed a name.
    return !dialog->OpenDialog([self = Ref<Task>(this)] {
        if (self)
            self->FinishTask();
    });
}

}
