#pragma once

#include <string>
#include <vector>

namespace ORVO {

class SceneObject;

// Changes of the player's guest house. Each is entered into the profile and reported at once; while a
// cutscene plays the reports are held back and go out together.
namespace HouseDeeds {

void SaveSeasonAndTime(); // as the profile has them

// `report`: not for steps that come as a reward, which the backend has given itself.
void AddFixGroupStep(const std::string& groupName, int step, bool report);
const std::vector<int>& GetFixGroupState(const std::string& groupName);

// `unlockId` names a choice that a cutscene unlocks.
void SetUpdateGroupChoice(const std::string& groupName, int choice, const std::string& unlockId);
// For coins. Without enough of them the shop opens.
bool PurchaseUpgradeGroupChoice(const std::string& groupName, int choice);
int GetUpgradeGroupChoice(const std::string& groupName); // `WorldState::NoChoice` when there is none
const std::vector<int>& GetOwnedUpgradeGroupChoices(const std::string& groupName);
void RenameUpgradeGroupChoices(const std::string& oldGroupName, const std::string& newGroupName);

// Shows or hides it. Kept is only what differs from the scene as it was built.
void SetWorldObjectState(SceneObject& worldObject, bool state);
void KeepWorldObjectState(const std::string& name, bool before, bool state); // a scene is going to show it

void AddWorldCharacter(const std::string& name);
void RemoveWorldCharacter(const std::string& name);

void SetLockState(bool locked);
bool GetLockedState();
void TakeBack(); // all that has changed during the hold, and the hold itself
void Clear();    // the hold, and what is held

}

}
