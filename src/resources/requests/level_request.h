#pragma once

#include "resources/requests/async_request.h"

#include <string>

namespace Draxen::Load
{

/// Follows the load of a level: first of its bundle, then of the scene in it.
class LevelRequest : public AsyncRequest
{
public:
    enum class RequestState : int { INIT, LOADING_BUNDLE, LOADING_ASSET, SUCCESS, ERROR };

    LevelRequest() = default;
    LevelRequest(std::string_view bundleName, std::string_view levelName, bool additive);
    /// For a scene that is on its way already.
    static Held<LevelRequest> CreateEmptyRequest(Held<AsyncOperation> asyncOperation);

    bool isDone() const override { return state == RequestState::SUCCESS || state == RequestState::ERROR; }
    float progress() const override;  // 0.5 when the scene begins
    void OnSceneBundleLoaded();       // or given up

    RequestState state = RequestState::INIT;

    static void Describe(TypeBuilder<LevelRequest>& t);

protected:
    void OnStart() override {}
    void OnUpdate() override {}

private:
    void Follow(Held<AsyncOperation> sceneLoad);
    void OnSceneLoaded(Scene& scene);
    void OnSceneLoadDone();

    std::string bundleName, levelName;
    bool additive = false;
    bool isThere = false;
    Held<AsyncOperation> asyncOperation;  // the load of the scene, until it is done
};

}
