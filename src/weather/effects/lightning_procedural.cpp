/*
 * Grows a bolt from a single line and turns it into a mesh. GenShape lays the trunk as two nodes,
 * then forking passes split segments and add side lines, and jitter passes break up everything
 * there is, so forking has to come first. The nodes lie in one vector in order of creation; `next`
 * gives their order along a line, and `root` marks where one starts. GenMesh then follows each
 * line from its root and writes a strip. Nodes and buffers are reused by the next call.
 */
#include "weather/effects/lightning_procedural.h"

#include "core/game_log.h"
#include "host/render/mesh.h"
#include "host/scene/random.h"

namespace Draxen::Weather
{

/// As long as the segment.
static Vector2 Perpendicular(Vector2 a, Vector2 b)
{
    // A quarter turn of b - a. Because it keeps the length, the jitter range is a share of the
    // segment: 0.1 moves a point by up to 100 on a segment of 1000, and by up to 50 on one of 500.
    return {b.y - a.y, -(b.x - a.x)};
}

static Vector2 Jitter(Vector2 a, Vector2 b, float range, float pos)
{
    return a + (b - a) * pos + Perpendicular(a, b) * Random::Range(-range, range);
}

void LightningProcedural::Generate(const LightningProceduralSettings& shape, Mesh& mesh, Vector3 start, Vector3 end)
{
    settings = shape;
    if (shape.forkIteration > MaxForkIteration || shape.jitterIteration > MaxJitterIteration)
        GameLog::Error("[WeatherSystem] A bolt can't fork {0} times and jitter {1} times", shape.forkIteration,
                       shape.jitterIteration);
    GenShape(start.XY(), end.XY());
    GenMesh(mesh);
}

void LightningProcedural::GenShape(Vector2 start, Vector2 end)
{
    nodes.clear();
    AddNewLine(start, end, settings.trunkWidth, 1, {0, 1});
    // A forking pass makes three segments of one, a jitter pass two. At the limits that is 3^5 =
    // 243 segments after forking, and 243 * 1024 = 248832 after jittering.
    IterateNodes(std::min(settings.forkIteration, MaxForkIteration), &LightningProcedural::ProcessFork);
    IterateNodes(std::min(settings.jitterIteration, MaxJitterIteration), &LightningProcedural::ProcessJitter);
}

/// Calls `process` for each segment, `iteration` times. Lines added by one pass are first processed by the next.
void LightningProcedural::IterateNodes(int iteration, void (LightningProcedural::*process)(int))
{
    for (int pass = 0; pass < iteration; ++pass) {
        const int count = static_cast<int>(nodes.size());
        for (int line = 0; line < count; ++line) {
            if (!nodes[line].root) continue;
            // The exchange steps on to the old next node before `process` runs, so a node inserted
            // now isn't split again in the same pass. Indices stay good when the vector grows;
            // references wouldn't.
            for (int segment = line; nodes[segment].next != -1;) (this->*process)(std::exchange(segment, nodes[segment].next));
        }
    }
}

void LightningProcedural::ProcessFork(int segment)
{
    const Node joint =
        InsertNode(segment, Random::Range(settings.forkPosition.x, settings.forkPosition.y), settings.forkJitterRange);
    // The fork sets out from the new joint towards the end of the split segment. `joint` is a
    // copy, so it outlives the growth of the vector in AddNewLine.
    const Vector2 tip = Fork(joint.point, nodes[joint.next].point);
    AddNewLine(joint.point, tip, {joint.width * settings.forkWidth, 0}, joint.alpha * settings.forkColorReduction,
               {joint.growth, 1});
}

void LightningProcedural::ProcessJitter(int segment)
{
    InsertNode(segment, 0.5f, settings.jitterRange);
}

Vector2 LightningProcedural::Fork(Vector2 a, Vector2 b) const
{
    // One draw to a statement keeps the order fixed, on which the shape for a seed depends. The
    // angle is a slope, not degrees: 0.5 leads about 27 degrees away from the segment.
    const float angle = Random::Range(settings.forkAngle.x, settings.forkAngle.y);
    const float sign = Random::Value() > 0.5f ? -1 : 1;
    const float length = Random::Range(0.2f, settings.forkLength);
    return a + (b + Perpendicular(a, b) * angle * sign - a) * length;
}

void LightningProcedural::AddNewLine(Vector2 start, Vector2 end, Vector2 width, float alpha, Vector2 growth)
{
    nodes.push_back({start, width.x, alpha, growth.x, true, static_cast<int>(nodes.size()) + 1});
    nodes.push_back({end, width.y, alpha, growth.y});
}

LightningProcedural::Node LightningProcedural::InsertNode(int segment, float pos, float jitterRange)
{
    // Copies, because push_back may move the nodes. The new node goes behind `start`, so a root
    // remains the first of its line.
    const Node start = nodes[segment], end = nodes[start.next];
    nodes[segment].next = static_cast<int>(nodes.size());
    nodes.push_back({.point = Jitter(start.point, end.point, jitterRange, pos),
                     .width = Mathx::LerpUnclamped(start.width, end.width, pos),
                     .alpha = start.alpha,
                     .growth = Mathx::LerpUnclamped(start.growth, end.growth, pos),
                     .next = start.next});
    return nodes.back();
}

void LightningProcedural::GenMesh(Mesh& mesh)
{
    vertices.clear();
    normals.clear();
    colors.clear();
    indices.clear();
    for (const Node& node : nodes) {
        if (node.root) GenStrip(node);
    }
    mesh.Clear();
    mesh.SetVertices(vertices);
    mesh.SetColors(colors);
    mesh.SetNormals(normals);
    mesh.SetTriangles(indices);
    mesh.RecalculateBounds();
}

void LightningProcedural::GenStrip(const Node& root)
{
    const Node* node = &nodes[root.next];
    Vector2 before = (root.point - node->point).Normalized();
    AddVertices(root, before, root.width);
    for (; node->next != -1; node = &nodes[node->next]) {
        const Vector2 after = (node->point - nodes[node->next].point).Normalized(), dir = (before + after).Normalized();
        // `dir` halves the bend. A straight line has a dot product of 1 and keeps its width; a
        // right angle has about 0.71 and gets 1.29 times as much.
        AddQuad(*node, dir, node->width * (2 - Vector2::Dot(before, dir)));  // wider at a bend
        before = after;
    }
    AddQuad(*node, before, node->width);
}

void LightningProcedural::AddVertices(const Node& node, Vector2 dir, float width)
{
    for (const bool isSecondSide : {false, true}) {
        // Both vertices lie on the line itself; opposite normals tell the two sides apart.
        vertices.push_back(node.point.WithZ());
        normals.push_back((isSecondSide ? -dir : dir).WithZ(width));
        colors.emplace_back(isSecondSide ? 1 : 0, node.alpha, node.growth, 1);
    }
}

/// Joins the node to the last two vertices.
void LightningProcedural::AddQuad(const Node& node, Vector2 dir, float width)
{
    const int first = static_cast<int>(vertices.size()) - 2;
    AddVertices(node, dir, width);
    // 0 and 1 are the pair before, 2 and 3 the new one. Both triangles turn the same way round.
    for (const int corner : {0, 1, 2, 1, 3, 2}) indices.push_back(first + corner);
}

}
