#pragma once

#include "host/physics/shapes.h"

#include <span>
#include <vector>

namespace host
{

/// The triangles of a mesh, found by where they are.
class TriangleTree
{
public:
    void Build(std::span<const Vector3> vertices, std::span<const int> indices);
    void BuildHull(std::span<const Vector3> vertices);  // the smallest convex shape around them

    int count() const { return static_cast<int>(corners.size() / 3); }
    Triangle At(int i) const
    {
        const int* corner = &corners[static_cast<size_t>(i) * 3];
        return {points[static_cast<size_t>(corner[0])], points[static_cast<size_t>(corner[1])],
                points[static_cast<size_t>(corner[2])]};
    }
    const int* Corners(int i) const { return &corners[static_cast<size_t>(i) * 3]; }  // places in the vertices

    /// The nearest triangle that a ray meets from the front; `distance` counts in lengths of the direction.
    int CastRay(Vector3 from, Vector3 direction, float& distance) const;
    int CountCrossings(Vector3 from, Vector3 direction) const;  // those from behind count -1

    /// Shows `visit` the triangles on the path, roughly the near ones first. It may shorten the limit.
    template <class F>
    void Visit(const BoxPath& path, float& limit, F&& visit) const;
    /// Shows `visit` those that may lie nearer to the point than `distance`, which it may shorten.
    template <class F>
    void VisitNear(Vector3 point, float& distance, F&& visit) const;

private:
    struct Node {
        Vector3 min, max;
        int next = 0;   // the first triangle, or the second node below; the first one follows directly
        int count = 0;  // of triangles; 0 where nodes are below
        int axis = 0;
    };
    static constexpr int Depth = 48;

    void Split(int first, int end, std::span<int> order, const std::vector<Vector3>& centers);

    std::vector<Vector3> points;
    std::vector<int> corners;
    std::vector<Node> nodes;
};

template <class F>
void TriangleTree::Visit(const BoxPath& path, float& limit, F&& visit) const
{
    if (nodes.empty()) return;
    int waiting[Depth], left = 1;
    waiting[0] = 0;
    while (left) {
        const int index = waiting[--left];
        const Node& node = nodes[static_cast<size_t>(index)];
        if (!path.Enters(node.min, node.max, limit)) continue;
        for (int i = 0; i < node.count; ++i) visit(node.next + i);
        if (node.count) continue;
        const bool forward = path.direction[node.axis] >= 0;
        waiting[left++] = forward ? node.next : index + 1;
        waiting[left++] = forward ? index + 1 : node.next;
    }
}

template <class F>
void TriangleTree::VisitNear(Vector3 point, float& distance, F&& visit) const
{
    if (nodes.empty()) return;
    int waiting[Depth], left = 1;
    waiting[0] = 0;
    while (left) {
        const int index = waiting[--left];
        const Node& node = nodes[static_cast<size_t>(index)];
        const Vector3 nearest = Vector3::Min(Vector3::Max(point, node.min), node.max);
        if ((nearest - point).SquaredLength() > distance * distance) continue;
        for (int i = 0; i < node.count; ++i) visit(node.next + i);
        if (node.count) continue;
        const bool isFirst = point[node.axis] < nodes[static_cast<size_t>(node.next)].min[node.axis];
        waiting[left++] = isFirst ? node.next : index + 1;
        waiting[left++] = isFirst ? index + 1 : node.next;
    }
}

}
