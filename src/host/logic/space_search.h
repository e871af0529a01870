#pragma once

#include "host/logic/voxel_scene.h"

#include <memory>
#include <queue>

namespace host
{

/// Looks for a way through the room of a scene, in steps of one world unit.
class SpaceSearch
{
public:
    SpaceSearch(std::shared_ptr<const VoxelScene> scene, VoxelPoint from, VoxelPoint goal, bool ignoreWater, int mostNodes);

    /// Visits that many nodes more. True when it has ended.
    bool Advance(int nodes);

    bool hasEnded = false;
    std::vector<VoxelPoint> way;       // from start to end; empty when there is none
    std::vector<VoxelPoint> searched;  // every node visited

private:
    struct Cell {
        int x, y, z;
        bool operator==(const Cell&) const = default;
    };
    struct CellHash {
        size_t operator()(Cell cell) const
        {
            return (size_t(cell.x) * 73856093) ^ (size_t(cell.y) * 19349663) ^ (size_t(cell.z) * 83492791);
        }
    };
    struct Node {
        Cell before;
        float cost;
        bool isDone = false;
    };
    struct Open {
        float total;
        uint32_t order;  // the later one of equals first, so that runs repeat
        Cell cell;
        bool operator<(const Open& other) const { return total != other.total ? total > other.total : order < other.order; }
    };

    static Cell CellOf(VoxelPoint point);
    VoxelPoint PointOf(Cell cell) const;
    bool IsFree(Cell cell);
    bool CanStep(Cell from, int x, int y, int z);
    void Visit(Cell cell, Cell before, float cost);
    void Finish();

    std::shared_ptr<const VoxelScene> scene;
    int layers;
    VoxelPoint from, to;
    Cell start, end;
    int nodesLeft;
    uint32_t visits = 0;
    std::unordered_map<Cell, Node, CellHash> nodes;
    std::unordered_map<Cell, bool, CellHash> isFree;
    std::priority_queue<Open> open;
};

}
