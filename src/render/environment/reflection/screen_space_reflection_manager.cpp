/*
 * Turns quality levels into two shader keywords, one for water and one for floors, and switches
 * the registered floor objects along with theirs. The quality manager's events drive both, and the
 * objects register themselves when they start.
 */
#include "render/environment/reflection/screen_space_reflection_manager.h"

#include "app/app_facade.h"
#include "host/object/describe.h"
#include "host/render/materials/shader_globals.h"
#include "host/scene/game_object.h"
#include "render/environment/surroundings.h"
#include "render/quality/quality_manager.h"

namespace Draxen::ScreenSpaceReflection
{

std::vector<const Type*> ScreenSpaceReflectionManager::GetDeps()
{
    // `Init` reads the quality and subscribes to its manager, so that one has to come first.
    return {&typeOf<Quality::QualityManager>};
}

void ScreenSpaceReflectionManager::Init()
{
    if (const auto& quality = AppFacade::qualityManager) {
        if (SceneQuality()) ssrEnabled = SceneQuality()->screenSpaceReflection;
        quality->onApplyScreenSpaceReflectionLevelWithSwitch.Add(this, &ScreenSpaceReflectionManager::SetSSRActive);
        quality->onApplyScreenSpaceReflectionLevel.Add(this, &ScreenSpaceReflectionManager::ApplyWaterScreenSpaceReflection);
    } else {
        ssrEnabled = false;
    }
    ssrObjs.emplace();
    ApplyWaterScreenSpaceReflection();
}

void ScreenSpaceReflectionManager::Destroy()
{
    ssrObjs.reset();
    if (const auto& quality = AppFacade::qualityManager) {
        quality->onApplyScreenSpaceReflectionLevelWithSwitch.Remove(this);
        quality->onApplyScreenSpaceReflectionLevel.Remove(this);
    }
}

void ScreenSpaceReflectionManager::ApplyWaterScreenSpaceReflection()
{
    // Without scene settings the keyword stays as it is.
    if (const auto* quality = SceneQuality()) ShaderGlobals::keywords().Set("_SSR", quality->waterSSROn);
}

void ScreenSpaceReflectionManager::SetSSRActive(bool enable)
{
    // Before `Init` and after `Destroy` there is no list, and the request doesn't change the
    // stored state.
    if (ssrObjs && std::exchange(ssrEnabled, enable) != enable) {
        // A copy, because activating an object can run code that registers or unregisters one.
        for (const Ref<GameObject>& obj : std::vector(*ssrObjs)) {
            if (obj) obj->SetActive(enable);
        }
    }
    // Set even if the state is unchanged: `Init` takes the state from the settings without setting
    // this keyword.
    ShaderGlobals::keywords().Set("_SSRFLOOR", ssrEnabled);
}

void ScreenSpaceReflectionManager::RegisterSSRObject(GameObject* obj)
{
    if (!obj || !ssrObjs) return;
    if (std::ranges::count(*ssrObjs, Ref<GameObject>(obj)) == 0) ssrObjs->push_back(obj);
    // An object that registers late gets the present state, and registering twice only applies it
    // again.
    obj->SetActive(ssrEnabled);
}

void ScreenSpaceReflectionManager::UnregisterSSRObject(GameObject* obj)
{
    if (ssrObjs) std::erase(*ssrObjs, Ref<GameObject>(obj));
}

void ScreenSpaceReflectionObject::Start()
{
    // Kept, so that `OnDestroy` unregisters from the same manager.
    ssrManager = AppFacade::ssrManager;
    if (ssrManager) ssrManager->RegisterSSRObject(&gameObject());
}

void ScreenSpaceReflectionObject::OnDestroy()
{
    if (ssrManager) ssrManager->UnregisterSSRObject(&gameObject());
}

void ScreenSpaceReflectionManager::Describe(TypeBuilder<ScreenSpaceReflectionManager>& t)
{
    t.Name("Draxen.ScreenSpaceReflection.ScreenSpaceReflectionManager").Base<DZ::Core::BaseManager>();
}

void ScreenSpaceReflectionObject::Describe(TypeBuilder<ScreenSpaceReflectionObject>& t)
{
    t.Name("Draxen.ScreenSpaceReflection.ScreenSpaceReflectionObject").Base<Component>();
}

static const Registered<ScreenSpaceReflectionManager, ScreenSpaceReflectionObject> registered;

}
