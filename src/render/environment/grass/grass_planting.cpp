/*
 * Bakes planted patches into the bytes of a grass file. Bake fills a temporary GrassManagerData
 * with one type for each tuft size and one tuft for each cell that a patch has, then lets Pack
 * build the tree. The random offsets are seeded from the cell and the patch's corner, so the same
 * planting gives the same places.
 */
#include "render/environment/grass/grass_planting.h"

#include "host/object/describe.h"
#include "host/render/mesh.h"
#include "render/environment/grass/grass_manager_data.h"

namespace Gazon
{

bool GrassPatch::Has(int column, int row) const
{
    // Maps the middle of a cell to between -1 and 1. In a round patch of 4 by 4, cell (0, 0) lies
    // at (-0.75, -0.75), about 1.06 from the middle, and is left out; (1, 1) at about 0.35 stays.
    const auto aside = [](int place, int count) {
        return (static_cast<float>(place) + 0.5f) / static_cast<float>(count) * 2 - 1;
    };
    return !isRound || Vector2{aside(column, columns), aside(row, rows)}.Length() < 1;
}

/// Where a tuft of a patch stands. The same one is the same in each bake.
static Matrix4 PlaceOf(const GrassPatch& patch, float height, int column, int row)
{
    // Unsigned, so that the products may wrap around.
    uint32_t seed = static_cast<uint32_t>(column) * 73856093u ^ static_cast<uint32_t>(row) * 19349663u ^
                    static_cast<uint32_t>(Mathx::ToInt(patch.corner.x * 8 + patch.corner.z * 512)) * 83492791u;
    const auto some = [&] {  // from -1 to 1
        seed = seed * 1664525u + 1013904223u;
        // The upper 24 bits divided by 2^23 give 0 to just under 2, hence -1 to just under 1.
        return static_cast<float>(seed >> 8) / (1 << 23) - 1;
    };
    // Every call of `some` moves the seed on, so changing the order of the draws would move the
    // grass.
    const float aside = patch.wildness * patch.spacing / 2, size = 1 + patch.wildness * some() / 3;
    // A tuft 3 high at size 2/3 is lowered by 0.5: its half height shrinks from 1.5 to 1, and its
    // foot stays at -1.5.
    const Vector3 inLine{column * patch.spacing, (size - 1) * height / 2, row * patch.spacing};  // its foot stays on the ground
    const Vector3 place = patch.corner + inLine + Vector3{aside * some(), 0, aside * some()};
    return Matrix4::Placement(place, Quaternion::Euler(0, patch.wildness * 180 * some(), 0), Vector3::One * size);
}

std::string GrassPlanting::Bake() const
{
    const Ref<GrassManagerData> data = New<GrassManagerData>();
    for (const Vector3 size : tuftSizes) {
        const Ref<Mesh> tuft = New<Mesh>();
        tuft->bounds = Bounds::Of({}, size);
        int index = 0;
        // Each mesh is new, so no two types are merged and a type's index equals that of its size.
        data->AddGrassRenderInfo({.lods = {{tuft}}}, index);
    }

    const Vector4 whiteInFullLight = Vector4::One * GrassRenderInfo::PackHalf2({1, 0.99f});
    for (const GrassPatch& patch : patches) {
        for (int row = 0; row < patch.rows; ++row) {
            for (int column = 0; column < patch.columns; ++column) {
                if (!patch.Has(column, row)) continue;
                const float height = tuftSizes.at(static_cast<size_t>(patch.type)).y;
                data->AddGrassInfo(PlaceOf(patch, height, column, row), patch.type, whiteInFullLight);
            }
        }
    }

    std::string file = data->Pack();
    // The meshes give the tufts their bounds while the tree is built, so they go only after Pack.
    for (const GrassRenderInfo& type : data->grassRenderInfos) DestroyNow(type.lods[0].mesh.Get());
    DestroyNow(data.Get());
    return file;
}

void GrassPatch::Describe(TypeBuilder<GrassPatch>& t)
{
    t.Name("Gazon.GrassPatch");
    t.Saved("type", &GrassPatch::type);
    t.Saved("corner", &GrassPatch::corner);
    t.Saved("columns", &GrassPatch::columns);
    t.Saved("rows", &GrassPatch::rows);
    t.Saved("spacing", &GrassPatch::spacing);
    t.Saved("wildness", &GrassPatch::wildness);
    t.Saved("isRound", &GrassPatch::isRound);
}

void GrassPlanting::Describe(TypeBuilder<GrassPlanting>& t)
{
    t.Name("Gazon.GrassPlanting");
    t.Saved("tuftSizes", &GrassPlanting::tuftSizes);
    t.Saved("patches", &GrassPlanting::patches);
}

static const Registered<GrassPatch, GrassPlanting> registered;

}
