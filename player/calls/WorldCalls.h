/*
 * Holds the messages that report changes to the player's world: season and time, objects, repairs,
 * upgrades and characters. Most describe one change, while `UpdateWorld` carries a list of them in
 * a single call. As with the other calls, `Name` identifies the message and `Fields` hands over
 * its members.
 */
#pragma once

#include "player/WorldState.h"
#include "player/calls/Call.h"

namespace ORVO::Calls {

// Both values travel together, so fill in the one that hasn't changed as well; otherwise its
// default is sent in its place.
struct SaveSeasonAndTime {
    static constexpr const char* Name = "World-SaveSeasonAndTime";
    EnvironmentSeason Season{};
    EnvironmentTime Time{};

    template<class Archive> void Fields(Archive& a) { a("season", Season)("time", Time); }
};

struct SetObjectState {
    static constexpr const char* Name = "World-SetObjectState";
    std::string Object;
    bool State = false;

    template<class Archive> void Fields(Archive& a) { a("name", Object)("state", State); }
};

// Not the same as `SetObjectState` with false, which is a state of its own. That is why no value
// is sent here.
struct RemoveObjectState { // it is again as the scene was built
    static constexpr const char* Name = "World-RemoveObjectState";
    std::string Object;

    template<class Archive> void Fields(Archive& a) { a("name", Object); }
};

struct AddFixStep {
    static constexpr const char* Name = "World-AddFixStep";
    static constexpr bool Matters = true;
    std::string Group;
    int Step = 0;

    template<class Archive> void Fields(Archive& a) { a("name", Group)("step", Step); }
};

struct SetUpgradeChoice {
    static constexpr const char* Name = "World-SetUpgradeChoice";
    static constexpr bool Matters = true;
    std::string Group;
    int Choice = 0;
    // `Fields` passes it on even when it is empty, as it is when the caller sets nothing.
    std::string Unlocks; // a choice that a cutscene unlocks

    template<class Archive> void Fields(Archive& a) {
        a("name", Group)("choice", Choice)("unlock_id", Unlocks);
    }
};

struct PurchaseUpgradeChoice {
    static constexpr const char* Name = "World-PurchaseUpgradeChoice";
    static constexpr bool Matters = true;
    std::string Group;
    int Choice = 0;

    template<class Archive> void Fields(Archive& a) { a("name", Group)("choice", Choice); }
};

struct RenameUpgradeChoice {
    static constexpr const char* Name = "World-RenameUpgradeChoice";
    std::string OldName, NewName;

    template<class Archive> void Fields(Archive& a) { a("oldName", OldName)("newName", NewName); }
};

struct AddCharacter {
    static constexpr const char* Name = "World-AddCharacter";
    std::string Character;

    template<class Archive> void Fields(Archive& a) { a("character", Character); }
};
struct RemoveCharacter : AddCharacter {
    static constexpr const char* Name = "World-RemoveCharacter";
};

// What a cutscene has changed in the house, all at once at its end.
struct UpdateWorld {
    static constexpr const char* Name = "World-UpdateQueue";
    static constexpr bool Matters = true;

    struct Update {
        std::string Function;
        // Kept as raw JSON, so that changes with quite different parameters fit into one queue.
        Json Parameters;

        template<class Archive> void Fields(Archive& a) { a("Function", Function)("Parameters", Parameters); }
    };
    // A vector keeps the changes in the order in which they were added.
    std::vector<Update> Queue;

    template<class Archive> void Fields(Archive& a) { a("queue", Queue); }
};

}
