#pragma once

#include "platform/Math.h"

#include <array>
#include <optional>
#include <string>
#include <vector>

namespace ORVO::AtlasTool {

// A line of an `.atlas` file: which drawing, or part of one, becomes which picture.
//
//     name file.svg [part=ID] [border=left,bottom,right,top] [pivot=x,y] [joint=x,y] [cell=width,height]
//         [scale=N] [casts=NAME] [pen=N] [outdoors]
struct Picture {
    std::string Name, File;
    std::string Part;                 // one element of the drawing; "" = the whole of it
    std::array<float, 4> Border = {}; // left, bottom, right, top, in the drawing's units
    Vec2 Pivot = {0.5f, 0.5f};        // fractions, from the lower left
    std::optional<Vec2> Joint;        // the pivot in the drawing's own units, in place of fractions
    // A sheet with a grid: the part is cut out with all of the cell in which it stands, so that the
    // states of one thing keep their size and place, and neighbours join at clean edges.
    std::optional<Vec2> Cell;
    float Scale = 1; // pixels for each unit: resolution, never size
    float Pen = 1;   // outlines, which are drawn 4 units wide, get so many times as strong; other lines stay
    std::string Casts; // a second picture, of its shadow
    bool IsShade = false;
    bool Outdoors = false; // a second picture, "folder/outdoors/name": smaller, with the pen of the garden
    std::string Where;     // "file.atlas:12", for whoever has to mend the line
};

constexpr float OutdoorScale = 0.8f, OutdoorPen = 2;

// Throws an `Error` that names file and line.
std::vector<Picture> ReadList(const std::string& path);

}
