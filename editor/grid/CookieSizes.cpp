/*
 * Counts the cookies of a layout by size, so that layouts can be compared and shown by these
 * counts.
 */
#include "editor/grid/CookieSizes.h"

#include "base/Text.h"

namespace ORVO::LevelEditor {

CookieSizes::CookieSizes(const HiddenObjectLayout& layout) {
    // Size n covers 2n × n cells: a cookie of 18 cells is size 3 and counts as "L". Other cell
    // counts are left out.
    for (const Cells& cookie : layout.HiddenObjects)
        for (int size = 1; size <= int(Counts.size()); ++size)
            if (int(cookie.size()) == 2 * size * size)
                ++Counts[std::size_t(size - 1)];
}

std::string CookieSizes::Text() const {
    static constexpr const char* names[] = {"-S", "-M", "-L", "-XL", "-XXL", "-XXXL"};
    std::vector<std::string> parts;
    for (std::size_t i = 0; i < Counts.size(); ++i)
        parts.push_back(ToText(Counts[i]) + names[i]);
    return Join(parts, ", ");
}

bool HaveSameCookies(const std::vector<HiddenObjectLayout>& layouts) {
    // Without layouts this is true, and front() isn't reached.
    return std::all_of(layouts.begin(), layouts.end(), [&](const HiddenObjectLayout& layout) {
        return CookieSizes(layout) == CookieSizes(layouts.front());
    });
}

}
