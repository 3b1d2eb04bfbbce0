#pragma once

#include "platform/SceneObject.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace ORVO {

class FixGroup;
class UpgradeGroup;
class Visit;
class WorldCamera;
struct Material;
struct Resource;
struct Sprite;

// An object of the world that the story can show or hide for good. The player's world knows it by its name.
class WorldStateObject : public Component {
public:
    std::optional<bool> Foretold; // whether it shows by the player's records, until its scene has come so far
};

// The guest house with its garden: the place between the levels. It decides what begins when the player
// comes in – a scene of the story, a tutorial, or the popups of the day.
class World : public Component {
public:
    static Ref<World> Instance;

    Ref<ORVO::WorldCamera> WorldCamera;
    Ref<SceneObject> WorldTransform;         // everything that stands in the world
    Ref<UpgradeGroup> UpgradeTutorialTarget; // the first decoration that the player learns to change

    static bool IsPlayingStory();                                   // a cutscene, also in a preview
    static const std::shared_ptr<const ORVO::Material>& Material(); // takes the colour of the time of day

    void ApplyWorldObjectStates();
    void SetWorldObjectState(SceneObject& object, bool state); // shows or hides it for good
    static UpgradeGroup* GetUpgradeGroup(const std::string& name);
    static FixGroup* GetFixGroup(const std::string& name);

    // Looks, repairs and scenes that have been won: goes there and shows them. False for anything else.
    bool CollectReward(const Resource& reward, const Sprite* icon, Vec3 from);
    static const Sprite* GetRewardIcon(const Resource& reward); // none for anything else

    Vec3 OnTutorialCanvas(Vec3 place) const; // where lessons point at it

    void AddSeasonStationCollectToQueue(const std::string& station); // reported together, a little later

protected:
    int CreateOrder() const override { return -4; }
    int StartOrder() const override { return 1; } // its people ask for the camera, and for places to go
    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnPause(bool paused) override;
    void OnDestroy() override { SendSeasonStationQueue(); }

private:
    void OnRepairRewarded(const Resource& reward);
    void CollectUpgrade(const Resource& reward, const Sprite* icon, Vec3 from);
    void CollectRepair(const Resource& reward);
    void AddOpenings(Visit& visit);
    bool ShowHarvestFieldsTutorial(); // false when there is nothing to harvest, or the player knows how to
    void CheckSeasonStationQueue();
    void SendSeasonStationQueue();

    std::vector<std::string> seasonStationCollectQueue;
    float seasonStationQueueTimer = 0;
};

}
