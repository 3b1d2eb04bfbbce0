#include "editor/grid/GridPaths.h"

#include "base/Contains.h"
#include "base/Error.h"

namespace ORVO::LevelEditor {

namespace {

std::optional<Point> NextTile(const LevelDesign& design, Point from, int step) {
    for (Point at = {from.X, from.Y + step}; LevelDesign::Contains(at); at.Y += step)
        if (design.At(at).IsGround() || design.At(at).IsWater())
            return at;
    return {};
}

bool CanBeEntered(const LevelDesign& design, Point at) {
    const LevelEditorTile* tile = design.Find(at);
    return tile && (tile->IsGround() || (tile->IsWater() && (tile->LilyPad || design.StreamAt(at))));
}

Cells GetPath(const LevelDesign& design, Point from, int step, Point Match3::WormHole::*in,
              Point Match3::WormHole::*out) {
    Cells path;
    for (Point at = from;;) {
        Point next = {at.X, at.Y + step};
        const Match3::WormHole* jump = nullptr;
        for (const Match3::WormHole& hole : design.WormHoles)
            if (!jump && hole.*in == at)
                jump = &hole;
        if (jump)
            next = jump->*out;
        path.push_back(at);
        if (!jump && !CanBeEntered(design, next))
            return path;
        if (Contains(path, next))
            throw Error("Endless loop created");
        at = next;
    }
}

}

std::optional<Point> GetTileBelow(const LevelDesign& design, Point from) {
    return NextTile(design, from, -1);
}
std::optional<Point> GetTileAbove(const LevelDesign& design, Point from) { return NextTile(design, from, 1); }

Cells GetPathBelow(const LevelDesign& design, Point from) {
    return GetPath(design, from, -1, &Match3::WormHole::Entry, &Match3::WormHole::Exit);
}
Cells GetPathAbove(const LevelDesign& design, Point from) {
    return GetPath(design, from, 1, &Match3::WormHole::Exit, &Match3::WormHole::Entry);
}

}
