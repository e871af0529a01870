/*
 * Supplies the materials for painting and preview, fills in their shader properties, and keeps one
 * preview object with a grid mesh. Areas and frames are in the terrain's space along x and z, and
 * SetMapping turns them into the scales and offsets that the paint shader uses for brush and mask.
 * DrawBrushPreview builds the mesh when its size changes, creates the object on first use and then
 * updates both on every call. Materials, mesh and object are static and thus shared by all callers
 * until ReleasePaintResources.
 */
#include "activities/home/terrain/paint_utility.h"

#include "activities/home/terrain/home_terrain_const.h"
#include "core/game_log.h"
#include "host/object/hide_flags.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/game_object.h"
#include "host/terrain/paint_context.h"
#include "host/terrain/terrain.h"
#include "render/owned_resources.h"
#include "render/property_id.h"
#include "render/utility/texture_baking.h"

namespace Draxen::Home::TerrainEdit
{

using GraphicUtility::MakeOnce;

namespace
{

constexpr float PREVIEW_LIFT = 0.1f;  // above the ground

/// For the shader: a place of the picture is offset.xy + u * scales.xy + v * scales.zw, where (u, v) runs over `area`.
void SetMapping(Material& material, PropertyId scales, PropertyId offset, const BrushTransform& frame, const Rect& area)
{
    // For an unrotated brush of side 10 at origin 20 and an area that starts at 15 and is 20 wide,
    // the scale is 20 / 10 = 2 and the offset (15 - 20) / 10 = -0.5. A quarter into the area is
    // then 0, the brush's edge.
    const Vector2 across = frame.UvOfStep({area.width, 0}), up = frame.UvOfStep({0, area.height});
    const Vector2 corner = frame.UvOf(area.position());
    material.SetVector(scales, {across.x, across.y, up.x, up.y});
    material.SetVector(offset, {corner.x, corner.y, 0, 0});
}

// Serves as the key of the cached mesh: equal parameters mean that the grid can be used again.
Vector4 MeshParams(int width, int height, Vector2 unitSize)
{
    return {static_cast<float>(width), static_cast<float>(height), unitSize.x, unitSize.y};
}

void SetPreviewProperties(Material& material, const PaintContext& context, RenderTexture& heights, const BrushTransform& frame)
{
    const Vector2 pixel = context.pixelSize;
    // The place of the first sample itself, without the half pixel that
    // CalculatePaintContextParams takes off, because the mesh has its vertices on the samples.
    const Vector2 corner = Vector2::Scale(pixel, {static_cast<float>(context.xMin), static_cast<float>(context.yMin)});
    // A row of 65 vertices spans 64 quads, hence one less than the context's size.
    material.SetVector("_QuadRez"_id, {static_cast<float>(context.width - 1), static_cast<float>(context.height - 1), 0, 0});
    material.SetVector("_GridSize"_id, {pixel.x, pixel.y, 0, 0});

    // Steps for one column and one row, plus a start: the shader can get a vertex's place in the
    // brush from its column and row alone.
    const Vector2 across = frame.UvOfStep({pixel.x, 0}), up = frame.UvOfStep({0, pixel.y}), start = frame.UvOf(corner);
    material.SetVector("_BrushUV_PCPixelsX"_id, {across.x, across.y, 0, 0});
    material.SetVector("_BrushUV_PCPixelsY"_id, {up.x, up.y, 0, 0});
    material.SetVector("_BrushUV_Offset"_id, {start.x, start.y, 0, 1});

    const Vector2 texel{1 / static_cast<float>(heights.width()), 1 / static_cast<float>(heights.height())};
    material.SetVector("_HeightmapUV_PCPixelsX"_id, {texel.x, 0, 0, 0});
    material.SetVector("_HeightmapUV_PCPixelsY"_id, {0, texel.y, 0, 0});
    // Half a texel leads to the centre of the first one. In a texture 64 wide, column 0 is read at
    // 1/128 and column 1 at 3/128.
    material.SetVector("_HeightmapUV_Offset"_id, {texel.x / 2, texel.y / 2, 0, 0});
    material.SetTexture("_Heightmap"_id, &heights);

    const Vector3 terrainPosition = context.terrain->transform().position();
    material.SetVector("_ObjectPos_PCPixelsX"_id, {pixel.x, 0, 0, 0});
    // The texture holds heights up to 0.5, so doubling makes a sample of 0.5 the terrain's full
    // height.
    material.SetVector("_ObjectPos_HeightMapSample"_id, {0, 2 * context.terrain->size().y, 0, 0});
    material.SetVector("_ObjectPos_PCPixelsY"_id, {0, 0, pixel.y, 0});
    material.SetVector("_ObjectPos_Offset"_id, {corner.x, 0, corner.y, 1});
    material.SetVector("_TerrainObjectToWorldOffset"_id, {terrainPosition.x, terrainPosition.y, terrainPosition.z, 0});
}

}

Ref<Material> PaintUtility::GetPaintMaterial()
{
    // The material is reused, so a property set for one stroke stays for the next one unless it is
    // set again.
    const Ref<Material> material = MakeOnce(paintMaterial, HomeTerrainConst::PAINT_SHADER_NAME);
    if (!material) GameLog::Error("找不到Paint Shader");
    return material;
}

Ref<Material> PaintUtility::GetBrushPreviewMaterial()
{
    const Ref<Material> material = MakeOnce(brushPreviewMaterial, HomeTerrainConst::BRUSH_PREVIEW_SHADER_NAME);
    if (!material) GameLog::Error("找不到Brush Preview Shader");
    return material;
}

Rect PaintUtility::CalculatePaintContextParams(const PaintContext& context)
{
    const Vector2 pixel = context.pixelSize;
    // Samples are the centres of their pixels, so the area begins half a pixel before the first.
    // With pixels of 0.5, xMin 10 and width 8, it runs from 4.75 to 8.75 around samples at 5 to
    // 8.5.
    return {pixel.x * (static_cast<float>(context.xMin) - 0.5f), pixel.y * (static_cast<float>(context.yMin) - 0.5f),
            pixel.x * static_cast<float>(context.width), pixel.y * static_cast<float>(context.height)};
}

void PaintUtility::SetupMaterialBrushProperties(Material& material, const TerrainBrush& brush, const BrushTransform& frame,
                                                const Vector4& brushParams, const Rect& area)
{
    material.SetTexture("_BrushTex"_id, brush.texture.Get());
    material.SetVector("_BrushParams"_id, brushParams);
    SetMapping(material, "_PCUVToBrushUVScales"_id, "_PCUVToBrushUVOffset"_id, frame, area);
}

void PaintUtility::SetupMaterialMaskProperties(Material& material, const TerrainMask& mask, const Terrain& terrain,
                                               const Rect& area, Vector2 rtResolution)
{
    if (!mask.texture) {
        // White with a one-to-one mapping masks nothing. It has to be set, since the shared
        // material may still carry the mask of an earlier stroke.
        material.SetTexture("_MaskTex"_id, Texture2D::white().Get());
        material.SetVector("_PCUVToMaskUVScales"_id, {1, 0, 0, 1});
        material.SetVector("_PCUVToMaskUVOffset"_id, {});
        return;
    }
    const Vector3 size = terrain.size(), centre = mask.position - terrain.transform().position();
    // One pixel in world units times the border: a terrain of 100 with 50 pixels and a border of
    // 0.5 makes the mask 1 unit smaller in total, half of it at each side.
    const Vector2 shrink = Vector2{size.x / rtResolution.x, size.z / rtResolution.y} * mask.border;
    const auto frame = BrushTransform::Around(size, {centre.x / size.x, centre.z / size.z}, mask.scale.XZ() - shrink,
                                              mask.rotation.EulerAngles().y);
    material.SetTexture("_MaskTex"_id, mask.texture.Get());
    SetMapping(material, "_PCUVToMaskUVScales"_id, "_PCUVToMaskUVOffset"_id, frame, area);
}

void PaintUtility::DrawBrushPreview(Vector3 terrainOrigin, const PaintContext& heights, BrushPreview which, Texture* brushTexture,
                                    const BrushTransform& frame, Material& material)
{
    if (!brushMesh || cachedMeshParams != MeshParams(heights.width, heights.height, heights.pixelSize))
        GenerateBrushMesh(heights.width, heights.height, heights.pixelSize);
    // The vertices all lie at height 0, so without this the bounds would be flat and the lifted
    // brush could be culled while in view.
    brushMesh->bounds.Include({0, heights.terrain->size().y, 0});  // the shader lifts it onto the ground
    if (!brushPreviewGO) {
        brushPreviewGO = GameObject::Create("TerrainBrush");
        brushPreviewGO->hideFlags = HideFlags::NotSaved;
        brushPreviewGO->AddComponent<MeshFilter>();
        // The material is bound at creation alone. That holds because ReleasePaintResources drops
        // the object and the material together.
        brushPreviewGO->AddComponent<MeshRenderer>()->SetSharedMaterial(&material);
    }
    // Assigned on every call, as GenerateBrushMesh may just have destroyed the mesh that the
    // filter had.
    brushPreviewGO->GetComponent<MeshFilter>()->sharedMesh = brushMesh;
    brushPreviewGO->SetActive(true);
    brushPreviewGO->transform().SetPosition(terrainOrigin + Vector3{frame.origin.x, PREVIEW_LIFT, frame.origin.y});

    material.SetTexture("_BrushTex"_id, brushTexture);
    SetPreviewProperties(material, heights, which == BrushPreview::SourceRenderTexture ? *heights.source : *heights.destination,
                         frame);
}

void PaintUtility::GenerateBrushMesh(int width, int height, Vector2 unitSize)
{
    std::vector<Vector3> vertices;
    std::vector<int> triangles;
    for (int row = 0; row < height; ++row) {
        for (int column = 0; column < width; ++column) {
            vertices.push_back({unitSize.x * static_cast<float>(column), 0, unitSize.y * static_cast<float>(row)});
            // The last row has no row above it to form triangles with, but its vertices are still
            // needed.
            if (row == height - 1) continue;
            const int here = row * width + column, above = here + width;
            // Each vertex adds the triangle to its upper left and the one to its upper right,
            // which together fill the quads without overlap. With a width of 3, vertex 1 adds 1,
            // 3, 4 and 1, 4, 2. Both wind clockwise seen from above, so they face up.
            if (column > 0) triangles.insert(triangles.end(), {here, above - 1, above});
            if (column < width - 1) triangles.insert(triangles.end(), {here, above, here + 1});
        }
    }
    DestroyOwned(brushMesh);
    brushMesh = New<Mesh>();
    brushMesh->MarkDynamic();
    brushMesh->SetVertices(vertices);
    brushMesh->SetTriangles(triangles);
    // Stored with the new mesh; otherwise DrawBrushPreview would rebuild it on every call.
    cachedMeshParams = MeshParams(width, height, unitSize);
}

void PaintUtility::HideBrushPreview()
{
    // The object is kept and DrawBrushPreview activates it again.
    if (brushPreviewGO) brushPreviewGO->SetActive(false);
}

void PaintUtility::ReleasePaintResources()
{
    DestroyOwned(brushPreviewMaterial);
    DestroyOwned(paintMaterial);
    DestroyOwned(brushMesh);
    DestroyOwned(brushPreviewGO);
    // Zeros match no context that has a size, so the old key can't vouch for a mesh that is gone.
    cachedMeshParams = {};
}

}
