#pragma once

#include <array>
#include <optional>
#include <string_view>

namespace ORVO::Match3 {

// What there is on a board. Levels and reports store the numbers, so these lists only ever grow at
// their ends, before `Count`. Each kind of block, blocker and goal has a row in `Kinds.cpp`.

enum class BlockType {
    ColorBlock,
    Booster,
    ColorBooster,
    MoveBonus,
    FallingObject,
    Dirt,
    Gem,
    HoneyJar,
    Statue,
    LawnMower,
    Mushroom,
    Butterfly,
    FireFlyJar,
    Firework,
    MysteryBag,
    Key,
    Spawning, // has just entered the board; what it becomes is decided when it lands
    Chestnut,
    GardenHose,
    Bunny,
    Count,
};

enum class BlockColor { Purple, Blue, White, Red, Orange, Green, Brown }; // Brown is the chestnuts' colour
inline constexpr int ColorCount = int(BlockColor::Brown) + 1;

enum class BlockerType { Box, Chain, Ice, ColorBox, Rock, Honey, Lock, FlyTrap, TallGrass, Count };

enum class BlockState { Spawned, Falling, AlmostThere, Settled, Matching, Destroyed };

enum class GoalType {
    Purple,
    Blue,
    Orange, // not in the order of the colours
    Red,
    White,
    Green,
    Chestnut,
    Hidden,
    Falling,
    Gem,
    Honey,
    HoneyJar,
    Statue,
    Butterfly,
    FireFlyJar,
    Ivy,
    Firework,
    MysteryBag,
    Booster_1,
    Booster_2,
    Booster_3,
    Booster_4,
    ColorBox,
    ColorBooster,
    Ice,
    GardenHose,
    FlyTrap,
    Bubble,
    TallGrass,
    Bunny,
    Count,
};

enum class MysteryBagType {
    ColorBlock,
    Box,
    DoubleBox,
    TripleBox,
    Chain,
    DoubleChain,
    Ice,
    DoubleIce,
    Chestnut,
    Booster_1,
    Booster_2,
    Booster_3,
    Booster_4,
    Color_Booster,
    Firework,
    Jam,
    ColorBox,
    DoubleColorBox,
    TripleColorBox,
    Dirt,
    DoubleDirt,
    TripleDirt,
    Move_Bonus_1,
    Move_Bonus_2,
    Move_Bonus_3,
    Move_Bonus_4,
    Move_Bonus_5,
    Frogs,
    Ivy,
    IvyLocked,
    Rock,
    RockCracked,
    Purple,
    Blue,
    White,
    Orange,
    Red,
    Green,
    JamJar,
    FlyTrap,
    FlyTrapOpen,
    Count,
};

enum class MatchType { Swap, Booster, ColorBooster, DoubleColorBooster };

// The edge of a tile on which a wall or a rope lies.
enum class WallType { Top, Left };

enum class LevelType { Casual, Grind, Puzzle, OnBoarding };

enum class LevelDifficulty { Normal, Hard, SuperHard };

// `Visual` is the board that the player sees, `Bot` a whole game without any views, and `Score` a
// copy on which a move is tried out: its goals stand still and its new blocks stay blank.
enum class PlayType { Visual, Bot, Score };

// --- What they are like ---

// How the cells of a level write a block.
enum class WordForm {
    Plain,    // "HoneyJar"
    Numbered, // "Statue_2", with its layers or its strength
    Colored,  // "Key_Red"; "Key" is one of any colour
    Apart,    // not at all: levels have a list for it, or it never lies on a tile
};

// What the rules ask about a kind of block. What a hit does to it is told in `Hits`.
enum BlockTrait {
    MatchesColor = 1 << 0,   // can be part of a line
    StandsFirm = 1 << 1,     // nothing but a hit brings it out of its place
    OnlyFalls = 1 << 2,      // and can't be swapped
    LosesLayers = 1 << 3,    // one with each hit
    HitFromBeside = 1 << 4,  // by a match next to it ...
    ShieldedByIce = 1 << 5,  // ... but not under ice or locked ivy
    SparedByBlasts = 1 << 6, // and rockets don't clear it out of a falling object's way
    SparedByMowers = 1 << 7,
    StaysOverFinds = 1 << 8, // when the hidden object below it is found; others burst
    GivesWay = 1 << 9,       // to a butterfly that comes in, unless a goal still needs it ...
    ComesAgain = 1 << 10,    // ... but of this there is always more
    GetsOvergrown = 1 << 11, // by honey and ivy
};

struct BlockKind {
    BlockType Type;
    std::string_view Word; // in levels, and for its view among the assets
    WordForm Form;
    int MostLayers;               // that a designer can give it
    std::optional<GoalType> Goal; // that it counts for
    std::string_view Picture;     // with "-" or "/" at its end, its layers or its colour follow
    std::string_view Name;        // for designers
    int Traits;

    bool Has(int traits) const { return Traits & traits; } // any of them
    // Of the words for it, the one that leaves its colour open.
    bool MeansAnyColor(std::string_view word) const { return Has(MatchesColor) && word == Word; }
};

struct BlockerKind {
    BlockerType Type;
    std::string_view Word;
    int MostLayers;
    std::optional<GoalType> Goal;
    std::string_view Picture, Name;
    bool LetsMatch = false; // the block under it can still be part of a line
};

// How the display shows what has been collected.
enum GoalTrait {
    CountsDown = 1 << 0,  // by itself; others count up, as pictures arrive
    Flies = 1 << 1,       // a picture of it flies to the goal ...
    LeavesBoard = 1 << 2, // ... and nothing of the piece stays behind
    AllOnBoard = 1 << 3,  // nothing more of it will come: the editor counts it
};

struct GoalKind {
    GoalType Type;
    std::string_view Picture, Name;
    int Traits;

    bool Has(GoalTrait trait) const { return Traits & trait; }
};

extern const std::array<BlockKind, int(BlockType::Count)> BlockKinds;
extern const std::array<BlockerKind, int(BlockerType::Count)> BlockerKinds;
extern const std::array<GoalKind, int(GoalType::Count)> GoalKinds;

inline const BlockKind& KindOf(BlockType type) { return BlockKinds[std::size_t(type)]; }
inline const BlockerKind& KindOf(BlockerType type) { return BlockerKinds[std::size_t(type)]; }
inline const GoalKind& KindOf(GoalType type) { return GoalKinds[std::size_t(type)]; }

// The kind that a word of a cell speaks of; none when it is about something else.
const BlockKind* BlockNamed(std::string_view word);
const BlockerKind* BlockerNamed(std::string_view word);

// "Purple", "Move_Bonus_3": as levels and assets call them.
std::string_view NameOf(BlockColor color);
std::string_view NameOf(MysteryBagType type);
std::optional<BlockColor> ColorNamed(std::string_view name);

GoalType GetGoalType(BlockColor color);
std::optional<GoalType> GetBoosterGoal(int radius);     // none for those that no goal asks for
std::optional<BlockColor> GetBlockColor(GoalType type); // none for chestnuts

}
