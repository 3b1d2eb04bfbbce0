#include "editor/grid/Validation.h"

#include "base/Text.h"
#include "editor/grid/GridPaths.h"
#include "player/LevelRecords.h"

#include <algorithm>

namespace ORVO::LevelEditor {

namespace {

const Notice ChestnutWarning = {
    "Ground tab", "Warning: Having chestnut entries above gnomes is very difficult for players."};

bool AnyChestnutEntry(const LevelDesign& design, const Cells& cells) {
    return std::any_of(cells.begin(), cells.end(), [&](Point at) { return design.At(at).ChestnutEntry; });
}

bool AnyCookie(const LevelDesign& design, const Cells& cells) {
    return std::any_of(cells.begin(), cells.end(), [&](Point at) { return design.IsUnderCookie(at); });
}

}

void ValidateValidLevelName(const std::string& name) {
    const char* title = "Level tab - Level name";
    if (name.empty())
        throw Refusal(title, "Please enter a valid level name.");
    if (name.size() > LongestLevelName)
        throw Refusal(title, "Please enter a shorter level name.");
    bool clean = std::none_of(name.begin(), name.end(),
                              [](unsigned char c) { return c < 32 || c == 127 || c == '/' || c == '\\'; });
    if (SameWithoutCase(name, "Empty"))
        throw Refusal(title, "\"Empty\" is a place that waits for its level. Please choose another name.");
    if (!clean || Trim(name) != name)
        throw Refusal(title, "Please use letters, digits, _ and - in the level name.");
}

void ValidateGrid(const LevelDesign& design) {
    if (!design.Used())
        throw Refusal("Grid tab", "There is no cell to play on.");
}

std::optional<Notice> WarnOfChestnuts(const LevelDesign& design, const Cells& underCookies) {
    for (Point at : underCookies)
        if (AnyChestnutEntry(design, GetPathAbove(design, at)))
            return ChestnutWarning;
    return {};
}

std::optional<Notice> WarnOfCookiesBelow(const LevelDesign& design, Point chestnutEntry) {
    return AnyCookie(design, GetPathBelow(design, chestnutEntry)) ? std::optional(ChestnutWarning)
                                                                  : std::nullopt;
}

std::optional<Notice> WarnOfChestnuts(const LevelDesign& design, const Match3::WormHole& hole) {
    Cells way = GetPathBelow(design, hole.Exit), above = GetPathAbove(design, hole.Entry);
    way.insert(way.end(), above.begin(), above.end());
    return AnyChestnutEntry(design, way) && AnyCookie(design, way) ? std::optional(ChestnutWarning)
                                                                   : std::nullopt;
}

bool AreValidWormholes(const LevelDesign& design) {
    try {
        for (const Match3::WormHole& hole : design.WormHoles) {
            GetPathBelow(design, hole.Exit);
            GetPathAbove(design, hole.Entry);
        }
        return true;
    } catch (const Error&) {
        return false;
    }
}

void ValidateHives(const LevelDesign& design, const Cells& changed) {
    for (Point at : changed) {
        const LevelEditorTile& tile = design.At(at);
        if (tile.Is(BlockType::FireFlyJar) && tile.Grass == 0 && tile.Stone == 0 && design.IsUnderCookie(at))
            throw Refusal("Tiles tab",
                          "A jar of fireflies and the gnome below it need grass or stone in between.");
    }
}

}
