/*
 * Loads and releases rig objects and passes rig requests to the virtual camera processor. Each
 * loaded rig is kept as a pair of instance and source asset, and the asset is released once the
 * instance is gone. Requests to the rig camera are dropped while the processor has none.
 */
#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "camera/virtual/rigs/combine_rig_camera.h"
#include "camera/virtual/virtual_camera_processor.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "resources/resources_manager.h"

namespace Draxen::Manager
{

// Combining comes first, because the refresh acts only on a rigCamera that exists.
void CameraManager::InitRigEnv()
{
    vcProcessor().CombineRig();
    RefreshRigTarget();
}

void CameraManager::RefreshRigTarget()
{
    if (const auto& bridge = vcProcessor().rigCamera) bridge->RefreshRigTarget(worldCamera().Get());
}

void CameraManager::RefreshRigBlendTime(float time)
{
    if (const auto& bridge = vcProcessor().rigCamera) bridge->RefreshRigBlendTime(time);
}

void CameraManager::ClearRigInput()
{
    if (const auto& bridge = vcProcessor().rigCamera) bridge->ClearInput();
}

Ref<GameObject> CameraManager::LoadRig(std::string_view path)
{
    const auto source = AppFacade::resManager->LoadAsset<GameObject>(path, LoadSessionKey::InvalidKey);
    if (!source) return nullptr;
    const Ref<GameObject> instance = ResourcesManager::ResInstantiate(source);
    rigTemplateMap.push_back({instance, source});
    if (const auto& bridge = vcProcessor().rigCamera) bridge->StoreRigVCam(instance.Get());
    return instance;
}

void CameraManager::UnloadRig(GameObject* instance)
{
    if (instance) {
        for (Rig& rig : rigTemplateMap) {
            // DestroyLater leaves the object in place for now, so the reference is cleared by hand
            // for the sweep to count it as gone.
            if (rig.instance.Get() == instance) rig.instance = nullptr;  // its template is released below
        }
        DestroyLater(instance);
    }
    // Runs for a null instance too, which makes that call a plain sweep for rigs destroyed
    // elsewhere.
    ValidateRigTemplateMap();
}

void CameraManager::ValidateRigTemplateMap()
{
    // Assets are released before the entries that name them are erased. A path loaded twice has
    // two entries, so its two loads are matched by two unloads.
    for (Rig& rig : rigTemplateMap) {
        if (!rig.instance) AppFacade::resManager->UnloadAsset(rig.source, LoadSessionKey::InvalidKey);
    }
    std::erase_if(rigTemplateMap, [](const Rig& rig) { return !rig.instance; });
}

}
