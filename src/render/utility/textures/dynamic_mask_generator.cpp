/*
 * Draws triangles on the GPU into single-channel masks. One material, made on first need and kept
 * in a static field, serves all masks, so its three corners are set again before each draw. A
 * caller creates a mask, draws into it one or more times and binds it to a material. Corners given
 * in world space are turned into mask coordinates first.
 */
#include "render/utility/textures/dynamic_mask_generator.h"

#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/render/graphics.h"
#include "host/render/materials/material.h"
#include "host/render/textures/render_texture.h"
#include "render/utility/texture_baking.h"

namespace Draxen::GraphicUtility
{

using DZ::Utils::GameLog;

static constexpr int TrianglePass = 0;
static const PropertyKey ID_POINT_A = "_PointA", ID_POINT_B = "_PointB", ID_POINT_C = "_PointC";

Ref<Material> DynamicMaskGenerator::dynamicMaskMaterial()
{
    const Ref<Material> made = MakeOnce(material, DYNAMIC_MASK_SHADER_NAME);
    if (!made) GameLog::Error("Load dynamic mask shader failed.");
    return made;
}

void DynamicMaskGenerator::DestroyStaticResources()
{
    // The field is emptied before the material goes, so the next draw makes a fresh one instead of
    // using one that is being destroyed.
    DestroyLater(std::exchange(material, nullptr).Get());
}

Ref<RenderTexture> DynamicMaskGenerator::CreateMask(int width, int height, std::string_view name)
{
    if (!CheckTextureSize("CreateMask", width, height)) return nullptr;
    const Ref<RenderTexture> mask = New<RenderTexture>(width, height, 0, RenderTextureFormat::R8, true);
    mask->name = Format("{0} {1} x {2}", name, width, height);
    mask->Create();
    return mask;
}

void DynamicMaskGenerator::DestroyMask(RenderTexture* mask)
{
    if (mask) DestroyLater(mask);
}

void DynamicMaskGenerator::SetMaskToMaterial(RenderTexture* mask, Material& mat, std::string_view shaderPropName)
{
    mat.SetTexture(shaderPropName, mask);
}

void DynamicMaskGenerator::GenerateTriangleMask(RenderTexture* mask, Vector2 p0, Vector2 p1, Vector2 p2)
{
    if (!mask) return GameLog::Error("GenerateTriangleMask: the mask is missing");  // it would draw on the screen
    // This call also fills the static field, so it must come before the lines below, which use the
    // field directly.
    if (!dynamicMaskMaterial()) return;
    material->SetVector(ID_POINT_A, {p0.x, p0.y, 0, 0});
    material->SetVector(ID_POINT_B, {p1.x, p1.y, 0, 0});
    material->SetVector(ID_POINT_C, {p2.x, p2.y, 0, 0});
    Graphics::Blit(nullptr, mask, material.Get(), TrianglePass);
}

void DynamicMaskGenerator::GenerateTriangleMask(RenderTexture* mask, Vector3 p0, Vector3 p1, Vector3 p2, Vector3 center,
                                                float length)
{
    // Pos3DToPosUV divides by the length, so 0 has to stop here.
    if (length == 0) return GameLog::Error("GenerateTriangleMask: the length is 0");
    GenerateTriangleMask(mask, Pos3DToPosUV(p0, center, length), Pos3DToPosUV(p1, center, length),
                         Pos3DToPosUV(p2, center, length));
}

Vector2 DynamicMaskGenerator::Pos3DToPosUV(Vector3 pos, Vector3 center, float length)
{
    // Height is ignored, and nothing is clamped: a point beyond the square falls outside 0 to 1.
    // With the centre at x 10, z 20 and length 8, a point at x 12, z 16 gives (12 - 6) / 8 = 0.75
    // and (16 - 16) / 8 = 0.
    return {(pos.x - (center.x - length / 2)) / length, (pos.z - (center.z - length / 2)) / length};
}

void DynamicMaskGenerator::Describe(TypeBuilder<DynamicMaskGenerator>& t)
{
    t.Name("Draxen.GraphicUtility.DynamicMaskGenerator");
    t.Method("DestroyMask", &DestroyMask);
    t.Method("GenerateTriangleMask", Overload<void(RenderTexture*, Vector2, Vector2, Vector2)>(&GenerateTriangleMask));
    t.Method("GenerateTriangleMask",
             Overload<void(RenderTexture*, Vector3, Vector3, Vector3, Vector3, float)>(&GenerateTriangleMask));
}

static const Registered<DynamicMaskGenerator> registered;

}
