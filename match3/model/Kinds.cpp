#include "match3/model/Kinds.h"

#include <iterator>

namespace ORVO::Match3 {

namespace {

constexpr std::string_view Colors[] = {"Purple", "Blue", "White", "Red", "Orange", "Green", "Brown"};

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
static_assert(std::size(MysteryBagTypes) == int(MysteryBagType::FlyTrapOpen) + 1);

}

std::string_view NameOf(BlockColor color) { return Colors[int(color)]; }

std::string_view NameOf(MysteryBagType type) { return MysteryBagTypes[int(type)]; }

std::optional<BlockColor> ColorNamed(std::string_view name) {
    for (int i = 0; i < int(std::size(Colors)); ++i)
        if (Colors[i] == name)
            return BlockColor(i);
    return {};
}

}
