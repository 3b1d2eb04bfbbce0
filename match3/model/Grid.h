#pragma once

#include "match3/model/TileInternal.h"

#include <bitset>
#include <vector>

namespace ORVO::Match3 {

// The game's screen is laid out for 12 by 9. Anything much bigger is a mistake in a level.
inline constexpr int MaxBoardSide = 20;
inline constexpr int MostCells = (MaxBoardSide + 2) * (MaxBoardSide + 1) + 1; // with the frame around them

// The tiles of a board. Everything that goes through all of them does so column by column from the
// left, each from the bottom up, and leaves out the holes: what is found first often wins.
class Grid {
public:
    explicit Grid(Point dimensions)
        : width(dimensions.X), height(dimensions.Y), tiles((width + 2) * (height + 1) + 1) {
        for (int x = 0; x < width; ++x)
            for (int y = 0; y < height; ++y)
                tiles[IndexAt({x, y})].Location = {x, y};
    }

    int Width() const { return width; }
    int Height() const { return height; }
    bool Contains(Point p) const { return p.X >= 0 && p.X < width && p.Y >= 0 && p.Y < height; }

    // None for a hole and outside of the board.
    TileInternal* At(Point p) { return Contains(p) ? Existing(*this, IndexAt(p)) : nullptr; }
    const TileInternal* At(Point p) const { return Contains(p) ? Existing(*this, IndexAt(p)) : nullptr; }
    TileInternal* At(int x, int y) { return At({x, y}); }
    const TileInternal* At(int x, int y) const { return At({x, y}); }

    // One step away; both distances from -1 to 1.
    TileInternal* Neighbour(const TileInternal& tile, int dx, int dy) {
        return Existing(*this, IndexOf(tile) + dx * (height + 1) + dy);
    }
    const TileInternal* Neighbour(const TileInternal& tile, int dx, int dy) const {
        return Existing(*this, IndexOf(tile) + dx * (height + 1) + dy);
    }
    TileInternal* Above(const TileInternal& tile) { return Neighbour(tile, 0, 1); }
    TileInternal* Below(const TileInternal& tile) { return Neighbour(tile, 0, -1); }
    TileInternal* LeftOf(const TileInternal& tile) { return Neighbour(tile, -1, 0); }
    TileInternal* RightOf(const TileInternal& tile) { return Neighbour(tile, 1, 0); }
    const TileInternal* Above(const TileInternal& tile) const { return Neighbour(tile, 0, 1); }
    const TileInternal* Below(const TileInternal& tile) const { return Neighbour(tile, 0, -1); }
    const TileInternal* LeftOf(const TileInternal& tile) const { return Neighbour(tile, -1, 0); }
    const TileInternal* RightOf(const TileInternal& tile) const { return Neighbour(tile, 1, 0); }

    // Each cell has a number, the same on every copy of the board.
    int IndexOf(const TileInternal& tile) const { return int(&tile - tiles.data()); }
    int IndexAt(Point p) const { return (p.X + 1) * (height + 1) + p.Y + 1; }
    int IndexCount() const { return int(tiles.size()); }
    TileInternal& operator[](int index) { return tiles[index]; }
    const TileInternal& operator[](int index) const { return tiles[index]; }

    template<class Tile> class Iterator {
    public:
        Iterator(Tile* at, Tile* end) : at(at), end(end) { SkipHoles(); }
        Tile& operator*() const { return *at; }
        Iterator& operator++() {
            ++at;
            SkipHoles();
            return *this;
        }
        bool operator!=(const Iterator& other) const { return at != other.at; }

    private:
        void SkipHoles() {
            while (at != end && at->Kind == TileKind::None)
                ++at;
        }
        Tile *at, *end;
    };
    Iterator<TileInternal> begin() { return {tiles.data(), tiles.data() + tiles.size()}; }
    Iterator<TileInternal> end() { return {tiles.data() + tiles.size(), tiles.data() + tiles.size()}; }
    Iterator<const TileInternal> begin() const { return {tiles.data(), tiles.data() + tiles.size()}; }
    Iterator<const TileInternal> end() const {
        return {tiles.data() + tiles.size(), tiles.data() + tiles.size()};
    }

private:
    template<class Self> static auto Existing(Self& grid, int index) -> decltype(&grid[index]) {
        auto* tile = &grid[index];
        return tile->Kind == TileKind::None ? nullptr : tile;
    }

    int width, height;
    // With a frame of holes around the board, so that every tile has its eight neighbours. The hole
    // above a column is also the one below the next.
    std::vector<TileInternal> tiles;
};

// Cells of one board that were met before.
class TileMarks {
public:
    bool Has(int index) const { return marks[std::size_t(index)]; }
    void Add(int index) { marks[std::size_t(index)] = true; }
    int Count() const { return int(marks.count()); }

private:
    std::bitset<MostCells> marks;
};

}
