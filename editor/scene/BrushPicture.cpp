#include "editor/scene/BrushPicture.h"

#include "base/Text.h"

#include <algorithm>
#include <array>

namespace ORVO::LevelEditor {

std::string BrushPicture(std::optional<LevelEditorObjectType> type, int layers) {
    using Type = LevelEditorObjectType;
    if (!type || PaintsNothing(*type))
        return "";
    auto [family, color] = KindOf(*type);
    std::string tint = color ? LowerCase(Match3::NameOf(*color)) : "";
    auto layered = [layers](const char* name, int most) {
        return Format("{0}-{1}", name, std::clamp(layers, 1, most));
    };
    if (color && *type != Type::Brown) {
        if (family == "Box")
            return layered(("blocker/box-" + tint).c_str(), 3);
        if (family == "Lawn_Mower")
            return Format("block/mower-{0}-{1}", tint,
                          std::array{"up", "right", "down", "left"}[std::size_t(std::clamp(layers, 0, 3))]);
        if (family == "TableCloth")
            return "ground/pie-filling-" + tint;
        for (auto [name, picture] : {std::pair{"Key", "key"},
                                     {"Butterfly", "butterfly"},
                                     {"Firework", "firework"},
                                     {"MysteryBag", "bag"}})
            if (family == name)
                return Format("block/{0}-{1}", picture, tint);
        return "piece/" + tint;
    }
    switch (*type) {
    case Type::None: return "floor/tile-1";
    case Type::Water: return "editor/water";
    case Type::LilyPad: return "ground/lily-pad";
    case Type::Grass: return layered("ground/grass", 3);
    case Type::Stone: return layered("ground/stone", 3);
    case Type::Ivy: return layers == 2 ? "ground/ivy-locked" : "ground/ivy";
    case Type::Biscuit: return "goal/hidden";
    case Type::Color: return "editor/any";
    case Type::Key_Color: return "block/key-white";
    case Type::Butterfly_Color: return "block/butterfly-white";
    case Type::Firework_Color: return "block/firework-white";
    case Type::MysteryBag_Color: return "block/bag-white";
    case Type::Brown: return layered("block/chestnut", 2);
    case Type::Falling: return "block/falling";
    case Type::Grower: return "block/grower-0";
    case Type::Booster:
        return std::array{"booster/lollipop", "booster/ice-cream", "booster/doughnut",
                          "booster/cupcake"}[std::size_t(std::clamp(layers, 1, 4) - 1)];
    case Type::Color_Booster: return "booster/firefly";
    case Type::Move_Bonus: return "block/move-bonus";
    case Type::Box: return layered("blocker/box", 6);
    case Type::Chain: return layered("blocker/chain", 2);
    case Type::Ice: return layered("blocker/ice", 2);
    case Type::Rock: return layered("blocker/rock", 2);
    case Type::Honey: return layers == 2 ? "blocker/honey-double-0" : "blocker/honey-0";
    case Type::Lock: return layered("blocker/lock", 3);
    case Type::FlyTrap: return layered("blocker/flytrap", 2);
    case Type::TallGrass: return layered("blocker/tall-grass", 3);
    case Type::Bubble: return "blocker/bubble";
    case Type::Bunny: return "block/bunny";
    case Type::Dirt: return layered("block/dirt", 3);
    case Type::Gem: return layered("block/gem", 3);
    case Type::Statue: return layered("block/statue", 3);
    case Type::Mushroom: return "block/mushroom";
    case Type::HoneyJar: return "block/honey-jar";
    case Type::FireFlyJar: return "block/firefly-jar";
    case Type::Boom_Box: return "block/boombox";
    case Type::GardenHose:
    case Type::GardenHoseStream: return "block/hose-tap-0";
    case Type::Stream: return "editor/stream";
    case Type::Tunnel:
    case Type::Tunnel_Water: return "ground/bridge";
    case Type::WormHole: return "ground/wormhole";
    case Type::Wall_Left:
    case Type::Wall_Top: return "ground/wall";
    case Type::Rope_Left:
    case Type::Rope_Top: return layered("ground/rope", 3);
    case Type::Exit: return "ground/exit";
    case Type::Non_Start_Booster: return "editor/no-booster";
    default: return "editor/entry";
    }
}

const char* BrushBadge(LevelEditorObjectType type) {
    using Type = LevelEditorObjectType;
    switch (type) {
    case Type::Falling_Entry: return "block/falling";
    case Type::Special_Entry: return "block/key-white";
    case Type::Special_Only_Entry: return "block/key-red";
    case Type::Chestnut_Entry: return "block/chestnut-1";
    case Type::Butterfly_Entry: return "block/butterfly-white";
    case Type::Tunnel_Water: return "editor/water";
    case Type::Key_Color:
    case Type::Butterfly_Color:
    case Type::Firework_Color:
    case Type::MysteryBag_Color: return "editor/any";
    default: return nullptr;
    }
}

float BrushTurn(LevelEditorObjectType type) {
    return type == LevelEditorObjectType::Wall_Left || type == LevelEditorObjectType::Rope_Left ? 90 : 0;
}

}
