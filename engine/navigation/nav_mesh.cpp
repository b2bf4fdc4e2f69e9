#include "engine/navigation/nav_mesh.h"

#include <recastnavigation/DetourNavMesh.h>
#include <recastnavigation/DetourNavMeshBuilder.h>
#include <recastnavigation/DetourNavMeshQuery.h>
#include <recastnavigation/Recast.h>

#include <algorithm>
#include <stdexcept>

#include "engine/navigation/nav_raster.h"

namespace lumora {
namespace {

constexpr float Square = NavRaster::Square;
// Within the mesh the floors lie this far apart, whatever their true heights: the search goes by the straight distance
// to its target, and far floors would drown all else in it.
constexpr int SquaresPerStorey = 8;
constexpr float Storey = SquaresPerStorey * Square;
constexpr float LinkReach = 0.3f;  // from the end of a link to free ground

// The ground is a chessboard of two kinds, so no polygon outgrows a field of it. Long ones mislead the search into
// detours and to the farther stairs; regions by watershed, the usual cure, now and then lose a sliver of free ground.
constexpr int SquaresPerField = 8, FirstGroundKind = RC_WALKABLE_AREA - 1;
unsigned char KindAt(int x, int z) { return FirstGroundKind + (x / SquaresPerField + z / SquaresPerField) % 2; }

void RequireRoom(bool done) {
  if (!done) throw std::runtime_error("the ground is too large for a navigation mesh");
}

template <class T>
using Owned = std::unique_ptr<T, void (*)(T*)>;

Owned<rcPolyMesh> MakePolygons(const NavRaster& raster) {
  rcContext context(false);
  const Vec3 low{raster.Corner().x, -Square, raster.Corner().y};
  const Vec3 high = low + Vec3(raster.Width() * Square, raster.Heights().size() * Storey, raster.Depth() * Square);
  const Owned<rcHeightfield> field(rcAllocHeightfield(), rcFreeHeightField);
  RequireRoom(rcCreateHeightfield(&context, *field, raster.Width(), raster.Depth(), &low.x, &high.x, Square, Square));
  for (size_t floor = 0; floor < raster.Heights().size(); ++floor) {
    const auto level = static_cast<unsigned short>(floor * SquaresPerStorey);
    for (int z = 0; z < raster.Depth(); ++z)
      for (int x = 0; x < raster.Width(); ++x)
        if (raster.IsFree(floor, x, z)) rcAddSpan(&context, *field, x, z, level, level + 1, KindAt(x, z), 0);
  }

  const Owned<rcCompactHeightfield> open(rcAllocCompactHeightfield(), rcFreeCompactHeightfield);
  const Owned<rcContourSet> outlines(rcAllocContourSet(), rcFreeContourSet);
  Owned<rcPolyMesh> polygons(rcAllocPolyMesh(), rcFreePolyMesh);
  RequireRoom(rcBuildCompactHeightfield(&context, 3, 1, *field, *open) &&
              rcBuildRegionsMonotone(&context, *open, 0, 0, 0) &&
              rcBuildContours(&context, *open, 0.01f, 0, *outlines) &&
              rcBuildPolyMesh(&context, *outlines, DT_VERTS_PER_POLYGON, *polygons));
  std::fill_n(polygons->flags, polygons->npolys, 1);
  return polygons;
}

}  // namespace

struct NavMesh::Implementation {
  // A point of the mesh, at the height that its floor has in there.
  struct Spot {
    dtPolyRef polygon = 0;
    Vec3 at;
  };

  explicit Implementation(const NavPlan& plan) : raster(plan) {}
  void Make(const rcPolyMesh& polygons, const std::vector<NavPlan::Link>& links);
  std::optional<Vec3> Inside(Vec3 point) const;  // nothing for a point between the floors
  Vec3 Outside(Vec3 point) const { return {point.x, heights[std::lround(point.y / Storey)], point.z}; }
  std::optional<Spot> Nearest(Vec3 point, float radius) const;
  Spot NearestReached(const Spot& target) const;
  bool Search(const Spot& start, const Spot& end);
  std::vector<Vec3> Corners(const Spot& start, const Spot& end) const;

  const NavRaster raster;
  std::vector<float> heights;  // of the floors; none: there is no free ground
  dtNavMesh mesh;
  dtNavMeshQuery query;
  dtQueryFilter filter;
  std::vector<dtPolyRef> corridor;  // of the last search, with room for any
  int corridorSize = 0;
};

NavMesh::NavMesh(const NavPlan& plan) : implementation(std::make_unique<Implementation>(plan)) {
  const NavRaster& raster = implementation->raster;
  if (!raster.HasFreeGround()) return;
  implementation->heights = raster.Heights();
  implementation->Make(*MakePolygons(raster), plan.links);
}

NavMesh::~NavMesh() = default;

std::optional<Vec3> NavMesh::Implementation::Inside(Vec3 point) const {
  const auto floor = std::ranges::min_element(heights, {}, [&](float height) { return std::abs(height - point.y); });
  if (std::abs(*floor - point.y) > 1) return std::nullopt;
  return Vec3(point.x, (floor - heights.begin()) * Storey, point.z);
}

void NavMesh::Implementation::Make(const rcPolyMesh& polygons, const std::vector<NavPlan::Link>& links) {
  std::vector<Vec3> ends;
  std::vector<unsigned char> kinds;  // each cost is a kind of ground
  std::vector<float> costs;
  for (const NavPlan::Link& link : links) {
    const std::optional<Vec3> start = Inside(link.start), end = Inside(link.end);
    if (!start || !end) continue;
    ends.insert(ends.end(), {*start, *end});
    const size_t kind = std::ranges::find(costs, link.cost) - costs.begin();
    if (kind == costs.size()) costs.push_back(link.cost);
    if (kind >= FirstGroundKind) throw std::runtime_error("links have too many different costs");
    filter.setAreaCost(static_cast<int>(kind), std::max(link.cost, 0.0f));
    kinds.push_back(static_cast<unsigned char>(kind));
  }
  const std::vector<float> reaches(kinds.size(), LinkReach);
  const std::vector<unsigned short> flags(kinds.size(), 1);
  const std::vector<unsigned char> directions(kinds.size(), DT_OFFMESH_CON_BIDIR);

  dtNavMeshCreateParams parts{.verts = polygons.verts,
                              .vertCount = polygons.nverts,
                              .polys = polygons.polys,
                              .polyFlags = polygons.flags,
                              .polyAreas = polygons.areas,
                              .polyCount = polygons.npolys,
                              .nvp = polygons.nvp,
                              .offMeshConVerts = reinterpret_cast<const float*>(ends.data()),
                              .offMeshConRad = reaches.data(),
                              .offMeshConFlags = flags.data(),
                              .offMeshConAreas = kinds.data(),
                              .offMeshConDir = directions.data(),
                              .offMeshConCount = static_cast<int>(kinds.size()),
                              .walkableHeight = 3 * Square,
                              .walkableClimb = Square,
                              .cs = Square,
                              .ch = Square,
                              .buildBvTree = true};
  std::copy_n(polygons.bmin, 3, parts.bmin);
  std::copy_n(polygons.bmax, 3, parts.bmax);
  unsigned char* data = nullptr;
  int size = 0;
  RequireRoom(dtCreateNavMeshData(&parts, &data, &size) && dtStatusSucceed(mesh.init(data, size, DT_TILE_FREE_DATA)));
  corridor.resize(polygons.npolys + kinds.size() + 4);
  RequireRoom(dtStatusSucceed(query.init(&mesh, static_cast<int>(corridor.size()))));
}

std::optional<NavMesh::Implementation::Spot> NavMesh::Implementation::Nearest(Vec3 point, float radius) const {
  std::optional<Spot> best;
  for (size_t floor = 0; floor < heights.size(); ++floor) {
    if (std::abs(heights[floor] - point.y) > radius) continue;
    const Vec3 center{point.x, floor * Storey, point.z};
    // Most points are on free ground, and a close look is quick.
    for (const float range : {std::min(Square, radius), radius}) {
      const Vec3 half{range, Square, range};
      Spot found;
      query.findNearestPoly(&center.x, &half.x, &filter, &found.polygon, &found.at.x);
      if (!found.polygon || (found.at - center).Length() > range + 1e-4f) continue;
      if (const float distance = (Outside(found.at) - point).Length(); distance <= radius + 1e-4f) {
        best = found;
        radius = distance;
      }
      break;
    }
  }
  return best;
}

// After a search that has failed: the best of all that it has seen, on the target's floor if it came there.
NavMesh::Implementation::Spot NavMesh::Implementation::NearestReached(const Spot& target) const {
  const dtMeshTile* tile = mesh.getTile(0);
  Spot best;
  float least = INFINITY;
  for (int i = 0; i < tile->header->offMeshBase; ++i) {
    Spot spot{mesh.getPolyRefBase(tile) | static_cast<dtPolyRef>(i)};
    if (!query.isInClosedList(spot.polygon)) continue;
    query.closestPointOnPoly(spot.polygon, &target.at.x, &spot.at.x, nullptr);
    const float distance = ((spot.at - target.at) * Vec3(1, 1000, 1)).Length();
    if (distance < least) least = distance, best = spot;
  }
  return best;
}

bool NavMesh::Implementation::Search(const Spot& start, const Spot& end) {
  query.findPath(start.polygon, end.polygon, &start.at.x, &end.at.x, &filter, corridor.data(), &corridorSize,
                 static_cast<int>(corridor.size()));
  return corridorSize > 0 && corridor[corridorSize - 1] == end.polygon;
}

// Of the way through the last search's corridor.
std::vector<Vec3> NavMesh::Implementation::Corners(const Spot& start, const Spot& end) const {
  std::vector<Vec3> bends(corridorSize + 2), corners;
  std::vector<unsigned char> flags(bends.size());
  int count = 0;
  query.findStraightPath(&start.at.x, &end.at.x, corridor.data(), corridorSize, &bends[0].x, flags.data(), nullptr,
                         &count, static_cast<int>(bends.size()));
  // The corridor's own edges bend the way on open ground, too: go on to the last bend in sight, but skip no link.
  const auto beginsLink = [&](int i) { return flags[i] & DT_STRAIGHTPATH_OFFMESH_CONNECTION; };
  // A link that begins at the very start is not marked as one, so the floors must be compared.
  const auto sees = [&](Vec3 a, Vec3 b) {
    const long floor = std::lround(a.y / Storey);
    return floor == std::lround(b.y / Storey) && raster.IsClear(floor, {a.x, a.z}, {b.x, b.z});
  };
  for (int here = 0, next; here < count; here = next) {
    corners.push_back(Outside(bends[here]));
    next = here + 1;
    if (beginsLink(here)) continue;
    while (next < count - 1 && !beginsLink(next)) ++next;
    while (next > here + 1 && !sees(bends[here], bends[next])) --next;
  }
  return corners;
}

std::optional<Vec3> NavMesh::Nearest(Vec3 point, float radius) const {
  const auto spot = implementation->Nearest(point, radius);
  return spot ? std::optional(implementation->Outside(spot->at)) : std::nullopt;
}

NavPath NavMesh::Path(Vec3 from, Vec3 to) {
  Implementation& own = *implementation;
  auto start = own.Nearest(from, Reach), end = own.Nearest(to, Reach);
  if (!start || !end) return {};
  NavPath path{{from}, own.Search(*start, *end)};
  if (!path.arrives) {
    end = own.NearestReached(*end);
    own.Search(*start, *end);
  }
  for (const Vec3 corner : own.Corners(*start, *end))
    if ((corner - path.corners.back()).Length() > 1e-3f) path.corners.push_back(corner);
  if (path.corners.size() == 1) path.corners.push_back(from);
  return path;
}

}  // namespace lumora
