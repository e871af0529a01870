/*
 * Brings the picture to its output with the last draws of a frame. SetFinalDestination has to run
 * before them, since off-screen outputs are drawn through context.destination, while BindDisplay
 * binds the display. RenderFinalPass smooths the picture where asked, offers it to the frame-rate
 * converter and ends in DrawToOutput, which also serves as the only output step when there is no
 * final pass. Between draws RenderToTemporary makes each new target the next source and puts the
 * destination back.
 */
#include "effects/components/screen/sr_data_asset.h"
#include "host/render/device_caps.h"
#include "render/postprocess/post_process_layer.h"
#include "render/quality/frame_rate/frc_controller.h"
#include "render/quality/frame_rate/pwfrc_manager.h"

namespace Draxen::PostProcessing
{

namespace
{

// UpsideDown turns v = 0.25 into 0.25 * -1 + 1 = 0.75 and leaves u as it is.
constexpr Vector4 Upright{1, 1, 0, 0}, UpsideDown{1, -1, 0, 1};  // scale and offset of the texture coordinates

// Passes of the final shader, and of the copy shader that stands in without anti-aliasing.
constexpr int SmoothingPass = 0, PlainPass = 1, FinalCopyPass = 2;

Vector2Int SizeOf(const RenderTexture& texture)
{
    return {texture.width(), texture.height()};
}

}

PostProcessLayer::Output PostProcessLayer::output() const
{
    // The layer's own texture comes first, and a pause relies on that: it puts its picture into
    // targetTexture_ for one run, which then can't reach the camera's texture or the display.
    if (targetTexture_) return Output::LayerTexture;
    if (camera->targetTexture()) return Output::CameraTexture;
    return finalBlitToCameraTarget && colorTarget ? Output::ColorTarget : Output::Display;
}

void PostProcessLayer::SetFinalDestination()
{
    switch (output()) {
        case Output::LayerTexture: context.destination = targetTexture_; break;
        case Output::CameraTexture: context.destination = camera->targetTexture()->colorBuffer(); break;
        case Output::ColorTarget: context.destination = colorTarget; break;
        // This case alone sets the flip that ApplyFlip reads; the others leave context.flip as it
        // was.
        case Output::Display: context.destination = TargetId::DisplayColor; context.flip = true;
    }
}

void PostProcessLayer::ApplyDefaultFlip(PropertyValues& properties)
{
    properties.SetVector("_UVTransform"_id, DeviceCaps::current().textureOriginAtTop ? UpsideDown : Upright);
}

void PostProcessLayer::ApplyFlip(PropertyValues& properties) const
{
    // Where textures start at the top, the display gets Upright and off-screen targets UpsideDown;
    // elsewhere both come out Upright.
    if (context.flip && !context.isSceneView)
        properties.SetVector("_UVTransform"_id, Upright);
    else
        ApplyDefaultFlip(properties);
}

void PostProcessLayer::RenderFinalPass()
{
    const ScopedSample sample(context, "PostProcess PostFinalPass");
    const bool isPlain = antialiasingMode == Antialiasing::None;
    PropertySheet& sheet = context.ClearedSheet(isPlain ? PostProcessResources::copy : PostProcessResources::finalPass);

    // The number must fit the sheet chosen above: 2 goes with the copy shader, 0 and 1 with the
    // final one.
    int pass = isPlain ? FinalCopyPass : lensOverayTexture ? PlainPass : SmoothingPass;  // a fade by itself smooths nothing
    if (antialiasingMode == Antialiasing::FastApproximateAntialiasing) {
        pass = RenderFastApproximateAntialiasing(sheet);
    } else if (antialiasingMode == Antialiasing::SubpixelMorphologicalAntiAliasing) {
        RenderToTemporary({.format = RenderTextureFormat::ARGB32}, [&] { subpixelMorphologicalAntialiasing.Render(context); });
        pass = PlainPass;
    }
    const bool suppressImage = HandToFrameRateConverter();
    // Set this late because smoothing a small picture leaves the default flip in the same sheet.
    ApplyFlip(sheet.properties);
    DrawToOutput(sheet, pass, StoreAction::Store, suppressImage);
}

/// Returns the pass of the last draw. A picture smaller than the screen is smoothed before it is enlarged.
int PostProcessLayer::RenderFastApproximateAntialiasing(PropertySheet& sheet)
{
    const FastApproximateAntialiasing& fxaa = fastApproximateAntialiasing;
    if (fxaa.highQuality) sheet.EnableKeyword("FXAA_HIGH");
    if (fxaa.supportAlpha) sheet.EnableKeyword("FXAA_SUPPORTALPHA");
    if (fxaa.sharpen) {
        sheet.EnableKeyword("SHARPEN");
        sheet.properties.SetFloat("_Sharpness"_id, fxaa.sharpness);
    }
    sheet.properties.SetFloat("_RangeOffset"_id, fxaa.rangeOffset);
    sheet.properties.SetFloat("_ZTest"_id, 0);
    // At equal widths the last draw does the smoothing. A picture 1280 wide on a screen of 1920 is
    // smoothed at its own size into a temporary, and the plain pass returned below enlarges it.
    if (context.width == context.screenWidth) return SmoothingPass;

    ApplyDefaultFlip(sheet.properties);
    ScreenTemporary smoothed{.format = RenderTextureFormat::ARGB32};
    if (colorTarget && !context.isSceneView && !finalBlitToCameraTarget)
        smoothed = {.size = SizeOf(*colorTarget), .format = RenderTextureFormat::ARGBHalf};
    RenderToTemporary(smoothed, [&] {
        RuntimeUtilities::BlitFullscreenTriangle(*context.command, context.source, context.destination, sheet, SmoothingPass,
                                                 false, RectOf(context.sizeAsVector()));
    });
    return PlainPass;
}

bool PostProcessLayer::ConverterComposesInterface()
{
    return FRCController::GetFRCEnabled() && FRCController::CheckFRCSupportUI();
}

/// Returns true when the converter alone shows the picture, under the interface that the display gets.
bool PostProcessLayer::HandToFrameRateConverter()
{
    if (output() != Output::Display || !ConverterComposesInterface()) return false;  // it takes no portraits
    // G_Off_P_Video copies the picture to the converter and still draws it to the display,
    // G_UI_P_Video copies it and keeps it off the display, and other modes copy nothing and draw
    // as usual.
    const FBBlitMode mode = PWFRCManager::uiBlendingMode;
    if (mode == FBBlitMode::G_Off_P_Video || mode == FBBlitMode::G_UI_P_Video)
        context.Draw(context.source, FRCController::colorRT(), context.Sheet(PostProcessResources::copy), 0);
    return mode == FBBlitMode::G_UI_P_Video;
}

void PostProcessLayer::BindDisplay(StoreAction depthStore)
{
    // These modes bind no display depth, so depthStore has no effect for them.
    if (antialiasingMode == Antialiasing::MSAA_4X || antialiasingMode == Antialiasing::MSAA_8X) {
        context.command->SetRenderTarget(TargetId::DisplayColor, LoadAction::DontCare, StoreAction::Store);
    } else {
        context.command->SetRenderTarget(TargetId::DisplayColor, LoadAction::DontCare, StoreAction::Store, TargetId::DisplayDepth,
                                         LoadAction::DontCare, depthStore);
    }
}

/// The last draw, with that for a live stream and the super resolution before it.
void PostProcessLayer::DrawToOutput(PropertySheet& sheet, int pass, StoreAction depthStore, bool suppressImage)
{
    CommandBuffer& cmd = *context.command;
    const Rect displayViewport = viewportOverride.value_or(camera->pixelRect());
    // Stands before both branches below, so a stream gets the picture even when the display
    // doesn't, and gets it without super resolution.
    if (tarnLiveTexture) context.Draw(context.source, tarnLiveTexture, sheet, pass, true);
    if (suppressImage) {
        BindDisplay(depthStore);
        cmd.SetViewport(displayViewport);
        // The old colour isn't loaded, so without this clear the interface would lie over
        // undefined content.
        cmd.ClearRenderTarget(true, true, Color::Clear);
        return;
    }

    PropertySheet* last = &sheet;
    // The given sheet must still be applied, so it draws into a temporary first; super resolution
    // then supplies the sheet and pass of the last draw, which the lambda below sees by reference.
    if (huaweiSRState && srDataAsset) {
        RenderToTemporary({.format = RenderTextureFormat::ARGB32},
                          [&] { context.Draw(context.source, context.destination, sheet, pass); });
        last = &HuaweiSRSetup();
        pass = 0;
    }
    const auto blit = [&](const Rect& viewport) {
        RuntimeUtilities::BlitFullscreenTriangle(cmd, context.source, context.destination, *last, pass, false, viewport);
    };
    switch (output()) {
        case Output::LayerTexture: return blit(RectOf(ToVector(SizeOf(*targetTexture_))));
        case Output::CameraTexture: return blit(camera->pixelRect());
        case Output::ColorTarget: return blit(RectOf(ToVector(SizeOf(*colorTarget))));
        case Output::Display:
            BindDisplay(depthStore);
            RuntimeUtilities::DrawFullscreenTriangle(cmd, context.source, *last, pass, false, displayViewport);
    }
}

// ---- Super resolution

void PostProcessLayer::SetHuaweiSRState(bool state)
{
    // Loaded on the first call, even one that switches the feature off, and tried again on the
    // next call if it came back null.
    if (!srDataAsset) srDataAsset = SRDataAsset::LoadAsset("Shader/Assets/SRSetting.asset");
    huaweiSRState = state;
}

PropertySheet& PostProcessLayer::HuaweiSRSetup()
{
    const SRDataAsset& data = *srDataAsset;
    PropertySheet& sheet = context.Sheet("PostProcessing/Huawei/LIFE-SR");
    sheet.properties.SetInt("_SmoothEdges"_id, data.antiAliasingMode);
    sheet.properties.SetFloat("_Intensity"_id, data.sharpness);
    sheet.properties.SetFloat("_SharpIntensityThreshold"_id, data.SharpnessThresholdDenormalized());
    // A sharpness of 0.3 gives 2.3; from 0.5 upwards the result is 4.
    sheet.properties.SetFloat("_Balance"_id, data.sharpness < 0.5f ? data.sharpness + 2 : 4);
    sheet.properties.SetVector("_UVTransform"_id, UpsideDown);
    return sheet;
}

}
