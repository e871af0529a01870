#pragma once

#include "activities/home/terrain/terrain_brush.h"
#include "host/maths/quaternion.h"

namespace Draxen::Home::TerrainEdit
{

/// A stencil that limits strokes to a part of the ground.
struct TerrainMask {
    Ref<Texture> texture;  // null: the whole brush applies
    Vector3 position;      // of its centre in the world
    Quaternion rotation;   // only the yaw counts
    Vector3 scale = Vector3::One;
    float border = 0.5f;  // pixels of the painted map by which it is shrunk
};

/// Tells the paint shader where brush and mask lie in an opened part of the terrain, and shows the brush under the pointer.
/// What it makes is kept until `ReleasePaintResources`.
class PaintUtility
{
public:
    enum class BrushPreview : int { SourceRenderTexture, DestinationRenderTexture };

    // Null, with an error, while the shader is missing.
    static Ref<Material> GetPaintMaterial();
    static Ref<Material> GetBrushPreviewMaterial();

    /// What the context's textures cover, in the terrain's space.
    static Rect CalculatePaintContextParams(const PaintContext& context);
    static void SetupMaterialBrushProperties(Material& material, const TerrainBrush& brush, const BrushTransform& frame,
                                             const Vector4& brushParams, const Rect& area);
    static void SetupMaterialMaskProperties(Material& material, const TerrainMask& mask, const Terrain& terrain, const Rect& area,
                                            Vector2 rtResolution);

    static void DrawBrushPreview(Vector3 terrainOrigin, const PaintContext& heights, BrushPreview which, Texture* brushTexture,
                                 const BrushTransform& frame, Material& material);
    static void HideBrushPreview();
    static void ReleasePaintResources();

private:
    static void GenerateBrushMesh(int width, int height, Vector2 unitSize);

    inline static Ref<Material> paintMaterial, brushPreviewMaterial;
    inline static Ref<GameObject> brushPreviewGO;
    inline static Ref<Mesh> brushMesh;
    inline static Vector4 cachedMeshParams;  // its vertices along x and z, and their distances
};

}
