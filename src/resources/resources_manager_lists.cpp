#include "resources/resources_manager.h"

namespace Draxen::Manager
{

void ResourcesManager::InitResConfigLevel() {}

ResourcesManager::LoadMethod ResourcesManager::GetAssetsExtraFilePath(std::string_view relPath, std::string& loadPath)
{
    loadPath = relPath;
    return LoadMethod::None;
}

void ResourcesManager::EnableGamePlayResCollect(bool enable, std::string_view name) {}

void ResourcesManager::CollectGamePlayRes(std::string_view assetPath) {}

void ResourcesManager::CollectGamePlayResWrap(std::string_view bundleName, std::string_view assetName) {}

void ResourcesManager::CollectWrap(std::string_view bundleName, std::string_view assetName) {}

}
