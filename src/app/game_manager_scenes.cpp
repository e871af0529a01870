#include "activities/paint/ui_painter.h"
#include "app/app_facade.h"
#include "app/game_manager.h"
#include "character/instancing/anim_instancing_mgr.h"
#include "character/lighting/light_manager.h"
#include "host/object/describe.h"
#include "host/scene/scenes.h"
#include "render/quality/ray_tracing/huawei_rt_core.h"
#include "resources/resources_manager.h"
#include "ui/framework/screen_ori_manager.h"
#include "weather/weather_manager.h"
#include "world/lightmaps/lightmap_utils.h"
#include "world/streaming/stream_manager.h"

namespace Draxen::Manager
{

using Weather::WeatherManager;

void GameManager::OnEnterScene(std::string_view)
{
    OnAdditiveSceneChangeFinish();
    Huawei::HuaweiRTCore::sceneLoadFinish = true;
    currentSceneName = Scenes::active().name;
}

void GameManager::OnAdditiveSceneChangeFinish()
{
    if (AppFacade::lightManager) AppFacade::lightManager->OnNewSceneLoaded();
    WeatherManager::RefreshHourAndWeather(0);
    SetLightmapShaderParam();
}

void GameManager::OnLeaveScene(std::string_view sceneName)
{
    if (AppFacade::jobStreamManager) AppFacade::jobStreamManager->StopLoad(Scenes::ByName(sceneName).Get());
    if (AppFacade::animInstancingManager) AppFacade::animInstancingManager->OnSceneUnLoaded();
    if (AppFacade::resManager && !sceneName.empty()) AppFacade::resManager->UnloadLevelBank(sceneName);
    Painter::UIPainter::ClearRetainedObject();
    SetLightmapShaderParam();
}

void GameManager::ForceStopStream()
{
    if (AppFacade::jobStreamManager) AppFacade::jobStreamManager->StopLoad(&Scenes::active());
}

void GameManager::SetLightmapShaderParam()
{
    LightmapUtils::SetShaderParameter(AppFacade::jobStreamManager ? AppFacade::jobStreamManager->lightmapMode : 0);
}

void GameManager::RotateToPortrait(bool portrait)
{
    AppFacade::screenOriManager->RotateToPortrait(portrait);
}

void GameManager::DescribeScenes(TypeBuilder<GameManager>& t)
{
    t.Method("OnEnterScene", &GameManager::OnEnterScene);
    t.Method("OnLeaveScene", &GameManager::OnLeaveScene);
    t.Method("OnAdditiveSceneEnter", &GameManager::OnAdditiveSceneEnter);
    t.Method("OnAdditiveSceneLeave", &GameManager::OnAdditiveSceneLeave);
    t.Method("OnAdditiveSceneChangeFinish", &GameManager::OnAdditiveSceneChangeFinish);
    t.Method("OnSceneChanged", &GameManager::OnSceneChanged);
    t.Method("ForceStopStream", &GameManager::ForceStopStream);
    t.Method("RotateToPortrait", &GameManager::RotateToPortrait);
    t.Method("ShowColliderInScene", &GameManager::ShowColliderInScene);
    t.Method("StopDynamicFunction", &GameManager::StopDynamicFunction);
}

}
