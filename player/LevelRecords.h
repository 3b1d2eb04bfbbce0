#pragma once

#include "match3/model/LevelView.h"

namespace ORVO {

// The level service that comes with the game; no network knows it.
inline constexpr const char* LevelServiceHost = "levels.invalid";
inline constexpr std::size_t LongestLevelName = 80; // in bytes: it names a file

// What a designer may do.
namespace DesignerRole {
inline constexpr const char* Read = "ROLE_LEVEL_READ";
inline constexpr const char* Write = "ROLE_LEVEL_WRITE";
inline constexpr const char* Sync = "ROLE_LEVEL_SYNC_STAGING"; // the order of the levels
}

// Takes the colours and chances of a difficulty for the game. False when the level doesn't have it.
inline bool ChooseDifficulty(Match3::LevelView& level, Match3::DifficultyLevel difficulty) {
    for (const Match3::DifficultySettingsView& settings : level.Difficulties)
        if (settings.DifficultyLevel == difficulty) {
            level.Probabilities = settings.Probabilities;
            level.AutoMatchChance = settings.AutoMatchChanceLow;
            level.ColorBoosterNeeded = settings.ColorBoosterNeeded;
            return true;
        }
    return false;
}

// A level as the level service keeps it. The editor, its lists and a test play share one object.
struct LevelViewEditor {
    std::string id; // also the `Id` of its definition
    Match3::LevelView definition;
    int winRatio = 0; // planned share of won attempts, in percent
    bool balanced = false;
    bool balanceable = false;
    std::string error; // from the service, shown once
    int place = 0;     // in the order of the game, for a test play; 0: none. The service doesn't know it

    template<class Archive> void Fields(Archive& a) {
        a("id", id)("definition", definition)("winRatio", winRatio)("balanced", balanced);
        a("balanceable", balanceable)("error", error);
    }
};

// A place in the order of levels that still waits for its level.
struct EmptyLevelSlot {
    std::string id; // "Empty_" and the place, from 0
    int winRatio = 0;
    std::vector<std::string> mechanics;

    template<class Archive> void Fields(Archive& a) {
        a("id", id)("winRatio", winRatio)("mechanics", mechanics);
    }
};

// Other levels at some places of the order, to find out what players like better.
struct LevelMappingAbTestVariantIndex {
    int Index = 0; // the place in the order
    std::string LevelName;

    template<class Archive> void Fields(Archive& a) { a("Index", Index)("LevelName", LevelName); }
};

struct LevelMappingAbTestVariant {
    std::vector<LevelMappingAbTestVariantIndex> Mappings;

    template<class Archive> void Fields(Archive& a) { a("Mappings", Mappings); }
};

struct LevelMappingAbTest {
    std::string AbTestName;
    int ExperimentId = 0;
    std::vector<LevelMappingAbTestVariant> Variants;

    template<class Archive> void Fields(Archive& a) {
        a("AbTestName", AbTestName)("ExperimentId", ExperimentId)("Variants", Variants);
    }
};

}
