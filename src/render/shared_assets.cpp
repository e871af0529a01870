/*
 * Loads and unloads assets through the resources manager under the invalid session key; without a
 * manager, loading gives null and unloading does nothing.
 */
#include "render/shared_assets.h"

#include "app/app_facade.h"
#include "resources/resources_manager.h"

namespace Draxen
{

using Manager::LoadSessionKey;

Ref<Object> SharedAssets::Load(std::string_view path, const Type& type, std::string_view asset)
{
    return AppFacade::resManager ? AppFacade::resManager->LoadAsset(path, type, asset, LoadSessionKey::InvalidKey) : nullptr;
}

void SharedAssets::Unload(Ref<Object> asset)
{
    if (asset && AppFacade::resManager) AppFacade::resManager->UnloadAsset(asset, LoadSessionKey::InvalidKey);
}

}
