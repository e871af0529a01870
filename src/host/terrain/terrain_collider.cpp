/*
 * Tests rays and rounded lines against triangles that are built from the terrain's heights on the
 * fly, so no mesh is stored. Casting, touching and collecting triangles share Visit, which finds
 * the squares under the path of a box and hands over two triangles for each. Bounds and closest
 * points come straight from the terrain's size and HeightAt.
 */
#include "host/terrain/terrain_collider.h"

#include "host/object/describe.h"
#include "host/physics/ray_hit.h"
#include "host/physics/shapes.h"
#include "host/scene/game_object.h"
#include "host/terrain/terrain.h"

#include <algorithm>

namespace host
{

// Keeps the terrain once found and looks again on each call while there is none.
Terrain* TerrainCollider::Ground() const
{
    if (!terrain) terrain = gameObject().GetComponent<Terrain>();
    return terrain.Get();
}

/// Shows `visit` the triangles of the squares that the path crosses, row by row. It may shorten the limit.
template <class F>
void TerrainCollider::Visit(const BoxPath& path, float& limit, F&& visit) const
{
    const Terrain* ground = Ground();
    if (!ground) return;
    // While strokes wait to be flushed, these are the heights from before them.
    const std::vector<float>& heights = ground->solid();
    const Vector3 corner = placement.toWorld.position(), size = ground->size();
    const int rows = ground->heightmapResolution() - 1;
    const Vector3 square{size.x / static_cast<float>(rows), size.y, size.z / static_cast<float>(rows)};
    const auto at = [&](int row, int column) {
        return corner + Vector3{static_cast<float>(column) * square.x, ground->Sample(heights, row, column) * size.y,
                                static_cast<float>(row) * square.z};
    };
    const float length = path.direction.Length();
    // No part of the ground is farther from the start than its corner plus its diagonal. This
    // bounds a path with an infinite limit, which would otherwise give infinite rows, or NaN for a
    // direction of 0. Dividing by the length turns it into multiples of the direction, the unit of
    // `limit`.
    const float farthest =
        length > 0 ? (Vector3::Distance(path.from, corner) + size.Length() + path.extents.Length()) / length : 0;
    const auto rowAt = [&](float z) { return Mathx::FloorToInt((z - corner.z) / square.z); };
    const float start = path.from.z, end = start + path.direction.z * std::min(limit, farthest);
    const int lowest = std::max(rowAt(std::min(start, end) - path.extents.z), 0);
    const int highest = std::min(rowAt(std::max(start, end) + path.extents.z), rows - 1);
    const bool backwards = path.direction.z < 0;
    for (int i = lowest; i <= highest; ++i) {
        // Rows are taken in the order in which the path meets them, so an early hit that shortens
        // `limit` spares the later ones. Going backwards over rows 3 to 7, i = 3 gives row 7.
        const int row = backwards ? highest + lowest - i : i;
        // the part of the path above this row, then the columns that it covers
        const float low = corner.z + static_cast<float>(row) * square.z - path.extents.z - path.from.z;
        const float high = low + square.z + path.extents.z * 2;
        // Where the path enters and leaves the row's strip, widened by the box. A strip from 10 to
        // 12 ahead and a direction of 2 along z give 5 and 6; min and max put them in order when
        // the path runs backwards.
        const float first = std::max(std::min(low * path.inverse.z, high * path.inverse.z), 0.0f);
        const float last = std::min({std::max(low * path.inverse.z, high * path.inverse.z), limit, farthest});
        if (first > last) continue;
        const float x1 = path.from.x + path.direction.x * first - corner.x, x2 = path.from.x + path.direction.x * last - corner.x;
        const int from = std::max(Mathx::FloorToInt((std::min(x1, x2) - path.extents.x) / square.x), 0);
        const int to = std::min(Mathx::FloorToInt((std::max(x1, x2) + path.extents.x) / square.x), rows - 1);
        for (int column = from; column <= to; ++column) {
            const Vector3 a = at(row, column), b = at(row + 1, column), c = at(row + 1, column + 1), d = at(row, column + 1);
            // The corners of both are ordered so that the normal points up. Height isn't tested
            // before, so `visit` also gets faces far above or below the box.
            visit(Triangle{a, b, d});
            visit(Triangle{b, c, d});
        }
    }
}

Bounds TerrainCollider::BoundsAt(const Placement& place) const
{
    const Terrain* ground = Ground();
    const Vector3 corner = place.toWorld.position();
    // Spans the full height that the terrain can have rather than the present peaks, so it needs
    // no update after a stroke.
    return ground ? Bounds::MinMax(corner, corner + ground->size()) : Bounds{corner, {}};
}

Vector3 TerrainCollider::ClosestAt(const Placement& place, Vector3 point) const
{
    const Terrain* ground = Ground();
    if (!ground) return point;
    const Vector3 corner = place.toWorld.position(), size = ground->size();
    point.x = Mathx::Clamp(point.x, corner.x, corner.x + size.x);
    point.z = Mathx::Clamp(point.z, corner.z, corner.z + size.z);
    // Takes the ground straight above or below the clamped point, so on a slope another point may
    // be nearer.
    point.y = corner.y + ground->HeightAt((point.x - corner.x) / size.x, (point.z - corner.z) / size.z);
    return point;
}

bool TerrainCollider::Cast(const Ray& ray, Contact& contact) const
{
    // A ray is a line of no length with a radius of 0.
    return Cast({ray.origin, ray.origin, 0}, ray.direction, contact);
}

bool TerrainCollider::Cast(const RoundedLine& moving, Vector3 direction, Contact& contact) const
{
    const Bounds box = moving.bounds();
    bool hit = false;
    // The contact's distance serves as the limit by reference, so whatever shortens it for one
    // face also narrows the rows still to come.
    Visit(BoxPath(box.center, direction, box.extents), contact.distance,
          [&](const Triangle& face) { hit |= Collider::Cast(moving, direction, face, contact); });
    return hit;
}

bool TerrainCollider::Touches(const RoundedLine& line) const
{
    const Bounds box = line.bounds();
    float limit = 0, nearest = Mathx::Infinity;
    // Without a direction the path is the box itself, and the squares below or above it are
    // visited.
    Visit(BoxPath(box.center, {}, box.extents), limit, [&](const Triangle& face) {
        float distance;
        Shapes::ClosestToLine(line.a, line.b, face, distance);
        nearest = std::min(nearest, distance);
    });
    // `distance` is a squared one: a radius of 0.5 touches below 0.25. If no face was visited,
    // `nearest` is still infinite and nothing touches.
    return nearest < line.radius * line.radius;
}

void TerrainCollider::AddDetails(const Contact& contact, RayHit& hit) const
{
    // Needs a ground, which a contact from Cast implies.
    const Vector3 size = Ground()->size(), point = contact.point - placement.toWorld.position();
    hit.uv = {Mathx::Clamp01(point.x / size.x), Mathx::Clamp01(point.z / size.z)};
}

void TerrainCollider::AddTriangles(std::vector<Triangle>& to, const Bounds& within) const
{
    float limit = 0;
    // Adds to what the list already holds. The choice goes by x and z alone, so faces outside the
    // height of `within` can be among them.
    Visit(BoxPath(within.center, {}, within.extents), limit, [&](const Triangle& face) { to.push_back(face); });
}

void TerrainCollider::Describe(TypeBuilder<TerrainCollider>& t)
{
    t.Name("Host.TerrainCollider").Base<Collider>().RunsWhileEditing();
}

static const Registered<TerrainCollider> registered;

}
