/*
 * Holds the messages that follow a level from its loading through a try to its outcome, with two
 * more for what is bought and spent on the way. They are plain data: `Name` identifies a call, and
 * `Fields` hands the members to an archive under the names used in the message. Calls with the
 * same payload inherit it and put a `Name` of their own over it. `LevelPlayed::Result` cuts the
 * outcome down to the few values that events need for their steps.
 */
#pragma once

#include "player/calls/Call.h"
#include "player/events/LiveOpsEvents.h"

#include <array>

namespace ORVO::Calls {

// The level that the player is going to play, and the same at its start: from then on a try runs.
struct LoadStartLevel {
    static constexpr const char* Name = "Level-LoadStartLevel";
    int Level = 0;

    // The member itself is passed, not a copy, so an archive can either read it or fill it. That
    // is why `Fields` isn't const and a const call can't be given to it.
    template<class Archive> void Fields(Archive& a) { a("level", Level); }

    struct Answer {
        // It stays raw JSON because it comes in two shapes. Whoever takes the answer has to tell
        // an object from a text before reading the level out of it.
        Json LoadedLevel; // a `LevelView`, or a text that holds one

        template<class Archive> void Fields(Archive& a) { a("LoadedLevel", LoadedLevel); }
    };
};
// The level number and the answer come from the base; just the name differs. Static members aren't
// virtual, so code that handles this as a `LoadStartLevel` would see the base's name. Pass it on
// by its own type.
struct LoadLevel : LoadStartLevel {
    static constexpr const char* Name = "Level-LoadLevel";
};

// A try at a level, from its first move on.
struct LevelAttempt {
    int Level = 0;
    std::string LevelName;
    int LevelVersion = 0;
    // The braces set the three flags to false. Without them a local attempt would start with
    // undefined values.
    std::array<bool, 3> UsedBoosters{};

    template<class Archive> void Fields(Archive& a) {
        a("level", Level)("level_name", LevelName)("level_version", LevelVersion);
        // Indices count from 0 and the names in the message from 1: `UsedBoosters[2]` is
        // "used_booster_3".
        a("used_booster_1", UsedBoosters[0])("used_booster_2", UsedBoosters[1]);
        a("used_booster_3", UsedBoosters[2]);
    }
};
struct LevelStarted : LevelAttempt {
    static constexpr const char* Name = "Level-LevelStarted";
};
struct LevelQuit : LevelAttempt { // left before the first move
    static constexpr const char* Name = "Level-LevelQuit";
    static constexpr bool Matters = true;
};

// How a try has ended. The backend books what the first fields say; the rest is for those who balance levels.
struct LevelPlayed {
    static constexpr const char* Name = "Level-LevelPlayed";
    static constexpr bool Matters = true;

    int Level = 0;
    std::string LevelName;
    int BoosterDoubleTapLastLevel = 0;
    int LevelVersion = 0;
    int MovesStart = 0;
    int MovesUsed = 0;
    int MovesGainedPurchase = 0;
    int MovesGainedLevel = 0;
    int MovesLeft = 0;
    bool Won = false;
    bool Quit = false;
    int TimesPlayed = 0;
    int CoinsGained = 0; // 0 for a lost level
    int Difficulty = 0;

    // The index decides the letter in the message: 0 goes under "distribution_0_a", 5 under
    // "distribution_0_f". A change to the order of the enum would shift the counts without an
    // error.
    std::array<int, 6> ColorsSpawned{}; // in the order of `BlockColor`
    int BlockersSpawned = 0;
    int FallingObjectsSpawned = 0;
    int ChestnutsSpawned = 0;
    // Index 0 goes under size 1 and index 3 under size 4. Colour boosters have no place in these
    // arrays: they are counted apart and go under size 10.
    std::array<int, 4> BoostersSpawned{}, BoostersTriggered{}; // by radius
    int ColorBoostersSpawned = 0, ColorBoostersTriggered = 0;
    int ColorBoosterTilesHit = 0;
    // Here the names in the message spell the order out: purple, blue, white, red, orange, green.
    // A red block therefore has to be counted at index 3.
    std::array<int, 6> ColorsDestroyed{};

    std::array<int, 3> PowersUsed{};
    int ExtraMovesTier = 0;
    std::array<bool, 3> UsedBoosters{};

    // How good the moves were. Lists are texts, with a comma between two numbers.
    double AverageMoveRank = 0, AverageScoreDifference = 0;
    int BestMovesMade = 0;
    std::string MoveRanks, MoveScores, BestMoveScores, MoveLocations;
    double BestScoresTotal = 0, BestScoresAverage = 0;
    int AutoMatches = 0;
    std::string MoveRankIndices, PossibleMoveCounts;

    int StackerEventTier = 0;
    bool CannotShuffle = false;
    int ShufflesUsed = 0;
    // Goes by the same index as `PowersUsed`: that one has the number of uses of a power, this one
    // a text about the moves at which they happened.
    std::array<std::string, 3> PowersUsedAtMoves;
    std::string ShufflesUsedAtMoves;
    double GoalACompletion = 0;            // in percent
    // Empty is not the same as 0, which would mean a second goal with nothing done for it.
    std::optional<double> GoalBCompletion; // none when the level has one goal

    // The values are matched by position, so their order has to be that of the members of
    // `LevelResult`. `StepEvents` takes the win and the tiles hit from it.
    LevelResult Result() const { return {Won, CoinsGained, ColorBoosterTilesHit}; }

    // A member that isn't listed here never gets into the message. Members may be renamed freely,
    // but the texts are what the other side knows, even where they differ from the member, as
    // "spicy_level" does for `Difficulty`.
    template<class Archive> void Fields(Archive& a) {
        a("level", Level)("level_name", LevelName);
        a("booster_double_tap_last_level", BoosterDoubleTapLastLevel)("level_version", LevelVersion);
        a("moves_start", MovesStart)("moves_used", MovesUsed)("moves_gained_purchase", MovesGainedPurchase);
        a("moves_gained_level", MovesGainedLevel)("moves_left", MovesLeft)("won", Won)("level_quit", Quit);
        a("times_played", TimesPlayed)("coins_gained", CoinsGained)("spicy_level", Difficulty);
        a("distribution_0_a", ColorsSpawned[0])("distribution_0_b", ColorsSpawned[1]);
        a("distribution_0_c", ColorsSpawned[2])("distribution_0_d", ColorsSpawned[3]);
        a("distribution_0_e", ColorsSpawned[4])("distribution_0_f", ColorsSpawned[5]);
        a("distribution_blocker", BlockersSpawned)("distribution_10", FallingObjectsSpawned);
        a("distribution_14", ChestnutsSpawned);
        a("booster_size_1", BoostersSpawned[0])("booster_size_2", BoostersSpawned[1]);
        a("booster_size_3", BoostersSpawned[2])("booster_size_4", BoostersSpawned[3]);
        a("booster_size_10", ColorBoostersSpawned);
        a("booster_triggered_size_1", BoostersTriggered[0])("booster_triggered_size_2", BoostersTriggered[1]);
        a("booster_triggered_size_3", BoostersTriggered[2])("booster_triggered_size_4", BoostersTriggered[3]);
        a("booster_triggered_size_10", ColorBoostersTriggered);
        a("color_booster_tiles_hit", ColorBoosterTilesHit);
        a("purple_destroyed", ColorsDestroyed[0])("blue_destroyed", ColorsDestroyed[1]);
        a("white_destroyed", ColorsDestroyed[2])("red_destroyed", ColorsDestroyed[3]);
        a("orange_destroyed", ColorsDestroyed[4])("green_destroyed", ColorsDestroyed[5]);
        a("power_1_spend", PowersUsed[0])("power_2_spend", PowersUsed[1])("power_3_spend", PowersUsed[2]);
        a("extra_moves_tier", ExtraMovesTier)("used_booster_1", UsedBoosters[0]);
        a("used_booster_2", UsedBoosters[1])("used_booster_3", UsedBoosters[2]);
        a("avg_move_rank", AverageMoveRank)("avg_move_score_difference", AverageScoreDifference);
        a("best_moves_made", BestMovesMade)("made_move_ranks", MoveRanks)("made_move_scores", MoveScores);
        a("best_move_scores", BestMoveScores)("made_move_locations", MoveLocations);
        a("max_move_score_total", BestScoresTotal)("max_move_score_avg", BestScoresAverage);
        a("auto_matches", AutoMatches)("made_move_ranks_index", MoveRankIndices);
        a("possible_move_count", PossibleMoveCounts)("event_stacking_tier", StackerEventTier);
        // This name is written unlike its neighbours, and it has to stay so to be recognised.
        // Shuffles go under "skill_1", the same stem as in `PurchaseItem::FreeShuffle`.
        a("CannotShuffle", CannotShuffle)("skill_1_spend", ShufflesUsed);
        a("power_1_spend_moves", PowersUsedAtMoves[0])("power_2_spend_moves", PowersUsedAtMoves[1]);
        a("power_3_spend_moves", PowersUsedAtMoves[2])("skill_1_spend_moves", ShufflesUsedAtMoves);
        a("goal_a_percentage", GoalACompletion)("goal_b_percentage", GoalBCompletion);
    }
};

// An item of the catalogue for coins, and where the player was.
struct PurchaseItem {
    static constexpr const char* Name = "Catalog-PurchaseItem";
    static constexpr bool Matters = true;
    static constexpr const char* FreeShuffle = "skill_1_tier_0"; // costs one that its event has earned
    std::string ItemId;
    // Nothing here looks a price up or compares it with the item. It is passed on as the caller
    // has set it, and as 0 if it was left alone.
    int Price = 0;
    std::string Currency;
    int Level = 0;
    std::string LevelName;
    int LevelVersion = 0;

    template<class Archive> void Fields(Archive& a) {
        a("item_id", ItemId)("price", Price)("currency", Currency);
        a("level", Level)("level_name", LevelName)("level_version", LevelVersion);
    }
};

// One of a power-up, in a level.
struct UsePower {
    static constexpr const char* Name = "Catalog-UsePower";
    static constexpr bool Matters = true;
    // Unlike `PurchaseItem` this has neither price nor currency: it reports a use, not a payment.
    std::string ItemId;
    int Level = 0;
    std::string LevelName;
    int LevelVersion = 0;

    template<class Archive> void Fields(Archive& a) {
        a("item_id", ItemId)("level", Level)("level_name", LevelName)("level_version", LevelVersion);
    }
};

}
