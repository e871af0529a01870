/*
 * Finds a way through the open room of a voxel scene with an A* search over cubic cells. The
 * constructor queues the start cell, and `Advance` then takes the most promising cells from the
 * queue, a limited number per call, so a search can be spread over many calls. When it reaches the
 * goal's cell, `Finish` follows the predecessors back and keeps the corners in `way`. A search
 * that has ended with an empty `way` found none.
 */
#include "host/logic/space_search.h"

namespace host
{

namespace
{

constexpr int CellSize = 100;
constexpr float Haste = 2;  // prefers getting nearer to the shortest way: open room is large

/// The columns of a slope are steps, which stand out of it: a place on the slope may lie in one.
VoxelPoint OnStep(const VoxelScene& scene, VoxelPoint place, int layers)
{
    const ColumnSpan* const step = scene.Holding(place, layers);
    if (step && step->maxLayer - place.y <= VoxelScene::ClimbHeight) place.y = step->maxLayer;
    return place;
}

}

SpaceSearch::SpaceSearch(std::shared_ptr<const VoxelScene> scene, VoxelPoint from, VoxelPoint goal, bool ignoreWater,
                         int mostNodes)
    : scene(std::move(scene)), layers(ignoreWater ? VoxelLayers::Solid : VoxelLayers::Solid | VoxelLayers::Water), from(from),
      to(OnStep(*this->scene, goal, layers)), start(CellOf(from)), end(CellOf(to)), nodesLeft(mostNodes)
{
    const ColumnSpan* const body = this->scene->Holding(to, layers);
    const VoxelPoint corner = this->scene->farCorner();
    // A goal outside the scene or still inside a filled span can't be reached, so the search is
    // over before its first step.
    hasEnded = to.x >= corner.x || to.z >= corner.z || (body && to.y < body->maxLayer);
    Visit(start, start, 0);
}

bool SpaceSearch::Advance(int count)
{
    while (!hasEnded && count-- > 0) {
        // An empty queue means that all reachable cells were seen. The limit also counts queue
        // entries that are skipped below.
        if (open.empty() || nodesLeft-- <= 0) {
            hasEnded = true;
            break;
        }
        const Cell cell = open.top().cell;
        open.pop();
        Node& node = nodes.at(cell);
        // A cell is queued again whenever a cheaper way to it turns up; once it is done, its older
        // entries are passed over.
        if (std::exchange(node.isDone, true)) continue;
        searched.push_back(PointOf(cell));
        if (cell == end) {
            Finish();
            break;
        }
        const float cost = node.cost;
        for (int x = -1; x <= 1; ++x) {
            for (int y = -1; y <= 1; ++y) {
                for (int z = -1; z <= 1; ++z) {
                    if (!CanStep(cell, x, y, z)) continue;
                    Visit({cell.x + x, cell.y + y, cell.z + z}, cell, cost + std::sqrt(float(x * x + y * y + z * z)));
                }
            }
        }
    }
    return hasEnded;
}

void SpaceSearch::Visit(Cell cell, Cell before, float cost)
{
    const auto [it, isNew] = nodes.try_emplace(cell, Node{before, cost});
    if (!isNew) {
        if (it->second.isDone || it->second.cost <= cost) return;
        it->second = {before, cost};
    }
    const float rest = Vector3{float(end.x - cell.x), float(end.y - cell.y), float(end.z - cell.z)}.Length();
    // For a cell 3 across and 4 up from the end, reached at cost 5, the rank is 5 + 5 * 2 = 15.
    open.push({cost + rest * Haste, visits++, cell});
}

SpaceSearch::Cell SpaceSearch::CellOf(VoxelPoint point)
{
    return {point.x / CellSize, point.y / CellSize, point.z / CellSize};
}

VoxelPoint SpaceSearch::PointOf(Cell cell) const
{
    if (cell == start) return from;
    if (cell == end) return to;
    return {cell.x * CellSize + CellSize / 2, cell.y * CellSize + CellSize / 2, cell.z * CellSize + CellSize / 2};
}

bool SpaceSearch::IsFree(Cell cell)
{
    const auto [it, isNew] = isFree.try_emplace(cell, true);
    if (!isNew) return it->second;

    constexpr int Columns = CellSize / VoxelScene::ColumnSize;
    for (int i = 0; i < Columns * Columns; ++i) {
        const int x = cell.x * Columns + i % Columns, z = cell.z * Columns + i / Columns;
        if (!scene->HasColumn(x, z)) return it->second = false;
        for (const ColumnSpan& span : scene->Column(x, z)) {
            // Touching is not overlapping: cell 2 reaches from 200 to 300, so a span that ends at
            // 200 leaves it free.
            if (span.IsOn(layers) && span.minLayer < (cell.y + 1) * CellSize && span.maxLayer > cell.y * CellSize)
                return it->second = false;
        }
    }
    return true;
}

bool SpaceSearch::CanStep(Cell cell, int x, int y, int z)
{
    const Cell next{cell.x + x, cell.y + y, cell.z + z};
    if ((!x && !y && !z) || next.x < 0 || next.y < 0 || next.z < 0 || next.y >= VoxelScene::MostHeight / CellSize) return false;
    // The first and the last cell may be partly filled: there the line itself counts.
    if (cell == start || next == end)
        return (next == end || IsFree(next)) && scene->Fly(PointOf(cell), PointOf(next), layers).free;
    // No corner is cut: every cell between the two is free.
    const int axes = (x != 0) | (y != 0) << 1 | (z != 0) << 2;
    // Each bit of `i` stands for an axis. A step along x and z has `axes` 5, so 1, 4 and 5 are
    // tested, the last being the target itself.
    for (int i = 1; i <= axes; ++i) {
        if (i & ~axes) continue;
        if (!IsFree({cell.x + (i & 1 ? x : 0), cell.y + (i & 2 ? y : 0), cell.z + (i & 4 ? z : 0)})) return false;
    }
    return true;
}

void SpaceSearch::Finish()
{
    hasEnded = true;
    std::vector<VoxelPoint> points{to};
    for (Cell cell = end; cell != start; cell = nodes.at(cell).before) points.push_back(PointOf(nodes.at(cell).before));
    if (points.size() == 1) {  // start and end share a cell
        if (!scene->Fly(from, to, layers).free) return;
        points.push_back(from);
    }
    std::reverse(points.begin(), points.end());

    // Only the corners are needed.
    way.push_back(points.front());
    // A point is kept only when the straight line from the last corner to the point after it is
    // blocked.
    for (size_t i = 2; i < points.size(); ++i) {
        if (!scene->Fly(way.back(), points[i], layers).free) way.push_back(points[i - 1]);
    }
    way.push_back(points.back());
}

}
