#include "app/app_facade.h"
#include "host/render/shader.h"
#include "resources/resources_manager.h"

namespace Draxen::Manager
{

void ResourcesManager::InitShaderMap() {}

void ResourcesManager::InitShaderBlobPath() {}

void ResourcesManager::SetShaderQuality(Quality::ShaderQuality* newQuality) {}

Ref<Shader> ResourcesManager::GetShaderByName(std::string_view shaderName)
{
    return Shader::Find(shaderName);
}

Ref<Shader> ResourcesManager::LoadShader(std::string_view name)
{
    return AppFacade::resManager ? AppFacade::resManager->GetShaderByName(name) : nullptr;
}

void ResourcesManager::ClearShaderCache(bool all) {}

}
