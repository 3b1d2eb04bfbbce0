#pragma once

#include <optional>
#include <string_view>

namespace ORVO::Match3 {

// What there is on a board. Levels and reports store the numbers, so these lists only ever grow at
// their ends.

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
};

enum class BlockColor { Purple, Blue, White, Red, Orange, Green, Brown }; // Brown is the chestnuts' colour

enum class BlockerType { Box, Chain, Ice, ColorBox, Rock, Honey, Lock, FlyTrap, TallGrass };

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
};

enum class MatchType { Swap, Booster, ColorBooster, DoubleColorBooster };

// The edge of a tile on which a wall or a rope lies.
enum class WallType { Top, Left };

// What the board of the running game is busy with.
enum class GridState {
    Matching,
    CheckingForMatches,
    NoMatchesInGrid,
    CheckingForShuffle,
    Shuffling,
    Shuffled,
    ExecutingTurn,
    Ready,
    NoMatchesInGridPostShuffle,
    CheckingForMatchesPostShuffle,
};

enum class LevelType { Casual, Grind, Puzzle, OnBoarding };

enum class LevelDifficulty { Normal, Hard, SuperHard };

// `Visual` is the board that the player sees, `Bot` a whole game without any views, and `Score` a
// copy on which a move is tried out: its goals stand still and its new blocks stay blank.
enum class PlayType { Visual, Bot, Score };

// "Purple", "Move_Bonus_3": as levels and assets call them.
std::string_view NameOf(BlockColor color);
std::string_view NameOf(MysteryBagType type);
std::optional<BlockColor> ColorNamed(std::string_view name);

}
