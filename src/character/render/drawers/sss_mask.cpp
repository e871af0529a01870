/*
 * Maintains the mask texture and the command buffer that fills it. The start of a frame decides
 * whether the mask is dropped, kept or rebuilt. A rebuild empties the buffer, so the skin draws
 * and the publishing command have to be recorded again after it; in other frames the camera reruns
 * what the buffer holds.
 */
#include "character/render/drawers/sss_mask.h"

#include "app/const/layer_define.h"
#include "app/const/shader_config_data.h"
#include "camera/camera_manager.h"
#include "character/face/separable_sss.h"
#include "character/render/drawers/world_camera.h"
#include "core/text.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/scenes.h"

namespace Draxen::Game
{

static const PropertyId maskTexture = PropertyKey("_SSS_Mask").id;

SSSMask& SSSMask::instance()
{
    static SSSMask& mask = *new SSSMask;  // never destroyed: the cameras may have gone by then
    return mask;
}

void SSSMask::BeginFrame(bool isInPlayer)
{
    // Asked in player mode too, although the answer doesn't matter there, because the call also
    // updates the camera used below.
    const bool isWanted = IsWanted();
    isRecording = false;
    if (!isInPlayer && !isWanted)
        SwitchOff();
    else if (isInPlayer || !texture || !commands.IsAttachedTo(camera.Get()) || CheckSSSMaskSizeChanged())
        isRecording = Rebuild();
}

bool SSSMask::IsWanted()
{
    const Ref<Camera> world = Manager::CameraManager::worldCamera();
    // Looked up again while nothing is found, so a component that is added later to the same
    // camera is noticed.
    if (world != camera || !scattering) scattering = world ? world->gameObject().GetComponent<Face::SeparableSSS>() : nullptr;
    camera = world;
    return sssMaskSwitch && scattering && scattering->enabled();
}

bool SSSMask::CheckSSSMaskSizeChanged() const
{
    return texture && camera && (texture->width() != camera->pixelWidth() || texture->height() != camera->pixelHeight());
}

void SSSMask::SwitchOff()
{
    // Rebuilding creates the buffer before the texture, so without a buffer there is no texture to
    // release either.
    if (!commands.hasBuffer()) return;
    commands.Release();
    ReleaseTexture();
}

void SSSMask::ReleaseTexture()
{
    RenderTexture::ReleaseTemporary(std::exchange(texture, nullptr).Get());
}

bool SSSMask::Rebuild()
{
    CommandBuffer& buffer = commands.buffer();
    buffer.Clear();
    // Leaves the earlier camera first, so that after a change of camera only the current one runs
    // the buffer.
    commands.Detach();
    commands.AttachTo(camera.Get());
    ReleaseTexture();

    const Ref<RenderTexture> depth = WorldCamera::depthTarget();
    const bool isShowMode = ShaderGlobals::IsKeywordEnabled(ShaderConfigData::SHOW_MODE_KEYWORD);
    // Show mode takes the size from the camera, otherwise the depth target gives it, so the one in
    // use must exist. After a failure the texture is null, which makes the next wanted frame try
    // again.
    if (isShowMode ? !camera : !depth) return false;
    const int width = isShowMode ? camera->pixelWidth() : depth->width();
    const int height = isShowMode ? camera->pixelHeight() : depth->height();
    texture = RenderTexture::GetTemporary({.width = width,
                                           .height = height,
                                           .format = isShowMode ? RenderTextureFormat::R8 : RenderTextureFormat::RG16,
                                           .samples = WorldCamera::msaaSamples(),
                                           .linear = true});
    texture->name = Format("SSS mask renderTexture {0} X {1}", depth ? depth->width() : width, depth ? depth->height() : height);

    // Depth is loaded and not cleared, so the skin can be tested against what is already drawn.
    // The old colour needn't be loaded, since it is cleared next.
    buffer.SetRenderTarget(texture, LoadAction::DontCare, StoreAction::Store, depth, LoadAction::Load, StoreAction::Store);
    buffer.ClearRenderTarget(false, true, Color::Clear);
    buffer.SetViewport({0, 0, static_cast<float>(width), static_cast<float>(height)});
    return true;
}

void SSSMask::Record(Renderer& renderer, const Materials& materials)
{
    const int layer = renderer.gameObject().layer;
    // The main player's layer counts even while the renderer isn't visible; the UI model layer
    // counts only while it is.
    const bool isShown =
        layer == LayerDefine::LAYER_MAIN_PLAYER || (layer == LayerDefine::LAYER_UI_3D_MODEL && renderer.isVisible());
    if (!isShown || !renderer.enabled() || !camera || !camera->cullingMask.Contains(layer)) return;

    for (size_t slot = 0; slot < materials.size(); ++slot) {
        Material* material = materials[slot].Get();
        // Both a material that isn't skin and a shader with neither pass give -1, and the slot is
        // skipped.
        const int pass = MaterialNeedSSSMask(material) ? passes.Find(*material) : -1;
        if (pass >= 0) commands.buffer().DrawRenderer(&renderer, material, SubmeshOfSlot(renderer, slot), pass);
    }
}

void SSSMask::RecordScene()
{
    FindAll(sceneSkins);
    for (const Ref<SkinnedMeshRenderer>& skin : sceneSkins) Record(*skin, skin->sharedMaterials());
    // All skins are in the buffer now, so views that check the flag don't add theirs a second
    // time.
    isRecording = false;
}

void SSSMask::Publish()
{
    // Recorded as a command, so the texture is bound when the camera runs the buffer and not at
    // this call.
    commands.buffer().SetGlobalTexture(maskTexture, texture);
}

}
