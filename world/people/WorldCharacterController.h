#pragma once

#include "base/OrderedMap.h"
#include "platform/Math.h"
#include "platform/SceneObject.h"
#include "world/people/WorldCharacterAnimations.h"
#include "world/scene/Sightlines.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace ORVO {

class WorldAnimationSocket;
class WorldCharacter;

// Where people come into the world.
class WorldCharacterSpawn : public Component {
public:
    bool WorksInView = false;               // a door; not the middle of the lawn
    std::vector<std::string> CharacterList; // none: for everybody

protected:
    void OnCreate() override;
};

// Knows who is in the world, and where there is something to do.
class WorldCharacterController : public Component {
public:
    static Ref<WorldCharacterController> Instance;

    Ref<SceneObject> CharacterParent;
    // Where the camera begins: within the range of a point, which may be another one in each chapter.
    struct CameraStart {
        Ref<SceneObject> Point;
        float Range = 0;
    };
    CameraStart DefaultCameraFocusPoint;
    std::vector<CameraStart> ChapterCameraFocusPoints;
    struct Habits {
        WorldCharacterAnimations Start, Anywhere;
    };
    OrderedMap<std::string, Habits> CharacterHabits; // by name
    std::vector<Ref<WorldAnimationSocket>> WorldAnimationSockets;
    std::vector<Ref<WorldCharacterSpawn>> WorldCharacterSpawns;

    Vec3 GetWorldEnterCameraFocusPoint() const;
    void SpawnWorldCharacters(); // as the player's world has them
    WorldCharacter*
    GetWorldCharacter(const std::string& name); // comes in when not there yet; none if unknown
    void RemoveWorldCharacter(WorldCharacter& character);
    Vec3 GetSpawnPosition(const std::string& characterName) const; // the nearest one to what the player sees

    // Where somebody can be seen, hides nothing, and isn't in the way of others.
    bool IsGoodPlace(Vec3 place, const WorldCharacter& character) const;
    bool HidesNobody(Vec3 place, const WorldCharacter& character) const; // nor is hidden
    // The nearest one that is wanted. None if there is none.
    std::optional<Vec3> FindPlaceNear(Vec3 here, const WorldCharacter& character,
                                      const std::function<bool(Vec3)>& isWanted) const;
    // Unseen: whoever stands before or behind somebody makes room for who has just been put there.
    void KeepApart(const WorldCharacter& arrived);
    // Something new stands there: whoever is behind or before it now walks where they are seen.
    void LookForBetterPlaces();
    bool IsAnybodyWalkingAt(Vec3 place, Vec2 within) const; // so far to the sides, and to the back and front
    bool CanCharacterFindNewAction() const;
    bool CanShowSoloWorldMessage(float messageTime); // one at a time; counts as shown when it may
    void CancelAllWorldCharacterTasks();

    // What the player sees of the ground: its middle, and from there to the upper corner.
    struct View {
        Vec3 Focus;
        float Radius;
    };
    static View GetView();

protected:
    int CreateOrder() const override { return -2; }
    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;

private:
    void OnStoryHoldsWorld(bool holds);
    void OnCelebration(bool begins);
    const Sightlines& GetSightlines() const;
    mutable Sightlines sightlines; // as things stood
    mutable double seenAt = -1;    // at that time
    OrderedMap<std::string, Ref<WorldCharacter>> worldCharacters;
    float soloWorldMessageCooldownTimer = 0;
};

}
