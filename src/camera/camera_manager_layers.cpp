/*
 * Works out which layers the world camera draws. Each control id has a slot that can hide layers
 * or dictate the whole mask; hiding, showing, controlling and uncontrolling change one slot and
 * then recompute the mask from all of them. The hidden layers are taken from a base, which is the
 * mask lent last or, with none lent, originLayer.
 */
#include "camera/camera_manager.h"
#include "core/text.h"
#include "host/render/camera.h"

#include <algorithm>

namespace Draxen::Manager
{

using Game::LayerMaskController;

void CameraManager::LendCameraMask(const Ref<Camera>& camera)
{
    if (camera) lentMasks.push_back({camera, camera->cullingMask});
}

void CameraManager::WithdrawCameraMask(const Ref<Camera>& camera)
{
    // This must be read before the entries are erased. A mask that never reached the world camera
    // leaves nothing to undo, so no refresh follows.
    const bool applied =
        std::ranges::any_of(lentMasks, [&](const LentMask& lent) { return lent.camera == camera && lent.applied; });
    std::erase_if(lentMasks, [&](const LentMask& lent) { return lent.camera == camera; });
    if (applied) ForceRefreshLayerMask(worldCamera().Get());
}

template <class F>
void CameraManager::ChangeLayerControl(int id, F&& change)
{
    if (!ValidateLayerMaskControlID(id)) return;
    auto& slot = layerControlArray[static_cast<size_t>(id)];
    // The slot is made on first use, whichever operation comes first.
    change(slot ? *slot : slot.emplace());
    ForceRefreshLayerMask(worldCamera().Get());
}

void CameraManager::HideLayer(int layerId, int id)
{
    ChangeLayerControl(id, [&](LayerMaskController& controller) { controller.Hide(layerId); });
}

void CameraManager::ShowLayer(int layerId, int id)
{
    ChangeLayerControl(id, [&](LayerMaskController& controller) { controller.Show(layerId); });
}

void CameraManager::ControlLayer(int layer, int id)
{
    ChangeLayerControl(id, [&](LayerMaskController& controller) { controller.Control(layer); });
}

void CameraManager::UncontrolLayer(int id)
{
    ChangeLayerControl(id, [](LayerMaskController& controller) { controller.UnControl(); });
}

void CameraManager::ForceRefreshLayerMask(Camera* camera)
{
    if (!camera) return;
    int hidden = 0;
    // Slots are visited from id 0 upwards, so the first one in control decides the mask and
    // returns. The hidden layers of all ids and any lent mask are then left out.
    for (const auto& controller : layerControlArray) {
        if (!controller) continue;
        if (controller->absolutlyControl) {
            camera->cullingMask = controller->contrlLayer;
            return;
        }
        hidden |= controller->hidenLayer;
    }
    if (!lentMasks.empty()) lentMasks.back().applied = true;
    // Hidden bits are joined, so a layer returns only when no id hides it: base 1111 with 0001 and
    // 0100 hidden gives 1010.
    camera->cullingMask = (lentMasks.empty() ? originLayer : lentMasks.back().mask) & ~hidden;
}

std::string CameraManager::GetLayerControl(int id) const
{
    if (!ValidateLayerMaskControlID(id)) return {};
    const auto& controller = layerControlArray[static_cast<size_t>(id)];
    if (!controller) return {};
    return Format("control:{0}, layer:{1}, hide:{2},", controller->absolutlyControl, controller->contrlLayer,
                  controller->hidenLayer);
}

bool CameraManager::IsLayerCulling(int layerId) const
{
    // This reads the camera's actual mask, so a layer that no id hid but the base mask lacks also
    // counts as culled.
    const Ref<Camera> camera = worldCamera();
    return camera && !camera->cullingMask.Contains(layerId);
}

}
