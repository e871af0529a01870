/*
 * Selects the tiles that make up a sea as one camera sees it. Build() lays out a quad tree of low
 * tiles and a fallback grid. PlaceWindow() puts a tree of high tiles around the camera and sets
 * the rectangles that steer the choice. Cull() then walks both trees against the frustum and fills
 * the three tile lists, which stay as they are until the next Cull() or Build(). Build() has to
 * come first, since PlaceWindow() does nothing while the low tile size is zero.
 */
#include "render/environment/ocean/ocean_tiles.h"

#include "host/render/camera.h"
#include "render/environment/helpers.h"

namespace FastOcean
{

static constexpr float MostPerSide = 128;  // tiles or leaves
// Low tiles lie this far below the high ones, so the two don't share a plane where they overlap.
static constexpr float LowTileSinking = 0.01f;
static constexpr Vector3 Quadrants[] = {{1, 0, 1}, {1, 0, -1}, {-1, 0, 1}, {-1, 0, -1}};

// Accepts up to 128 parts a side. Zero, negative and NaN sizes fail the comparisons and are
// refused, which also keeps the callers from dividing by zero. The ratio need not be whole.
static bool Divides(float side, float part)
{
    return part > 0 && side > 0 && side / part <= MostPerSide;
}

// A count other than 1, 2 or 4 gives an empty span: Cull() then adds no low tiles, and lowTiles()
// returns the fallback.
static std::span<const Vector2> TilesOfLeaf(int tilesPerSide)
{
    static constexpr Vector2 one[] = {{0, 0}};
    static constexpr Vector2 four[] = {{0.5f, 0.5f}, {-0.5f, 0.5f}, {0.5f, -0.5f}, {-0.5f, -0.5f}};
    static constexpr Vector2 sixteen[] = {{1.5f, 1.5f}, {-1.5f, 1.5f}, {1.5f, -1.5f}, {-1.5f, -1.5f},  //
                                          {0.5f, 0.5f}, {-0.5f, 0.5f}, {0.5f, -0.5f}, {-0.5f, -0.5f},  //
                                          {1.5f, 0.5f}, {-1.5f, 0.5f}, {1.5f, -0.5f}, {-1.5f, -0.5f},  //
                                          {0.5f, 1.5f}, {-0.5f, 1.5f}, {0.5f, -1.5f}, {-0.5f, -1.5f}};
    switch (tilesPerSide) {
        case 1: return one;
        case 2: return four;
        case 4: return sixteen;
        default: return {};
    }
}

void OceanTiles::TileList::Add(Vector3 center)
{
    if (count < matrices.size()) {
        // Writing the translation is enough, as the constructor filled the list with identity
        // matrices.
        Matrix4& matrix = matrices[count];
        matrix(0, 3) = center.x, matrix(1, 3) = center.y, matrix(2, 3) = center.z;
    }
    // Counts on past the capacity, which is how lowTiles() notices an overflow.
    ++count;
}

void OceanTiles::Build(const OceanLayout& layout, Vector3 origin)
{
    lowTileSize = layout.lowTileSize;
    tilesOfLowLeaf = TilesOfLeaf(layout.lowLodBoundsMinSize);
    low.count = high.count = noZWrite.count = 0;
    BuildFallback(layout.noHighOriOceanScale, origin);

    const float leafSize = lowTileSize * static_cast<float>(layout.lowLodBoundsMinSize);
    lowTree.clear();
    // With the default layout a leaf is 100 * 4 = 400 wide, so the tree splits 3200 into 1600, 800
    // and 400. That makes 64 leaves of 16 tiles, 1024 in all, two more than LowCapacity.
    if (Divides(layout.oceanScale, leafSize)) AddLowNode(origin, layout.oceanScale, leafSize);
}

void OceanTiles::BuildFallback(float side, Vector3 origin)
{
    fallback.clear();
    const int rows = Divides(side, lowTileSize) ? Mathx::ToInt(side / lowTileSize) : 0;
    // The center of the corner tile: a side of 1600 with tiles of 100 gives 16 rows, with centers
    // from -750 to 750 around the origin.
    const Vector3 first = origin + Vector3{1, 0, 1} * ((lowTileSize - side) / 2);
    for (int z = 0; z < rows; ++z) {
        for (int x = 0; x < rows; ++x)
            fallback.push_back(Matrix4::Translate(first + Vector3{x * lowTileSize, 0, z * lowTileSize}));
    }
}

void OceanTiles::AddLowNode(Vector3 center, float size, float leafSize)
{
    // An index instead of a reference, because the recursion appends to the list and may move its
    // nodes.
    const size_t node = lowTree.size();
    lowTree.push_back({Bounds::Of(center, {size, 1, size})});
    if (size > leafSize) {
        for (const Vector3 quadrant : Quadrants) AddLowNode(center + quadrant * (size / 4), size / 2, leafSize);
    }
    lowTree[node].next = lowTree.size();
}

// With the defaults, the window of 300 splits into squares of 150, each three tiles of 50 wide.
// Such a square splits into four of 100, whose centers lie 25 from its middle on each axis, and
// those split into single tiles. The result is 64 leaves for 36 places, which is why leaves at one
// place share a tile number.
void OceanTiles::AddHighNode(Vector3 center, float size)
{
    const size_t node = highTree.size();
    const float width = size * scheme.highBoxWidening;
    highTree.push_back({Bounds::Of(center, {width, scheme.highBoxHeight, width})});
    if (size <= highTileSize) {
        highTree[node].tile = HighTileAt(center);
    } else {
        // Three tiles a side don't halve: four overlapping squares of two cover them.
        const float part = size == 3 * highTileSize ? 2 * highTileSize : size / 2;
        for (const Vector3 quadrant : Quadrants) AddHighNode(center + quadrant * ((size - part) / 2), part);
    }
    highTree[node].next = highTree.size();
}

int OceanTiles::HighTileAt(Vector3 center)
{
    // Different paths down the tree can reach one center with slightly different rounding, so
    // centers within a hundredth of a tile count as equal.
    const float rounding = highTileSize / 100;
    const auto known = std::find_if(highTileCenters.rbegin(), highTileCenters.rend(),
                                    [&](Vector3 other) { return (other - center).SquaredLength() < rounding * rounding; });
    // The distance to rend() is the index from the front plus one.
    if (known != highTileCenters.rend()) return static_cast<int>(highTileCenters.rend() - known) - 1;
    highTileCenters.push_back(center);
    return static_cast<int>(highTileCenters.size()) - 1;
}

void OceanTiles::PlaceWindow(const OceanLayout& layout, Vector3 origin, Vector3 camera, std::optional<Vector3> player)
{
    const float size = lowTileSize * static_cast<float>(layout.highLodTileSizeCount);
    if (!(lowTileSize > 0) || !Divides(size, layout.highTileSize)) return;

    // Snaps an offset to the middle of its low tile: with tiles of 100, 130 becomes 150 and -130
    // becomes -150. The window therefore moves by whole low tiles. An odd count such as 3 puts its
    // edges on tile borders, here at 0 and 300.
    const auto tileMiddle = [&](float offset) {
        return Mathx::Sign(offset) * lowTileSize * (std::floor(std::abs(offset) / lowTileSize) + 0.5f);
    };
    const Vector3 center = origin + Vector3{tileMiddle(camera.x - origin.x), 0, tileMiddle(camera.z - origin.z)};
    // The tree is rebuilt only when the window moves or changes size. The edges further down are
    // set on each call, as they also depend on other fields of the layout.
    if (center != windowCenter || size != windowSize || layout.highTileSize != highTileSize) {
        windowCenter = center, windowSize = size, highTileSize = layout.highTileSize;
        highTree.clear();
        highTileCenters.clear();
        AddHighNode(center, size);
    }

    highLodEdge = RangeXZ::Around(center.XZ(), {size, size});
    noHighLodEdge = layout.noHighLod ? RangeXZ::Around(layout.noHighLodCenterOffset, layout.noHighLodScale) : RangeXZ();
    cameraExclusion = Bounds::Of(layout.noHighLodWorldPosition, layout.noHighLodWorldPositionScale);
    noHighLodWorldEdge = RangeXZ::Around(layout.noHighLodWorldPosition.XZ(), {highTileSize, highTileSize});
    // Without a player the previous range stays in force.
    if (player) PlaceNoZWriteEdge(*player, camera);
}

void OceanTiles::PlaceNoZWriteEdge(Vector3 player, Vector3 camera)
{
    const Vector3 low = Vector3::Min(player, camera), high = Vector3::Max(player, camera);
    const Vector3 apart = high - low;
    // Either range has to stay narrower than two tiles, so that it holds at most two centers per
    // axis and four tiles in all, the size of NoZWriteCapacity. With tiles of 50, a near camera is
    // less than 48 away on each axis, so the range stays below 48 + 2 * 26 = 100. The other range
    // is 54 wide.
    const bool isCameraFar = std::max({apart.x, apart.y, apart.z}) >= highTileSize - 2;
    if (scheme.noZWriteSpansCamera && !isCameraFar) {
        const Vector2 margin = Vector2::One * (highTileSize / 2 + 1);
        highLodNoZWriteEdge = {low.XZ() - margin, high.XZ() + margin};
    } else {
        highLodNoZWriteEdge = RangeXZ::Around(player.XZ(), Vector2::One * (highTileSize + 4));
    }
}

template <class Visit>
void OceanTiles::WalkVisibleLeaves(const std::vector<Node>& tree, const std::array<Plane, 6>& frustum, Visit visit)
{
    for (size_t at = 0; at < tree.size();) {
        // After the increment, at points to the first child if there is one. A node whose next
        // equals it is therefore a leaf, and an unseen node jumps over its subtree. In the default
        // low tree, an unseen square of 1600 skips its 4 + 16 descendants.
        const Node& node = tree[at++];
        if (!Camera::Sees(frustum, node.box))
            at = node.next;
        else if (node.next == at)
            visit(node);
    }
}

void OceanTiles::Cull(const std::array<Plane, 6>& frustum, Vector3 camera)
{
    low.count = high.count = noZWrite.count = 0;
    const bool isCameraExcluded = Draxen::IsStrictlyInside(camera, cameraExclusion);
    const Vector2 half = Vector2::One * (lowTileSize / 2);
    RangeXZ coarse;  // where far tiles stay, as there are no near ones
    // Growing by half a low tile catches the low tiles that overlap the rectangle only in part: x
    // from -75 to 75 becomes -125 to 125 with the defaults. The test keeps an empty rectangle from
    // growing into a real one.
    if (noHighLodEdge.min != noHighLodEdge.max) coarse = {noHighLodEdge.min - half, noHighLodEdge.max + half};
    WalkVisibleLeaves(lowTree, frustum, [&](const Node& leaf) {
        for (const Vector2 offset : tilesOfLowLeaf) {
            const Vector3 center = leaf.box.center + Vector3{offset.x * lowTileSize, -LowTileSinking, offset.y * lowTileSize};
            const bool isInCabin = isCameraExcluded && RangeXZ::Around(center.XZ(), half * 2).Contains(cameraExclusion.center);
            // Inside the window low tiles stay out, because high tiles cover it, except where the
            // coarse rectangle removes those. Even there, the low tile around the center of the
            // excluded box stays out while the camera is in that box.
            if (!highLodEdge.Contains(center) || (coarse.Contains(center) && !isInCabin)) low.Add(center);
        }
    });

    isHighTileListed.assign(highTileCenters.size(), false);
    WalkVisibleLeaves(highTree, frustum, [&](const Node& leaf) {
        const Vector3 center = leaf.box.center;
        // The first visible leaf claims the tile. Otherwise the middle tile of a square three
        // tiles wide would be listed up to four times.
        if (std::exchange(isHighTileListed[leaf.tile], true)) return;
        if (noHighLodEdge.Contains(center) || (isCameraExcluded && noHighLodWorldEdge.Contains(center))) return;
        (highLodNoZWriteEdge.Contains(center) ? noZWrite : high).Add(center);
    });
}

std::span<const Matrix4> OceanTiles::lowTiles() const
{
    // Build() zeroes the count, so the grid shows until the first Cull() that finds a low tile. On
    // an overflow the scheme decides between the whole grid and a list cut off at the capacity.
    if (low.count == 0 || (scheme.overflowShowsFallback && low.count > LowCapacity)) return fallback;
    return low.placed();
}

}
