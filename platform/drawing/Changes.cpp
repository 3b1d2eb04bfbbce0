/*
 * Finds which tiles of the window differ between pictures and picks the triangles needed to paint
 * just those. `Look` must come first: it places the corners, finds what is hidden, and gives each
 * tile a sum of the triangles seen in it, kept in `past` when the picture is new. `Since` then
 * compares the newest sums with older ones, joins the differing tiles into a few rectangles and
 * lets `Choose` collect indices and batches for each. Both need the same list, since corners,
 * triangles and indices count into it.
 */
#include "platform/drawing/Changes.h"

#include "platform/drawing/Texture.h"

#include <cmath>
#include <cstddef>
#include <cstring>

namespace ORVO {

// The order of words matters, so two shapes that swap their places in the list change the sum.
// Multiplying carries bits only upwards; the shift brings the high ones down again.
static std::uint64_t Add(std::uint64_t sum, std::uint64_t word) {
    sum = (sum ^ word) * 0x9E3779B97F4A7C15u;
    return sum ^ sum >> 29;
}

// Of something's first bytes.
template<std::size_t Size> static std::uint64_t SumOf(const void* bytes) {
    // Rounded up to whole words and filled with zeros: 20 bytes take three words, of which the
    // last is half empty.
    std::uint64_t words[(Size + 7) / 8] = {}, sum = Size;
    std::memcpy(words, bytes, Size);
    for (std::uint64_t word : words)
        sum = Add(sum, word);
    return sum;
}

Changes::Edges Changes::Edges::Joined(const Edges& other) const {
    return {std::min(Left, other.Left), std::min(Bottom, other.Bottom), std::max(Right, other.Right),
            std::max(Top, other.Top)};
}

// Without anything in common, Right or Top comes out below Left or Bottom. `Area` is 0 then, and
// loops over the tiles don't run.
Changes::Edges Changes::Edges::Common(const Edges& other) const {
    return {std::max(Left, other.Left), std::max(Bottom, other.Bottom), std::min(Right, other.Right),
            std::min(Top, other.Top)};
}

// --- What is seen where ---

void Changes::PlaceCorners(const DrawList& list) {
    static_assert(offsetof(DrawList::Vertex, Above) + sizeof(float) == sizeof(DrawList::Vertex),
                  "what stands behind `Above` isn't summed up, and would never be painted anew");
    // One corner for each vertex in the same order, so the list's indices serve for both.
    corners.clear();
    for (const DrawList::Vertex& vertex : list.Vertices()) // how much lies below it makes no difference
        corners.push_back({list.OnScreen(vertex.Place), list.IsBehind(vertex.Place),
                           SumOf<offsetof(DrawList::Vertex, Above)>(&vertex)});
}

Changes::Edges Changes::TilesOf(const std::uint32_t* triangle) const {
    Vec2 least = corners[triangle[0]].At, most = least;
    for (int i = 0; i < 3; ++i) {
        const Corner& corner = corners[triangle[i]];
        if (corner.IsBehind) // it may reach anywhere
            return {0, 0, columns, rows};
        least = {std::min(least.X, corner.At.X), std::min(least.Y, corner.At.Y)};
        most = {std::max(most.X, corner.At.X), std::max(most.Y, corner.At.Y)};
    }
    // Half a pixel further: the card rounds the places.
    auto tile = [](float at, int count) {
        // Held in range before it becomes an int, as a place far outside wouldn't fit into one.
        // From 15.7 to 40 pixels gives 15.2 / 16 and 40.5 / 16, so tiles 0 to 2, with 3 as the
        // end. What lies wholly outside ends up empty.
        return int(std::floor(std::clamp(at / Side, -1.0f, float(count))));
    };
    return Edges{tile(least.X - 0.5f, columns), tile(least.Y - 0.5f, rows), tile(most.X + 0.5f, columns) + 1,
                 tile(most.Y + 0.5f, rows) + 1}
        .Common({0, 0, columns, rows});
}

// Looks for the tiles that lie wholly behind a shape.
void Changes::FindHidden(const DrawList& list) {
    hidden.assign(std::size_t(columns) * rows, 0);
    const std::vector<std::uint32_t>& hiding = list.Hiding();
    for (std::size_t first = 0, end; first < hiding.size(); first = end) {
        // Its triangles have the first corner in common.
        end = first;
        // `AddWhole` gives each shape new vertices in a row, so its outline runs from the first
        // index to the highest one, which its last triangle holds.
        std::uint32_t last = hiding[first];
        Edges reach;
        bool isBehind = false;
        for (; end < hiding.size() && hiding[end] == hiding[first]; end += 3) {
            Edges tiles = TilesOf(&hiding[end]);
            reach = end == first ? tiles : reach.Joined(tiles);
            last = hiding[end + 2];
            for (int i = 0; i < 3; ++i)
                isBehind = isBehind || corners[hiding[end + i]].IsBehind;
        }
        // A corner behind the eye has no true place on the screen, so such a shape hides nothing.
        // That only costs time, whereas hiding too much would leave out what is seen.
        if (isBehind)
            continue;
        // Gives the outermost crossings of the outline with a horizontal line. Where it has none,
        // left stays above right and no tile fits between.
        auto along = [&](float y) { // from where to where it reaches there
            std::pair<float, float> edges = {1e9f, -1e9f};
            for (std::uint32_t i = hiding[first]; i <= last; ++i) {
                Vec2 from = corners[i].At, to = corners[i == last ? hiding[first] : i + 1].At;
                // Both ends on the same side mean no crossing. This also keeps level edges from
                // dividing by zero below.
                if ((from.Y > y) == (to.Y > y))
                    continue;
                float x = Mix(from.X, to.X, (y - from.Y) / (to.Y - from.Y));
                edges = {std::min(edges.first, x), std::max(edges.second, x)};
            }
            return edges;
        };
        // The middle of each pixel is covered, and a little more.
        constexpr float Inside = 0.4f;
        float above = list.Vertices()[hiding[first]].Above;
        for (int y = reach.Bottom; y < reach.Top; ++y) {
            // Tests the lowest and highest pixel middles of the row: for row 1 that is at 16.4 and
            // 31.6. What lies between the edges on both lines also does so in between, as long as
            // the shape has no dents.
            auto [left, right] = along(float(y * Side) + Inside);
            auto [leftAbove, rightAbove] = along(float(std::min(view.Height, (y + 1) * Side)) - Inside);
            left = std::max(left, leftAbove);
            right = std::min(right, rightAbove);
            for (int x = reach.Left; x < reach.Right; ++x)
                if (float(x * Side) + Inside >= left &&
                    float(std::min(view.Width, (x + 1) * Side)) - Inside <= right)
                    hidden[y * columns + x] = std::max(hidden[y * columns + x], above);
        }
    }
}

// Equal counts as seen, so that a hiding shape doesn't hide itself. No tiles at all means not
// seen.
bool Changes::IsSeen(const Edges& tiles, float above) const {
    for (int y = tiles.Bottom; y < tiles.Top; ++y)
        for (int x = tiles.Left; x < tiles.Right; ++x)
            if (hidden[y * columns + x] <= above)
                return true;
    return false;
}

bool Changes::Look(const DrawList& list, const View& newView) {
    // Another size has other tiles, and another projection or background concerns all of them, so
    // no old sum may be compared.
    if (!(view == newView))
        Forget();
    view = newView;
    columns = (view.Width + Side - 1) / Side;
    rows = (view.Height + Side - 1) / Side;
    PlaceCorners(list);
    FindHidden(list);

    Tiles now(hidden.size());
    triangles.clear();
    const std::vector<std::uint32_t>& all = list.Indices();
    for (const DrawList::Batch& batch : list.Batches()) {
        std::uint64_t way = Add(SumOf<sizeof batch.Veil>(&batch.Veil),
                                std::uint64_t(batch.Page ? batch.Page->Version() : -1) << 8 |
                                    unsigned(batch.Blending) << 2 | batch.Shrinks << 1 | batch.HasLooks);
        // Batches follow each other without gaps, so triangle i / 3 of the list stands at that
        // place in `triangles`. Those off the screen need their entry too.
        for (int i = batch.First; i < batch.First + batch.Count; i += 3) {
            const Edges& tiles = triangles.emplace_back(TilesOf(&all[i]));
            std::uint64_t sum = way;
            for (int k = 0; k < 3; ++k)
                sum = Add(sum, corners[all[i + k]].Sum);
            // All corners of a shape have the same `Above`, so the first one tells it. What is
            // hidden in a tile stays out of its sum, and may change without being painted.
            float above = list.Vertices()[all[i]].Above;
            for (int y = tiles.Bottom; y < tiles.Top; ++y)
                for (int x = tiles.Left; x < tiles.Right; ++x)
                    if (hidden[y * columns + x] <= above)
                        now[y * columns + x] = Add(now[y * columns + x], sum);
        }
    }

    // Starts with all tiles and takes away the equal ones, so without a past everything differs.
    int different = int(now.size());
    if (!past.empty())
        for (std::size_t i = 0; i < now.size(); ++i)
            different -= now[i] == past[0][i];
    moving = different > int(now.size()) / 2;
    // The same picture again isn't kept, so ages count only pictures that differed from the one
    // before.
    if (!different)
        return false;
    constexpr std::size_t Most = 5; // there are windows with four pictures in turn
    past.insert(past.begin(), std::move(now));
    past.resize(std::min(past.size(), Most));
    return true;
}

// --- What is to be painted ---

// Each rectangle costs some time of its own, so there are few.
std::vector<Changes::Edges> Changes::Differing(const Tiles& from) const {
    constexpr std::size_t Most = 10;
    constexpr int Worth = 12; // tiles that may be painted in vain, for one less
    std::vector<Edges> found;
    auto joinNearest = [&] {
        int least = columns * rows;
        std::size_t one = 0, other = 0;
        for (std::size_t i = 0; i < found.size(); ++i)
            for (std::size_t k = i + 1; k < found.size(); ++k)
                if (int waste = found[i].Joined(found[k]).Area() - found[i].Area() - found[k].Area();
                    waste < least) {
                    least = waste;
                    one = i;
                    other = k;
                }
        // A pair that wastes up to 12 tiles is joined anyway; a worse one only while there are
        // more than 10. Tiles 0 and 3 of a row join into 4, wasting 2.
        if (one == other || (least > Worth && found.size() <= Most))
            return false;
        found[one] = found[one].Joined(found[other]);
        // `other` is behind `one`, so erasing it doesn't move the joined one.
        found.erase(found.begin() + std::ptrdiff_t(other));
        return true;
    };
    for (int y = 0; y < rows; ++y)
        for (int x = 0; x < columns; ++x) {
            auto differs = [&] { return x < columns && past[0][y * columns + x] != from[y * columns + x]; };
            int start = x;
            while (differs())
                ++x;
            if (x == start)
                continue;
            found.push_back({start, y, x, y + 1});
            while (joinNearest()) {
            }
        }
    return found;
}

const std::vector<Changes::Part>& Changes::Since(int age, const DrawList& list) {
    parts.clear();
    indices.clear();
    batches.clear();
    std::vector<Edges> differing;
    int area = columns * rows;
    // `past[0]` is the newest, so with five kept, ages 1 to 4 can be compared. For others `area`
    // stays that of the whole window.
    if (age > 0 && age < int(past.size())) {
        differing = Differing(past[std::size_t(age)]);
        area = 0;
        for (const Edges& tiles : differing)
            area += tiles.Area();
    }
    // Beyond half the window, one rectangle for everything replaces them.
    if (area > columns * rows / 2)
        differing = {{0, 0, columns, rows}};
    for (const Edges& tiles : differing)
        Choose(list, tiles);
    return parts;
}

void Changes::Choose(const DrawList& list, const Edges& tiles) {
    Part part = {tiles.Left * Side, tiles.Bottom * Side};
    // The last tiles may reach over the window: one 100 pixels wide has 7 columns, the last only 4
    // pixels wide.
    part.Width = std::min(view.Width, tiles.Right * Side) - part.Left;
    part.Height = std::min(view.Height, tiles.Top * Side) - part.Bottom;

    part.FirstHiding = int(indices.size());
    const std::vector<std::uint32_t>& hiding = list.Hiding();
    // Backwards, since later shapes lie in front.
    for (std::size_t i = hiding.size(); i; i -= 3)
        if (const std::uint32_t* triangle = &hiding[i - 3];
            IsSeen(TilesOf(triangle).Common(tiles), list.Vertices()[*triangle].Above))
            indices.insert(indices.end(), triangle, triangle + 3);
    part.HidingCount = int(indices.size()) - part.FirstHiding;

    part.FirstBatch = int(batches.size());
    for (const DrawList::Batch& batch : list.Batches()) {
        int first = int(indices.size());
        for (int i = batch.First; i < batch.First + batch.Count; i += 3)
            if (const std::uint32_t* triangle = &list.Indices()[std::size_t(i)];
                IsSeen(triangles[std::size_t(i) / 3].Common(tiles), list.Vertices()[*triangle].Above))
                indices.insert(indices.end(), triangle, triangle + 3);
        // The copy keeps the page and all else of its batch, but counts into our own indices.
        // Batches with nothing seen here are dropped.
        if (int count = int(indices.size()) - first) {
            batches.push_back(batch);
            batches.back().First = first;
            batches.back().Count = count;
        }
    }
    part.BatchCount = int(batches.size()) - part.FirstBatch;
    parts.push_back(part);
}

}
