/*
 * Builds a navigation mesh from flat polygons and finds paths and nearest points on it. `Set`
 * marks the grid cells that the polygons cover, lets Recast turn them into convex polygons and
 * gives these to Detour. `FindPath` and `Nearest` look points up in this shared mesh through
 * `Find`. A new `Set` replaces the old ground, and while there is none, nothing is found. The Y of
 * the flat polygons is the Z of the mesh.
 */
#include "platform/Walking.h"

#include "base/Error.h"

#include <algorithm>
#include <memory>
#include <recastnavigation/DetourNavMesh.h>
#include <recastnavigation/DetourNavMeshBuilder.h>
#include <recastnavigation/DetourNavMeshQuery.h>
#include <recastnavigation/Recast.h>

namespace ORVO::Ground {

namespace {

constexpr float OffGround = 0.5f; // so far beside the ground still counts as on it

struct Free {
    void operator()(dtNavMesh* mesh) const { dtFreeNavMesh(mesh); }
    void operator()(dtNavMeshQuery* query) const { dtFreeNavMeshQuery(query); }
    void operator()(rcHeightfield* field) const { rcFreeHeightField(field); }
    void operator()(rcCompactHeightfield* field) const { rcFreeCompactHeightfield(field); }
    void operator()(rcContourSet* contours) const { rcFreeContourSet(contours); }
    void operator()(rcPolyMesh* mesh) const { rcFreePolyMesh(mesh); }
};
template<class T> using Owned = std::unique_ptr<T, Free>;

// The query uses the mesh, so it has to go first: `Clear` resets it first, and being declared
// later it is also destroyed first.
Owned<dtNavMesh> mesh;
Owned<dtNavMeshQuery> query;
Vec3 middle, reach; // of the whole ground
const dtQueryFilter everywhere;

void Need(bool done) {
    if (!done)
        throw Error("The walkable ground can't be built from its polygons");
}

// The cells of a row whose centres lie inside the polygons, by counting edges from the left.
template<class Mark> void FillRow(const std::vector<std::vector<Vec2>>& polygons, float y, float left,
                                  float cell, int width, Mark mark) {
    // Each polygon is filled by itself, so where two overlap they add up and don't cancel out.
    for (const std::vector<Vec2>& polygon : polygons) {
        std::vector<float> edges;
        for (std::size_t i = 0; i < polygon.size(); ++i) {
            Vec2 a = polygon[i], b = polygon[(i + 1) % polygon.size()];
            // A corner exactly on the row counts as below it. So the crossings come in pairs, and
            // level edges are left out, which would divide by zero.
            if ((a.Y <= y) != (b.Y <= y))
                edges.push_back(a.X + (b.X - a.X) * (y - a.Y) / (b.Y - a.Y));
        }
        std::sort(edges.begin(), edges.end());
        for (std::size_t i = 0; i + 1 < edges.size(); i += 2) {
            // The centre of cell x is at left + (x + 0.5) * cell. With left 0, cells of 0.1 and
            // edges at 0.12 and 0.38, this marks cells 1 to 3, whose centres are 0.15, 0.25 and
            // 0.35.
            int first = int(std::ceil((edges[i] - left) / cell - 0.5f));
            int last = int(std::floor((edges[i + 1] - left) / cell - 0.5f));
            for (int x = std::max(first, 0); x <= std::min(last, width - 1); ++x)
                mark(x);
        }
    }
}

// The point of the ground that is nearest, within so far in each direction.
dtPolyRef Find(Vec3 point, Vec3 within, Vec3& found) {
    dtPolyRef polygon = 0;
    found = point;
    // Detour reads and writes three floats from the address of `X`, so `Vec3` must keep X, Y and Z
    // next to each other in this order. Without a query the polygon stays 0, which callers take as
    // nothing found.
    if (query)
        query->findNearestPoly(&point.X, &within.X, &everywhere, &polygon, &found.X);
    found.Y = 0;
    return polygon;
}

}

void Clear() {
    query.reset();
    mesh.reset();
}

void Set(const std::vector<std::vector<Vec2>>& walkable, const std::vector<std::vector<Vec2>>& holes) {
    Clear();
    // Starts the wrong way round, so that without any points the check below ends it, with the old
    // ground already cleared.
    Vec2 least{1e9f, 1e9f}, most{-1e9f, -1e9f};
    for (const std::vector<Vec2>& polygon : walkable)
        for (Vec2 p : polygon) {
            least = {std::min(least.X, p.X), std::min(least.Y, p.Y)};
            most = {std::max(most.X, p.X), std::max(most.Y, p.Y)};
        }
    if (least.X >= most.X || least.Y >= most.Y)
        return;
    middle = Vec3((least.X + most.X) / 2, 0, (least.Y + most.Y) / 2);
    reach = Vec3(most.X - least.X, 1, most.Y - least.Y);

    rcContext context(false);
    rcConfig sizes{};
    // Up to 80 across, cells are 0.1 wide; beyond that they grow to keep the grid near 800 cells a
    // side. A ground of 200 has cells of 0.25.
    sizes.cs = std::max({0.1f, reach.X / 800, reach.Z / 800});
    sizes.ch = 0.1f;
    sizes.walkableHeight = 3;
    float bottom[] = {least.X - sizes.cs, -0.1f, least.Y - sizes.cs};
    float top[] = {most.X + sizes.cs, 0.5f, most.Y + sizes.cs};
    rcCalcGridSize(bottom, top, sizes.cs, &sizes.width, &sizes.height);

    // A flat floor under everything, of which only what the polygons cover can be walked on.
    Owned<rcHeightfield> field(rcAllocHeightfield());
    Need(rcCreateHeightfield(&context, *field, sizes.width, sizes.height, bottom, top, sizes.cs, sizes.ch));
    float a[] = {bottom[0], 0, bottom[2]}, b[] = {bottom[0], 0, top[2]}, c[] = {top[0], 0, top[2]},
          d[] = {top[0], 0, bottom[2]};
    Need(rcRasterizeTriangle(&context, a, b, c, RC_WALKABLE_AREA, *field) &&
         rcRasterizeTriangle(&context, a, c, d, RC_WALKABLE_AREA, *field));
    Owned<rcCompactHeightfield> floor(rcAllocCompactHeightfield());
    Need(rcBuildCompactHeightfield(&context, sizes.walkableHeight, 1, *field, *floor));
    for (int row = 0; row < sizes.height; ++row) {
        std::vector<unsigned char> area(std::size_t(sizes.width), RC_NULL_AREA);
        float y = bottom[2] + (float(row) + 0.5f) * sizes.cs;
        FillRow(walkable, y, bottom[0], sizes.cs, sizes.width, [&](int x) { area[x] = RC_WALKABLE_AREA; });
        // After the walkable polygons, so that a hole wins where both cover a cell.
        FillRow(holes, y, bottom[0], sizes.cs, sizes.width, [&](int x) { area[x] = RC_NULL_AREA; });
        for (int x = 0; x < sizes.width; ++x) {
            const rcCompactCell& cell = floor->cells[x + row * sizes.width];
            // The areas must be marked before the regions are built, because Recast builds these
            // from walkable cells only.
            for (std::size_t i = cell.index; i < std::size_t(cell.index) + cell.count; ++i)
                floor->areas[i] = area[x];
        }
    }

    Owned<rcContourSet> contours(rcAllocContourSet());
    Owned<rcPolyMesh> polygons(rcAllocPolyMesh());
    // Each step works on the result of the one before. Lone regions of fewer than 8 cells are
    // dropped, and those under 20 are joined to a neighbour where that is possible.
    Need(rcBuildDistanceField(&context, *floor) && rcBuildRegions(&context, *floor, 0, 8, 20) &&
         rcBuildContours(&context, *floor, 1, 0, *contours) &&
         rcBuildPolyMesh(&context, *contours, DT_VERTS_PER_POLYGON, *polygons));
    // What is covered may be too small to leave a polygon. That is no error: there is just no
    // ground.
    if (polygons->npolys == 0)
        return;
    // The filter passes only polygons with at least one flag set; with 0 no search would find
    // them.
    std::fill_n(polygons->flags, polygons->npolys, 1);

    dtNavMeshCreateParams parameters{};
    parameters.verts = polygons->verts;
    parameters.vertCount = polygons->nverts;
    parameters.polys = polygons->polys;
    parameters.polyAreas = polygons->areas;
    parameters.polyFlags = polygons->flags;
    parameters.polyCount = polygons->npolys;
    parameters.nvp = polygons->nvp;
    parameters.walkableHeight = 1;
    parameters.walkableClimb = 0.2f;
    rcVcopy(parameters.bmin, polygons->bmin);
    rcVcopy(parameters.bmax, polygons->bmax);
    parameters.cs = sizes.cs;
    parameters.ch = sizes.ch;
    parameters.buildBvTree = true;
    unsigned char* data = nullptr;
    int size = 0;
    Need(dtCreateNavMeshData(&parameters, &data, &size));
    mesh.reset(dtAllocNavMesh());
    // The mesh owns the data only once this succeeds. After a failure it must be freed here, and
    // the mesh is cleared before the error is thrown.
    if (dtStatusFailed(mesh->init(data, size, DT_TILE_FREE_DATA))) {
        dtFree(data);
        Clear();
        Need(false);
    }
    query.reset(dtAllocNavMeshQuery());
    Need(dtStatusSucceed(query->init(mesh.get(), 4096)));
}

Path FindPath(Vec3 from, Vec3 to) {
    Path path;
    Vec3 start, end;
    // The start must be close to the ground, but the box for the goal grows with its distance from
    // the middle, so that it covers the whole ground from anywhere. A goal far outside thus leads
    // to the nearest edge.
    dtPolyRef first = Find(from, Vec3(2, 2, 2), start);
    dtPolyRef last =
        Find(to, Vec3(reach.X + std::abs(to.X - middle.X), 1000, reach.Z + std::abs(to.Z - middle.Z)), end);
    if (!first || !last)
        return path;
    constexpr int Most = 512;
    dtPolyRef polygons[Most];
    int count = 0;
    if (dtStatusFailed(query->findPath(first, last, &start.X, &end.X, &everywhere, polygons, &count, Most)) ||
        !count)
        return path;
    path.Kind = PathKind::Valid;
    // The search ended before the goal's polygon, so the way ends at the point of the last polygon
    // reached that is nearest to the goal.
    if (polygons[count - 1] != last) {
        query->closestPointOnPoly(polygons[count - 1], &end.X, &end.X, nullptr);
        // A goal 0.4 beside the ground still counts as reached, one 0.6 beside it does not.
        path.Kind = PathKind::Partial;
    } else if (Distance(Vec3(to.X, 0, to.Z), end) > OffGround)
        path.Kind = PathKind::Partial;
    Vec3 corners[Most];
    // `count` goes in as the number of polygons and comes back as the number of corners, the start
    // among them.
    query->findStraightPath(&start.X, &end.X, polygons, count, &corners[0].X, nullptr, nullptr, &count, Most);
    path.Corners.assign(corners, corners + count);
    for (Vec3& corner : path.Corners)
        corner.Y = 0;
    return path;
}

bool Nearest(Vec3 point, float radius, Vec3& found) {
    Vec3 nearest;
    // The search box is square, the radius round: with radius 5, a point 4 away along both axes
    // lies in the box but is 5.66 away. `found` is only written on success, which `Walker::Warp`
    // relies on.
    if (!Find(point, Vec3(radius, 1000, radius), nearest) ||
        Distance(Vec3(point.X, 0, point.Z), nearest) > radius)
        return false;
    found = nearest;
    return true;
}

}
