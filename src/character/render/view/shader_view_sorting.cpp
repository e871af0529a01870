/*
 * Controls the order in which a model is drawn: triangles within skinned meshes, parts among each
 * other, and depth for transparent materials. Triangle sorting is switched on for the whole model
 * by EnableTriangleSort or for chosen parts by a bit mask; both store the camera in triangleSort
 * and pass its position to the meshes. While PPLL OIT is on, sorting cannot be switched on and
 * positions are not updated. Meshes named in the static white list stay unsorted, so that list has
 * to be loaded beforehand.
 */
#include "character/render/shader_view.h"

#include "character/render/drawers/world_camera.h"
#include "character/render/triangle_sort_disable_white_list.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/transform.h"
#include "render/shared_assets.h"
#include "render/utility/renderer_subqueue_offset.h"

namespace Draxen::Game
{

// ---- The white list

static Ref<TriangleSortDisableWhiteList> whiteList;

void ShaderView::LoadTriangleSortDisableWhiteList()
{
    // If the asset cannot be loaded, an empty list takes its place, so that lookups work and find
    // nothing.
    if (!SharedAssets::LoadOnce(whiteList, "Shader/Assets/TriangleSortDisableWhiteList.asset"))
        whiteList = New<TriangleSortDisableWhiteList>();
}

void ShaderView::UnloadTriangleSortDisableWhiteList()
{
    // A list created in memory is destroyed, one that came from an asset is unloaded.
    if (whiteList && !whiteList->isAsset)
        DestroyNow(whiteList.Get());
    else
        SharedAssets::Unload(std::exchange(whiteList, nullptr));
}

bool ShaderView::InTriangleSortDisableWhiteList(std::string_view rendererName)
{
    return whiteList && whiteList->ContainObject(rendererName);
}

// ---- Triangles

void ShaderView::SetRendererTriangleSort(Renderer& renderer, bool on) const
{
    // Only switching on is refused, so sorting that began before OIT can still be stopped.
    if (on && IsPPLLOITEnabled()) return;
    // Other kinds of renderer are ignored. A listed mesh is set to unsorted even when on is true.
    if (auto* skin = dynamic_cast<SkinnedMeshRenderer*>(&renderer))
        skin->triangleSort = on && !InTriangleSortDisableWhiteList(skin->name());
}

void ShaderView::UpdateRendererTriangleSort(Renderer& renderer, Vector3 cameraPosition) const
{
    if (IsPPLLOITEnabled()) return;
    if (auto* skin = dynamic_cast<SkinnedMeshRenderer*>(&renderer)) skin->sortCameraPosition = cameraPosition;
}

void ShaderView::EnableTriangleSort(Transform* cameraTransform)
{
    if (IsPPLLOITEnabled() || !cameraTransform) return;
    triangleSort.camera = cameraTransform;
    ForEachRenderer([&](Renderer& renderer, const RendererInfo&) {
        if (InTriangleSortDisableWhiteList(renderer.name())) return;
        SetRendererTriangleSort(renderer, true);
        UpdateRendererTriangleSort(renderer, cameraTransform->position());
    });
    // The normal tick updates the camera position only while this flag is set.
    triangleSort.isEnabled = true;
}

void ShaderView::DisableTriangleSort()
{
    ForEachRenderer([&](Renderer& renderer, const RendererInfo&) { SetRendererTriangleSort(renderer, false); });
    triangleSort.isEnabled = false;
    triangleSort.maskedRenderers.Clear();  // callers that still sort a part gather its renderers again
}

void ShaderView::UpdateTriangleSort()
{
    if (!triangleSort.camera) return;
    const Vector3 position = triangleSort.camera->position();
    ForEachRenderer([&](Renderer& renderer, const RendererInfo&) { UpdateRendererTriangleSort(renderer, position); });
}

// Leaves isEnabled alone, so the normal tick does not follow the camera for these parts; the
// caller has to keep calling UpdateTriangleSortRenders.
void ShaderView::EnableTriangleSortControlByBitMask(Transform* cameraTransform, uint32_t triangleSortBitMask)
{
    if (IsPPLLOITEnabled() || !cameraTransform) return;
    triangleSort.camera = cameraTransform;
    triangleSort.maskedRenderers.Clear();
    ForEachRenderer([&](Renderer& renderer, const RendererInfo& info) {
        if (!Covers(ModelPart{triangleSortBitMask}, info.part)) return;
        triangleSort.maskedRenderers[info.part].push_back(&renderer);
        SetRendererTriangleSort(renderer, true);
        UpdateRendererTriangleSort(renderer, cameraTransform->position());
    });
}

void ShaderView::DisableTriangleSortControlByBitMask(uint32_t triangleSortBitMask)
{
    if (IsPPLLOITEnabled()) return;
    triangleSort.maskedRenderers.Clear();
    ForEachRenderer([&](Renderer& renderer, const RendererInfo& info) {
        // The parts fall back to the state of the whole model: if EnableTriangleSort is still in
        // force, they stay sorted.
        if (Covers(ModelPart{triangleSortBitMask}, info.part)) SetRendererTriangleSort(renderer, triangleSort.isEnabled);
    });
}

/// Gathers the renderers again when none are known, or when a part has lost all of its own: then it was replaced.
void ShaderView::UpdateTriangleSortRenders(Transform* cameraTransform, uint32_t triangleSortBitMask)
{
    if (!cameraTransform) return;
    triangleSort.camera = cameraTransform;
    if (triangleSort.maskedRenderers.IsEmpty()) EnableTriangleSortControlByBitMask(cameraTransform, triangleSortBitMask);
    for (auto& [part, renderers] : triangleSort.maskedRenderers) {
        std::erase_if(renderers, [&](const Ref<Renderer>& renderer) { return !FindRenderer(renderer.Get()); });
        // The rebuild clears the map that this loop walks through, so the method has to return at
        // once. It also passes the camera position on to the renderers it gathers.
        if (renderers.empty()) return EnableTriangleSortControlByBitMask(cameraTransform, triangleSortBitMask);
        for (const Ref<Renderer>& renderer : renderers) UpdateRendererTriangleSort(*renderer, cameraTransform->position());
    }
}

// ---- Parts

namespace
{

struct SubQueueGroup {
    uint32_t queueSet = 0;
    int subQueue = 0;
};

// Parts outside the list get queue set 0, which shares no bit with any mask, so UpdateSubQueueSort
// skips them. Steps of 10 leave room for a renderer's own offset: hair at 110 with offset 3 sorts
// at 113, still before add-ons at 120.
SubQueueGroup GroupOf(ModelPart part)
{
    switch (part) {
        case ModelPart::Body: return {ShaderView::BODY_QUEUE_SET, 100};
        case ModelPart::Hair: return {ShaderView::HAIR_QUQUE_SET, 110};
        case ModelPart::AddOn: return {ShaderView::ADDON_QUQUE_SET, 120};
        case ModelPart::MainWeapon:
        case ModelPart::SecondaryWeapon:
        case ModelPart::Weapon: return {ShaderView::WEAPON_QUEUE_SET, 130};
        case ModelPart::Fly: return {ShaderView::FLY_QUEUE_SET, 140};
        default: return {};
    }
}

// Takes the first live body renderer; a model without one gets the origin.
Vector3 BodyCenter(const ShaderView& view)
{
    for (const auto& [renderer, info] : view.rendererTable) {
        if (renderer && info.part == ModelPart::Body) return renderer->bounds().center;
    }
    return {};
}

}

void ShaderView::UpdateSubQueueSort()
{
    // One centre is shared by all parts, so the sub-queue and not the distance of each part
    // decides their order.
    const Vector3 center = BodyCenter(*this);
    ForEachRenderer([&](Renderer& renderer, const RendererInfo& info) {
        const SubQueueGroup group = GroupOf(info.part);
        if (enableSubQueueSort & group.queueSet)
            renderer.SetSortCenter(true, center,
                                   group.subQueue + (info.subQueueOffset ? info.subQueueOffset->subQueueOffset : 0));
    });
}

// ---- Depth of transparent materials

void ShaderView::UpdateTransparentDepth()
{
    const bool on = debugtransparentDepth && ((mainPlayerLateDepth && isMainPlayer) || WorldCamera::hasDepthOfField());
    // On the tick after switching off, transparentDepthOn is still true, so the loop runs once
    // more and drops the drawers; later ticks return here.
    if (!on && !transparentDepthOn) return;
    transparentDepthOn = on;
    // Walks the table directly, because entries whose renderer is gone must lose their drawer too.
    for (auto& [renderer, info] : rendererTable) {
        auto& drawer = info.transparentDepthDrawer;
        if (!on || !renderer || info.part == ModelPart::Head) {
            drawer = nullptr;
            continue;
        }
        if (!drawer) drawer = std::make_unique<TransparentDepthDrawer>(renderer.Get());
        drawer->highLod = info.isHighLod();
        // Repeated on each tick while on, so the drawer follows changes of the renderer's
        // materials.
        drawer->RefreshMaterials(GetRendererMaterials(info));
    }
}

}
