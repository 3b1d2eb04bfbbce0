/*
 * Turns the colour of a piece into a tint or into the name of a picture. The names are put
 * together from the colour's own name in lower case, so the pictures have to be called by it.
 */
#include "match3/scene/pieces/board/PieceColors.h"

#include "base/Text.h"
#include "platform/Drawing.h"

namespace ORVO::Match3 {

Color ColorOf(BlockColor color) {
    switch (color) {
    case BlockColor::Purple: return Color::Hex(0xB66BE0);
    case BlockColor::Blue: return Color::Hex(0x4FB4F0);
    case BlockColor::White: return Color::Hex(0xFFF6E4);
    case BlockColor::Red: return Color::Hex(0xF0564A);
    case BlockColor::Orange: return Color::Hex(0xFFA93A);
    case BlockColor::Green: return Color::Hex(0x7CC94A);
    case BlockColor::Brown: return Color::Hex(0xB07A48);
    }
    // Reached only by a value that is none of the colours above.
    return {};
}

std::string InColor(std::string_view picture, BlockColor color) {
    return Format("{0}-{1}", picture, LowerCase(NameOf(color)));
}

const Sprite* PictureOf(BlockColor color, LevelDifficulty difficulty) {
    // Asked before the general case, as red would otherwise give "piece/red" on hard levels too.
    if (color == BlockColor::Red && IsRedAChilli(difficulty))
        return Sprites::Get("piece/spicy");
    return Sprites::Get(color == BlockColor::Brown ? "block/chestnut-1"
                                                   : "piece/" + LowerCase(NameOf(color)));
}

}
