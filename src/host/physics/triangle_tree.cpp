/*
 * Builds a tree of boxes over triangles, or over the convex hull of points, and sends rays through
 * it. Build copies the points, lets Split order the triangles by place while it writes the nodes,
 * and then sorts the corners to match, so that each leaf covers one continuous range. BuildHull
 * makes outward triangles and passes them to Build. The casts visit what the path of a box without
 * size reaches, and test each triangle with Cross. Building replaces the former content, so
 * indices from an earlier tree no longer fit.
 */
#include "host/physics/triangle_tree.h"

#include <LinearMath/btConvexHullComputer.h>

#include <algorithm>
#include <numeric>

namespace host
{

namespace
{

/// Crossing a shared edge must not slip between its two triangles.
constexpr float Slack = 1e-6f;

/// Positive `facing`: the ray comes from the front.
bool Cross(Vector3 from, Vector3 direction, const Triangle& t, float& distance, float& facing)
{
    // Solves for the distance and for the weights u and v of the corners b and c; inside, neither
    // is negative and their sum is at most 1. The distance counts in lengths of the direction.
    const Vector3 ab = t.b - t.a, ac = t.c - t.a, start = from - t.a;
    const Vector3 across = Vector3::Cross(direction, ac);
    facing = Vector3::Dot(ab, across);
    if (facing == 0) return false;
    const float inverse = 1 / facing;
    const float u = Vector3::Dot(start, across) * inverse;
    // Written as a negation so that NaN, from triangles almost without area, is turned down too.
    if (!(u >= -Slack && u <= 1 + Slack)) return false;
    const Vector3 q = Vector3::Cross(start, ab);
    const float v = Vector3::Dot(direction, q) * inverse;
    if (!(v >= -Slack && u + v <= 1 + Slack)) return false;
    distance = Vector3::Dot(ac, q) * inverse;
    return distance >= 0;
}

}

void TriangleTree::Build(std::span<const Vector3> vertices, std::span<const int> indices)
{
    points.assign(vertices.begin(), vertices.end());
    corners.clear();
    nodes.clear();
    // One or two indices left over at the end are ignored.
    const size_t count = indices.size() / 3;
    if (!count) return;

    std::vector<Vector3> centers(count);
    for (size_t i = 0; i < count; ++i) {
        const int* at = &indices[i * 3];
        // Sums rather than means: they are only compared with each other, so the factor 3 does no
        // harm.
        centers[i] = points[static_cast<size_t>(at[0])] + points[static_cast<size_t>(at[1])] + points[static_cast<size_t>(at[2])];
    }
    std::vector<int> order(count);
    std::iota(order.begin(), order.end(), 0);
    // In the caller's order at first, because Split looks corners up by the original number and
    // rearranges only `order`.
    corners.assign(indices.begin(), indices.begin() + static_cast<ptrdiff_t>(count * 3));
    nodes.reserve(count);
    Split(0, static_cast<int>(count), order, centers);

    std::vector<int> sorted(count * 3);
    for (size_t i = 0; i < count; ++i) std::copy_n(&corners[static_cast<size_t>(order[i]) * 3], 3, &sorted[i * 3]);
    corners = std::move(sorted);
}

void TriangleTree::Split(int first, int end, std::span<int> order, const std::vector<Vector3>& centers)
{
    constexpr int Few = 4;
    // Kept as an index, since the calls below add nodes and may move the whole array.
    const size_t self = nodes.size();
    Node node;
    node.min = Vector3::One * Mathx::Infinity;
    node.max = -node.min;
    Vector3 lowest = node.min, highest = node.max;
    for (int i = first; i < end; ++i) {
        const size_t triangle = static_cast<size_t>(order[static_cast<size_t>(i)]);
        for (size_t k = 0; k < 3; ++k) {
            const Vector3 point = points[static_cast<size_t>(corners[triangle * 3 + k])];
            node.min = Vector3::Min(node.min, point);
            node.max = Vector3::Max(node.max, point);
        }
        lowest = Vector3::Min(lowest, centers[triangle]);
        highest = Vector3::Max(highest, centers[triangle]);
    }
    nodes.push_back(node);
    if (end - first <= Few) {
        nodes[self].next = first;
        nodes[self].count = end - first;
        return;
    }
    const Vector3 size = highest - lowest;
    const int axis = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
    // Halving by number keeps the tree shallow even if all centers coincide: 10 triangles become 5
    // and 5, then 2 and 3 each, which are leaves.
    const int middle = first + (end - first) / 2;
    std::nth_element(order.begin() + first, order.begin() + middle, order.begin() + end, [&](int a, int b) {
        const float left = centers[static_cast<size_t>(a)][axis], right = centers[static_cast<size_t>(b)][axis];
        // Equal centers are ordered by number, so the comparison stays strict.
        return left < right || (left == right && a < b);
    });
    // The first half directly follows its parent in the array, so only the start of the second
    // half has to be stored.
    Split(first, middle, order, centers);
    nodes[self].next = static_cast<int>(nodes.size());
    nodes[self].axis = axis;
    Split(middle, end, order, centers);
}

void TriangleTree::BuildHull(std::span<const Vector3> vertices)
{
    btConvexHullComputer hull;
    // Bullet reads the floats in steps of one Vector3, whose x, y and z must lie side by side.
    // Without points the hull stays empty, and Build just clears the tree.
    if (!vertices.empty()) hull.compute(&vertices[0].x, sizeof(Vector3), static_cast<int>(vertices.size()), 0, 0);

    std::vector<Vector3> hullPoints;
    Vector3 middle;
    for (int i = 0; i < hull.vertices.size(); ++i) {
        const btVector3& v = hull.vertices[i];
        hullPoints.push_back({v.x(), v.y(), v.z()});
        middle += hullPoints.back();
    }
    if (!hullPoints.empty()) middle /= static_cast<float>(hullPoints.size());

    std::vector<int> indices;
    for (int face = 0; face < hull.faces.size(); ++face) {
        const btConvexHullComputer::Edge* const first = &hull.edges[hull.faces[face]];
        const int a = first->getSourceVertex();
        // A fan around the first corner: a face a, b, c, d gives a, b, c and a, c, d, and ends at
        // the edge that returns to a.
        for (const auto* edge = first->getNextEdgeOfFace(); edge->getTargetVertex() != a; edge = edge->getNextEdgeOfFace()) {
            int b = edge->getSourceVertex(), c = edge->getTargetVertex();
            const Triangle t{hullPoints[static_cast<size_t>(a)], hullPoints[static_cast<size_t>(b)],
                             hullPoints[static_cast<size_t>(c)]};
            // The mean of the corners lies within the hull, so a normal that points towards it is
            // the wrong way round.
            if (Vector3::Dot(t.Normal(), t.a - middle) < 0) std::swap(b, c);
            indices.insert(indices.end(), {a, b, c});
        }
    }
    Build(hullPoints, indices);
}

int TriangleTree::CastRay(Vector3 from, Vector3 direction, float& distance) const
{
    int nearest = -1;
    Visit(BoxPath(from, direction, {}), distance, [&](int i) {
        float at, facing;
        // Triangles met from behind are passed over. Without a hit the result is -1 and the
        // distance stays unchanged.
        if (!Cross(from, direction, At(i), at, facing) || facing < 0 || at > distance) return;
        // At equal distance the lower index wins, whatever the order of the visit.
        if (at == distance && nearest >= 0 && nearest < i) return;
        distance = at;
        nearest = i;
    });
    return nearest;
}

int TriangleTree::CountCrossings(Vector3 from, Vector3 direction) const
{
    int crossings = 0;
    float limit = Mathx::Infinity, at, facing;
    Visit(BoxPath(from, direction, {}), limit, [&](int i) {
        // Entering counts 1 and leaving -1: through a closed mesh from outside the sum is 0, from
        // inside it is -1.
        if (Cross(from, direction, At(i), at, facing)) crossings += facing > 0 ? 1 : -1;
    });
    return crossings;
}

}
