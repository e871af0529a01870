/*
 * Lets go of cached assets in several depths, from a sweep of the manager's own maps to the
 * teardown on the way back to login. The other three entry points clear caches and managers
 * outside this class and also run TryShrinkCaches, which shrinks the counting caches and then
 * drops names whose asset is gone. OnBackToLogin relies on its order: holders of assets first,
 * then the sweep, then bundles and shaders, and the weather restarts last. Managers that don't
 * exist at that moment are skipped.
 */
#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "character/animation/footsteps_manager.h"
#include "character/face/facial_view.h"
#include "character/lighting/character_light_controller.h"
#include "character/lighting/light_manager.h"
#include "character/render/shader_view.h"
#include "effects/manager/scene_effect_manager.h"
#include "entities/managers/entity_manager.h"
#include "render/environment/passes/uv_noise_manager.h"
#include "render/utility/separate_alpha_utility.h"
#include "render/utility/textures/dynamic_mask_generator.h"
#include "resources/bundles/asset_bundle_manager.h"
#include "resources/caches/asset_cache_base.h"
#include "resources/caches/effect_cache.h"
#include "resources/caches/instance_cache.h"
#include "resources/caches/preload_manager.h"
#include "resources/resources_manager.h"
#include "ui/avatar/ui_avatar.h"
#include "ui/effects/scene_ui_object.h"
#include "ui/framework/ui_manager.h"
#include "ui/hud/damage/damage_number_manager.h"
#include "ui/hud/minimap/ui_mini_map_manager.h"
#include "ui/hud/plates/top_logo_manager.h"
#include "weather/weather_manager.h"
#include "weather/weather_system.h"

namespace Draxen::Manager
{

using Load::EffectCache;
using Load::InstanceCache;
using Weather::WeatherManager;

void ResourcesManager::TryShrinkCaches()
{
    if (!initilized) return;
    // prefabCache is left out: templates are destroyed through unloadQueue, once their count has
    // dropped to zero.
    for (const auto& cache : {otherCache, meshCache, materialCache, textureCache, atlasSpriteCache}) cache->TryShrinkCache(true);
    // The order of these sweeps matters, as each relies on the one before. If the object with id 7
    // is gone, its entry leaves assetCache first, then the name that points to 7 leaves its bundle
    // in assetIndex, and a bundle left without names goes last.
    std::erase_if(assetCache, [](const auto& cached) { return !cached.second; });
    for (auto& [name, bundle] : assetIndex)
        std::erase_if(bundle, [this](const auto& known) { return !assetCache.contains(known.second); });
    std::erase_if(assetIndex, [](const auto& bundle) { return bundle.second.empty(); });
}

void ResourcesManager::ClearUnusedAssets()
{
    if (EffectCache::HasInstance()) EffectCache::Instance().Clear(true);
    // Passes false, while the return to login passes true to the same Clear.
    if (InstanceCache::HasInstance()) InstanceCache::Instance().Clear(false);
    TryShrinkCaches();
}

void ResourcesManager::ClearCache()
{
    ClearShaderCache(false);
    Game::FacialView::ClearCacheWhenChangeScene();
    TryShrinkCaches();
    if (AppFacade::footstepsManager) AppFacade::footstepsManager->StopFootStep(true);
}

void ResourcesManager::OnBackToLogin()
{
    if (EffectCache::HasInstance()) EffectCache::Instance().Clear(true);
    if (AppFacade::entityManager) AppFacade::entityManager->ClearShellAssetCache();
    if (InstanceCache::HasInstance()) InstanceCache::Instance().Clear(true);
    if (PreloadManager::HasInstance()) PreloadManager::Instance().Clear();
    if (AppFacade::toplogoManager) AppFacade::toplogoManager->ClearAllAssets();
    if (AppFacade::damageNumberManager) AppFacade::damageNumberManager->ClearAllAssets();
    if (AppFacade::uiMiniMapManager) AppFacade::uiMiniMapManager->ClearAllAssets();
    if (AppFacade::lightManager) AppFacade::lightManager->OnBackToLogin();
    if (AppFacade::cameraManager) AppFacade::cameraManager->OnBackToLogin();
    SceneEffectManager::TryResetInstance();
    if (AppFacade::uiManager) AppFacade::uiManager->ClearUIAssets();
    Weather::WeatherSystem::DestroyInstance();
    CharacterLightController::DestroyInstance();

    // What classes share among their objects.
    Game::ShaderView::UnloadAllResources();
    GUIs::UIAvatar::ClearStaticAssets();
    SceneUI::SceneUIObject::ClearStaticAssets();
    UVnoiseManager::ClearStaticAssets();
    GraphicUtility::SeparateAlphaUtility::Clear();
    GraphicUtility::DynamicMaskGenerator::DestroyStaticResources();

    // Runs after the clears above, so that assets they have just released are swept in the same
    // pass.
    TryShrinkCaches();
    Load::AssetBundles::AssetBundleManager::ClearCache();
    ClearShaderCache(true);
    // Has to follow ClearShaderCache(true), or the shaders loaded by the restart would be cleared
    // along with the old ones.
    if (const Ref<WeatherManager> weather = WeatherManager::instance) {  // restarted, so that it loads its shaders again
        weather->SetEnabled(false);
        weather->SetEnabled(true);
    }
}

}
