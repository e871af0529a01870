/*
 * Sets up and tears down the caches, queues and tables of the resource manager, and passes
 * requests to preload on to the managers that carry them out. `InitResourcesManager` makes what
 * `CommonUpdate` works on, and `InitAssetManager` connects the bundle manager to the bookkeeping
 * here. `Destroy` returns the manager to its state before the init, so that it can be set up anew.
 * `Describe` gives the names under which methods can be called.
 */
#include "resources/resources_manager.h"

#include "app/app_facade.h"
#include "app/const/shader_config_data.h"
#include "character/animation/manager/playable_manager.h"
#include "character/render/shader_view.h"
#include "host/object/describe.h"
#include "host/scene/scenes.h"
#include "resources/async_load_config.h"
#include "resources/bundles/asset_bundle_manager.h"
#include "resources/caches/asset_cache_base.h"
#include "resources/caches/preload_manager.h"
#include "resources/instantiate/instantiate_queue_async.h"
#include "resources/instantiate/instantiate_queue_multi_frame.h"
#include "ui/framework/ui_sprite_atlas_manager.h"
#include "update/launcher/message_box_proxy.h"

namespace Draxen::Manager
{

using Load::AssetBundles::AssetBundleManager;
using Utility::AsyncLoadConfig;

std::vector<const Type*> ResourcesManager::GetDeps()
{
    // `InitAssetManager` and `Destroy` both call into the bundle manager.
    return {&typeOf<AssetBundleManager>};
}

bool ResourcesManager::InitResourcesManager()
{
    // A second call must change nothing: new caches would replace the counts of assets that are
    // still in use.
    if (std::exchange(initilized, true)) return true;
    UISpriteAtlasManager::Instance().Setup();
    PreloadManager::Instance().Setup(&gameObject());  // the scene object that carries all managers
    queueMultiFrame = Make<Game::InstantiateQueueMultiFrame>();
    queueAsync = Make<Game::InstantiateQueueAsync>();
    meshCache = Make<Load::MeshCache>();
    textureCache = Make<Load::TextureCache>();
    materialCache = Make<Load::MaterialCache>();
    prefabCache = Make<Load::PrefabCache>();
    atlasSpriteCache = Make<Load::AtlasSpriteCache>();
    otherCache = Make<Load::OtherCache>();
    // Both events are added under `this`, the key by which `Destroy` removes them.
    Scenes::made.Add(this, &ResourcesManager::OnSceneMade);
    Scenes::unloaded.Add(this, &ResourcesManager::OnSceneUnloaded);
    return true;
}

void ResourcesManager::InitAssetManager()
{
    // The callbacks are in place before the bundle manager is initialized, so that nothing it does
    // from then on goes by uncounted.
    AssetBundleManager::IsBundleExists = &ResourcesManager::IsBundleExists;
    AssetBundleManager::OnAssetLoaded = Call(this, &ResourcesManager::OnAssetLoaded);
    AssetBundleManager::OnAssetAsyncLoadCancel = Call(this, &ResourcesManager::OnAssetAsyncLoadCancel);
    AssetBundleManager::InitializeSync();
}

void ResourcesManager::CommonUpdate()
{
    // The queues and caches are null before the init and after `Destroy`; this flag keeps the
    // calls below away from them.
    if (!initilized) return;
    queueMultiFrame->OnUpdate();
    queueAsync->OnUpdate();
    // The prefab cache and `otherCache` get no update here.
    for (const auto& cache : {meshCache, materialCache, textureCache, atlasSpriteCache}) cache->CommonUpdate();
}

void ResourcesManager::Destroy()
{
    BaseMonoManager::Destroy();
    // Ends a speed-up that is still on, which would otherwise outlast the manager.
    AsyncLoadConfig::Restore();
    // From here on `CommonUpdate` does nothing, and a later `InitResourcesManager` builds
    // everything again.
    initilized = false;
    // Static, so it would keep its value beyond this manager if it weren't reset.
    resConfigLevel = ResConfigLevel::None;
    sceneName.clear();
    effectCostCount = 0;
    queueMultiFrame = queueAsync = nullptr;
    meshCache = materialCache = textureCache = prefabCache = atlasSpriteCache = otherCache = nullptr;
    assetIndex.clear();
    assetCache.clear();
    unloadQueue.clear();
    // The caches are gone by now, so no scene event may reach this object any more.
    Scenes::made.Remove(this);
    Scenes::unloaded.Remove(this);
    reportCache.clear();
    // Static as well: answers about bundles would otherwise carry over to the next set-up.
    bundleExistCache.clear();
    shaderMap = nullptr;
    shaderCache.clear();
    shaderQuality = nullptr;
    shaderPreloaded = false;
    ShaderConfigData::Clear();
    Game::ShaderView::ClearMaterialPool();  // its keys are shaders, which go now
    // The bundles go last, once the caches, the index and the shaders above have let go of what
    // came from them.
    AssetBundleManager::UnloadAllAssetBundles();
}

void ResourcesManager::Preload(std::string_view path, bool isStatic, int num)
{
    // Without a preload manager the wish is dropped, not kept for later.
    if (PreloadManager::HasInstance()) PreloadManager::Instance().Preload(path, isStatic, num);
}

void ResourcesManager::RemovePreload(std::string_view path)
{
    if (PreloadManager::HasInstance()) PreloadManager::Instance().Remove(path);
}

void ResourcesManager::PreloadAnim(std::string_view ctrlPath)
{
    // Does nothing while there is no playable manager; the same holds for the next four methods.
    if (AppFacade::playableManager) AppFacade::playableManager->PreloadAnimatorCtrl(ctrlPath);
}

void ResourcesManager::RemovePreloadAnim(std::string_view ctrlPath)
{
    if (AppFacade::playableManager) AppFacade::playableManager->RemovePreloadAnimatorCtrl(ctrlPath);
}

void ResourcesManager::PreloadSkillAnim(std::string_view ctrlPath)
{
    if (AppFacade::playableManager) AppFacade::playableManager->PreloadCtrlSkills(ctrlPath);
}

void ResourcesManager::RemovePreloadSkillAnim(std::string_view ctrlPath)
{
    if (AppFacade::playableManager) AppFacade::playableManager->RemovePreloadCtrlSkills(ctrlPath);
}

void ResourcesManager::PreloadPubgAnim(bool isPubg)
{
    if (AppFacade::playableManager) AppFacade::playableManager->PreloadPubgAnim(isPubg);
}

void ResourcesManager::SpeedUpAsyncLoad(bool enable)
{
    // Calls aren't counted here: a single `false` asks for the normal settings, however many times
    // `true` came before.
    enable ? AsyncLoadConfig::SpeedUp() : AsyncLoadConfig::Restore();
}

void ResourcesManager::ClearLocalData()
{
    InitScene::MessageBoxProxy::RepairAndReboot();
}

// Callers look methods up by these strings, so a string has to stay as it is when its C++ method
// is renamed.
void ResourcesManager::Describe(TypeBuilder<ResourcesManager>& t)
{
    t.Name("Draxen.Manager.ResourcesManager").Base<DZ::Core::BaseMonoManager>();
    t.Method("LoadLevel", &ResourcesManager::LoadLevel);
    t.Method("JobStreamLoadLevel", &ResourcesManager::JobStreamLoadLevel);
    t.Method("JobStreamLoadSameLevel", &ResourcesManager::JobStreamLoadSameLevel);
    t.Method("UnloadActiveScene", &ResourcesManager::UnloadActiveScene);
    t.Method("UnloadSceneByName", &ResourcesManager::UnloadSceneByName);
    t.Method("ClearUnusedAssets", &ResourcesManager::ClearUnusedAssets);
    t.Method("ClearCache", &ResourcesManager::ClearCache);
    t.Method("SpeedUpAsyncLoad", &ResourcesManager::SpeedUpAsyncLoad);
    t.Method("OnBackToLogin", &ResourcesManager::OnBackToLogin);
    t.Method("ClearLocalData", &ResourcesManager::ClearLocalData);
    t.Method("DebugPrintCache", &ResourcesManager::DebugPrintCache);
    t.Method("SetShaderQuality", &ResourcesManager::SetShaderQuality);
    // `ResInstantiate` is a static template, which has no single address to pass. The lambda
    // settles its type as `Object` and takes the manager only to be callable like a method. The
    // two entries share a name and differ in their arguments.
    t.Method("ResInstantiate", [](ResourcesManager&, Ref<Object> source) { return ResInstantiate(source); });
    t.Method("ResInstantiate", [](ResourcesManager&, Ref<Object> source, Transform* parent, bool worldPositionStays) {
        return ResInstantiate(source, parent, worldPositionStays);
    });
    t.Method("Preload", &ResourcesManager::Preload);
    t.Method("RemovePreload", &ResourcesManager::RemovePreload);
    t.Method("PreloadAnim", &ResourcesManager::PreloadAnim);
    t.Method("RemovePreloadAnim", &ResourcesManager::RemovePreloadAnim);
    t.Method("PreloadSkillAnim", &ResourcesManager::PreloadSkillAnim);
    t.Method("RemovePreloadSkillAnim", &ResourcesManager::RemovePreloadSkillAnim);
    t.Method("PreloadPubgAnim", &ResourcesManager::PreloadPubgAnim);
    t.Method("IsAssetExists", &ResourcesManager::IsAssetExists);
    t.Method("EnableGamePlayResCollect", &ResourcesManager::EnableGamePlayResCollect);
    t.Method("CollectGamePlayRes", &ResourcesManager::CollectGamePlayRes);
}

static const Registered<ResourcesManager> registered;

}
