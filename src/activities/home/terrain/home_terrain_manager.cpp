/*
 * Runs an editing session on the home's ground. Entering a mode takes a snapshot of the heights or
 * of the painted layers, a commit takes a new one, and giving up writes the last one back. The
 * brush exists only between entering and leaving a mode, so its settings are refused outside of
 * that. The mask's texture is either loaded here and unloaded again, or lent by a caller and
 * merely forgotten. The shader and the materials are static, and so shared by all managers.
 */
#include "activities/home/terrain/home_terrain_manager.h"

#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/textures/texture.h"
#include "host/scene/game_object.h"
#include "render/owned_resources.h"
#include "render/shared_assets.h"
#include "render/utility/texture_baking.h"
#include "resources/resources_manager.h"

namespace Draxen::Home::TerrainEdit
{

using GraphicUtility::MakeOnce;
using Manager::ResourcesManager;

namespace
{

constexpr float LARGEST_BRUSH = 4;  // times the terrain's longer side: the textures of a stroke are as large as the brush

// Decides which snapshot a mode takes and returns to, so a new mode that changes heights must be
// added here.
bool IsHeightMode(PaintMode mode)
{
    return mode == PaintMode::Dig || mode == PaintMode::Fill || mode == PaintMode::Smooth || mode == PaintMode::SetHeights;
}

}

void HomeTerrainManager::Awake()
{
    HomeTerrainRoot = &gameObject();
    SetGenerateNormalShader();
}

void HomeTerrainManager::Update()
{
    if (!HomeTerrainRoot) HomeTerrainRoot = &gameObject();  // the home that came after this one has gone
    if (!activeTerrain) return;
    // Set each frame, so a change of pixelError reaches the terrain without any further call.
    activeTerrain->heightmapPixelError = pixelError;
    if (!brush || paintMode == PaintMode::None) return;
    // Where the pointer misses the ground, the preview goes rather than staying at its last place.
    GetRaycastHit() ? ShowBrush(raycastHit.uv) : PaintUtility::HideBrushPreview();
}

void HomeTerrainManager::OnDestroy()
{
    // Comes first: giving up the changes needs activeTerrain, which is cleared below.
    ExitPaintMode();
    activeTerrain = nullptr;
    ClearLayersDict();
    ClearMaterials();
}

// ---- Modes, commits and giving up

void HomeTerrainManager::EnterPaintMode(int mode)
{
    if (!activeTerrain) return;
    paintMode = static_cast<PaintMode>(mode);
    brush = TerrainBrush::GetDefaultBrush();
    // Going from Dig straight to Smooth gives nothing up: the heights are recorded as they are
    // now, Dig's strokes included.
    if (IsHeightMode(paintMode)) RecordHeightmap();
    if (paintMode == PaintMode::Texture) RecordAlphamap();
    if (paintMode == PaintMode::None) PaintUtility::HideBrushPreview();
}

void HomeTerrainManager::ExitPaintMode()
{
    EndMousePaint();  // a panel that closes during a stroke isn't told of the release
    // Must run while paintMode still names the mode, and before the snapshots are emptied below.
    if (IsHeightMode(paintMode)) GiveUpHeightmapChange();
    if (paintMode == PaintMode::Texture) GiveUpAlphamapChange();
    paintMode = PaintMode::None;
    brush = nullptr;
    activeLayer = nullptr;
    ClearLayersDict();
    ReleaseMask();
    cachedHeightmap = {};
    cachedAlphamap.reset();
    PaintUtility::ReleasePaintResources();
}

void HomeTerrainManager::RecordHeightmap()
{
    if (!activeTerrain) return;
    // The heightmap is square: a resolution of 513 means 513 * 513 = 263169 samples.
    const int side = activeTerrain->heightmapResolution();
    cachedHeightmap = activeTerrain->GetHeights(0, 0, side, side);
}

void HomeTerrainManager::RecordAlphamap()
{
    // The layers are kept with their weights, since adding or removing a layer changes what the
    // weights belong to.
    if (activeTerrain) cachedAlphamap = {activeTerrain->weights(), activeTerrain->layers()};
}

void HomeTerrainManager::GiveUpHeightmapChange()
{
    // An empty snapshot means that no heights were recorded, so the ground stays as it is.
    if (!activeTerrain || cachedHeightmap.empty()) return;
    const int side = activeTerrain->heightmapResolution();
    activeTerrain->SetHeights(0, 0, side, side, cachedHeightmap);
}

void HomeTerrainManager::GiveUpAlphamapChange()
{
    if (!activeTerrain || !cachedAlphamap) return;
    const auto& [weights, layers] = *cachedAlphamap;
    // Tested before either part is written, so a mismatch leaves the terrain as it was.
    if (weights.layers != std::ssize(layers))
        return GameLog::Error("HomeTerrain cached alphamap size({0}) mismatch with cachedLayer count({1})", weights.layers,
                              layers.size());
    // The layers go first, so that the weights meet the same layers they were recorded with.
    activeTerrain->SetLayers(layers);
    activeTerrain->SetWeights(0, 0, weights);
}

// ---- Brush and mask

void HomeTerrainManager::SetBrushSize(float size)
{
    if (!brush) return GameLog::Error("HomeTerrain: EnterPaintMode() must be called before set brush size");
    const Vector3 terrainSize = GetTerrainSize();
    // Written as a negated test so that NaN is refused too. On ground of 50 by 30 the limit is 4 *
    // 50 = 200; without a terrain it is 0.
    if (!(size <= LARGEST_BRUSH * std::max(terrainSize.x, terrainSize.z)))
        return GameLog::Error("HomeTerrain: a brush of size {0} is too large for the terrain", size);
    brush->size = size;
}

void HomeTerrainManager::SetBrushStrength(float strength)
{
    if (!brush) return GameLog::Error("HomeTerrain: EnterPaintMode() must be called before set brush strength");
    if (!std::isfinite(strength)) return GameLog::Error("HomeTerrain: a brush can't have the strength {0}", strength);
    brush->strength = strength;
}

void HomeTerrainManager::ReleaseMask()
{
    // A path is kept only for a texture loaded by its path; one lent by a caller is forgotten
    // without being unloaded.
    if (!currentMaskPath.empty()) SharedAssets::Unload(mask.texture);
    mask.texture = nullptr;
    currentMaskPath.clear();
}

void HomeTerrainManager::SetMask(std::string_view texturePath)
{
    if (!texturePath.empty() && texturePath == currentMaskPath) return;
    ReleaseMask();
    if (texturePath.empty()) return;
    mask.texture = SharedAssets::Load<Texture2D>(texturePath);
    // A failed load leaves the path empty, so asking for the same path again tries once more.
    if (mask.texture) currentMaskPath = texturePath;
}

void HomeTerrainManager::SetMask(Texture* texture, Vector3 position, Quaternion rotation, Vector3 scale)
{
    // Passing back the texture that was loaded from a path keeps that path, so the load is still
    // released later.
    if (texture != mask.texture.Get()) ReleaseMask();
    mask.texture = texture;
    SetMaskTransform(position, rotation, scale);
}

void HomeTerrainManager::SetMaskTransform(Vector3 position, Quaternion rotation, Vector3 scale)
{
    mask.position = position;
    mask.rotation = rotation;
    mask.scale = scale;
}

// ---- The terrain and its shaders

void HomeTerrainManager::SetDrawInstanced(bool instanced)
{
    if (activeTerrain) activeTerrain->drawInstanced = instanced;
}

void HomeTerrainManager::SetCastShadow(bool cast)
{
    if (activeTerrain) activeTerrain->castShadows = cast;
}

Vector3 HomeTerrainManager::GetTerrainPos() const
{
    return activeTerrain ? activeTerrain->transform().position() : Vector3::Zero;
}

void HomeTerrainManager::SetGenerateNormalShader()
{
    // Reaches the terrains that exist now; one created later needs another call.
    for (const Ref<Terrain>& terrain : Terrain::All()) terrain->normalMapShader = GetGenerateNormalShader();
}

Ref<Shader> HomeTerrainManager::GetGenerateNormalShader()
{
    // Kept for all managers, and looked up again as long as loading gives null.
    if (!generateNormalShader) generateNormalShader = ResourcesManager::LoadShader(HomeTerrainConst::GENERATE_NORMAL_SHADER_NAME);
    return generateNormalShader;
}

Ref<Material> HomeTerrainManager::GetBlitMaterial()
{
    return MakeOnce(blitMaterial, HomeTerrainConst::BLIT_SHADER_NAME);
}

Ref<Material> HomeTerrainManager::GetCopyTerrainLayerMaterial()
{
    return MakeOnce(copyTerrainLayerMaterial, HomeTerrainConst::COPY_LAYER_SHADER_NAME);
}

void HomeTerrainManager::ClearMaterials()
{
    DestroyOwned(blitMaterial);
    DestroyOwned(copyTerrainLayerMaterial);
}

void HomeTerrainManager::Describe(TypeBuilder<HomeTerrainManager>& t)
{
    using M = HomeTerrainManager;
    t.Name("Draxen.Home.TerrainEdit.HomeTerrainManager").Base<Component>();
    t.Saved<Access::None>("activeTerrain", &M::activeTerrain);
    t.Saved<Access::None>("paintHeightBorder", &M::paintHeightBorder);
    t.Saved<Access::None>("minHeight", &M::minHeight);
    t.Saved<Access::None>("maxHeight", &M::maxHeight);
    t.Saved<Access::None>("targetHeight", &M::targetHeight);
    t.Saved<Access::None>("heightRange", &M::heightRange);
    t.Saved<Access::None>("layerNameFormat", &M::layerNameFormat);
    // The border sits inside mask, out of reach of a plain pointer to a member of the manager,
    // hence the two functions.
    t.SavedProperty<Access::None>(
        "maskBorder", [](const M& m) { return m.mask.border; }, [](M& m, float border) { m.mask.border = border; });
    t.Field("HomeTerrainRoot", &HomeTerrainRoot);

    t.Method("GetHeightmapBytes", &M::GetHeightmapBytes);
    t.Method("GetHeightmapBytesWithCompress", &M::GetHeightmapBytesWithCompress);
    t.Method("SetHeightmapBytes", &M::SetHeightmapBytes);
    t.Method("GetAlphamapBytesWithCompress", &M::GetAlphamapBytesWithCompress);
    t.Method("SetAlphamapBytesWithCompress", &M::SetAlphamapBytesWithCompress);
    t.Method("SetTerrainHeightRange", &M::SetTerrainHeightRange);
    t.Method("EnterPaintMode", &M::EnterPaintMode);
    t.Method("ExitPaintMode", &M::ExitPaintMode);
    t.Method("SetBrushSize", &M::SetBrushSize);
    t.Method("SetBrushStrength", &M::SetBrushStrength);
    // Both versions share one registered name; the signature given to Overload picks which one
    // each line adds.
    t.Method("SetMask", Overload<void(std::string_view)>(&M::SetMask));
    t.Method("SetMask", Overload<void(Texture*, Vector3, Quaternion, Vector3)>(&M::SetMask));
    t.Method("SetMaskTransform", &M::SetMaskTransform);
    t.Method("SetPaintHeightBorder", &M::SetPaintHeightBorder);
    t.Method("ResetHeight", &M::ResetHeight);
    t.Method("ApplyHeightmapChange", &M::ApplyHeightmapChange);
    t.Method("GiveUpHeightmapChange", &M::GiveUpHeightmapChange);
    t.Method("SetTargetHeight", &M::SetTargetHeight);
    t.Method("SetLayer", &M::SetLayer);
    t.Method("SetAllLayers", &M::SetAllLayers);
    t.Method("AddLayer", &M::AddLayer);
    t.Method("RemoveLayer", &M::RemoveLayer);
    t.Method("ReplaceLayer", &M::ReplaceLayer);
    t.Method("ResetTexture", &M::ResetTexture);
    t.Method("ApplyAlphamapChange", &M::ApplyAlphamapChange);
    t.Method("GiveUpAlphamapChange", &M::GiveUpAlphamapChange);
    t.Method("OnDrag", &M::OnDrag);
    t.Method("OnEndDrag", &M::OnEndDrag);
    t.Method("SetCastShadow", &M::SetCastShadow);
}

static const Registered<HomeTerrainManager> registered;

}
