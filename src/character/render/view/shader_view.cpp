/*
 * Keeps one record per renderer of a model and decides from it which materials the renderer shows.
 * Registering replaces the shared materials with counted instances, then JoinFeatures brings the
 * newcomer in line with the effects, shadows and level of detail already active. Effects keep
 * their own material lists in the record, and GetRendererMaterials picks the one on top. Forget
 * reverses all this, also for renderers that have been destroyed. InitShaderView comes before
 * registering, because the model view supplies the starting level and the ray tracing state.
 */
#include "character/render/shader_view.h"

#include "app/app_facade.h"
#include "character/animation/cloth_physic_util.h"
#include "character/face/separable_sss.h"
#include "character/model/lod_submesh_mask.h"
#include "character/model/lod_view.h"
#include "character/model/model_view.h"
#include "character/render/drawers/hair_depth_drawer.h"
#include "character/render/effects/extra_draw_effect.h"
#include "character/render/entity_shader_manager.h"
#include "entities/managers/entity_manager.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/game_object.h"
#include "render/quality/quality_manager.h"
#include "render/quality/ray_tracing/huawei_rt_core.h"
#include "render/shared_assets.h"
#include "render/utility/dye_color_swift.h"
#include "render/utility/render_with_outline.h"
#include "render/utility/renderer_subqueue_offset.h"

namespace Draxen::Game
{

using Huawei::HuaweiRTCore;

// ---- Life

ShaderView::ShaderView() = default;

ShaderView::~ShaderView()
{
    // OnDestroy calls ReleaseAll too, so it may run twice on one view and has to cope with having
    // nothing left to release.
    ReleaseAll();
}

void ShaderView::InitShaderView(ModelView* owner)
{
    modelView = owner;
    // Without an owner or an entity manager the entity is left as it was.
    if (owner && AppFacade::entityManager) entity = AppFacade::entityManager->GetMovableEntity(owner->entityId);
    if (AppFacade::entityShaderMgr) AppFacade::entityShaderMgr->RegisterEntity(this);
    InitGlow();
    LoadTriangleSortDisableWhiteList();
}

void ShaderView::OnDestroy()
{
    ReleaseAll();
    if (AppFacade::entityShaderMgr) AppFacade::entityShaderMgr->UnregisterEntity(this);
}

void ShaderView::ReleaseAll()
{
    // The outline goes first: Forget records it anew for each renderer while it is enabled.
    DisableOutline();
    for (const auto& [renderer, info] : rendererTable) Forget(renderer);
    SetReplacementMaterial({});
    RecycleMaterial(silhouetteMaterial);
}

void ShaderView::UnloadAllResources()
{
    UnloadDissolveTextures();
    UnloadEffectAssets();
    ClearShaderPool();
    ClearMaterialPool();
    UnloadTriangleSortDisableWhiteList();
    TransparentDepthDrawer::ClearAllMaterials();
    ChangeGlobalDarkWorldValue(1, TIMELINE);  // whatever darkened the world may have ended without undoing it
    isInPlayer = false;
}

// ---- Registering

void ShaderView::RegisterRenderer(Renderer* renderer, ModelPart part)
{
    // A null renderer fails both casts and is turned away here too.
    if (!dynamic_cast<MeshRenderer*>(renderer) && !dynamic_cast<SkinnedMeshRenderer*>(renderer)) return;
    if (renderer->materialCount() == 0 || rendererTable.Contains(renderer)) return;

    RendererInfo& info = rendererTable[renderer];
    info.part = part;
    // Read before JoinFeatures, which hands this level to SetRendererLod at its end.
    if (modelView && modelView->lodView) info.lodLevel = modelView->lodView->lodLevel;
    info.sharedMaterials = renderer->sharedMaterials();
    info.materials.reserve(info.sharedMaterials.size());
    for (const Ref<Material>& shared : info.sharedMaterials) info.materials.push_back(TakeInstance(shared));
    renderer->SetSharedMaterials(info.materials);
    info.lodSubmeshMask = renderer->gameObject().GetComponent<LODSubmeshMask>();
    info.subQueueOffset = renderer->gameObject().GetComponent<GraphicUtility::RendererSubqueueOffset>();
    // The mode has to be noted before JoinFeatures, which sets the shadow casting; ReleaseRecord
    // goes back to this value.
    info.originShadowCasting = renderer->shadowCastingMode;

    JoinFeatures(*renderer, info);
    if (IsRayTraced()) HuaweiRTCore::OnGameObjectCreateNoClear(&renderer->gameObject());
}

/// Brings a new renderer into the state that the rest of the model is in.
void ShaderView::JoinFeatures(Renderer& renderer, RendererInfo& info)
{
    // SetRendererLod below tests for the hair drawer, so the drawer has to be added before it.
    AddHairDepthDrawer(renderer, info);
    RefreshOIT(info);
    RefreshHairRenderQueue(info);
    if (hairUltraMode) SetHairUltraMode(renderer, info);
    CheckFurMaterialLodOnAddRenderer(renderer, info);
    RefreshProbeActive(renderer);
    RefreshReceiveShadowActive(renderer, info.part);
    ShowEffect(ufxEffects.DispatchEffect(info.part), renderer, info);
    ShowEffect(rimEffects.DispatchEffect(info.part), renderer, info);
    ShowEffect(transparentEffects.DispatchEffect(info.part), renderer, info);
    RefreshGhost(renderer, info);
    // ShowDissolve takes no renderer: the running dissolve is shown again for the view as a whole.
    if (dissolve.isOn()) ShowDissolve();
    RefreshReplacementMaterial(renderer, info, false);
    SetShadowCastingMode(renderer, info);
    SetSeparateAlphaMaterials(info);
    // The level is already in the record; the call is made for its other work, the hair shader and
    // the stencil pass. It looks the record up in rendererTable, so the entry must exist by now.
    SetRendererLod(&renderer, info.lodLevel);
    SetRendererTriangleSort(renderer, triangleSort.isEnabled);
}

void ShaderView::UnregisterRenderer(Renderer* renderer)
{
    if (renderer) Forget(renderer);
}

/// The renderer may have been destroyed, or never have been registered.
void ShaderView::Forget(Ref<Renderer> renderer)
{
    // The parameter is a Ref held by value, so it outlasts the table entry even when the caller
    // passed the table's own key. Ray tracing needs the game object and is told only while the
    // renderer still exists.
    if (renderer && IsRayTraced()) HuaweiRTCore::OnGameObjectDelete(&renderer->gameObject());
    // A destroyed renderer can still have a record under its key. It is passed on as null, so its
    // materials are released without touching the renderer.
    if (RendererInfo* info = rendererTable.Find(renderer)) ReleaseRecord(renderer.Get(), *info);
    rendererTable.Remove(renderer);
    if (extraDrawEffect) extraDrawEffect->RemoveRenderer(renderer);
    std::erase(furRenderers, renderer);
    if (renderer) SetRendererTriangleSort(*renderer, false);
    if (IsOutlineEnabled()) RecordOutline();  // another model may wear it next
}

void ShaderView::ReleaseRecord(Renderer* renderer, RendererInfo& info)
{
    if (info.refMaterial) RecoverMaterial();
    TransparentEffect::ReleaseMaterials(info.transparentMaterials);
    GhostEffect::RecycleGhostMaterials(info.ghostMaterials);
    ReleaseSeparateAlphaMaterials(info);
    ReleaseUltraCopies(renderer, info);
    EndDirectReplacement(info);
    if (renderer) GraphicUtility::DyeColorSwift::Forget(renderer->gameObject(), info.materials);
    // One release per slot, mirroring TakeInstance: a material in two slots of this renderer gives
    // back two uses.
    for (const Ref<Material>& shared : info.sharedMaterials) ReleaseInstance(shared);
    for (const Ref<Material>& loaded : info.loadedMaterials) SharedAssets::Unload(loaded);
    info.transparentDepthDrawer = nullptr;
    // The steps above give back materials and loaded assets and are needed even for a destroyed
    // renderer; those below write to the renderer itself.
    if (!renderer) return;

    // If the original mode was On, only a current Off is undone, and another current mode stays.
    // An original other than On is put back whatever the current mode is.
    if (info.originShadowCasting != ShadowCasting::On || renderer->shadowCastingMode == ShadowCasting::Off)
        renderer->shadowCastingMode = info.originShadowCasting;
    renderer->SetSharedMaterials(info.sharedMaterials);
    if (info.hairDepthDrawer) {
        // The link is cut before the refresh, which by then finds the original materials on the
        // renderer.
        info.hairDepthDrawer->shaderView = nullptr;
        info.hairDepthDrawer->RefreshMaterials();
    }
}

bool ShaderView::IsRayTraced() const
{
    return modelView && modelView->isRayTracingTarget && HuaweiRTCore::EnableRTFinalState();
}

// ---- Instances

Ref<Material> ShaderView::TakeInstance(const Ref<Material>& shared)
{
    if (!shared) return nullptr;
    // Found by the shared material, so renderers of this view that use the same one get the same
    // instance, and a change to it shows on all of them. The first use stores a count of 1, a
    // second raises it to 2.
    const auto cached = std::ranges::find(materialCache, shared, &CachedMaterial::shared);
    if (cached == materialCache.end()) return AddInstance(GetMaterial(*shared), shared);
    ++cached->users;
    return cached->instance;
}

/// From now on it follows the light and the marks of the model.
Ref<Material> ShaderView::AddInstance(const Ref<Material>& instance, const Ref<Material>& shared)
{
    WriteDarkWorldState(*instance);
    WriteVolumetricShadow(*instance);
    materialCache.push_back({shared, instance, 1});
    return instance;
}

void ShaderView::ReleaseInstance(const Ref<Material>& shared)
{
    const auto cached = std::ranges::find(materialCache, shared, &CachedMaterial::shared);
    // The count drops as part of the test: from 2 to 1 the instance stays, from 1 to 0 it is
    // recycled and its entry erased. Null slots have no entry and end here.
    if (cached == materialCache.end() || --cached->users > 0) return;
    RecycleOwnMaterial(cached->instance);
    materialCache.erase(cached);
}

/// Once in the pool it may become another character's, so no blend state is left to be restored on it.
void ShaderView::RecycleOwnMaterial(Ref<Material>& material)
{
    materialBlendTable.erase(material);
    RecycleMaterial(material);
}

// ---- Reading

const ShaderView::RendererInfo* ShaderView::FindRenderer(Renderer* renderer) const
{
    return renderer ? rendererTable.Find(renderer) : nullptr;
}

std::vector<Ref<Renderer>> ShaderView::GetRenderer() const
{
    // The list is separate from the table, so a caller may unregister renderers while walking it.
    // Destroyed renderers are left out.
    std::vector<Ref<Renderer>> renderers;
    for (const auto& [renderer, info] : rendererTable) {
        if (renderer) renderers.push_back(renderer);
    }
    return renderers;
}

const Materials& ShaderView::ListOf(Renderer* renderer, Materials RendererInfo::* list) const
{
    // An empty list that outlives the call, so that a reference can be returned for a null or
    // unregistered renderer.
    static const Materials none;
    const RendererInfo* info = FindRenderer(renderer);
    return info ? info->*list : none;
}

const Materials& ShaderView::GetRuntimeMaterials(Renderer* renderer) const
{
    return ListOf(renderer, &RendererInfo::materials);
}

const Materials& ShaderView::GetRendererMaterials(Renderer* renderer) const
{
    const RendererInfo* info = FindRenderer(renderer);
    return info ? GetRendererMaterials(*info) : GetRuntimeMaterials(nullptr);
}

const Materials& ShaderView::GetRendererMaterials(const RendererInfo& info)
{
    // The order is the priority, and the first list that isn't empty wins. With both transparent
    // and silhouette materials present the transparent ones show; once those are emptied, the
    // silhouette does. With all five empty, uppermost() decides.
    for (const Materials* list : {&info.ghostMaterials, &info.transparentMaterials, &info.replacementMaterials,
                                  &info.silhouetteMaterials, &info.ultraHairMaterials}) {
        if (!list->empty()) return *list;
    }
    return info.uppermost();
}

Ref<Material> ShaderView::AssetOf(const Ref<Material>& instance) const
{
    // Searches the other way round, from instance to shared material. Null means that the instance
    // isn't cached, or that it is cached as its own shared material and so has no separate asset.
    const auto cached = std::ranges::find(materialCache, instance, &CachedMaterial::instance);
    return cached == materialCache.end() || cached->shared == instance ? nullptr : cached->shared;
}

bool ShaderView::UsingSpecialMaterials(Renderer* renderer) const
{
    const RendererInfo* info = FindRenderer(renderer);
    // Compares the addresses of the lists, not their contents: a special list counts even if it
    // holds the same materials.
    return info && &GetRendererMaterials(*info) != &info->uppermost();
}

void ShaderView::ProcessCurrentMaterials(const MaterialProcessFunc& action)
{
    ForEachRenderer([&](Renderer& renderer, const RendererInfo& info) {
        // Walks a copy of the list, so the action may change the record's lists. Empty slots
        // arrive as null materials, which the action has to expect.
        for (const Ref<Material>& material : Materials(GetRendererMaterials(info))) action(&renderer, material.Get());
    });
}

void ShaderView::ProcessRuntimeMaterials(const MaterialProcessFunc& action)
{
    ForEachRenderer([&](Renderer& renderer, const RendererInfo& info) {
        for (const Ref<Material>& material : Materials(info.uppermost())) action(&renderer, material.Get());
    });
}

void ShaderView::ShowCurrentMaterials(Renderer& renderer, const RendererInfo& info)
{
    // Reads the lists as they are now, so an effect has to fill or empty its list before calling
    // this.
    renderer.SetSharedMaterials(GetRendererMaterials(info));
    if (info.hairDepthDrawer) info.hairDepthDrawer->RefreshMaterials();
    // An outline would fill who is see-through or burns.
    if (dissolve.isOn() || !info.ghostMaterials.empty() || !info.transparentMaterials.empty()) return;
    if (const auto outlined = renderer.gameObject().InParents<Utility::RenderWithOutline>()) outlined->Show();
}

// ---- Levels of detail

void ShaderView::SetRendererLod(Renderer* renderer, LODLevel level)
{
    RendererInfo* info = rendererTable.Find(renderer);
    if (!info) return;
    info->lodLevel = level;
    const bool highLod = info->isHighLod();
    // In ultra mode the level leaves the hair's shader alone.
    if (info->hairDepthDrawer && !hairUltraMode) {
        SetHairHighLod(highLod, info->materials);
        RefreshHairRenderQueue(*info);  // the other shader brought its own queue
        info->hairDepthDrawer->RefreshMaterials();
    }
    // The HD level gets the stencil pass even while SSSStencilEnable is off.
    if (Face::SeparableSSS::inGame) SetStencilPass(info->materials, SSSStencilEnable || level == LODLevel::LODLevelHD);
}

/// The bit of the submesh that only drives the simulation of the cloth.
static uint32_t ClothSimulationBit(const Materials& materials)
{
    // Only the first match counts, and its position gives the bit: in the list {skin, cloth} it is
    // slot 1. Without a match the result is 0, which excludes nothing.
    const auto found = std::ranges::find_if(materials, [](const Ref<Material>& material) {
        return material && material->NameContains(ClothPhysicUtil::CLOTH_MAT_NAME);
    });
    return found == materials.end() ? 0 : SlotBit(static_cast<size_t>(found - materials.begin()));
}

void ShaderView::SetRendererSubmeshLod(Renderer* renderer, bool filterCloth, int submeshMask)
{
    RendererInfo* info = rendererTable.Find(renderer);
    if (!info) return;
    // Turns a mask of submeshes to show into one of submeshes to hide: 0b0101 keeps slots 0 and 2
    // and hides 1, 3 and those above.
    uint32_t excluded = ~static_cast<uint32_t>(submeshMask);
    if (filterCloth) excluded |= ClothSimulationBit(info->materials);

    // Spares the main player just the mask of the level; submeshMask and the cloth filter still
    // apply.
    const bool keepsAllSubmeshes =
        isMainPlayer && AppFacade::qualityManager &&
        AppFacade::qualityManager->GetMainPlayerEffectMaterialLimit() == Quality::EffectLevelLimit::LOD0;
    if (info->lodSubmeshMask && !info->isHighLod() && !keepsAllSubmeshes)
        excluded |= static_cast<uint32_t>(info->lodSubmeshMask->GetMask(info->lodLevel));
    // Stored without the hair dress bits, so ApplyExcludedMask can combine it afresh when the
    // dress is hidden or shown.
    info->excludedSubmeshMask = excluded;
    ApplyExcludedMask(*renderer, *info);
}

void ShaderView::ApplyExcludedMask(Renderer& renderer, const RendererInfo& info)
{
    HairDepthDrawer* hair = info.hairDepthDrawer.Get();
    // With 0b0010 stored and a hair dress mask of 0b1000 the renderer gets 0b1010 while the dress
    // is hidden, and 0b0010 again on the next call after it is shown.
    renderer.excludedMaterialMask =
        info.excludedSubmeshMask | (hair && hair->hideHairDress ? static_cast<uint32_t>(hair->hairDressMask) : 0);
    if (hair) hair->RefreshMaterials();
    // The visible submeshes may have changed, so an active outline is recorded again.
    if (IsOutlineEnabled()) RecordOutline();
}

}
