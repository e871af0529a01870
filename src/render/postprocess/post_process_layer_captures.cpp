#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "host/render/graphics.h"
#include "host/scene/time.h"
#include "render/owned_resources.h"
#include "render/postprocess/post_process_layer.h"

namespace Draxen::PostProcessing
{

static constexpr int PauseLayerControl = 3;  // the id under which a pause hides the world camera's layers

Ref<RenderTexture> PostProcessLayer::TakeCaptureTexture() const
{
    return context.GetScreenSpaceTemporaryRT({.format = RenderTextureFormat::ARGB32, .linear = true});
}

// ---- Pause

void PostProcessLayer::PauseRender(bool finalBlit)
{
    if (!camera || pauseFinalBlit) return;
    if (!finalBlit) return camera->SetEnabled(false);
    if (context.width == 0 || context.height == 0) return;
    if (!pauseRenderTarget) {  // else the last pause has ended in this frame, and its picture still shows
        const Ref<RenderTexture> picture = TakeCaptureTexture();
        picture->name = "PauseRenderTarget";
        const Ref<RenderTexture> usualTarget = std::exchange(targetTexture_, picture);
        ComposeLastPicture();
        targetTexture_ = usualTarget;
        pauseRenderTarget = picture;
    }
    pauseFinalBlit = true;
    if (AppFacade::cameraManager) AppFacade::cameraManager->ControlLayer(0, PauseLayerControl);
}

/// The scene's last picture still stands in its target. A new one would lack what is sent for each frame, such as grass.
void PostProcessLayer::ComposeLastPicture()
{
    SetupContext();
    OnPreRender();
    Graphics::Execute(*afterImgEffect);
}

void PostProcessLayer::ResumeRender()
{
    if (!camera) return;
    camera->SetEnabled(true);
    EndPause();
}

void PostProcessLayer::EndPause()
{
    if (std::exchange(pauseFinalBlit, false) && AppFacade::cameraManager)
        AppFacade::cameraManager->UncontrolLayer(PauseLayerControl);
}

void PostProcessLayer::RenderPausedImage()
{
    context.command = afterImgEffect.Get();
    PropertySheet& sheet = context.ClearedSheet(PostProcessResources::finalPass);
    context.flip = true;
    ApplyFlip(sheet.properties);
    BindDisplay(StoreAction::DontCare);
    RuntimeUtilities::DrawFullscreenTriangle(*context.command, pauseRenderTarget, sheet, 1, false,
                                             RectOf(ToVector({context.screenWidth, context.screenHeight})));
}

// ---- Lens overlay

/// The camera may have been moved on in this frame, and effects changed: what is kept is the picture that shows.
void PostProcessLayer::LensOverayEffect(float seconds)
{
    totalDurationTimer = durationTimer = seconds;
    ReturnToPool(lensOverayTexture);
    if (camera && context.width != 0 && !pauseRenderTarget) settingsUpdateNeeded = false, ComposeLastPicture();
    durationTimer = seconds;
}

void PostProcessLayer::HandleLensOverayEffect()
{
    PropertySheet& sheet = context.Sheet(PostProcessResources::LensOveray);
    if (!lensOverayTexture) lensOverayTexture = std::exchange(pauseRenderTarget, nullptr);
    if (!lensOverayTexture) {
        lensOverayTexture = TakeCaptureTexture();
        context.Copy(context.source, lensOverayTexture);
    }
    sheet.properties.SetTexture("_LensOverayTexture"_id, lensOverayTexture.Get());
    sheet.properties.SetFloat("_LensOverayMixPrecent"_id, durationTimer / totalDurationTimer);
    context.Draw(context.source, context.destination, sheet, 0, true);

    durationTimer -= Time::deltaTime;
}

// ---- Live stream

void* PostProcessLayer::SetTarnLiveRecordState(bool state)
{
    const Ref<RenderTexture> texture = state ? StartTarnLiveRecord() : StopTarnLiveRecord();
    return texture ? texture->NativeHandle() : nullptr;
}

/// Whoever films asks again in every frame: a device that has been turned has pictures of another shape.
Ref<RenderTexture> PostProcessLayer::StartTarnLiveRecord()
{
    const bool isTurned =
        tarnLiveTexture && (tarnLiveTexture->width() > tarnLiveTexture->height()) != (context.width > context.height);
    if (isTurned) ReturnToPool(tarnLiveTexture);
    if (!tarnLiveTexture) {
        tarnLiveTexture = TakeCaptureTexture();
        tarnLiveTexture->name = "TarnLiveTexture";
    }
    return tarnLiveTexture;
}

Ref<RenderTexture> PostProcessLayer::StopTarnLiveRecord()
{
    ReturnToPool(tarnLiveTexture);
    return nullptr;
}

}
