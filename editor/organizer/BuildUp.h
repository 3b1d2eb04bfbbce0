#pragma once

#include "editor/service/EditorSession.h"
#include "match3/model/LevelView.h"
#include "platform/Math.h"

#include <array>
#include <bitset>

namespace ORVO::LevelEditor {

// How the levels build on each other: which mechanics meet the player where, and whether they come as often
// as they should. Each mechanic has its own way to be spread over the order.
enum class Spacing {
    Free,
    Basic,     // never away for long
    Neutral,   // not in too many levels on end
    SpreadOut, // hardly ever in neighbouring levels
    Grouped,   // taught and practised in levels that are close together
};

struct Mechanic {
    const char* Key; // as the plans for levels to come name it
    Spacing Rule = Spacing::Free;
    const char* Word = nullptr; // how its words on the board begin
    std::optional<Match3::GoalType> Goal = {};
};
extern const std::array<Mechanic, 34> Mechanics;

// By their number in that table. Behind them come the goals that are no mechanic of their own: they only tell
// one level from another.
using MechanicSet = std::bitset<128>;
MechanicSet MechanicsOf(const Match3::LevelView& level);
MechanicSet MechanicsOf(const EmptyLevelSlot& slot);

struct BuildUpLevel {
    MechanicSet Uses;
    int Moves = 0; // none at an empty place
    bool Empty = false;
};
using BuildUpLevels = std::vector<BuildUpLevel>;

// What a designer should think of it: green is fine, then yellow, then red. Blue and magenta are mechanics
// that stay for long where they may.
Color MechanicColor(const BuildUpLevels& levels, int place, int mechanic);
Color MovesColor(const BuildUpLevels& levels, int place);
Color WinRatioColor(int winRatio);
bool IsLikeNeighbour(const BuildUpLevels& levels, int place);

}
