#pragma once

#include "world/people/WorldCharacterAnimations.h"

#include <map>

namespace ORVO {

class TaskAnimationDirector;
class Walker;
class WorldAnimationSocket;
struct StoryCharacter;

// Somebody of the story who lives in the world. Between the scenes they always find something to do, near to
// where the player looks.
class WorldCharacter : public Character {
public:
    std::string CharacterName;
    WorldCharacterAnimations EnterWorldStartAnimations; // what the player finds them at
    WorldCharacterAnimations WorldAnimations;
    Ref<Walker> NavMeshAgent;
    Ref<TaskAnimationDirector> TaskDirector;

    enum class Action { None, Socket, FreeSpot };
    Action CurrentAction() const { return currentAction; }
    Vec3 Whereabouts() const; // or where it is on its way to

    void WalkTo(Vec3 place, float speed);
    void FindStartAnimation();
    void FindNewAction(bool instant);
    void CancelCurrentAction();
    bool EnterSocket(WorldAnimationSocket& socket, bool instant);
    // One that hasn't been heard for a quarter of an hour, or "".
    std::string GetRandomSpeechLine(const WorldCharacterAnimationSet& set);
    void TakeLight();      // of the time of day, with all that it holds
    void PlaceOutOfView(); // just beside the picture, to walk in from there

    static WorldCharacter& Build(SceneObject& parent, const StoryCharacter& person);

protected:
    void OnUpdate() override;
    void OnLateUpdate() override;

private:
    bool PickSocket(bool instant);
    void PickFreeSpot(const WorldCharacterAnimationSet* set, bool instant);
    Vec3 GetFreeSpotLocation() const;
    Vec3 Somewhere(Vec3 around, float within) const;
    void Play(std::shared_ptr<TaskAnimation> graph, Action action);
    void FinishAction();
    bool HasArrived() const; // where it does something
    void TakeSeat();
    void LookAhead();
    ClipPointer Gait() const;

    Action currentAction = Action::None;
    Ref<WorldAnimationSocket> currentSocket;
    Vec3 destination; // of the action, or of a walk
    Ref<SceneObject> figure;
    bool walking = false;
    float slim = 0;   // 1: just turning from one side to the next
    float facing = 0; // degrees: 0 towards us, 90 to the right, 180 away from us, −90 to the left
    Vec3 seat;        // from the place where it stands
    float seated = 0; // 1: there
};

}
