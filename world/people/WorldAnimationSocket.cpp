/*
 * Lends a place in the world to one character at a time and builds the task graph that takes them
 * there and lets them act. A caller asks CanCharacterEnter, fetches the graph from GetAnimation
 * and then claims the place with EnterCharacter. ExitCharacter gives it back and starts the rest,
 * so occupant and lastPlayedTime together decide who may come next. GetAnimation claims nothing,
 * so a caller that gets no graph has nothing to undo.
 */
#include "world/people/WorldAnimationSocket.h"

#include "base/Clock.h"
#include "platform/EngineRandom.h"
#include "story/StoryBook.h"
#include "world/WorldTasks.h"
#include "world/WorldUI.h"
#include "world/objects/UpgradeGroup.h"
#include "world/people/WorldCharacter.h"
#include "world/people/WorldCharacterController.h"

namespace ORVO {

void WorldAnimationSocket::OnStart() {
    WorldCharacterController::Instance->WorldAnimationSockets.push_back(*this);
}

const WorldAnimationSocket::Served* WorldAnimationSocket::Find(const std::string& character) const {
    for (const Served& served : CharactersList)
        if (served.CharacterName == character)
            return &served;
    return nullptr;
}

// Left at 100 with a CooldownTime of 10, the place is free again from 110 on. lastPlayedTime
// begins at 0, so a place that nobody has used yet also rests until the clock reaches
// CooldownTime.
bool WorldAnimationSocket::IsInCooldown() const {
    return Clock::SinceStart() < lastPlayedTime + CooldownTime;
}

bool WorldAnimationSocket::CanCharacterEnter(const WorldCharacter& character) const {
    return !IsInCooldown() && Find(character.CharacterName) && HasRoomLeft();
}

// Nobody sits down on something whose look is just being chosen.
bool WorldAnimationSocket::HasRoomLeft() const {
    return !occupant && !(WorldUI::Instance && WorldUI::Instance->IsChooserOpen() &&
                          Object().GetInParents<UpgradeGroup>());
}

void WorldAnimationSocket::EnterCharacter(WorldCharacter& character) { occupant = character; }

void WorldAnimationSocket::ExitCharacter() {
    occupant = nullptr;
    lastPlayedTime = Clock::SinceStart();
}

void WorldAnimationSocket::Clear() {
    // For somebody who came by EnterSocket, cancelling leads back to ExitCharacter, which empties
    // occupant and starts the rest.
    if (occupant)
        occupant->CancelCurrentAction();
}

Vec3 WorldAnimationSocket::GetMovePosition() const {
    Vec2 aside = Range > 0 ? EngineRandom::InCircle() * Range : Vec2();
    return Object().Position() + Vec3(aside.X, 0, aside.Y);
}

Vec3 WorldAnimationSocket::GetMoveRotation() const {
    return Range > 0 ? Vec3(0, float(EngineRandom::Below(360)), 0) : Object().Rotation().Euler();
}

std::shared_ptr<TaskAnimation> WorldAnimationSocket::GetAnimation(WorldCharacter& character,
                                                                  bool instant) const {
    const Served* served = Find(character.CharacterName);
    const WorldCharacterAnimationSet* set = served ? served->Animations.GetRandomFromWeight() : nullptr;
    // A set of clips wins over the scene, which is used only when no set was drawn.
    if (!served || (!set && served->Scene.Empty()))
        return nullptr;
    auto way = std::make_unique<WorldCharacterTask>();
    using Action = WorldCharacterTask::WorldCharacterAction;
    way->Action = instant ? Action::MoveCharacter : Action::WalkTo;
    way->CharacterName = character.CharacterName;
    way->FromEdgeOfView = !instant;
    way->MovePosition = GetMovePosition();
    way->MoveRotation = set && set->FaceCamera ? Vec3(0, 180, 0) : GetMoveRotation();

    auto graph = set ? std::make_shared<TaskAnimation>() : StoryBook::Instance().MakeScene(served->Scene);
    // The scene's own root is kept before the way replaces it, and is hung below the way
    // afterwards, or its steps would be lost. The way has to be the root because WorldCharacter
    // reads from it where they are going and whether they have arrived.
    Task* after = graph->RootTask;
    Task& arrival = graph->Add(std::move(way));
    graph->RootTask = &arrival;
    if (set)
        AddSteps(*graph, arrival, character.CharacterName, *set, character.GetRandomSpeechLine(*set), true);
    else if (after)
        arrival.AddChild(*after);
    return graph;
}

}
