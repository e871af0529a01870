#pragma once

#include "host/maths/values.h"

#include <map>
#include <optional>
#include <span>
#include <unordered_map>
#include <vector>

namespace host
{

/// A place in a scene: hundredths of a world unit from its minimum corner.
struct VoxelPoint {
    int32_t x = 0, y = 0, z = 0;
    bool operator==(const VoxelPoint&) const = default;
};

/// A run of one column from its lowest height to its top surface, as the client reads it.
struct ColumnSpan {
    uint16_t minLayer = 0, maxLayer = 0;
    int32_t customData = 0;

    int layer() const { return customData & 7; }
    bool IsOn(int layers) const { return layers >> layer() & 1; }
};

/// Sets of layers, a bit for each.
namespace VoxelLayers
{
constexpr int Default = 1 << 0, Ground = 1 << 1, Water = 1 << 3 | 1 << 4 | 1 << 5, AirWall = 1 << 6;
constexpr int Solid = Default | Ground | AirWall;
constexpr int Standing = Default | Ground | Water;
}

/// A body to fill columns with: a rectangle, turned about its centre, with a flat bottom and a grid of heights on top.
/// One height makes a box, two a ramp. Water reaches down to what lies below it.
struct VoxelShape {
    float centreX = 0, centreZ = 0, width = 0, depth = 0, degrees = 0;
    float bottom = 0;
    std::vector<float> heights;  // rows from low to high z
    int heightsAcross = 1;
    int32_t customData = 0;
    bool isGround = false;  // gives way to a registered terrain

    static constexpr float Thinnest = 65;  // more than a column: people would reach through a wall between two

    std::optional<ColumnSpan> AtColumn(int columnX, int columnZ) const;
    float TopAt(float x, float z) const;  // beside it that of its edge
    /// A turned post could stand between four columns.
    float breadth() const { return std::max(width, depth < 71 && std::fmod(degrees, 90.0f) != 0 ? 71 : Thinnest); }
    bool isWater() const { return ColumnSpan{.customData = customData}.IsOn(VoxelLayers::Water); }
    float reach() const { return std::hypot(breadth(), std::max(depth, Thinnest)) / 2; }

private:
    Vector2 ShareAt(float x, float z) const;  // of its breadth and depth
};

/// How a straight line or a walk through a scene ended.
struct VoxelTrace {
    bool free = true;
    VoxelPoint last;    // the end, or the last free point
    VoxelPoint point;   // the end, or the first point of what was hit
    VoxelPoint normal;  // of what was hit, of any length
    ColumnSpan span;    // what was hit
};

/// The room of one scene: a grid of columns, each a run after the other from low to high.
class VoxelScene
{
public:
    static constexpr int ColumnSize = 50, MostHeight = 65535, MostRegions = 1024;
    static constexpr int ClimbHeight = 50, BodyHeight = 180;

    VoxelScene(Vector3 minimum, int columnsX, int columnsZ, std::vector<VoxelShape> shapes);

    const Vector3 minimum;
    VoxelPoint farCorner() const { return {columnsX * ColumnSize, MostHeight, columnsZ * ColumnSize}; }
    size_t MemoryUsed() const;

    bool HasColumn(int x, int z) const { return x >= 0 && x < columnsX && z >= 0 && z < columnsZ; }
    std::span<const ColumnSpan> Column(int x, int z) const;  // empty outside
    std::span<const ColumnSpan> ColumnAt(VoxelPoint point) const;
    void SetTerrain(int id, VoxelShape shape);
    void SetBox(int id, VoxelShape shape);
    bool RemoveBox(int id);

    /// The highest run that begins at or below the point: what one stands on, or in.
    const ColumnSpan* Below(VoxelPoint point, int layers = VoxelLayers::Standing) const;
    /// How high one really stands in a column whose top the point is on: a slope rises evenly, in columns by steps.
    int SurfaceAt(VoxelPoint point) const;
    /// The run that holds the point, its surface included.
    const ColumnSpan* Holding(VoxelPoint point, int layers) const;
    /// The water nearest to the point in its column.
    const ColumnSpan* WaterNear(VoxelPoint point, int tolerance) const;
    /// The lowest solid underside above the point.
    int Ceiling(VoxelPoint point) const;
    /// The runs below the point's height along the border of a square, from (-range, 0) towards -z, +x, +z and -x.
    void Around(VoxelPoint point, int range, ColumnSpan* out) const;
    /// Whoever stands in a wall, which its columns make thicker, leaves it where free ground is nearest.
    VoxelPoint OutOfWall(VoxelPoint point) const;
    /// The nearest place with free room below and above it.
    std::optional<VoxelPoint> FindRoom(VoxelPoint centre, int below, int above, bool ignoreWater) const;

    VoxelTrace Raycast(VoxelPoint from, VoxelPoint to, int layers) const;
    /// On the ground, up steps and down any drop. A walker in the air keeps the height.
    VoxelTrace Walk(VoxelPoint from, int toX, int toZ, int climb = ClimbHeight, int height = BodyHeight,
                    int layers = VoxelLayers::Solid | VoxelLayers::Water) const;
    /// A flight that starts in water isn't stopped by it.
    VoxelTrace Fly(VoxelPoint from, VoxelPoint to, int layers = VoxelLayers::Solid | VoxelLayers::Water) const;
    /// A dive that starts in water stays below its surface.
    VoxelTrace Dive(VoxelPoint from, VoxelPoint to) const;

private:
    using Runs = std::vector<ColumnSpan>;

    struct Row {
        std::vector<uint32_t> starts;  // of each column in `spans`, and the end of the last
        Runs spans;
        std::vector<const VoxelShape*> slopes;  // the shapes in it that aren't flat
    };

    void Refill();
    void Fill(Row& row, int z) const;
    void Overlay(const VoxelShape& changed);
    VoxelPoint SlopeAt(int x, int z, int top) const;

    int columnsX, columnsZ;
    std::vector<VoxelShape> shapes;
    std::map<int, VoxelShape> terrains, boxes;
    mutable std::vector<Row> rows;          // each is filled at its first use: a large scene would take seconds
    std::unordered_map<int, Runs> covered;  // the columns with boxes
};

}
