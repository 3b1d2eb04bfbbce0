#pragma once

#include "platform/Interface.h"

namespace ORVO::UI {

// A picture that lies behind a piece. Shadow, rim and flowers reach beyond the piece's own edges, by so
// much on each side.
struct Skin {
    const char* Picture;
    float Left = 0, Bottom = 0, Right = 0, Top = 0;
};
Image& Dress(SceneObject& piece, const Skin& skin);

namespace Skins {
inline constexpr Skin Panel = {"ui/panel", 24, 34, 24, 14};
inline constexpr Skin Ribbon = {"ui/ribbon", 12, 16, 12, 8};
inline constexpr Skin GreenButton = {"ui/button-green", 14, 20, 14, 8};
inline constexpr Skin OrangeButton = {"ui/button-orange", 14, 20, 14, 8};
inline constexpr Skin Card = {"ui/card", 8, 10, 8, 6};
inline constexpr Skin Field = {"ui/field", 4, 4, 4, 4};
inline constexpr Skin Bubble = {"ui/bubble", 8, 10, 8, 6};
inline constexpr Skin Counter = {"ui/counter", 8, 10, 8, 6};
inline constexpr Skin Bar = {"ui/bar"};
}

}
