#pragma once

#include "platform/drawing/DrawList.h"

#include <array>

namespace ORVO {

// Knows in what a picture differs from those before it, so that only this is painted. It looks at tiles: one
// in which everything is seen as before stays as it is.
class Changes {
public:
    // What counts for all of a picture.
    struct View {
        int Width, Height;
        std::array<float, 16> Projection;
        Color Background;
        bool operator==(const View&) const = default;
    };
    // Takes a look at the next picture. False when it is the last one again.
    bool Look(const DrawList& list, const View& view);
    bool IsMoving() const { return moving; } // most of it differs from the last one
    void Forget() { past.clear(); }          // the next one differs everywhere

    // A rectangle to be painted, with all that is seen in it.
    struct Part {
        int Left, Bottom, Width, Height; // in pixels
        int FirstHiding, HidingCount;    // of the indices; the foremost first
        int FirstBatch, BatchCount;
    };
    // What is to be painted over a picture that is `age` pictures older, for the newest one to be seen. All
    // of it when that is too old, or 0, which nobody knows.
    const std::vector<Part>& Since(int age, const DrawList& list);
    const std::vector<Part>& Parts() const { return parts; }
    const std::vector<std::uint32_t>& Indices() const { return indices; }
    const std::vector<DrawList::Batch>& Batches() const { return batches; }

private:
    static constexpr int Side = 16; // of a tile, in pixels
    struct Edges {                  // in tiles; the last ones are not part of it
        int Left = 0, Bottom = 0, Right = 0, Top = 0;
        int Area() const { return std::max(0, Right - Left) * std::max(0, Top - Bottom); }
        Edges Joined(const Edges& other) const;
        Edges Common(const Edges& other) const;
    };
    struct Corner {
        Vec2 At; // the screen
        bool IsBehind;
        std::uint64_t Sum; // of all that is known about it
    };
    using Tiles = std::vector<std::uint64_t>; // for each a sum of all that is seen in it

    void PlaceCorners(const DrawList& list);
    Edges TilesOf(const std::uint32_t* triangle) const;
    void FindHidden(const DrawList& list);
    bool IsSeen(const Edges& tiles, float above) const;
    std::vector<Edges> Differing(const Tiles& from) const;
    void Choose(const DrawList& list, const Edges& tiles);

    View view = {};
    int columns = 0, rows = 0;
    bool moving = false;
    std::vector<Tiles> past; // the newest first
    std::vector<Corner> corners;
    std::vector<float> hidden;    // in each tile: up to there nothing can be seen
    std::vector<Edges> triangles; // where they lie
    std::vector<Part> parts;
    std::vector<std::uint32_t> indices;
    std::vector<DrawList::Batch> batches;
};

}
