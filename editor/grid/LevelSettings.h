#pragma once

#include "match3/model/LevelView.h"

#include <string>

namespace ORVO::LevelEditor {

// What a new level has: no cell yet, and a goal that waits for its amount.
Match3::LevelView NewSettings();

// Of boom boxes, until the designer chooses others.
std::vector<Match3::BlockColor> FirstBoomBoxColors();

// Brings the settings of any level into the form in which the panel edits them: one goal or two, every
// difficulty once, and the colours of the first one for all.
void CompleteSettings(Match3::LevelView& level);

// How often a colour comes in, against the others, in every difficulty.
int WeightOf(const Match3::LevelView& level, Match3::BlockColor color);
void SetWeight(Match3::LevelView& level, Match3::BlockColor color, int weight);

// Of a hundred chestnuts, those that take two hits.
int DoubleChestnuts(const Match3::LevelView& level);
void SetDoubleChestnuts(Match3::LevelView& level, int share);

std::string NameOf(Match3::DifficultyLevel difficulty);

}
