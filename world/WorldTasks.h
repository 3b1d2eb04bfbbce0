#pragma once

#include "kit/dialogs/NavigationManager.h"
#include "platform/Busy.h"
#include "platform/Curve.h"
#include "platform/SceneObject.h"
#include "platform/Tween.h"
#include "player/WorldState.h"
#include "story/cutscene/StoryTasks.h"

#include <functional>
#include <optional>

namespace ORVO {

class Animator;
class FixGroup;
class MessageBalloon;
class Walker;
struct SceneText;
struct StoryPlaces;
class WorldCharacter;
class WorldStateObject;

// Before any scene is read: these steps have words in its language.
void BringWorldIntoScenes();
// What scenes may name and the world, as it stands, doesn't have; also where somebody could stand beside it.
std::vector<std::string> MissingPlaces(const StoryPlaces& places);
// By file and line, what these scenes ask of a thing that can't do it.
std::vector<std::string> ImpossibleSteps(const std::vector<const SceneText*>& scenes);

// What the story may repair and no scene does: its players would wait for it in vain.
std::vector<std::string> NeverRepaired(const StoryPlaces& places,
                                       const std::vector<const SceneText*>& scenes);

// Whether the scene that plays has led somebody to where they are in the world, or lets them do something
// there.
bool IsInScene(const std::string& person);

// The steps that play in the house and its garden. They name the objects that they act on, and look for them
// when they start and when they are skipped; one that finds nothing is done at once.

// Moves an object.
class TransformTask : public Task {
public:
    std::string TargetName;
    enum class TransformScope { World, Local, Offset } Scope = TransformScope::World;
    Vec3 Position, Rotation, Scale = {1, 1, 1}; // the rotation in degrees
    bool TransformPosition = false, TransformRotation = false, TransformScale = false;
    float Duration = 0;
    Curve EaseCurve = Curve::EaseInOut();

    bool OnStart() override;
    bool OnUpdate() override;
    void OnFinish() override;
    void OnSkip() override;

private:
    void Show(float fraction);
    void LetWalk();
    Ref<SceneObject> target;
    Ref<Walker> walker; // switched off until it is there
    Vec3 startPosition, startScale;
    Quat startRotation;
    float timer = 0;
};

// Looks at a place, keeping its direction.
class CameraFocusTask : public Task {
public:
    std::string TargetName; // "": the free point
    Vec3 TargetOffset;
    Vec3 FreePoint = {400, 0, 385};
    float Distance = 25;
    float Duration = 1;
    Curve EaseCurve = Curve::EaseInOut();

    bool OnStart() override;
    bool OnUpdate() override;
    void OnFinish() override;
    void OnSkip() override;
    void OnCancel() override { camera.Release(); }

private:
    bool GetEndPosition(Vec3& position) const; // false without a target
    void ClearForeground() const;              // of what stands right before the camera there
    void MoveToEnd();
    Vec3 startPosition;
    float timer = 0;
    BusyCounter::Guard camera;
};

class CameraUserControlTask : public Task {
public:
    bool UserControlled = false;

    bool OnStart() override;
    void OnSkip() override { OnStart(); }
};

// Shows or hides an object for good, or starts an animation of it.
class WorldTask : public Task {
public:
    enum class WorldTaskAction {
        SwitchActiveState,
        PlayAnimation
    } Action = WorldTaskAction::SwitchActiveState;
    std::string TargetName;
    bool State = false;
    std::string AnimationTrigger;

    bool OnStart() override;
    void OnSkip() override { OnStart(); }
    void Foretell() override;
    std::string WhatIsMissing() const; // in the world, to do it; ""

private:
    WorldStateObject* FindObject() const;
    Animator* FindAnimator() const;
};

class DestroyTask : public Task {
public:
    std::string Name;

    bool OnStart() override;
    void OnSkip() override { OnStart(); }
};

class InstantiateTask : public Task {
public:
    const Template* Prefab = nullptr;
    std::string Name;
    std::string ParentName; // "": the scene itself

    bool OnStart() override;
    void OnSkip() override { OnStart(); }
};

// Says where the player comes home to after a level, from this scene on. It does nothing itself.
class HomeTask : public Task {
public:
    struct View {
        Vec3 Place;
        float Distance = 30;
    } Home;

    bool OnStart() override { return true; }
    // As the scene of the latest repair that speaks of it wants it.
    static std::optional<View> Latest();
};

class EnvironmentControlTask : public Task {
public:
    enum class WeatherControlTaskAction {
        ChangeEnvironment,
        ChangeTime,
        Thunder
    } Action = WeatherControlTaskAction::ChangeEnvironment;
    EnvironmentSeason Season = EnvironmentSeason::Summer;
    EnvironmentTime Time = EnvironmentTime::Day;
    float ThunderStrength = 1, ThunderTime = 0.5f;

    bool OnStart() override;
    void OnSkip() override;
    void Foretell() override;
};

// A speech balloon over somebody in the world.
class WorldMessageTask : public Task, public INavigationHandler {
public:
    std::string CharacterName; // "": the offset is a place in the world
    std::string Message;       // a term
    float Time = 0;            // 0: until the player taps
    Vec3 BalloonOffset = {0, 2, 0};
    bool SoloMessage = false; // a remark in passing, not too often

    bool OnStart() override;
    bool OnUpdate() override;
    void OnFinish() override { CloseBalloon(); }
    void OnCancel() override { CloseBalloon(); }
    void OnSkip() override { CloseBalloon(); }
    void GoBack() override { FinishTask(); } // as a tap does

private:
    void CloseBalloon();
    Ref<MessageBalloon> balloon;
    float timer = 0;
};

// The same as on the stage, with somebody who walks about in the world.
class WorldAnimationTask : public StoryAnimationTask {
protected:
    Character* GetCharacter() const override;
};

// Repairs a part of the house. When that offers a choice of looks, it ends with the choice.
class FixTask : public Task {
public:
    std::string FixGroupName;
    int FixLevel = 0;
    // Whoever works at it, until the last thing stands.
    struct Worker {
        std::string Name;
        ClipPointer Does;
        std::string Tool; // "": none, or laid down again
    };
    std::vector<Worker> Workers;
    static constexpr const char* ToolHand = "right hand";
    // Where they stand at what the scene repairs now, or next, if the camera stays there.
    static std::vector<Vec3> PeopleAtWork();

    bool OnStart() override;
    bool OnUpdate() override;
    void OnSkip() override;
    bool CanSkip() const override { return false; }
    bool HasBrought() const override;

private:
    void LetWork(const FixGroup& group);
    Tween repair;
};

class UnlockUpgradeTask : public Task {
public:
    std::string UpgradeGroupName;
    std::string UnlockId;

    bool OnStart() override;
    void OnSkip() override { Unlock(true); }
    bool CanSkip() const override { return false; }

private:
    void Unlock(bool instant);
};

// Leads somebody through the world.
class WorldCharacterTask : public Task {
public:
    enum class WorldCharacterAction {
        MoveCharacter,
        WalkTo,
        AddProp,
        RemoveProp,
        SetNavMesh,
        SetOutfit,
        Face // the thing that they are beside
    } Action = WorldCharacterAction::MoveCharacter;
    std::string CharacterName;
    Vec3 MovePosition = {400, 0, 385};
    Vec3 MoveRotation;
    std::string TargetName; // an object whose place counts in place of those two
    std::string Beside;     // the thing that they have before them there; may be ""
    float WalkSpeed = 2.5f;
    bool FromEdgeOfView = false;
    std::string Socket;
    const Template* PropPrefab = nullptr;
    std::string PropName;
    bool SetNavMesh = false;
    std::string Outfit;

    // Whoever stands still for so long can't get there.
    void SetWalkStuckTimeout(float seconds, std::function<void()> onStuck);

    bool OnStart() override;
    bool OnUpdate() override;
    void OnFinish() override;
    void OnSkip() override;
    void OnCancel() override;
    void Foretell() override;

private:
    bool FindCharacter(); // and where they are to go
    void Place();
    void Act();

    Ref<WorldCharacter> character;
    Vec3 position;
    Quat rotation;
    std::function<void()> onWalkStuck;
    float stuckTimeout = 0, stuckTimer = 0;
};

// --- Not on the stage and not in the garden ---

// Begins the player's next level, or offers lives when there are none left.
class GameTask : public Task {
public:
    bool OnStart() override;
    bool CanSkip() const override { return false; }

private:
    BusyCounter::Guard display; // nothing slides in while the doors close
};

// Asks for the player's name, unless there is one.
class NameInputTask : public Task {
public:
    bool OnStart() override;
    bool CanSkip() const override { return false; }
};

}
