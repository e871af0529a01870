#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/object.h"

#include <string_view>

namespace Draxen::GraphicUtility
{

/// Draws triangles into masks for effects. Mask coordinates run from 0 to 1.
class DynamicMaskGenerator
{
public:
    static constexpr std::string_view DYNAMIC_MASK_SHADER_NAME = "Hidden/Velmara Shaders/Util/Dynamic Mask";

    static Ref<Material> dynamicMaskMaterial();  // null while the shader is missing
    static void DestroyStaticResources();

    static Ref<RenderTexture> CreateMask(int width, int height, std::string_view name);  // null for an invalid size
    static void DestroyMask(RenderTexture* mask);
    static void SetMaskToMaterial(RenderTexture* mask, Material& mat, std::string_view shaderPropName);

    /// Draws over what the mask holds, so several calls build a shape.
    static void GenerateTriangleMask(RenderTexture* mask, Vector2 p0, Vector2 p1, Vector2 p2);
    static void GenerateTriangleMask(RenderTexture* mask, Vector3 p0, Vector3 p1, Vector3 p2, Vector3 center, float length);
    /// The mask covers the square of side `length` around `center` on the ground.
    static Vector2 Pos3DToPosUV(Vector3 pos, Vector3 center, float length);

    static void Describe(TypeBuilder<DynamicMaskGenerator>& t);

private:
    inline static Ref<Material> material;
};

}
