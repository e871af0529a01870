/*
 * Controls the skin scattering of a model: the stencil pass of its skin materials, the component
 * on the world camera and the mask that is recorded for it. ClearSSSMaskCommandBuffer begins the
 * mask's frame, and UpdateSSSMask records into it and publishes the result.
 */
#include "character/render/shader_view.h"

#include "camera/camera_manager.h"
#include "character/face/separable_sss.h"
#include "character/render/drawers/sss_mask.h"
#include "host/render/camera.h"

namespace Draxen::Game
{

using Face::SeparableSSS;

void ShaderView::SetStencilPass(const Materials& materials, bool enabled)
{
    ForEachMaterial(materials, [&](Material& material) {
        // Materials of other kinds keep their pass as it is.
        if (KindOf(&material) == ShaderKind::Skin) material.SetShaderPassEnabled("Always", enabled);
    });
}

void ShaderView::SetSSSStencilPassEnabled(Renderer* face, Renderer* body, bool enabled)
{
    if (!SeparableSSS::inGame) return;
    // Stored before the face is looked up, so the choice is kept even if no face is registered
    // yet.
    SSSStencilEnable = enabled;
    if (!FindRenderer(face)) return;
    SetStencilPass(GetRuntimeMaterials(face), enabled);
    SetStencilPass(GetRuntimeMaterials(body), enabled);
}

void ShaderView::SetSSSComponentEnabled(bool enabled)
{
    if (enabled == SeparableSSS::SSSon) return;
    Camera* camera = Manager::CameraManager::worldCamera().Get();
    if (enabled)
        SeparableSSS::AddSeparableSSS(camera);
    else
        SeparableSSS::RemoveSeparableSSS(camera);
}

void ShaderView::ClearSSSMaskCommandBuffer()
{
    SSSMask::instance().BeginFrame(isInPlayer);
}

void ShaderView::UpdateSSSMask()
{
    SSSMask& mask = SSSMask::instance();
    // In this mode the mask records the scene as a whole instead of this view's renderers.
    if (isInPlayer)
        mask.RecordScene();
    else
        ForEachRenderer([&](Renderer& renderer, const RendererInfo& info) { mask.Record(renderer, GetRendererMaterials(info)); });
    mask.Publish();
}

}
