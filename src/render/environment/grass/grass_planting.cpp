#include "render/environment/grass/grass_planting.h"

#include "host/object/describe.h"
#include "host/render/mesh.h"
#include "render/environment/grass/grass_manager_data.h"

namespace Gazon
{

std::string GrassPlanting::Bake() const
{
    const Ref<GrassManagerData> data = New<GrassManagerData>();
    for (const Vector3 size : tuftSizes) {
        const Ref<Mesh> tuft = New<Mesh>();
        tuft->bounds = Bounds::Of({}, size);
        int index = 0;
        data->AddGrassRenderInfo({.lods = {{tuft}}}, index);
    }

    const Vector4 whiteInFullLight = Vector4::One * GrassRenderInfo::PackHalf2({1, 0.99f});
    for (const GrassPatch& patch : patches) {
        for (int row = 0; row < patch.rows; ++row) {
            for (int column = 0; column < patch.columns; ++column) {
                const Vector3 place = patch.corner + Vector3{column * patch.spacing, 0, row * patch.spacing};
                data->AddGrassInfo(Matrix4::Translate(place), patch.type, whiteInFullLight);
            }
        }
    }

    std::string file = data->Pack();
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
}

void GrassPlanting::Describe(TypeBuilder<GrassPlanting>& t)
{
    t.Name("Gazon.GrassPlanting");
    t.Saved("tuftSizes", &GrassPlanting::tuftSizes);
    t.Saved("patches", &GrassPlanting::patches);
}

static const Registered<GrassPatch, GrassPlanting> registered;

}
