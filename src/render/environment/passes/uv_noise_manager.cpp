/*
 * Keeps two lists of renderers for the grab command buffer and raises `dirty` whenever a part is
 * added or removed. The post parts are remembered apart from the lists, because switching the
 * level has to reach those whose renderers are in neither list. The level decides who draws the
 * clear colour: the grab command buffer, or the renderers themselves with the cheaper shader.
 */
#include "render/environment/passes/uv_noise_manager.h"

#include "core/game_log.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "render/utility/add_post_part.h"
#include "render/utility/texture_baking.h"

namespace Draxen
{

using GraphicUtility::AddPostPart;

static auto FindPart(std::vector<UVnoiseManager::renderPart>& parts, const Renderer* renderer)
{
    return std::ranges::find_if(parts, [&](const UVnoiseManager::renderPart& part) { return part.renderer.Get() == renderer; });
}

UVnoiseManager& UVnoiseManager::GetInstance()
{
    // Made at the first call and never deleted, so the reference stays valid while other static
    // objects are destroyed.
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

void UVnoiseManager::Add(std::vector<renderPart>& parts, Renderer* renderer, Material* material, AddPostPart* postPart)
{
    parts.push_back({renderer, material});
    std::erase(postParts, nullptr);
    if (std::ranges::count(postParts, Ref<AddPostPart>(postPart)) == 0) postParts.push_back(postPart);
    dirty = true;
}

void UVnoiseManager::Remove(std::vector<renderPart>& parts, Renderer* renderer)
{
    // Null matches the first part whose renderer is gone. One call removes one part, and the
    // clear-colour list accepts a renderer twice.
    if (const auto found = FindPart(parts, renderer); found != parts.end()) parts.erase(found);
    dirty = true;
}

void UVnoiseManager::RegisterNoiseRenderer(Renderer* renderer, Material* material, AddPostPart* postPart)
{
    if (!noiseSupported) return;
    if (renderer && FindPart(noiseRenderParts, renderer) != noiseRenderParts.end())
        return GameLog::Error("UVnoiseManager: the renderer {0} is registered already", renderer->name());
    Add(noiseRenderParts, renderer, material, postPart);
}

void UVnoiseManager::RegisterClearColorRenderer(Renderer* renderer, Material* material, AddPostPart* postPart)
{
    if (noiseSupported) Add(clearColorRenderPartsList, renderer, material, postPart);
}

bool UVnoiseManager::UpdateDistance()
{
    auto& parts = clearColorRenderPartsList;
    const Ref<Camera> camera = parts.empty() ? nullptr : Camera::Main();
    if (!camera) return false;

    bool isReordered = false;
    // An insertion sort: what stands before `part` is sorted already, as the binary search needs.
    // With distances 2, 5, 3 the last goes to the place of the 5, which gives 2, 3, 5. Equal
    // distances keep their order and don't count as a change. A part without a renderer keeps its
    // last distance.
    for (auto part = parts.begin(); part != parts.end(); ++part) {
        if (part->renderer)
            part->distance = Vector3::Distance(part->renderer->transform().position(), camera->transform().position());
        const auto place = std::ranges::upper_bound(parts.begin(), part, part->distance, {}, &renderPart::distance);
        isReordered |= place != part;
        std::rotate(place, part, part + 1);
    }
    return isReordered;
}

void UVnoiseManager::UpdateClearColorLOD(bool highLOD)
{
    if (std::exchange(clearColorQualityHigh, highLOD) != highLOD) SwitchClearColorParts(true, highLOD);
}

void UVnoiseManager::ChangeClearColorQualityToLow()
{
    // `clearColorQualityHigh` stays as it was, since this disables the parts without choosing a
    // level.
    SwitchClearColorParts(false, false);
}

void UVnoiseManager::SwitchClearColorParts(bool enabled, bool high)
{
    PrepareShader();
    for (const Ref<AddPostPart>& part : std::vector(postParts)) {  // a copy: enabling registers
        if (!part || part->postType != AddPostPart::POST_TYPE::CLEAR_COLOR || !part->material()) continue;
        part->SetEnabled(enabled);
        // At the high level the camera's normal pass leaves the renderer out, or it would be drawn
        // there as well as in the mask.
        part->renderer()->LeaveOut(Renderer::OnlyInMask, high);
        part->material()->SetShader(DepthEdgeFresnelLOD[high ? 0 : 1].Get());
    }
}

}
