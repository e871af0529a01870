/*
 * Swaps a renderer's materials for copies private to the view and hands the originals back when
 * the renderer leaves. RegisterRenderer records the originals and takes copies from materialCache,
 * which counts users so that renderers with the same material share one copy; UnregisterRenderer
 * undoes both. Queries and level changes go through the record in rendererTable and have no effect
 * on a renderer without one. SetRendererSubmeshLod reads the level that SetRendererLod stored, so
 * the level has to be set first.
 */
#include "character/render/shader_view.h"

#include "character/model/lod_submesh_mask.h"
#include "host/render/material.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/game_object.h"

namespace Draxen::Game
{

void ShaderView::RegisterRenderer(Renderer* renderer, ModelPart part)
{
    if (!dynamic_cast<MeshRenderer*>(renderer) && !dynamic_cast<SkinnedMeshRenderer*>(renderer)) return;
    if (renderer->materialCount() == 0 || rendererTable.Contains(renderer)) return;

    RendererInfo& info = rendererTable[renderer];
    info.part = part;
    info.sharedMaterials = renderer->sharedMaterials();
    for (const Ref<Material>& shared : info.sharedMaterials) {
        // Users are counted per slot: a material in two slots raises the count from 0 to 2 and is
        // copied once. An empty slot stays null, so slot numbers keep matching.
        MaterialCopy* copy = shared ? &materialCache[shared] : nullptr;
        if (copy && copy->users++ == 0) copy->instance = New<Material>(*shared);
        info.materials.push_back(copy ? copy->instance : nullptr);
    }
    renderer->SetSharedMaterials(info.materials);
    // TODO(character/render): start at the model's level of detail, and bring the renderer into the view's effects and switches
}

void ShaderView::UnregisterRenderer(Renderer* renderer)
{
    const RendererInfo* info = FindRenderer(renderer);
    if (!info) return;
    for (const Ref<Material>& shared : info->sharedMaterials) {
        const auto copy = materialCache.find(shared);
        if (copy == materialCache.end() || --copy->second.users > 0) continue;
        DestroyLater(copy->second.instance.Get());
        materialCache.erase(copy);
    }
    renderer->SetSharedMaterials(info->sharedMaterials);
    renderer->excludedMaterialMask = 0;
    rendererTable.Remove(renderer);
}

void ShaderView::OnDestroy()
{
    // GetRenderer returns a separate list, so table entries can be removed during the loop. It
    // leaves out destroyed renderers, whose copies are still cached and go in the next line.
    for (const Ref<Renderer>& renderer : GetRenderer()) UnregisterRenderer(renderer.Get());
    for (const auto& [shared, copy] : std::exchange(materialCache, {})) DestroyLater(copy.instance.Get());
    rendererTable.Clear();
}

const ShaderView::RendererInfo* ShaderView::FindRenderer(Renderer* renderer) const
{
    return renderer ? rendererTable.Find(renderer) : nullptr;
}

std::vector<Ref<Material>> ShaderView::GetRuntimeMaterials(Renderer* renderer) const
{
    const RendererInfo* info = FindRenderer(renderer);
    return info ? info->materials : std::vector<Ref<Material>>();
}

std::vector<Ref<Renderer>> ShaderView::GetRenderer() const
{
    std::vector<Ref<Renderer>> renderers;
    for (const auto& [renderer, info] : rendererTable) {
        if (renderer) renderers.push_back(renderer);
    }
    return renderers;
}

void ShaderView::SetRendererLod(Renderer* renderer, LODLevel level)
{
    if (RendererInfo* info = rendererTable.Find(renderer)) info->lodLevel = level;
    // TODO(character/render): choose the shaders of that level
}

void ShaderView::SetRendererSubmeshLod(Renderer* renderer, bool filterCloth, int submeshMask)
{
    const RendererInfo* info = FindRenderer(renderer);
    if (!info) return;
    // TODO(character/render): filter the cloth's material, keep the hair dress, and spare the main player the masks of low levels
    int excluded = ~submeshMask;
    // Set bits hide slots: a submeshMask of 0b011 leaves bits 0 and 1 clear and sets the rest. The
    // component's mask can only add to these.
    const auto masks = renderer->gameObject().GetComponent<LODSubmeshMask>();
    if (masks && info->lodLevel >= LODLevel::LODLevel1) excluded |= masks->GetMask(info->lodLevel);
    renderer->excludedMaterialMask = static_cast<uint32_t>(excluded);
}

}
