/*
 * Fills the converter's textures with command buffers that run on the world camera, and sets the
 * shader globals that the interface's camera needs while it renders. The copies of depth and
 * motion are recorded once and again when the textures change; the effect mask is recorded anew
 * for each rendering of the world camera. Binding a camera also subscribes to the rendering
 * callbacks, and `RemoveCameraEvents` undoes both. The textures come from `ResizeRT`, and a copy
 * whose texture is still missing is left out.
 */
#include "render/quality/frame_rate/pw_capture.h"

#include "app/app_facade.h"
#include "effects/manager/effect_data.h"
#include "effects/manager/effect_generator.h"
#include "entities/player/entity_main_player.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/renderer.h"
#include "host/render/textures/render_texture.h"
#include "render/owned_resources.h"
#include "render/postprocess/drawing/post_process_resources.h"
#include "render/postprocess/runtime_utilities.h"
#include "render/property_id.h"
#include "render/quality/frame_rate/frc_controller.h"

namespace Draxen
{

static constexpr int BlitMotionPass = 3, BlitDepthPass = 4;  // of the copy shader
static constexpr char LastMotion[] = "LAST_MOTION";

static void SetAlphaBlend(float source, float particleSource, float particleDestination)
{
    ShaderGlobals::SetFloat("_SrcBlendAlpha"_id, source);
    ShaderGlobals::SetFloat("_SrcBlendAlphaParticleAddHDR"_id, particleSource);
    ShaderGlobals::SetFloat("_DstBlendAlphaParticleAddHDR"_id, particleDestination);
}

void PWCapture::SetDefaultAlphaBlend()
{
    SetAlphaBlend(3, 3, 10);
}

void PWCapture::ResizeRT(Vector2Int size)
{
    // The size alone doesn't decide, for `size_` starts at 1600 x 720: without the look at
    // `colorRT` a first request for that size would create nothing.
    if (size == size_ && colorRT) return;
    size_ = size;
    const auto create = [&](Ref<RenderTexture>& texture, int depthBits, RenderTextureFormat format, const char* name) {
        DestroyOwned(texture);
        texture = New<RenderTexture>(size.x, size.y, depthBits, format);
        texture->name = name;
        texture->Create();
    };
    create(colorRT, 0, RenderTextureFormat::ARGB32, "_PWVideoTexture");
    create(prevDepth, 24, RenderTextureFormat::RFloat, "_LastCameraDepthTexture");
    create(sfxRT, 24, RenderTextureFormat::ARGB32, "_SFXTexture");
    create(motionRT, 24, RenderTextureFormat::ARGBHalf, "_CameraMotionVectorsTexture");
    create(lastMotionRT, 24, RenderTextureFormat::ARGBHalf, "_LastCameraMotionVectorsTexture");
    // The recorded copies still name the textures just destroyed. The effect mask needs no such
    // step, as it is recorded again before the camera renders.
    if (worldCamera) RecordCopies();
}

void PWCapture::Release()
{
    // Comes first, so that no camera still carries commands that draw into the textures destroyed
    // next.
    RemoveCameraEvents();
    for (auto* texture : {&colorRT, &prevDepth, &sfxRT, &motionRT, &lastMotionRT}) DestroyOwned(*texture);
    sheets->Release();
}

void PWCapture::AddCameraEvent(Camera* world)
{
    if (!world || worldCamera) return;
    worldCamera = world;
    RecordCopies();
    RecordEffectMask();
    for (auto* commands : {&copyDepth, &motionBlit, &effectMask}) commands->AttachTo(world);
    world->frameRateConversion = true;
    world->depthTextureMode |= MotionVectorTexture;
    Listen();
}

void PWCapture::AddUICameraEvent(Camera* ui)
{
    if (!ui || uiCamera) return;
    uiCamera = ui;
    Listen();
}

void PWCapture::RemoveCameraEvents()
{
    for (auto* commands : {&copyDepth, &motionBlit, &effectMask}) commands->Detach();
    if (worldCamera) {
        worldCamera->frameRateConversion = false;
        worldCamera->depthTextureMode &= ~MotionVectorTexture;
    }
    worldCamera = uiCamera = nullptr;
    Listen();
}

void PWCapture::Listen()
{
    // Both are removed before any is added, so a second camera doesn't subscribe the same handler
    // twice. With no camera bound this only unsubscribes.
    Camera::beginRendering.Remove(this);
    Camera::endRendering.Remove(this);
    if (worldCamera || uiCamera) Camera::beginRendering.Add(this, &PWCapture::OnBeginRendering);
    if (uiCamera) Camera::endRendering.Add(this, &PWCapture::OnEndRendering);
}

void PWCapture::CopyInto(CommandBuffer& cmd, const Ref<RenderTexture>& target, int pass)
{
    using namespace PostProcessing;
    if (!target) return;
    // The old contents needn't be loaded, since the triangle covers the whole target.
    cmd.SetRenderTarget(target, LoadAction::DontCare, StoreAction::Store);
    RuntimeUtilities::DrawFullscreenTriangle(cmd, RuntimeUtilities::blackTexture(), sheets->Get(PostProcessResources::copy),
                                             pass);
}

void PWCapture::RecordCopies()
{
    // The copy runs after the image effects, so while the next frame is drawn the texture still
    // holds the depth of the frame before.
    worldCamera->previousDepth = prevDepth;
    copyDepth.Clear();
    CopyInto(copyDepth.buffer(), prevDepth, BlitDepthPass);

    CommandBuffer& motion = motionBlit.buffer();
    motion.Clear();
    // The second copy leaves the keyword on, so the buffer has to begin by switching it off.
    // Otherwise the first copy of the next frame would use the wrong variant.
    motion.DisableKeyword(LastMotion);
    CopyInto(motion, motionRT, BlitMotionPass);
    motion.EnableKeyword(LastMotion);
    CopyInto(motion, lastMotionRT, BlitMotionPass);
}

void PWCapture::RecordEffectMask()
{
    CommandBuffer& cmd = effectMask.buffer();
    const auto me = AppFacade::me();
    if (!me || !sfxRT) return;
    cmd.Clear();
    cmd.SetRenderTarget(sfxRT, LoadAction::DontCare, StoreAction::Store);
    cmd.ClearRenderTarget(true, true, Color{0, 0, 0, 0});
    // Recorded into the buffer, so the value is 1 just while the mask is drawn; the last command
    // puts it back to 0 for all later drawing.
    cmd.SetGlobalFloat("_FRCSFX"_id, 1);
    if (me->transform && me->IsEffectGeneratorAvailable()) {
        const Held<Game::EffectGenerator> generator = me->GetEffectGenerator();
        int left = FRCController::maxParticleCount;
        for (const auto& effect : generator->GetAllEffects()) {
            // The limit counts effects, not renderers. With a limit of 50 the 51st effect ends the
            // loop, but 50 effects with three renderers each still make 150 draws.
            if (left-- <= 0) break;
            for (const Ref<Renderer>& renderer : effect->renderers) {
                if (renderer && renderer->sharedMaterial()) cmd.DrawRenderer(renderer.Get(), renderer->sharedMaterial().Get());
            }
        }
    }
    cmd.SetGlobalFloat("_FRCSFX"_id, 0);
}

void PWCapture::OnBeginRendering(Camera& camera)
{
    // Effects come and go between frames, so an older recording could name renderers that no
    // longer belong to the player.
    if (&camera == worldCamera.Get()) RecordEffectMask();
    if (&camera != uiCamera.Get()) return;
    // These factors hold while the interface's camera renders; `OnEndRendering` puts the defaults
    // back, so the two handlers must stay a pair.
    SetAlphaBlend(1, 0, 1);
    ShaderGlobals::SetFloat("_FRCOn"_id, 1);
    ShaderGlobals::SetTexture("_LastCameraDepthTextureFRC"_id, prevDepth.Get());
}

void PWCapture::OnEndRendering(Camera& camera)
{
    if (&camera != uiCamera.Get()) return;
    SetDefaultAlphaBlend();
    ShaderGlobals::SetFloat("_FRCOn"_id, 0);
}

}
