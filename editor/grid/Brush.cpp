#include "editor/grid/Brush.h"

#include "base/Text.h"

#include <algorithm>

namespace ORVO::LevelEditor {

namespace {

// In the order of the types.
const std::vector<std::string>& Names() {
    static const std::vector<std::string> names = Split(
        "None Water LilyPad Grass Biscuit Purple Blue White Red Orange Green Color Brown Falling Grower "
        "Booster Color_Booster Move_Bonus Box Chain Ice Wall_Left Wall_Top Stream Entry Exit Tunnel "
        "WormHole Rock Dirt Gem Honey HoneyJar Boom_Box Statue Falling_Entry Box_Purple Box_Blue "
        "Box_White Box_Red Box_Orange Box_Green Box_Brown Lawn_Mower_Purple Lawn_Mower_Blue "
        "Lawn_Mower_White Lawn_Mower_Red Lawn_Mower_Orange Lawn_Mower_Green Lawn_Mower_Brown Mushroom "
        "Butterfly_Color Butterfly_Entry FireFlyJar Ivy Firework_Color MysteryBag_Color Chestnut_Entry "
        "Tunnel_Water Lock Key_Color Hive Key_Purple Key_Blue Key_White Key_Red Key_Orange Key_Green "
        "Butterfly_Purple Butterfly_Blue Butterfly_White Butterfly_Red Butterfly_Orange Butterfly_Green "
        "Firework_Purple Firework_Blue Firework_White Firework_Red Firework_Orange Firework_Green "
        "MysteryBag_Purple MysteryBag_Blue MysteryBag_White MysteryBag_Red MysteryBag_Orange "
        "MysteryBag_Green Non_Start_Booster Special_Entry Special_Only_Entry GardenHose GardenHoseStream "
        "Rope_Left Rope_Top FlyTrap Bubble Stone TallGrass Bunny TableCloth_Purple TableCloth_Blue "
        "TableCloth_White TableCloth_Red TableCloth_Orange TableCloth_Green TableCloth_Brown",
        ' ');
    return names;
}

}

std::string_view NameOf(LevelEditorObjectType type) { return Names()[std::size_t(type)]; }

std::optional<LevelEditorObjectType> ObjectTypeNamed(std::string_view name) {
    auto found = std::find(Names().begin(), Names().end(), name);
    if (found == Names().end())
        return {};
    return LevelEditorObjectType(found - Names().begin());
}

BrushKind KindOf(LevelEditorObjectType type) {
    std::string name(NameOf(type));
    std::size_t underscore = name.rfind('_');
    std::string last = underscore == name.npos ? name : name.substr(underscore + 1);
    std::optional<Match3::BlockColor> color = Match3::ColorNamed(last);
    if (underscore != name.npos && (color || last == "Color"))
        name.resize(underscore);
    return {name, color};
}

}
