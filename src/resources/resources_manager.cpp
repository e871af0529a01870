#include "resources/resources_manager.h"

#include "app/managers.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/render/shader.h"
#include "host/render/texture.h"
#include "host/scene/async_operation.h"

namespace Draxen::Manager
{

std::vector<const Type*> ResourcesManager::GetDeps()
{
    return {&typeOf<Load::AssetBundles::AssetBundleManager>};
}

// Without its start the manager answers as the contract says: nothing is loaded.
void ResourcesManager::InitResConfigLevel() {}
bool ResourcesManager::InitResourcesManager()
{
    return false;
}
void ResourcesManager::InitAssetManager() {}
void ResourcesManager::InitShaderMap() {}
void ResourcesManager::InitShaderBlobPath() {}
void ResourcesManager::CommonUpdate() {}
void ResourcesManager::Destroy() {}

Ref<Object> ResourcesManager::LoadAsset(std::string_view, const Type&, std::string_view, int, bool)
{
    GameLog::Debug("LoadAsset error, not initilized");
    return nullptr;
}

Ref<Object> ResourcesManager::LoadUIAsset(std::string_view, const Type&, std::string_view, bool)
{
    GameLog::Debug("LoadUIAsset error, not initilized");
    return nullptr;
}

void ResourcesManager::LoadAssetAsync(std::string_view, std::string_view, const Type&, int64_t& taskId, LoadAssetCallback, int,
                                      bool)
{
    taskId = 0;
    GameLog::Debug("LoadAssetAsync error, not initilized");
}

void ResourcesManager::LoadAssetAsync(std::string_view bundleName, const Type& type, int64_t& taskId, LoadAssetCallback callback,
                                      int sessionKey, bool forceUnloadAssetBundle)
{
    LoadAssetAsync(bundleName, {}, type, taskId, std::move(callback), sessionKey, forceUnloadAssetBundle);
}

void ResourcesManager::CancelAssetAsyncTask(int64_t) {}

Ref<Texture2D> ResourcesManager::LoadStreamingTexture(std::string_view, int)
{
    GameLog::Debug("LoadStreamingTexture error, not initilized");
    return nullptr;
}

void ResourcesManager::LoadStreamingTextureAsync(std::string_view, int, int64_t& asyncTaskId, LoadAssetCallback)
{
    asyncTaskId = 0;
    GameLog::Debug("LoadStreamingTextureAsync error, not initilized");
}

Ref<Sprite> ResourcesManager::LoadAtlasSprite(std::string_view, std::string_view)
{
    return nullptr;
}
void ResourcesManager::LoadAtlasSpriteAsync(std::string_view, std::string_view, int64_t& taskId, Callback<void(Ref<Sprite>)>)
{
    taskId = 0;
}
Ref<Object> ResourcesManager::TryGetFromCache(std::string_view, std::string_view, const Type&, int)
{
    return nullptr;
}
bool ResourcesManager::IsBundleExists(std::string_view)
{
    return false;
}
bool ResourcesManager::IsAssetExists(std::string_view)
{
    return false;
}
void ResourcesManager::InvalidateBundleExistCache() {}

void ResourcesManager::UnloadAsset(Ref<Object>&, bool, int)
{
    GameLog::Debug("UnloadAsset error, not initilized");
}
void ResourcesManager::RegisterMaterial(Material*) {}
void ResourcesManager::UnRegisterMaterial(Material*) {}
void ResourcesManager::RegisterSceneCache(std::string_view) {}
void ResourcesManager::UnRegisterSceneCache(std::string_view) {}
void ResourcesManager::OnAssetLoaded(std::string_view, std::string_view, Ref<Object>) {}
void ResourcesManager::OnAssetUnloaded(const Ref<Object>&) {}
void ResourcesManager::ClearUnusedAssets() {}
void ResourcesManager::ClearCache() {}
void ResourcesManager::OnBackToLogin() {}

int ResourcesManager::ResInstantiateAsync(Component* behaviour, const Ref<GameObject>& source, AfterInstantiate afterInstantiate)
{
    return ResInstantiateAsync(behaviour, source, nullptr, false, std::move(afterInstantiate), 0);
}
int ResourcesManager::ResInstantiateAsync(Component*, const Ref<GameObject>&, Transform*, bool, AfterInstantiate, int64_t)
{
    return 0;
}
int ResourcesManager::ResInstantiateAsyncExt(Component*, const Ref<GameObject>&, ExtensionInstantiate)
{
    return 0;
}
int ResourcesManager::ResInstantiateAsyncExt(Component*, const Ref<GameObject>&, Transform*, bool, ExtensionInstantiate)
{
    return 0;
}
int ResourcesManager::SceneResInstantiateAsync(const Ref<GameObject>&, Vector3, Quaternion, Transform*, AfterInstantiate)
{
    return 0;
}
void ResourcesManager::OnObjectDestroy(Component*) {}
void ResourcesManager::OnDestroyEntity(uint32_t) {}
void ResourcesManager::StopInstantiateById(int64_t) {}
void ResourcesManager::StopSceneInstantiateById(int) {}
void ResourcesManager::StopResInstantiateAsync(Component*, int, int64_t) {}
bool ResourcesManager::useRealAsyncLoad() const
{
    return false;
}

Held<Load::LevelRequest> ResourcesManager::LoadLevel(std::string_view, bool)
{
    return nullptr;
}
Held<JobStream::StreamRequest> ResourcesManager::JobStreamLoadLevel(std::string_view, Vector3)
{
    return nullptr;
}
Held<JobStream::StreamRequest> ResourcesManager::JobStreamLoadSameLevel(Vector3)
{
    return nullptr;
}
Held<AsyncOperation> ResourcesManager::UnloadActiveScene()
{
    return nullptr;
}
Held<AsyncOperation> ResourcesManager::UnloadSceneByName(std::string_view)
{
    return nullptr;
}

void ResourcesManager::Preload(std::string_view, bool, int) {}
void ResourcesManager::RemovePreload(std::string_view) {}
void ResourcesManager::PreloadAnim(std::string_view) {}
void ResourcesManager::RemovePreloadAnim(std::string_view) {}
void ResourcesManager::PreloadSkillAnim(std::string_view) {}
void ResourcesManager::RemovePreloadSkillAnim(std::string_view) {}
void ResourcesManager::PreloadPubgAnim(bool) {}
void ResourcesManager::SpeedUpAsyncLoad(bool) {}

void ResourcesManager::SetShaderQuality(Quality::ShaderQuality*) {}
Ref<Shader> ResourcesManager::GetShaderByName(std::string_view shaderName)
{
    return Shader::Find(shaderName);
}
Ref<Shader> ResourcesManager::LoadShader(std::string_view name)
{
    return Shader::Find(name);
}
ResourcesManager::LoadMethod ResourcesManager::GetAssetsExtraFilePath(std::string_view relPath, std::string& loadPath)
{
    loadPath = relPath;
    return LoadMethod::None;
}
void ResourcesManager::EnableGamePlayResCollect(bool, std::string_view) {}
void ResourcesManager::CollectGamePlayRes(std::string_view) {}
void ResourcesManager::ClearLocalData() {}

void ResourcesManager::Describe(TypeBuilder<ResourcesManager>& t)
{
    t.Name("Draxen.Manager.ResourcesManager").Base<DZ::Core::BaseMonoManager>();
}

static const Registered<ResourcesManager> registered;

}
