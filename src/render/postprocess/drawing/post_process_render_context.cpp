/*
 * Holds what the effects share while a frame is recorded, and records their draws and temporary
 * targets. After `Reset`, `SetCamera` and the layer's pointers have to be in place again before
 * sizes, sheets or commands are used. Temporaries with an id are requested through the command
 * buffer, whereas the variant that returns a `Ref` takes its texture at once. The draw helpers all
 * end in a full-screen blit on `command`.
 */
#include "render/postprocess/drawing/post_process_render_context.h"

#include "host/device/screen_info.h"
#include "render/postprocess/dynamic_resolution_manager.h"

namespace Draxen::PostProcessing
{

void PostProcessRenderContext::Reset()
{
    camera_ = nullptr;
    command = nullptr;
    source = depth = destination = {};
    sourceFormat = RenderTextureFormat::ARGB32;
    flip = isSceneView = false;
    dynamicResolution = true;
    propertySheets = nullptr;
    resources = nullptr;
    preserveTempRT.clear();
    width = height = screenWidth = screenHeight = 0;
    antialiasing = Antialiasing::None;
    uberSheet = nullptr;
}

void PostProcessRenderContext::SetCamera(Camera& camera)
{
    camera_ = &camera;
    width = camera.pixelWidth();
    height = camera.pixelHeight();
    screenWidth = ScreenInfo::width;
    screenHeight = ScreenInfo::height;
}

RenderTextureDesc PostProcessRenderContext::GetDescriptor(const ScreenTemporary& wanted) const
{
    // The sides are settled one by one: a size of {0, 256} gives the picture's width and 256 rows.
    // Scaling needs the request, the context and the manager to agree; a switch there changes the
    // description, which makes `TemporalAntialiasing::CheckHistory` replace its textures.
    return {.width = wanted.size.x > 0 ? wanted.size.x : width,
            .height = wanted.size.y > 0 ? wanted.size.y : height,
            .format = wanted.format,
            .depthBits = wanted.depthBits,
            .linear = wanted.linear,
            .randomWrite = wanted.randomWrite,
            .dynamicScale = wanted.dynamicScale && dynamicResolution && DynamicResolutionManager::Instance().IsEnabled()};
}

void PostProcessRenderContext::GetScreenSpaceTemporaryRT(PropertyId id, const ScreenTemporary& wanted)
{
    command->GetTemporary(id, GetDescriptor(wanted), wanted.filter);
}

Ref<RenderTexture> PostProcessRenderContext::GetScreenSpaceTemporaryRT(const ScreenTemporary& wanted) const
{
    const Ref<RenderTexture> texture = RenderTexture::GetTemporary(GetDescriptor(wanted));
    // The filter isn't among the values passed for the description, so it is set on the texture
    // afterwards.
    texture->filterMode = wanted.filter;
    return texture;
}

void PostProcessRenderContext::PublishTemporary(PropertyId global, PropertyId temporary)
{
    command->SetGlobalTexture(global, temporary);
    preserveTempRT.push_back(global);
}

void PostProcessRenderContext::ReleaseTemporaries(std::initializer_list<PropertyId> ids)
{
    for (const PropertyId id : ids) command->ReleaseTemporary(id);
}

PropertySheet& PostProcessRenderContext::ClearedSheet(std::string_view shaderName)
{
    PropertySheet& sheet = Sheet(shaderName);
    // Keywords count when the buffer runs, so this also strips them from draws of this sheet
    // recorded earlier in the frame.
    sheet.ClearKeywords();
    sheet.ClearProperty();
    return sheet;
}

void PostProcessRenderContext::Copy(const TargetId& from, const TargetId& to, bool clear)
{
    RuntimeUtilities::BlitFullscreenTriangle(*command, from, to, clear);
}

void PostProcessRenderContext::Draw(const TargetId& from, const TargetId& to, PropertySheet& sheet, int pass, bool clear)
{
    RuntimeUtilities::BlitFullscreenTriangle(*command, from, to, sheet, pass, clear);
}

void PostProcessRenderContext::DrawToTemporary(const TargetId& from, PropertyId to, const ScreenTemporary& wanted,
                                               PropertySheet& sheet, int pass, bool clear)
{
    // The target stays allocated: the caller releases it after the last pass that reads it.
    GetScreenSpaceTemporaryRT(to, wanted);
    Draw(from, to, sheet, pass, clear);
}

}
