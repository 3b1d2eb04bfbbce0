#pragma once

#include "platform/Interface.h"

namespace ORVO::UI {

// A picture that lies behind a piece. Its shadow and flowers reach beyond the piece's own edges, by so
// much on each side; pictures that are scaled with their height have that scaled too.
struct Skin {
    const char* Picture;
    float Left = 0, Bottom = 0, Right = 0, Top = 0;
};
Image& Dress(SceneObject& piece, const Skin& skin);

namespace Skins {
inline constexpr Skin Panel = {"ui/panel", 21, 31, 21, 11};
inline constexpr Skin Ribbon = {"ui/ribbon", 13, 9, 13, 9};
inline constexpr Skin GreenButton = {"ui/button-green", 10, 15, 10, 5};
inline constexpr Skin OrangeButton = {"ui/button-orange", 10, 15, 10, 5};
inline constexpr Skin CreamButton = {"ui/button-cream", 10, 15, 10, 5};
inline constexpr Skin Inner = {"ui/panel-inner", 2, 2, 2, 2};
inline constexpr Skin Card = {"ui/card", 8, 13, 8, 5};
inline constexpr Skin Bubble = {"ui/bubble", 7, 13, 7, 3};
inline constexpr Skin Counter = {"ui/counter", 8, 9, 8, 3};
inline constexpr Skin Field = {"ui/field", 4, 2, 4, 2};
inline constexpr Skin Bar = {"ui/bar", 2, 2, 2, 2};
inline constexpr Skin BarFill = {"ui/bar-fill", 12, 2, 12, 2};
inline constexpr Skin Tab = {"ui/tab", 4, 0, 4, 2};
inline constexpr Skin TabOn = {"ui/tab-on", 4, 0, 4, 2};
}

}
