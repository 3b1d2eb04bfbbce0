#include "session/PlayFabWorldState.h"

#include "platform/SceneObject.h"
#include "platform/services/Analytics.h"
#include "session/PlayFabRequestQueue.h"
#include "session/Player.h"

namespace ORVO::PlayFabWorldState {

namespace {

bool lockUpdates = false;
Json::List updateQueue; // what has been held back, in order

WorldState& State() { return Player::Instance.WorldState; }

void Report(const char* function, Json::Object parameters) {
    if (lockUpdates)
        updateQueue.push_back(
            Json::Object{{"Function", function}, {"Parameters", Json(std::move(parameters))}});
    else
        PlayFabRequestQueue::ExecuteCloudFunction(function, std::move(parameters));
}

const std::vector<int>& ListOf(const OrderedMap<std::string, std::vector<int>>& lists,
                               const std::string& group) {
    static const std::vector<int> none;
    const std::vector<int>* list = lists.Find(group);
    return list ? *list : none;
}

}

void SaveSeasonAndTime() {
    Report("World-SaveSeasonAndTime",
           {{"season", State().CurrentEnvironmentSeason}, {"time", State().CurrentEnvironmentTime}});
}

void AddFixGroupStep(const std::string& groupName, int step, bool report) {
    if (State().AddFixStep(groupName, step) && report)
        Report("World-AddFixStep", {{"name", groupName}, {"step", step}});
}

const std::vector<int>& GetFixGroupState(const std::string& groupName) {
    return ListOf(State().FixGroupStates, groupName);
}

void SetUpdateGroupChoice(const std::string& groupName, int choice, bool paid, const std::string& unlockId) {
    if (paid) {
        State().OwnShownChoice(groupName);
        State().PurchaseUpgradeChoice(groupName, choice);
        Report("World-PurchaseUpgradeChoice", {{"name", groupName}, {"choice", choice}});
    } else {
        State().UpgradeGroupStates.Set(groupName, choice);
        Report("World-SetUpgradeChoice", {{"name", groupName}, {"choice", choice}, {"unlock_id", unlockId}});
    }
}

int GetUpgradeGroupChoice(const std::string& groupName) { return State().UpgradeChoice(groupName); }

const std::vector<int>& GetOwnedUpgradeGroupChoices(const std::string& groupName) {
    return ListOf(State().OwnedUpgradeGroups, groupName);
}

void RenameUpgradeGroupChoices(const std::string& oldGroupName, const std::string& newGroupName) {
    // A choice that was never paid has no list of owned ones.
    if (!State().RenameUpgradeChoice(oldGroupName, newGroupName))
        CrashReporter::Get().Report(
            "RenameUpgradeGroupChoices: inconsistent state - no previous state for group '" + oldGroupName +
            "'");
    Report("World-RenameUpgradeChoice", {{"oldName", oldGroupName}, {"newName", newGroupName}});
}

void SetWorldObjectState(SceneObject& worldObject, bool state) {
    if (worldObject.IsActive() == state)
        return;
    worldObject.SetActive(state);
    const std::string& name = worldObject.Name;
    const bool* kept = State().WorldObjectStates.Find(name);
    if (!kept) {
        State().WorldObjectStates.Set(name, state);
        Report("World-SetObjectState", {{"name", name}, {"state", state}});
    } else if (*kept != state) { // as the scene was built
        State().WorldObjectStates.Remove(name);
        Report("World-RemoveObjectState", {{"name", name}});
    }
}

void AddWorldCharacter(const std::string& name) {
    if (State().AddCharacter(name))
        Report("World-AddCharacter", {{"character", name}});
}

void RemoveWorldCharacter(const std::string& name) {
    if (State().RemoveCharacter(name))
        Report("World-RemoveCharacter", {{"character", name}});
}

void SetLockState(bool locked) {
    lockUpdates = locked;
    if (!locked && !updateQueue.empty())
        PlayFabRequestQueue::ExecuteCloudFunction("World-UpdateQueue",
                                                  {{"queue", std::exchange(updateQueue, {})}}, false);
}

bool GetLockedState() { return lockUpdates; }

void Clear() {
    lockUpdates = false;
    updateQueue.clear();
}

}
