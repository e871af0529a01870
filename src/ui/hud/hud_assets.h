#pragma once

#include "app/app_facade.h"
#include "resources/resources_manager.h"

// Assets that the head-up display loads outside any session.

namespace Draxen::Hud
{

/// Null when it is missing.
template <class T>
Ref<T> LoadAsset(std::string_view bundle, std::string_view name = {})
{
    if (!AppFacade::resManager) return nullptr;
    return AppFacade::resManager->LoadAsset<T>(bundle, name, Manager::LoadSessionKey::InvalidKey);
}

/// Leaves `asset` null. At a restart the resources manager may have ended first, and given up everything itself.
template <class T>
void ReleaseAsset(Ref<T>& asset, bool force = false)
{
    const auto resources = AppFacade::resManager;
    if (resources && resources->textureCache) resources->UnloadAsset(asset, force, Manager::LoadSessionKey::InvalidKey);
    asset = nullptr;
}

}
