#pragma once

#include "match3/model/Kinds.h"

#include <optional>
#include <string>
#include <string_view>

namespace ORVO::LevelEditor {

// What the designer paints with. The names are those of the buttons, and of the words that levels have for
// it.
enum class LevelEditorObjectType {
    None, // the grid brush: adds cells, and takes them away
    Water,
    LilyPad,
    Grass,
    Biscuit,
    Purple,
    Blue,
    White,
    Red,
    Orange,
    Green,
    Color,
    Brown,
    Falling,
    Grower,
    Booster,
    Color_Booster,
    Move_Bonus,
    Box,
    Chain,
    Ice,
    Wall_Left,
    Wall_Top,
    Stream,
    Entry,
    Exit,
    Tunnel,
    WormHole,
    Rock,
    Dirt,
    Gem,
    Honey,
    HoneyJar,
    Boom_Box,
    Statue,
    Falling_Entry,
    Box_Purple,
    Box_Blue,
    Box_White,
    Box_Red,
    Box_Orange,
    Box_Green,
    Box_Brown,
    Lawn_Mower_Purple,
    Lawn_Mower_Blue,
    Lawn_Mower_White,
    Lawn_Mower_Red,
    Lawn_Mower_Orange,
    Lawn_Mower_Green,
    Lawn_Mower_Brown,
    Mushroom,
    Butterfly_Color,
    Butterfly_Entry,
    FireFlyJar,
    Ivy,
    Firework_Color,
    MysteryBag_Color,
    Chestnut_Entry,
    Tunnel_Water,
    Lock,
    Key_Color,
    Hive,
    Key_Purple,
    Key_Blue,
    Key_White,
    Key_Red,
    Key_Orange,
    Key_Green,
    Butterfly_Purple,
    Butterfly_Blue,
    Butterfly_White,
    Butterfly_Red,
    Butterfly_Orange,
    Butterfly_Green,
    Firework_Purple,
    Firework_Blue,
    Firework_White,
    Firework_Red,
    Firework_Orange,
    Firework_Green,
    MysteryBag_Purple,
    MysteryBag_Blue,
    MysteryBag_White,
    MysteryBag_Red,
    MysteryBag_Orange,
    MysteryBag_Green,
    Non_Start_Booster,
    Special_Entry,
    Special_Only_Entry,
    GardenHose,
    GardenHoseStream,
    Rope_Left,
    Rope_Top,
    FlyTrap,
    Bubble,
    Stone,
    TallGrass,
    Bunny,
    TableCloth_Purple,
    TableCloth_Blue,
    TableCloth_White,
    TableCloth_Red,
    TableCloth_Orange,
    TableCloth_Green,
    TableCloth_Brown,
};

std::string_view NameOf(LevelEditorObjectType type);
std::optional<LevelEditorObjectType> ObjectTypeNamed(std::string_view name);

// "Key_Red" is a key, and red; "Key_Color" a key of any colour.
struct BrushKind {
    std::string Family;
    std::optional<Match3::BlockColor> Color;
};
BrushKind KindOf(LevelEditorObjectType type);
// The game has no brown boxes and lawn mowers; they paint nothing, and no button offers them.
inline bool PaintsNothing(LevelEditorObjectType type) {
    return type == LevelEditorObjectType::Box_Brown || type == LevelEditorObjectType::Lawn_Mower_Brown;
}

}
