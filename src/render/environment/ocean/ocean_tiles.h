#pragma once

#include "core/names.h"
#include "host/maths/values.h"

#include <array>
#include <optional>
#include <span>
#include <vector>

namespace FastOcean
{

/// How a scene lays out its sea. Pairs of numbers are x and z.
struct OceanLayout {
    float oceanScale = 3200;           // side of the square of low tiles
    float noHighOriOceanScale = 1600;  // side of the grid that shows while no low tile is known to be visible
    float lowTileSize = 100, highTileSize = 50;
    int lowLodBoundsMinSize = 4;   // side of the squares that are culled as one, in low tiles: 1, 2 or 4
    int highLodTileSizeCount = 3;  // side of the window of high tiles, in low tiles

    // A rectangle of the world without high tiles.
    bool noHighLod = false;
    Vector2 noHighLodCenterOffset{0, 350}, noHighLodScale{150, 800};

    // A box, such as a cabin, whose high tile is left out while the camera is inside.
    Vector3 noHighLodWorldPosition{19.44f, 11.2f, -80.22f}, noHighLodWorldPositionScale{14, 7.85f, 11};
};

/// What the kinds of tiled ocean do differently.
struct TileScheme {
    size_t highCapacity;
    float highBoxWidening, highBoxHeight;  // room for the waves when culling
    bool noZWriteSpansCamera;              // the tiles without depth lie between player and camera, not just around the player
    bool overflowShowsFallback;            // of the low tiles; else the rest is cut off
};

/// Chooses the tiles of a sea that a camera sees: low ones out to the horizon, and a window of high ones around the camera.
class OceanTiles
{
public:
    static constexpr size_t LowCapacity = 1022, NoZWriteCapacity = 4;

    explicit OceanTiles(const TileScheme& scheme) : scheme(scheme), high(scheme.highCapacity) {}

    // Sizes that give no tiles, or absurdly many, leave that part of the sea empty.
    void Build(const OceanLayout& layout, Vector3 origin);
    void PlaceWindow(const OceanLayout& layout, Vector3 origin, Vector3 camera, std::optional<Vector3> player);
    void Cull(const std::array<Plane, 6>& frustum, Vector3 camera);

    Vector4 highLodCenterRange() const { return {windowCenter.x, windowCenter.z, windowSize, windowSize}; }

    std::span<const Matrix4> lowTiles() const;
    std::span<const Matrix4> highTiles() const { return high.placed(); }
    std::span<const Matrix4> noZWriteTiles() const { return noZWrite.placed(); }  // those in front of the player

private:
    /// A rectangle of the ground plane, without its edges.
    struct RangeXZ {
        Vector2 min, max;

        static RangeXZ Around(Vector2 center, Vector2 size) { return {center - size / 2, center + size / 2}; }
        bool Contains(Vector3 p) const { return p.x > min.x && p.x < max.x && p.z > min.y && p.z < max.y; }
    };

    /// The nodes of a quad tree lie in one list, each followed by its subtree.
    struct Node {
        Bounds box;
        size_t next = 0;  // the first node behind the subtree
        int tile = -1;    // of a high leaf; leaves at one place share it
    };

    class TileList
    {
    public:
        explicit TileList(size_t capacity) : matrices(capacity, Matrix4::Identity) {}

        size_t count = 0;  // also of those beyond the capacity

        void Add(Vector3 center);
        std::span<const Matrix4> placed() const { return {matrices.data(), std::min(count, matrices.size())}; }

    private:
        std::vector<Matrix4> matrices;
    };

    void BuildFallback(float side, Vector3 origin);
    void AddLowNode(Vector3 center, float size, float leafSize);
    void AddHighNode(Vector3 center, float size);
    int HighTileAt(Vector3 center);
    void PlaceNoZWriteEdge(Vector3 player, Vector3 camera);
    template <class Visit>
    static void WalkVisibleLeaves(const std::vector<Node>& tree, const std::array<Plane, 6>& frustum, Visit visit);

    const TileScheme scheme;
    float lowTileSize = 0, highTileSize = 0;
    std::span<const Vector2> tilesOfLowLeaf;  // from its middle, in tiles
    std::vector<Node> lowTree, highTree;
    std::vector<Vector3> highTileCenters;
    std::vector<uint8_t> isHighTileListed;

    Vector3 windowCenter;
    float windowSize = 0;
    RangeXZ highLodEdge, noHighLodEdge, noHighLodWorldEdge, highLodNoZWriteEdge;
    Bounds cameraExclusion;

    std::vector<Matrix4> fallback;
    TileList low{LowCapacity}, high, noZWrite{NoZWriteCapacity};
};

}
