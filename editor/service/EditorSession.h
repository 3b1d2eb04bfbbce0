#pragma once

#include "platform/Busy.h"
#include "platform/Signal.h"
#include "player/LevelRecords.h"

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

namespace ORVO::LevelEditor {

// The areas that a level can belong to, as the service and the dialogs call them.
namespace Environment {
inline constexpr const char* Development = "Development";
inline constexpr const char* Playground = "Playground";
inline constexpr const char* Unbalanceable = "Unbalanceable"; // these are in Development too
inline constexpr const char* Old = "Old";
}

using LevelPtr = std::shared_ptr<LevelViewEditor>;
using LevelsById = std::map<std::string, LevelPtr>;

// A file that can't be read keeps its name, and says why in place of a board.
inline bool IsDamaged(const LevelViewEditor& level) {
    return !level.error.empty() && level.definition.LevelDimensions == Point();
}

// What the level service has told: every level, by environment and id, and the order of the game. Lists,
// cards and the grid share these objects.
struct LevelCatalog {
    std::map<std::string, LevelsById> Levels;
    std::vector<std::string> LevelMapping; // ids; "Empty" for a place that waits for its level
    std::string MappingTag;                // of the order as it was read
    std::map<std::string, std::shared_ptr<EmptyLevelSlot>> EmptyLevelSlots; // none: the service has no record

    // Experiments with the order. None until they are read: whoever doesn't know them can't save them.
    std::optional<std::vector<LevelMappingAbTest>> AbTests;

    // What is changed here, and not at the service yet; by id.
    bool OrderChanged = false, AbTestsChanged = false;
    std::set<std::string> LevelsToSave; // in what is planned for them
    LevelsById CopiesToSave;            // made for an A/B test: what they take the place of, or none
    std::set<std::string> EmptyLevelSlotsToSave;
    // How places of the order have moved since the A/B tests at the service fitted it: from where to where.
    std::vector<std::function<int(int)>> Moves;
    bool HasUnsaved() const;

    static constexpr const char* EmptyPlace = "Empty";
    bool IsLoaded() const { return !Levels.empty(); }
    LevelPtr Find(const std::string& environment, const std::string& id) const; // none when unknown
    int PlaceOf(const std::string& id) const; // in the order of the game, from 1; 0: none
    int NumberOf(const std::string& id) const; // the same as players count, who pass over empty places
    bool IsInOrder(const std::string& id) const { return PlaceOf(id) > 0; }
};

// Who works here, and on what. It outlives the editor's scene, so that a test play comes back to it.
struct EditorSession {
    static EditorSession Instance;

    bool LoggedIn = false;
    std::vector<std::string> UserRoles;
    LevelCatalog Catalog;
    Signal<> LoggedOut;
    static BusyCounter Saves; // what is on its way to the service
    LevelPtr LastSent;        // to be saved. It may be at the service though no answer has come
    bool SaveWasCut = false;  // by the end of a login
    bool LoadsAnew = false;   // at the next login, to see what others have done
    Signal<> Loaded;          // the catalog, anew: what was changed in it and not saved is gone

    // What isn't saved stays on this machine for the next start.
    double KeepsAt = -1;      // game time of its next copy; -1: before the last one has been looked at
    bool OffersOrder = false; // that was kept: it stays so until the designer has answered

    bool May(const char* role) const;
    void LogOut();
};

}
