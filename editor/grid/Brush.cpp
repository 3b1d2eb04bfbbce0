#include "editor/grid/Brush.h"

#include "base/Contains.h"

#include <map>

namespace ORVO::LevelEditor {

using Match3::BlockColor;
using Type = LevelEditorObjectType;

namespace {

constexpr std::string_view Things[] = {
    "None",          "Water",
    "LilyPad",       "Grass",
    "Biscuit",       "Grower",
    "Wall_Left",     "Wall_Top",
    "Stream",        "Entry",
    "Exit",          "Tunnel",
    "WormHole",      "Boom_Box",
    "Falling_Entry", "Butterfly_Entry",
    "Ivy",           "Chestnut_Entry",
    "Tunnel_Water",  "Non_Start_Booster",
    "Special_Entry", "Special_Only_Entry",
    "GardenHose",    "GardenHoseStream",
    "Rope_Left",     "Rope_Top",
    "Bubble",        "Stone",
    "Bunny",         "TableCloth",
};
static_assert(std::size(Things) == Type::Block);

std::vector<Type> MakeAll() {
    std::vector<Type> all;
    auto addColors = [&all](auto what, BlockColor last) {
        for (int color = 0; color <= int(last); ++color)
            all.push_back({what, BlockColor(color)});
    };
    for (int thing = 0; thing < Type::TableCloth; ++thing)
        all.push_back(decltype(Type::Thing)(thing));
    addColors(Type::TableCloth, BlockColor::Brown);
    for (const Match3::BlockKind& kind : Match3::BlockKinds) {
        bool matches = kind.Has(Match3::MatchesColor);
        if (kind.Form != Match3::WordForm::Apart && (matches || kind.Form != Match3::WordForm::Colored))
            all.push_back(kind.Type);
        if (matches || kind.Form == Match3::WordForm::Colored)
            addColors(kind.Type, BlockColor::Green);
    }
    for (const Match3::BlockerKind& kind : Match3::BlockerKinds)
        if (kind.Type == Match3::BlockerType::ColorBox)
            addColors(kind.Type, BlockColor::Green);
        else
            all.push_back(kind.Type);
    return all;
}

}

const std::vector<Type>& AllBrushes() {
    static const std::vector<Type> all = MakeAll();
    return all;
}

std::string NameOf(const Type& brush) {
    std::string color(brush.Color ? Match3::NameOf(*brush.Color) : "Color");
    if (brush.Thing == Type::Block && brush.BlockType == Match3::BlockType::ColorBlock)
        return color;
    std::string name(brush.Thing == Type::Block     ? KindOf(brush.BlockType).Word
                     : brush.Thing == Type::Blocker ? KindOf(brush.BlockerType).Word
                                                    : Things[brush.Thing]);
    return brush.Color || brush.IsAnyColor() ? name + "_" + color : name;
}

std::optional<Type> ObjectTypeNamed(std::string_view name) {
    static const std::map<std::string, Type, std::less<>> brushes = [] {
        std::map<std::string, Type, std::less<>> brushes;
        for (const Type& brush : AllBrushes())
            brushes.emplace(NameOf(brush), brush);
        return brushes;
    }();
    auto found = brushes.find(name);
    return found != brushes.end() ? std::optional(found->second) : std::nullopt;
}

std::string ButtonOf(const Type& brush) {
    if (brush == Type::GardenHoseStream) // drawn with the hose's own
        return ButtonOf(Type::GardenHose);
    std::string name = NameOf(brush);
    std::size_t end = name.rfind('_');
    return brush.Color && end != name.npos ? name.substr(0, end) + "_Color" : name;
}

std::vector<std::string> ButtonsOf(decltype(Type::Thing) thing) {
    std::vector<std::string> buttons;
    for (const Type& brush : AllBrushes())
        if (std::string button = ButtonOf(brush); brush.Thing == thing && !Contains(buttons, button))
            buttons.push_back(button);
    return buttons;
}

}
