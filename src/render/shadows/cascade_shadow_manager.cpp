#include "render/shadows/cascade_shadow_manager.h"

#include "app/managers.h"
#include "host/object/describe.h"

namespace Draxen::Manager
{

std::vector<const Type*> CascadeShadowManager::GetDeps()
{
    return {&typeOf<LightSystem::LightManager>, &typeOf<ResourcesManager>};
}

void CascadeShadowManager::Describe(TypeBuilder<CascadeShadowManager>& t)
{
    t.Name("Draxen.Manager.CascadeShadowManager").Base<DZ::Core::BaseManager>();
}

static const Registered<CascadeShadowManager> registered;

}
