/*
 * Follows a level through two stages, the wait for its bundle and the load of its scene.
 * `OnSceneBundleLoaded` leads from the first to the second, the scene event notes whether the
 * wanted scene appeared, and the end of the operation settles success or error. The state changes
 * come from these callbacks, not from updates.
 */
#include "resources/requests/level_request.h"

#include "app/app_facade.h"
#include "app/async_request_manager.h"
#include "host/object/describe.h"
#include "host/scene/scenes.h"
#include "resources/bundles/asset_bundle_manager.h"

namespace Draxen::Load
{

using AssetBundles::AssetBundleManager;

LevelRequest::LevelRequest(std::string_view bundleName, std::string_view levelName, bool additive)
    : state(RequestState::LOADING_BUNDLE), bundleName(bundleName), levelName(levelName), additive(additive)
{}

Held<LevelRequest> LevelRequest::CreateEmptyRequest(Held<AsyncOperation> asyncOperation)
{
    const auto request = Make<LevelRequest>();
    // There is no level name to compare here, so the end of the operation has to count as success
    // by itself.
    request->isThere = true;
    request->Follow(std::move(asyncOperation));
    AppFacade::asyncManager->HoldRequest(request);
    return request;
}

float LevelRequest::progress() const
{
    if (state == RequestState::LOADING_BUNDLE) return 0.5f;
    // A scene load at 0.4 gives 0.5 + 0.5 * 0.4 = 0.7.
    return asyncOperation ? 0.5f + 0.5f * asyncOperation->progress() : 1;
}

void LevelRequest::OnSceneBundleLoaded()
{
    // Listens before the load begins, so that the scene's event can't be missed.
    Scenes::loaded.Add(this, &LevelRequest::OnSceneLoaded);
    Follow(Scenes::LoadAsync(levelName, additive));
}

/// The load keeps the request, which gives the bundle back whether or not anybody still waits for it.
void LevelRequest::Follow(Held<AsyncOperation> sceneLoad)
{
    state = RequestState::LOADING_ASSET;
    asyncOperation = std::move(sceneLoad);
    // Request and operation now hold each other until `OnSceneLoadDone` drops the operation.
    asyncOperation->completed.Add([request = Held(this)](AsyncOperation*) { request->OnSceneLoadDone(); });
}

void LevelRequest::OnSceneLoaded(Scene& scene)
{
    // Compares what follows the last slash: `a/b` gives `b`. Without a slash npos + 1 wraps to 0,
    // and the whole name counts. Once found, a later scene with another name changes nothing.
    isThere = isThere || scene.name == levelName.substr(levelName.rfind('/') + 1);
}

void LevelRequest::OnSceneLoadDone()
{
    asyncOperation = nullptr;
    Scenes::loaded.Remove(this);
    if (!isThere) error = "There is no level " + levelName;
    state = isThere ? RequestState::SUCCESS : RequestState::ERROR;
    // A request for a scene already on its way has no bundle name, and so nothing to give back.
    if (!bundleName.empty()) AssetBundleManager::UnloadAssetBundle(bundleName, true);
}

void LevelRequest::Describe(TypeBuilder<LevelRequest>& t)
{
    t.Name("Draxen.Load.LevelRequest").Base<AsyncRequest>();
    t.Constructor<>();
    t.Constructor<std::string_view, std::string_view, bool>();
}

static const Registered<LevelRequest> registered;

}
