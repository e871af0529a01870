#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/object.h"

#include <memory>
#include <string>
#include <vector>

namespace Gazon
{

class InstancedDrawCallSender;

/// One level of detail of a grass type.
struct GrassRenderInfoLOD {
    Ref<Mesh> mesh;
    Ref<Material> materialRefer;
    float visibleDistance = 0;  // for the authoring tools

    // While the grass is loaded. A lower quality draws the mesh and material of a coarser level.
    Ref<Material> material;  // the manager's copy of `materialRefer`
    Ref<Mesh> renderMesh;
    Ref<Material> renderMaterial;
    std::shared_ptr<InstancedDrawCallSender> drawCallSender;

    bool isLoaded() const { return material && drawCallSender; }

    static void Describe(TypeBuilder<GrassRenderInfoLOD>& t);
};

/// A grass type.
struct GrassRenderInfo {
    std::string prefabHint;                // for the authoring tools
    std::vector<GrassRenderInfoLOD> lods;  // three levels, and a coarser one for low qualities, whose mesh may be null
    Ref<WindAsset> wind;

    /// Two values of baked light in one float: `x` in the whole part, `y` in the fraction.
    static float PackHalf2(Vector2 v) { return Mathx::Round(v.x * 32768) + Mathx::Clamp01(v.y); }
    static Vector2 UnpackHalf2(float f) { return {f / 32768, std::fmod(f, 1.0f)}; }

    static void Describe(TypeBuilder<GrassRenderInfo>& t);
};

/// One tuft, exactly as the grass file holds it.
struct GrassInfo {
    int32_t renderInfoIndex = 0;
    int32_t padding = 0;
    Matrix4 floatStorage;  // its placement, with the variant in the last row

    Vector3 position() const { return floatStorage.position(); }

    Matrix4 matrix() const
    {
        Matrix4 placement = floatStorage;
        placement(3, 0) = placement(3, 1) = placement(3, 2) = 0;
        placement(3, 3) = 1;
        return placement;
    }
    void SetMatrix(Matrix4 placement)
    {
        placement.SetRow(3, variant());
        floatStorage = placement;
    }

    /// The tint, packed by `PackHalf2` with the shadow by day and by night, then the indirect light by day and by night.
    Vector4 variant() const { return floatStorage.Row(3); }
    void SetVariant(const Vector4& variant) { floatStorage.SetRow(3, variant); }
};
static_assert(sizeof(GrassInfo) == 72);

/// A tuft in the culling tree. It is looked up in `GrassManagerData::active`.
struct GrassInfoRef {
    int group_ = 0;  // its grass type
    int index = 0;

    const GrassInfo& grassInfo() const;
    const GrassRenderInfo& grassRenderInfo() const;

    int group() const { return group_; }
    float x() const { return grassInfo().position().x; }
    float y() const { return grassInfo().position().z; }
    Bounds bounds() const;  // of its finest mesh, moved but neither turned nor scaled
};

}
