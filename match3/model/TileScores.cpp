/*
 * Rates a move by what it hits. AddTileScore runs through the move's hits, GetTileScore picks the
 * rule for each kind and passes blockers on to GetBlockerScore, and the sum goes to the move
 * together with a bonus for several boosters. For a number of kinds an open goal turns the score
 * to 0, so these rules mainly weigh hits that no goal asks for.
 */
#include "match3/model/MoveScores.h"

#include "base/Contains.h"

#include <algorithm>
#include <array>

namespace ORVO::Match3 {

namespace {

bool IsGoal(const LevelInternal& level, GoalType type) {
    return std::any_of(level.Goals.begin(), level.Goals.end(),
                       [&](const Goal& goal) { return goal.GoalType == type && !goal.IsMet(); });
}

// False also for a radius that has no goal type, so such a booster scores 0 in GetTileScore.
bool NotIsBoosterGoal(const LevelInternal& level, int radius) {
    std::optional<GoalType> goal = GetBoosterGoal(radius);
    return goal && !IsGoal(level, *goal);
}

int GetNumberOfOrangesInGrid(const Grid& grid) {
    int oranges = 0;
    for (const TileInternal& tile : grid)
        oranges += tile.HasBlock() && tile.GetBlock()->IsBlockWithColor() &&
                   tile.GetBlock()->IsSameColor(BlockColor::Orange);
    return oranges;
}

// A grower throws oranges: what they would do for anything but an orange goal.
double GetGrowingTileScoreForOtherGoals(const LevelInternal& level) {
    for (const BlockInternal* mower : level.LawnMowers)
        if (mower->IsSameColor(BlockColor::Orange))
            return 5;
    // Only noted for now: a boom box on a later tile may still settle the score at 5.
    bool anyBox = false;
    for (const TileInternal& tile : level.Grid) {
        if (tile.HasBoomBox()) {
            const std::vector<BlockColor>& colors = tile.GetBoomBox()->Colors;
            if (Contains(colors, BlockColor::Orange))
                return 5;
        }
        for (const BlockerInternal* blocker : tile.GetBlockers())
            anyBox |= blocker->BlockerType == BlockerType::ColorBox && blocker->Color == BlockColor::Orange;
    }
    if (!anyBox)
        return 0;
    bool boxGoal = std::any_of(level.Goals.begin(), level.Goals.end(),
                               [](const Goal& goal) { return goal.GoalType == GoalType::ColorBox; });
    return boxGoal ? 5 : 1;
}

double GetGrowingTileScore(const LevelInternal& level, int stage) {
    double score = 0;
    auto goal = std::find_if(level.Goals.begin(), level.Goals.end(),
                             [](const Goal& each) { return each.GoalType == GoalType::Orange; });
    if (goal != level.Goals.end() && !goal->IsMet()) {
        // Oranges on the board count as if collected. With 20 needed, 5 collected and 10 on the
        // board, the last branch gives 4.0 / 20 * 100 = 20; with 12 collected and 3 on the board
        // just 8 are left, so it gives 100. At 20 together the score is 5, from 26 on it is 2. An
        // integer 4 would make the division 0.
        int withThoseOnBoard = goal->Collected + GetNumberOfOrangesInGrid(level.Grid);
        if (withThoseOnBoard >= goal->Needed + 6)
            score = 2;
        else if (withThoseOnBoard >= goal->Needed)
            score = 5;
        else
            score = 4.0 / goal->Needed * 100 * (goal->Needed - goal->Collected <= 10 ? 5 : 1);
    }
    score += GetGrowingTileScoreForOtherGoals(level);
    // Stage 3 is the first at which SpawnGrowingTiles lets a grower throw.
    return stage == 3 ? 2 * score : score;
}

double GetBlockerScore(const ScoreHit& hit, const ScoreMove& move) {
    const LevelInternal& level = *move.Level;
    if (hit.HitType == BlockerType::Box)
        return 1;
    if (hit.HitType == BlockerType::ColorBox)
        return !IsGoal(level, GoalType::ColorBox);
    if (hit.HitType == BlockerType::Chain)
        return hit.Score;
    if (hit.HitType == BlockerType::Rock)
        return hit.Layers == 2 ? 5 * hit.Score : hit.Score;
    // Without an open goal, a fly trap on its last layer is worth 5 if the move has HasHitFlyTrap
    // set, else 1.
    if (hit.HitType == BlockerType::FlyTrap)
        return IsGoal(level, GoalType::FlyTrap) ? 0 : move.HasHitFlyTrap && hit.Layers == 1 ? 5 : 1;
    if (hit.HitType == BlockerType::Honey)
        return IsGoal(level, GoalType::Honey) ? 0 : move.HasHitHoney ? 2 : 1;
    if (hit.HitType == BlockerType::Ice)
        return IsGoal(level, GoalType::Ice) ? 0 : hit.Score == 25 ? 25 : 1;
    if (hit.HitType == BlockerType::Lock)
        return hit.ContainedGoalType ? 5 : 1;
    // Whatever type was not named above ends here and is rated like tall grass: 0 with an open
    // goal, else 1.
    return !IsGoal(level, GoalType::TallGrass);
}

double GetTileScore(const ScoreHit& hit, const ScoreMove& move) {
    const LevelInternal& level = *move.Level;
    if (hit.HitType.IsBlocker())
        return GetBlockerScore(hit, move);
    if (hit.HitType == HitElement::Grower)
        return GetGrowingTileScore(level, hit.Layers);
    if (hit.HitType == HitElement::Bubble)
        return IsGoal(level, GoalType::Bubble) ? 0 : hit.Score == 25 ? 25 : 1;
    if (hit.HitType == HitElement::Ivy) {
        if (IsGoal(level, GoalType::Ivy))
            return 0;
        if (hit.Score == 25)
            return 25;
        // From 0.5 for a single layer up to 2 for two layers with HasHitIvy set.
        return (hit.Layers == 2 ? 1 : 0.5) * (move.HasHitIvy ? 2 : 1);
    }
    if (hit.HitType == HitElement::BoomBox)
        return 20;
    if (hit.HitType == HitElement::Rope)
        return 2;
    if (hit.HitType == BlockType::Dirt || hit.HitType == BlockType::Mushroom)
        return 1;
    // The -2 counts against the move when neither jars nor honey are an open goal.
    if (hit.HitType == BlockType::HoneyJar)
        return IsGoal(level, GoalType::HoneyJar) ? 0 : IsGoal(level, GoalType::Honey) ? 2 : -2;
    if (hit.HitType == BlockType::MysteryBag)
        return !IsGoal(level, GoalType::MysteryBag);
    if (hit.HitType == BlockType::Booster)
        return NotIsBoosterGoal(level, hit.Layers) ? 0.5 * hit.Layers : 0;
    // A hit with 3 layers gives 150 when one move is left, 18 with 2 to 4 left and 6 from 5 on.
    if (hit.HitType == BlockType::MoveBonus)
        return hit.Layers * (level.AmountOfMoves == 1 ? 50 : level.AmountOfMoves >= 5 ? 2 : 6);
    if (hit.HitType == BlockType::Firework)
        return IsGoal(level, GoalType::Firework) ? 0 : 10;
    return 0;
}

}

void AddTileScore(ScoreMove& move) {
    double score = 0;
    int boosters = 0;
    for (const ScoreHit& hit : move.HitObjects) {
        score += GetTileScore(hit, move);
        boosters += hit.HitType == BlockType::Booster;
    }
    move.AddScore(score, "TileScoreService");
    // Indexed by the number of boosters hit: one gives nothing, two give 1, three give 3. From six
    // on it stays at 12, since the index is capped at the last entry.
    constexpr std::array<int, 7> bonus = {0, 0, 1, 3, 5, 8, 12};
    move.AddScore(bonus[std::min(boosters, 6)], "MultipleBoosterBonus");
}

}
