#pragma once

#include "match3/model/LevelInternal.h"

#include <memory>
#include <string_view>
#include <vector>

namespace ORVO::Match3 {

// What can be hit besides blocks and blockers.
enum class HitElement { BoomBox, Bubble, Rope, Ivy, Stone, Grass, Grower, HiddenObjectLayer };

struct HitType {
    HitType(BlockType type) : form(0), value(char(type)) {}
    HitType(BlockerType type) : form(1), value(char(type)) {} // `Ice` is the ice of a block
    HitType(HitElement element) : form(2), value(char(element)) {}
    friend bool operator==(const HitType&, const HitType&) = default;

    bool IsBlocker() const { return form == 1; }
    // That hits like this count for; it depends on more than the type for pieces and boosters.
    std::optional<GoalType> Goal() const {
        if (form == 2)
            return value == char(HitElement::Ivy)      ? std::optional(GoalType::Ivy)
                   : value == char(HitElement::Bubble) ? std::optional(GoalType::Bubble)
                                                       : std::nullopt;
        return form == 0 ? KindOf(BlockType(value)).Goal : KindOf(BlockerType(value)).Goal;
    }

private:
    char form, value;
};

// One thing that lost a layer or went. Moves are judged by these.
struct ScoreHit {
    Match3::HitType HitType;
    TileInternal* Tile = nullptr;
    int Layers = 0;                            // before the hit; the stage of a grower after it
    int Score = 0;                             // what the block under it is worth
    std::optional<GoalType> ContainedGoalType; // of the block under it
    BlockColor Color = BlockColor::Purple;
};

struct ScoreMatch {
    Match3::MatchType MatchType = Match3::MatchType::Swap;
    TileList MatchedTiles;
    std::optional<BlockColor> MatchColor;    // none for boosters, chestnuts and two colour boosters
    TileList AffectedTiles;                  // hit after the matched ones; some more than once
    TileList UnDestroyedBlockDestroyedGrass; // in a blast: the block stays, its ground and bubble are hit

    TileInternal* NewBoosterTile = nullptr; // where this match leaves a booster
    int NewBoosterTileIce = 0;              // that the booster takes over

    bool Contains(const TileInternal* tile) const;
};

// Something that the player can do: swap two tiles, or set off a booster by tapping it twice, in
// which case both tiles are the same. The matches that stand on a board after a drop are a move
// without tiles.
struct ScoreMove {
    TileInternal* TileFrom = nullptr;
    TileInternal* TileTo = nullptr;
    std::vector<ScoreMatch> Matches;
    std::shared_ptr<LevelInternal> Level; // on a copy, the move has been made on a board of its own

    double Score = 0;
    OrderedMap<std::string_view, double> ScoreLocations; // what it is made of
    bool GoalOriented = false;

    std::vector<ScoreHit> HitObjects;
    bool HasHitHoney = false; // all three: with its first hits, not later on
    bool HasHitIvy = false;
    bool HasHitFlyTrap = false;
    int DroppedFallingItems = 0;
    TileMarks OriginalOpenFields;                             // the tiles that held something before it
    std::vector<std::pair<TileInternal*, WallType>> RopesHit; // once each in a move

    ScoreMove(TileInternal* from, TileInternal* to, std::vector<ScoreMatch> matches,
              std::shared_ptr<LevelInternal> level);

    void AddScore(double score, std::string_view location) {
        Score += score;
        ScoreLocations[location] += score;
    }
    // The better move comes first; of two that are as good, the one further down.
    bool ComesBefore(const ScoreMove& other) const;

    // The match that a hint shows, the tile to move, and the blocks to wiggle.
    const ScoreMatch& GetHintMatch() const;
    TileInternal* GetHintTile() const;
    std::vector<VisualBlock*> GetHintBlocks() const;
};

}
