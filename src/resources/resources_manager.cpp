#include "resources/resources_manager.h"

#include "app/managers.h"
#include "host/object/describe.h"

namespace Draxen::Manager
{

std::vector<const Type*> ResourcesManager::GetDeps()
{
    return {&typeOf<Load::AssetBundles::AssetBundleManager>};
}

void ResourcesManager::OnObjectDestroy(Component* owner) {}

void ResourcesManager::OnDestroyEntity(uint32_t entityId) {}

void ResourcesManager::Describe(TypeBuilder<ResourcesManager>& t)
{
    t.Name("Draxen.Manager.ResourcesManager").Base<DZ::Core::BaseMonoManager>();
}

static const Registered<ResourcesManager> registered;

}
