/*
 * Keeps one mesh and one material for each texture, and a command buffer that draws the meshes in
 * use. In a frame, dirty meshes are reset, the caller fills them, and `Upload` updates them and
 * compares what is to be drawn with what was recorded. A mesh joins `validList` with a quad and
 * leaves it during an upload once it has none, but lives on in `meshList` for later numbers.
 */
#include "ui/hud/damage/hud_render.h"

#include "app/app_facade.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "render/shared_assets.h"
#include "ui/framework/ui_manager.h"
#include "ui/hud/damage/damage_number_config.h"

#include <algorithm>

namespace Draxen
{

constexpr CameraEvent DRAW_EVENT = CameraEvent::AfterImageEffectsOpaque;

HudRender::HudRender() : cmdBuffer(Make<CommandBuffer>("DamageNumbers")) {}
HudRender::~HudRender() = default;

HudMesh& HudRender::QueryMesh(const Ref<Texture>& texture)
{
    const auto known = std::ranges::find(meshList, texture, &HudMesh::texture);
    if (known != meshList.end()) return **known;

    SharedAssets::LoadOnce(matAsset, DamageNumberConst::MATERIAL_PATH);
    const Ref<Material> material = matAsset ? New<Material>(*matAsset) : nullptr;
    if (material) material->SetMainTexture(texture.Get());
    // Held by pointer, so the address that quads keep stays the same when the list grows. Without
    // a material the mesh exists but isn't drawn.
    return *meshList.emplace_back(std::make_unique<HudMesh>(texture, material));
}

void HudRender::PushHUDVertex(const HudVertex& quad)
{
    HudMesh& mesh = *quad.hudMesh;
    ++mesh.quadCount;
    mesh.isDirty = true;
    if (std::ranges::find(validList, &mesh) == validList.end()) validList.push_back(&mesh);
}

void HudRender::EraseHUDVertex(const HudVertex& quad)
{
    --quad.hudMesh->quadCount;
    quad.hudMesh->isDirty = true;
}

/// Returns whether any mesh waits for its quads.
bool HudRender::PrepareWrite()
{
    for (HudMesh* const mesh : validList) {
        if (mesh->isDirty) mesh->PrepareWrite();
    }
    return std::ranges::any_of(validList, &HudMesh::isDirty);
}

void HudRender::Upload(bool isVisible)
{
    size_t drawn = 0;
    bool isRecorded = true;
    for (HudMesh* const mesh : validList) {
        if (mesh->isDirty) mesh->UpdateMesh();
        if (!isVisible || !mesh->isDrawn() || !mesh->texture || !mesh->material) continue;
        if (drawn == recorded.size()) recorded.push_back(nullptr);
        // Compares slot by slot while overwriting. If A and B were recorded and only A remains,
        // slot 0 matches, but the size check below still finds the difference.
        isRecorded &= std::exchange(recorded[drawn++], mesh) == mesh;
    }
    // Only after the loop, so that a mesh that has just lost its last quad is still updated.
    std::erase_if(validList, [](const HudMesh* mesh) { return mesh->quadCount == 0; });

    // After `ReleaseCmmmandBuffer` the camera is null, which forces a new recording even for the
    // same meshes.
    isRecorded &= drawn == recorded.size() && (drawn == 0 || renderCamera);
    recorded.resize(drawn);
    if (!isRecorded) RenderTo();
}

void HudRender::RenderTo()
{
    // Empties the buffer first, or the new draws would be added to the old ones.
    ReleaseCmmmandBuffer();
    if (recorded.empty()) return;
    for (const HudMesh* const mesh : recorded) cmdBuffer->DrawMesh(mesh->mesh().Get(), Matrix4::Identity, mesh->material.Get());
    renderCamera = AppFacade::uiManager->uiCamera();
    renderCamera->AddCommandBuffer(DRAW_EVENT, cmdBuffer);
}

void HudRender::ReleaseCmmmandBuffer()
{
    if (renderCamera) renderCamera->RemoveCommandBuffer(DRAW_EVENT, cmdBuffer.Get());
    renderCamera = nullptr;
    cmdBuffer->Clear();
}

void HudRender::Release()
{
    // The commands refer to the meshes and materials, so they leave the camera before those are
    // destroyed.
    ReleaseCmmmandBuffer();
    for (const auto& mesh : meshList) {
        DestroyLater(mesh->mesh().Get());
        DestroyLater(mesh->material.Get());
    }
    recorded.clear();
    validList.clear();
    meshList.clear();
    SharedAssets::Unload(std::exchange(matAsset, nullptr));
}

}
