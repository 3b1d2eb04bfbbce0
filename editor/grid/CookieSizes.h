#pragma once

#include "editor/grid/LevelDesign.h"

#include <string>

namespace ORVO::LevelEditor {

// Whoever finds other cookies in the next attempt has to find as many: a level's layouts have the same
// number of each size.
struct CookieSizes {
    explicit CookieSizes(const HiddenObjectLayout& layout);
    std::array<int, 6> Counts = {}; // from 2 × 1 to 12 × 6
    std::string Text() const;       // "3-S, 1-M, 0-L, 0-XL, 0-XXL, 0-XXXL"
    bool operator==(const CookieSizes&) const = default;
};
bool HaveSameCookies(const std::vector<HiddenObjectLayout>& layouts);

}
