/*
 * Rates what a move does for one goal, from the hits and the board that the ScoreMove carries.
 * GetMissionScore picks the way by goal type: falling objects, garden hoses and hidden objects
 * have their own, anything else is counted hit by hit. Each way sets GoalOriented once it finds
 * something useful and never clears it, so the flag adds up when a move is rated for several
 * goals. Scores are multiplied by five when little is left to do.
 */
#include "base/Contains.h"
#include "match3/model/BoardQueries.h"
#include "match3/model/Goals.h"
#include "match3/model/MoveScores.h"

#include <algorithm>

namespace ORVO::Match3 {

namespace {

bool IsCrackable(const ScoreHit& hit) { return hit.HitType == BlockerType::Rock && hit.Layers == 2; }

// Taking the last layer can count as three, for the trap itself or for what it holds.
bool OpensFlyTrap(const ScoreHit& hit, const ScoreMove& move) {
    return hit.HitType == BlockerType::FlyTrap && hit.Layers == 1 && move.HasHitFlyTrap;
}

// --- Things to collect ---

std::optional<GoalType> GetGoalType(const ScoreHit& hit) {
    if (hit.HitType == BlockType::ColorBlock)
        return GetGoalType(hit.Color);
    if (hit.HitType == BlockType::Booster)
        return GetBoosterGoal(hit.Layers);
    return hit.HitType.Goal();
}

bool IsGoalBooster(GoalType type) {
    return (type >= GoalType::Booster_1 && type <= GoalType::Booster_4) || type == GoalType::ColorBooster;
}

double IsCollectedForGoal(const ScoreHit& hit, GoalType type, const ScoreMove& move) {
    if (GetGoalType(hit) != type)
        return 0;
    return OpensFlyTrap(hit, move) ? 3 : 1;
}

// There will be more of it by itself.
bool IsGoalRegularAndSpawning(GoalType type, const LevelInternal& level) {
    // Chestnuts go by the chance of brown, and a type without a color gives false.
    std::optional<BlockColor> color = type == GoalType::Chestnut ? BlockColor::Brown : GetBlockColor(type);
    return color && double(level.Settings->Probabilities.Get(*color)) > 0.1;
}

// Hits on what holds something for the goal.
double IsBlockerHitForGoal(const ScoreHit& hit, GoalType type, const ScoreMove& move) {
    if (hit.ContainedGoalType != type)
        return 0;
    // The order settles overlaps: a color that keeps spawning gets 0.2 even inside a fly trap, and
    // a booster 0.5.
    if (IsGoalRegularAndSpawning(type, *move.Level))
        return 0.2;
    if (IsGoalBooster(type))
        return 0.5;
    if (OpensFlyTrap(hit, move))
        return 3;
    return IsCrackable(hit) ? 2 : 1;
}

double GetCollectScore(ScoreMove& move, const Goal& goal) {
    double things = 0, covers = 0;
    for (const ScoreHit& hit : move.HitObjects) {
        // One hit can add to both sums, when it is of the goal's type and holds that type too.
        things += IsCollectedForGoal(hit, goal.GoalType, move);
        covers += IsBlockerHitForGoal(hit, goal.GoalType, move);
    }
    double collected = things + covers;
    if (collected > 0)
        move.GoalOriented = true;
    if (collected + goal.Collected >= goal.Needed)
        return 100;
    // With 12 of 20 collected, two more give 2 / 20 * 100 = 10, and 50 after the factor for ten or
    // fewer left.
    return collected / goal.Needed * 100 * (goal.Needed - goal.Collected <= 10 ? 5 : 1);
}

// --- Falling objects ---

std::vector<Point> GetTilesRowBelow(const Grid& grid, const TileInternal& tile) {
    std::vector<Point> points;
    for (int dx : {0, -1, 1})
        if (const TileInternal* below = grid.Neighbour(tile, dx, -1); below && below->CanHoldBlock())
            points.push_back(below->Location);
    return points;
}

TileList GetHoldingTilesBelow(LevelInternal& level, const TileInternal& tile) {
    TileList below = GetTilesBelow(level, tile);
    std::erase_if(below, [](const TileInternal* each) { return !each->CanHoldBlock(); });
    return below;
}

double GetFallingObjectScore(const ScoreMove& move, const TileInternal& tile) {
    LevelInternal& level = *move.Level;
    const TileList& path = tile.GetBlock()->FallingItemPath;
    // Without a path the object counts as having started where it is.
    const TileInternal& origin = path.empty() ? tile : *path.front();

    double score = 0;
    for (std::size_t i = 0; i + 1 < path.size(); ++i) {
        std::vector<Point> ways = GetTilesRowBelow(level.Grid, *path[i]);
        if (ways.size() == 1 && ways.front() == path[i + 1]->Location)
            score += 2; // it had no other way
    }
    // Forced steps settle the score: three of them give 6, and nothing below is looked at.
    if (score > 0)
        return score;

    TileList below = GetHoldingTilesBelow(level, tile);
    TileList belowOrigin = GetHoldingTilesBelow(level, origin);
    // Counts what was hit below the starting tile, not the present one: 10 for a lock or a
    // two-layer rock, 2 for other blockers and dirt.
    for (const ScoreHit& hit : move.HitObjects)
        if ((hit.HitType.IsBlocker() || hit.HitType == BlockType::Dirt) && Contains(belowOrigin, hit.Tile))
            score += 2 * (IsCrackable(hit) || hit.HitType == BlockerType::Lock ? 5 : 1);

    int inTheWay = 0;
    for (const TileInternal* each : below)
        inTheWay += !each->IsEmpty() || !move.OriginalOpenFields.Has(level.Grid.IndexOf(*each));
    // Both falling and clearing pay. With six tiles below the start and one of those still below
    // in the way, this adds 2 * (6 - 1) = 10.
    score += 2 * (int(belowOrigin.size()) - inTheWay);

    bool overExit = below.empty() ? tile.IsExit() : below.back()->IsExit();
    bool wasOverExit = !belowOrigin.empty() && belowOrigin.back()->IsExit();
    if (inTheWay == 0 && (overExit || tile.IsExit()))
        score += 20;
    // The bools subtract to 1, 0 or -1, so leaving a way down that ends in an exit costs 20.
    return score + 20 * (overExit - wasOverExit);
}

double GetFallingScore(ScoreMove& move, const Goal& goal) {
    double score = 0;
    for (const TileInternal& tile : move.Level->Grid)
        if (tile.HasBlock() && tile.GetBlock()->IsFallingObject())
            score += GetFallingObjectScore(move, tile);
    score += 20 * move.DroppedFallingItems;
    if (score > 0)
        move.GoalOriented = true;
    return score * (goal.Needed - goal.Collected < 3 ? 5 : 1);
}

// --- Garden hoses and hidden objects ---

double GetGardenHoseScore(ScoreMove& move) {
    LevelInternal& level = *move.Level;
    auto hits = std::count_if(move.HitObjects.begin(), move.HitObjects.end(),
                              [](const ScoreHit& hit) { return hit.HitType == BlockType::GardenHose; });
    if (hits > 0)
        move.GoalOriented = true;
    if (level.Settings->TotalGardenHoseTiles == 0)
        return 0;
    // Tiles of one hose share its pieces, so each hose is counted once, at one less than its
    // pieces: hoses of 4 and 3 leave 3 + 2 = 5, few enough for the factor of five.
    std::vector<const GardenHosePiecesInternal*> hoses;
    int left = 0;
    for (const TileInternal& tile : level.Grid)
        if (const BlockInternal* block = tile.GetBlock(); block && block->GardenHosePieces)
            if (!Contains(hoses, block->GardenHosePieces)) {
                hoses.push_back(block->GardenHosePieces);
                left += int(block->GardenHosePieces->Pieces.size()) - 1;
            }
    return double(hits) / level.Settings->TotalGardenHoseTiles * 100 * (left < 6 ? 5 : 1);
}

double GetHiddenScore(ScoreMove& move) {
    LevelInternal& level = *move.Level;
    double found = 0, uncovered = 0;
    for (const ScoreHit& hit : move.HitObjects) {
        bool cover = hit.HitType == HitElement::Grass || hit.HitType == HitElement::Stone;
        // The definitive locations are among the possible ones too, so they pass this test and get
        // their bonus below.
        if ((!cover && hit.HitType != HitElement::HiddenObjectLayer) ||
            !Contains(level.PossibleHiddenObjectTiles, hit.Tile->Location))
            continue;
        double score = GetScoreForNeighbourCount(hit.Tile->AmountOfNeighbours);
        if (Contains(level.DefinitiveHiddenObjectLocations, hit.Tile->Location))
            score *= level.PossibleHiddenObjectTiles.size() <= 20 ? 2 : 1.5;
        (cover ? found : uncovered) += score;
    }
    // Hits on grass and stone count in full, those on the hidden object layer by half.
    double total = found + 0.5 * uncovered;
    if (total > 0)
        move.GoalOriented = true;
    if (level.HiddenObjects.empty())
        return 100;
    if (level.Settings->TotalHiddenObjectTiles == 0)
        return 0;
    return total / level.Settings->TotalHiddenObjectTiles * 100 *
           (level.PossibleHiddenObjectTiles.size() <= 10 ? 5 : 1);
}

}

double GetMissionScore(ScoreMove& move, const Goal& goal) {
    switch (goal.GoalType) {
    case GoalType::Hidden: return GetHiddenScore(move);
    case GoalType::Falling: return GetFallingScore(move, goal);
    case GoalType::GardenHose: return GetGardenHoseScore(move);
    default: return GetCollectScore(move, goal);
    }
}

}
