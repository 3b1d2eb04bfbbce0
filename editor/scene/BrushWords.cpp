/*
 * Puts the editor's brushes into words: what a brush paints, what is in a mystery bag, and why a
 * brush does not work on a cell. BrushWords takes the plain name from WordsFor and adds colour and
 * layers. WhyNot hands over to a helper by what is being drawn or by the type of the brush, and
 * gets back the first reason that applies. An empty answer means that there is nothing to object.
 */
#include "editor/scene/BrushWords.h"

#include "base/Contains.h"
#include "base/Text.h"

namespace ORVO::LevelEditor {

using Type = LevelEditorObjectType;

// There is no default on purpose of the switch: a compiler can then point out a type that was
// added without words. A value with no case ends in the empty string below.
static std::string WordsFor(const Type& type) {
    switch (type.Thing) {
    case Type::None: return "cells: paint, or take away";
    case Type::Water: return "water: pieces cross it on lily pads";
    case Type::LilyPad: return "lily pad";
    case Type::Grass: return "grass";
    case Type::Biscuit: return "gnome: drag, twice as long as wide";
    case Type::Grower: return "flower pot";
    case Type::Wall_Left: return "fence on the left";
    case Type::Wall_Top: return "fence above";
    case Type::Stream: return "brook";
    case Type::Entry: return "pieces come in here";
    case Type::Exit: return "teapots leave here";
    case Type::Tunnel: return "bridge";
    case Type::WormHole: return "wormhole";
    case Type::Boom_Box: return "cake";
    case Type::Falling_Entry: return "teapots come in here";
    case Type::Butterfly_Entry: return "butterflies come in here";
    case Type::Ivy: return "ivy";
    case Type::Chestnut_Entry: return "chestnuts come in here";
    case Type::Tunnel_Water: return "bridge over water";
    case Type::Non_Start_Booster: return "no start sweets here";
    case Type::Special_Entry: return "fireworks, bags and keys come in here, too";
    case Type::Special_Only_Entry: return "only fireworks, bags and keys come in here";
    case Type::GardenHose:
    case Type::GardenHoseStream: return "garden hose";
    case Type::Rope_Left: return "washing line on the left";
    case Type::Rope_Top: return "washing line above";
    case Type::Bubble: return "bubble";
    case Type::Stone: return "slab of stone";
    case Type::Bunny: return "rabbit";
    case Type::TableCloth: return "cloth: press one to say how much it needs";
    case Type::Block: return std::string(KindOf(type.BlockType).Name);
    case Type::Blocker: return std::string(KindOf(type.BlockerType).Name);
    }
    return "";
}

std::string BrushWords(const Type& type, int layers) {
    // Layers choose which booster it is, so the name comes from the goal of that booster and no
    // number is added. 0 counts as 1, and 7 as 4.
    if (type == BlockType::Booster)
        return std::string(Match3::KindOf(*Match3::GetBoosterGoal(std::clamp(layers, 1, 4))).Name);
    std::string words = WordsFor(type);
    // A colour goes before the name, "of any colour" behind it. The test for the colour comes
    // first, so there is never both.
    if (type.Color)
        words = LowerCase(Match3::NameOf(*type.Color)) + " " + words;
    else if (type.IsAnyColor())
        words += " of any colour";
    // The layers of a lawn mower are its direction, not an amount, so they are left out. The type
    // is compared with its own colour put in, to match mowers of each colour.
    bool turns = type == Type(BlockType::LawnMower, type.Color); // with the layers of the brush
    // One layer is not worth a number: ivy with 0 or 1 is "ivy", with 2 it is "ivy 2".
    return layers > 1 && !turns ? words + " " + ToText(layers) : words;
}

std::string BagWords(Match3::MysteryBagType type) {
    // Looked up by the value of the enum, so each text has to stand at the place of its type, even
    // where the order seems odd, as with "rock 2" before "rock".
    static constexpr const char* words[] = {"piece of any colour",
                                            "box",
                                            "box 2",
                                            "box 3",
                                            "chain",
                                            "chain 2",
                                            "ice",
                                            "ice 2",
                                            "chestnut",
                                            "lollipop",
                                            "ice cream",
                                            "doughnut",
                                            "cupcake",
                                            "firefly",
                                            "firework",
                                            "honey",
                                            "coloured box",
                                            "coloured box 2",
                                            "coloured box 3",
                                            "earth",
                                            "earth 2",
                                            "earth 3",
                                            "more moves 1",
                                            "more moves 2",
                                            "more moves 3",
                                            "more moves 4",
                                            "more moves 5",
                                            "butterflies",
                                            "ivy",
                                            "ivy 2",
                                            "rock 2",
                                            "rock",
                                            "purple piece",
                                            "blue piece",
                                            "white piece",
                                            "orange piece",
                                            "red piece",
                                            "green piece",
                                            "honey jar",
                                            "fly trap 2",
                                            "fly trap"};
    // Checks the number of texts, not their order: two that are swapped still compile.
    static_assert(std::size(words) == std::size_t(Match3::MysteryBagType::Count));
    // Count itself is no valid type here, as it would read one past the end.
    return words[int(type)];
}

// --- Why not ---

static bool IsSolid(const LevelEditorTile& tile) {
    // A bridge counts only when it is over water; one without water has nothing for a fence or a
    // wormhole to hold on to.
    return tile.Kind != TileKind::None && !(tile.IsTunnel() && !tile.OverWater);
}

// Whether the cell holds pieces is asked first, so water that can hold them passes before water is
// given as the reason. The last text is for what is neither water nor bridge.
static std::string WhyNoPiece(const LevelEditorTile& tile) {
    return tile.HoldsBlocks() ? ""
           : tile.IsWater()   ? "On water it needs a lily pad"
           : tile.IsTunnel()  ? "Nothing stays on a bridge"
                              : "There is no cell: paint one on \"Grid\"";
}

// Called only while a brook or a garden hose is being drawn; when it is not the brook, it is the
// hose. Only the brook needs water under it.
static std::string WhyNoWay(const LevelDesign& design, const Brush& brush, Point at) {
    const Cells& way = brush.StreamInProgress ? brush.StreamTemp : brush.GardenHoseTemp;
    if (brush.StreamInProgress && !design.At(at).IsWater())
        return "A brook flows over water: paint that first";
    // The first cell may be anywhere, and the test for it has to come first, since an empty way
    // has no last cell. After (3, 4), the cell (3, 5) is one step away and fits, while (4, 5) is
    // two. Cells already in the way and wormholes pass at any distance.
    bool beside = way.empty() || Contains(way, at) || design.WormHoleAt(at) ||
                  std::abs(way.back().X - at.X) + std::abs(way.back().Y - at.Y) == 1;
    return beside ? "" : "Go on beside its last cell";
}

static std::string WhyNoWormHole(const LevelDesign& design, const Brush& brush, Point at) {
    // Looks along the same column. Beyond the table there is no tile, which counts as holding
    // nothing, so a wormhole can begin or end at the edge.
    auto canHold = [&](int y) {
        const LevelEditorTile* other = design.Find({at.X, y});
        return other && (other->HoldsBlocks() || other->IsTunnel() || design.StreamAt(other->Location));
    };
    const LevelEditorTile& tile = design.At(at);
    // Y grows upwards. The first end at (4, 3) is refused when (4, 2) can hold pieces, and the
    // second at (4, 5) when (4, 6) can. Whether WormHoleEntry is set tells which end is next.
    return !IsSolid(tile) || tile.IsGrower()           ? "It needs an ordinary cell"
           : !brush.WormHoleEntry && canHold(at.Y - 1) ? "A wormhole begins below a column"
           : brush.WormHoleEntry && canHold(at.Y + 1)  ? "A wormhole ends above a column"
                                                       : "";
}

std::string WhyNot(const LevelDesign& design, const Brush& brush, Point at) {
    // A way in progress comes before the type of the brush, as its cells follow rules of their
    // own.
    if (brush.StreamInProgress || brush.GardenHoseInProgress)
        return WhyNoWay(design, brush, at);
    if (!brush.Type)
        return "";
    const LevelEditorTile& tile = design.At(at);
    switch (brush.Type->Thing) {
    case Type::LilyPad: return tile.IsWater() ? "" : "A lily pad floats on water: paint that first";
    case Type::Grass:
    case Type::Stone:
    case Type::Ivy:
    case Type::Biscuit: return tile.Kind == TileKind::Block ? "" : "It needs an ordinary cell";
    case Type::Bunny:
        return tile.Find(BlockerType::TallGrass) ? "" : "Rabbits hide in tall grass: paint that first";
    case Type::Boom_Box:
        // The cake reaches one column to the right and one row down, so the last column and row 0
        // are refused. Only the edges of the table are looked at, not the cells it would cover.
        return at.X + 1 < LevelDesign::Columns && at.Y > 0 ? "" : "A cake needs room to the right and below";
    // Got here only when no way is in progress, so the last one is finished and the brush has to
    // be pressed again.
    case Type::Stream:
    case Type::GardenHoseStream: return "Press its brush once more to draw another";
    case Type::WormHole: return WhyNoWormHole(design, brush, at);
    case Type::Wall_Left:
    case Type::Wall_Top:
    case Type::Rope_Left:
    case Type::Rope_Top: return IsSolid(tile) ? "" : "It needs a cell to stand beside";
    case Type::Entry:
    case Type::Exit:
    case Type::Falling_Entry:
    case Type::Butterfly_Entry:
    case Type::Chestnut_Entry:
    case Type::Special_Entry:
    case Type::Special_Only_Entry:
        // Ways in and out may be on ground or water, but not in a cell with a flower pot.
        return (tile.IsGround() || tile.IsWater()) && !tile.IsGrower() ? "" : "It needs an ordinary cell";
    case Type::Blocker:
        if (tile.IsGrower())
            return "The flower pot fills its cell";
        if (brush.Type->BlockerType == BlockerType::Honey && tile.IsWater())
            return "Honey lies on the ground only";
        // Only a cell that could hold a piece but has no content gets this reason. One that can
        // hold none falls through to WhyNoPiece, which says what is missing there.
        if (brush.Type->BlockerType == BlockerType::Ice && tile.HoldsBlocks() && !tile.HasContent())
            return "Ice lies on a piece: paint that first";
        return WhyNoPiece(tile);
    // Lawn mowers are not held to the rule that the cell must be able to hold a piece.
    case Type::Block: return brush.Type->BlockType == BlockType::LawnMower ? "" : WhyNoPiece(tile);
    case Type::Bubble: return WhyNoPiece(tile);
    default: return "";
    }
}

}
