#pragma once

#include "base/Point.h"

#include <functional>
#include <optional>

namespace ORVO::LevelEditor {

// Where the cookies of all layouts lie, how many lie there, or those of the layout that is being painted in.
enum class CookieView { Marked, Counted, Edited };

// What the open page of the panel wants of the table.
struct PageView {
    CookieView Cookies = CookieView::Marked;
    int TutorialStep = -1;                // whose cells are marked
    std::function<void(Point)> TakesCell; // in place of the brush
    std::optional<Point> From, To;        // ends of the step's move, while they are being chosen
};

}
