/*
 * Paints on the active terrain under the pointer and shows the brush there. StartMousePaint casts
 * a ray, and Paint then opens the touched part of the heights or of a layer, sets up the shared
 * paint material, blits from source to destination and closes the context. StrokeOf picks the
 * shader pass and its numbers for a mode. EndMousePaint has to follow, since it turns full drawing
 * back on and flushes the painting.
 */
#include "activities/home/terrain/home_terrain_manager.h"
#include "camera/camera_manager.h"
#include "camera/screen_places.h"
#include "core/game_log.h"
#include "host/device/device_input.h"
#include "host/render/camera.h"
#include "host/render/graphics.h"
#include "host/render/materials/material.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/terrain/paint_context.h"
#include "host/terrain/terrain_collider.h"
#include "render/property_id.h"

namespace Draxen::Home::TerrainEdit
{

/// One pass of the paint shader. Heights are those of the paint textures.
struct HomeTerrainManager::Stroke {
    int pass;
    const char* label;
    Vector4 brushParams;
    // Lower and upper limit in x and y. When empty, Paint leaves the material's value alone.
    std::optional<Vector4> heightLimit;
    bool setsMask = true;
};

// Reads activeTerrain and brush unchecked, so callers test both first. Modes without a shader pass
// give nullopt.
std::optional<HomeTerrainManager::Stroke> HomeTerrainManager::StrokeOf(PaintMode mode) const
{
    const auto fraction = [this](float worldHeight) { return (worldHeight - heightRange.x) / activeTerrain->size().y; };
    const float lowest = fraction(minHeight) * kMaxHeight, highest = fraction(maxHeight) * kMaxHeight;
    // Paint textures hold heights from 0 to 0.5, hence the half: a target a quarter of the way up
    // becomes 0.125.
    const float target = Mathx::Clamp01(fraction(targetHeight)) * 0.5f;
    const float amount = brush->strength * 0.01f;
    switch (mode) {
        // Raising and lowering share pass 0 and differ in the sign of the amount. Fill is bounded
        // above by maxHeight and Dig below by minHeight; a strength of 50 gives 0.5 or -0.5.
        case PaintMode::Fill: return Stroke{0, "Terrain Paint - Raise or Lower Height", {amount}, Vector4{0, highest}};
        case PaintMode::Dig: return Stroke{0, "Terrain Paint - Raise or Lower Height", {-amount}, Vector4{lowest, kMaxHeight}};
        case PaintMode::SetHeights: return Stroke{2, "Terrain Paint - Set Height", {amount, target}};
        case PaintMode::Smooth: return Stroke{3, "Terrain Paint - Smooth Height", {amount}, std::nullopt, false};
        case PaintMode::Texture: return Stroke{4, "Terrain Paint - Texture", {brush->strength, 1}};
        default: return std::nullopt;
    }
}

bool HomeTerrainManager::GetRaycastHit()
{
    // A hit is kept for the rest of its frame. A miss doesn't set lastRaycastFrame, so the next
    // call casts again.
    if (lastRaycastFrame == Time::frameCount) return true;
    if (!cam) cam = Manager::CameraManager::worldCamera();
    if (!cam) cam = Camera::Main();
    const auto collider = activeTerrain ? activeTerrain->gameObject().GetComponent<TerrainCollider>() : nullptr;
    if (!cam || !collider) return false;

    raycastHit = {};
    const Ray ray = ScreenPlaces::RayThrough(*cam, DeviceInput::mousePosition());
    if (!collider->CastRay(ray, raycastHit)) return false;
    lastRaycastFrame = Time::frameCount;
    return true;
}

void HomeTerrainManager::StartMousePaint()
{
    // The order matters: StrokeOf comes last because it dereferences the terrain and the brush.
    if (!activeTerrain || !brush || !GetRaycastHit() || !StrokeOf(paintMode)) return;
    Paint(paintMode, raycastHit.uv);
    activeTerrain->drawHeightmapOnly = true;
}

void HomeTerrainManager::EndMousePaint()
{
    // The flush runs even if the terrain has gone since the stroke began.
    if (activeTerrain) activeTerrain->drawHeightmapOnly = false;
    Terrain::FlushPainting();
}

BrushTransform HomeTerrainManager::BrushAt(Vector2 terrainUv) const
{
    return BrushTransform::Around(activeTerrain->size(), terrainUv, Vector2::One * brush->size);
}

Held<PaintContext> HomeTerrainManager::OpenActiveLayer(const Rect& area)
{
    if (!activeLayer) return nullptr;
    // A layer not yet on the terrain is accepted while there is room for one more.
    if (!CheckLayerPaintable(*activeTerrain, activeLayer.Get())) {
        GameLog::Error("Failed to paint more than 4 textures on editable terrain");
        return nullptr;
    }
    return PaintContext::OpenLayer(*activeTerrain, area, 0, *activeLayer, GetCopyTerrainLayerMaterial().Get());
}

void HomeTerrainManager::Paint(PaintMode mode, Vector2 terrainUv)
{
    Terrain& terrain = *activeTerrain;
    const std::optional<Stroke> stroke = StrokeOf(mode);
    // No stroke for the mode or a brush without size also ends here with a null material, before a
    // context is opened.
    const Ref<Material> material = stroke && brush->size > 0 ? PaintUtility::GetPaintMaterial() : nullptr;
    if (!material) return;
    const bool paintsLayer = mode == PaintMode::Texture;
    const BrushTransform frame = BrushAt(terrainUv);
    const Held<PaintContext> context = paintsLayer
                                           ? OpenActiveLayer(frame.bounds())
                                           : PaintContext::OpenHeights(terrain, frame.bounds(), 0, GetBlitMaterial().Get());
    if (!context) return;

    const Rect area = PaintUtility::CalculatePaintContextParams(*context);
    PaintUtility::SetupMaterialBrushProperties(*material, *brush, frame, stroke->brushParams, area);
    if (stroke->setsMask) {
        // The mask is shrunk by pixels of the map being painted, so it needs the size of the
        // weights or of the heights.
        const int width = paintsLayer ? terrain.weights().width : terrain.heightmapResolution();
        const int height = paintsLayer ? terrain.weights().height : width;
        PaintUtility::SetupMaterialMaskProperties(*material, mask, terrain, area,
                                                  {static_cast<float>(width), static_cast<float>(height)});
    }
    if (stroke->heightLimit) material->SetVector("_HeightLimit"_id, *stroke->heightLimit);
    if (!paintsLayer) {
        // The terrain's edges in units of the painted area. With the area starting at 10 and 20
        // wide on a terrain of 100, the left edge is at -0.5 and the right one at 4.5.
        material->SetVector("_TerrainBorderPCUV"_id,
                            {-area.x / area.width, -area.y / area.height, (terrain.size().x - area.x) / area.width,
                             (terrain.size().z - area.y) / area.height});
        // The rim test in ForEachSample includes the border itself, so a border of 2 means three
        // samples at each side, and 3 is passed here.
        material->SetFloat("_PaintHeightBorder"_id, static_cast<float>(paintHeightBorder) + 1);
    }

    // Declared before the blit so that its scope spans both the blit and the close.
    const ActiveTargetScope keepTarget;
    Graphics::Blit(context->source.Get(), context->destination.Get(), material.Get(), stroke->pass);
    context->Close(stroke->label);
}

void HomeTerrainManager::ShowBrush(Vector2 terrainUv)
{
    if (brush->size <= 0) return PaintUtility::HideBrushPreview();
    const BrushTransform frame = BrushAt(terrainUv);
    const Held<PaintContext> context = PaintContext::OpenHeights(*activeTerrain, frame.bounds(), 1, GetBlitMaterial().Get());
    if (!context) return;
    if (const Ref<Material> material = PaintUtility::GetBrushPreviewMaterial()) {
        // Nothing has been blitted to the destination, so the preview takes the source, which
        // holds the present heights.
        PaintUtility::DrawBrushPreview(GetTerrainPos(), *context, PaintUtility::BrushPreview::SourceRenderTexture,
                                       brush->texture.Get(), frame, *material);
    }
    // The heights were only read, so the context ends with Release and not with a labelled Close
    // as in Paint.
    context->Release();
}

}
