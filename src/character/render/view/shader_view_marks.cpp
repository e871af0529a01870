/*
 * Marks a model with an outline, a silhouette or a timed highlight. The outline is a command
 * buffer on the world camera that draws hair and body slots again with a pooled material, while
 * the silhouette takes over the renderers' own slots and the highlight is a colour written into
 * the drawn materials. EnableOutline records the draws and UpdateOutline attaches or detaches
 * them, so hiding needs no new recording. The silhouette's material doubles as its on and off
 * state.
 */
#include "character/render/shader_view.h"

#include "app/const/shader_config_data.h"
#include "app/const/shader_const.h"
#include "camera/camera_manager.h"
#include "character/model/model_view.h"
#include "character/render/drawers/hair_depth_drawer.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/materials/shader.h"
#include "resources/resources_manager.h"

namespace Draxen::Game
{

using Manager::CameraManager;
using Manager::ResourcesManager;

// ---- Outline

void ShaderView::EnableOutline(const Color& color)
{
    if (!outline.material) {
        const Ref<Shader> shader = ResourcesManager::LoadShader(ShaderConfig().outlineShader);
        outline.material = GetMaterial(shader.Get());
        outline.material->name = "Outline";
        outline.materialGPUSkin = GetMaterial(shader.Get());
        outline.materialGPUSkin->name = "OutlineGPUSkin";
    }
    outline.material->SetColor(ShaderConst::ID_COLOR, color);
    outline.material->SetFloat(ShaderConst::ID_OUTLINE_OFFSET, 0.03f);
    // The plain material gets its colour and offset first, so this copy carries both to the
    // skinned twin.
    outline.materialGPUSkin->CopyPropertiesFrom(*outline.material);
    outline.materialGPUSkin->EnableKeyword(ShaderConfigData::VERTEX_SKINNING_KEYWORD);
    RecordOutline();
    UpdateOutline();
}

void ShaderView::RecordOutline()
{
    CommandBuffer& buffer = outline.commands.buffer();
    buffer.Clear();
    ForEachRenderer([&](Renderer& renderer, const RendererInfo& info) {
        if (info.part != ModelPart::Hair && info.part != ModelPart::Body) return;
        for (size_t slot = 0; slot < info.materials.size(); ++slot) {
            if (!info.materials[slot] || renderer.IsExcluded(static_cast<int>(slot))) continue;
            // A slot is outlined by the twin that shares its skinning keyword, so that the outline
            // deforms the same way as the slot.
            const bool isGPUSkinned = info.materials[slot]->IsKeywordEnabled(ShaderConfigData::VERTEX_SKINNING_KEYWORD);
            buffer.DrawRenderer(&renderer, (isGPUSkinned ? outline.materialGPUSkin : outline.material).Get(),
                                static_cast<int>(slot));
        }
    });
}

void ShaderView::DisableOutline()
{
    // The recorded draws refer to both materials, so they go before the materials return to the
    // pool, where another user could pick them up.
    outline.commands.Release();
    RecycleMaterial(outline.material);
    RecycleMaterial(outline.materialGPUSkin);
}

void ShaderView::HideOutline(bool hide)
{
    outline.isHidden = hide;
    if (IsOutlineEnabled()) UpdateOutline();
}

void ShaderView::UpdateOutline()
{
    Camera* camera = CameraManager::worldCamera().Get();
    const ModelEffect& fade = transparentEffects.DispatchEffect(ModelPart::Body);
    // A body fade at 0.5 keeps the outline; an active one that has reached 1 takes it away.
    const bool isSeen = !outline.isHidden && !(fade.active && fade.progress == 1) && !dissolve.isOn();
    const bool isShown = isSeen && modelView && camera && camera->cullingMask.Contains(modelView->modelRootLayer());
    // A change of camera falls through to Detach, so the buffer leaves the old camera before it
    // joins the new one.
    if (isShown && outline.commands.IsAttachedTo(camera)) return;
    outline.commands.Detach();
    if (isShown) outline.commands.AttachTo(camera);
}

// ---- Silhouette

/// Renderers that are registered while it is on keep their ordinary look.
void ShaderView::SetSilhouetteMode(bool on, const Color& color)
{
    if (on && !silhouetteMaterial) {
        silhouetteMaterial = GetMaterial(ResourcesManager::LoadShader(ShaderConfig().silhouetteShader).Get());
        ForEachRenderer([&](Renderer& renderer, RendererInfo& info) {
            info.silhouetteMaterials.assign(info.materials.size(), silhouetteMaterial);
            renderer.SetSharedMaterials(info.silhouetteMaterials);
            if (info.hairDepthDrawer) info.hairDepthDrawer->RefreshMaterials();
        });
    } else if (!on && silhouetteMaterial) {
        ForEachRenderer([&](Renderer& renderer, RendererInfo& info) {
            info.silhouetteMaterials.clear();
            ShowCurrentMaterials(renderer, info);
        });
        // The lists were cleared first, because the pool may hand this material out again with
        // another shader.
        RecycleMaterial(silhouetteMaterial);
    }
    if (on) silhouetteMaterial->SetColor(ShaderConst::ID_COLOR, color);
}

// ---- Highlight

bool ShaderView::HighLightModel(float duration, float r, float g, float b, float a)
{
    PlayHighlight({r, g, b, a}, duration);
    return true;
}

void ShaderView::PlayHighlight(const Color& color, float duration)
{
    highlight = {.isOn = true, .secondsLeft = duration};
    // Alpha is forced to 1, so the alpha that the caller passed has no effect.
    const auto mark = [&](Material& material) { material.SetColor(ShaderConst::ID_HIGHLIGHTCOLOR, color.WithAlpha(1)); };
    ForEachDrawnMaterial(mark);
}

void ShaderView::StopHighlight()
{
    const auto stop = [](Material& material) { material.SetColor(ShaderConst::ID_HIGHLIGHTCOLOR, Color::Clear); };
    ForEachDrawnMaterial(stop);
}

void ShaderView::UpdateHighlight(float deltaTime)
{
    highlight.secondsLeft -= deltaTime;
    // With 0.5 seconds and ticks of 0.2 the rest runs 0.3, 0.1, -0.1, so the third tick ends the
    // highlight.
    if (highlight.secondsLeft > 0) return;
    highlight.isOn = false;
    StopHighlight();
}

}
