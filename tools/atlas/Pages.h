#pragma once

#include <vector>

namespace ORVO::AtlasTool {

// Small pages, as the card holds each whole one for whatever can be seen of it. What is larger than a page
// gets one of its own, up to what every card can take.
constexpr int PageSize = 384;
constexpr int LargestPage = 2048;
// Between a picture and whatever stands beside it, so that neither shows at the other's edge when
// drawn small.
constexpr int Margin = 4;

struct Place {
    int Page = 0, X = 0, Y = 0;
};

// Finds room for rectangles on as few pages as it can, margins included. Heights holds how far down
// each page is used.
struct Pages {
    std::vector<Place> Places; // in the order of the rectangles
    std::vector<int> Widths, Heights;
};
struct Rectangle {
    int Width, Height; // at most `LargestPage` with both margins
    int Group = 0;     // those of different ones are seldom seen together, and share no page
};
Pages Pack(const std::vector<Rectangle>& rectangles);

}
