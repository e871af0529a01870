#pragma once

#include "activities/home/terrain/home_terrain_const.h"
#include "activities/home/terrain/paint_utility.h"
#include "activities/home/terrain/terrain_helpers.h"
#include "host/object/name_map.h"
#include "host/physics/ray_hit.h"
#include "host/terrain/terrain.h"

#include <array>

namespace Draxen::Home::TerrainEdit
{

/// Lets the player shape and paint the ground of the home. The scripts enter a mode, forward the pointer's drags, and commit
/// or give up what these have changed; leaving the mode gives up the rest.
class HomeTerrainManager : public Component
{
public:
    /// The top of the terrain in the paint textures, whose heights are half of the terrain's own.
    static constexpr float kMaxHeight = 65533.0f / 131072;

    inline static float pixelError = 10;  // forced on the terrain; the quality settings choose it
    inline static Ref<GameObject> HomeTerrainRoot;

    Ref<Terrain> activeTerrain;
    PaintMode paintMode = PaintMode::None;
    Ref<TerrainLayer> activeLayer;
    int paintHeightBorder = 2;  // samples along the edges that strokes leave alone
    TerrainMask mask;
    float minHeight = -3, maxHeight = 10;  // in the world: how far digging and filling go
    float targetHeight = 0;                // in the world, for `PaintMode::SetHeights`
    Vector2 heightRange{-3, 10};           // x: the world's height of the terrain's base
    std::string layerNameFormat = HomeTerrainConst::EDITABLE_LAYER_NAME_FORMAT;

    // ---- Editing
    void EnterPaintMode(int mode);
    void ExitPaintMode();
    void RecordHeightmap();
    void RecordAlphamap();
    void ApplyHeightmapChange() { RecordHeightmap(); }
    void ApplyAlphamapChange() { RecordAlphamap(); }
    void GiveUpHeightmapChange();
    void GiveUpAlphamapChange();
    void ResetHeight() { HeightmapHelper::Flatten(activeTerrain.Get(), -heightRange.x); }
    void ResetTexture() { AlphamapHelper::ResetAlphamap(activeTerrain.Get()); }

    void SetBrushSize(float size);
    void SetBrushStrength(float strength);
    void SetMask(std::string_view texturePath);  // empty: none
    void SetMask(Texture* texture, Vector3 position, Quaternion rotation, Vector3 scale);
    void SetMaskTransform(Vector3 position, Quaternion rotation, Vector3 scale);
    void SetPaintHeightBorder(int border) { paintHeightBorder = border; }
    void SetTerrainHeightRange(Vector2 range) { heightRange = range; }
    void SetHeightRange(float minDig, float maxFill) { minHeight = minDig, maxHeight = maxFill; }
    void SetTargetHeight(float height) { targetHeight = height; }

    // ---- Strokes
    void OnClickDown() { StartMousePaint(); }
    void OnDrag() { StartMousePaint(); }
    void OnClickUp() { EndMousePaint(); }
    void OnEndDrag() { EndMousePaint(); }
    void StartMousePaint();  // one stroke under the pointer
    void EndMousePaint();
    void Paint(PaintMode mode, Vector2 terrainUv);  // one stroke with the current brush

    // ---- Bytes. A buffer of the wrong length or a damaged stream logs an error and changes nothing.
    std::optional<std::string> GetHeightmapBytes() const;
    std::string GetHeightmapBytesWithCompress() const;  // a single zero when that fails
    void SetHeightmapBytes(std::string_view bytes);
    void SetHeightmapBytesWithCompress(std::string_view stream);
    std::optional<std::string> GetAlphamapBytes() const { return AlphamapHelper::ExportBytes(activeTerrain.Get()); }
    std::optional<std::string> GetAlphamapBytesWithCompress() const;
    void SetAlphamapBytes(std::string_view bytes) { AlphamapHelper::ImportBytes(activeTerrain.Get(), bytes); }
    void SetAlphamapBytesWithCompress(std::string_view stream);

    // ---- Layers, by the paths of their assets
    Ref<TerrainLayer> GetLayer(std::string_view layerPath);
    void SetLayer(std::string_view layerPath) { activeLayer = GetLayer(layerPath); }
    std::array<std::string, HomeTerrainConst::MAX_LAYERS> GetAllLayers() const;  // names of the editable ones, else empty
    bool SetAllLayers(std::string_view path1, std::string_view path2, std::string_view path3, std::string_view path4);
    bool AddLayer(std::string_view layerPath);
    bool RemoveLayer(std::string_view layerPath);
    bool ReplaceLayer(std::string_view oldLayerPath, std::string_view newLayerPath);
    static bool CheckLayerPaintable(const Terrain& terrain, const TerrainLayer* layer);
    void ClearLayersDict();

    // ---- The terrain
    void SetTerrain(Terrain* terrain) { activeTerrain = terrain; }
    void SetDrawInstanced(bool instanced);
    void SetCastShadow(bool cast);
    float GetHeight(float worldX, float worldZ) const
    {
        return HeightmapHelper::GetWorldHeight(activeTerrain.Get(), worldX, worldZ);
    }
    Vector3 GetTerrainPos() const;
    Vector3 GetTerrainSize() const { return activeTerrain ? activeTerrain->size() : Vector3::Zero; }

    static void SetGenerateNormalShader();  // on all terrains
    static Ref<Shader> GetGenerateNormalShader();
    static Ref<Material> GetBlitMaterial();
    static Ref<Material> GetCopyTerrainLayerMaterial();
    static void ClearMaterials();

    static void Describe(TypeBuilder<HomeTerrainManager>& t);

protected:
    void Awake() override;
    void Update() override;
    void OnDisable() override { PaintUtility::HideBrushPreview(); }
    void OnDestroy() override;

private:
    struct Stroke;
    struct AlphamapSnapshot {
        TerrainWeights weights;
        std::vector<Ref<TerrainLayer>> layers;
    };

    void ReleaseMask();
    bool GetRaycastHit();  // into `raycastHit`, once a frame
    std::optional<Stroke> StrokeOf(PaintMode mode) const;
    BrushTransform BrushAt(Vector2 terrainUv) const;
    Held<PaintContext> OpenActiveLayer(const Rect& area);
    void ShowBrush(Vector2 terrainUv);
    HeightmapFormat heightmapFormat() const;

    inline static Ref<Material> blitMaterial, copyTerrainLayerMaterial;
    inline static Ref<Shader> generateNormalShader;

    Held<TerrainBrush> brush;
    std::string currentMaskPath;  // while the mask's texture is a load of ours
    Ref<Camera> cam;
    int lastRaycastFrame = -1;
    RayHit raycastHit;
    NameMap<Ref<TerrainLayer>> layersDict;  // one load each, until no mode and no ground needs it

    // What giving up returns to.
    std::vector<float> cachedHeightmap;
    std::optional<AlphamapSnapshot> cachedAlphamap;
};

}
