/*
 * Keeps the tables that describe blocks, blockers, goals and colours, and answers questions about
 * them by looking up rows. A row stands at the place of its enum value, so that KindOf and NameOf
 * can index without a search, and asserts guard the tables at compile time. In the other
 * direction, the words of a level's cell are matched against the Word column, and the row that is
 * found tells the level builder what to create. The tables are constant, so pointers to their rows
 * stay valid.
 */
#include "match3/model/Kinds.h"

#include <iterator>

namespace ORVO::Match3 {

namespace {

// A colour's word in levels, and the goal that its blocks count for.
struct ColorKind {
    std::string_view Name;
    GoalType Goal;
};
// Indexed by BlockColor, whose order differs from that of GoalType: Red is 3 here, while its goal
// comes after Orange. The assert below checks the number of rows, so their order has to be kept by
// hand.
constexpr ColorKind Colors[] = {
    {"Purple", GoalType::Purple},  {"Blue", GoalType::Blue},     {"White", GoalType::White},
    {"Red", GoalType::Red},        {"Orange", GoalType::Orange}, {"Green", GoalType::Green},
    {"Brown", GoalType::Chestnut},
};
static_assert(std::size(Colors) == ColorCount);

constexpr std::string_view MysteryBagTypes[] = {
    "ColorBlock",
    "Box",
    "DoubleBox",
    "TripleBox",
    "Chain",
    "DoubleChain",
    "Ice",
    "DoubleIce",
    "Chestnut",
    "Booster_1",
    "Booster_2",
    "Booster_3",
    "Booster_4",
    "Color_Booster",
    "Firework",
    "Jam",
    "ColorBox",
    "DoubleColorBox",
    "TripleColorBox",
    "Dirt",
    "DoubleDirt",
    "TripleDirt",
    "Move_Bonus_1",
    "Move_Bonus_2",
    "Move_Bonus_3",
    "Move_Bonus_4",
    "Move_Bonus_5",
    "Frogs",
    "Ivy",
    "IvyLocked",
    "Rock",
    "RockCracked",
    "Purple",
    "Blue",
    "White",
    "Orange",
    "Red",
    "Green",
    "JamJar",
    "FlyTrap",
    "FlyTrapOpen",
};
// The size of the array comes from its entries, so a name left out fails here. Two names in the
// wrong order would not be noticed.
static_assert(std::size(MysteryBagTypes) == std::size_t(MysteryBagType::Count));

// A row for each type, at its place.
template<class Rows> constexpr bool AreComplete(const Rows& rows) {
    // An array of fixed size fills up missing rows with zeros and empty words, which the compiler
    // accepts. Without the row for Bunny, the one at 19 would say type 0, and the check fails. A
    // row in the wrong place fails too.
    for (std::size_t i = 0; i < rows.size(); ++i)
        if (std::size_t(rows[i].Type) != i || rows[i].Name.empty())
            return false;
    return true;
}

using enum WordForm;
using B = BlockType;
using C = BlockerType;
using G = GoalType;
constexpr std::nullopt_t NoGoal = std::nullopt;

}

// Type, word, form, most layers, goal, picture, name, traits
constexpr std::array<BlockKind, int(B::Count)> BlockKinds = {{
    {B::ColorBlock, "Color", Plain, 0, NoGoal, "piece/", "piece",
     MatchesColor | GivesWay | ComesAgain | GetsOvergrown},
    {B::Booster, "Booster", Numbered, 4, G::Booster_1, "booster/lollipop", "booster",
     StaysOverFinds | GivesWay | ComesAgain | GetsOvergrown},
    {B::ColorBooster, "Color_Booster", Plain, 0, G::ColorBooster, "booster/firefly", "firefly",
     SparedByBlasts | SparedByMowers | StaysOverFinds | GivesWay | ComesAgain | GetsOvergrown},
    {B::MoveBonus, "Move_Bonus", Numbered, 5, NoGoal, "block/move-bonus", "more moves",
     HitFromBeside | ShieldedByIce | GivesWay},
    {B::FallingObject, "Falling", Plain, 0, G::Falling, "block/falling", "teapot",
     SparedByBlasts | SparedByMowers | StaysOverFinds | GivesWay},
    {B::Dirt, "Dirt", Numbered, 3, NoGoal, "block/dirt-", "earth", OnlyFalls | LosesLayers | HitFromBeside},
    {B::Gem, "Gem", Numbered, 3, G::Gem, "block/gem-", "gem", OnlyFalls | LosesLayers | HitFromBeside},
    {B::HoneyJar, "HoneyJar", Plain, 0, G::HoneyJar, "block/honey-jar", "honey jar",
     HitFromBeside | StaysOverFinds},
    {B::Statue, "Statue", Numbered, 3, G::Statue, "block/statue-", "statue", StandsFirm | LosesLayers},
    {B::LawnMower, "Lawn_Mower", Colored, 0, NoGoal, "block/mower-", "lawn mower",
     StandsFirm | SparedByBlasts},
    {B::Mushroom, "Mushroom", Numbered, 2, NoGoal, "block/mushroom", "mushroom",
     StandsFirm | LosesLayers | HitFromBeside | StaysOverFinds},
    {B::Butterfly, "Butterfly", Colored, 0, G::Butterfly, "block/butterfly-", "butterfly", MatchesColor},
    {B::FireFlyJar, "FireFlyJar", Numbered, 0, G::FireFlyJar, "block/firefly-jar", "firefly jar",
     StandsFirm | LosesLayers | HitFromBeside},
    {B::Firework, "Firework", Colored, 0, G::Firework, "block/firework-", "firework",
     MatchesColor | GivesWay},
    {B::MysteryBag, "MysteryBag", Colored, 0, G::MysteryBag, "block/bag-", "mystery bag",
     MatchesColor | GivesWay},
    {B::Key, "Key", Colored, 0, NoGoal, "block/key-", "key", MatchesColor | GivesWay},
    {B::Spawning, "", Apart, 0, NoGoal, "", "new piece", GivesWay},
    {B::Chestnut, "Brown", Numbered, 2, G::Chestnut, "block/chestnut-", "chestnut",
     LosesLayers | HitFromBeside | ShieldedByIce | GivesWay | GetsOvergrown},
    {B::GardenHose, "GardenHose", Apart, 0, G::GardenHose, "block/hose-tap-0", "garden hose",
     StandsFirm | HitFromBeside | StaysOverFinds},
    {B::Bunny, "Bunny", Apart, 0, G::Bunny, "block/bunny", "rabbit", 0},
}};
static_assert(AreComplete(BlockKinds), "Each kind of block has a row, in the order of its types");

// Type, word, most layers, goal, picture, name, whether the block below can still match. Box and
// ColorBox share a word and a picture, so BlockerNamed tells them apart by the colour in the word.
constexpr std::array<BlockerKind, int(C::Count)> BlockerKinds = {{
    {C::Box, "Box", 6, NoGoal, "blocker/box-", "box"},
    {C::Chain, "Chain", 2, NoGoal, "blocker/chain-", "chain", true},
    {C::Ice, "Ice", 2, G::Ice, "blocker/ice-", "ice"},
    {C::ColorBox, "Box", 3, G::ColorBox, "blocker/box-", "box"},
    {C::Rock, "Rock", 2, NoGoal, "blocker/rock-", "rock"},
    {C::Honey, "Honey", 2, G::Honey, "blocker/honey-0", "honey"},
    {C::Lock, "Lock", 3, NoGoal, "blocker/lock-", "lock"},
    {C::FlyTrap, "FlyTrap", 2, G::FlyTrap, "blocker/flytrap-", "fly trap"},
    {C::TallGrass, "TallGrass", 3, G::TallGrass, "blocker/tall-grass-", "tall grass"},
}};
static_assert(AreComplete(BlockerKinds), "Each kind of blocker has a row, in the order of its types");

constexpr std::array<GoalKind, int(G::Count)> GoalKinds = {{
    {G::Purple, "goal/purple", "Purple", Flies | LeavesBoard},
    {G::Blue, "goal/blue", "Blue", Flies | LeavesBoard},
    {G::Orange, "goal/orange", "Orange", Flies | LeavesBoard},
    {G::Red, "goal/red", "Red", Flies | LeavesBoard},
    {G::White, "goal/white", "White", Flies | LeavesBoard},
    {G::Green, "goal/green", "Green", Flies | LeavesBoard},
    {G::Chestnut, "goal/chestnut", "Chestnut", Flies | LeavesBoard},
    {G::Hidden, "goal/hidden", "Gnome", AllOnBoard},
    {G::Falling, "goal/falling", "Teapot", Flies},
    {G::Gem, "goal/gem", "Gem", Flies | LeavesBoard | AllOnBoard},
    {G::Honey, "goal/honey", "Honey", CountsDown | AllOnBoard},
    {G::HoneyJar, "goal/honey-jar", "Honey jar", CountsDown | AllOnBoard},
    {G::Statue, "goal/statue", "Statue", Flies | LeavesBoard | AllOnBoard},
    {G::Butterfly, "goal/butterfly", "Butterfly", Flies | LeavesBoard},
    {G::FireFlyJar, "goal/firefly-jar", "Firefly jar", Flies | LeavesBoard | AllOnBoard},
    {G::Ivy, "goal/ivy", "Ivy", CountsDown | AllOnBoard},
    {G::Firework, "goal/firework", "Firework", CountsDown},
    {G::MysteryBag, "goal/mystery-bag", "Mystery bag", CountsDown},
    {G::Booster_1, "goal/booster-1", "Lollipop", CountsDown},
    {G::Booster_2, "goal/booster-2", "Ice cream", CountsDown},
    {G::Booster_3, "goal/booster-3", "Doughnut", CountsDown},
    {G::Booster_4, "goal/booster-4", "Cupcake", CountsDown},
    {G::ColorBox, "goal/color-box", "Coloured box", CountsDown | AllOnBoard},
    {G::ColorBooster, "goal/color-booster", "Firefly", CountsDown},
    {G::Ice, "goal/ice", "Ice", CountsDown | Flies | AllOnBoard},
    {G::GardenHose, "goal/garden-hose", "Garden hose", Flies | AllOnBoard},
    {G::FlyTrap, "goal/flytrap", "Fly trap", CountsDown | AllOnBoard},
    {G::Bubble, "goal/bubble", "Bubble", CountsDown | AllOnBoard},
    {G::TallGrass, "goal/tall-grass", "Tall grass", CountsDown | AllOnBoard},
    {G::Bunny, "goal/bunny", "Rabbit", Flies},
}};
static_assert(AreComplete(GoalKinds), "Each kind of goal has a row, in the order of its types");

// "Key", or "Key_" and more.
static bool Begins(std::string_view word, std::string_view name) {
    // A longer word counts only with "_" right after the name: "Key_Red" begins with "Key", "Keys"
    // does not. A word that starts with the name and differs in size is longer, so the index stays
    // inside it.
    return word.starts_with(name) && (word.size() == name.size() || word[name.size()] == '_');
}

const BlockKind* BlockNamed(std::string_view word) {
    // Needed for "Butterfly_Entry", which would otherwise pass for a butterfly, since a kind
    // written with a colour accepts whatever follows the "_".
    if (word.ends_with("_Entry")) // where such things come in
        return nullptr;
    // Plain words have to match whole, or "Color_Booster" would be taken for "Color", the first
    // row. Kinds that stand apart are passed over, among them Spawning with its empty word.
    for (const BlockKind& kind : BlockKinds)
        if (kind.Form == Plain ? word == kind.Word : kind.Form != Apart && Begins(word, kind.Word))
            return &kind;
    // A bare colour such as "Red" means an ordinary block. "Brown" doesn't get this far, because
    // the loop has found the chestnut by then.
    return ColorNamed(word) ? &KindOf(B::ColorBlock) : nullptr;
}

const BlockerKind* BlockerNamed(std::string_view word) {
    std::size_t end = word.find('_');
    if (end == word.npos)
        return nullptr;
    std::string_view name = word.substr(0, end), next = word.substr(end + 1);
    // In "Box_Red_2" the second part is a colour, in "Box_2" or "Lock_2_0" it is a number. This
    // decides between ColorBox and Box, and refuses a colour on other blockers: "Chain_Red_1"
    // finds nothing.
    bool colored = ColorNamed(next.substr(0, next.find('_'))).has_value();
    // Ice is left out because the builder reads it as a number of the block that it covers.
    for (const BlockerKind& kind : BlockerKinds)
        if (kind.Word == name && colored == (kind.Type == C::ColorBox) && kind.Type != C::Ice)
            return &kind;
    return nullptr;
}

std::string_view NameOf(BlockColor color) { return Colors[int(color)].Name; }

std::string_view NameOf(MysteryBagType type) { return MysteryBagTypes[int(type)]; }

// Brown is found as well, so callers that want the colour of a piece have to refuse it themselves.
// Upper and lower case matter.
std::optional<BlockColor> ColorNamed(std::string_view name) {
    for (int i = 0; i < int(std::size(Colors)); ++i)
        if (Colors[i].Name == name)
            return BlockColor(i);
    return {};
}

GoalType GetGoalType(BlockColor color) { return Colors[int(color)].Goal; }

// Counts on the four booster goals standing side by side in GoalType: radius 3 gives Booster_1 +
// 2, which is Booster_3. Radius 0 or 5 has no goal.
std::optional<GoalType> GetBoosterGoal(int radius) {
    return radius >= 1 && radius <= 4 ? std::optional(GoalType(int(G::Booster_1) + radius - 1)) : NoGoal;
}

std::optional<BlockColor> GetBlockColor(GoalType type) {
    // Stops before Brown, so Chestnut gives no colour; goals of other things find no row either.
    for (int i = 0; i < int(BlockColor::Brown); ++i)
        if (Colors[i].Goal == type)
            return BlockColor(i);
    return {};
}

}
