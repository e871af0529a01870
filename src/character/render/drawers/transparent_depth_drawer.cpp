/*
 * Refills a command buffer with one depth draw for each transparent slot that qualifies. A
 * material whose shader has a late depth pass draws with that pass; the rest share one fallback
 * material, which is static and so common to all drawers.
 */
#include "character/render/drawers/transparent_depth_drawer.h"

#include "app/const/res_const.h"
#include "host/render/renderer.h"
#include "render/shared_assets.h"

namespace Draxen::Game
{

static PassCache depthPasses("LateDepth", "Caster");
static Ref<Material> fallbackMaterial;

TransparentDepthDrawer::TransparentDepthDrawer(Renderer* renderer) : renderer(renderer) {}

bool TransparentDepthDrawer::MaterialNeedDepth(const Material* material)
{
    return material && material->renderQueue() > LastOpaqueQueue && ShaderTraits::Of(material).allowsLateDepth;
}

Ref<Material> TransparentDepthDrawer::depthMaterial()
{
    return SharedAssets::LoadOnce(fallbackMaterial, ResShaderConst::TRANSPARENT_DEPTH_MATERIAL);
}

void TransparentDepthDrawer::ClearAllMaterials()
{
    // The reference is emptied before the unload, so it never points to a released material.
    SharedAssets::Unload(std::exchange(fallbackMaterial, nullptr));
}

void TransparentDepthDrawer::RefreshMaterials(const Materials& materials)
{
    if (pass.Begin()) pass.End(RefreshCommandBuffer(materials));
}

bool TransparentDepthDrawer::RefreshCommandBuffer(const Materials& materials)
{
    if (!highLod || materials.empty() || !pass.IsSeen(renderer.Get())) return false;
    for (size_t slot = 0; slot < materials.size(); ++slot) {
        Material* material = materials[slot].Get();
        // A skipped slot still counts, so `slot` keeps matching the renderer's own numbering.
        if (!MaterialNeedDepth(material) || renderer->IsExcluded(static_cast<int>(slot))) continue;
        // A negative index means that no usable pass was found, and the shared material stands in.
        const int index = depthPasses.Find(*material);
        pass.Draw(renderer.Get(), index >= 0 ? material : depthMaterial().Get(), SubmeshOfSlot(*renderer, slot), index);
    }
    return true;
}

}
