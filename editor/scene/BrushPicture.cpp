/*
 * Chooses the sprite for a brush from its type, colour and layers, with a badge and a turn for
 * brushes that share a picture. Pieces and blockers get their names from the tables of kinds, the
 * rest from a fixed list. Layers are clamped on the way, so that a number out of range still gives
 * the nearest name.
 */
#include "editor/scene/BrushPicture.h"

#include "base/Text.h"

#include <algorithm>
#include <array>

namespace ORVO::LevelEditor {

// A picture whose name goes on with a colour or layers.
static std::string PictureOf(std::string_view picture, std::string_view further) {
    // The last character of the kind's picture decides: "name-" with "Red" gives "name-red", while
    // "name" stays as it is and the colour or number is dropped.
    bool goesOn = picture.ends_with('-') || picture.ends_with('/');
    return std::string(picture) + (goesOn ? LowerCase(further) : "");
}

static std::string PieceOf(const LevelEditorObjectType& type, int layers) {
    const Match3::BlockKind& kind = KindOf(type.BlockType);
    // A colour goes before "White" for any colour, and that before the number of layers. The inner
    // max keeps the upper bound of the clamp from falling below 1, which std::clamp does not
    // allow.
    std::string picture = PictureOf(
        kind.Picture, type.Color          ? Match3::NameOf(*type.Color)
                      : type.IsAnyColor() ? "White"
                                          : ToText(std::clamp(layers, 1, std::max(kind.MostLayers, 1))));
    switch (kind.Type) {
    case Match3::BlockType::ColorBlock: return type.Color ? picture : "editor/any";
    // Layers tell which booster it is: 1 is the lollipop and 4 the cupcake. 0 gives the lollipop,
    // too.
    case Match3::BlockType::Booster:
        return std::array{"booster/lollipop", "booster/ice-cream", "booster/doughnut",
                          "booster/cupcake"}[std::size_t(std::clamp(layers, 1, 4) - 1)];
    // Layers are a direction here, from 0 for up clockwise to 3 for left, added behind the name
    // that may have a colour already.
    case Match3::BlockType::LawnMower:
        return picture + std::array{"-up", "-right", "-down", "-left"}[std::size_t(std::clamp(layers, 0, 3))];
    default: return picture;
    }
}

static std::string BlockerOf(const LevelEditorObjectType& type, int layers) {
    const Match3::BlockerKind& kind = KindOf(type.BlockerType);
    // Honey of two layers has a picture of its own, outside the naming by number.
    if (kind.Type == Match3::BlockerType::Honey && layers == 2)
        return "blocker/honey-double-0";
    // MostLayers has to be at least 1 here. With a colour both go into the name, as in "red-2".
    std::string count = ToText(std::clamp(layers, 1, kind.MostLayers));
    return PictureOf(kind.Picture,
                     type.Color ? Format("{0}-{1}", Match3::NameOf(*type.Color), count) : count);
}

std::string BrushPicture(const std::optional<LevelEditorObjectType>& type, int layers) {
    using Type = LevelEditorObjectType;
    if (!type)
        return "";
    // These have three pictures: 0 layers gives "ground/grass-1", and 5 gives "ground/grass-3".
    auto layered = [layers](const char* name) { return Format("{0}-{1}", name, std::clamp(layers, 1, 3)); };
    switch (type->Thing) {
    case Type::Block: return PieceOf(*type, layers);
    case Type::Blocker: return BlockerOf(*type, layers);
    case Type::None: return "floor/tile-1";
    case Type::Water: return "editor/water";
    case Type::LilyPad: return "ground/lily-pad";
    case Type::Grass: return layered("ground/grass");
    case Type::Stone: return layered("ground/stone");
    case Type::Ivy: return layers == 2 ? "ground/ivy-locked" : "ground/ivy";
    case Type::Biscuit: return "goal/hidden";
    // A table cloth must come with a colour; it is read without asking.
    case Type::TableCloth: return "ground/pie-filling-" + LowerCase(Match3::NameOf(*type->Color));
    case Type::Grower: return "block/grower-0";
    case Type::Bubble: return "blocker/bubble";
    case Type::Bunny: return "block/bunny";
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
    case Type::Rope_Top: return layered("ground/rope");
    case Type::Exit: return "ground/exit";
    case Type::Non_Start_Booster: return "editor/no-booster";
    // The ways in share this picture; the special ones among them are told apart by BrushBadge.
    default: return "editor/entry";
    }
}

const char* BrushBadge(const LevelEditorObjectType& type) {
    using Type = LevelEditorObjectType;
    switch (type.Thing) {
    case Type::Falling_Entry: return "block/falling";
    case Type::Special_Entry: return "block/key-white";
    case Type::Special_Only_Entry: return "block/key-red";
    case Type::Chestnut_Entry: return "block/chestnut-1";
    case Type::Butterfly_Entry: return "block/butterfly-white";
    case Type::Tunnel_Water: return "editor/water";
    // Pieces of any colour are drawn in white and need the badge to say so. A plain colour block
    // does not, as its own picture is "editor/any" already. Null means no badge.
    default: return type.IsAnyColor() && type != Match3::BlockType::ColorBlock ? "editor/any" : nullptr;
    }
}

// Left and top share a picture, so the left one is turned by 90 degrees.
float BrushTurn(const LevelEditorObjectType& type) {
    return type == LevelEditorObjectType::Wall_Left || type == LevelEditorObjectType::Rope_Left ? 90 : 0;
}

}
