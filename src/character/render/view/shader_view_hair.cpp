/*
 * Looks after hair and fur. Renderers with either get a depth drawer, and hair also gets a queue
 * and cut-off that follow water and clouds, and a simpler shader for low detail. Ultra mode splits
 * each hair slot into an opaque and a see-through copy; these are separate materials, so later
 * changes to the hair reach them only through RefreshHairMaterials or a rebuild. Fur renderers are
 * kept in a list through which a change of level reaches them.
 */
#include "character/render/shader_view.h"

#include "app/app_facade.h"
#include "app/const/shader_config_data.h"
#include "app/const/shader_const.h"
#include "camera/camera_manager.h"
#include "character/model/model_view.h"
#include "character/render/drawers/hair_depth_drawer.h"
#include "entities/movable/movable_entity.h"
#include "host/render/camera.h"
#include "host/render/materials/shader.h"
#include "host/scene/game_object.h"
#include "host/scene/transform.h"
#include "render/environment/clouds/cloud_render_pipeline.h"
#include "render/environment/water/under_water_set.h"
#include "render/quality/quality_manager.h"
#include "render/utility/dye_color_swift.h"
#include "resources/resources_manager.h"

namespace Draxen::Game
{

using Manager::ResourcesManager;

static bool IsHair(const Ref<Material>& material)
{
    return HairDepthDrawer::IsHair(material.Get());
}

static bool IsFur(const Ref<Material>& material)
{
    return KindOf(material.Get()) == ShaderKind::Fur;
}

void ShaderView::AddHairDepthDrawer(Renderer& renderer, RendererInfo& info)
{
    // Fur gets a drawer as well, so having one does not prove that a renderer has hair. Code that
    // needs hair must test the materials too.
    if (std::ranges::none_of(info.materials, IsHair) && std::ranges::none_of(info.materials, IsFur)) return;
    info.hairDepthDrawer = HairDepthDrawer::CreateHairDepthDrawer(&renderer);
    info.hairDepthDrawer->shaderView = this;
    info.hairDepthDrawer->SetHairDepthDrawOn(true);
}

void ShaderView::RefreshOIT(const RendererInfo& info) const
{
    if (!IsPPLLOITEnabled()) return;
    ForEachMaterial(info.materials, [](Material& material) {
        // The name is empty if the material has no shader or none is configured for it, and the
        // material then stays as it is.
        const std::string sorting = material.shader() ? ShaderConfigData::GetPPLLShader(*material.shader()) : "";
        if (!sorting.empty()) material.SetShader(ResourcesManager::LoadShader(sorting).Get());
    });
}

void ShaderView::SetHairDressHide(Renderer* renderer, bool hide)
{
    const RendererInfo* info = FindRenderer(renderer);
    if (!info || !info->hairDepthDrawer) return;
    info->hairDepthDrawer->hideHairDress = hide;
    ApplyExcludedMask(*renderer, *info);
}

// ---- Queue, cut-off and level of detail

/// Only a material that asks for it has its cut-off managed.
static void SetCutoff(Material& material, float cutoff)
{
    if (material.GetFloat(ShaderConst::ID_HAIR_CUSTOM_CUTOFF) >= 0.5f) material.SetFloat(ShaderConst::ID_HAIR_CUTOFF, cutoff);
}

float ShaderView::HairCutoff() const
{
    return isHairUnderWater ? ShaderConfig().underWaterHairCutoff : ShaderConfig().defaultHairCutoff;
}

void ShaderView::RefreshHairRenderQueue()
{
    ForEachRenderer([&](Renderer&, const RendererInfo& info) { RefreshHairRenderQueue(info); });
}

void ShaderView::RefreshHairRenderQueue(const RendererInfo& info) const
{
    if (IsPPLLOITEnabled() || !info.hairDepthDrawer) return;
    for (const Ref<Material>& material : info.materials) {
        if (!IsHair(material)) continue;
        material->SetRenderQueue(isHairUnderWater ? ShaderConfig().underWaterHairQueue : ShaderConfig().defaultHairQueue);
        SetCutoff(*material, HairCutoff());
    }
    // Comes last, so that the drawer meets the queues and cut-offs that were just set.
    info.hairDepthDrawer->RefreshMaterials();
}

void ShaderView::UpdateUnderWaterHair()
{
    const bool isUnderWater = IsHairBehindWaterOrCloud();
    // The new state is stored before the refresh, which reads it. The queues are touched only when
    // the state changes.
    if (std::exchange(isHairUnderWater, isUnderWater) != isUnderWater) RefreshHairRenderQueue();
}

/// Hair beyond a surface of water, or seen from within a cloud, must be drawn before these.
bool ShaderView::IsHairBehindWaterOrCloud() const
{
    const bool isHeadUnderWater = modelView && modelView->CheckHeadUnderWater();
    const bool isInWater = isHeadUnderWater || entity->isInDiving();
    // Where isUnderWater is set, a model out of the water is beyond the surface; where it is not,
    // one that dives or swims is.
    const bool isBehindWater = UnderWaterSpace::UnderWaterSet::isUnderWater ? !isInWater : isInWater || entity->isSwimming();
    if (isBehindWater) return true;
    const auto clouds = CloudRenderPipeline::instance();
    // Without a cloud pipeline the camera stays null, which makes the result false.
    const Ref<Camera> camera = clouds ? Manager::CameraManager::worldCamera() : nullptr;
    return camera && clouds->PointInCloud(camera->transform().position());
}

void ShaderView::SetHairHighLod(bool highLod, const Materials& materials) const
{
    const bool isFull = highLod && !forceHairLod1DrawMode;
    ForEachMaterial(materials, [&](Material& material) {
        const ShaderKind kind = KindOf(&material);
        // Both full and simple hair are accepted, so the switch works in either direction and can
        // be repeated.
        if (kind != ShaderKind::Hair && kind != ShaderKind::HairSimple) return;
        material.SetShader((isFull ? hairShader() : hairSimpleShader()).Get());
        SetCutoff(material, isFull ? HairCutoff() : ShaderConfig().lod1HairCutoff);
    });
}

// ---- Ultra mode

Ref<Material> ShaderView::GetHairUltraOpaqueMaterial(const Material& material)
{
    const ShaderConfigData& config = ShaderConfig();
    const Ref<Material> copy = GetMaterial(ResourcesManager::LoadShader(config.hairUltraOpaqueShader).Get(), material);
    copy->SetRenderQueue(config.ultraHairOpaqueRenderQueue);
    return copy;
}

Ref<Material> ShaderView::GetHairUltraTransparentMaterial(const Material& material, bool enableOIT)
{
    const ShaderConfigData& config = ShaderConfig();
    const Ref<Shader> shader = enableOIT ? hairPPLLShader() : ResourcesManager::LoadShader(config.hairUltraTransparentShader);
    const Ref<Material> copy = GetMaterial(shader.Get(), material);
    copy->SetRenderQueue(config.ultraHairTransparentRenderQueue);
    return copy;
}

void ShaderView::SetHairUltraMode()
{
    // hairUltraModeEnabled is the permission and hairUltraMode the state, so a request without
    // permission changes nothing.
    if (!hairUltraModeEnabled) return;
    hairUltraMode = true;
    ForEachRenderer([&](Renderer& renderer, RendererInfo& info) {
        if (info.hairDepthDrawer) SetHairHighLod(true, info.materials);  // simple hair gets no copies
        SetHairUltraMode(renderer, info);
    });
}

void ShaderView::ClearHairUltraMode()
{
    hairUltraMode = false;
    ForEachRenderer([&](Renderer& renderer, RendererInfo& info) {
        ClearHairUltraMode(renderer, info);
        if (info.hairDepthDrawer) SetRendererLod(&renderer, info.lodLevel);  // the copies have hidden its changes
    });
}

/// [hair A, hair B, band] becomes [opaque A, opaque B, band, transparent A, transparent B].
void ShaderView::SetHairUltraMode(Renderer& renderer, RendererInfo& info)
{
    // Clearing first lets this be called repeatedly without piling up copies and bindings.
    ClearHairUltraMode(renderer, info);
    // Ghost and see-through copies rule out the split. ShowEffect and ClearGhost call this again
    // once theirs are gone.
    if (!hairUltraModeEnabled || !info.hairDepthDrawer || !info.ghostMaterials.empty() || !info.transparentMaterials.empty())
        return;
    const Materials& sources = info.uppermost();
    if (std::ranges::none_of(sources, IsHair)) return;

    const auto keep = [&](const Ref<Material>& copy) { return info.ultraHairCopies.emplace_back(AddInstance(copy, copy)); };
    Materials& slots = info.ultraHairMaterials = sources;
    // Bounded by the sources, because slots grows inside the loop.
    for (size_t slot = 0; slot < sources.size(); ++slot) {
        if (!IsHair(sources[slot])) continue;
        const Material& hair = *sources[slot];
        slots[slot] = keep(GetHairUltraOpaqueMaterial(hair));
        // The size is the index that the push_back below will fill, so the binding must come
        // before it. With three slots and hair in 0 and 1, slot 3 is bound to submesh 0 and slot 4
        // to submesh 1.
        renderer.BindMaterialSubset(static_cast<int>(slots.size()), static_cast<int>(slot));
        slots.push_back(keep(GetHairUltraTransparentMaterial(hair, IsPPLLOITEnabled())));
    }
    // The dye component keeps its own list of materials, so the copies must join it to be dyed
    // along with the rest.
    if (const auto dyes = renderer.gameObject().GetComponent<GraphicUtility::DyeColorSwift>(); dyes && !dyes->Mat.empty())
        dyes->Mat.insert(dyes->Mat.end(), info.ultraHairCopies.begin(), info.ultraHairCopies.end());
    if (!info.separateAlphaMaterials.empty()) SetSeparateAlphaMaterials(info);
    ShowCurrentMaterials(renderer, info);
}

void ShaderView::ClearHairUltraMode(Renderer& renderer, RendererInfo& info)
{
    if (!info.hairDepthDrawer) return;
    ReleaseUltraCopies(&renderer, info);
    ShowCurrentMaterials(renderer, info);
}

void ShaderView::ReleaseUltraCopies(Renderer* renderer, RendererInfo& info)
{
    if (info.ultraHairMaterials.empty()) return;
    // The extra slots follow the original ones, so unbinding starts at the original count. A null
    // renderer skips this and the dyes, but the copies are still released.
    for (size_t slot = info.materials.size(); renderer && slot < info.ultraHairMaterials.size(); ++slot)
        renderer->UnbindMaterialSubset(static_cast<int>(slot));
    if (renderer) GraphicUtility::DyeColorSwift::Forget(renderer->gameObject(), info.ultraHairCopies);
    for (const Ref<Material>& copy : info.ultraHairCopies) ReleaseInstance(copy);
    // Both lists are emptied before the separate alpha list is rebuilt, or it could take in copies
    // that are already released.
    info.ultraHairCopies.clear();
    info.ultraHairMaterials.clear();
    if (!info.separateAlphaMaterials.empty()) SetSeparateAlphaMaterials(info);  // they had the copies among them
}

void ShaderView::RefreshHairMaterials()
{
    if (!hairUltraMode) return;
    const auto refresh = [](Material& copy, const Material& hair, int queue) {
        copy.CopyPropertiesFrom(hair);
        // Set after the copying, so that the ultra queue stands whatever the source brought along.
        copy.SetRenderQueue(queue);
    };
    ForEachRenderer([&](Renderer& renderer, const RendererInfo& info) {
        const Materials& sources = info.uppermost();
        for (size_t extra = sources.size(); extra < info.ultraHairMaterials.size(); ++extra) {
            // The submesh that an extra slot draws is also the slot of its opaque copy. With five
            // slots, slot 4 leads to submesh 1, so copies 1 and 4 are both refreshed from the hair
            // in source slot 1. A negative submesh becomes a huge number in the cast and fails the
            // range test.
            const auto slot = static_cast<size_t>(SubmeshOfSlot(renderer, extra));
            if (slot >= sources.size() || !IsHair(sources[slot])) continue;
            refresh(*info.ultraHairMaterials[slot], *sources[slot], ShaderConfig().ultraHairOpaqueRenderQueue);
            refresh(*info.ultraHairMaterials[extra], *sources[slot], ShaderConfig().ultraHairTransparentRenderQueue);
        }
    });
}

// ---- Fur

int ShaderView::GetFurShaderLevel(LODLevel level)
{
    const auto quality = AppFacade::qualityManager;
    const bool allowsHD = quality && quality->settings().charMeshTex.furShaderLevel == Quality::FurShaderLevel::HIGH;
    // Without the high setting, or without a quality manager, the shader is one step further down
    // the scale.
    return static_cast<int>(level) + (allowsHD ? 0 : 1);
}

void ShaderView::SetFurMaterialLOD(LODLevel level)
{
    // A level outside this range keeps the former shader, though the renderers are still
    // refreshed. LODLevelHD uses the shader of LODLevel0, but furMaterialLod remembers the level
    // as it was asked for.
    if (level >= LODLevel::LODLevelHD && level <= LODLevel::LODLevel2) {
        furMaterialLod = level;
        currentFurShader = furShader(GetFurShaderLevel(std::max(level, LODLevel::LODLevel0)));
    }
    for (const Ref<Renderer>& renderer : furRenderers) {
        // A listed renderer that the view does not know is passed over.
        if (const RendererInfo* info = FindRenderer(renderer.Get())) RefreshFurShader(*info);
    }
}

void ShaderView::CheckFurMaterialLodOnAddRenderer(Renderer& renderer, const RendererInfo& info)
{
    if (std::ranges::none_of(info.materials, IsFur)) return;
    furRenderers.push_back(&renderer);
    // A renderer that joins late takes on the current fur shader at once; if there is none yet, it
    // keeps its own.
    RefreshFurShader(info);
}

void ShaderView::RefreshFurShader(const RendererInfo& info) const
{
    if (!currentFurShader) return;
    for (const Ref<Material>& material : info.materials) {
        if (!IsFur(material)) continue;
        // Saved and put back, so that the change of shader cannot alter the place in the drawing
        // order.
        const int queue = material->renderQueue();
        material->SetShader(currentFurShader.Get());
        material->SetRenderQueue(queue);
    }
}

}
