#include "render/environment/passes/uv_noise_manager.h"

#include "host/render/camera.h"
#include "host/render/material.h"
#include "host/render/renderer.h"
#include "host/render/shader.h"
#include "host/scene/game_object.h"
#include "render/utility/texture_baking.h"

#include <algorithm>

namespace Draxen
{

using GraphicUtility::AddPostPart;

UVnoiseManager& UVnoiseManager::GetInstance()
{
    static UVnoiseManager& manager = *new UVnoiseManager;
    return manager;
}

void UVnoiseManager::PrepareShader()
{
    if (DepthEdgeFresnelLOD[0] && DepthEdgeFresnelLOD[1]) return;
    DepthEdgeFresnelLOD = {GraphicUtility::FindShader("Effect/DepthEdgeFresnel"),
                           GraphicUtility::FindShader("Effect/DepthEdgeFresnelLow")};
}

bool UVnoiseManager::CheckinBox(const std::array<Plane, 6>& frustum, const Renderer& renderer)
{
    return renderer.gameObject().activeInHierarchy() && Camera::Sees(frustum, renderer.bounds());
}

void UVnoiseManager::Add(std::vector<renderPart>& parts, Renderer* renderer, Material* material)
{
    if (!noiseSupported) return;
    parts.push_back({renderer, material});
    dirty = true;
}

void UVnoiseManager::Remove(std::vector<renderPart>& parts, Renderer* renderer)
{
    std::erase_if(parts, [&](const renderPart& part) { return !part.renderer || part.renderer.Get() == renderer; });
    dirty = true;
}

void UVnoiseManager::RegisterNoiseRenderer(Renderer* renderer, Material* material, AddPostPart*)
{
    Add(noiseRenderParts, renderer, material);
}

void UVnoiseManager::UnregisterNoiseRenderer(Renderer* renderer, AddPostPart*)
{
    Remove(noiseRenderParts, renderer);
}

void UVnoiseManager::RegisterClearColorRenderer(Renderer* renderer, Material* material, AddPostPart*)
{
    Add(clearColorRenderPartsList, renderer, material);
}

void UVnoiseManager::UnregisterClearColorRenderer(Renderer* renderer, AddPostPart*)
{
    Remove(clearColorRenderPartsList, renderer);
}

}
