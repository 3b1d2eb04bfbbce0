#pragma once

#include "base/Point.h"
#include "match3/model/Kinds.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace ORVO::Match3 {

class VisualBlock;

// A level as it is written down: in files, in the editor and on the way from the backend. The board
// is a list of cells, each with a few short words that say what lies there ("Entry", "Red", "Ice_2").
// `BuildLevel` makes a board of it, `WriteLevel` writes a board back.

struct TileLayout {
    Point Location;
    std::vector<std::string> Layouts;

    template<class Archive> void Fields(Archive& a) { a("Location", Location)("Layouts", Layouts); }
};

struct Layout {
    std::vector<TileLayout> Grid;

    template<class Archive> void Fields(Archive& a) { a("Grid", Grid); }
};

struct Goal {
    Match3::GoalType GoalType = Match3::GoalType::Purple;
    int Needed = 0;
    int Collected = 0;
    bool VisuallyCompleted = false; // the display has caught up

    // Counted already, and still flying to the display. Never part of a definition.
    std::vector<VisualBlock*> GoalBlocksBeingCollected;

    bool IsMet() const { return Collected >= Needed; }

    struct Nothing {
        template<class Archive> void Fields(Archive&) {}
    };
    template<class Archive> void Fields(Archive& a) {
        std::vector<Nothing> none;
        a("GoalType", GoalType)("Needed", Needed)("Collected", Collected);
        a("VisuallyCompleted", VisuallyCompleted)("GoalBlocksBeingCollected", none);
    }
};

struct Stream {
    std::vector<Point> Locations;

    template<class Archive> void Fields(Archive& a) { a("Locations", Locations); }
};

struct WormHole {
    Point Entry, Exit;

    template<class Archive> void Fields(Archive& a) { a("Entry", Entry)("Exit", Exit); }
};

struct Probability {
    BlockColor Color = BlockColor::Purple;
    int ProbabilityAmount = 0;

    template<class Archive> void Fields(Archive& a) {
        a("Color", Color)("ProbabilityAmount", ProbabilityAmount);
    }
};

struct ChestnutProbabilityView {
    int Layers = 0;
    int ProbabilityAmount = 0;

    template<class Archive> void Fields(Archive& a) {
        a("Layers", Layers)("ProbabilityAmount", ProbabilityAmount);
    }
};

enum class DifficultyLevel { SuperEasy, Easy, Medium, Hard, SuperHard };

// The colours of a level for one of the difficulties that the editor keeps. To be played, the chosen
// one is copied into the level itself.
struct DifficultySettingsView {
    Match3::DifficultyLevel DifficultyLevel = Match3::DifficultyLevel::SuperEasy;
    std::vector<Probability> Probabilities;
    int ColorBoosterNeeded = 0;
    int AutoMatchChanceLow = 0;

    template<class Archive> void Fields(Archive& a) {
        a("DifficultyLevel", DifficultyLevel)("Probabilities", Probabilities);
        a("ColorBoosterNeeded", ColorBoosterNeeded)("AutoMatchChanceLow", AutoMatchChanceLow);
    }
};

struct MysteryBagSetting {
    MysteryBagType Type = MysteryBagType::ColorBlock;
    int Chance = 0;

    template<class Archive> void Fields(Archive& a) { a("Type", Type)("Chance", Chance); }
};

struct Match3TutorialMatchView {
    bool Active = false;
    Point From, To;

    template<class Archive> void Fields(Archive& a) { a("Active", Active)("From", From)("To", To); }
};

struct Match3TutorialStepView {
    std::string Name;
    std::string TextKey;
    Point Location; // of the text, on the screen
    std::vector<Point> Tiles;
    std::optional<Match3TutorialMatchView> Match;

    template<class Archive> void Fields(Archive& a) {
        a("Name", Name)("TextKey", TextKey)("Location", Location)("Tiles", Tiles)("Match", Match);
    }
};

struct Match3TutorialView {
    std::vector<Match3TutorialStepView> Steps;

    template<class Archive> void Fields(Archive& a) { a("Steps", Steps); }
};

struct LevelView {
    std::string Id;
    std::int64_t DateModified = 0;
    std::vector<TileLayout> Layout;
    std::vector<Match3::Layout> Layouts; // other boards that the editor keeps with the level
    Point LevelDimensions;
    int AmountOfMoves = 0;
    int RandomSeed = 0;
    int ColorBoosterCollected = 0;
    bool Spicy = false;
    LevelDifficulty Difficulty = LevelDifficulty::Normal;
    std::vector<Goal> Goals;
    int MaxConcurrentFallingItems = 0;
    int MaxConcurrentButterflies = 0;
    int MaxConcurrentFireworks = 0;
    int MaxConcurrentMysteryBags = 0;
    int MaxConcurrentKeys = 0;
    std::vector<Stream> Streams;
    std::vector<WormHole> WormHoles;
    int GameState = 0; // 1 when all goals are met, 2 when the moves have run out
    int Version = 0;
    std::vector<DifficultySettingsView> Difficulties;
    std::vector<MysteryBagSetting> MysteryBagSettings;
    std::vector<BlockColor> BoomBoxColors;
    Match3::LevelType LevelType = Match3::LevelType::Casual;
    int ChestnutLayers = 0;
    std::vector<Probability> Probabilities;
    int ColorBoosterNeeded = 0;
    int AutoMatchChance = 0;
    std::optional<Match3TutorialView> Tutorial;
    std::vector<ChestnutProbabilityView> ChestnutProbabilities;
    std::vector<Stream> GardenHoses;

    template<class Archive> void Fields(Archive& a) {
        a("Id", Id)("DateModified", DateModified)("Layout", Layout)("Layouts", Layouts);
        a("LevelDimensions", LevelDimensions)("AmountOfMoves", AmountOfMoves)("RandomSeed", RandomSeed);
        a("ColorBoosterCollected", ColorBoosterCollected)("Spicy", Spicy)("Difficulty", Difficulty);
        a("Goals", Goals)("MaxConcurrentFallingItems", MaxConcurrentFallingItems);
        a("MaxConcurrentButterflies", MaxConcurrentButterflies);
        a("MaxConcurrentFireworks", MaxConcurrentFireworks);
        a("MaxConcurrentMysteryBags", MaxConcurrentMysteryBags)("MaxConcurrentKeys", MaxConcurrentKeys);
        a("Streams", Streams)("WormHoles", WormHoles)("GameState", GameState)("Version", Version);
        a("Difficulties", Difficulties)("MysteryBagSettings", MysteryBagSettings);
        a("BoomBoxColors", BoomBoxColors)("LevelType", LevelType)("ChestnutLayers", ChestnutLayers);
        a("Probabilities", Probabilities)("ColorBoosterNeeded", ColorBoosterNeeded);
        a("AutoMatchChance", AutoMatchChance)("Tutorial", Tutorial);
        a("ChestnutProbabilities", ChestnutProbabilities)("GardenHoses", GardenHoses);
    }
};

}
