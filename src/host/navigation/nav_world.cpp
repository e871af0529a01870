/*
 * Keeps the list of active navigation meshes and answers queries on them through Detour. A query
 * first finds the polygon under its points and then asks the mesh that this belongs to; a path on
 * the mesh needs both ends on the same one. Meshes aren't altered in place: when the data has been
 * baked anew, a hook before the update puts a successor with the same id in the old one's slot.
 * Such changes raise a shared counter, by which others can tell that earlier results may be stale.
 */
#include "host/navigation/nav_world.h"

#include "host/device/log.h"
#include "host/navigation/nav_baker.h"
#include "host/navigation/nav_data.h"
#include "host/navigation/nav_link.h"
#include "host/navigation/nav_path.h"
#include "host/object/describe.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"

#include <recastnavigation/DetourAlloc.h>
#include <recastnavigation/DetourCommon.h>
#include <recastnavigation/DetourNavMesh.h>
#include <recastnavigation/DetourNavMeshQuery.h>
#include <recastnavigation/DetourNode.h>

#include <algorithm>
#include <memory>

namespace host
{

namespace
{

constexpr Vector3 Tolerance{0.1f, 2, 0.1f};  // how far beside or above the mesh still counts as on it

struct Place {
    // Detour's null reference: 0 means that no polygon was found.
    dtPolyRef polygon = 0;
    Vector3 position;
};

using Filter = std::function<bool(Vector3)>;

/// The polygon whose own nearest point lies nearest, in all three dimensions.
class NearestPolygon : public dtPolyQuery
{
public:
    // Holds references to the query and to the filter, which may be a temporary of the caller.
    // Once Find has returned, only `nearest` and `squaredDistance` may be used.
    NearestPolygon(const dtNavMeshQuery& query, Vector3 point, Vector3 reach, const Filter& accepts)
        : query(query), point(point), reach(reach), accepts(accepts)
    {}

    void process(const dtMeshTile*, dtPoly**, dtPolyRef* polygons, int count) override
    {
        for (int i = 0; i < count; ++i) {
            Vector3 closest;
            if (dtStatusFailed(query.closestPointOnPoly(polygons[i], &point.x, &closest.x, nullptr))) continue;
            const Vector3 away = closest - point;
            // Detour picks polygons by their bounding boxes, so the nearest point of one that it
            // hands over can still lie outside the reach.
            if (std::abs(away.x) > reach.x || std::abs(away.y) > reach.y || std::abs(away.z) > reach.z) continue;
            if (!(away.SquaredLength() < squaredDistance)) continue;  // nor is a point of which a number is missing
            // Asked last, and just for a point that would beat the nearest so far, which spares
            // calls of the filter.
            if (accepts && !accepts(closest)) continue;
            squaredDistance = away.SquaredLength();
            nearest = {polygons[i], closest};
        }
    }

    Place nearest;
    float squaredDistance = Mathx::Infinity;

private:
    const dtNavMeshQuery& query;
    const Vector3 point, reach;
    const Filter& accepts;
};

// One mesh with its own copy of the tile, a Detour query and room for results. The const searches
// write to the shared `way` and `entered`, so two of them must not run on one mesh at the same
// time.
class ActiveMesh
{
public:
    ActiveMesh(int id, const std::string& bytes, NavData& data, GameObject* owner)
        : id(id), owner(owner), data(&data), source(data.source), reach(source ? ReachOf(*source) : Bounds())
    {
        // Leaves isReady false: Find then returns nothing, so no other search gets a polygon to
        // begin from.
        if (bytes.empty()) return;
        // With DT_TILE_FREE_DATA Detour releases the tile by dtFree, so the copy has to come from
        // dtAlloc. The mesh owns it only if init succeeds; otherwise it is freed here.
        auto* const copy = static_cast<unsigned char*>(dtAlloc(bytes.size(), DT_ALLOC_PERM));
        std::copy(bytes.begin(), bytes.end(), copy);
        if (dtStatusFailed(mesh.init(copy, static_cast<int>(bytes.size()), DT_TILE_FREE_DATA))) {
            dtFree(copy);
            return;
        }
        // as_const selects the public overload of getTile; the one for a mesh that isn't const is
        // private in Detour.
        const int polygons = std::as_const(mesh).getTile(0)->header->polyCount;
        // The number of search nodes: 10 polygons still get 64, 500 get 501, and the upper bound
        // keeps it within what Detour's node index can hold.
        isReady = dtStatusSucceed(query.init(&mesh, std::clamp(polygons + 1, 64, DT_NULL_IDX - 1)));  // enough for any search
        way.resize(static_cast<size_t>(polygons) + 1);
        if (isReady) FindIslands();
    }

    /// True once its data has been baked anew. That also begins here, when something that carves it has come, gone or moved.
    bool IsOutdated() const
    {
        // When the data is destroyed the reference is empty and the mesh stays as it is. While a
        // bake runs no second one is begun; obstacles that move meanwhile are noticed on a later
        // call.
        if (!data || NavBaker::IsBaking(*data)) return false;
        // Inputs are compared by pointer: a new bake comes with an input object of its own.
        if (data->source != source) return true;
        if (!source) return false;
        std::vector<NavHole> carved = NavObstacle::Carved(reach);
        if (carved == source->carved) return false;
        // The current input is shared and const, so a copy gets the new holes. This mesh stays in
        // use until the bake is done.
        const auto input = std::make_shared<NavInput>(*source);
        input->carved = std::move(carved);
        StartNavBake(input, *data);
        return false;
    }
    // Keeps the id, so that handles given out before stay valid. The data must still exist, which
    // holds after IsOutdated has returned true.
    std::unique_ptr<ActiveMesh> Successor() const { return std::make_unique<ActiveMesh>(id, data->mesh, *data, owner.Get()); }

    bool AreJoined(const Place& a, const Place& b) const
    {
        // Both places must come from this mesh. The null reference is ruled out first, as it is no
        // index into the islands.
        return a.polygon && b.polygon && islands[IndexOf(a.polygon)] == islands[IndexOf(b.polygon)];
    }

    /// Within a box around the point.
    NearestPolygon Find(Vector3 point, Vector3 reach, const Filter& accepts = {}) const
    {
        NearestPolygon search(query, point, reach, accepts);
        if (!isReady) return search;
        // The query visits every tile that the box could have: only the part near the mesh is asked for.
        constexpr float Margin = 1, Farthest = 1e15f;  // the square of a distance must be a number
        const dtMeshHeader& mesh = *std::as_const(this->mesh).getTile(0)->header;
        float middle[3], half[3];
        for (int i = 0; i < 3; ++i) {
            // Takes x, y and z as three floats in a row. For a mesh from 0 to 10, a point at 20
            // and a reach of 5, low is 15 and high is 11: the box misses the mesh and the search
            // stays empty. The negated test below also turns away coordinates that aren't numbers.
            const float low = std::max(mesh.bmin[i] - Margin, (&point.x)[i] - (&reach.x)[i]);
            const float high = std::min(mesh.bmax[i] + Margin, (&point.x)[i] + (&reach.x)[i]);
            if (!(low <= high && std::abs((&point.x)[i]) < Farthest)) return search;
            middle[i] = (low + high) / 2, half[i] = (high - low) / 2;
        }
        query.queryPolygons(middle, half, &filter, &search);
        return search;
    }

    /// The way as its corners; false when it doesn't reach the end.
    bool FindPath(const Place& from, const Place& to, std::vector<Vector3>& corners) const
    {
        if (IsInSight(from, to)) {  // the search might lead round something beside the way
            corners = {from.position, to.position};
            return true;
        }
        int count = 0, cornerCount = 0;
        // If the goal can't be reached, Detour still gives the way to the polygon that came
        // nearest to it.
        query.findPath(from.polygon, to.polygon, &from.position.x, &to.position.x, &filter, way.data(), &count, LongestWay());
        if (!count) return false;
        const dtPolyRef last = way[static_cast<size_t>(count - 1)];
        const bool isComplete = last == to.polygon;
        Vector3 end = to.position;
        // The goal lies outside the last polygon of a partial way, so the end moves to the nearest
        // point within it.
        if (!isComplete) query.closestPointOnPoly(last, &to.position.x, &end.x, nullptr);

        // A way of 3 polygons has 2 passages, hence at most 4 points; there is room for 5.
        const int most = count + 2;  // both ends, and one corner between two polygons
        corners.resize(static_cast<size_t>(most));
        entered.resize(static_cast<size_t>(most));
        query.findStraightPath(&from.position.x, &end.x, way.data(), count, &corners[0].x, nullptr, entered.data(), &cornerCount,
                               most);
        corners.resize(static_cast<size_t>(cornerCount));
        for (size_t i = 0; i < corners.size(); ++i) {
            // The corners come with heights from the coarse polygons; this puts them on the
            // detailed surface. Detour gives the end no polygon, so it keeps the height it has.
            if (entered[i]) query.getPolyHeight(entered[i], &corners[i].x, &corners[i].y);
        }
        // Callers can thus count on a start and an end, even when nothing lies between them.
        if (cornerCount == 1) corners.push_back(end);  // both ends in one place
        return isComplete;
    }

    bool WalkStraight(const Place& from, Vector3 to, NavHit& hit) const
    {
        dtRaycastHit ray{};
        if (!CastRay(from, to, ray)) return false;
        // Detour sets t to a huge value when the ray arrives. From x = 2 to x = 10 with t = 0.25,
        // the way ends at x = 4.
        const bool isBlocked = ray.t <= 1;
        hit.position = isBlocked ? from.position + (to - from.position) * ray.t : to;
        if (ray.pathCount) {
            // The ray ignores height, so it is read from the last polygon that was crossed.
            const dtPolyRef last = way[static_cast<size_t>(ray.pathCount - 1)];
            query.getPolyHeight(last, &hit.position.x, &hit.position.y);
        }
        return isBlocked;
    }

    Vector3 Slide(const Place& from, Vector3 to) const
    {
        constexpr int Most = 64;
        dtPolyRef visited[Most];
        int count = 0;
        Vector3 end = from.position;
        // Moves along the walls of the mesh instead of stopping at them. The result isn't yet at
        // the height of the surface, which the next line corrects.
        query.moveAlongSurface(from.polygon, &from.position.x, &to.x, &filter, &end.x, visited, &count, Most);
        if (count) query.getPolyHeight(visited[count - 1], &end.x, &end.y);
        return end;
    }

    const int id;
    const Ref<GameObject> owner;
    bool isReady = false;  // there is somewhere to walk

private:
    int LongestWay() const { return static_cast<int>(way.size()); }

    bool CastRay(const Place& from, Vector3 to, dtRaycastHit& ray) const
    {
        ray.path = way.data();
        ray.maxPath = LongestWay();
        return dtStatusSucceed(query.raycast(from.polygon, &from.position.x, &to.x, &filter, 0, &ray));
    }
    bool IsInSight(const Place& from, const Place& to) const
    {
        dtRaycastHit ray{};
        // An open ray isn't enough: seen from above, a bridge and the ground below it overlap, and
        // the ray may arrive on the wrong one.
        return CastRay(from, to.position, ray) && ray.t > 1 && way[static_cast<size_t>(ray.pathCount - 1)] == to.polygon;
    }
    // The position within the tile. It is enough to tell polygons apart, as a mesh here consists
    // of a single tile.
    size_t IndexOf(dtPolyRef polygon) const { return mesh.decodePolyIdPoly(polygon); }

    /// Numbers the parts of the mesh that nothing joins, so that nobody searches in vain for a way between them.
    void FindIslands()
    {
        const dtMeshTile& tile = *std::as_const(mesh).getTile(0);
        islands.assign(static_cast<size_t>(tile.header->polyCount), -1);
        std::vector<size_t> open;
        // A flood fill, where each island takes the number of its first polygon. If 0 is linked
        // with 2 and 1 with 3, the islands become 0, 1, 0, 1. Polygons are marked when they are
        // put on the list, so none gets there twice.
        for (size_t first = 0; first < islands.size(); ++first) {
            if (islands[first] >= 0) continue;
            islands[first] = static_cast<int>(first);
            open.push_back(first);
            while (!open.empty()) {
                unsigned link = tile.polys[open.back()].firstLink;
                open.pop_back();
                for (; link != DT_NULL_LINK; link = tile.links[link].next) {
                    const size_t neighbour = IndexOf(tile.links[link].ref);
                    if (islands[neighbour] >= 0) continue;
                    islands[neighbour] = static_cast<int>(first);
                    open.push_back(neighbour);
                }
            }
        }
    }

    const Ref<NavData> data;
    const std::shared_ptr<const NavInput> source;  // none for a mesh from content
    // Computed from `source` in the constructor, so it must stay declared after it.
    const Bounds reach;

    std::vector<int> islands;                     // for each polygon
    mutable std::vector<dtPolyRef> way, entered;  // room for the searches
    dtNavMesh mesh;
    dtNavMeshQuery query;
    dtQueryFilter filter;
};

std::vector<std::unique_ptr<ActiveMesh>>& Meshes()
{
    // Never freed, so that handles can still be used while other static objects are destroyed.
    static auto& meshes = *new std::vector<std::unique_ptr<ActiveMesh>>;
    return meshes;
}

uint32_t changeCount = 0;

/// The mesh that the point lies on; none when it lies on none.
const ActiveMesh* MeshUnder(Vector3 point, Place& place)
{
    const ActiveMesh* found = nullptr;
    float nearest = Mathx::Infinity;
    for (const auto& mesh : Meshes()) {
        const NearestPolygon search = mesh->Find(point, Tolerance);
        // A mesh that found nothing reports infinity, which this skips even while `nearest` is
        // infinite too.
        if (search.squaredDistance >= nearest) continue;
        nearest = search.squaredDistance;
        place = search.nearest;
        found = mesh.get();
    }
    return found;
}

/// The mesh that both points lie on; one that joins them, if any does.
struct Stretch {
    const ActiveMesh* mesh = nullptr;
    Place start, end;
    bool isJoined = false;

    Stretch(Vector3 from, Vector3 to)
    {
        for (const auto& candidate : Meshes()) {
            const Place first = candidate->Find(from, Tolerance).nearest, last = candidate->Find(to, Tolerance).nearest;
            const bool joins = candidate->AreJoined(first, last);
            // The first mesh that holds both ends is kept even if it doesn't join them, as a
            // partial path can still be made on it. After that only one that joins them may
            // replace it, and that ends the search.
            if (!first.polygon || !last.polygon || (mesh && !joins)) continue;
            mesh = candidate.get();
            start = first;
            end = last;
            isJoined = joins;
            if (joins) return;
        }
    }
};

/// What a tile's header promises has to fit its size, or reading it would leave it.
bool IsSound(const std::string& bytes)
{
    dtMeshHeader header;
    if (bytes.size() < sizeof header) return false;
    // Copied out, as the bytes of a string needn't be aligned for a header.
    std::copy_n(bytes.data(), sizeof header, reinterpret_cast<char*>(&header));
    if (header.magic != DT_NAVMESH_MAGIC || header.version != DT_NAVMESH_VERSION) return false;
    const struct {
        int count;
        size_t size;
    } parts[] = {{header.vertCount, 3 * sizeof(float)},       {header.polyCount, sizeof(dtPoly)},
                 {header.maxLinkCount, sizeof(dtLink)},       {header.detailMeshCount, sizeof(dtPolyDetail)},
                 {header.detailVertCount, 3 * sizeof(float)}, {header.detailTriCount, 4},
                 {header.bvNodeCount, sizeof(dtBVNode)},      {header.offMeshConCount, sizeof(dtOffMeshConnection)}};
    size_t size = sizeof header;
    for (const auto& part : parts) {
        // Converted to size_t, a negative count would become a huge one and could wrap the sum.
        if (part.count < 0) return false;
        // Each part is rounded up to 4 bytes, as Detour lays them out: 10 bytes take (10 + 3) / 4
        // * 4 = 12.
        size += (static_cast<size_t>(part.count) * part.size + 3) / 4 * 4;
    }
    return size <= bytes.size();
}

}

// ---- the meshes

NavHandle NavWorld::Add(NavData* data, GameObject* owner)
{
    static int added = 0;
    if (!data) return NavHandle();
    // Bytes that fail the check are replaced by none, so the mesh isn't ready and the error below
    // is reported. Data whose mesh is empty from the start is accepted: there is nowhere to walk
    // until a bake fills it.
    auto mesh = std::make_unique<ActiveMesh>(++added, IsSound(data->mesh) ? data->mesh : std::string(), *data, owner);
    if (!mesh->isReady && !data->mesh.empty()) {
        Log::Write(LogType::Error, "The navigation mesh " + data->name + " is damaged");
        return NavHandle();
    }
    Meshes().push_back(std::move(mesh));
    ++changeCount;
    return NavHandle(added);
}

/// Those that are baked in play follow their data and the obstacles that carve them.
static void FollowBakes()
{
    for (auto& mesh : Meshes()) {
        if (!mesh->IsOutdated()) continue;
        // The old mesh is destroyed here, so pointers to an ActiveMesh must not be kept from one
        // frame to the next.
        mesh = mesh->Successor();
        ++changeCount;
    }
}

// Nothing reads this value: its initialisation is what registers the hook.
[[maybe_unused]] static const int hook = FrameLoop::AddHook(FramePoint::BeforeUpdate, -11, &FollowBakes);

void NavWorld::RemoveAll()
{
    Meshes().clear();
    ++changeCount;
}

uint32_t NavWorld::changes()
{
    return changeCount;
}

bool NavHandle::IsValid() const
{
    return std::any_of(Meshes().begin(), Meshes().end(), [&](const auto& mesh) { return mesh->id == id; });
}

void NavHandle::Remove() const
{
    // Ids are unique, so this adds 1, or 0 when the mesh is already gone.
    changeCount += std::erase_if(Meshes(), [&](const auto& mesh) { return mesh->id == id; });
}

// ---- queries

bool NavWorld::FindNearest(Vector3 point, float limit, NavHit& hit, const Filter& accepts)
{
    hit = {};
    float nearest = limit * limit;
    for (const auto& mesh : Meshes()) {
        // Each find narrows the next search: with a limit of 5 and a hit at distance 2, the next
        // mesh is searched just 2 to each side.
        const NearestPolygon search = mesh->Find(point, Vector3::One * std::sqrt(nearest), accepts);
        // The reach is a box, but the limit is a distance: 4 away in both x and z fits a box of 5,
        // yet 32 is more than 25.
        if (!search.nearest.polygon || !(search.squaredDistance <= nearest)) continue;
        nearest = search.squaredDistance;
        hit = {true, search.nearest.position};
    }
    return hit.hit;
}

bool NavWorld::FindPath(Vector3 from, Vector3 to, NavPath& path)
{
    // Links go first, as one may shorten a way that the mesh has anyway. If both fail,
    // FindPathOnMesh has cleared the path, so the status below is Partial only if corners were
    // found.
    if (NavLink::FindPath(from, to, path) || FindPathOnMesh(from, to, path)) return true;

    const Stretch stretch(from, to);
    if (stretch.mesh) stretch.mesh->FindPath(stretch.start, stretch.end, path.corners);
    if (!path.corners.empty()) path.status = NavPathStatus::Partial;
    return path.status == NavPathStatus::Partial;
}

bool NavWorld::FindPathOnMesh(Vector3 from, Vector3 to, NavPath& path)
{
    path.Clear();
    const Stretch stretch(from, to);
    if (!stretch.isJoined || !stretch.mesh->FindPath(stretch.start, stretch.end, path.corners)) return false;
    path.status = NavPathStatus::Complete;
    return true;
}

bool NavWorld::WalkStraight(Vector3 from, Vector3 to, NavHit& hit)
{
    hit = {};
    Place start;
    // A hair on, as a ray from a corner may miss the polygon that it begins in.
    const ActiveMesh* const mesh = MeshUnder(Vector3::MoveTowards(from, to, 0.01f), start);
    // The position is filled in even when nothing blocks; it is then the goal at the height of the
    // mesh.
    if (mesh) hit.hit = mesh->WalkStraight(start, to, hit);
    return hit.hit;
}

bool NavWorld::IsOnMesh(Vector3 point, Ref<GameObject>* owner)
{
    Place place;
    const ActiveMesh* const mesh = MeshUnder(point, place);
    // Off the mesh, the caller's owner is left as it was.
    if (mesh && owner) *owner = mesh->owner;
    return mesh;
}

Vector3 NavWorld::Slide(Vector3 from, Vector3 to)
{
    Place start;
    const ActiveMesh* const mesh = MeshUnder(from, start);
    // A start that lies on no mesh is returned unchanged, so nothing moves from there.
    return mesh ? mesh->Slide(start, to) : from;
}

void NavHandle::Describe(TypeBuilder<NavHandle>& t)
{
    t.Name("Host.NavHandle").Base<Shared>();
    t.Field<Access::Read>("id", &NavHandle::id);
    t.Property("valid", &NavHandle::IsValid, nullptr);
    t.Method("Remove", &NavHandle::Remove);
}

static const Registered<NavHandle> registered;

}
