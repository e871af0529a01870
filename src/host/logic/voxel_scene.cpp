/*
 * Turns shapes into a grid of columns, each a list of runs. Rows are built from the fixed shapes
 * and the terrains when one of their columns is first read; columns near boxes are kept apart, as
 * finished copies that go before the row's own. A changed terrain throws all of it away, while a
 * changed box renews only the columns around it. As reading may fill a row even in a const scene,
 * threads that share one need a lock of their own.
 */
#include "host/logic/voxel_scene.h"

namespace host
{

namespace
{

using Runs = std::vector<ColumnSpan>;

/// Puts a run into a column; what was in its room gives way.
void Insert(Runs& column, ColumnSpan run)
{
    // Empty runs would break the order of the column, and water with no depth left ends here.
    if (run.minLayer >= run.maxLayer) return;
    for (size_t i = 0; i < column.size(); ++i) {
        // A copy, as the insertion below may move the elements.
        const ColumnSpan old = column[i];
        if (old.maxLayer <= run.minLayer || old.minLayer >= run.maxLayer) continue;
        // Cuts the old run down to what is below the new one. With 40 to 60 put into 0 to 100, 0
        // to 40 stays here and 60 to 100 becomes a run of its own, which `++i` then skips. An old
        // run with nothing left below ends up empty and is erased after the loop.
        column[i].maxLayer = std::max(old.minLayer, run.minLayer);
        if (old.maxLayer > run.maxLayer) column.insert(column.begin() + ++i, {run.maxLayer, old.maxLayer, old.customData});
    }
    std::erase_if(column, [](const ColumnSpan& old) { return old.minLayer >= old.maxLayer; });
    // Keeps the runs sorted from low to high, which the lookups depend on.
    const auto after =
        std::find_if(column.begin(), column.end(), [&](const ColumnSpan& old) { return old.minLayer > run.minLayer; });
    column.insert(after, run);
}

/// Fills a column with water up to a surface, down to what lies below it.
void Flood(Runs& column, ColumnSpan water)
{
    uint16_t floor = 0;
    for (const ColumnSpan& old : column) {
        // Water that rises no higher doesn't count as a floor: the new water takes its place where
        // they overlap.
        const bool joins = old.IsOn(VoxelLayers::Water) && old.maxLayer <= water.maxLayer;
        if (!joins && old.minLayer < water.maxLayer) floor = std::max(floor, old.maxLayer);
    }
    // Water from 200 to 500 over ground that ends at 120 becomes 120 to 500. If something that
    // begins below the surface reaches up to 600, the run turns out empty and isn't put in. With
    // nothing below, it keeps its own bottom.
    if (floor > 0) water.minLayer = floor;
    Insert(column, water);
}

// Puts one shape into a column if it covers that column's middle. Later shapes displace earlier
// ones, so the order of the calls matters.
void Add(Runs& column, const VoxelShape& shape, int x, int z)
{
    auto run = shape.AtColumn(x, z);
    if (!run) return;
    // Goes from the top down, so that each joined run can reach the next. Ground from 80 to 150
    // over a run from 0 to 100 becomes one run from 0 to 150.
    for (size_t i = column.size(); shape.isGround && i-- > 0;) {  // it is one with what it stands on
        if (column[i].IsOn(VoxelLayers::Ground) && column[i].maxLayer >= run->minLayer)
            run->minLayer = std::min(run->minLayer, column[i].minLayer);
    }
    if (run->IsOn(VoxelLayers::Water))
        Flood(column, *run);
    else
        Insert(column, *run);
}

/// Fills a column with a registered terrain in place of the ground. What was dug fills with water.
void AddShaped(Runs& column, const VoxelShape& terrain, const std::vector<const VoxelShape*>& shapes, int x, int z)
{
    // The caller must have checked that the terrain covers this column, else there is no value to
    // read.
    const int top = terrain.AtColumn(x, z)->maxLayer;
    for (const VoxelShape* shape : shapes) {  // an island may be one box
        // A shape at least as large as the terrain that begins below its top is taken for the
        // ground under it and left out, even without `isGround`.
        const bool bearsAll = shape->width >= terrain.width && shape->depth >= terrain.depth && shape->bottom < top;
        if (shape->isWater() || !(shape->isGround || bearsAll)) Add(column, *shape, x, z);
    }
    Add(column, terrain, x, z);
    // Only now is the terrain's top in the column, so the water can reach down to it.
    for (const VoxelShape* shape : shapes) {
        if (shape->isWater()) Add(column, *shape, x, z);
    }
}

}

// Turns a place into the shape's own axes: 0.5 is the centre, and 0 to 1 lies within. Without a
// turn, 50 to the right of the centre of a width of 200 gives 0.75. The least thickness also keeps
// the divisors above 0.
Vector2 VoxelShape::ShareAt(float x, float z) const
{
    const float angle = degrees * Mathx::DegreesToRadians;
    const float dx = x - centreX, dz = z - centreZ;
    return {(dx * std::cos(angle) - dz * std::sin(angle)) / breadth() + 0.5f,
            (dx * std::sin(angle) + dz * std::cos(angle)) / std::max(depth, Thinnest) + 0.5f};
}

float VoxelShape::TopAt(float x, float z) const
{
    const int across = heightsAcross, along = static_cast<int>(heights.size()) / across;
    const Vector2 share = ShareAt(x, z);
    // Blends the four heights around the place. With two rows, 0 and 100, a share of 0.25 gives
    // 25.
    const float column = Mathx::Clamp01(share.x) * (across - 1), row = Mathx::Clamp01(share.y) * (along - 1);
    // The neighbour past the last row or column is the last one itself, which also lets a single
    // height work.
    const auto height = [&](int i, int j) { return heights[std::min(j, along - 1) * across + std::min(i, across - 1)]; };
    const int i = static_cast<int>(column), j = static_cast<int>(row);
    return Mathx::Lerp(Mathx::Lerp(height(i, j), height(i + 1, j), column - i),
                       Mathx::Lerp(height(i, j + 1), height(i + 1, j + 1), column - i), row - j);
}

std::optional<ColumnSpan> VoxelShape::AtColumn(int columnX, int columnZ) const
{
    const float x = (columnX + 0.5f) * VoxelScene::ColumnSize, z = (columnZ + 0.5f) * VoxelScene::ColumnSize;
    const Vector2 share = ShareAt(x, z);
    // The middle of the column decides. The upper edge is left out, so shapes side by side don't
    // both take a column. Written as a negation so that NaN fails too.
    if (!(share.x >= 0 && share.x < 1 && share.y >= 0 && share.y < 1)) return {};

    const auto layer = [](float y) {
        return static_cast<uint16_t>(std::clamp(Mathx::ToInt(std::round(y)), 0, VoxelScene::MostHeight - 1));
    };
    return ColumnSpan{layer(bottom), layer(TopAt(x, z)), customData};
}

VoxelScene::VoxelScene(Vector3 minimum, int columnsX, int columnsZ, std::vector<VoxelShape> shapes)
    : minimum(minimum), columnsX(columnsX), columnsZ(columnsZ), shapes(std::move(shapes))
{
    Refill();
}

void VoxelScene::Refill()
{
    rows.assign(static_cast<size_t>(columnsZ), {});
    // These are copies made over the old rows, so they must go before the boxes are laid on anew.
    covered.clear();
    for (const auto& [id, box] : boxes) Overlay(box);
}

void VoxelScene::Fill(Row& row, int z) const
{
    std::vector<const VoxelShape*> near;
    for (const VoxelShape& shape : shapes) {
        // `reach` is half the diagonal, so it holds for any turn.
        if (std::abs((z + 0.5f) * ColumnSize - shape.centreZ) <= shape.reach()) near.push_back(&shape);
    }
    // These point into `shapes`, which therefore must not move its elements while rows exist.
    std::ranges::copy_if(near, std::back_inserter(row.slopes), [](const VoxelShape* shape) { return shape->heights.size() > 1; });

    row.starts.reserve(static_cast<size_t>(columnsX) + 1);
    Runs column;
    for (int x = 0; x < columnsX; ++x) {
        column.clear();
        const VoxelShape* shaped = nullptr;
        for (const auto& [id, terrain] : terrains) {
            // No break: where terrains overlap, the one with the highest id wins.
            if (terrain.AtColumn(x, z)) shaped = &terrain;
        }
        if (shaped) {
            AddShaped(column, *shaped, near, x, z);
        } else {
            for (const VoxelShape* shape : near) Add(column, *shape, x, z);
        }
        row.starts.push_back(static_cast<uint32_t>(row.spans.size()));
        row.spans.insert(row.spans.end(), column.begin(), column.end());
    }
    // One more entry than there are columns, so each length is a difference: columns with 2, 0 and
    // 1 runs give 0, 2, 2, 3.
    row.starts.push_back(static_cast<uint32_t>(row.spans.size()));
}

/// Fills the columns anew where a box has come or gone.
void VoxelScene::Overlay(const VoxelShape& changed)
{
    const float reach = changed.reach();
    std::vector<const VoxelShape*> near;
    for (const auto& [id, box] : boxes) {
        // Boxes farther away can't share a column with the changed one. That one is itself among
        // them, unless it has just been removed.
        const float most = reach + box.reach() + ColumnSize;
        if (std::abs(box.centreX - changed.centreX) <= most && std::abs(box.centreZ - changed.centreZ) <= most)
            near.push_back(&box);
    }
    const auto column = [](float place, int count) { return std::clamp(Mathx::FloorToInt(place / ColumnSize), 0, count - 1); };
    for (int z = column(changed.centreZ - reach, columnsZ); z <= column(changed.centreZ + reach, columnsZ); ++z) {
        for (int x = column(changed.centreX - reach, columnsX); x <= column(changed.centreX + reach, columnsX); ++x) {
            // Must come before the column is read below: that read then gives the row's own runs,
            // without any box. If no box is near, the column stays that way.
            covered.erase(z * columnsX + x);
            if (near.empty()) continue;
            const auto runs = Column(x, z);
            Runs filled(runs.begin(), runs.end());
            for (const VoxelShape* box : near) Add(filled, *box, x, z);
            covered[z * columnsX + x] = std::move(filled);
        }
    }
}

std::span<const ColumnSpan> VoxelScene::Column(int x, int z) const
{
    if (!HasColumn(x, z)) return {};
    const int index = z * columnsX + x;
    if (!covered.empty()) {
        if (const auto it = covered.find(index); it != covered.end()) return it->second;
    }
    Row& row = rows[static_cast<size_t>(z)];
    // Empty `starts` mark a row that hasn't been filled; a filled one has at least the closing
    // entry.
    if (row.starts.empty()) Fill(row, z);
    const uint32_t start = row.starts[static_cast<size_t>(x)];
    return {row.spans.data() + start, row.starts[static_cast<size_t>(x) + 1] - start};
}

void VoxelScene::SetTerrain(int id, VoxelShape shape)
{
    terrains.insert_or_assign(id, std::move(shape));
    Refill();
}

void VoxelScene::SetBox(int id, VoxelShape shape)
{
    // Renews the columns at the old place, and makes way for `emplace`, which would keep an
    // existing box.
    RemoveBox(id);
    Overlay(boxes.emplace(id, std::move(shape)).first->second);
}

bool VoxelScene::RemoveBox(int id)
{
    // Out of the map before the columns are renewed, so it isn't added again, yet still alive to
    // tell where it was.
    const auto removed = boxes.extract(id);
    if (!removed) return false;
    Overlay(removed.mapped());
    return true;
}

// Counts the rows filled so far, so it grows with use; shapes and the columns with boxes aren't in
// it.
size_t VoxelScene::MemoryUsed() const
{
    size_t bytes = 0;
    for (const Row& row : rows) bytes += row.starts.size() * sizeof(uint32_t) + row.spans.size() * sizeof(ColumnSpan);
    return bytes;
}

}
