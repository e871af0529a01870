#include "resources/resources_manager.h"

#include "app/managers.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/render/shader.h"

namespace Draxen::Manager
{

using DZ::Utils::GameLog;

std::vector<const Type*> ResourcesManager::GetDeps()
{
    return {&typeOf<Load::AssetBundles::AssetBundleManager>};
}

Ref<Object> ResourcesManager::LoadAsset(std::string_view, const Type&, std::string_view, int, bool)
{
    GameLog::Debug("LoadAsset error, not initilized");
    return nullptr;
}

Ref<Shader> ResourcesManager::GetShaderByName(std::string_view shaderName)
{
    return Shader::Find(shaderName);
}

void ResourcesManager::OnObjectDestroy(Component* owner) {}

void ResourcesManager::OnDestroyEntity(uint32_t entityId) {}

void ResourcesManager::Describe(TypeBuilder<ResourcesManager>& t)
{
    t.Name("Draxen.Manager.ResourcesManager").Base<DZ::Core::BaseMonoManager>();
}

static const Registered<ResourcesManager> registered;

}
