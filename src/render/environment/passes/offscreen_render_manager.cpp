/*
 * Decides which registered renderers are drawn apart, in the off-screen pass or the one before it.
 * CommonUpdate() tests the entries against the weather camera, marks their renderers as
 * DrawnApart, sorts the active ones into lists and tells the command buffers whether the pass is
 * needed. Changes collect in isActiveRendererSetDirty until an update that needs the pass hands
 * them on. An entry has to be given back before it is dropped, or its renderer would keep the
 * mark.
 */
#include "render/environment/passes/offscreen_render_manager.h"

#include "host/render/camera.h"
#include "host/render/renderer.h"
#include "host/scene/scenes.h"
#include "render/environment/passes/uv_noise_manager.h"
#include "render/environment/surroundings.h"
#include "render/pipeline/grab_command_buffer.h"

namespace Draxen
{

using CommandBuf::GrabCommandBuffer;

// The instance is allocated once and not deleted at exit, so objects torn down during static
// destruction can still reach it.
OffscreenRenderManager& OffscreenRenderManager::GetInstance()
{
    static OffscreenRenderManager& manager = *new OffscreenRenderManager;
    return manager;
}

void OffscreenRenderManager::RegisterGrabCB(GrabCommandBuffer* grab)
{
    if (!CheckGrabCBRegistered(grab)) allGrabCBs.push_back(grab);
}

void OffscreenRenderManager::UnRegisterGrabCB(GrabCommandBuffer* grab)
{
    std::erase(allGrabCBs, Ref<GrabCommandBuffer>(grab));
}

bool OffscreenRenderManager::CheckGrabCBRegistered(GrabCommandBuffer* grab) const
{
    return std::ranges::count(allGrabCBs, Ref<GrabCommandBuffer>(grab)) > 0;
}

void OffscreenRenderManager::setAllGrabCommandBufferDirty()
{
    for (const Ref<GrabCommandBuffer>& grab : allGrabCBs) {
        if (grab) grab->SetRendererListDirty();
    }
}

void OffscreenRenderManager::SetRayMarchingCloudEnable(bool enable)
{
    // exchange() returns the old value, so only a real change raises the flag, and |= keeps one
    // that is already up.
    isActiveRendererSetDirty |= std::exchange(isRayMarchingCloudEnabled, enable) != enable;
    for (const Ref<GrabCommandBuffer>& grab : allGrabCBs) {
        if (grab) grab->SetRayMarchingCloudEnable(enable);
    }
}

void OffscreenRenderManager::Entry::GiveBack()
{
    isActive = false;
    if (rwo->renderer) rwo->renderer->LeaveOut(Renderer::DrawnApart, false);
}

// Compares the renderers, not the records: two entries for one renderer would both control its
// mark.
bool OffscreenRenderManager::Add(Entries& entries, const Held<RendererWithOrder>& rwo)
{
    if (std::ranges::any_of(entries, [&](const Entry& entry) { return entry.rwo->renderer == rwo->renderer; })) return false;
    entries.push_back({rwo});
    return true;
}

void OffscreenRenderManager::Remove(Entries& entries, const RendererWithOrder& rwo)
{
    const auto found = std::ranges::find_if(entries, [&](const Entry& entry) { return entry.rwo->renderer == rwo.renderer; });
    if (found == entries.end()) return;
    // Has to be read before GiveBack(), which clears isActive.
    isActiveRendererSetDirty |= found->isActive || &entries == &preOffscreen;
    found->GiveBack();
    entries.erase(found);
}

// The lists differ in how they treat a renderer that is on the camera's layers but not seen. With
// givesBackUnseen it returns to the normal drawing, otherwise its mark stays as it was. A renderer
// outside the layers is given back in both cases.
void OffscreenRenderManager::UpdateActiveness(Entries& entries, LayerMask layers, bool givesBackUnseen)
{
    for (Entry& entry : entries) {
        Renderer* const renderer = entry.rwo->renderer.Get();
        if (!renderer) continue;
        const bool isOnLayers = layers.Contains(renderer->gameObject().layer);  // else it is for another camera
        const bool isSeen = renderer->IsWantedOn(layers) && UVnoiseManager::CheckinBox(frustum, *renderer);
        isActiveRendererSetDirty |= std::exchange(entry.isActive, isSeen) != isSeen;
        if (isSeen || givesBackUnseen || !isOnLayers) renderer->LeaveOut(Renderer::DrawnApart, isSeen);
    }
}

bool OffscreenRenderManager::CheckOffscreenNecessity() const
{
    // An active entry with a queue below INTENDED doesn't bring the pass about, but it is listed
    // once the clouds or another entry do.
    return isRayMarchingCloudEnabled || std::ranges::any_of(offscreen, [](const Entry& entry) {
               return entry.isActive && entry.rwo->renderQueue >= INTENDED;
           });
}

void OffscreenRenderManager::ListActive(const Entries& entries, RendererList& list)
{
    const auto isBefore = [](const auto& a, const auto& b) { return a->IsDrawnBefore(*b); };
    list.clear();
    for (const Entry& entry : entries) {
        // Inserting behind equal elements keeps them in the order of their entries.
        if (entry.isActive) list.insert(std::ranges::upper_bound(list, entry.rwo, isBefore), entry.rwo);
    }
}

void OffscreenRenderManager::GiveAllBack()
{
    for (Entry& entry : offscreen) entry.GiveBack();
    for (Entry& entry : preOffscreen) entry.GiveBack();
    activeOffscreenRendererList.clear();
    activePreOffscreenRendererList.clear();
}

void OffscreenRenderManager::CommonUpdate()
{
    const Ref<Camera> camera = WeatherCamera();
    if (!camera) return;
    specialGPUDrawUnrendered = true;
    if (!offscreen.empty() || !preOffscreen.empty()) frustum = camera->FrustumPlanes();
    // Comes before the necessity check, which reads the isActive values set here.
    UpdateActiveness(offscreen, camera->cullingMask, false);

    const bool isNeeded = CheckOffscreenNecessity();
    for (const Ref<GrabCommandBuffer>& grab : allGrabCBs) {
        if (grab) grab->SetOffscreenParticleEnable(isNeeded);
    }
    // Takes back the marks just set, as otherwise the renderers would be left out of the normal
    // drawing with no pass to draw them. The dirty flag stays up for the next update that needs
    // the pass.
    if (!isNeeded) return GiveAllBack();

    UpdateActiveness(preOffscreen, camera->cullingMask, true);
    ListActive(offscreen, activeOffscreenRendererList);
    ListActive(preOffscreen, activePreOffscreenRendererList);
    // Lowers the flag as it reads it, so one change leads to one round of notifications.
    if (std::exchange(isActiveRendererSetDirty, false)) setAllGrabCommandBufferDirty();
}

void OffscreenRenderManager::OnSceneUnLoaded()
{
    const auto isLeftBehind = [](const Entry& entry) {
        return !entry.rwo->renderer || !entry.rwo->renderer->gameObject().scene();
    };
    for (Entries* entries : {&preOffscreen, &offscreen}) {
        for (Entry& entry : *entries) {
            entry.isActive = false;
            // Must happen before erase_if() drops the entry. The marks of the remaining renderers
            // are left to the next CommonUpdate().
            if (isLeftBehind(entry)) entry.GiveBack();
        }
        std::erase_if(*entries, isLeftBehind);
    }
    activeOffscreenRendererList.clear();
    activePreOffscreenRendererList.clear();
    isActiveRendererSetDirty = true;
}

void OffscreenRenderManager::Destroy()
{
    // Comes first, while the entries still lead to their renderers.
    GiveAllBack();
    offscreen.clear();
    preOffscreen.clear();
    ClearAllGrabCBs();
}

}
