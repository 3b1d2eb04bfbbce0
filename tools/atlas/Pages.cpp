#include "tools/atlas/Pages.h"

#include <algorithm>
#include <numeric>
#include <optional>
#include <tuple>
#include <utility>

namespace ORVO::AtlasTool {

namespace {

// What is taken of a page, seen from below: steps from left to right, each with the height down to
// which the page is full there.
class Skyline {
public:
    explicit Skyline(int top) : steps{{0, top}} {}
    std::optional<Place> Add(int width, int height) {
        std::size_t best = steps.size();
        int bestTop = PageSize - height + 1;
        for (std::size_t i = 0; i < steps.size() && steps[i].X + width <= PageSize; ++i)
            if (int top = TopOver(i, width); top < bestTop) {
                best = i;
                bestTop = top;
            }
        if (best == steps.size())
            return {};
        int x = steps[best].X;
        Cover(best, width, bestTop + height);
        return Place{0, x, bestTop};
    }

private:
    struct Step {
        int X, Top;
    };

    int TopOver(std::size_t first, int width) const {
        int top = 0;
        for (std::size_t i = first; i < steps.size() && steps[i].X < steps[first].X + width; ++i)
            top = std::max(top, steps[i].Top);
        return top;
    }

    void Cover(std::size_t first, int width, int top) {
        int left = steps[first].X, right = left + width;
        std::size_t last = first;
        int hidden = 0; // the height of the last step that is covered, which goes on to its right
        for (; last < steps.size() && steps[last].X < right; ++last)
            hidden = steps[last].Top;
        bool ends = right < PageSize && (last == steps.size() || steps[last].X > right);
        steps.erase(steps.begin() + first, steps.begin() + last);
        if (ends)
            steps.insert(steps.begin() + first, {right, hidden});
        steps.insert(steps.begin() + first, {left, top});
    }

    std::vector<Step> steps;
};

}

Pages Pack(const std::vector<Rectangle>& rectangles) {
    std::vector<int> order(rectangles.size());
    std::iota(order.begin(), order.end(), 0);
    std::stable_sort(order.begin(), order.end(), [&](int a, int b) {
        const Rectangle &first = rectangles[a], &second = rectangles[b];
        return std::tuple(first.Group, -first.Height, -first.Width) <
               std::tuple(second.Group, -second.Height, -second.Width);
    });

    Pages pages;
    pages.Places.resize(rectangles.size());
    std::vector<Skyline> skylines;
    std::size_t firstPage = 0;
    int group = 0;
    for (int i : order) {
        if (std::exchange(group, rectangles[i].Group) != rectangles[i].Group)
            firstPage = skylines.size();
        int width = rectangles[i].Width + 2 * Margin, height = rectangles[i].Height + 2 * Margin;
        std::optional<Place> place;
        std::size_t page = firstPage;
        for (; page < skylines.size() && !place; ++page)
            place = skylines[page].Add(width, height);
        if (place)
            --page;
        else {
            bool isAlone = width > PageSize || height > PageSize;
            Skyline& skyline = skylines.emplace_back(isAlone ? PageSize : 0);
            place = isAlone ? Place() : skyline.Add(width, height);
            pages.Widths.push_back(0);
            pages.Heights.push_back(0);
        }
        pages.Places[i] = {int(page), place->X + Margin, place->Y + Margin};
        pages.Widths[page] = std::max(pages.Widths[page], place->X + width);
        pages.Heights[page] = std::max(pages.Heights[page], place->Y + height);
    }
    return pages;
}

}
