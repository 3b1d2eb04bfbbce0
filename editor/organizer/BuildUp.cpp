/*
 * Finds out which mechanics a level or a planned place has, and rates with colours how well they
 * are spread over the order. Both forms of MechanicsOf give a set of bits numbered like the table;
 * the colour functions then compare a place with the levels around it. They take the order as a
 * list with one entry for each place, so a place is also an index and has to be within the list.
 */
#include "editor/organizer/BuildUp.h"

#include <algorithm>

namespace ORVO::LevelEditor {

using Goal = Match3::GoalType;

// Of two words with the same beginning the longer one comes first.
const std::array<Mechanic, 34> Mechanics = {{
    {"Hidden", Spacing::Basic, nullptr, Goal::Hidden},
    {"Falling", Spacing::Basic, nullptr, Goal::Falling},
    {"Growing", Spacing::Basic, "Growing"},
    {"Gem", Spacing::Basic, "Gem", Goal::Gem},
    {"Box", Spacing::Neutral, "Box"},
    {"Chain", Spacing::Neutral, "Chain"},
    {"Ice", Spacing::Neutral, "Ice", Goal::Ice},
    {"Rock", Spacing::Neutral, "Rock"},
    {"HoneyJar", Spacing::Grouped, "HoneyJar", Goal::HoneyJar},
    {"Honey", Spacing::Neutral, "Honey", Goal::Honey},
    {"FlyTrap", Spacing::Neutral, "FlyTrap", Goal::FlyTrap},
    {"Chestnut", Spacing::SpreadOut, "Brown", Goal::Chestnut},
    {"Stream", Spacing::SpreadOut},
    {"Wall", Spacing::SpreadOut, "Wall"},
    {"WormHole", Spacing::SpreadOut},
    {"BonusMove", Spacing::SpreadOut, "Move_Bonus"},
    {"FireFlyJar", Spacing::Grouped, nullptr, Goal::FireFlyJar},
    {"ColorBox", Spacing::Grouped, nullptr, Goal::ColorBox},
    {"Ivy", Spacing::Grouped, "Ivy", Goal::Ivy},
    {"LawnMower", Spacing::Grouped, "Lawn_Mower"},
    {"Lock", Spacing::Grouped, "Lock"},
    {"Firework", Spacing::Grouped, "Firework", Goal::Firework},
    {"MysteryBag", Spacing::Grouped, "MysteryBag", Goal::MysteryBag},
    {"Butterfly", Spacing::Grouped, nullptr, Goal::Butterfly},
    {"BoomBox", Spacing::Grouped, "Boom_Box"},
    {"GardenHose", Spacing::Grouped, nullptr, Goal::GardenHose},
    {"TallGrass", Spacing::Grouped, "TallGrass", Goal::TallGrass},
    {"Bunny", Spacing::Grouped, "Bunny", Goal::Bunny},
    {"TableCloth", Spacing::Grouped, "TableCloth"},
    {"Rope", Spacing::Free, "Rope"},
    {"Bubble", Spacing::Free, "Bubble", Goal::Bubble},
    {"Mushroom", Spacing::Free, "Mushroom"},
    {"Statue", Spacing::Free, "Statue", Goal::Statue},
    {"Stone", Spacing::Free, "Stone"},
}};

namespace {

constexpr Color Red = {1, 0, 0}, Yellow = {1, 235 / 255.0f, 4 / 255.0f}, Green = {0, 1, 0}, Blue = {0, 0, 1},
                Magenta = {1, 0, 1}, Black = {0, 0, 0};

// A key that the table doesn't have changes nothing.
void Add(MechanicSet& set, std::string_view key) {
    for (std::size_t i = 0; i < Mechanics.size(); ++i)
        if (Mechanics[i].Key == key)
            set.set(i);
}

void AddWord(MechanicSet& set, const std::string& word) {
    // ColorBox has no word in the table, and without this "Box_Red_1" would count as Box.
    if (word.starts_with("Box") && std::count(word.begin(), word.end(), '_') >= 2)
        return Add(set, "ColorBox"); // "Box_Red_1"
    // The first entry that fits ends the search, which is why the table's order matters. Entries
    // without a word are passed over; they come in through the level's goals or lists.
    for (std::size_t i = 0; i < Mechanics.size(); ++i)
        if (Mechanics[i].Word && word.starts_with(Mechanics[i].Word)) {
            set.set(i);
            return;
        }
}

// How many levels on end are like that, directly before and behind a place.
template<class Test> int CountNeighbours(const BuildUpLevels& levels, int place, Test test) {
    // A reversed iterator stands for the element before it, so the place itself is in neither
    // half. For place 3 with matches at 1, 2 and 4 only, behind is at 5 and gives 1, and before
    // gives 2: together 3.
    auto here = levels.begin() + place;
    auto behind = std::find_if_not(here + 1, levels.end(), test);
    auto before = std::find_if_not(std::make_reverse_iterator(here), levels.rend(), test);
    return int(behind - here) - 1 + int(before - std::make_reverse_iterator(here));
}

}

MechanicSet MechanicsOf(const Match3::LevelView& level) {
    MechanicSet set;
    auto addBoard = [&set](const std::vector<Match3::TileLayout>& board) {
        for (const Match3::TileLayout& cell : board)
            for (const std::string& word : cell.Layouts)
                AddWord(set, word);
    };
    for (const Match3::Layout& layout : level.Layouts)
        addBoard(layout.Grid);
    // The single board counts only for levels without a list of boards.
    if (level.Layouts.empty())
        addBoard(level.Layout);
    if (!level.Streams.empty())
        Add(set, "Stream");
    if (!level.GardenHoses.empty())
        Add(set, "GardenHose");
    if (!level.WormHoles.empty())
        Add(set, "WormHole");
    // Chestnut also counts by the chance of brown pieces, taken from the third difficulty alone.
    // Levels with fewer difficulties skip this.
    if (constexpr std::size_t medium = 2; level.Difficulties.size() > medium)
        for (const Match3::Probability& chance : level.Difficulties[medium].Probabilities)
            if (chance.Color == Match3::BlockColor::Brown && chance.ProbabilityAmount > 0)
                Add(set, "Chestnut");
    for (const Match3::Goal& goal : level.Goals) {
        auto mechanic = std::find_if(Mechanics.begin(), Mechanics.end(),
                                     [&](const Mechanic& other) { return other.Goal == goal.GoalType; });
        std::size_t number = std::size_t(mechanic - Mechanics.begin());
        // A goal that is no mechanic gets bit 34 plus its own value, so value 6 sets bit 40. From
        // 128 on set throws, so these values have to stay below 94.
        set.set(mechanic != Mechanics.end() ? number : number + std::size_t(goal.GoalType));
    }
    return set;
}

MechanicSet MechanicsOf(const EmptyLevelSlot& slot) {
    MechanicSet set;
    for (const std::string& key : slot.mechanics)
        Add(set, key);
    return set;
}

Color MechanicColor(const BuildUpLevels& levels, int place, int mechanic) {
    auto uses = [bit = std::size_t(mechanic)](const BuildUpLevel& level) { return level.Uses[bit]; };
    auto usedAt = [&](int other) {
        return other >= 0 && other < int(levels.size()) && uses(levels[std::size_t(other)]);
    };
    // The place itself isn't counted, so 2 neighbours mean a run of three levels.
    int neighbours = CountNeighbours(levels, place, uses), away = 1;
    Spacing rule = Mechanics[std::size_t(mechanic)].Rule;
    switch (rule) {
    case Spacing::Neutral: return neighbours <= 2 ? Green : neighbours <= 4 ? Yellow : Red;
    case Spacing::SpreadOut: return neighbours <= 1 ? Green : neighbours == 2 ? Yellow : Red;
    case Spacing::Basic:
    case Spacing::Grouped:
        if (neighbours >= 3)
            return neighbours <= 4 ? Blue : Magenta;
        if (rule == Spacing::Grouped) {
            // The nearest use on either side counts. The search gives up at 5, which is red, so a
            // grouped mechanic with a single use in the whole order is red too.
            while (away <= 4 && !usedAt(place + away) && !usedAt(place - away))
                ++away;
            return away <= 3 ? Green : away == 4 ? Yellow : Red;
        }
        // Looks back only. At place 12 with the last use at place 4, away ends at 8, which is
        // yellow.
        while (away <= place && !usedAt(place - away))
            ++away;
        return away > place || away <= 5 ? Green
               : away <= 9               ? Yellow
                                         : Red; // nothing is late at its first time
    case Spacing::Free: break;
    }
    // Only Free gets here: it has no rule to break, so the colour just tells empty places from
    // levels.
    return levels[std::size_t(place)].Empty ? Black : Green;
}

Color MovesColor(const BuildUpLevels& levels, int place) {
    int moves = levels[std::size_t(place)].Moves;
    auto isLong = [](const BuildUpLevel& level) { return level.Moves >= 35; };
    // Empty places have 0 moves and would otherwise pass for short levels.
    auto isShort = [](const BuildUpLevel& level) { return level.Moves <= 20 && !level.Empty; };
    // More than 2 neighbours make a run of at least four levels. This comes first, so a long level
    // in such a run is red even where its own moves would make it yellow.
    if ((moves >= 35 && CountNeighbours(levels, place, isLong) > 2) ||
        (moves <= 20 && CountNeighbours(levels, place, isShort) > 2))
        return Red;
    return moves >= 38 ? Yellow : Green;
}

// From red over yellow to green.
Color WinRatioColor(int winRatio) { return Color::FromHsv(float(winRatio) / 100 * 0.333333f, 1, 1); }

// The goal bits behind the mechanics are compared too, so levels with the same mechanics but
// different goals can still differ.
bool IsLikeNeighbour(const BuildUpLevels& levels, int place) {
    auto same = [&](int other) {
        return other >= 0 && other < int(levels.size()) &&
               levels[std::size_t(other)].Uses == levels[std::size_t(place)].Uses;
    };
    return same(place - 1) || same(place + 1);
}

}
