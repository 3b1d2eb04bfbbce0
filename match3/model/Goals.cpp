#include "match3/model/Goals.h"

#include "match3/model/BoardQueries.h"
#include "match3/model/Visuals.h"

#include <algorithm>

namespace ORVO::Match3 {

std::optional<GoalType> GetGoalType(BlockColor color) {
    switch (color) {
    case BlockColor::Purple: return GoalType::Purple;
    case BlockColor::Blue: return GoalType::Blue;
    case BlockColor::White: return GoalType::White;
    case BlockColor::Red: return GoalType::Red;
    case BlockColor::Orange: return GoalType::Orange;
    case BlockColor::Green: return GoalType::Green;
    case BlockColor::Brown: return GoalType::Chestnut;
    }
    return {};
}

std::optional<BlockColor> GetBlockColor(GoalType type) {
    switch (type) {
    case GoalType::Purple: return BlockColor::Purple;
    case GoalType::Blue: return BlockColor::Blue;
    case GoalType::Orange: return BlockColor::Orange;
    case GoalType::Red: return BlockColor::Red;
    case GoalType::White: return BlockColor::White;
    case GoalType::Green: return BlockColor::Green;
    default: return {};
    }
}

std::optional<GoalType> GetGoalType(const BlockInternal* block) {
    if (!block)
        return {};
    switch (block->BlockType) {
    case BlockType::ColorBlock: return block->Color ? GetGoalType(*block->Color) : std::nullopt;
    case BlockType::Booster:
        if (block->Layers < 1 || block->Layers > 4)
            return {};
        return GoalType(int(GoalType::Booster_1) + block->Layers - 1);
    case BlockType::ColorBooster: return GoalType::ColorBooster;
    case BlockType::Gem: return GoalType::Gem;
    case BlockType::HoneyJar: return GoalType::HoneyJar;
    case BlockType::Statue: return GoalType::Statue;
    case BlockType::Butterfly: return GoalType::Butterfly;
    case BlockType::FireFlyJar: return GoalType::FireFlyJar;
    case BlockType::Firework: return GoalType::Firework;
    case BlockType::MysteryBag: return GoalType::MysteryBag;
    case BlockType::Chestnut: return GoalType::Chestnut;
    case BlockType::GardenHose: return GoalType::GardenHose;
    default: return {};
    }
}

Goal* GetGoalByGoalType(LevelInternal& level, std::optional<GoalType> type) {
    for (Goal& goal : level.Goals)
        if (goal.GoalType == type)
            return &goal;
    return nullptr;
}

int GetStillNeededFromGoal(const LevelInternal& level, GoalType type) {
    const Goal* goal = GetGoalByGoalType(level, type);
    return goal ? goal->Needed - goal->Collected : 0;
}

bool CollectGoal(LevelInternal& level, std::optional<GoalType> type, VisualBlock* block) {
    if (level.PlayType == PlayType::Score)
        return false;
    Goal* goal = GetGoalByGoalType(level, type);
    if (!goal || goal->IsMet())
        return false;
    ++goal->Collected;
    if (block)
        goal->GoalBlocksBeingCollected.push_back(block);
    if (level.Game)
        level.Game->OnGoalCollected(*goal, block);
    if (std::all_of(level.Goals.begin(), level.Goals.end(), [](const Goal& each) { return each.IsMet(); }))
        level.Attempt->AllGoalsCompleted = true;
    return true;
}

void IncreaseGoal(LevelInternal& level, GoalType type) {
    Goal* goal = GetGoalByGoalType(level, type);
    if (!goal || goal->IsMet())
        return;
    ++goal->Needed;
    if (level.Game)
        level.Game->OnGoalIncreased(*goal);
}

double GetGoalCompletionPercentage(const Goal& goal, LevelInternal& level) {
    if (goal.Collected == goal.Needed)
        return 1;
    double completion = double(goal.Collected) / goal.Needed;
    if (goal.GoalType == GoalType::Falling) {
        for (const TileInternal* tile : GetFallingItemTiles(level)) {
            TileList below = GetTilesBelow(level, *tile);
            if (below.empty())
                completion += 1.0 / goal.Needed;
            else if (below.back()->IsExit()) {
                double above = double(GetTilesAbove(level, *tile).size());
                completion += above / (above + double(below.size()) + 1) / goal.Needed;
            }
        }
        return std::max(completion, 0.0);
    }
    if (goal.GoalType == GoalType::Hidden) {
        if (level.Settings->TotalHiddenObjectTiles == 0)
            return 0;
        int covered = 0;
        for (const TileList& hidden : level.HiddenObjects)
            for (const TileInternal* tile : hidden)
                covered += tile->HasHiddenObjectBlockingLayers();
        return std::max(1 - double(covered) / level.Settings->TotalHiddenObjectTiles, 0.0);
    }
    return completion;
}

bool IsGoalBlockBeingCollect(LevelInternal& level, VisualBlock* block) {
    for (Goal& goal : level.Goals) {
        switch (goal.GoalType) {
        case GoalType::Butterfly:
        case GoalType::Firework:
        case GoalType::MysteryBag:
        case GoalType::Chestnut:
        case GoalType::Gem:
        case GoalType::Statue:
        case GoalType::FireFlyJar: break;
        default:
            if (!GetBlockColor(goal.GoalType))
                continue; // boosters and the like don't fly there themselves
        }
        auto& flying = goal.GoalBlocksBeingCollected;
        if (auto found = std::find(flying.begin(), flying.end(), block); found != flying.end()) {
            flying.erase(found);
            return true;
        }
    }
    return false;
}

}
