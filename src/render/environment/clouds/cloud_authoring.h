#pragma once

#include "core/names.h"
#include "host/maths/curve.h"
#include "host/maths/vectors.h"
#include "host/object/data_asset.h"
#include "host/scene/component.h"

// What scenes carry for the tools that generate cloud volumes. The game only loads it.

namespace Draxen
{

/// Its mesh shapes a part of a volume.
class CloudMeshMarker : public Component
{
public:
    int order = 0;
    float blurRadius = 0.01f, coverage = 1, density = 1, direction = 0.5f;
    bool shadowCaster = false;

    static void Describe(TypeBuilder<CloudMeshMarker>& t);
};

/// How one volume is generated.
class VolumeGenerationConfig : public DataAsset
{
public:
    struct TextureSize {
        int x = 0, y = 0, z = 0;

        static void Describe(TypeBuilder<TextureSize>& t);
    };

    static constexpr char cloudscapeShaderName[] = "Velmara Shaders/Cloudscape/Cloudscape";

    bool isDescMode = false;
    Ref<Material> boundedMaterial;
    Ref<GameObject> boundedPrefab;
    TextureSize detailTextureSize{32, 32, 32}, shapeTextureSize{128, 128, 32};
    Vector3 detailTilingSize{64, 64, 64}, shapeTilingSize{2048, 256, 2048};
    bool useSceneLight = true;
    Vector3 lightDirEuler;
    float translucency = 0.75f;
    bool tiling = true, procedural = true, bakeMeshes = true;
    float procedualCoverage = 3.5f;
    AnimationCurve procedualVerticalCoverage{{0, 0}, {0.05f, 1}, {0.6f, 0.7f}, {1, 0}};  // by height
    Vector3 translationOffset;

    static void Describe(TypeBuilder<VolumeGenerationConfig>& t);
};

}
