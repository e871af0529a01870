/*
 * Creates and resizes the textures the clouds are drawn into. Two targets of the same description
 * take turns as the current picture and the history, and a smaller one serves the cone tracing.
 * SetRenderTargets runs at the start of each recording, replaces what no longer fits and binds
 * both pictures for the shaders.
 */
#include "render/environment/clouds/cloud_render_pipeline.h"

#include "core/text.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/device_caps.h"
#include "host/render/materials/shader_globals.h"
#include "render/owned_resources.h"
#include "render/property_id.h"

namespace Draxen
{

static constexpr int MinWidth = 120, MinHeight = 68;
static constexpr int ConeTracingDivisor = 4;

RenderTextureDesc CloudRenderPipeline::GetRenderTextureDescriptor() const
{
    const auto scaled = [&](int pixels, int least) {
        // At a scale of 0.5, 1920 pixels become 960, while 160 become 80 and are raised to 120.
        // Width and height are limited separately, so a tiny view can lose its proportions.
        return std::clamp(Mathx::RoundToInt(downScale * static_cast<float>(pixels)), least, DeviceCaps::current().maxTextureSize);
    };
    return {.width = scaled(targetCamera_->pixelWidth(), MinWidth),
            .height = scaled(targetCamera_->pixelHeight(), MinHeight),
            .format = hasHDR ? RenderTextureFormat::ARGBHalf : RenderTextureFormat::ARGB32,
            .depthBits = 16,
            .linear = true,
            .autoMips = false};
}

Ref<RenderTexture> CloudRenderPipeline::CreateCloudTarget(size_t index) const
{
    const Ref<RenderTexture> target = New<RenderTexture>(GetRenderTextureDescriptor());
    target->name = Format("CloudRT {0}", index);
    target->Create();
    // A new target may be read as history before anything is drawn into it, so it begins as empty
    // sky.
    target->Clear(Color::White.WithAlpha(0));
    return target;
}

void CloudRenderPipeline::SetRenderTargets(CommandBuffer& cmd)
{
    // Has to precede the descriptor, which reads `downScale`.
    if (overrideDownScale != -1) downScale = overrideDownScale;
    const RenderTextureDesc wanted = GetRenderTextureDescriptor();

    // The other one keeps its size for a frame: it holds the history.
    Ref<RenderTexture>& current = circularRenderTexture[currentRenderTextureIndex];
    // A new size takes two frames: the first replaces one target, the second the other, and the
    // cone tracing texture is rebuilt both times.
    if (current && (current->width() != wanted.width || current->height() != wanted.height)) {
        DestroyOwned(current);
        DestroyOwned(coneTracingTexture);
    }
    for (size_t i = 0; i < circularRenderTexture.size(); ++i) {
        if (!circularRenderTexture[i]) circularRenderTexture[i] = CreateCloudTarget(i);
    }
    if (!coneTracingTexture) {
        // A target of 960 by 540 gives 240 by 135. The least size still gives 30 by 17, so no side
        // becomes zero.
        coneTracingTexture = New<RenderTexture>(wanted.width / ConeTracingDivisor, wanted.height / ConeTracingDivisor, 16,
                                                hasHDR ? RenderTextureFormat::RHalf : RenderTextureFormat::ARGB32);
        coneTracingTexture->name = "ConeTracingTexture";
    }
    cmd.SetGlobalTexture("_TemporalCloudRenderTarget"_id, circularRenderTexture[1 - currentRenderTextureIndex]);
    ShaderGlobals::SetTexture("_CloudRenderTarget"_id, current.Get());
}

}
