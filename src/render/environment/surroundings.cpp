/*
 * Finds what the environment's renderers share, checking each link on the way so that a half-built
 * scene gives null or a fallback. A depth request sets its key's bits on a scene render target,
 * and a static list tells whether others still need them.
 */
#include "render/environment/surroundings.h"

#include "app/app_facade.h"
#include "entities/player/entity_main_player.h"
#include "host/device/screen_info.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "render/pipeline/scene_render_target.h"
#include "render/quality/quality_manager.h"
#include "ui/framework/window_size_manager.h"
#include "weather/weather_system.h"

namespace Draxen
{

Ref<Camera> WeatherCamera()
{
    return Weather::WeatherSystem::ready() ? Weather::WeatherSystem::context().camera : nullptr;
}

Ref<Transform> MainPlayerBody()
{
    const auto me = AppFacade::me();
    return me && me->transform ? me->transform->Find("PlayerBody") : nullptr;
}

const Quality::SetSceneMat* SceneQuality()
{
    const auto& quality = AppFacade::qualityManager;
    return quality && quality->current ? &quality->current->sceneMat : nullptr;
}

Vector2Int WindowSize()
{
    const auto& window = AppFacade::winSizeManager;
    if (window && window->width >= 1 && window->height >= 1) return {window->width, window->height};
    return {ScreenInfo::width, ScreenInfo::height};
}

void DepthResolveRequest::Raise(const Ref<Camera>& camera)
{
    // A failed lookup is tried again at the next Raise; after a success, later cameras are ignored
    // until Withdraw.
    if (!srt && camera) srt = camera->gameObject().GetComponent<RenderPipeline::SceneRenderTarget>();
    if (!srt) return;
    if (std::ranges::find(raised, this) == raised.end()) raised.push_back(this);
    srt->SetFallbackDepthResolveForced(srt->fallbackDepthResolveForced() | key);
}

void DepthResolveRequest::Withdraw()
{
    // Leaves the list before counting the others. Of two requests with the same key and target,
    // only the second withdrawal clears the bits.
    std::erase(raised, this);
    const auto asksToo = [this](const DepthResolveRequest* other) { return other->key == key && other->srt == srt; };
    if (srt && std::ranges::none_of(raised, asksToo))
        srt->SetFallbackDepthResolveForced(srt->fallbackDepthResolveForced() & ~key);
    srt = nullptr;
}

}
