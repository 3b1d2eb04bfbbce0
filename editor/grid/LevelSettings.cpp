#include "editor/grid/LevelSettings.h"

#include <algorithm>

namespace ORVO::LevelEditor {

using Match3::BlockColor;
using Match3::DifficultyLevel;
using Match3::DifficultySettingsView;
using Match3::LevelView;

static constexpr int AllDifficulties = 5;

static const DifficultySettingsView* Find(const LevelView& level, DifficultyLevel difficulty) {
    auto found = std::find_if(level.Difficulties.begin(), level.Difficulties.end(),
                              [&](const auto& each) { return each.DifficultyLevel == difficulty; });
    return found != level.Difficulties.end() ? &*found : nullptr;
}

std::vector<BlockColor> FirstBoomBoxColors() {
    return {BlockColor::Purple, BlockColor::Blue, BlockColor::White, BlockColor::Red};
}

LevelView NewSettings() {
    LevelView level;
    level.AmountOfMoves = 40;
    level.RandomSeed = -1;
    level.ChestnutLayers = 1;
    level.BoomBoxColors = FirstBoomBoxColors();
    CompleteSettings(level);
    return level;
}

void CompleteSettings(LevelView& level) {
    if (level.Goals.empty())
        level.Goals.emplace_back();
    if (level.Goals.size() > 2)
        level.Goals.resize(2);

    DifficultySettingsView colors;
    if (level.Difficulties.empty() && !level.Probabilities.empty())
        colors = {{}, level.Probabilities, level.ColorBoosterNeeded, level.AutoMatchChance};
    else if (level.Difficulties.empty()) {
        for (int color = 0; color < Match3::ColorCount; ++color)
            colors.Probabilities.push_back({BlockColor(color), color < 5 ? 20 : 0});
        colors.ColorBoosterNeeded = 20;
        colors.AutoMatchChanceLow = 50;
    } else
        colors = level.Difficulties.front();
    std::vector<DifficultySettingsView> whole;
    auto add = [&](DifficultyLevel difficulty, const DifficultySettingsView* chance) {
        DifficultySettingsView& made = whole.emplace_back(colors);
        made.DifficultyLevel = difficulty;
        if (chance)
            made.AutoMatchChanceLow = chance->AutoMatchChanceLow;
    };
    for (const DifficultySettingsView& each : level.Difficulties)
        if (Find(level, each.DifficultyLevel) == &each)
            add(each.DifficultyLevel, &each);
    for (int i = 0; i < AllDifficulties; ++i) {
        auto missing = DifficultyLevel(i);
        if (Find(level, missing))
            continue;
        // The outermost ones are like their neighbours.
        add(missing, Find(level, missing == DifficultyLevel::SuperEasy   ? DifficultyLevel::Easy
                                 : missing == DifficultyLevel::SuperHard ? DifficultyLevel::Hard
                                                                         : DifficultyLevel::Medium));
    }
    level.Difficulties = std::move(whole);
}

// --- Colours ---

int WeightOf(const LevelView& level, BlockColor color) {
    if (!level.Difficulties.empty())
        for (const Match3::Probability& each : level.Difficulties.front().Probabilities)
            if (each.Color == color)
                return each.ProbabilityAmount;
    return 0;
}

void SetWeight(LevelView& level, BlockColor color, int weight) {
    for (DifficultySettingsView& difficulty : level.Difficulties) {
        auto& all = difficulty.Probabilities;
        auto found =
            std::find_if(all.begin(), all.end(), [&](const auto& each) { return each.Color == color; });
        if (found != all.end())
            found->ProbabilityAmount = weight;
        else
            all.push_back({color, weight});
    }
}

int DoubleChestnuts(const LevelView& level) {
    if (level.ChestnutProbabilities.empty())
        return level.ChestnutLayers == 2 ? 100 : 0;
    const Match3::ChestnutProbabilityView& first = level.ChestnutProbabilities.front();
    return first.Layers == 1 ? 100 - first.ProbabilityAmount : first.ProbabilityAmount;
}

void SetDoubleChestnuts(LevelView& level, int share) {
    level.ChestnutLayers = 1;
    level.ChestnutProbabilities = {{1, 100 - share}, {2, share}};
}

// --- Names ---

std::string NameOf(DifficultyLevel difficulty) {
    static constexpr const char* names[] = {"Super easy", "Easy", "Medium", "Hard", "Super hard"};
    return names[int(difficulty)];
}

}
