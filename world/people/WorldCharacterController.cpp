/*
 * Keeps the characters who are in the world, creates and removes them, and judges where they may
 * stand and when they may act or speak. GetWorldCharacter is the way in: it returns the one
 * present or builds them at a spawn point, and HouseDeeds is told of each arrival and departure.
 * The questions about places combine the sightlines, the bottom bar and the whereabouts of the
 * others; FindPlaceNear, KeepApart and LookForBetterPlaces build on them. Instance is set in
 * OnCreate and used unchecked by spawns, sockets and characters, so the controller has to be there
 * before them.
 */
#include "world/people/WorldCharacterController.h"

#include "base/Contains.h"
#include "kit/SceneChange.h"
#include "kit/tutorials/GameTutorials.h"
#include "platform/Engine.h"
#include "platform/EngineRandom.h"
#include "platform/Interface.h"
#include "platform/Scenes.h"
#include "platform/Tween.h"
#include "platform/Walking.h"
#include "session/HouseDeeds.h"
#include "session/Player.h"
#include "story/StoryBook.h"
#include "story/cutscene/StoryPopupAnimationDirector.h"
#include "world/BottomBar.h"
#include "world/World.h"
#include "world/WorldCamera.h"
#include "world/WorldUI.h"
#include "world/people/WorldCharacter.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace ORVO {

Ref<WorldCharacterController> WorldCharacterController::Instance;

void WorldCharacterSpawn::OnCreate() {
    WorldCharacterController::Instance->WorldCharacterSpawns.push_back(*this);
}

void WorldCharacterController::OnCreate() { Instance = this; }

void WorldCharacterController::OnStart() {
    StoryPopupAnimationDirector::Instance->HoldsWorld.Add(*this,
                                                          &WorldCharacterController::OnStoryHoldsWorld);
    StoryBook::Celebrates.Add(*this, &WorldCharacterController::OnCelebration);
}

// Runs on below zero, which does no harm as the only question is whether it is above.
void WorldCharacterController::OnUpdate() { soloWorldMessageCooldownTimer -= Time::Frame(); }

void WorldCharacterController::OnStoryHoldsWorld(bool holds) {
    if (holds)
        CancelAllWorldCharacterTasks();
}

// Nobody is in two places.
void WorldCharacterController::OnCelebration(bool begins) {
    for (const auto& [name, person] : worldCharacters) {
        if (!person)
            continue;
        // The group is added at the first celebration and used again later. People are only faded,
        // so what they were doing goes on.
        auto* group = person->Object().Get<CanvasGroup>();
        FadeTo(group ? *group : person->Object().Add<CanvasGroup>(), begins ? 0 : 1, 0.3);
    }
}

WorldCharacterController::View WorldCharacterController::GetView() {
    const WorldCamera& camera = *World::Instance->WorldCamera;
    Vec3 focus = camera.GetWorldFocusPoint();
    // The radius is the distance from the middle of the picture to its edge in the world, so all
    // that is measured by it follows the zoom.
    return {focus, Distance(focus, camera.GetWorldEdgePoint())};
}

Vec3 WorldCharacterController::GetWorldEnterCameraFocusPoint() const {
    const CameraStart* start = &DefaultCameraFocusPoint;
    std::size_t chapter = std::size_t(Player::Instance.CurrentChapter());
    // Without a point for this chapter, or when coming from the Welcome scene, the default start
    // is used.
    if (SceneChange::Instance->PreviousScene != "Welcome" && chapter < ChapterCameraFocusPoints.size() &&
        ChapterCameraFocusPoints[chapter].Point)
        start = &ChapterCameraFocusPoints[chapter];
    Vec2 aside = EngineRandom::InCircle() * start->Range;
    return start->Point->Position() + Vec3(aside.X, 0, aside.Y);
}

// --- Who is there ---

void WorldCharacterController::SpawnWorldCharacters() {
    // Goes through a copy, because GetWorldCharacter reports each newcomer to HouseDeeds, which
    // may change the list during the loop.
    for (const std::string& name : std::vector<std::string>(Player::Instance.WorldState.WorldCharacters))
        if (WorldCharacter* character = GetWorldCharacter(name))
            character->FindStartAnimation();
}

WorldCharacter* WorldCharacterController::GetWorldCharacter(const std::string& name) {
    if (WorldCharacter* present = worldCharacters.Get(name).Get())
        return present;
    const StoryCharacter* person = StoryBook::Instance().GetStoryCharacter(name);
    // A name that the story doesn't know gives null, and nothing is recorded for it.
    if (!person)
        return nullptr;
    WorldCharacter* character;
    {
        Building build;
        character = &WorldCharacter::Build(*CharacterParent, *person);
        character->Object().SetPosition(GetSpawnPosition(name));
        if (const Habits* habits = CharacterHabits.Find(name)) {
            character->EnterWorldStartAnimations = habits->Start;
            character->WorldAnimations = habits->Anywhere;
        }
    }
    worldCharacters.Set(name, character);
    HouseDeeds::AddWorldCharacter(name);
    return character;
}

void WorldCharacterController::RemoveWorldCharacter(WorldCharacter& character) {
    // Copied, since the character and its own name may be gone after Destroy while the name is
    // still needed twice.
    std::string name = character.CharacterName;
    if (WorldCharacter* present = worldCharacters.Get(name).Get())
        present->Object().Destroy();
    worldCharacters.Remove(name);
    HouseDeeds::RemoveWorldCharacter(name);
}

Vec3 WorldCharacterController::GetSpawnPosition(const std::string& characterName) const {
    const WorldCamera& camera = *World::Instance->WorldCamera;
    Vec3 focus = camera.GetWorldFocusPoint();
    float nearest = std::numeric_limits<float>::max();
    const WorldCharacterSpawn* best = nullptr;
    for (const auto& spawn : WorldCharacterSpawns) {
        if (!spawn)
            continue;
        // The first spawn that still exists is kept in reserve. The nearest one to the focus that
        // fits replaces it: active, out of view unless it works in view, and open to this name or
        // to everybody. With no spawn at all, the focus itself is used.
        if (!best) // better than nothing
            best = spawn.Get();
        const auto& list = spawn->CharacterList;
        Vec3 place = spawn->Object().Position();
        float distance = Distance(place, focus);
        if (distance < nearest && spawn->Object().IsActiveInScene() &&
            (spawn->WorksInView || !camera.IsPointInView(place, 0.1f)) &&
            (list.empty() || Contains(list, characterName))) {
            nearest = distance;
            best = spawn.Get();
        }
    }
    return best ? best->Object().Position() : focus;
}

// --- What they may do ---

static bool IsBusyWithPlayer() {
    return World::IsPlayingStory() || GameTutorials::Instance->IsShowingTutorial();
}

bool WorldCharacterController::IsGoodPlace(Vec3 place, const WorldCharacter& character) const {
    auto isTaken = [&](const auto& entry) {
        const WorldCharacter* other = entry.second.Get();
        if (!other || other == &character)
            return false;
        // Measured to where the other is going, so two people don't choose the same spot while
        // both are still walking. Somebody 1 to the side and 1 behind is too near; at 1.2 to the
        // side the place is free.
        Vec3 away = other->Whereabouts() - place;
        return std::abs(away.X) < 1.2f && std::abs(away.Z) < 1.5f;
    };
    return std::none_of(worldCharacters.begin(), worldCharacters.end(), isTaken) &&
           GetSightlines().IsSeen(place) && GetSightlines().HidesNothing(place) &&
           !GetSightlines().WearsAnything(place) && !WorldUI::Instance->BottomBar->Covers(place);
}

const Sightlines& WorldCharacterController::GetSightlines() const {
    constexpr double current = 0.5; // seconds
    // Collecting the sightlines anew for each question would be costly, as one search asks for
    // many places. They are kept for half a second of game time; a seenAt below 0 forces a new
    // start.
    if (seenAt < 0 || Time::Game() > seenAt + current) {
        seenAt = Time::Game();
        sightlines = {};
        sightlines.Add(*World::Instance->WorldTransform);
    }
    return sightlines;
}

std::optional<Vec3> WorldCharacterController::FindPlaceNear(Vec3 here, const WorldCharacter& character,
                                                            const std::function<bool(Vec3)>& isWanted) const {
    std::optional<Vec3> best;
    // A grid of 17 by 15 places around here. The distance is compared first, so places farther
    // than the best so far skip the dearer checks.
    for (float x = -6; x <= 6; x += 0.75f)
        for (float z = -3; z <= 4; z += 0.5f) {
            Vec3 place = here + Vec3(x, 0, z);
            // Ground::Nearest writes back into place, so the checks after it and the result use
            // the point on the ground, not that of the grid.
            if ((!best || Distance(here, place) < Distance(here, *best)) &&
                Ground::Nearest(place, 0.2f, place) && isWanted(place) && IsGoodPlace(place, character) &&
                HidesNobody(place, character))
                best = place;
        }
    return best;
}

// Whoever stands behind somebody can't be seen, and a little farther back their balloon covers them.
static bool Hides(Vec3 one, Vec3 another) {
    // A larger Z is farther back. Another who stands 2 behind and 0.5 aside is covered by the
    // body, one 3 behind and 1.5 aside by the balloon. Just in front, down to −0.9, counts as too
    // close as well.
    Vec3 before = another - one;
    return (std::abs(before.X) < 1 && before.Z > -0.9f && before.Z < 2.4f) ||
           (std::abs(before.X) < 1.7f && before.Z > 1.2f && before.Z < 4.5f);
}

bool WorldCharacterController::HidesNobody(Vec3 place, const WorldCharacter& character) const {
    return std::none_of(worldCharacters.begin(), worldCharacters.end(), [&](const auto& entry) {
        const WorldCharacter* other = entry.second.Get();
        // Asked both ways, as Hides looks mainly backwards: the newcomer must neither cover the
        // other nor be covered.
        return other && other != &character &&
               (Hides(place, other->Whereabouts()) || Hides(other->Whereabouts(), place));
    });
}

// The one who has arrived stays, and the others make room. They are moved at once instead of
// walking, and those for whom no place is found stay where they are.
void WorldCharacterController::KeepApart(const WorldCharacter& arrived) {
    for (const auto& [name, other] : worldCharacters) {
        if (!other || other.Get() == &arrived)
            continue;
        Vec3 there = other->Object().Position();
        if (!HidesNobody(there, *other))
            if (auto place = FindPlaceNear(there, *other, [](Vec3) { return true; }))
                other->NavMeshAgent->Warp(*place);
    }
}

void WorldCharacterController::LookForBetterPlaces() {
    constexpr float speed = 2;
    // What can be seen may just have changed, so the kept sightlines are thrown away before the
    // first question.
    seenAt = -1;
    for (const auto& [name, person] : worldCharacters) {
        // Left alone are those already on a path and those at a socket, whose place is fixed by
        // what they do there.
        if (!person || person->NavMeshAgent->HasPath() ||
            person->CurrentAction() == WorldCharacter::Action::Socket)
            continue;
        Vec3 here = person->Object().Position();
        if (GetSightlines().IsSeen(here) && GetSightlines().HidesNothing(here))
            continue;
        if (auto place = FindPlaceNear(here, *person, [](Vec3) { return true; })) {
            // The action must end before the walk starts; cancelled afterwards, it would reset
            // walking and the clips of somebody already on their way.
            person->CancelCurrentAction();
            person->WalkTo(*place, speed);
        }
    }
}

bool WorldCharacterController::IsAnybodyWalkingAt(Vec3 place, Vec2 within) const {
    return std::any_of(worldCharacters.begin(), worldCharacters.end(), [&](const auto& entry) {
        const WorldCharacter* person = entry.second.Get();
        Vec3 away = person ? person->Object().Position() - place : Vec3();
        // The check of person guards the pointer: for an entry without a character, away is just
        // zero and must not count as near.
        return person && person->NavMeshAgent->HasPath() && std::abs(away.X) < within.X &&
               std::abs(away.Z) < within.Y;
    });
}

bool WorldCharacterController::CanCharacterFindNewAction() const { return !IsBusyWithPlayer(); }

// A yes also takes the turn, so ask only when the message will really be shown. One of 3 seconds
// blocks the next for 4.
bool WorldCharacterController::CanShowSoloWorldMessage(float messageTime) {
    if (IsBusyWithPlayer() || soloWorldMessageCooldownTimer > 0)
        return false;
    soloWorldMessageCooldownTimer = messageTime + 1;
    return true;
}

void WorldCharacterController::CancelAllWorldCharacterTasks() {
    for (const auto& [name, character] : worldCharacters)
        if (character)
            character->CancelCurrentAction();
}

}
